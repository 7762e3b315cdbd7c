#include "configurator/windowtable.h"

#include "configurator/archive/archivepanel.h"
#include "configurator/databases/barcodes/lookupwindow.h"
#include "configurator/databases/editor/recordwindow.h"
#include "configurator/databases/keys/accesstablewindow.h"
#include "configurator/databases/parameters/parametertablewindow.h"
#include "configurator/import/exchangewindow.h"
#include "configurator/import/rowimportwindow.h"
#include "configurator/keyboard/classic/keyboardwindow.h"
#include "configurator/keyboard/touch/keyboardchoicewindow.h"
#include "configurator/receipt/layoutwindow.h"
#include "configurator/settings/settingswindow.h"
#include "configurator/settings/transitionfiles.h"
#include "configurator/transfer/transferwindow.h"

namespace configurator {

namespace {

platform::Window* importConfiguration(Session& session, QWidget* owner) {
  return new ExchangeWindow(session, ExchangeWindow::Task::ImportConfiguration, owner);
}

}  // namespace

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
              {Editor::Levels, make<ParameterTableWindow, functionLevels>},
              {Editor::Tables, make<ParameterTableWindow, restaurantTables>},
              {Editor::Variants, make<ParameterTableWindow, variantTexts>},
              {Editor::ReceiptLayout, make<receipt::LayoutWindow>},
              {Editor::Settings, make<SettingsWindow>},
              {Editor::Keyboard, make<classic::KeyboardWindow>},
              {Editor::TouchKeyboard, make<touch::KeyboardChoiceWindow>},
              {Editor::BarCodePlus, make<LookUpWindow>},
              {Editor::IndirectAccess, make<AccessTableWindow>},
              {Editor::Transfer, make<TransferWindow>},
              {Editor::Workspace, workspaceWithImport},
              {Editor::Exchange, importConfiguration},
          },
      .makeArchive = [](Session& session, MainWindow& window) { return new ArchivePanel(session, window); },
      .completePresets = completePresets,
  };
}

}  // namespace configurator
