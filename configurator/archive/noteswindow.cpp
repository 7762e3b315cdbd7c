#include "configurator/archive/noteswindow.h"

#include <QFileInfo>
#include <QGridLayout>
#include <QMenuBar>
#include <algorithm>

#include "companion/elidedlabel.h"
#include "configurator/configurations/archive.h"
#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/shell/unsaved.h"
#include "platform/ansi.h"
#include "platform/boxes.h"
#include "platform/controls.h"

namespace configurator {
namespace {

constexpr auto purposeText = Text{387};
constexpr auto purposeTextEnd = Text{388};
constexpr auto saveCaption = Text{386};

}  // namespace

NotesWindow::NotesWindow(Session& session, const QString& folder, QWidget* owner)
    : Window(Border::Sizable, owner), session_(session), folder_(folder) {
  const Texts& texts = session.texts;
  setWindowTitle(texts.trimmed(words::notesOnConfiguration));
  setWindowIcon(platform::icon("notes"));
  exit = menuBar()->addAction(texts[words::exit], this, &NotesWindow::handleCloseRequest);

  auto* nameLabel = new companion::ElidedLabel;
  nameLabel->setText(QFileInfo(folder).fileName());
  platform::setBoldFont(*nameLabel, 14);
  purpose = new QLabel(texts[purposeText]);
  purposeEnd = new QLabel(texts[purposeTextEnd]);
  auto* purposeLayout = new QVBoxLayout;
  purposeLayout->setSpacing(0);
  purposeLayout->addWidget(purpose);
  purposeLayout->addWidget(purposeEnd);
  notes = new QPlainTextEdit;
  notes->setTabChangesFocus(true);
  save = new QPushButton(platform::icon("save"), texts.trimmed(saveCaption));
  connect(save, &QPushButton::clicked, this, &NotesWindow::saveNotes);

  auto* content = new QWidget;
  auto* layout = new QGridLayout(content);
  layout->addWidget(nameLabel, 0, 0, 1, 2);
  layout->addLayout(purposeLayout, 1, 0, 1, 2);
  layout->addWidget(notes, 2, 0, 1, 2);
  layout->addWidget(save, 3, 1);
  layout->setColumnStretch(0, 1);
  setCentralWidget(content);
  setContentSizeTwips(8400, 6000);
  centreOnScreen();
}

void NotesWindow::prepareToShow() {
  // Notes that could not be read must not be overwritten with an empty text.
  const bool isLoaded = attempt(session_, {.name = "Form_Load", .module = "Note", .prefix = " in "}, [this] {
    notes->setPlainText(readNotes(folder_));
    notes->moveCursor(QTextCursor::End);
  });
  notes->setEnabled(isLoaded);
  save->setEnabled(isLoaded);
  notes->setFocus();
}

void NotesWindow::handleCloseRequest() {
  if (!notes->document()->isModified() || confirmLeavingUnsaved(session_.texts))
    closeWithoutAsking();
}

// If the notes have a character that Windows-1252 lacks, they are not saved, because the file would have "?" in its
// place. The first such character is selected instead.
void NotesWindow::saveNotes() {
  const QString text = notes->toPlainText();
  const auto* const invalidCharacter =
      std::ranges::find_if(text, [](QChar character) { return !platform::fitsAnsi(QStringView(&character, 1)); });
  if (invalidCharacter != text.end()) {
    QTextCursor cursor = notes->textCursor();
    cursor.setPosition(static_cast<int>(invalidCharacter - text.begin()));
    cursor.movePosition(QTextCursor::Right, QTextCursor::KeepAnchor);
    notes->setTextCursor(cursor);
    notes->setFocus();  // the next key replaces the selected character
    return platform::boxes::warning(session_.texts[words::characterNotAllowed]);
  }
  attempt(session_, {.name = "Command1_Click", .module = "Note", .prefix = " in "}, [&] {
    writeNotes(folder_, text);
    notes->document()->setModified(false);
  });
}

}  // namespace configurator
