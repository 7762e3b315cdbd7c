#include "configurator/settings/settingswindow.h"

#include <QBoxLayout>
#include <QMenuBar>
#include <QStackedWidget>
#include <algorithm>
#include <tuple>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/settings/editing.h"
#include "configurator/shell/pendrive.h"
#include "configurator/shell/unsaved.h"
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
constexpr auto notRead = Text{1301};
constexpr auto checkResult = Text{912};
constexpr auto sent = Text{914};
constexpr auto saved = Text{915};
constexpr auto notSaved = Text{916};
constexpr auto numbersComeAgain = Text{1328};
constexpr auto sendAnyway = Text{1329};

QWidget* rowOf(const QList<QWidget*>& widgets) {
  auto* row = new QWidget;
  auto* layout = new QHBoxLayout(row);
  layout->setContentsMargins({});
  for (QWidget* widget : widgets)
    layout->addWidget(widget);
  layout->addStretch();
  return row;
}

}  // namespace

SettingsWindow::SettingsWindow(Session& session, QWidget* owner) : Window(Border::Dialog, owner), session_(session) {
  const Texts& texts = session.texts;
  setWindowTitle(session.onRegister() ? texts[titleOnRegister]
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
  if (restore->isVisible())
    footer->addWidget(makeButtonFor(*restore));
  footer->addWidget(makeButtonFor(*save));
  setCentralWidget(content);
  setContentSizeTwips(11910, 8340);
}

void SettingsWindow::buildMenus() {
  const Texts& texts = session_.texts;
  const bool onRegister = session_.onRegister();
  QMenu* const commands = menuBar()->addMenu(texts[words::commands]);
  restore = commands->addAction(platform::icon("undo"), texts[words::restoreFromFile], this,
                                &SettingsWindow::restoreSettings);
  restore->setVisible(!onRegister);
  commands->addSeparator()->setVisible(!onRegister);
  save = commands->addAction(platform::icon(onRegister ? "upload" : "save"),
                             texts[onRegister ? words::sendToRegister : words::saveToFiles], this,
                             &SettingsWindow::saveSettings);
  menuBar()->addAction("?")->setEnabled(false);  // this window has no help text
  exit = menuBar()->addAction(texts[words::exit], this, &SettingsWindow::handleCloseRequest);
}

// Makes the controls at the bottom left of the window. They change with the tab, and some tabs have none.
QWidget* SettingsWindow::buildControlsBelowTabs() {
  auto* rows = new QStackedWidget;
  rows->addWidget(rowOf({buildCheckBoxLegend()}));
  rows->addWidget(rowOf({buildCheckBoxLegend(), buildReportsHelpButton()}));
  rows->addWidget(rowOf({checkValues = buildCheckButton()}));
  rows->addWidget(rowOf({checkSlip = buildCheckButton()}));
  while (rows->count() < pages->count())
    rows->addWidget(new QWidget);
  connect(pages, &QTabWidget::currentChanged, rows, &QStackedWidget::setCurrentIndex);
  return rows;
}

QWidget* SettingsWindow::buildCheckBoxLegend() {
  const Texts& texts = session_.texts;
  auto* on = new QCheckBox(texts[switchedOn]);
  on->setChecked(true);
  QWidget* const row = rowOf({new QLabel(texts.trimmed(legend) + texts[colon]), on, new QCheckBox(texts[switchedOff])});
  row->setEnabled(false);
  row->setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Preferred);
  return row;
}

QWidget* SettingsWindow::buildReportsHelpButton() {
  reportsHelp = new QListWidget(this);
  reportsHelp->addItems({"   Per il significato dei vari rapporti", "   vedi il manuale relativo all'ECR"});
  platform::makeHeading(*reportsHelp, 9.75);
  reportsHelp->hide();
  connect(reportsHelp, &QListWidget::itemClicked, reportsHelp, &QWidget::hide);
  connect(pages, &QTabWidget::currentChanged, reportsHelp, &QWidget::hide);

  showReportsHelp = new QPushButton(platform::icon("information"), {});
  showReportsHelp->setHidden(session_.languageIndex() != 0);  // the help is in Italian only
  connect(showReportsHelp, &QPushButton::clicked, this, [this] {
    constexpr int margin = 12;
    reportsHelp->resize(reportsHelp->sizeHintForColumn(0) + 2 * margin,
                        reportsHelp->sizeHintForRow(0) * reportsHelp->count() + margin);
    reportsHelp->move(showReportsHelp->mapTo(this, QPoint(0, -reportsHelp->height() - margin / 2)));
    reportsHelp->clearSelection();
    reportsHelp->show();
    reportsHelp->raise();
  });
  return showReportsHelp;
}

