#include "platform/boxes.h"

#include <QApplication>
#include <QColorDialog>
#include <QDeadlineTimer>
#include <QDialog>
#include <QFileDialog>
#include <QGridLayout>
#include <QHeaderView>
#include <QLabel>
#include <QLibraryInfo>
#include <QLineEdit>
#include <QPushButton>
#include <QRegularExpression>
#include <QTranslator>
#include <QTreeView>
#include <algorithm>
#include <array>
#include <utility>
#include <vector>

#include "platform/controls.h"
#include "platform/files.h"

namespace platform::boxes {

namespace {

struct Language {
  QStringView code;
  QStringView locale;                   // names Qt's own translation, which serves file boxes and context menus
  std::array<QStringView, 4> captions;  // in the order of Reply
};

constexpr Language languages[] = {
    {u"ITA", u"it", {u"OK", u"Annulla", u"Sì", u"No"}},       {u"ENG", u"en", {u"OK", u"Cancel", u"Yes", u"No"}},
    {u"GER", u"de", {u"OK", u"Abbrechen", u"Ja", u"Nein"}},   {u"FRA", u"fr", {u"OK", u"Annuler", u"Oui", u"Non"}},
    {u"ESP", u"es", {u"Aceptar", u"Cancelar", u"Sí", u"No"}},
};

const Language* chosenLanguage = &languages[0];
Responder* responder = nullptr;

constexpr int widestLine = 560;

std::vector<Reply> repliesOf(Buttons buttons) {
  switch (buttons) {
    case Buttons::Ok:
      return {Reply::Ok};
    case Buttons::OkCancel:
      return {Reply::Ok, Reply::Cancel};
    case Buttons::YesNo:
      return {Reply::Yes, Reply::No};
    case Buttons::YesNoCancel:
      return {Reply::Yes, Reply::No, Reply::Cancel};
  }
  return {Reply::Ok};
}

QString iconName(Icon icon) {
  switch (icon) {
    case Icon::None:
      return {};
    case Icon::Critical:
      return QStringLiteral("critical");
    case Icon::Question:
      return QStringLiteral("question");
    case Icon::Exclamation:
      return QStringLiteral("warning");
    case Icon::Information:
      return QStringLiteral("information");
  }
  return {};
}

// Some texts centre their lines with blanks. The blanks are dropped, and the label centres the lines.
QLabel* textLabel(const QString& text) {
  QStringList lines = QString(text).replace(QStringLiteral("\r\n"), QStringLiteral("\n")).split(u'\n');
  const bool centred = lines.size() > 1 && std::any_of(lines.cbegin(), lines.cend(),
                                                       [](const QString& line) { return line.startsWith(u"  "); });
  for (QString& line : lines)
    line = line.trimmed();
  auto* label = new QLabel(lines.join(u'\n'));
  label->setTextFormat(Qt::PlainText);
  label->setTextInteractionFlags(Qt::TextSelectableByMouse);
  label->setAlignment(Qt::AlignVCenter | (centred ? Qt::AlignHCenter : Qt::AlignLeft));
  if (label->sizeHint().width() > widestLine) {
    label->setWordWrap(true);
    label->setFixedWidth(widestLine);
  }
  return label;
}

QString boxTitle(const QString& title) {
  return title.trimmed().isEmpty() ? QGuiApplication::applicationDisplayName() : title.trimmed();
}

// Estimates the width of a title in the title bar, where desktops mostly use a bold and wider font. The title bar's
// buttons are not counted: the margins of the box, and usually an icon, make the box wide enough for them.
int estimatedTitleBarWidth(const QString& title) {
  QFont font = QGuiApplication::font();
  font.setBold(true);
  return QFontMetrics(font).horizontalAdvance(title) * 5 / 4;
}

// Returns the parent for a new box: the window above which the box stays. This is the active window. If no window is
// active, for example while the user works in another program, the parent is a visible platform::Window that is the
// parent of no other visible one.
QWidget* owner() {
  QWidget* last = QApplication::activeWindow();
  if (last && last->isVisible())
    return last;
  last = nullptr;
  for (QWidget* window : QApplication::topLevelWidgets()) {
    const bool shown = window->isVisible() && window->inherits("platform::Window");
    if (shown && (!last || last->findChildren<QWidget*>().contains(window)))
      last = window;
  }
  return last;
}

// A message box: the message on white, the buttons on a strip below.
class Box : public QDialog {
 public:
  Box(const QString& title, Icon icon, const QString& text, Buttons buttons)
      : Box(title, icon, text, buttons, repliesOf(buttons).front()) {}

