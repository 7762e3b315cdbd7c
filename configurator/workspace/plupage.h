#pragma once

#include "configurator/databases/barcodes/plusources.h"
#include "configurator/databases/barcodes/searchbar.h"
#include "configurator/workspace/newpluwindow.h"
#include "configurator/workspace/page.h"

namespace configurator {

// The page of the bar-code PLUs in the workspace. The user can search them by their codes and add new ones.
class PluPage : public Page {
  Q_OBJECT

 public:
  explicit PluPage(Session& session);

  PluList& pluList() { return *list_; }
  SearchBar* searchBar;
  QLabel* rowLabel;
  QPushButton* cancelSearchButton;
  QPushButton* insertButton;
  QPushButton* importFileButton;  // makeWorkspace() connects it to the import window

  bool readFiles() override;
  bool writeFiles() override;
  bool isSaved() const override { return list_->isSaved(); }
  void openEditor(int row, int fieldColumn) override;
  void updateFromList();  // must be called when the list was changed elsewhere

 private:
  PluPage(Session& session, std::unique_ptr<PluList> list);

  PluGrid& pluGrid() const { return static_cast<PluGrid&>(*grid); }
  void adaptToPluCount();  // chooses the columns, and decides whether the user can add PLUs
  void updateControls();
  void askForNewPlu();
  bool checkCapacity() const;  // false: there is no room for another PLU, and the user was told
  void editInModalWindow(std::unique_ptr<PluRowSource> pluSource, int fieldColumn = Field::FirstColumn);
  void editNewPlu(const PluKey& key);

  const std::unique_ptr<PluList> list_;   // made before the page, as the grid needs it
  NewPluWindow* newPluWindow_ = nullptr;  // kept, so that it remembers the last type and way of entry
  // The columns that the table shows: Few if there are very many PLUs when they are read for the first time. The
  // columns then stay the same, even if the PLUs are read again.
  enum class Columns { None, All, Few } columns_ = Columns::None;
  bool acceptsNewPlu_ = false;
  struct ScannedRow {
    int number = 0;               // of the row that the last search has found; 0: its code was not scanned
    bool wasOpened = false;       // in its editor
    bool isReachedByKey = false;  // the row has become the current one again, but not by a click
  };
  ScannedRow scannedRow_;
};

}  // namespace configurator
