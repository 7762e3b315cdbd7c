#include "configurator/databases/parameters/functionlevelspage.h"

#include <QGridLayout>
#include <QGroupBox>

#include "configurator/core/datawords.h"
#include "configurator/databases/engine/caption.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr auto upTo = Text{1585};
constexpr auto supervisor = Text{377};
constexpr auto cashier = Text{378};
constexpr auto assignAllCaption = Text{1128};

constexpr int tabCount = 4;
constexpr std::size_t functionsPerTab = 15;

// The names of a function: `inItaly` is shown if the program's language is Italian, otherwise `abroad`. A function with
// an empty name is hidden.
struct FunctionName {
  Caption::Piece inItaly;
  Caption::Piece abroad = inItaly;
};
constexpr Caption::Piece noName;

// In the order of the register's parameters. The last functions are spare, and have numbers for names.
// clang-format off
constexpr FunctionName functionNames[] = {
    {Text{47}},   {Text{3526}}, {Text{3514}}, {Text{3502}},     {Text{3522}},
    {Text{904}},  {Text{132}},  {Text{733}},  {Text{731}},      {Text{361}},
    {Text{734}},  {Text{3518}}, {Text{3539}}, {Text{3533}},     {Text{964}},

    {noName, Text{1141}}, {Text{3535}}, {Text{3534}}, {Text{3501}}, {Text{3506}},
    {Text{3520}}, {Text{3523}}, {Text{3512}}, {Text{3524}},     {Text{3528}},
    {Text{3500}}, {"Barcode"},  {Text{3532}}, {Text{3517}},     {Text{3531}},

    {Text{3508}}, {noName},     {Text{186}},  {Text{3503}},     {Text{3527}},
    {Text{3507}}, {Text{3521}}, {Text{3513}}, {Text{3538}},     {Text{3519}, noName},
    {Text{3529}}, {Text{3537}}, {Text{3536}}, {Text{3516}},     {Text{1131}},

    {Text{1138}}, {Text{1139}}, {"Varia IVA", noName}, {noName, Text{1140}}, {noName, "Ticket ON/OFF"},
    {"Ristampa ultimi N.", noName}, {"1F"}, {"2F"}, {"3F"}, {"4F"},
    {"5F"}, {"6F"}, {"7F"}, {"8F"}, {"9F"},
};
// clang-format on
static_assert(std::size(functionNames) == tabCount * functionsPerTab);

}  // namespace

FunctionLevelsPage::FunctionLevelsPage(const Session& session, TableRows& rows, int writableRowCount)
    : RowsPage(session, rows),
      functionPages(new platform::TabPages(tabCount)),
      assignAllButton(new QPushButton(session.texts.trimmed(assignAllCaption))),
      writableRowCount_(static_cast<std::size_t>(writableRowCount)),
      levelFrame_(new QFrame) {
  auto* layout = new QHBoxLayout(this);
  layout->setContentsMargins({});
  layout->setSpacing(12);
  layout->addWidget(buildLevelChoice());
  layout->addWidget(functionPages, 1);
  buildFunctionPages();
  setFocusProxy(levelButtons.front());
}

void FunctionLevelsPage::buildFunctionPages() {
  constexpr int buttonWidth = 230;
  constexpr int labelWidth = 170;
  const bool isItalian = session_.language == common::Language::Italian;
  QGridLayout* gridLayout = nullptr;
  for (std::size_t row = 0; row < std::size(functionNames); ++row) {
    const int gridRow = static_cast<int>(row % functionsPerTab);
    if (gridRow == 0) {
      auto* page = new QWidget;
      gridLayout = new QGridLayout(page);
      gridLayout->setContentsMargins(14, 12, 14, 12);
      gridLayout->setHorizontalSpacing(14);
      gridLayout->setVerticalSpacing(3);
      gridLayout->setColumnMinimumWidth(0, buttonWidth);
      gridLayout->setColumnMinimumWidth(1, labelWidth);
      gridLayout->setColumnStretch(1, 1);
      gridLayout->setRowStretch(functionsPerTab, 1);
      functionPages->addPage(page,
                             session_.texts[words::functions] + ' ' + QString::number(functionPages->count() + 1));
    }
    const QString name =
        captionText(session_.texts, {isItalian ? functionNames[row].inItaly : functionNames[row].abroad});
    gridLayout->addWidget(functionButtons.emplace_back(new QPushButton(name)), gridRow, 0);
    gridLayout->addWidget(levelLabels.emplace_back(new QLabel), gridRow, 1);
    for (QWidget* control : std::initializer_list<QWidget*>{functionButtons.back(), levelLabels.back()}) {
      control->setHidden(name.isEmpty());
      control->setEnabled(row < writableRowCount_);
    }
    connect(functionButtons.back(), &QPushButton::clicked, this, [this, row] { assignSelectedLevel(row, 1); });
  }
}