  Box(const QString& title, Icon icon, const QString& text, Buttons buttons, Reply onEnter)
      : QDialog(owner(), Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint |
                             Qt::MSWindowsFixedSizeDialogHint),
        message_(new QGridLayout),
        reply_(safestReply(buttons)) {
    setWindowTitle(boxTitle(title));
    setEnabled(true);  // otherwise a parent that is disabled during a long step would disable the box, too
    if (icon != Icon::None) {
      auto* picture = new QLabel;
      picture->setPixmap(platform::icon(iconName(icon)).pixmap(QSize(36, 36), devicePixelRatio()));
      message_->addWidget(picture, 0, 0, Qt::AlignTop);
    }
    message_->addWidget(textLabel(text), 0, 1, Qt::AlignLeft | Qt::AlignVCenter);
    message_->setColumnStretch(1, 1);
    message_->setColumnMinimumWidth(1, std::clamp(estimatedTitleBarWidth(windowTitle()), 200, widestLine));
    message_->setHorizontalSpacing(16);
    message_->setVerticalSpacing(12);
    message_->setContentsMargins(20, 20, 28, 20);
    auto* layout = new QVBoxLayout(this);
    layout->setSizeConstraint(QLayout::SetFixedSize);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(panel(message_, QPalette::Base));
    layout->addWidget(panel(buttonRow(buttons, onEnter), QPalette::Window));
    for (QPushButton* button : findChildren<QPushButton*>())
      if (button->isDefault())
        button->setFocus();
  }

  Reply reply() const { return reply_; }

  QLineEdit* addInput(const QString& preset) {
    auto* field = new QLineEdit(preset);
    field->selectAll();
    field->setMinimumWidth(320);
    message_->addWidget(field, 1, 1);
    field->setFocus();
    return field;
  }

 private:
  static QWidget* panel(QLayout* layout, QPalette::ColorRole background) {
    auto* panel = new QWidget;
    panel->setBackgroundRole(background);
    panel->setAutoFillBackground(true);
    panel->setLayout(layout);
    return panel;
  }

  QLayout* buttonRow(Buttons buttons, Reply onEnter) {
    auto* row = new QHBoxLayout;
    row->addStretch();
    for (const Reply reply : repliesOf(buttons)) {
      // The box must be the button's parent before setDefault() is called. Otherwise the button would stop being the
      // default one as soon as another control gets the focus.
      auto* button = new QPushButton(chosenLanguage->captions[std::size_t(reply)].toString(), this);
      button->setMinimumWidth(88);
      button->setDefault(reply == onEnter);
      connect(button, &QPushButton::clicked, this, [this, reply] {
        reply_ = reply;
        accept();
      });
      row->addWidget(button);
    }
    return row;
  }

  QGridLayout* message_;
  Reply reply_;
};

QString extensionOf(const QString& filter) {
  static const QRegularExpression extension(QStringLiteral(R"(\*\.(\w+))"));
  return extension.match(filter).captured(1);
}

class FileBox : public QFileDialog {
 public:
  explicit FileBox(const FileRequest& request) : QFileDialog(owner(), request.title) {
    using enum FileRequest::Purpose;
    setAcceptMode(request.purpose == Open || request.purpose == Name ? AcceptOpen : AcceptSave);
    setFileMode(request.purpose == Open ? ExistingFile : AnyFile);
    setOption(DontConfirmOverwrite, request.purpose != Save);
    // "*.*" stands for every file, but Qt would show only names that have a dot.
    if (!request.filter.isEmpty())
      setNameFilter(QString(request.filter).replace(QStringLiteral("(*.*)"), QStringLiteral("(*)")));
    if (auto* const files = findChild<QTreeView*>("treeView"))  // missing if the desktop supplies its own file box
      files->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    const auto followFilter = [this, usual = request.defaultExtension](const QString& filter) {
      const QString own = extensionOf(filter);
      setDefaultSuffix(own.isEmpty() ? usual : own);
    };
    selectNameFilter(nameFilters().value(request.filterNumber - 1));
    followFilter(selectedNameFilter());
    connect(this, &QFileDialog::filterSelected, this, followFilter);
    if (!request.path.isEmpty())
      startAt(QFileInfo(pathWithExistingSpelling(request.path)));
  }

