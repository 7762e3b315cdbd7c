#include "keyboard_setup/windows/mainframe.h"

#include <QKeyEvent>

#include "common/version.h"
#include "keyboard_setup/windows/portdialog.h"
#include "platform/controls.h"
#include "platform/files.h"
#include "platform/help.h"

namespace keyboard_setup {
namespace {

constexpr QSize usualSize(960, 600);
constexpr QColor areaColour(0xd5, 0xda, 0xe3);

}  // namespace

MDIForm1::MDIForm1(const Messages& messages, const PosCfg& cfg)
    : Window(Border::Sizable),
      StatusBarStrip(new StatusStrip(messages)),
      desk{messages, *StatusBarStrip},
      menus(*menuBar(), messages),
      Toolbar2(new Toolbar(menus, messages)),
      MainCfg(cfg),
      area_(new QMdiArea) {
  setWindowTitle(QStringLiteral("%1 - Tolv Suite").arg(productName));
  setWindowIcon(platform::icon("keyboard"));
  setContextMenuPolicy(Qt::NoContextMenu);
  area_->setBackground(areaColour);
  area_->setHorizontalScrollBarPolicy(Qt::ScrollBarAsNeeded);
  area_->setVerticalScrollBarPolicy(Qt::ScrollBarAsNeeded);
  setCentralWidget(area_);
  addToolBar(Toolbar2);
  setStatusBar(StatusBarStrip);
  resize(usualSize);
  for (PosLine& line : desk.lines) {
    line.PosC1.setSettings(MainCfg.PortSettings());
    connect(&line, &PosLine::switched, StatusBarStrip->linePanel, &QWidget::setEnabled);
  }
  connect(area_, &QMdiArea::subWindowActivated, this, &MDIForm1::activate);
  connect(StatusBarStrip, &StatusStrip::busyChanged, this, &MDIForm1::refresh);
  connectFileMenu();
  connectLayoutCommands();
  connectOtherMenus();
}

// The windows use the desk, which would be gone before them.
MDIForm1::~MDIForm1() {
  area_->disconnect(this);
  delete wizard_;
  delete area_;
}

void MDIForm1::load() {
  // A port may take its time to open, and the user has a window meanwhile.
  QTimer::singleShot(0, this, [this] {
    const platform::BusyScope busy(*this);
    repaintNow();
    chooseLine(desk.usableLine());
  });
}

void MDIForm1::connectFileMenu() {
  connect(menus.FileMenuNew, &QAction::triggered, this, [this] { showLayout(makeLayout()); });
  connect(menus.FileMenuOpen, &QAction::triggered, this, [this] {
    if (std::unique_ptr<frmConfig> layout = makeLayout(); layout->open())
      showLayout(std::move(layout));
  });
  connect(menus.FileMenuScan, &QAction::triggered, this, [this] {
    if (desk.requireLine(desk.usableLine(CurrentCfg().CommsPort)))
      showLayout(makeLayout()).scan();
  });
  connect(menus.FileMenuExit, &QAction::triggered, this, &MDIForm1::exitCommand);
}

void MDIForm1::connectLayoutCommands() {
  const auto give = [this](QAction* item, auto command, auto... arguments) {
    connect(item, &QAction::triggered, this, [=, this] {
      if (frmConfig* layout = activeLayout())
        (layout->*command)(arguments...);
    });
  };
  give(menus.FileMenuSave, &frmConfig::save);
  give(menus.FileMenuSaveAs, &frmConfig::saveAs);
  give(menus.FileMenuClose, &frmConfig::close);
  for (const auto& [item, kind] : menus.addItems())
    give(item, &frmConfig::BeginPlacement, kind);
  give(menus.LayoutMenuDel, &frmConfig::deleteSelected);
  give(menus.LayoutMenuMove, &frmConfig::moveSelected);
  give(menus.ToolsMenuRescanLine, &frmConfig::scan);
  give(menus.ToolsMenuFlashDownload, &frmConfig::download);
  give(menus.ToolsMenuFlashVerify, &frmConfig::verify);
  give(menus.ToolsMenuFlashDumpSetup, &frmConfig::dump, DumpChoice::SetupImage);
  give(menus.ToolsMenuFlashDumpUpload, &frmConfig::dump, DumpChoice::UploadImage);
}

void MDIForm1::connectOtherMenus() {
  for (int number = 1; QAction * item : menus.CommunicationsMenuLine) {
    connect(menus.CommunicationsMenuLines, &QMenu::aboutToShow, item,
            [this, item, number] { item->setEnabled(desk.isUsable(number)); });
    connect(item, &QAction::triggered, this, [this, number] { chooseLine(number); });
    ++number;
  }
  connect(menus.CommunicationsMenuSettings, &QAction::triggered, this, [this] {
    frmPortSetup(desk, CurrentCfg().CommsPort, this).showModal();
    refresh();
  });
  connect(menus.EpromWizard, &QAction::triggered, this, &MDIForm1::showWizard);
  connect(menus.WindowMenu, &QMenu::aboutToShow, this, &MDIForm1::listLayouts);
  connect(menus.HelpMenuGuide, &QAction::triggered, this, [this] {
    platform::openHelp(platform::programFolder() + "/KeystrelHk" + desk.messages.CodiceLingua() + ".html");
  });
  connect(menus.HelpMenuAbout, &QAction::triggered, this, &MDIForm1::showAbout);
}

// Everything that follows the active window, its chain, its line or the busy state.
void MDIForm1::refresh() {
  const frmConfig* active = activeLayout();
  const bool busy = StatusBarStrip->IsBusy();
  setBusy(busy);
  for (frmConfig* layout : layouts_)
    layout->setEnabled(!busy || layout == active);
  menus.refresh(active ? &active->chain() : nullptr, busy);
  Toolbar2->setScansInPlace(active && active->chain().isEmpty());
  Toolbar2->SyncToolbar();

  PosCfg& cfg = CurrentCfg();
  for (int number = 1; QAction * item : menus.CommunicationsMenuLine)
    item->setChecked(number++ == cfg.CommsPort);
  if (cfg.CommsPort == 0)
    return StatusBarStrip->linePanel->clear();
  cfg.setPortSettings(desk.line(cfg.CommsPort).PosC1.settings());
  StatusBarStrip->linePanel->setText(QStringLiteral(" COM%1: %2").arg(cfg.CommsPort).arg(cfg.PortSettings()));
}

std::unique_ptr<frmConfig> MDIForm1::makeLayout() {
  PosCfg cfg;
  cfg.PanelIndex = ++PanelCounter;
  cfg.CommsPort = desk.usableLine(CurrentCfg().CommsPort);
  return std::make_unique<frmConfig>(desk, cfg);
}

frmConfig& MDIForm1::showLayout(std::unique_ptr<frmConfig> made) {
  frmConfig* layout = made.release();
  layouts_.push_back(layout);
  area_->addSubWindow(layout, layout->windowFlags());
  connect(layout, &frmConfig::chainChanged, this, &MDIForm1::refresh);
  connect(layout, &frmConfig::closed, this, [this, layout] { forget(layout); });
  connect(layout, &frmConfig::menuWanted, this, [this](QPoint onScreen) {
    if (!StatusBarStrip->IsBusy())
      menus.LayoutMenu->popup(onScreen);
  });
  layout->show();
  layout->move(freePlace(*layout));
  area_->setActiveSubWindow(layout);
  refresh();
  return *layout;
}

// In the middle, because a window grows to both sides; below the others while there is room, then overlapping them.
QPoint MDIForm1::freePlace(const frmConfig& layout) const {
  constexpr int margin = 16, overlap = 24;
  const int step = layout.height() + margin;
  const int rows = std::max(area_->height() / step, 1);
  for (int index = 0;; ++index) {
    const int top = margin + index % rows * step + index / rows * overlap;
    if (std::ranges::none_of(layouts_, [&](const frmConfig* other) { return other != &layout && other->y() == top; }))
      return {std::max((area_->width() - layout.width()) / 2, 0), top};
  }
}

// The area names no window while the frame itself is not active; the commands then stay with the last one.
void MDIForm1::activate(QMdiSubWindow* window) {
  const auto found = std::ranges::find(layouts_, window);
  if (found == layouts_.end() || window == activeLayout() || StatusBarStrip->IsBusy())
    return;
  activeLayout()->row().endPlacement();
  std::rotate(found, found + 1, layouts_.end());
  refresh();
}

void MDIForm1::forget(frmConfig* layout) {
  std::erase(layouts_, layout);
  if (layouts_.empty())
    MainCfg.CommsPort = layout->Cfg.CommsPort;  // the user's choice outlasts the window
  else
    area_->setActiveSubWindow(activeLayout());
  refresh();
}

void MDIForm1::listLayouts() {
  menus.WindowMenu->clear();
  for (int number = 1; QMdiSubWindow * window : area_->subWindowList()) {
    const QString caption = window->windowTitle().replace(u'&', "&&");
    QAction* item = menus.WindowMenu->addAction(QStringLiteral("&%1 ").arg(number++) + caption);
    item->setCheckable(true);
    item->setChecked(window == activeLayout());
    connect(item, &QAction::triggered, window, [this, window] { area_->setActiveSubWindow(window); });
  }
}

void MDIForm1::chooseLine(int number) {
  CurrentCfg().CommsPort = desk.isUsable(number) ? number : 0;
  refresh();
}

void MDIForm1::showWizard() {
  if (!wizard()) {
    if (!desk.requireLine(CurrentCfg().CommsPort))
      return;
    wizard_ = new frmEeprom(desk, CurrentCfg(), this);
  }
  wizard_->show();
  wizard_->activateWindow();
}

void MDIForm1::showAbout() const {
  platform::boxes::information("POS keyboard device setup & configuration utility\r\nVersion " +
                                   common::suiteVersion() + "\r\nCopyright © " + common::companyName() + "\r\n",
                               productName);
}

bool MDIForm1::keyPreview(QKeyEvent* event) {
  if (event->key() == Qt::Key_Escape)
    StatusBarStrip->RequestAbortPrompt();
  return false;
}

void MDIForm1::exitCommand() {
  if (wizard_ && !wizard_->close())
    return;
  while (frmConfig* layout = activeLayout()) {
    if (!layout->close())
      return;
  }
  leave();
}

}  // namespace keyboard_setup
