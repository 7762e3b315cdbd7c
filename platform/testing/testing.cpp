#include "platform/testing/testing.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QLabel>
#include <QMenu>
#include <QMenuBar>
#include <QPixmap>
#include <QPushButton>
#include <QTemporaryFile>
#include <QTest>
#include <QWidget>
#include <deque>
#include <map>
#include <optional>

#include "platform/files.h"
#include "platform/program.h"
#include "platform/window.h"

namespace platform::testing {

namespace {

enum class Kind { Message, Input, File, Colour };

struct Expectation {
  Kind kind;
  QString part;
  boxes::Reply reply;
  QString answer;
};

std::string quoted(const QString& text) {
  return '"' + text.toStdString() + '"';
}

// Answers message boxes, file boxes and the like in place of the user. The test has to announce each box with its
// answer, otherwise the test fails.
class Script : public boxes::Responder {
 public:
  std::deque<Expectation> expectations;
  QStringList shownTexts;
  QString proposedFile;

  boxes::Reply pressButton(const QString& text, boxes::Buttons buttons) override {
    const auto expectation = takeExpectation(Kind::Message, text);
    return expectation ? expectation->reply : boxes::safestReply(buttons);
  }
  QString enterText(const QString& prompt) override { return answer(Kind::Input, prompt); }
  QString chooseFile(const QString& title) override { return answer(Kind::File, title); }
  QString answerFileRequest(const boxes::FileRequest& request) override {
    proposedFile = request.path;
    return chooseFile(request.title);
  }
  QColor chooseColour(const QString& title) override { return QColor(answer(Kind::Colour, title)); }

  void begin() {
    expectations.clear();
    shownTexts.clear();
  }

  void end() {
    for (const Expectation& box : expectations)
      ADD_FAILURE() << "a box never came: " << quoted(box.part);
    expectations.clear();
  }

 private:
  std::optional<Expectation> takeExpectation(Kind kind, const QString& text) {
    shownTexts << text;
    if (expectations.empty() || expectations.front().kind != kind || !text.contains(expectations.front().part)) {
      ADD_FAILURE() << "no test expected this box: " << quoted(text);
      return {};
    }
    const Expectation expectation = expectations.front();
    expectations.pop_front();
    return expectation;
  }

