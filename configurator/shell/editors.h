#pragma once

#include <functional>
#include <map>

#include "configurator/core/link.h"
#include "configurator/core/session.h"
#include "platform/window.h"

namespace configurator {

// The windows that the main window opens.
enum class Editor {
  Departments,
  InternalPlus,
  Payments,
  VatRates,
  MerchandiseGroups,
  Discounts,
  HourBands,
  CustomerAccounts,
  BarCodePlus,
  Operators,
  Promotions,
  Tickets,
  Levels,  // ParameterTableWindow for each of its three tables
  Tables,
  Variants,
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

struct EditorOpening {
  enum class Place { Beside, Free };  // beside the main window's corner, or where the editor puts itself

  Editor editor;
  const char* name;  // of the opener, in error reports
  Place place = Place::Beside;
  Refusal (*prepare)(Session&) = nullptr;  // what must be there; an empty text lets the editor open
};
const EditorOpening& openingOf(Editor editor);

// How a window is made. The main window owns it and deletes it once it has closed.
using EditorFactory = std::function<platform::Window*(Session& session, QWidget* owner)>;
using EditorFactories = std::map<Editor, EditorFactory>;

template <typename EditorWindow>
platform::Window* make(Session& session, QWidget* owner) {
  return new EditorWindow(session, owner);
}

// For a window that edits one of several things.
template <typename EditorWindow, const auto& subject>
platform::Window* make(Session& session, QWidget* owner) {
  return new EditorWindow(session, subject, owner);
}

}  // namespace configurator
