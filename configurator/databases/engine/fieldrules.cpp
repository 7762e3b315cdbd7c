#include "configurator/databases/engine/fieldrules.h"

#include "configurator/core/report.h"
#include "configurator/databases/engine/format.h"
#include "configurator/databases/engine/records.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

bool wouldBeCut(const Check& check) {
  const bool goesToFile = !check.record.onRegister() && !check.record.session.FlagPenDrive;
  return goesToFile && isSpoiltByFile(check.field, check.entry.typed);
}

void examine(Check& check) {
  if (check.record.session.FlagPenDrive && check.entry.typed.contains(u';'))  // stands between the fields of its files
    return check.refuse(reasons::badCharacter);
  if (!keeps(check.record.format, check.field))
    return;
  if (check.field.content.check != nullptr)
    check.field.content.check(check);
  if (check.isRight() && wouldBeCut(check))
    check.refuse(reasons::outOfRange);
}

}  // namespace

bool Check::hasPartner() const {
  return keeps(record.format, ofPartner().field);
}

bool Check::isTooHigh(double number) const {
  const int highest = field.content.highest == nullptr ? 0 : field.content.highest(record);
  return highest > 0 && number > highest;
}

int Check::amountDigits() const {
  return record.format.number(record.database.format.amountDigits);
}

void Check::refuse(Text reason) {
  entry.fault = record.session.texts.trimmed(reason);
}

bool Check::takeZero() {
  if (entry.typed == u" ")
    entry.typed = "0";
  return !entry.typed.isEmpty();
}

void Check::takeRead() {
  if (entry.typed.isEmpty())
    entry.typed = platform::trimBlanks(entry.read);
}

bool CONTROLLODATI(const RecordView& record, std::vector<Entry>& entries) {
  const Database& database = record.database;
  const Trap trap{.name = database.names.routines.check, .module = database.names.routines.module};
  return trapped(record.session, trap, true, [&] {
    for (Entry& entry : entries)
      entry.fault.clear();
    for (std::size_t index = 0; index < entries.size(); ++index) {
      const Field& field = database.fields[index];
      Check check{record, field, entries[index], entries.at(index + static_cast<std::size_t>(field.partner))};
      examine(check);
    }
    return std::ranges::any_of(entries, [](const Entry& entry) { return !entry.fault.isEmpty(); });
  });
}

}  // namespace configurator