  QString answer(Kind kind, const QString& text) {
    const auto expectation = takeExpectation(kind, text);
    return expectation ? expectation->answer : QString();
  }
};

Script& script() {
  static Script instance;
  return instance;
}

class Listener : public ::testing::EmptyTestEventListener {
  void OnTestStart(const ::testing::TestInfo&) override { script().begin(); }
  void OnTestEnd(const ::testing::TestInfo&) override {
    script().end();
    discardPendingInput(TypedText::Drop);  // otherwise the window of the next test would get it
  }
};

QtMessageHandler oldMessageHandler = nullptr;

void failOnFaults(QtMsgType type, const QMessageLogContext& context, const QString& message) {
  if (qstrcmp(context.category, "suite.fault") == 0)
    ADD_FAILURE() << message.toStdString();
  // Passes the message on, unless it is a warning that Qt prints for every window if there is no screen.
  if (!message.startsWith(QStringLiteral("This plugin does not support")))
    oldMessageHandler(type, context, message);
}

// Without a screen, Qt assumes a small one, and windows would shrink to fit it. This class describes a larger screen to
// Qt, with two dots to a pixel for sharp pictures.
class Screen {
 public:
  Screen() {
    if (!qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM") || !file_.open())
      return;
    file_.write(
        R"({"screens": [{"name": "desk", "x": 0, "y": 0, "width": 1600, "height": 1000, "logicalDpi": 96, "dpr": 2}]})");
    file_.close();
    QString path = file_.fileName();
    path.remove(0, path.indexOf(u':') + 1);  // the colon behind a drive letter would end the argument
    qputenv("QT_QPA_PLATFORM", "offscreen:configfile=" + path.toLocal8Bit());
  }

 private:
  // QT_QPA_PLATFORM cannot hold a path with a drive letter, because the colon would end the path. So on Windows the
  // file must be on the current drive.
  QTemporaryFile file_{(onUnix ? QDir::tempPath() : QDir::currentPath()) + "/desk.XXXXXX"};
};

const Screen screen;  // must exist before main() makes the application

std::string toString(const QSize& size) {
  return std::to_string(size.width()) + " by " + std::to_string(size.height());
}

void checkSize(const QWidget& window, const QString& picture) {
  if (window.size().boundedTo(maxWindowSize) != window.size())
    ADD_FAILURE() << quoted(picture) << " is too large for a small screen: " << toString(window.size());
  const auto* suiteWindow = qobject_cast<const Window*>(&window);
  const QWidget* content = suiteWindow ? suiteWindow->centralWidget() : nullptr;
  if (content && content->size().expandedTo(content->minimumSizeHint()) != content->size())
    ADD_FAILURE() << quoted(picture) << " needs " << toString(content->minimumSizeHint()) << " but has "
                  << toString(content->size());
}

int connectionCount(const QObject& sender, const char* signal) {
  struct Access : QObject {
    using QObject::receivers;
  };
  return (sender.*&Access::receivers)(signal);
}

// Fails the test if an available menu entry does nothing. The menu itself is connected to each of its entries, so an
// entry with a command has at least two connections.
void checkEntries(const QWidget& menu, const QString& picture) {
  for (const QAction* entry : menu.actions()) {
    if (!entry->isVisible() || !entry->isEnabled() || entry->isSeparator())
      continue;
    if (const QMenu* submenu = entry->menu())
      checkEntries(*submenu, picture);
    else if (connectionCount(*entry, SIGNAL(triggered(bool))) + connectionCount(*entry, SIGNAL(toggled(bool))) <= 1)
      ADD_FAILURE() << quoted(picture) << ": the menu entry " << quoted(entry->text()) << " does nothing";
  }
}

void checkCommands(const QWidget& window, const QString& picture) {
  for (const QMenuBar* bar : window.findChildren<QMenuBar*>())
    checkEntries(*bar, picture);
  for (const QPushButton* button : window.findChildren<QPushButton*>()) {
    const bool isUsable = button->isVisibleTo(&window) && button->isEnabled();
    const bool actsByItself = button->isCheckable() || button->group() != nullptr || button->menu() != nullptr;
    if (isUsable && !actsByItself && connectionCount(*button, SIGNAL(clicked(bool))) == 0)
      ADD_FAILURE() << quoted(picture) << ": the button " << quoted(button->text()) << " does nothing";
  }
}

QRect areaInWindow(const QWidget& control) {
  return {control.mapTo(control.window(), QPoint()), control.size()};
}

// Returns the text of a button. For another control, returns the nearest label on its left or, without one, above it.
QString captionOf(const QWidget& control) {
  if (const auto* const button = qobject_cast<const QAbstractButton*>(&control))
    return button->text();
  const QRect area = areaInWindow(control);
  std::map<std::pair<bool, int>, QString> captions;  // the labels in the row come first, and the nearest before others
  for (const QLabel* label : control.window()->findChildren<QLabel*>()) {
    const QRect labelArea = areaInWindow(*label);
    const bool isInRow = labelArea.top() <= area.center().y() && labelArea.bottom() >= area.center().y();
    const bool isInColumn = labelArea.left() <= area.right() && labelArea.right() >= area.left();
    const int distance = isInRow ? area.left() - labelArea.right() : area.top() - labelArea.bottom();
    if (label->isVisible() && (isInRow || isInColumn) && distance > 0)
      captions[{!isInRow, distance}] = label->text();
  }
  return captions.empty() ? QString() : captions.begin()->second;
}

}  // namespace

void installTestSupport() {
  boxes::setResponder(&script());
  ::testing::UnitTest::GetInstance()->listeners().Append(new Listener);
  oldMessageHandler = qInstallMessageHandler(failOnFaults);
}

void expectBox(const QString& part, boxes::Reply reply) {
  script().expectations.push_back({Kind::Message, part, reply, {}});
}

void expectInput(const QString& part, const QString& answer) {
  script().expectations.push_back({Kind::Input, part, {}, answer});
}

void answerFileBox(const QString& answer) {
  script().expectations.push_back({Kind::File, {}, {}, answer});
}

void expectColour(const QColor& answer) {
  script().expectations.push_back({Kind::Colour, {}, {}, answer.isValid() ? answer.name() : QString()});
}

QString proposedFile() {
  return script().proposedFile;
}

QStringList shownBoxes() {
  return script().shownTexts;
}

SuiteFolder::SuiteFolder(const QString& program)
    : program_(folder_.filePath(program)), oldProgramFolder_(programFolder()) {
  QDir().mkpath(program_);
  setProgramFolder(program_);
}

SuiteFolder::~SuiteFolder() {
  setProgramFolder(oldProgramFolder_);
}

void SuiteFolder::write(const QString& name, const QByteArray& content) const {
  const QString path = folder_.filePath(name);
  QDir().mkpath(QFileInfo(path).path());
  QFile file(path);
  if (!file.open(QIODevice::WriteOnly) || file.write(content) != content.size())
    ADD_FAILURE() << "cannot write " << quoted(path);
}

QByteArray SuiteFolder::read(const QString& name) const {
  QFile file(folder_.filePath(name));
  if (!file.open(QIODevice::ReadOnly))
    ADD_FAILURE() << "cannot read " << quoted(file.fileName());
  return file.readAll();
}

void SuiteFolder::lend(const QString& shipped, const QString& folder) const {
  const QFileInfo source(shipped);
  const QString folderPath = program_ + '/' + folder;
  const QString target = folderPath + '/' + source.fileName();
  if (onUnix) {
    QFile::link(shipped, target);
  } else if (!source.isDir()) {
    QFile::copy(shipped, target);
  } else {
    QDir(folderPath).mkdir(source.fileName());
    for (const QFileInfo& entry : QDir(shipped).entryInfoList(QDir::AllEntries | QDir::NoDotAndDotDot))
      lend(entry.filePath(), folder + '/' + source.fileName());
  }
}

void savePicture(QWidget& window, const QString& name, const QString& language) {
  const QDir folder(inSource("build/pictures"));
  folder.mkpath(QStringLiteral("."));
  const QString picture = QStringLiteral("%1-%2.png").arg(name, language);
  QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
  if (!window.grab().save(folder.filePath(picture)))
    ADD_FAILURE() << "cannot save the picture " << quoted(name);
  checkSize(window, picture);
  checkCommands(window, picture);
}

bool waitFor(const std::function<bool()>& condition, int milliseconds) {
  const QDeadlineTimer deadline(milliseconds);
  while (!condition()) {
    if (deadline.hasExpired())
      return false;
    QTest::qWait(2);
  }
  return true;
}

}  // namespace platform::testing

void PrintTo(const QWidget* control, std::ostream* out) {
  using namespace platform::testing;
  if (control == nullptr) {
    *out << "no control";
    return;
  }
  const QPoint place = areaInWindow(*control).topLeft();
  *out << control->metaObject()->className() << ' ' << quoted(captionOf(*control)) << " at " << place.x() << ", "
       << place.y();
}
