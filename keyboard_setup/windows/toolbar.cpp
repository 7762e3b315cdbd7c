#include "keyboard_setup/windows/toolbar.h"

#include <QFile>
#include <QToolButton>

#include "keyboard_setup/windows/drawings.h"
#include "platform/controls.h"

namespace keyboard_setup {
namespace {

struct ButtonInfo {
  const char* name;
  const char* icon;  // a drawing of this program, or else an icon of the suite
  Message caption, toolTip;
  QAction* Menus::*item;
  bool beginsGroup = false;
};

constexpr ButtonInfo buttons[] = {
    {"FILENEW", "new", Message{400}, Message{401}, &Menus::newLayoutAction, true},
    {"FILEOPEN", "open", Message{402}, Message{403}, &Menus::openAction},
    {"FILESAVE", "save", Message{404}, Message{405}, &Menus::saveAction},
    {"FILESAVEAS", "saveas", Message{406}, Message{407}, &Menus::saveAsAction},
    {"QBMASTER", "addmainkeyboard", Message{408}, Message{409}, &Menus::addMainKeyboardAction, true},
    {"QB64", "addextension", Message{410}, Message{411}, &Menus::addExtensionAction},
    {"MCR", "addcardreader", Message{412}, Message{413}, &Menus::addCardReaderAction},
    {"ICCR", "addchipcardunit", Message{414}, Message{415}, &Menus::addChipCardUnitAction},
    {"FILESCAN", "search", Message{416}, Message{417}, &Menus::scanAction, true},
    {"RESCAN", "rescan", Message{418}, Message{419}, &Menus::rescanAction},
    {"DOWNLOAD", "download", Message{420}, Message{421}, &Menus::writeKeyboardAction},
    {"VERIFY", "check", Message{422}, Message{423}, &Menus::verifyAction},
    {"DUMP", "memory", Message{424}, Message{425}, &Menus::dumpSetupAction},
};

// An entry in the list beside the dump button. When the user chooses the entry, the button takes over its caption, its
// tool tip and its command.
struct DumpEntry {
  const char* name;
  Message menuText, caption, toolTip;
  QAction* Menus::*item;
};

constexpr DumpEntry dumpEntries[] = {
    {"DUMPSETUP", Message{428}, Message{424}, Message{425}, &Menus::dumpSetupAction},
    {"DUMPUPLOAD", Message{429}, Message{426}, Message{427}, &Menus::dumpReadoutAction},
};

QIcon iconOf(const char* name) {
  const QString drawing = drawingFile(name);
  return QFile::exists(drawing) ? platform::iconFromFile(drawing) : platform::icon(name);
}

}  // namespace

Toolbar::Toolbar(const Menus& menus, const Messages& messages) : menus_(menus), messages_(messages) {
  setMovable(false);
  setContextMenuPolicy(Qt::PreventContextMenu);
  setToolButtonStyle(Qt::ToolButtonTextUnderIcon);
  setIconSize({24, 24});
  for (const ButtonInfo& buttonInfo : buttons) {
    if (buttonInfo.beginsGroup)
      addSeparator();
    QAction* button = addAction(iconOf(buttonInfo.icon), messages[buttonInfo.caption]);
    button->setObjectName(buttonInfo.name);
    button->setToolTip(messages[buttonInfo.toolTip]);
    menuItems_[button] = menus.*buttonInfo.item;
    connect(button, &QAction::triggered, this, [this, button] { menuItemOf(button)->trigger(); });
    QWidget* widget = widgetForAction(button);
    widget->setMinimumWidth(std::max(widget->sizeHint().width(), 52));
  }
  addDumpMenu(actions().constLast());
}

void Toolbar::addDumpMenu(QAction* button) {
  auto* menu = new QMenu(this);
  for (const DumpEntry& dumpEntry : dumpEntries) {
    QAction* action = menu->addAction(messages_[dumpEntry.menuText]);
    action->setObjectName(dumpEntry.name);
    connect(action, &QAction::triggered, this, [this, button, &dumpEntry] {
      button->setText(messages_[dumpEntry.caption]);
      button->setToolTip(messages_[dumpEntry.toolTip]);
      menuItems_[button] = menus_.*dumpEntry.item;
    });
  }
  auto* toolButton = qobject_cast<QToolButton*>(widgetForAction(button));
  toolButton->setMenu(menu);
  toolButton->setPopupMode(QToolButton::MenuButtonPopup);
  toolButton->setMinimumWidth(0);
}

QAction* Toolbar::menuItemOf(QAction* button) const {
  QAction* item = menuItems_.at(button);
  return item == menus_.scanAction && scanButtonRescans_ ? menus_.rescanAction : item;
}

void Toolbar::refresh() {
  for (const auto& [button, item] : menuItems_)
    button->setEnabled(item->isEnabled());
}

}  // namespace keyboard_setup
