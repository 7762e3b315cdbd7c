#include "configurator/additions.h"

#include "configurator/configurations/archivepanel.h"
#include "configurator/databases/editor/editorwindow.h"
#include "configurator/keyboard/classic/keyboardwindow.h"
#include "configurator/settings/settingswindow.h"
#include "configurator/settings/transition.h"
#include "configurator/transfer/configurationcheck.h"
#include "configurator/transfer/formats.h"
#include "configurator/transfer/transferwindow.h"
#include "configurator/workspace/workspacewindow.h"

namespace configurator {

Additions additions() {
  return {
      .editors =
          {
              {Editor::DbReparti, editorOf(departments)},
              {Editor::DBPagamenti, editorOf(payments)},
              {Editor::DBIva, editorOf(vatRates)},
              {Editor::DBOrari, editorOf(hourBands)},
              {Editor::AltreImpostazioni, make<AltreImpostazioni>},
              {Editor::Tastiera, make<classic::Tastiera>},
              {Editor::DBLdDw, make<DBLdDw>},
              {Editor::AllDBinGrid, make<AllDBinGrid>},
          },
      .configurations =
          [](Session& session, Main& window) {
            return new ArchivePanel(session, window,
                                    {.EstraiLimitiDescrittori = EstraiLimitiDescrittori,
                                     .VERIFICACONGRUENZACONFIGURAZIONE = VERIFICACONGRUENZACONFIGURAZIONE});
          },
      .RICONVERTIDATI = RICONVERTIDATI,
  };
}

}  // namespace configurator
