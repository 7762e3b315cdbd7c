#include "keyboard_setup/windows/mainwindow.h"

#include <QKeyEvent>

#include "common/version.h"
#include "keyboard_setup/windows/portdialog.h"
#include "platform/controls.h"
#include "platform/files.h"
#include "platform/help.h"

namespace keyboard_setup {
namespace {

constexpr QSize defaultSize(960, 600);
constexpr QColor backgroundColour(0xd5, 0xda, 0xe3);

}  // namespace

MainWindow::MainWindow(const Messages& messages, const ChosenLine& line)
    : Window(Border::Sizable),
      mainStatusBar(new StatusBar(messages)),
      services{messages, *mainStatusBar},
      menus(*menuBar(), messages),
      toolbar(new Toolbar(menus, messages)),
      port_(line),
      mdiArea_(new QMdiArea) {
  setWindowTitle(QStringLiteral("%1 - Tolv Suite").arg(productName));
  setWindowIcon(platform::icon("keyboard"));
  setContextMenuPolicy(Qt::NoContextMenu);
  mdiArea_->setBackground(backgroundColour);
  mdiArea_->setHorizontalScrollBarPolicy(Qt::ScrollBarAsNeeded);
  mdiArea_->setVerticalScrollBarPolicy(Qt::ScrollBarAsNeeded);
  mdiArea_->setActivationOrder(QMdiArea::ActivationHistoryOrder);  // a closed setup leads back to the one before
  setCentralWidget(mdiArea_);
  addToolBar(toolbar);
  setStatusBar(mainStatusBar);
  resize(defaultSize);
  for (PosLine& posLine : services.lines) {
    posLine.port.setSettings(port_.settings());
    connect(&posLine, &PosLine::portOpenChanged, mainStatusBar->portLabel, &QWidget::setEnabled);
  }
  connect(mdiArea_, &QMdiArea::subWindowActivated, this, &MainWindow::setActiveLayout);
  connect(mainStatusBar, &StatusBar::busyChanged, this, &MainWindow::refresh);
  connectFileMenu();
  connectLayoutCommands();
  connectOtherMenus();
}

// Deletes the wizard and the layout windows first, because they use the services. The services are members of this
// class, so they would otherwise be destroyed before these windows.
MainWindow::~MainWindow() {
  mdiArea_->disconnect(this);
  delete wizard_;
  delete mdiArea_;
}

void MainWindow::prepareToShow() {
  // Opening a port can take a while, so the window appears first.
  QTimer::singleShot(0, this, [this] {
    const platform::BusyScope busy(*this);
    repaintNow();
    selectLine(services.selectableLineNumber());
  });
}

void MainWindow::connectFileMenu() {
  connect(menus.newLayoutAction, &QAction::triggered, this, [this] { showLayout(makeLayout()); });
  connect(menus.openAction, &QAction::triggered, this, [this] {
    if (std::unique_ptr<LayoutWindow> layoutWindow = makeLayout(); layoutWindow->openFile())
      showLayout(std::move(layoutWindow));
  });
  connect(menus.scanAction, &QAction::triggered, this, [this] {
    if (services.checkLine(services.selectableLineNumber(activeLine().number)))
      showLayout(makeLayout()).scanKeyboard();
  });
  connect(menus.exitAction, &QAction::triggered, this, &MainWindow::requestClose);
}

void MainWindow::connectLayoutCommands() {
  const auto connectCommand = [this](QAction* item, auto command, auto... arguments) {
    connect(item, &QAction::triggered, this, [=, this] {
      if (LayoutWindow* layoutWindow = activeLayout())
        (layoutWindow->*command)(arguments...);
    });
  };
  connectCommand(menus.saveAction, &LayoutWindow::save);
  connectCommand(menus.saveAsAction, &LayoutWindow::saveAs);
  connectCommand(menus.closeAction, &LayoutWindow::close);
  for (const auto& [item, kind] : menus.actionsToAddModules())
    connectCommand(item, &LayoutWindow::beginPlacement, kind);
  connectCommand(menus.removeAction, &LayoutWindow::removeSelectedModule);
  connectCommand(menus.moveAction, &LayoutWindow::beginMovingSelectedModule);
  connectCommand(menus.rescanAction, &LayoutWindow::scanKeyboard);
  connectCommand(menus.writeKeyboardAction, &LayoutWindow::writeToKeyboard);
  connectCommand(menus.verifyAction, &LayoutWindow::compareWithKeyboard);
  connectCommand(menus.dumpSetupAction, &LayoutWindow::saveDumpAs, DumpSource::Setup);
  connectCommand(menus.dumpReadoutAction, &LayoutWindow::saveDumpAs, DumpSource::Readout);
}

void MainWindow::connectOtherMenus() {
  for (int number = 1; QAction * item : menus.lineActions) {
    connect(menus.linesMenu, &QMenu::aboutToShow, item,
            [this, item, number] { item->setEnabled(services.isSelectable(number)); });
    connect(item, &QAction::triggered, this, [this, number] { selectLine(number); });
    ++number;
  }
  connect(menus.editLinesAction, &QAction::triggered, this, [this] {
    PortDialog(services, activeLine().number, this).showModal();
    refresh();
  });
  connect(menus.wizardAction, &QAction::triggered, this, &MainWindow::showEepromWizard);
  connect(menus.windowMenu, &QMenu::aboutToShow, this, &MainWindow::fillWindowMenu);
  connect(menus.helpAction, &QAction::triggered, this, [this] {
    platform::openHelp(platform::programFolder() + "/KeystrelHk" + services.messages.languageCode() + ".html");
  });
  connect(menus.aboutAction, &QAction::triggered, this, &MainWindow::showAbout);
}

// Adapts the main window to the active layout window, to its devices and its serial port, and to whether the program
// is busy.
void MainWindow::refresh() {
  const LayoutWindow* activeWindow = activeLayout();
  const bool busy = mainStatusBar->isBusy();
  setBusy(busy);
  for (LayoutWindow* layoutWindow : layouts_)
    layoutWindow->setEnabled(!busy || layoutWindow == activeWindow);
  menus.refresh(activeWindow ? &activeWindow->chain() : nullptr, busy);
  toolbar->setScanButtonRescans(activeWindow && activeWindow->chain().isEmpty());
  toolbar->refresh();

  ChosenLine& line = activeLine();
  for (int number = 1; QAction * item : menus.lineActions)
    item->setChecked(number++ == line.number);
  if (line.number == 0)
    return mainStatusBar->portLabel->clear();
  line.setSettings(services.line(line.number).port.settings());
  mainStatusBar->portLabel->setText(QStringLiteral(" COM%1: %2").arg(line.number).arg(line.settings()));
}

std::unique_ptr<LayoutWindow> MainWindow::makeLayout() {
  return std::make_unique<LayoutWindow>(services, ++lastLayoutNumber_,
                                        services.selectableLineNumber(activeLine().number));
}

LayoutWindow& MainWindow::showLayout(std::unique_ptr<LayoutWindow> newLayout) {
  LayoutWindow* layoutWindow = newLayout.release();
  layouts_.push_back(layoutWindow);
  mdiArea_->addSubWindow(layoutWindow, layoutWindow->windowFlags());
  connect(layoutWindow, &LayoutWindow::chainChanged, this, &MainWindow::refresh);
  connect(layoutWindow, &LayoutWindow::closed, this, [this, layoutWindow] { removeLayout(layoutWindow); });
  connect(layoutWindow, &LayoutWindow::menuRequested, this, [this](QPoint globalPosition) {
    if (!mainStatusBar->isBusy())
      menus.layoutMenu->popup(globalPosition);
  });
  layoutWindow->show();
  layoutWindow->move(freePosition(*layoutWindow));
  mdiArea_->setActiveSubWindow(layoutWindow);
  refresh();
  return *layoutWindow;
}

// Returns where a new layout window goes: centred, because it grows to both sides, and in the first free row. If all
// rows are taken, it overlaps other layout windows.
QPoint MainWindow::freePosition(const LayoutWindow& layoutWindow) const {
  constexpr int margin = 16, overlap = 24;
  const int rowHeight = layoutWindow.height() + margin;
  const int rowCount = std::max(mdiArea_->height() / rowHeight, 1);
  for (int index = 0;; ++index) {
    const int top = margin + index % rowCount * rowHeight + index / rowCount * overlap;
    if (std::ranges::none_of(layouts_,
                             [&](const LayoutWindow* other) { return other != &layoutWindow && other->y() == top; }))
      return {std::max((mdiArea_->width() - layoutWindow.width()) / 2, 0), top};
  }
}

// Makes a layout window the one to which the menu commands apply. `subWindow` is null when the main window loses the
// focus. The commands then still apply to the layout window that was active last.
void MainWindow::setActiveLayout(QMdiSubWindow* subWindow) {
  const auto it = std::ranges::find(layouts_, subWindow);
  if (it == layouts_.end() || subWindow == activeLayout() || mainStatusBar->isBusy())
    return;
  activeLayout()->chainRow().endPlacement();
  std::rotate(it, it + 1, layouts_.end());
  refresh();
}

void MainWindow::removeLayout(LayoutWindow* layoutWindow) {
  std::erase(layouts_, layoutWindow);
  if (layouts_.empty())
    port_.number = layoutWindow->line.number;  // the user's choice outlasts the window
  else
    mdiArea_->setActiveSubWindow(activeLayout());
  refresh();
}

void MainWindow::fillWindowMenu() {
  menus.windowMenu->clear();
  for (int number = 1; QMdiSubWindow * subWindow : mdiArea_->subWindowList()) {
    const QString caption = subWindow->windowTitle().replace(u'&', "&&");
    QAction* item = menus.windowMenu->addAction(QStringLiteral("&%1 ").arg(number++) + caption);
    item->setCheckable(true);
    item->setChecked(subWindow == activeLayout());
    connect(item, &QAction::triggered, subWindow, [this, subWindow] { mdiArea_->setActiveSubWindow(subWindow); });
  }
}

void MainWindow::selectLine(int lineNumber) {
  activeLine().number = services.isSelectable(lineNumber) ? lineNumber : 0;
  refresh();
}

void MainWindow::showEepromWizard() {
  if (!visibleWizard()) {
    if (!services.checkLine(activeLine().number))
      return;
    wizard_ = new EepromWizard(services, activeLine(), this);
  }
  wizard_->show();
  wizard_->activateWindow();
}

void MainWindow::showAbout() const {
  platform::boxes::information("POS keyboard device setup & configuration utility\r\nVersion " +
                                   common::suiteVersion() + "\r\nCopyright © " + common::companyName() + "\r\n",
                               productName);
}

bool MainWindow::filterKeyPress(QKeyEvent* event) {
  if (event->key() == Qt::Key_Escape)
    mainStatusBar->requestAbortPrompt();
  return false;
}

void MainWindow::handleCloseRequest() {
  if (visibleWizard())
    visibleWizard()->requestClose();
  if (visibleWizard())
    return;
  while (LayoutWindow* layoutWindow = activeLayout()) {
    if (!layoutWindow->close())
      return;
  }
  closeWithoutAsking();
}

}  // namespace keyboard_setup
