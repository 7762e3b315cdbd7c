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

EntryEditor::EntryEditor(const Session& session, EntryForm* form, FindFaults findEntryFaults,
                         const QString& applyCaption)
    : applyButton(new QPushButton(platform::icon("check"), applyCaption)),
      cancelButton(new QPushButton(platform::icon("undo"), session.texts.trimmed(words::cancel))),
      helpList(new QListWidget),
      helpPictureLabel(new QLabel),
      session_(session),
      form_(form),
      findFaults_(findEntryFaults),
      helpPane_(new QWidget) {
  platform::setBackground(*helpList, platform::colours::lightYellow);
  helpList->setFocusPolicy(Qt::NoFocus);
  helpPictureLabel->setAlignment(Qt::AlignTop | Qt::AlignLeft);
  auto* helpLayout = new QVBoxLayout(helpPane_);
  helpLayout->setContentsMargins({});
  helpLayout->setSpacing(3);
  helpLayout->addWidget(new QLabel(session.texts[parametersInfo]));
  helpLayout->addWidget(helpList, 1);
  helpLayout->addWidget(helpPictureLabel, 1);
  helpPane_->setFixedWidth(helpWidth);

  auto* buttonLayout = new QHBoxLayout;
  buttonLayout->addStretch();
  buttonLayout->addWidget(applyButton);
  buttonLayout->addWidget(cancelButton);
  auto* formLayout = new QVBoxLayout;
  formLayout->addWidget(form);
  formLayout->addStretch();
  formLayout->addLayout(buttonLayout);
  auto* mainLayout = new QHBoxLayout(this);
  mainLayout->setSpacing(16);
  mainLayout->addLayout(formLayout, 1);
  formLayout->setSpacing(8);
  mainLayout->addWidget(helpPane_);
  helpPane_->hide();

  connect(applyButton, &QPushButton::clicked, this, &EntryEditor::applyChanges);
  connect(cancelButton, &QPushButton::clicked, this, [this] {
    if (!hasUnappliedChanges() ||
        platform::boxes::askToConfirm(session_.texts[words::dropChanges], platform::boxes::Icon::Question))
      Q_EMIT closed();
  });
}

void EntryEditor::open(const Layout& layout, int entryIndex, const QString& title, bool canApply) {
  draft_ = layout;
  entryIndex_ = entryIndex;
  form_->bind(draft_, entryIndex);
  originalLayout_ = draft_;
  setTitle(title);
  applyButton->setEnabled(canApply);
  helpList->setCurrentRow(-1);
  show();
  cancelButton->setFocus();
  form_->focusFirstBox();
}

void EntryEditor::finish() {
  if (hasUnappliedChanges())
    applyChanges();
  else
    Q_EMIT closed();
}

bool EntryEditor::hasUnappliedChanges() {
  const auto textOf = [](const Item& item) { return item.value.text; };
  return applyButton->isEnabled() && !std::ranges::equal(itemsOf(draft_), itemsOf(originalLayout_), {}, textOf, textOf);
}

void EntryEditor::endValue() {
  if (!form_->focusNextBox())
    applyButton->click();
}

void EntryEditor::showHelp(const QStringList& lines, const QFont& font) {
  const QFontMetrics metrics(font);
  helpList->setFont(font);
  helpList->clear();
  for (const QString& line : lines)  // the lines stand close together, so that all are visible
    (new QListWidgetItem(line, helpList))->setSizeHint({0, line.trimmed().isEmpty() ? 8 : metrics.height()});
  helpPictureLabel->hide();
  helpPane_->show();
}

void EntryEditor::showHelp(const QPixmap& picture) {
  helpPictureLabel->setPixmap(picture);
  helpList->hide();
  helpPane_->show();
}

void EntryEditor::applyChanges() {
  if (findFaults_(session_, draft_, entryIndex_)) {
    form_->showFaults();
    return platform::boxes::critical(session_.texts.lines({words::valuesAreWrong, words::correctThem}));
  }
  Q_EMIT applied(draft_);
  Q_EMIT closed();
}

}  // namespace configurator::receipt
