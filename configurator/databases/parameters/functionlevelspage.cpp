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
constexpr auto assignToAll = Text{1128};

constexpr int tabs = 4;
constexpr std::size_t functionsOnTab = 15;

// The names of a function: `inItaly` is shown if the program's language is Italian, otherwise `abroad`. A function with
// an empty name is hidden.
struct FunctionName {
  Caption::Piece inItaly;
  Caption::Piece abroad = inItaly;
};
constexpr Caption::Piece none;

// In the order of the register's parameters. The last functions are spare, and have numbers for names.
// clang-format off
constexpr FunctionName functionNames[] = {
    {Text{47}},   {Text{3526}}, {Text{3514}}, {Text{3502}}, {Text{3522}},
    {Text{904}},  {Text{132}},  {Text{733}},  {Text{731}},  {Text{361}},
    {Text{734}},  {Text{3518}}, {Text{3539}}, {Text{3533}}, {Text{964}},

    {none, Text{1141}}, {Text{3535}}, {Text{3534}}, {Text{3501}}, {Text{3506}},
    {Text{3520}}, {Text{3523}}, {Text{3512}}, {Text{3524}}, {Text{3528}},
    {Text{3500}}, {"Barcode"},  {Text{3532}}, {Text{3517}}, {Text{3531}},

    {Text{3508}}, {none},       {Text{186}},  {Text{3503}}, {Text{3527}},
    {Text{3507}}, {Text{3521}}, {Text{3513}}, {Text{3538}}, {Text{3519}, none},
    {Text{3529}}, {Text{3537}}, {Text{3536}}, {Text{3516}}, {Text{1131}},

    {Text{1138}}, {Text{1139}}, {"Varia IVA", none}, {none, Text{1140}}, {none, "Ticket ON/OFF"},
    {"Ristampa ultimi N.", none}, {"1F"}, {"2F"}, {"3F"}, {"4F"},
    {"5F"}, {"6F"}, {"7F"}, {"8F"}, {"9F"},
};
// clang-format on
static_assert(std::size(functionNames) == tabs * functionsOnTab);

}  // namespace

FunctionLevelsPage::FunctionLevelsPage(const Session& session, TableRows& rows, int writableRows)
    : RowsPage(session, rows),
      functionPages(new platform::TabPages(tabs)),
      assignAll(new QPushButton(session.texts.trimmed(assignToAll))),
      writableRows_(static_cast<std::size_t>(writableRows)),
      levelFrame_(new QFrame) {
  auto* layout = new QHBoxLayout(this);
  layout->setContentsMargins({});
  layout->setSpacing(12);
  layout->addWidget(buildLevelChoice());
  layout->addWidget(functionPages, 1);
  buildFunctions();
  setFocusProxy(levels.front());
}

void FunctionLevelsPage::buildFunctions() {
  constexpr int buttonWidth = 230;
  constexpr int wordingWidth = 170;
  const bool inItaly = session_.language == common::Language::Italian;
  QGridLayout* grid = nullptr;
  for (std::size_t row = 0; row < std::size(functionNames); ++row) {
    const int line = static_cast<int>(row % functionsOnTab);
    if (line == 0) {
      auto* page = new QWidget;
      grid = new QGridLayout(page);
      grid->setContentsMargins(14, 12, 14, 12);
      grid->setHorizontalSpacing(14);
      grid->setVerticalSpacing(3);
      grid->setColumnMinimumWidth(0, buttonWidth);
      grid->setColumnMinimumWidth(1, wordingWidth);
      grid->setColumnStretch(1, 1);
      grid->setRowStretch(functionsOnTab, 1);
      functionPages->addPage(page,
                             session_.texts[words::functions] + ' ' + QString::number(functionPages->count() + 1));
    }
    const QString name =
        captionText(session_.texts, {inItaly ? functionNames[row].inItaly : functionNames[row].abroad});
    grid->addWidget(functions.emplace_back(new QPushButton(name)), line, 0);
    grid->addWidget(allowed.emplace_back(new QLabel), line, 1);
    for (QWidget* control : std::initializer_list<QWidget*>{functions.back(), allowed.back()}) {
      control->setHidden(name.isEmpty());
      control->setEnabled(row < writableRows_);
    }
    connect(functions.back(), &QPushButton::clicked, this, [this, row] { assignChosenLevel(row, 1); });
  }
}

QWidget* FunctionLevelsPage::buildLevelChoice() {
  constexpr int lineHeight = 32;
  auto* choice = new QGroupBox(session_.texts.trimmed(words::permissionLevels));
  levelLayout_ = new QGridLayout(choice);
  levelLayout_->setSpacing(0);
  levelLayout_->setColumnMinimumWidth(0, 8);  // room between the frame and the level
  levelLayout_->setColumnStretch(1, 1);
  int line = 0;
  for (std::size_t level = 0; level < levels.size(); ++level) {
    levels[level] = new QRadioButton(QStringLiteral("(%1) %2").arg(level).arg(nameOf(level)));
    connect(levels[level], &QRadioButton::clicked, this, [this, level] { chooseLevelToAssign(level); });
    levelLayout_->setRowMinimumHeight(line, lineHeight);
    levelLayout_->addWidget(levels[level], line++, 1);
  }
  levelLayout_->setRowMinimumHeight(line++, 14);
  levelLayout_->addWidget(assignAll, line++, 0, 1, 2);
  levelLayout_->setRowStretch(line, 1);
  connect(assignAll, &QPushButton::clicked, this, [this] { assignChosenLevel(0, writableRows_); });

  levelFrame_->setAttribute(Qt::WA_TransparentForMouseEvents);
  levelFrame_->setStyleSheet("border: 1px solid " + QColor(platform::colours::darkBlue).name() +
                             "; border-radius: 4px");
  levels.front()->setChecked(true);
  chooseLevelToAssign(0);
  return choice;
}

void FunctionLevelsPage::chooseLevelToAssign(std::size_t level) {
  platform::setTextColour(*levels[chosenLevel_], {});
  platform::setTextColour(*levels[level], platform::colours::darkBlue);
  chosenLevel_ = level;
  levelLayout_->removeWidget(levelFrame_);
  levelLayout_->addWidget(levelFrame_, static_cast<int>(level), 0, 1, 2);
}

void FunctionLevelsPage::assignChosenLevel(std::size_t first, std::size_t count) {
  std::ranges::fill(std::span(rows_).subspan(first, count), TableRow{{QString::number(chosenLevel_)}, true});
  showRows();
  Q_EMIT edited();
}

void FunctionLevelsPage::showRows() {
  for (std::size_t row = 0; row < rows_.size(); ++row)
    allowed[row]->setText(upToLevelText(platform::leadingInteger(rows_[row].cells[levelCell::level])));
}

QString FunctionLevelsPage::upToLevelText(qint64 level) const {
  if (level == 0)
    return nameOf(0);
  const bool hasName = level > 0 && level < std::ssize(levels);
  return session_.texts.trimmed(upTo) + ' ' +
         (hasName ? nameOf(static_cast<std::size_t>(level)) : QStringLiteral("(%1)").arg(level));
}

QString FunctionLevelsPage::nameOf(std::size_t level) const {
  if (level <= 1)
    return session_.texts.trimmed(level == 0 ? supervisor : cashier);
  return session_.texts.trimmed(words::operatorNumber) + ' ' + QString::number(level - 1);
}

}  // namespace configurator
