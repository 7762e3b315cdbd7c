#include "configurator/receipt/entryeditor.h"

#include <QBoxLayout>
#include <algorithm>

#include "configurator/core/commandwords.h"
#include "configurator/core/messages.h"
#include "platform/boxes.h"
#include "platform/controls.h"

namespace configurator::receipt {
namespace {

constexpr auto parametersInfo = Text{293};

constexpr int helpWidth = 324;

}  // namespace

EntryEditor::EntryEditor(const Session& session, EntryForm* form, Check check, const QString& applyCaption)
    : applyButton(new QPushButton(platform::icon("check"), applyCaption)),
      cancelButton(new QPushButton(platform::icon("undo"), session.texts.trimmed(words::cancel))),
      helpList(new QListWidget),
      helpPicture(new QLabel),
      session_(session),
      form_(form),
      check_(check),
      helpPane_(new QWidget) {
  platform::setBackground(*helpList, platform::colours::lightYellow);
  helpList->setFocusPolicy(Qt::NoFocus);
  helpPicture->setAlignment(Qt::AlignTop | Qt::AlignLeft);
  auto* helpColumn = new QVBoxLayout(helpPane_);
  helpColumn->setContentsMargins({});
  helpColumn->setSpacing(3);
  helpColumn->addWidget(new QLabel(session.texts[parametersInfo]));
  helpColumn->addWidget(helpList, 1);
  helpColumn->addWidget(helpPicture, 1);
  helpPane_->setFixedWidth(helpWidth);

  auto* buttons = new QHBoxLayout;
  buttons->addStretch();
  buttons->addWidget(applyButton);
  buttons->addWidget(cancelButton);
  auto* column = new QVBoxLayout;
  column->addWidget(form);
  column->addStretch();
  column->addLayout(buttons);
  auto* row = new QHBoxLayout(this);
  row->setSpacing(16);
  row->addLayout(column, 1);
  column->setSpacing(8);
  row->addWidget(helpPane_);
  helpPane_->hide();

  connect(applyButton, &QPushButton::clicked, this, &EntryEditor::applyChanges);
  connect(cancelButton, &QPushButton::clicked, this, [this] {
    if (!hasUnappliedChanges() ||
        platform::boxes::askToConfirm(session_.texts[words::dropChanges], platform::boxes::Icon::Question))
      Q_EMIT closed();
  });
}

void EntryEditor::open(const Layout& layout, int entry, const QString& title, bool mayApply) {
  draft_ = layout;
  entry_ = entry;
  form_->bind(draft_, entry);
  original_ = draft_;
  setTitle(title);
  applyButton->setEnabled(mayApply);
  helpList->setCurrentRow(-1);
  show();
  cancelButton->setFocus();
  form_->focusFirstBox();
}

bool EntryEditor::hasUnappliedChanges() {
  const auto textOf = [](const Item& item) { return item.value.text; };
  return applyButton->isEnabled() && !std::ranges::equal(itemsOf(draft_), itemsOf(original_), {}, textOf, textOf);
}

void EntryEditor::showHelp(const QStringList& lines, const QFont& font) {
  const QFontMetrics metrics(font);
  helpList->setFont(font);
  helpList->clear();
  for (const QString& line : lines)  // the lines stand close together, so that all are visible
    (new QListWidgetItem(line, helpList))->setSizeHint({0, line.trimmed().isEmpty() ? 8 : metrics.height()});
  helpPicture->hide();
  helpPane_->show();
}

void EntryEditor::showHelp(const QPixmap& picture) {
  helpPicture->setPixmap(picture);
  helpList->hide();
  helpPane_->show();
}

void EntryEditor::applyChanges() {
  if (check_(session_, draft_, entry_)) {
    form_->showFaults();
    return platform::boxes::critical(session_.texts.lines({words::valuesAreWrong, words::correctThem}));
  }
  Q_EMIT applied(draft_);
  Q_EMIT closed();
}

}  // namespace configurator::receipt