QPushButton* SettingsWindow::buildCheckButton() {
  auto* button = new QPushButton(platform::icon("check"), session_.texts[checkEntries]);
  connect(button, &QPushButton::clicked, this, [this] {
    if (!checkNewValues())
      return;
    fillEmptyWithReadValues(entries_);
    showEntries();
  });
  return button;
}

void SettingsWindow::prepareToShow() {
  loadSettings();
}

bool SettingsWindow::isSaved() const {
  return std::ranges::none_of(entries_, &SettingEntry::hasNewValueToStore);
}

void SettingsWindow::restoreSettings() {
  if (isSaved() || confirmDiscardingChanges(session_, Discarding::ByReadingAgain))
    loadSettings();
}

// If reading fails, the window keeps the entries that it already shows. If it has none yet, it shows empty entries,
// which cannot be saved.
void SettingsWindow::loadSettings() {
  const bool staysUsable = !entries_.empty() && checkValues->isEnabled();  // the settings were read once
  SettingEntries found;
  const SettingsResult result = readWithNotice(
      session_, *this, [&](const ShowProgress& showProgress) { return readSettings(session_, found, showProgress); });
  if (result.complete || entries_.empty()) {
    entries_ = std::move(found);
    pages->showEntries();
    save->setEnabled(result.complete && !(session_.onRegister() && session_.viewOnly));
    checkValues->setEnabled(result.complete);
    checkSlip->setEnabled(result.complete);
  }
  if (!result.complete)
    boxes::critical(result.failureMessage(session_.texts, staysUsable ? words::errorOccurred : notRead), " ");
}

void SettingsWindow::showEntries() {
  pages->showEntries();
  const auto firstToSee = [](const SettingEntry& entry) {
    const Setting& setting = *entry.setting;
    return std::tuple(!entry.isWrong(), setting.page, setting.isFlag(), setting.place);
  };
  if (const SettingEntry& first = *std::ranges::min_element(entries_, {}, firstToSee); first.isWrong())
    pages->focusEntry(first);
}

bool SettingsWindow::checkNewValues() {
  const bool isWrong = findFaults(session_, entries_);
  showEntries();
  if (isWrong)
    boxes::critical(session_.texts.lines({checkResult, words::valuesAreWrong}), " ");
  return !isWrong;
}

// Asks the user before a lower receipt or invoice number is sent to the register, because the register would then use
// numbers twice. In a configuration, a lower number needs no question: an upload never lowers the register's numbers.
bool SettingsWindow::confirmLoweredNumbers() const {
  const Texts& texts = session_.texts;
  const QStringList numbers = session_.onRegister() ? loweredDocumentNumbers(texts, entries_) : QStringList();
  if (numbers.isEmpty())
    return true;
  const QString question = texts[numbersComeAgain] + "\n\n" + numbers.join(u'\n') + "\n\n" + texts[sendAnyway];
  return boxes::askToConfirm(question, boxes::Icon::Exclamation);
}

void SettingsWindow::saveSettings() {
  if (!checkNewValues() || !confirmLoweredNumbers())
    return;
  const SettingsResult result = saveWithNotice(session_, *this, [this](const ShowProgress& showProgress) {
    return writeSettings(session_, entries_, showProgress);
  });
  if (result.succeeded())
    fillEmptyWithReadValues(entries_);
  showEntries();
  showResult(result);
}

void SettingsWindow::showResult(const SettingsResult& result) {
  const Texts& texts = session_.texts;
  if (!result.succeeded()) {
    boxes::critical(result.failureMessage(texts, session_.onRegister() ? words::changesNotSent : notSaved), " ");
  } else if (session_.onRegister()) {
    boxes::information(texts[sent], texts[words::sendingData]);
  } else {
    boxes::information(texts[saved], " ");
    session_.log.addToHistoryFile(texts[words::edit] + " DB " + texts[words::otherSettings],
                                  historyPathIn(session_.configurationFolder));
  }
}

void SettingsWindow::handleCloseRequest() {
  if (isSaved() || session_.viewOnly || confirmDiscardingChanges(session_))
    closeWithoutAsking();
}

}  // namespace configurator
