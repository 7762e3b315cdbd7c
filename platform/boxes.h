#pragma once

#include <QColor>
#include <QString>
#include <QStringList>
#include <functional>

class QWidget;

// Every message, question, input, file and colour box of the suite. Texts keep their line breaks and blanks.
namespace platform::boxes {

enum class Icon { None, Critical, Question, Exclamation, Information };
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
inline void exclamation(const QString& text, const QString& title = {}) {
  show(text, Icon::Exclamation, Buttons::Ok, title);
}
inline void information(const QString& text, const QString& title = {}) {
  show(text, Icon::Information, Buttons::Ok, title);
}

// A question about giving something up. Enter, like Escape, says no.
bool confirms(const QString& question, Icon icon, const QString& title = {}, Buttons buttons = Buttons::YesNo);

QString input(const QString& prompt, const QString& title = {}, const QString& preset = {});  // null when cancelled
QString openFile(const QString& title, const QString& folder, const QString& filter);         // the same

// An input box that comes again, with the answer as it was typed, until that can be taken; the user is told each fault.
// Null when he cancels, which an emptied box is not.
using FaultOf = std::function<QString(const QString& answer)>;  // empty: it can be taken
QString rightInput(const QString& prompt, const QString& title, const QString& preset, const FaultOf& faultOf,
                   Icon icon = Icon::Exclamation);

// A file box that needs more than that.
struct FileRequest {
  enum class Purpose {
    Open,         // a file that exists
    Name,         // any, in a box that says "Open"
    Save,         // asks before it names a file that exists
    SaveUnasked,  // the caller asks
  };
  Purpose purpose = Purpose::Open;
  QString title = {};
  QString path = {};              // a folder, or a file to propose; empty: where the last box was
  QString filter = {};            // "Texts (*.txt);;All files (*.*)"
  int filterIndex = 1;            // from 1
  QString defaultExtension = {};  // "dat", for a name typed without one while the chosen filter has none of its own
};
struct ChosenFile {
  QString path;  // empty when cancelled
  int filterIndex = 1;
};
ChosenFile chooseFile(const FileRequest& request);

QColor chooseColour(const QString& title, const QColor& preset);  // invalid when cancelled

// The captions of the buttons follow the language of the program.
void setLanguage(const QString& code);
QString language();

// The answer that gives nothing up: that of the Escape key and the close box.
Reply safestReply(Buttons buttons);

// Answers in place of the user where nobody sits at the screen.
class Responder {
 public:
  virtual ~Responder() = default;
  virtual Reply reply(const QString& text, Buttons buttons) = 0;
  virtual QString input(const QString& prompt) = 0;
  virtual QString file(const QString& title) = 0;
  virtual QString choose(const FileRequest& request) { return file(request.title); }
  virtual QColor colour(const QString& /*title*/) { return {}; }
};
Responder* setResponder(Responder* responder);  // null: the user; returns the former one

}  // namespace platform::boxes
