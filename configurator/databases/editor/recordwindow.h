#pragma once

#include <QBoxLayout>
#include <QPushButton>
#include <QStackedWidget>

#include "configurator/databases/editor/fieldrows.h"
#include "configurator/databases/editor/formatpage.h"
#include "configurator/databases/editor/recordchoice.h"
#include "configurator/databases/editor/recordsource.h"
#include "configurator/shell/discarding.h"
#include "configurator/shell/editors.h"
#include "configurator/shell/linkindicator.h"
#include "platform/window.h"

namespace configurator {

// The window in which the user edits a record. This class serves most databases: what the window shows, asks and sends
// is in the tables of the Database. Most controls are created when the window opens.
class RecordWindow : public platform::Window {
  Q_OBJECT

 public:
  RecordWindow(Session& session, const Database& database, QWidget* parent);  // edits the records on the register
  RecordWindow(Session& session, const Database& database, QWidget* parent, RowToEdit row);
  RecordWindow(Session& session, const Database& database, QWidget* parent, std::unique_ptr<RecordSource> source);
  ~RecordWindow() override;

  QAction* showFormatAction = nullptr;
  QAction* showRecordsAction = nullptr;
  QAction* helpAction;
  QAction* exitAction;

  LinkIndicator* linkIndicator = nullptr;
  RecordChoice* recordChoice = nullptr;  // null if there is only one record
  QLabel* recordNameLabel = nullptr;
  QPushButton* applyButton = nullptr;
  platform::Lamp* deliveryLamp = nullptr;  // shows whether the register accepted the last record
  FieldRows* fieldRows = nullptr;
  FormatPage* formatPage = nullptr;

  const RecordContext& context() const { return context_; }
  // Sets which field gets the focus when the window opens: the field in this column of the workspace. Without this
  // call, the first field that can be changed gets the focus.
  void setInitialColumn(int column) { initialColumn_ = column; }
  bool confirmDiscarding(Discarding discarding) const;  // asks the user only if there are unsaved changes

 Q_SIGNALS:
  void recordShown();
  void recordWrittenToTable();

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;
  bool filterKeyPress(QKeyEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;  // the keys for which no control has a use
  virtual QString helpPage() const;
  virtual bool holdsChanges() const;  // whether the user has made changes that are not applied yet
  virtual void applyChanges();        // submits the record, or shows the faults of its new values
  // Sends the entries to the register, or writes them to the table of records. All entries are valid.
  virtual void submitRecord(const std::vector<Entry>& entries);

  RecordSource& source() { return *source_; }
  void replaceSource(std::unique_ptr<RecordSource> source);  // shows the record of the new one
  // NotConfirmed: the register may have accepted the record.
  enum class Delivery { Accepted, Refused, NotSent, NotConfirmed };
  struct DeliveryResult {
    Delivery delivery;
    int code;
  };
  DeliveryResult sendToRegister(const std::vector<Entry>& entries);
  void showResult(ResultCode code);  // also reads the record again if the register accepted it
  void handleInputDuringSending();

 private:
  const EditorDescription& editorDescription() const { return context_.database.editor; }
  QString translated(const Caption& caption) const { return captionText(session_.texts, caption); }
  void showMessage(const Message& message, ResultCode code = 0) const;

  bool readFormat();  // false: there is nothing to edit, and the user has been told
  void buildMenus();
  QWidget* buildRecordPage();
  void addRecordChoice(QBoxLayout& layout, QWidget& page);
  void addButtons(QBoxLayout& layout);

  void refuseTyping() const;
  void leadToNeighbour(int distance);
  void leaveRow(const QKeyEvent& key);
  void switchTo(Address address);    // asks first if the user would lose new values
  void showRecord(Address address);  // ready to be filled: the focus is in a field

  Session& session_;
  std::unique_ptr<RecordSource> source_;
  Format format_;
  RecordContext context_;
  QStackedWidget* pageStack_ = nullptr;
  int initialColumn_ = 0;
  bool hasJustSent_ = false;  // a record; true until the next key other than Shift, or a click into an input
};

// Returns the database's entry for the main window's table of editors. With this entry, the main window opens a
// RecordWindow that edits the records on the linked register.
EditorFactories::value_type editorFactoryEntry(const Database& database);

}  // namespace configurator
