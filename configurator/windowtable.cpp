#include "configurator/windowtable.h"

#include "configurator/configurations/archivepanel.h"
#include "configurator/databases/barcodes/browserwindow.h"
#include "configurator/databases/barcodes/lookupwindow.h"
#include "configurator/databases/barcodes/pluprobe.h"
#include "configurator/databases/editor/editorwindow.h"
#include "configurator/databases/keys/gridwindow.h"
#include "configurator/databases/parameters/tablewindow.h"
#include "configurator/import/archivewindow.h"
#include "configurator/import/copywindow.h"
#include "configurator/import/rowimportwindow.h"
#include "configurator/keyboard/classic/keyboardwindow.h"
#include "configurator/keyboard/touch/chooserwindow.h"
#include "configurator/receipt/layoutwindow.h"
#include "configurator/settings/settingswindow.h"
#include "configurator/settings/transition.h"
#include "configurator/transfer/configurationcheck.h"
#include "configurator/transfer/formats.h"
#include "configurator/transfer/transferwindow.h"

namespace configurator {

WindowTable windowTable() {
  return {
      .editors =
          {
              editorOf(departments),
              editorOf(payments),
              editorOf(vatRates),
              editorOf(hourBands),
              editorOf(merchandiseGroups),
              editorOf(discounts),
              editorOf(tickets),
              editorOf(internalPlus),
              editorOf(promotions),
              editorOf(operators),
              editorOf(customerAccounts),
              {Editor::PermessiLivelli, make<PermessiFunc, Editor::PermessiLivelli>},
              {Editor::PermessiTabelle, make<PermessiFunc, Editor::PermessiTabelle>},
              {Editor::PermessiVarianti, make<PermessiFunc, Editor::PermessiVarianti>},
              {Editor::LayoutSC, make<receipt::LayoutSC>},
              {Editor::AltreImpostazioni, make<AltreImpostazioni>},
              {Editor::Tastiera, make<classic::Tastiera>},
              {Editor::TastiereCall, make<touch::TastiereCall>},
              {Editor::DbPlu, make<DbPlu>},
              {Editor::DBPluIndAccGrid, make<DBPluIndAccGrid>},
              {Editor::DBLdDw, make<DBLdDw>},
              {Editor::AllDBinGrid, workspaceWithImport},
              {Editor::Archivi, make<Archivi, Editor::Archivi>},
          },
      .configurations =
          [](Session& session, Main& window) {
            return new ArchivePanel(
                session, window,
                {.EstraiLimitiDescrittori = EstraiLimitiDescrittori,
                 .VERIFICACONGRUENZACONFIGURAZIONE = VERIFICACONGRUENZACONFIGURAZIONE,
                 .Archivi = [](Session& opened, caller::Code CodiceChiamante, QWidget* owner) -> platform::Window* {
                   return new Archivi(opened, CodiceChiamante, owner);
                 },
                 .TransfDB = make<TransfDB>,
                 .FindPLuSUFile = make<FindPLuSUFile>,
                 .VERIFICACONGRUENZADATIFORMATDESCR_PLUBCR = VERIFICACONGRUENZADATIFORMATDESCR_PLUBCR});
          },
      .RICONVERTIDATI = RICONVERTIDATI,
  };
}

}  // namespace configurator
