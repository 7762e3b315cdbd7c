#pragma once

#include <QMdiSubWindow>

#include "keyboard_setup/model/configuration.h"
#include "keyboard_setup/model/mismatch.h"
#include "keyboard_setup/windows/chainrow.h"
#include "keyboard_setup/windows/desk.h"

namespace keyboard_setup {

enum class DumpChoice { SetupImage, UploadImage };

// One keyboard configuration in the frame, with the commands that work on it: the chain's in layoutwindow.cpp, the
// file's in layoutfiles.cpp, the line's in layouttools.cpp.
class frmConfig : public QMdiSubWindow {
  Q_OBJECT

 public:
  frmConfig(Desk& desk, const PosCfg& cfg);

  PosCfg Cfg;
  const Configuration& configuration() const { return configuration_; }
  const Chain& chain() const { return configuration_.chain(); }
  ChainRow& row() const { return *row_; }

  void BeginPlacement(Kind module);  // at once where there is only one place for it
  void moveSelected();
  void deleteSelected();

  bool open();  // asks for the file; false when the window has nothing to show
  void save();
  void saveAs();
  void dump(DumpChoice choice);

  void scan();
  void download();
  void verify();

 Q_SIGNALS:
  void chainChanged();
  void menuWanted(QPoint onScreen);
  void closed();

 protected:
  void showEvent(QShowEvent* event) override;
  void closeEvent(QCloseEvent* event) override;

 private:
  void change(const Chain& chain);
  void showChain();
  void FitWindowToChain(const QRect& before);
  void DropModule(Kind module, int beforeIndex);
  void editKeyMap(Kind module);

  QString GetConfigFileName();
  QString GetSaveConfigFileAs();
  QString GetSaveFlashDumpAs() const;
  bool write();
  bool mayReplace();

  bool upload(Upload& upload, const QString& operation);
  std::optional<Chain> chainOf(const Upload& upload) const;
  QString differences(const QByteArray& attached, std::initializer_list<Mismatch> wanted, Message heading) const;

  Desk& desk_;
  const Messages& messages_;
  Configuration configuration_;
  Message toldMissing_;  // from the file; once is enough
  ChainRow* row_;
};

}  // namespace keyboard_setup
