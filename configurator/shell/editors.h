#pragma once

#include <functional>
#include <map>

#include "configurator/core/link.h"
#include "configurator/core/session.h"
#include "platform/window.h"

namespace configurator {

enum class Editor {
  Departments,
  InternalPlu,
  Payments,
  VatRates,
  MerchandiseGroups,
  Discounts,
  HourBands,
  CustomerAccounts,
  BarCodePlu,
  Operators,
  Promotions,
  Tickets,
  Levels,  // Levels, Tables and Modifiers open a ParameterTableWindow
  Tables,
  Modifiers,
  ReceiptLayout,
  Settings,
  Keyboard,
  TouchKeyboard,
  Exchange,
  Transfer,
  Workspace,
  IndirectAccess,
  Count
};

using Refusal = Link::Refusal;

struct EditorInfo {
  enum class Placement { Relative, Free };  // beside the main window's corner, or where the editor places itself

  Editor editor;
  const char* routine;  // the name under which errors in opening the editor are reported
  Placement placement = Placement::Relative;
  // Returns why the editor cannot open, or a Refusal without text if it can. Null: the editor can always open.
  Refusal (*prepare)(Session&) = nullptr;
};
const EditorInfo& editorInfo(Editor editor);

// Creates a window. The main window owns it and deletes it after it has closed.
using EditorFactory = std::function<platform::Window*(Session& session, QWidget* owner)>;
using EditorFactories = std::map<Editor, EditorFactory>;

template <typename EditorWindow>
platform::Window* makeEditor(Session& session, QWidget* parent) {
  return new EditorWindow(session, parent);
}

// Creates a window of a class that can edit several kinds of data. `subject` says which kind this window edits, for
// example the names of restaurant tables.
template <typename EditorWindow, const auto& subject>
platform::Window* makeEditor(Session& session, QWidget* parent) {
  return new EditorWindow(session, subject, parent);
}

}  // namespace configurator
