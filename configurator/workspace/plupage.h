#pragma once

#include "configurator/databases/barcodes/plusources.h"
#include "configurator/databases/barcodes/searchbar.h"
#include "configurator/workspace/newpluwindow.h"
#include "configurator/workspace/page.h"

namespace configurator {

// The bar-code PLUs of the workspace, which are searched by their codes and to which rows can be added.
class PluPage : public Page {
  Q_OBJECT

 public:
  explicit PluPage(Session& session);

  PluList& list() { return *list_; }
  SearchBar* search;
  QLabel* foundRow;
  QPushButton* cancelSearch;
  QPushButton* insert;
  QPushButton* importFile;  // the program gives it its window

  bool read() override;
  bool write() override;
  bool isSaved() const override { return list_->isSaved(); }
  void openEditor(int row) override;
  void showList();  // after rows have come, gone or changed behind the page

 private:
  PluPage(Session& session, std::unique_ptr<PluList> list);

  PluGrid& grid() const { return static_cast<PluGrid&>(*records); }
  void chooseColumns();
  void refresh();
  void insertPlu();
  bool hasRoom() const;
  void edit(std::unique_ptr<PluInList> plu);
  void editNew(const PluKey& key);

  const std::unique_ptr<PluList> list_;   // the grid has it before the page exists
  NewPluWindow* newPluWindow_ = nullptr;  // keeps the last type and way of entry
  // The length at the opening decides for the life of the window.
  enum class Columns { None, All, Few } columns_ = Columns::None;
  bool takesNewPlus_ = false;
};

}  // namespace configurator
