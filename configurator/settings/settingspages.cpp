#include "configurator/settings/settingspages.h"

#include <QGridLayout>
#include <QGroupBox>
#include <QKeyEvent>
#include <QListWidget>
#include <algorithm>

#include "configurator/core/datawords.h"
#include "configurator/settings/faultnote.h"
#include "platform/blanks.h"
#include "platform/controls.h"
#include "platform/numbers.h"
#include "platform/textboxes.h"

namespace configurator {
namespace {

using enum Setting::Page;

constexpr auto slipTabTitle = Text{458};
constexpr auto stampsTabTitle = Text{459};
constexpr auto newValues = Text{139};
constexpr auto newSettings = Text{497};
constexpr auto xReports = Text{526};
constexpr auto zReports = Text{525};
constexpr auto slipNote = Text{527};
constexpr auto linesTitle = Text{1129};

constexpr int boxWidth = 150;
constexpr int narrowBoxWidth = 56;
constexpr int rowSpacing = 6;

constexpr const char* roundingLegend[] = {
    " 0 =  -------------",           " 1 =  0,01 - 0,02  ----> 0,00", "      0,03 - 0,07  ----> 0,05",
    "      0,08 - 0,09  ----> 0,10", " 2 =  0,00 - 0,24  ----> 0,00", "      0,25 - 0,74  ----> 0,50",
    "      0,75 - 0,99  ----> 1,00", " 3 =  0,01 - 0,03  ----> 0,00", "      0,04 - 0,07  ----> 0,05",
    "      0,08 - 0,09  ----> 0,10",
};

// Returns the settings of a page, sorted by position. Flags come after all other settings.
std::vector<const Setting*> settingsOn(Setting::Page page) {
  std::vector<const Setting*> settings;
  for (const Setting& setting : settingsTable())
    if (setting.page == page)
      settings.push_back(&setting);
  std::ranges::stable_sort(settings, {},
                           [](const Setting* setting) { return std::pair(setting->isFlag(), setting->position); });
  return settings;
}

Text newValuesTitle(Setting::Page page) {
  const bool isFirstOfTab = page == Flags || page == Reports || page == Values || page == Slip || page == BrevixReports;
  return isFirstOfTab ? newSettings : newValues;
}

QLabel* makeHeading(const QString& text) {
  auto* label = new QLabel(text);
  platform::setBoldFont(*label);
  return label;
}

QTabWidget* makeNumberedTabs(const QList<QWidget*>& pages, const QStringList& disabledTabs) {
  auto* tabs = new QTabWidget;
  tabs->setDocumentMode(true);
  for (QWidget* page : pages)
    tabs->addTab(page, QString::number(tabs->count() + 1));
  for (const QString& caption : disabledTabs)
    tabs->setTabEnabled(tabs->addTab(new QWidget, caption), false);
  return tabs;
}

void addRoundingLegend(QGridLayout& grid) {
  auto* legend = new QListWidget;
  legend->setFont(platform::fixedPitchFont());
  for (const char* line : roundingLegend)
    legend->addItem(line);
  legend->setEnabled(false);
  platform::setTextColour(*legend, platform::colours::secondaryText);
  legend->setFixedHeight(legend->sizeHintForRow(0) * legend->count() + 2 * (legend->frameWidth() + rowSpacing));
  grid.addWidget(legend, grid.rowCount(), 0, 1, 2);
}

}  // namespace

SettingsPages::SettingsPages(const Session& session, SettingEntries& entries) : session_(session), entries_(entries) {
  const Texts& texts = session.texts;
  setUsesScrollButtons(false);
  flagTabs = makeNumberedTabs({buildPage(Flags), buildPage(MoreFlags)}, {"3"});
  addTab(flagTabs, texts[words::flags]);
  addTab(buildPage(Reports), "Flags Rapp (X8-Z8) like VELMORA");
  valueTabs = makeNumberedTabs({buildPage(Values), buildPage(MoreValues), buildPage(Rounding), buildPage(Lines)},
                               {"-----", "-----"});
  addTab(valueTabs, texts[words::miscellaneous]);
  addTab(buildPage(Slip), texts[slipTabTitle]);
  addTab(buildPage(Stamps), texts[stampsTabTitle]);
  addTab(buildPage(BrevixReports), "Flag Rapporti Z8     like BREVIX");
  for (QTabWidget* tabs : {static_cast<QTabWidget*>(this), flagTabs, valueTabs}) {
    connect(tabs, &QTabWidget::currentChanged, this, [this, tabs] {
      if (!tabs->tabBar()->hasFocus())
        focusFirstBox();
    });
    // If Enter has led to the tabs, a click leads back into a page. This signal comes before the page changes, and for
    // a click beside the tabs with the index -1.
    connect(tabs, &QTabWidget::tabBarClicked, this, [this, tabs](int tabIndex) {
      if (qobject_cast<QTabBar*>(window()->focusWidget()) == nullptr || !tabs->isTabEnabled(tabIndex))
        return;
      tabs->currentWidget()->setFocus();
      focusFirstBox();
    });
  }
}

QWidget* SettingsPages::buildPage(Page page) {
  auto* widget = new QWidget;
  auto* layout = new QHBoxLayout(widget);
  for (const PageSide side : {OldSide, NewSide}) {
    auto* groupBox = new QGroupBox(session_.texts[side == OldSide ? words::valuesRead : newValuesTitle(page)]);
    auto* grid = new QGridLayout(groupBox);
    grid->setVerticalSpacing(page == Flags || page == Reports ? 1 : rowSpacing);
    if (page == Reports || page == BrevixReports)
      fillReports(page, side, *grid);
    else if (page == Lines)
      fillDescriptiveLines(side, *grid);
    else
      fillRows(page, side, *grid);
    grid->setRowStretch(grid->rowCount(), 1);
    layout->addWidget(groupBox, 1);
  }
  return widget;
}

void SettingsPages::fillRows(Page page, PageSide side, QGridLayout& grid) {
  grid.setColumnStretch(0, 1);
  if (page == Slip) {
    auto* note = new QLabel(session_.texts[slipNote]);
    platform::setTextColour(*note, platform::colours::secondaryText);
    grid.addWidget(note, 0, 0, 1, 2);
  }
  for (const Setting* setting : settingsOn(page)) {
    const int row = grid.rowCount();
    QWidget* const control = buildControl(*setting, side);
    if (setting->isFlag()) {
      grid.addWidget(control, row, 0, 1, 2);
      continue;
    }
    control->setFixedWidth(boxWidth);
    QLabel* const label = widgets_[side][{setting->kind, setting->id}].captionLabel = new QLabel;
    label->setBuddy(control);
    grid.addWidget(label, row, 0);
    grid.addWidget(control, row, 1);
  }
  if (page == Rounding)
    addRoundingLegend(grid);
}

void SettingsPages::fillReports(Page page, PageSide side, QGridLayout& grid) {
  constexpr int columnCount = 4;
  const Texts& texts = session_.texts;
  const bool hasXReports = page == Reports;
  std::vector<const Setting*> settings = settingsOn(page);
  const int rowCount =
      hasXReports ? reportsPerColumn : (static_cast<int>(settings.size()) + columnCount - 1) / columnCount;
  QLabel* const zHeading = makeHeading(texts.trimmed(zReports));
  grid.addWidget(zHeading, 0, hasXReports ? 2 : 0, 1, 2);
  if (hasXReports) {
    grid.addWidget(makeHeading(texts.trimmed(xReports)), 0, 0, 1, 2);
    zHeadings_[side] = zHeading;
  }
  // By their positions, columns of X reports and of Z reports would alternate. The two columns in the middle change
  // places, so that both columns of X reports are side by side.
  const auto columnOf = [&](const Setting* setting) {
    const int column = setting->position / rowCount;
    return hasXReports && (column == 1 || column == 2) ? columnCount - 1 - column : column;
  };
  std::ranges::stable_sort(settings, {}, columnOf);
  for (const Setting* setting : settings)
    grid.addWidget(buildControl(*setting, side), 1 + setting->position % rowCount, columnOf(setting));
  for (int column = 0; column < columnCount; ++column)
    grid.setColumnStretch(column, 1);
}

void SettingsPages::fillDescriptiveLines(PageSide side, QGridLayout& grid) {
  auto* groupBox = new QGroupBox(session_.texts[linesTitle]);
  groupBox->setEnabled(session_.has(common::ParameterTables));
  grid.addWidget(groupBox, 0, 0);
  auto* lineGrid = new QGridLayout(groupBox);
  lineGrid->setVerticalSpacing(rowSpacing / 2);
  lineGrid->setColumnStretch(0, 1);

  std::vector<const Setting*> settings = settingsOn(Lines);
  const auto lineOf = [](const Setting* setting) { return setting->position % descriptiveLineCount; };
  std::ranges::stable_sort(settings, {}, lineOf);
  for (const Setting* setting : settings) {
    const int column = setting->position / descriptiveLineCount;
    if (lineOf(setting) == 0)
      lineGrid->addWidget(makeHeading(platform::trimBlanks(setting->title(session_.texts))), 0, column);
    QWidget* const box = buildControl(*setting, side);
    if (setting->kind == ParameterKind::Number)
      box->setFixedWidth(narrowBoxWidth);
    lineGrid->addWidget(box, 1 + lineOf(setting), column);
  }
}

QWidget* SettingsPages::buildControl(const Setting& setting, PageSide side) {
  QWidget*& control = widgets_[side][{setting.kind, setting.id}].control;
  if (setting.isFlag()) {
    auto* box = new QCheckBox(setting.title(session_.texts));
    control = box;
    if (side == OldSide && setting.caption.oldSideLiteral != nullptr)
      box->setText(setting.caption.oldSideLiteral);
    box->setAttribute(Qt::WA_TransparentForMouseEvents,
                      side == OldSide && setting.hasRule(Setting::ReadOnlyOnTouchModels));
    if (side == NewSide)
      connect(box, &QCheckBox::clicked, this,
              [this, &setting](bool checked) { applyUserInput(setting, checked ? "1" : "0"); });
  } else if (setting.isChoice()) {
    auto* box = new QComboBox;
    control = box;
    box->addItems(choicesOf(setting, session_.texts));
    connect(box, &QComboBox::activated, this,
            [this, &setting](int index) { applyUserInput(setting, QString::number(index)); });
  } else {
    auto* box = new QLineEdit;
    control = box;
    connect(box, &QLineEdit::textEdited, this,
            [this, &setting](const QString& text) { applyUserInput(setting, text); });
    if (side == OldSide) {
      platform::setBackground(*box, platform::colours::lightGrey);
    } else {
      platform::leadClicksTo(*box, controlOf<QLineEdit>(setting, OldSide));
      if (setting.page != Setting::Page::Lines)  // a line is corrected more often than replaced
        platform::selectOnClick(*box);
    }
  }
  control->setEnabled(false);
  if (side == OldSide)
    control->setFocusPolicy(Qt::NoFocus);
  return control;
}

SettingsPages::SettingWidgets SettingsPages::widgetsOf(PageSide side, ParameterKind kind, int id) const {
  const auto found = widgets_[side].find({kind, id});
  return found == widgets_[side].end() ? SettingWidgets{} : found->second;
}

SettingsPages::PageSide SettingsPages::sideForToolTip(const Setting& setting) const {
  return setting.isChoice() && (setting.hasRule(Setting::DateFormat) || !session_.isOnRegister()) ? OldSide : NewSide;
}

void SettingsPages::showEntries() {
  for (const SettingEntry& entry : entries_) {
    for (const PageSide side : {OldSide, NewSide}) {
      showEntry(entry, side);
      showCaption(entry, side);
    }
    showEntryFault(entry);
  }
}

void SettingsPages::showEntry(const SettingEntry& entry, PageSide side) {
  const Setting& setting = *entry.setting;
  const QString& text = side == OldSide ? entry.oldText : entry.newText;
  auto& control = controlOf(setting, side);
  control.setHidden(!entry.visible);
  if (side == OldSide)  // disabled, but the value must stay easy to read
    platform::setTextColour(control, entry.available ? palette().color(QPalette::Active, QPalette::Text) : QColor());
  // The user enters new values on the right. The controls on the left only show the values that were read, so they are
  // disabled. There is one exception: the left check box of a ReadOnlyOnTouchModels flag looks enabled, but ignores the
  // mouse, if the flag was read and can be changed.
  const bool looksEnabled =
      setting.isFlag() && setting.hasRule(Setting::ReadOnlyOnTouchModels) && entry.parameter.hasValue;
  control.setEnabled(entry.editable && (side == NewSide || looksEnabled));
  if (setting.isFlag() || side == sideForToolTip(setting))
    control.setToolTip(entry.toolTip);
  if (setting.isFlag()) {
    controlOf<QCheckBox>(setting, side).setChecked(text == u"1");
  } else if (setting.isChoice()) {
    controlOf<QComboBox>(setting, side).setCurrentIndex(text.isEmpty() ? -1 : text.toInt());
  } else {
    auto& box = controlOf<QLineEdit>(setting, side);
    const bool hasFocus = window()->focusWidget() == &box;
    if (hasFocus && box.text() == text)
      return;  // the user types on where he was
    box.setText(text);
    box.setCursorPosition(0);  // shows the beginning of a long text
    if (hasFocus)
      box.selectAll();
  }
}

void SettingsPages::showCaption(const SettingEntry& entry, PageSide side) {
  const Setting& setting = *entry.setting;
  if (setting.hasRule(Setting::VelmoraReportsOnly))
    zHeadings_[side]->setHidden(!entry.visible);
  QLabel* const label = widgetsOf(side, setting.kind, setting.id).captionLabel;
  if (label == nullptr)
    return;
  constexpr int dashCount = 41;
  label->setText(entry.visible ? setting.title(session_.texts) : ' ' + QString(dashCount, u'-'));
  label->setEnabled(entry.available);
}

void SettingsPages::showEntryFault(const SettingEntry& entry) {
  if (!entry.setting->hasTextBox())
    return;
  auto& box = controlOf<QLineEdit>(*entry.setting, NewSide);
  const bool isReadOnly = entry.setting->hasRule(Setting::ReadOnlyOnTouchModels) && !entry.editable;
  showFault(box, entry.fault, {.background = isReadOnly ? QColor(platform::colours::lightGrey) : QColor(), .text = {}});
}

void SettingsPages::focusEntry(const SettingEntry& entry) {
  QWidget* const control = &controlOf(*entry.setting, NewSide);
  for (QTabWidget* tabs : {static_cast<QTabWidget*>(this), flagTabs, valueTabs})
    for (int tabIndex = 0; tabIndex < tabs->count(); ++tabIndex)
      if (tabs->widget(tabIndex)->isAncestorOf(control))
        tabs->setCurrentIndex(tabIndex);
  if (auto* const box = qobject_cast<QLineEdit*>(control))
    platform::focusAndSelect(*box);
  else
    control->setFocus();
}

// Enter leads to the text box below. From the last one, and from a list box, it leads to the next control, and from the
// last control of a page to the tabs, where it ends: the next Enter must neither press a button below the pages nor
// lead back to the first control.
void SettingsPages::keyPressEvent(QKeyEvent* event) {
  QWidget* const control = window()->focusWidget();
  const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
  if (!isEnter || qobject_cast<QCheckBox*>(control) != nullptr || qobject_cast<QTabBar*>(control) != nullptr)
    return QTabWidget::keyPressEvent(event);
  if (auto* const box = qobject_cast<QLineEdit*>(control))
    platform::focusNeighbour(*box, platform::Direction::Down);
  if (window()->focusWidget() == control)
    focusNextChild();
  if (!isAncestorOf(window()->focusWidget()))
    tabBar()->setFocus();
}

void SettingsPages::focusFirstBox() {
  for (QLineEdit* box : currentWidget()->findChildren<QLineEdit*>())
    if (box->isVisible() && box->isEnabled())
      return platform::focusAndSelect(*box);
}

SettingEntry& SettingsPages::entryOf(const Setting& setting) {
  return *std::ranges::find(entries_, &setting, &SettingEntry::setting);
}

void SettingsPages::applyUserInput(const Setting& setting, const QString& text) {
  SettingEntry& entry = entryOf(setting);
  entry.setTypedValue(text);
  showEntryFault(entry);
}

}  // namespace configurator
