#pragma once

#include <QColor>
#include <QString>
#include <QStringList>
#include <functional>

class QWidget;

// Every message, question, input, file and colour box of the suite. Texts keep their line breaks, but not the blanks
// around a line.
namespace platform::boxes {

enum class Icon { None, Critical, Question, Warning, Information };
enum class Buttons {
  Ok,
  OkCancel,
  YesNo,
  YesNoCancel,  // for a question whose Yes and No both have consequences
};
enum class Reply { Ok, Cancel, Yes, No };

Reply show(const QString& text, Icon icon, Buttons buttons = Buttons::Ok, const QString& title = {});
inline void critical(const QString& text, const QString& title = {}) {
  show(text, Icon::Critical, Buttons::Ok, title);
}
inline void warning(const QString& text, const QString& title = {}) {
  show(text, Icon::Warning, Buttons::Ok, title);
}
inline void information(const QString& text, const QString& title = {}) {
  show(text, Icon::Information, Buttons::Ok, title);
}

// Asks a question to which nobody should agree by mistake. Returns whether the user agrees. The preselected button
// declines, and so does Escape.
bool askToConfirm(const QString& question, Icon icon, const QString& title = {}, Buttons buttons = Buttons::YesNo);

// Returns a null text if the user cancels.
QString input(const QString& prompt, const QString& title = {}, const QString& initialText = {});
QString chooseExistingFile(const QString& title, const QString& folder, const QString& filter);  // null when cancelled

// Asks for a text until validate() finds no fault in it. Each fault is shown to the user, and the next input box
// proposes the refused text for correction. Returns a null string if the user cancels. An empty string is an answer
// like any other.
using Validator = std::function<QString(const QString& answer)>;  // the message for the user; empty: there is no fault
QString askUntilValid(const QString& prompt, const QString& title, const QString& initialText,
                      const Validator& validate, Icon icon = Icon::Warning);

// The arguments of chooseFile(). To ask for a file that exists, chooseExistingFile() is simpler.
struct FileRequest {
  enum class Purpose {
    Open,             // a file that exists
    OpenUnchecked,    // any name, in a box whose button says "Open"
    Save,             // any name; the box asks before it accepts a file that exists
    SaveUnconfirmed,  // any name; the caller asks about a file that exists
  };
  Purpose purpose = Purpose::Open;
  QString title = {};
  QString path = {};     // a folder, or a file to propose; empty: the folder of the last file box
  QString filter = {};   // "Texts (*.txt);;All files (*.*)"
  int filterNumber = 1;  // which filter the box begins with
  // {"Xml", "CRM"}: for a name that is typed without an extension, if the chosen filter has none. A file that exists
  // may have any of them, a new file gets the first.
  QStringList defaultExtensions = {};
};
struct ChosenFile {
  QString path;  // empty when cancelled
  int filterNumber = 1;
};
ChosenFile chooseFile(const FileRequest& request);

QColor chooseColour(const QString& title, const QColor& initialColour);  // invalid when cancelled

// The language of the buttons and of Qt's own texts: "ITA", "ENG", "GER", "FRA" or "ESP".
void setLanguage(const QString& code);
QString currentLanguage();

// Returns the reply by which the user loses nothing, such as No or Cancel. Escape and the close button of a box give
// this reply.
Reply safestReply(Buttons buttons);

// Answers the boxes in place of the user, for example in tests.
class Responder {
 public:
  virtual ~Responder() = default;
  virtual Reply pressButton(const QString& text, Buttons buttons) = 0;
  virtual QString enterText(const QString& prompt) = 0;
  virtual QString chooseFile(const QString& title) = 0;
  virtual QString answerFileRequest(const FileRequest& request) { return chooseFile(request.title); }
  virtual QColor chooseColour(const QString& /*title*/) { return {}; }
};
Responder* setResponder(Responder* newResponder);  // null: the user answers; returns the former responder

}  // namespace platform::boxes
