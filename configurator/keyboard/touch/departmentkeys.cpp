#include "configurator/keyboard/touch/departmentkeys.h"

#include <algorithm>

#include "configurator/databases/engine/storedformat.h"
#include "configurator/keyboard/touch/failure.h"
#include "configurator/keyboard/touch/storage.h"

namespace configurator::touch {
namespace {

constexpr auto keysHaveOldNames = Text{2260};

}  // namespace

void renameDepartmentKeys(Session& session, const QStringList& newNames) {
  if (!session.has(common::TouchKeyTable) || !hasFormatFile(session, touchKeys) ||
      std::ranges::all_of(newNames, &QString::isEmpty))
    return;
  attempt(session, {"RINOMINATASTIREP", "TastieraColDim", keysHaveOldNames}, [&] {
    const std::unique_ptr<KeyboardStorage> storage = keyboardStorage(session);
    Keyboard keyboard = storage->read();
    const std::vector<int> changedSlots = keyboard.updateDepartmentKeyTexts(newNames);
    if (!changedSlots.empty())
      storage->saveTexts(keyboard, changedSlots);
  });
}

}  // namespace configurator::touch
