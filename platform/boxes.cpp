#include "platform/boxes.h"

#include <QAbstractButton>
#include <QApplication>
#include <QColorDialog>
#include <QComboBox>
#include <QDialog>
#include <QEventLoop>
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
#include <optional>
#include <utility>
#include <vector>

#include "platform/controls.h"
#include "platform/files.h"
#include "platform/inputqueue.h"
#include "platform/program.h"
#include "platform/window.h"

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

constexpr int maxTextWidth = 560;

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
    case Icon::Warning:
      return QStringLiteral("warning");
    case Icon::Information:
      return QStringLiteral("information");
  }
  return {};
}

// Some texts centre their lines with blanks. The blanks are dropped, and the label centres the lines.
QLabel* textLabel(const QString& text) {
  QStringList lines = QString(text).replace(QStringLiteral("\r\n"), QStringLiteral("\n")).split(u'\n');
  const bool isCentred = lines.size() > 1 && std::any_of(lines.cbegin(), lines.cend(),
                                                         [](const QString& line) { return line.startsWith(u"  "); });
  for (QString& line : lines)
    line = line.trimmed();
  auto* label = new QLabel(lines.join(u'\n'));
  label->setTextFormat(Qt::PlainText);
  label->setTextInteractionFlags(Qt::TextSelectableByMouse);
  label->setAlignment(Qt::AlignVCenter | (isCentred ? Qt::AlignHCenter : Qt::AlignLeft));
  if (label->sizeHint().width() > maxTextWidth) {
    label->setWordWrap(true);
    label->setFixedWidth(maxTextWidth);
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

// Returns the window above which a new box stays: the active window. If no window is active, for example while the user
// works in another program, it is a visible platform::Window that has opened no other visible window.
QWidget* boxParent() {
  QWidget* topWindow = QApplication::activeWindow();
  if (topWindow && topWindow->isVisible())
    return topWindow;
  topWindow = nullptr;
  for (QWidget* window : QApplication::topLevelWidgets()) {
    const bool isCandidate = window->isVisible() && window->inherits("platform::Window");
    if (isCandidate && (!topWindow || topWindow->findChildren<QWidget*>().contains(window)))
      topWindow = window;
  }
  return topWindow;
}

// A message box: the message on white, the buttons on a strip below.
class Box : public QDialog {
 public:
  Box(const QString& title, Icon icon, const QString& text, Buttons buttons, Reply defaultReply)
      : QDialog(boxParent(), Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint |
                                 Qt::MSWindowsFixedSizeDialogHint),
        messageLayout_(new QGridLayout),
        reply_(safestReply(buttons)) {
    setWindowTitle(boxTitle(title));
    setEnabled(true);  // otherwise a parent that is disabled during a long step would disable the box, too
    if (icon != Icon::None) {
      auto* iconLabel = new QLabel;
      iconLabel->setPixmap(platform::icon(iconName(icon)).pixmap(QSize(36, 36), devicePixelRatio()));
      messageLayout_->addWidget(iconLabel, 0, 0, Qt::AlignTop);
    }
    messageLayout_->addWidget(textLabel(text), 0, 1, Qt::AlignLeft | Qt::AlignVCenter);
    messageLayout_->setColumnStretch(1, 1);
    messageLayout_->setColumnMinimumWidth(1, std::clamp(estimatedTitleBarWidth(windowTitle()), 200, maxTextWidth));
    messageLayout_->setHorizontalSpacing(16);
    messageLayout_->setVerticalSpacing(12);
    messageLayout_->setContentsMargins(20, 20, 28, 20);
    auto* layout = new QVBoxLayout(this);
    layout->setSizeConstraint(QLayout::SetFixedSize);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(panel(messageLayout_, QPalette::Base));
    layout->addWidget(panel(buttonRow(buttons, defaultReply), QPalette::Window));
    for (QPushButton* button : findChildren<QPushButton*>())
      if (button->isDefault())
        button->setFocus();
  }

  Reply reply() const { return reply_; }

  QLineEdit* addInput(const QString& initialText) {
    auto* field = new QLineEdit(initialText);
    field->selectAll();
    field->setMinimumWidth(320);
    messageLayout_->addWidget(field, 1, 1);
    field->setFocus();
    hasInput_ = true;
    return field;
  }

  // A box with an input gets what the user types while it opens. In other boxes these keys could press a button.
  int exec() override {
    if (!hasInput_)
      return QDialog::exec();
    const ModalScope scope(*this);
    QEventLoop loop;
    connect(this, &QDialog::finished, &loop, &QEventLoop::quit);
    show();
    loop.exec();
    return result();
  }

  void done(int result) override {
    if (hasInput_ && parentWidget() != nullptr)
      returnInput(*this, *parentWidget()->window());
    QDialog::done(result);
  }

 private:
  static QWidget* panel(QLayout* layout, QPalette::ColorRole background) {
    auto* panel = new QWidget;
    panel->setBackgroundRole(background);
    panel->setAutoFillBackground(true);
    panel->setLayout(layout);
    return panel;
  }

  QLayout* buttonRow(Buttons buttons, Reply defaultReply) {
    auto* row = new QHBoxLayout;
    row->addStretch();
    for (const Reply reply : repliesOf(buttons)) {
      // The box must be the button's parent before setDefault() is called. Otherwise the button would stop being the
      // default one as soon as another control gets the focus.
      auto* button = new QPushButton(chosenLanguage->captions[std::size_t(reply)].toString(), this);
      button->setMinimumWidth(88);
      button->setDefault(reply == defaultReply);
      connect(button, &QPushButton::clicked, this, [this, reply] {
        reply_ = reply;
        accept();
      });
      row->addWidget(button);
    }
    return row;
  }

  QGridLayout* messageLayout_;
  bool hasInput_ = false;
  Reply reply_;
};

QStringList extensionsOf(const QString& filter) {
  static const QRegularExpression pattern(QStringLiteral(R"(\*\.(\w+))"));
  QStringList extensions;
  for (const QRegularExpressionMatch& match : pattern.globalMatch(filter))
    extensions += match.captured(1);
  return extensions;
}

class FileBox : public QFileDialog {
 public:
  explicit FileBox(const FileRequest& request)
      : QFileDialog(boxParent(), request.title), defaultExtensions_(request.defaultExtensions) {
    using enum FileRequest::Purpose;
    setAcceptMode(request.purpose == Open || request.purpose == OpenUnchecked ? AcceptOpen : AcceptSave);
    setFileMode(request.purpose == Open ? ExistingFile : AnyFile);
    nameEdit_ = findChild<QLineEdit*>("fileNameEdit");
    confirmsReplacing_ = request.purpose == Save && nameEdit_ != nullptr;
    setOption(DontConfirmOverwrite, request.purpose != Save || confirmsReplacing_);
    // "*.*" stands for every file, but Qt would show only names that have a dot.
    if (!request.filter.isEmpty())
      setNameFilter(QString(request.filter).replace(QStringLiteral("(*.*)"), QStringLiteral("(*)")));
    for (auto* const view : findChildren<QAbstractItemView*>())
      view->setDragEnabled(false);  // otherwise a slip of the mouse could move a file into another folder
    if (auto* const fileView = findChild<QTreeView*>("treeView"))  // missing if the desktop supplies its own file box
      fileView->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    // Some releases of Qt give these labels a mnemonic but translate them into most languages only without it.
    for (const auto& [label, text] : {std::pair(LookIn, "Look in:"), std::pair(FileType, "Files of type:")}) {
      if (const QString words = QCoreApplication::translate("QFileDialog", text); words != QLatin1String(text))
        setLabelText(label, words);
    }
    const auto updateSuffix = [this](const QString& filter) {
      setDefaultSuffix(extensionsOf(filter).value(0, defaultExtensions_.value(0)));
    };
    selectNameFilter(nameFilters().value(request.filterNumber - 1));
    updateSuffix(selectedNameFilter());
    connect(this, &QFileDialog::filterSelected, this, updateSuffix);
    // When the user chooses a filter, Qt replaces what stands behind the name's last dot by the filter's extension. A
    // name with a dot of its own, such as "bar 29.12", must get that extension first, to stay whole. Qt's own slot
    // would run too early, so it is disconnected, and selectNameFilter() does its work at the end.
    if (auto* const filterBox = findChild<QComboBox*>("fileTypeCombo")) {
      disconnect(filterBox, &QComboBox::activated, this, nullptr);
      connect(filterBox, &QComboBox::activated, this, [this, updateSuffix] {
        updateSuffix(selectedNameFilter());
        const QString ending = QFileInfo(nameEdit_->text()).suffix();
        if (!extensionsOf(selectedNameFilter()).isEmpty() && !knownExtensions().contains(ending, Qt::CaseInsensitive))
          completeName();
        selectNameFilter(selectedNameFilter());
      });
    }
    if (!request.path.isEmpty())
      selectPath(QFileInfo(pathOnDisk(request.path)));
  }

  // Closes first the list that completes a typed file name, then the box. Otherwise the window behind the box would not
  // get the keyboard focus back.
  void done(int result) override {
    if (QWidget* const completionList = QApplication::activePopupWidget())
      completionList->close();
    QFileDialog::done(result);
  }

  void accept() override {
    completeName();
    if (mayReplaceFile())
      QFileDialog::accept();
  }

  int filterNumber() const { return int(std::max<qsizetype>(nameFilters().indexOf(selectedNameFilter()), 0)) + 1; }

 private:
  // Adds the extension that a typed name lacks. Qt itself adds one only to a name without any dot.
  void completeName() {
    if (nameEdit_ == nullptr || nameEdit_->text().isEmpty())
      return;
    const QFileInfo file(directory().filePath(nameEdit_->text()));
    if (file.isDir())
      return;
    const bool isOpening = acceptMode() == AcceptOpen;
    if (isOpening && file.exists()) {
      setDefaultSuffix({});  // Qt would add it all the same, and has already selected a file with that name
      return findChild<QAbstractItemView*>("listView")->clearSelection();
    }
    QString extension = isOpening ? extensionOfExistingFile(file) : QString();
    if (extension.isEmpty() && lacksExtension(file))
      extension = defaultSuffix();
    if (!extension.isEmpty())
      nameEdit_->setText(nameEdit_->text() + u'.' + extension);
  }

  QStringList knownExtensions() const {
    return extensionsOf(selectedNameFilter()) + defaultExtensions_ + extensionsOf(nameFilters().join(u' '));
  }

  // Returns the first known extension with which the typed name is that of a file, or an empty text.
  QString extensionOfExistingFile(const QFileInfo& typedFile) const {
    const QStringList extensions = knownExtensions();
    const auto existing = std::ranges::find_if(extensions, [&typedFile](const QString& extension) {
      return QFileInfo::exists(typedFile.filePath() + u'.' + extension);
    });
    return existing != extensions.end() ? *existing : QString();
  }

  // Asks whether an existing file may be replaced. Qt's own question could be answered by what the user types on.
  bool mayReplaceFile() {
    const QFileInfo file(pathOnDisk(selectedFiles().value(0)));
    if (!confirmsReplacing_ || !file.isFile())
      return true;
    // If any file vanishes while the question is open, Qt would replace the typed path by the name alone, which may be
    // that of another file in the folder that the box shows.
    const QSignalBlocker keepsPath(findChild<QAbstractItemView*>("listView")->selectionModel());
    const char* const question = "%1 already exists.\nDo you want to replace it?";  // Qt has it in every language
    return askToConfirm(QCoreApplication::translate("QFileDialog", question).arg(file.fileName()), Icon::Warning,
                        windowTitle());
  }

  // Proposes the file's name even if its folder no longer exists, for example because it was on a pen drive that was
  // removed.
  void selectPath(const QFileInfo& info) {
    if (const QString folder = info.isDir() ? info.filePath() : info.path(); QFileInfo::exists(folder))
      setDirectory(folder);
    if (!info.isDir())
      selectFile(info.fileName());
  }

  // Whether the name does not end in an extension that the chosen filter allows. A filter for all files allows every
  // extension that has a letter: the "12" of "bar 29.12" belongs to a date.
  bool lacksExtension(const QFileInfo& file) const {
    const QStringList extensions = extensionsOf(selectedNameFilter());
    if (extensions.isEmpty())
      return std::ranges::none_of(file.suffix(), [](QChar character) { return character.isLetter(); });
    return !extensions.contains(file.suffix(), Qt::CaseInsensitive);
  }

  const QStringList defaultExtensions_;
  QLineEdit* nameEdit_;  // null if the desktop supplies its own file box, which then asks its own questions
  bool confirmsReplacing_;
};

int run(QDialog& box) {
  // What the user does behind his answer has to wait until the caller has used the answer.
  std::optional<InputQueue::Pause> pause;
  QObject::connect(&box, &QDialog::finished, &box, [&] {
    pause.emplace(box.parentWidget() != nullptr ? box.parentWidget()->window()->windowHandle() : nullptr);
  });
  const int result = box.exec();
  waitForOwner(box);
  return result;
}

Reply ask(const QString& title, Icon icon, const QString& text, Buttons buttons, Reply defaultReply) {
  discardPendingInput(TypedText::Drop);  // the user cannot mean the box, which he has not seen yet
  Box box(title, icon, text, buttons, defaultReply);
  run(box);
  // What the user typed behind his answer is text for the window below. It must not press a button there.
  InputQueue::discardFurtherAnswers();
  const QWidget* const owner = box.parentWidget();
  const QWidget* const control = owner != nullptr ? owner->window()->focusWidget() : nullptr;
  if (control == nullptr || qobject_cast<const QAbstractButton*>(control) != nullptr)
    InputQueue::discardKeys();
  return box.reply();
}

}  // namespace

Reply safestReply(Buttons buttons) {
  return repliesOf(buttons).back();
}

Reply show(const QString& text, Icon icon, Buttons buttons, const QString& title) {
  if (responder)
    return responder->pressButton(text, buttons);
  return ask(title, icon, text, buttons, repliesOf(buttons).front());
}

bool askToConfirm(const QString& question, Icon icon, const QString& title, Buttons buttons) {
  const Reply confirmation = repliesOf(buttons).front();
  if (responder)
    return responder->pressButton(question, buttons) == confirmation;
  return ask(title, icon, question, buttons, safestReply(buttons)) == confirmation;
}

QString input(const QString& prompt, const QString& title, const QString& initialText) {
  if (responder)
    return responder->enterText(prompt);
  Box box(title, Icon::None, prompt, Buttons::OkCancel, Reply::Ok);
  const QLineEdit* field = box.addInput(initialText);
  run(box);
  return box.reply() == Reply::Ok ? field->text() : QString();
}

QString askUntilValid(const QString& prompt, const QString& title, const QString& initialText,
                      const Validator& validate, Icon icon) {
  for (QString answer = initialText;;) {
    answer = input(prompt, title, answer);
    const QString fault = answer.isNull() ? QString() : validate(answer);
    if (fault.isEmpty())
      return answer;
    show(fault, icon);
  }
}

QString chooseExistingFile(const QString& title, const QString& folder, const QString& filter) {
  return chooseFile({FileRequest::Purpose::Open, title, folder, filter}).path;
}

ChosenFile chooseFile(const FileRequest& request) {
  if (responder)
    return {responder->answerFileRequest(request), request.filterNumber};
  FileBox box(request);
  if (run(box) != QDialog::Accepted)
    return {{}, request.filterNumber};
  return {box.selectedFiles().value(0), box.filterNumber()};
}

QColor chooseColour(const QString& title, const QColor& initialColour) {
  if (responder)
    return responder->chooseColour(title);
  QColorDialog box(initialColour, boxParent());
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
