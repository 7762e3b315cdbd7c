#include "configurator/core/vatrates.h"

#include "common/fields.h"
#include "configurator/core/link.h"
#include "configurator/core/report.h"
#include "platform/numbers.h"

namespace configurator {

QByteArray buildVatRatesCommand(Session& session) {
  constexpr int commandRateCount = 8;
  constexpr int readOperation = 3413;
  constexpr int rateField = 1;
  const ErrorContext context{.routine = "LEGGITUTTEIVA", .module = "R_DBIVA", .box = ErrorContext::Box::RoutineFirst};
  return attempt(session, context, QByteArray(), [&session] {
    devices::DatabaseControl& databases = session.link().databases;
    common::Command command("1356");
    command.add(3);
    const int rateCount = session.limits.sizes.vatRateCount;
    for (int rate = 1; rate <= commandRateCount; ++rate) {
      if (rateCount > 0 && rate > rateCount) {  // the command has eight rates, even if the register has fewer
        command.add(0);
        continue;
      }
      if (databases.request(devices::Database::VatRates,
                            {.operation = readOperation, .type = 1, .recordNumber = rate}) != 0)
        return QByteArray();
      const QString value = databases.lastReadRecord(devices::Database::VatRates).value(rateField);
      command.add(platform::toShortText(platform::parseNumber(value)));
    }
    return command.bytes();
  });
}

}  // namespace configurator
