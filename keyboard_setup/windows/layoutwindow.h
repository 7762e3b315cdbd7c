#pragma once

#include <QMdiSubWindow>

#include "keyboard_setup/model/configuration.h"
#include "keyboard_setup/model/mismatch.h"
#include "keyboard_setup/windows/chainrow.h"
#include "keyboard_setup/windows/services.h"

namespace keyboard_setup {

enum class DumpSource { Setup, Readout };

// One keyboard configuration in the main window, with its commands. The commands for the chain of devices are in
// layoutwindow.cpp, the commands for files in layoutfiles.cpp, and the commands that talk to the keyboard in
// layouttools.cpp.
class LayoutWindow : public QMdiSubWindow {
  Q_OBJECT

 public:
  LayoutWindow(Services& services, int number, int lineNumber);

  ChosenLine line;
  bool hasChanges() const { return hasChanges_ || isReplacedInKeyboard_; }  // false: closing the window loses nothing
  const Chain& chain() const { return configuration_.chain(); }
  ChainRow& chainRow() const { return *chainRow_; }

  // Lets the user click the place for a module. If only one place is possible, adds the module there at once.
  void beginPlacement(Kind module);
  void beginMovingSelectedModule();
  void removeSelectedModule();

  bool openFile();  // false: no file was opened, so the window has nothing to show
  void save();      // asks for a file if the setup has none
  void saveAs();
  void saveDumpAs(DumpSource source);

  // Replaces this setup by that of the keyboard. If changes would be lost, asks first whether to save them.
  void scanKeyboard();
  void writeToKeyboard();
  void compareWithKeyboard();

 Q_SIGNALS:
  void chainChanged();
  void menuRequested(QPoint globalPosition);
  void closed();

 protected:
  void showEvent(QShowEvent* event) override;
  void closeEvent(QCloseEvent* event) override;

 private:
  void setChain(const Chain& chain);
  void refreshAfterChainChange();
  void fitToChain(const QRect& oldGeometry);
  // Adds the module, or moves it if the chain has it already.
  void placeModule(Kind module, int beforeIndex);
  void editKeyMap(Kind module);

  QString chooseFileToOpen();
  QString chooseFileToSave();
  QString chooseDumpFile() const;
  void detachOtherSetups(const QString& replacedFile) const;
  bool writeFile();             // false: the user was told why it failed
  bool saveOrDiscardChanges();  // asks the user; false: the changes must be kept

  // readKeyboard() returns false and buildChain() returns nullopt if they fail, after telling the user why.
  bool readKeyboard(Readout& readout, const QString& operation);
  std::optional<Chain> buildChain(const Readout& readout) const;
  QString describeDifferences(const QByteArray& deviceCodes, std::initializer_list<Mismatch> mismatches,
                              Message heading) const;

  const int number_;  // the windows are numbered in the order in which they were opened
  QString path_;
  int openFilterNumber_ = 1, saveFilterNumber_ = 1;
  bool hasChanges_ = false;
  // Whether this setup has no file, and a download may have replaced it in the keyboard.
  bool isReplacedInKeyboard_ = false;
  Services& services_;
  const Messages& messages_;
  Configuration configuration_;
  // The last message about something in the setup that the configuration file cannot store. If the next such message
  // is the same, it is not shown again.
  Message lastNotice_;
  ChainRow* chainRow_;
};

}  // namespace keyboard_setup
