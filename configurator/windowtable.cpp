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
#include "configurator/settings/workingfiles.h"
#include "configurator/transfer/transferwindow.h"

namespace configurator {

namespace {

platform::Window* makeExchangeWindow(Session& session, QWidget* parent) {
  return new ExchangeWindow(session, ExchangeWindow::Task::ImportConfiguration, parent);
}

}  // namespace

WindowTable windowTable() {
  return {
      .editorFactories =
          {
              editorFactoryEntry(departments),
              editorFactoryEntry(payments),
              editorFactoryEntry(vatRates),
              editorFactoryEntry(hourBands),
              editorFactoryEntry(merchandiseGroups),
              editorFactoryEntry(discounts),
              editorFactoryEntry(tickets),
              editorFactoryEntry(internalPlu),
              editorFactoryEntry(promotions),
              editorFactoryEntry(operators),
              editorFactoryEntry(customerAccounts),
              {Editor::Levels, makeEditor<ParameterTableWindow, functionLevels>},
              {Editor::Tables, makeEditor<ParameterTableWindow, restaurantTables>},
              {Editor::Modifiers, makeEditor<ParameterTableWindow, modifierTexts>},
              {Editor::ReceiptLayout, makeEditor<receipt::LayoutWindow>},
              {Editor::Settings, makeEditor<SettingsWindow>},
              {Editor::Keyboard, makeEditor<classic::KeyboardWindow>},
              {Editor::TouchKeyboard, makeEditor<touch::KeyboardChoiceWindow>},
              {Editor::BarCodePlu, makeEditor<LookUpWindow>},
              {Editor::IndirectAccess, makeEditor<AccessTableWindow>},
              {Editor::Transfer, makeEditor<TransferWindow>},
              {Editor::Workspace, makeWorkspace},
              {Editor::Exchange, makeExchangeWindow},
          },
      .makeArchivePanel = [](Session& session, MainWindow& window) { return new ArchivePanel(session, window); },
      .updatePresetFiles = updatePresetFiles,
  };
}

}  // namespace configurator
