#pragma once

#include <functional>
#include <map>

#include "configurator/core/link.h"
#include "configurator/core/session.h"
#include "configurator/shell/callers.h"
#include "platform/window.h"

namespace configurator {

// The windows that the main window opens.
enum class Editor {
  DbReparti,
  DBPluInterni,
  DBPagamenti,
  DBIva,
  DBGruppiMerce,
  DBScontiMagg,
  DBOrari,
  DBContoClienti,
  DbPlu,
  DBOperatori,
  DBPromozioni,
  DBTickets,
  PermessiLivelli,  // PermessiFunc for each of its three tables
  PermessiTabelle,
  PermessiVarianti,
  LayoutSC,
  AltreImpostazioni,
  Tastiera,
  TastiereCall,
  Archivi,
  DBLdDw,
  AllDBinGrid,
  DBPluIndAccGrid,
  Count
};

using Refusal = Link::Refusal;

struct EditorOpening {
  enum class Place { Beside, Free };  // beside the main window's corner, or where the editor puts itself

  Editor editor;
  const char* name;  // of the opener, in error reports
  caller::Code CodiceChiamante;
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

// For a window that serves several editors.
template <typename EditorWindow, Editor editor>
platform::Window* make(Session& session, QWidget* owner) {
  return new EditorWindow(session, openingOf(editor).CodiceChiamante, owner);
}

}  // namespace configurator
