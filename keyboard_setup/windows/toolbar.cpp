#include "keyboard_setup/windows/toolbar.h"

#include <QFile>
#include <QToolButton>

#include "keyboard_setup/windows/drawings.h"
#include "platform/controls.h"

namespace keyboard_setup {
namespace {

struct Button {
  const char* key;
  const char* icon;  // a drawing of this program, or else an icon of the suite
  Message caption, toolTip;
  QAction* Menus::*item;
  bool beginsGroup = false;
};

constexpr Button buttons[] = {
    {"FILENEW", "new", Message{400}, Message{401}, &Menus::newLayout, true},
    {"FILEOPEN", "open", Message{402}, Message{403}, &Menus::open},
    {"FILESAVE", "save", Message{404}, Message{405}, &Menus::save},
    {"FILESAVEAS", "saveas", Message{406}, Message{407}, &Menus::saveAs},
    {"QBMASTER", "addmainkeyboard", Message{408}, Message{409}, &Menus::addMainKeyboard, true},
    {"QB64", "addextension", Message{410}, Message{411}, &Menus::addExtension},
    {"MCR", "addcardreader", Message{412}, Message{413}, &Menus::addCardReader},
    {"ICCR", "addchipcardunit", Message{414}, Message{415}, &Menus::addChipCardUnit},
    {"FILESCAN", "search", Message{416}, Message{417}, &Menus::scan, true},
    {"RESCAN", "rescan", Message{418}, Message{419}, &Menus::rescan},
    {"DOWNLOAD", "download", Message{420}, Message{421}, &Menus::writeKeyboard},
    {"VERIFY", "check", Message{422}, Message{423}, &Menus::verify},
    {"DUMP", "memory", Message{424}, Message{425}, &Menus::dumpSetup},
};

// An entry in the list beside the dump button. When the user chooses the entry, the button takes over its caption, its
// tool tip and its command.
struct DumpEntry {
  const char* key;
  Message entry, caption, toolTip;
  QAction* Menus::*item;
};

constexpr DumpEntry dumpEntries[] = {
    {"DUMPSETUP", Message{428}, Message{424}, Message{425}, &Menus::dumpSetup},
    {"DUMPUPLOAD", Message{429}, Message{426}, Message{427}, &Menus::dumpReadout},
};

QIcon iconOf(const char* name) {
  const QString own = drawingFile(name);
  return QFile::exists(own) ? QIcon(own) : platform::icon(name);
}

}  // namespace

Toolbar::Toolbar(const Menus& menus, const Messages& messages) : menus_(menus), messages_(messages) {
  setMovable(false);
  setContextMenuPolicy(Qt::PreventContextMenu);
  setToolButtonStyle(Qt::ToolButtonTextUnderIcon);
  setIconSize({24, 24});
  for (const Button& each : buttons) {
    if (each.beginsGroup)
      addSeparator();
    QAction* button = addAction(iconOf(each.icon), messages[each.caption]);
    button->setObjectName(each.key);
    button->setToolTip(messages[each.toolTip]);
    items_[button] = menus.*each.item;
    connect(button, &QAction::triggered, this, [this, button] { menuItemOf(button)->trigger(); });
    QWidget* shown = widgetForAction(button);
    shown->setMinimumWidth(std::max(shown->sizeHint().width(), 52));
  }
  addDumpChoiceMenuTo(actions().constLast());
}

void Toolbar::addDumpChoiceMenuTo(QAction* button) {
  auto* list = new QMenu(this);
  for (const DumpEntry& each : dumpEntries) {
    QAction* entry = list->addAction(messages_[each.entry]);
    entry->setObjectName(each.key);
    connect(entry, &QAction::triggered, this, [this, button, &each] {
      button->setText(messages_[each.caption]);
      button->setToolTip(messages_[each.toolTip]);
      items_[button] = menus_.*each.item;
    });
  }
  auto* shown = qobject_cast<QToolButton*>(widgetForAction(button));
  shown->setMenu(list);
  shown->setPopupMode(QToolButton::MenuButtonPopup);
  shown->setMinimumWidth(0);
}

QAction* Toolbar::menuItemOf(QAction* button) const {
  QAction* item = items_.at(button);
  return item == menus_.scan && scansIntoActiveWindow_ ? menus_.rescan : item;
}

void Toolbar::refresh() {
  for (const auto& [button, item] : items_)
    button->setEnabled(item->isEnabled());
}

}  // namespace keyboard_setup
