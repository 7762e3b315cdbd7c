#pragma once

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QStackedWidget>
#include <QToolButton>

#include "configurator/databases/editor/formatlist.h"
#include "configurator/shell/editors.h"
#include "platform/cells.h"
#include "platform/controls.h"
#include "platform/window.h"

class QGridLayout;

namespace configurator {

// The row of the workspace that an editor changes while the user works on files. Its first column marks a changed row.
struct RowToEdit {
  static constexpr int Mark = 1;
  static constexpr const char* Changed = "  Mod.";

  platform::CellStore* cells = nullptr;  // none: the user works on the register
  int row = 0;
};

// Shows a record of a database beside the new values that the user gives it. One window serves every database: what it
// shows, asks and sends stands in the database's description. Its controls are there once it is open.
class DbEditor : public platform::Window {
  Q_OBJECT

 public:
  DbEditor(Session& session, const Database& database, QWidget* owner, RowToEdit row = {});

  QAction* C11;  // the format
  QAction* C12;  // the records
  QAction* C2;   // help
  QAction* C3;   // exit

  QLabel* Label2 = nullptr;              // what a record is called
  platform::ChoiceBox* Types = nullptr;  // of record, where there are several
  platform::ChoiceBox* Combo2 = nullptr;
  QToolButton* Previous = nullptr;
  QToolButton* Next = nullptr;
  QPushButton* Command3 = nullptr;
  platform::Lamp* Shape1 = nullptr;  // whether the register took the last record

  // By row, which is the workspace's column less 2; null where the row has no such control.
  std::vector<QLabel*> Label3;
  std::vector<QLineEdit*> Text1;  // as read
  std::vector<QLineEdit*> Text2;  // new
  std::vector<QLabel*> Text4;     // why the new value is refused
  std::vector<QCheckBox*> Check1;
  std::vector<QCheckBox*> Check2;
  platform::ChoiceBox* Combo1 = nullptr;  // form of the promotion
  platform::ChoiceBox* Combo3 = nullptr;  // its kind

  FormatList* formatList = nullptr;

 Q_SIGNALS:
  void rowChanged();

 protected:
  void load() override;

 private:
  static std::size_t rowOf(const Field& field) { return static_cast<std::size_t>(field.column - Field::FirstColumn); }
  bool onRegister() const { return row_.cells == nullptr; }
  bool hasTypes() const { return database_.mostTypes > 0; }

  QString readFormat();  // why there is nothing to edit; empty when there is
  int recordsOf(int type) const;

  void buildMenus();
  void buildPages();
  QWidget* buildRecordPage();
  QLayout* buildHeading();
  QLayout* buildRecordChoice();
  void buildRow(QGridLayout& grid, const Field& field);
  QWidget* buildNewValue(const Field& field);
  QString hintFor(const Field& field) const;
  void buildFlags(QGridLayout& grid, const Field& field);
  int longestNote() const;

  void showRecords();
  void showType(int type);
  void chooseType();
  void chooseRecord();
  bool mayLeave();
  void showAddress();
  void read(Address address);
  void take(const QStringList& texts);

  void enableRows();
  bool isEditable(const Field& field) const;
  QWidget* newValue(std::size_t row) const;
  void edited(std::size_t row);
  void showEntries();
  void showFaults();
  void showFault(std::size_t row, const QString& fault);
  void collectEntries();

  void Command3_Click();
  void sendRecord();
  QStringList textsToSend() const;
  void writeRow();

  Session& session_;
  const Database& database_;
  const RowToEdit row_;
  QStackedWidget* pages_ = nullptr;
  Format format_;
  Address address_{};           // of the record that is shown
  bool known_ = false;          // it could be read
  std::vector<Entry> entries_;  // one for each field
  bool InvioInCorso = false;    // from the send button until a record has been read again
  bool DatiModificati = false;  // the user changed a new value
};

// How the main window makes an editor that works on the register.
EditorFactory editorOf(const Database& database);

}  // namespace configurator
