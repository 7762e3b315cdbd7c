#include "configurator/archive/noteswindow.h"

#include <QFileInfo>
#include <QGridLayout>
#include <QMenuBar>
#include <QMimeData>
#include <algorithm>

#include "companion/elidedlabel.h"
#include "configurator/configurations/archive.h"
#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/settings/faults.h"
#include "configurator/shell/discarding.h"
#include "platform/ansi.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/textboxes.h"

namespace configurator {
namespace {

constexpr auto purposeText = Text{387};
constexpr auto purposeTextEnd = Text{388};
constexpr auto saveCaption = Text{386};

class NotesEdit : public QPlainTextEdit {
 protected:
  void insertFromMimeData(const QMimeData* pasted) override {
    insertPlainText(platform::visibleText(pasted->text()));
    ensureCursorVisible();
  }
};

}  // namespace

NotesWindow::NotesWindow(Session& session, const QString& folder, QWidget* parent)
    : Window(Border::Sizable, parent), session_(session), folder_(folder) {
  const Texts& texts = session.texts;
  setWindowTitle(texts.trimmed(words::notesOnConfiguration));
  setWindowIcon(platform::icon("notes"));
  exitAction = menuBar()->addAction(texts[words::exit], this, &NotesWindow::requestClose);

  auto* nameLabel = new companion::ElidedLabel;
  nameLabel->setText(QFileInfo(folder).fileName());
  platform::setBoldFont(*nameLabel, 14);
  purposeLabel = new QLabel(texts[purposeText]);
  purposeEndLabel = new QLabel(texts[purposeTextEnd]);
  auto* purposeLayout = new QVBoxLayout;
  purposeLayout->setSpacing(0);
  purposeLayout->addWidget(purposeLabel);
  purposeLayout->addWidget(purposeEndLabel);
  notesEdit = new NotesEdit;
  notesEdit->setTabChangesFocus(true);
  saveButton = new QPushButton(platform::icon("save"), texts.trimmed(saveCaption));
  connect(saveButton, &QPushButton::clicked, this, &NotesWindow::saveNotes);

  auto* content = new QWidget;
  auto* layout = new QGridLayout(content);
  layout->addWidget(nameLabel, 0, 0, 1, 2);
  layout->addLayout(purposeLayout, 1, 0, 1, 2);
  layout->addWidget(notesEdit, 2, 0, 1, 2);
  layout->addWidget(saveButton, 3, 1);
  layout->setColumnStretch(0, 1);
  setCentralWidget(content);
  setContentSizeTwips(8400, 6000);
  centreOnScreen();
}

void NotesWindow::prepareToShow() {
  // Notes that could not be read must not be overwritten with an empty text.
  const bool isLoaded = attempt(session_, {.routine = "Form_Load", .module = "Note", .traceSeparator = " in "}, [this] {
    notesEdit->setPlainText(readNotes(folder_));
    notesEdit->moveCursor(QTextCursor::End);
  });
  notesEdit->setEnabled(isLoaded);
  saveButton->setEnabled(isLoaded);
  notesEdit->setFocus();
}

void NotesWindow::handleCloseRequest() {
  if (!notesEdit->document()->isModified() || confirmLeavingUnsaved(session_.texts))
    closeWithoutAsking();
}

// Saves the notes. If they have a character that Windows-1252 lacks, selects it and saves nothing, because the file
// would have "?" in its place.
void NotesWindow::saveNotes() {
  const QString text = notesEdit->toPlainText();
  const auto* const invalidCharacter =
      std::ranges::find_if(text, [](QChar character) { return !platform::fitsAnsi(QStringView(&character, 1)); });
  if (invalidCharacter != text.end()) {
    QTextCursor cursor = notesEdit->textCursor();
    cursor.setPosition(static_cast<int>(invalidCharacter - text.begin()));
    cursor.movePosition(QTextCursor::Right, QTextCursor::KeepAnchor);
    notesEdit->setTextCursor(cursor);
    notesEdit->setFocus();  // the next key replaces the selected character
    return platform::boxes::warning(faults::badCharacter(session_, *invalidCharacter));
  }
  attempt(session_, {.routine = "Command1_Click", .module = "Note", .traceSeparator = " in "}, [&] {
    writeNotes(folder_, text);
    notesEdit->document()->setModified(false);
  });
}

}  // namespace configurator
