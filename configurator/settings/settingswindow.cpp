#include "configurator/settings/settingswindow.h"

#include <QBoxLayout>
#include <QMenuBar>
#include <QStackedWidget>
#include <algorithm>
#include <tuple>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/settings/parameterjobs.h"
#include "configurator/shell/discarding.h"
#include "configurator/shell/pendrive.h"
#include "platform/boxes.h"
#include "platform/controls.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto titleOnRegister = Text{980};
constexpr auto legend = Text{498};
constexpr auto switchedOn = Text{496};
constexpr auto switchedOff = Text{495};
constexpr auto checkEntries = Text{528};
constexpr auto settingsNotRead = Text{1301};
constexpr auto checkResult = Text{912};
constexpr auto settingsSent = Text{914};
constexpr auto settingsSaved = Text{915};
constexpr auto settingsNotSaved = Text{916};
constexpr auto numbersReused = Text{1328};
constexpr auto sendAnyway = Text{1329};

QWidget* makeRow(const QList<QWidget*>& widgets) {
  auto* row = new QWidget;
  auto* layout = new QHBoxLayout(row);
  layout->setContentsMargins({});
  for (QWidget* widget : widgets)
    layout->addWidget(widget);
  layout->addStretch();
  return row;
}

}  // namespace

SettingsWindow::SettingsWindow(Session& session, QWidget* parent) : Window(Border::Dialog, parent), session_(session) {
  const Texts& texts = session.texts;
  setWindowTitle(session.isOnRegister() ? texts[titleOnRegister]
                                        : texts[words::otherSettings] + "  :  " + configurationTitle(session));
  setWindowIcon(platform::icon("settings"));
  buildMenus();
  pages = new SettingsPages(session, entries_);

  auto* content = new QWidget;
  auto* layout = new QVBoxLayout(content);
  layout->addWidget(pages, 1);
  auto* footer = new QHBoxLayout;
  layout->addLayout(footer);
  footer->addWidget(buildControlsBelowTabs(), 1);
  if (restoreAction->isVisible())
    footer->addWidget(makeButtonFor(*restoreAction));
  footer->addWidget(makeButtonFor(*saveAction));
  setCentralWidget(content);
  setContentSizeTwips(11910, 8340);
}

void SettingsWindow::buildMenus() {
  const Texts& texts = session_.texts;
  const bool isOnRegister = session_.isOnRegister();
  QMenu* const commands = menuBar()->addMenu(texts[words::commands]);
  restoreAction = commands->addAction(platform::icon("undo"), texts[words::restoreFromFile], this,
                                      &SettingsWindow::restoreSettings);
  restoreAction->setVisible(!isOnRegister);
  commands->addSeparator()->setVisible(!isOnRegister);
  saveAction = commands->addAction(platform::icon(isOnRegister ? "upload" : "save"),
                                   texts[isOnRegister ? words::sendToRegister : words::saveToFiles], this,
                                   &SettingsWindow::saveSettings);
  menuBar()->addAction("?")->setEnabled(false);  // this window has no help text
  exitAction = menuBar()->addAction(texts[words::exit], this, &SettingsWindow::requestClose);
}

// Makes the controls at the bottom left of the window. They change with the tab, and some tabs have none.
QWidget* SettingsWindow::buildControlsBelowTabs() {
  auto* stack = new QStackedWidget;
  stack->addWidget(makeRow({buildCheckBoxLegend()}));
  stack->addWidget(makeRow({buildCheckBoxLegend(), buildReportsHelpButton()}));
  stack->addWidget(makeRow({checkValuesButton = buildCheckButton()}));
  stack->addWidget(makeRow({checkSlipButton = buildCheckButton()}));
  while (stack->count() < pages->count())
    stack->addWidget(new QWidget);
  connect(pages, &QTabWidget::currentChanged, stack, &QStackedWidget::setCurrentIndex);
  return stack;
}

QWidget* SettingsWindow::buildCheckBoxLegend() {
  const Texts& texts = session_.texts;
  auto* checkedBox = new QCheckBox(texts[switchedOn]);
  checkedBox->setChecked(true);
  QWidget* const row =
      makeRow({new QLabel(texts.trimmed(legend) + texts[colon]), checkedBox, new QCheckBox(texts[switchedOff])});
  row->setEnabled(false);
  row->setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Preferred);
  return row;
}

QWidget* SettingsWindow::buildReportsHelpButton() {
  reportsHelpList = new QListWidget(this);
  reportsHelpList->addItems({"   Per il significato dei vari rapporti", "   vedi il manuale relativo all'ECR"});
  platform::setBoldFont(*reportsHelpList, 9.75);
  reportsHelpList->hide();
  connect(reportsHelpList, &QListWidget::itemClicked, reportsHelpList, &QWidget::hide);
  connect(pages, &QTabWidget::currentChanged, reportsHelpList, &QWidget::hide);

  reportsHelpButton = new QPushButton(platform::icon("information"), {});
  reportsHelpButton->setHidden(session_.languageIndex() != 0);  // the help is in Italian only
  connect(reportsHelpButton, &QPushButton::clicked, this, [this] {
    constexpr int margin = 12;
    reportsHelpList->resize(reportsHelpList->sizeHintForColumn(0) + 2 * margin,
                            reportsHelpList->sizeHintForRow(0) * reportsHelpList->count() + margin);
    reportsHelpList->move(reportsHelpButton->mapTo(this, QPoint(0, -reportsHelpList->height() - margin / 2)));
    reportsHelpList->clearSelection();
    reportsHelpList->show();
    reportsHelpList->raise();
  });
  return reportsHelpButton;
}