QWidget* FunctionLevelsPage::buildLevelChoice() {
  constexpr int rowHeight = 32;
  auto* groupBox = new QGroupBox(session_.texts.trimmed(words::permissionLevels));
  levelLayout_ = new QGridLayout(groupBox);
  levelLayout_->setSpacing(0);
  levelLayout_->setColumnMinimumWidth(0, 8);  // room between the frame and the level
  levelLayout_->setColumnStretch(1, 1);
  int row = 0;
  for (std::size_t level = 0; level < levelButtons.size(); ++level) {
    levelButtons[level] = new QRadioButton(QStringLiteral("(%1) %2").arg(level).arg(levelName(level)));
    connect(levelButtons[level], &QRadioButton::clicked, this, [this, level] { selectLevel(level); });
    levelLayout_->setRowMinimumHeight(row, rowHeight);
    levelLayout_->addWidget(levelButtons[level], row++, 1);
  }
  levelLayout_->setRowMinimumHeight(row++, 14);
  levelLayout_->addWidget(assignAllButton, row++, 0, 1, 2);
  levelLayout_->setRowStretch(row, 1);
  connect(assignAllButton, &QPushButton::clicked, this, [this] { assignSelectedLevel(0, writableRowCount_); });

  levelFrame_->setAttribute(Qt::WA_TransparentForMouseEvents);
  levelFrame_->setStyleSheet("border: 1px solid " + QColor(platform::colours::darkBlue).name() +
                             "; border-radius: 4px");
  levelButtons.front()->setChecked(true);
  selectLevel(0);
  return groupBox;
}

void FunctionLevelsPage::selectLevel(std::size_t level) {
  platform::setTextColour(*levelButtons[selectedLevel_], {});
  platform::setTextColour(*levelButtons[level], platform::colours::darkBlue);
  selectedLevel_ = level;
  levelLayout_->removeWidget(levelFrame_);
  levelLayout_->addWidget(levelFrame_, static_cast<int>(level), 0, 1, 2);
}

void FunctionLevelsPage::assignSelectedLevel(std::size_t firstRow, std::size_t rowCount) {
  std::ranges::fill(std::span(rows_).subspan(firstRow, rowCount), TableRow{{QString::number(selectedLevel_)}, true});
  showRows();
  Q_EMIT edited();
}

void FunctionLevelsPage::showRows() {
  for (std::size_t row = 0; row < rows_.size(); ++row)
    levelLabels[row]->setText(
        rows_[row].hasValue ? upToLevelText(platform::leadingInteger(rows_[row].cells[levelCell::level])) : "---");
}

QString FunctionLevelsPage::upToLevelText(qint64 level) const {
  if (level == 0)
    return levelName(0);
  const bool hasName = level > 0 && level < std::ssize(levelButtons);
  return session_.texts.trimmed(upTo) + ' ' +
         (hasName ? levelName(static_cast<std::size_t>(level)) : QStringLiteral("(%1)").arg(level));
}

QString FunctionLevelsPage::levelName(std::size_t level) const {
  if (level <= 1)
    return session_.texts.trimmed(level == 0 ? supervisor : cashier);
  return session_.texts.trimmed(words::operatorNumber) + ' ' + QString::number(level - 1);
}

}  // namespace configurator