  // Closes first the list that completes a typed file name, then the box. Otherwise the window behind the box would not
  // get the keyboard focus back.
  void done(int result) override {
    if (QWidget* const names = QApplication::activePopupWidget())
      names->close();
    QFileDialog::done(result);
  }

  int filterNumber() const { return int(std::max<qsizetype>(nameFilters().indexOf(selectedNameFilter()), 0)) + 1; }

 private:
  // Proposes the file's name even if its folder no longer exists, for example because it was on a pen drive that was
  // removed.
  void startAt(const QFileInfo& start) {
    if (const QString folder = start.isDir() ? start.filePath() : start.path(); QFileInfo::exists(folder))
      setDirectory(folder);
    if (!start.isDir())
      selectFile(start.fileName());
  }
};

// Shows a box until the user has closed it. Then waits a moment for the desktop to activate the window below again.
// Otherwise a discardPendingInput() that follows would drop the activation event, and the window would have no cursor
// and no shortcuts.
int run(QDialog& box) {
  constexpr int handOverTime = 250;
  const int result = box.exec();
  const QDeadlineTimer patience(box.parentWidget() ? handOverTime : 0);
  const auto isHandedBack = [&box] { return QApplication::activeWindow() && QApplication::activeWindow() != &box; };
  while (!patience.hasExpired() && !isHandedBack())
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
  return result;
}

}  // namespace

Reply safestReply(Buttons buttons) {
  return repliesOf(buttons).back();
}

Reply show(const QString& text, Icon icon, Buttons buttons, const QString& title) {
  if (responder)
    return responder->pressButtonInsteadOfUser(text, buttons);
  Box box(title, icon, text, buttons);
  run(box);
  return box.reply();
}

bool askToConfirm(const QString& question, Icon icon, const QString& title, Buttons buttons) {
  const Reply yes = repliesOf(buttons).front();
  if (responder)
    return responder->pressButtonInsteadOfUser(question, buttons) == yes;
  Box box(title, icon, question, buttons, safestReply(buttons));
  run(box);
  return box.reply() == yes;
}

QString input(const QString& prompt, const QString& title, const QString& preset) {
  if (responder)
    return responder->enterTextInsteadOfUser(prompt);
  Box box(title, Icon::None, prompt, Buttons::OkCancel);
  const QLineEdit* field = box.addInput(preset);
  run(box);
  return box.reply() == Reply::Ok ? field->text() : QString();
}

QString askUntilValid(const QString& prompt, const QString& title, const QString& preset, const FaultOf& faultOf,
                      Icon icon) {
  for (QString answer = preset;;) {
    answer = input(prompt, title, answer);
    const QString fault = answer.isNull() ? QString() : faultOf(answer);
    if (fault.isEmpty())
      return answer;
    show(fault, icon);
  }
}

QString chooseExistingFile(const QString& title, const QString& folder, const QString& filter) {
  return chooseFile({FileRequest::Purpose::Open, title, folder, filter, 1, extensionOf(filter)}).path;
}

ChosenFile chooseFile(const FileRequest& request) {
  if (responder)
    return {responder->answerFileRequestInsteadOfUser(request), request.filterNumber};
  FileBox box(request);
  if (run(box) != QDialog::Accepted)
    return {{}, request.filterNumber};
  return {box.selectedFiles().value(0), box.filterNumber()};
}

QColor chooseColour(const QString& title, const QColor& preset) {
  if (responder)
    return responder->chooseColourInsteadOfUser(title);
  QColorDialog box(preset, owner());
  box.setWindowTitle(boxTitle(title));
  return run(box) == QDialog::Accepted ? box.selectedColor().toRgb() : QColor();
}

void setLanguage(const QString& code) {
  for (const Language& language : languages) {
    if (language.code.compare(code, Qt::CaseInsensitive) == 0)
      chosenLanguage = &language;
  }
  static QTranslator translator;
  QCoreApplication::removeTranslator(&translator);
  if (translator.load(QStringLiteral("qtbase_%1").arg(chosenLanguage->locale),
                      QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
    QCoreApplication::installTranslator(&translator);
}

QString currentLanguage() {
  return chosenLanguage->code.toString();
}

Responder* setResponder(Responder* newResponder) {
  return std::exchange(responder, newResponder);
}

}  // namespace platform::boxes