QPushButton* SettingsWindow::buildCheckButton() {
  auto* button = new QPushButton(platform::icon("check"), session_.texts[checkEntries]);
  connect(button, &QPushButton::clicked, this, [this] {
    if (!checkNewValues())
      return;
    fillEmptyBoxes(entries_);
    showEntries();
  });
  return button;
}

void SettingsWindow::prepareToShow() {
  loadSettings();
}

bool SettingsWindow::isSaved() const {
  return std::ranges::none_of(entries_, &SettingEntry::hasNewValue);
}

void SettingsWindow::restoreSettings() {
  if (isSaved() || confirmDiscardingChanges(session_, Discarding::ByOverwriting))
    loadSettings();
}

// Reads the settings and shows them. If reading fails, the window keeps the entries that it already shows. If it shows
// none yet, it gets empty entries, which cannot be saved.
void SettingsWindow::loadSettings() {
  const bool wasLoaded = !entries_.empty() && checkValuesButton->isEnabled();  // the settings were read once
  SettingEntries entries;
  const SettingsResult result = readWithNotice(
      session_, *this, [&](const ShowProgress& showProgress) { return readSettings(session_, entries, showProgress); });
  if (result.complete || entries_.empty()) {
    entries_ = std::move(entries);
    pages->showEntries();
    saveAction->setEnabled(result.complete && !(session_.isOnRegister() && session_.isViewOnly));
    checkValuesButton->setEnabled(result.complete);
    checkSlipButton->setEnabled(result.complete);
  }
  if (!result.complete)
    boxes::critical(result.failureMessage(session_.texts, wasLoaded ? words::errorOccurred : settingsNotRead), " ");
}

void SettingsWindow::showEntries() {
  const auto faultsFirst = [](const SettingEntry& entry) {
    const Setting& setting = *entry.setting;
    return std::tuple(!entry.hasFault(), setting.page, setting.isFlag(), setting.position);
  };
  if (const SettingEntry& first = *std::ranges::min_element(entries_, {}, faultsFirst); first.hasFault())
    pages->focusEntry(first);
  pages->showEntries();  // last, because it leaves the cursor alone in the box that has the focus now
}

bool SettingsWindow::checkNewValues() {
  const bool hasFaults = findFaults(session_, entries_);
  showEntries();
  if (hasFaults)
    boxes::critical(session_.texts.lines({checkResult, words::valuesAreWrong}), " ");
  return !hasFaults;
}

// Asks the user before a lower receipt or invoice number is sent to the register, because the register would then use
// numbers twice. If the register's numbers cannot be read, tells the user and returns false. In a configuration, a
// lower number needs no question: an upload never lowers the register's numbers.
bool SettingsWindow::confirmLoweredNumbers() {
  if (!session_.isOnRegister())
    return true;
  SettingsResult result;
  {
    const platform::BusyScope busy(*this);
    result = updateDocumentNumbers(session_, entries_);
  }
  if (!result.complete) {
    showResult(result);
    return false;
  }
  const Texts& texts = session_.texts;
  const QStringList loweredNumbers = loweredDocumentNumbers(texts, entries_);
  if (loweredNumbers.isEmpty())
    return true;
  pages->showEntries();
  const QString question = texts[numbersReused] + "\n\n" + loweredNumbers.join(u'\n') + "\n\n" + texts[sendAnyway];
  return boxes::askToConfirm(question, boxes::Icon::Warning);
}

void SettingsWindow::saveSettings() {
  if (!checkNewValues() || !confirmLoweredNumbers())
    return;
  const SettingsResult result = saveWithNotice(session_, *this, [this](const ShowProgress& showProgress) {
    return writeSettings(session_, entries_, showProgress);
  });
  if (result.succeeded())
    fillEmptyBoxes(entries_);
  showEntries();
  showResult(result);
}

void SettingsWindow::showResult(const SettingsResult& result) {
  const Texts& texts = session_.texts;
  if (!result.succeeded()) {
    boxes::critical(result.failureMessage(texts, session_.isOnRegister() ? words::changesNotSent : settingsNotSaved),
                    " ");
  } else if (session_.isOnRegister()) {
    boxes::information(texts[settingsSent], texts[words::sendingData]);
  } else {
    boxes::information(texts[settingsSaved], " ");
    session_.log.addToHistoryFile(texts[words::edit] + " DB " + texts[words::otherSettings],
                                  historyPathIn(session_.configurationFolder));
  }
}

void SettingsWindow::handleCloseRequest() {
  if (isSaved() || session_.isViewOnly || confirmDiscardingChanges(session_))
    closeWithoutAsking();
}

}  // namespace configurator
