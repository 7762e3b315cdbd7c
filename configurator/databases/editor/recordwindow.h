#pragma once

#include <QBoxLayout>
#include <QPushButton>
#include <QStackedWidget>

#include "configurator/databases/editor/fieldrows.h"
#include "configurator/databases/editor/formatpage.h"
#include "configurator/databases/editor/recordchoice.h"
#include "configurator/databases/editor/recordsource.h"
#include "configurator/shell/editors.h"
#include "configurator/shell/linkmark.h"
#include "configurator/shell/unsaved.h"
#include "platform/window.h"

namespace configurator {

// The frame in which the user gives a record of a database new values. One window serves every database: what it shows,
// asks and sends stands in the description. Its controls are there once it is open.
class RecordWindow : public platform::Window {
  Q_OBJECT

 public:
  RecordWindow(Session& session, const Database& database, QWidget* owner);  // on the register
  RecordWindow(Session& session, const Database& database, QWidget* owner, RowToEdit row);
  RecordWindow(Session& session, const Database& database, QWidget* owner, std::unique_ptr<RecordSource> source);
  ~RecordWindow() override;

  QAction* showFormat = nullptr;
  QAction* showRecords = nullptr;
  QAction* help;
  QAction* exit;

  LinkMark* linkMark = nullptr;
  RecordChoice* choice = nullptr;  // or, where there is only one record to be had,
  QLabel* recordName = nullptr;
  QPushButton* apply = nullptr;
  platform::Lamp* deliveryLamp = nullptr;  // whether the register took the last record
  FieldRows* rows = nullptr;
  FormatPage* formatPage = nullptr;

  const RecordView& record() const { return record_; }

 Q_SIGNALS:
  void recordShown();
  void rowChanged();

 protected:
  void load() override;
  void exitCommand() override;
  virtual QString helpPage() const;
  virtual bool holdsChanges() const;  // that would be lost with the record
  virtual void applyChanges();
  virtual void write(const std::vector<Entry>& entries);  // which have passed their checks

  RecordSource& source() { return *source_; }
  enum class Delivery { Taken, Refused, NotSent, NotConfirmed };  // the register may have taken the last one
  std::pair<Delivery, int> sendToRegister(const std::vector<Entry>& entries);  // with its code
  void showDelivery(int code);                                                 // reads back what the register took

 private:
  const Editing& editing() const { return record_.database.editing; }
  QString caption(const Caption& words) const { return captionText(session_.texts, words); }
  void tell(const Message& message, int code = 0) const;

  bool readFormat();  // false: there is nothing to edit, and the user knows why
  void buildMenus();
  QWidget* buildRecordPage();
  QBoxLayout* buildHeading(QWidget& page);

  bool mayLeave(Dropping how) const;
  void read(Address address);

  Session& session_;
  const std::unique_ptr<RecordSource> source_;
  Format format_;
  RecordView record_;
  QStackedWidget* pages_ = nullptr;
};

// How the main window makes the editor that works on the register.
EditorFactories::value_type editorOf(const Database& database);

}  // namespace configurator
