#include "configurator/core/limits.h"

#include <ranges>

#include "common/fields.h"
#include "configurator/core/asking.h"
#include "configurator/core/link.h"
#include "configurator/core/report.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using common::Command;
using devices::Answer;
using devices::Database;
using devices::DatabaseInfo;

auto itemsWithDescription() {
  return formatItems |
         std::views::filter([](const FormatItem& each) { return each.lengthIndex != FormatItem::notReported; });
}

// Returns a count from the register's answer, or 0 if the count is negative or above 9999. No register has so many
// departments or promotions, and a window that listed them would take too long to open.
int countIn(const Answer& answer, int field) {
  constexpr int maxCount = 9999;
  const int count = answer.fields.integer(field);
  return count >= 0 && count <= maxCount ? count : 0;
}

void readPromotionLimits(Session& session) {
  const Answer answer = throwIfSilent(session.link().channel.exchange(Command("4002").add(5)));
  if (!answer.isSuccess())
    return;
  constexpr int maxTypes = 20;
  Limits::PromotionLimits& promotions = session.limits.promotions;
  promotions.typeCount = countIn(answer, 3);
  for (int type = 1; type <= maxTypes; ++type)
    promotions.counts[static_cast<std::size_t>(type)] = countIn(answer, 3 + type);
}

}  // namespace

Answer queryDatabaseSizes(Session& session, int itemNumber) {
  return session.link().channel.exchange(Command("1092").add(0).add(1).add(itemNumber));
}

bool answersAboutDatabases(Session& session) {
  return session.link().channel.exchange(Command("3200")).isSuccess();
}

void setMinDescriptionLengths(Session& session, const char* routine, const LimitReader& readLimit) {
  std::map<Database, int>& limits = session.limits.minDescriptionLengths;
  limits.clear();
  const ErrorContext context{
      .routine = routine, .module = "Routine_G", .box = ErrorContext::Box::None, .traceSeparator = " in "};
  for (const FormatItem& item : itemsWithDescription())
    attempt(session, context, [&] {
      if (const std::optional<QString> value = readLimit(item.number, item.lengthIndex))
        limits[item.database] = platform::roundToInt16(platform::parseNumber(*value));
    });
}

void queryMinDescriptionLengths(Session& session) {
  const devices::Channel::RefusalRetry refusalRetry(session.link().channel);
  std::map<int, Answer> answers;
  if (throwIfSilent(queryDatabaseSizes(session, 1)).isSuccess())
    for (const FormatItem& item : itemsWithDescription())
      answers[item.number] = throwIfSilent(queryDatabaseSizes(session, item.number));
  const auto readLimit = [&answers](int itemNumber, int sizeIndex) -> std::optional<QString> {
    const auto answer = answers.find(itemNumber);
    return answer != answers.end() && answer->second.isSuccess() ? std::optional(answer->second[7 + 4 * sizeIndex])
                                                                 : std::nullopt;
  };
  setMinDescriptionLengths(session, "EstraiLimitiDescrittoriCom", readLimit);
}

void readRegisterLimits(Session& session) {
  Limits& limits = session.limits;
  // All limits are reset first, because the register may not report all of them, and old values must not stay. Only
  // minDescriptionLengths is kept, because this function does not read it.
  const auto minDescriptionLengths = std::exchange(limits, {}).minDescriptionLengths;
  limits.minDescriptionLengths = minDescriptionLengths;
  devices::Channel& channel = session.link().channel;
  const devices::Channel::RefusalRetry refusalRetry(channel);
  if (const Answer answer = throwIfSilent(channel.exchange(Command("3202").add(5))); answer.isSuccess())
    limits.sizes.departmentCount = countIn(answer, 3);
  if (const Answer answer = throwIfSilent(channel.exchange(Command("3202").add(2))); answer.isSuccess())
    session.registerFacts.departmentPriceCount = countIn(answer, 5);

  DatabaseInfo info;
  const auto readInfo = [&](Database database) {
    return throwIfSilent(session.link().databases.readInfo(database, info)) == 0;
  };
  if (readInfo(db::InternalPlu))
    limits.sizes.internalPluCount = info.word(78);
  if (readInfo(db::VatRates))
    limits.sizes.vatRateCount = info.word(39) - 1;
  if (readInfo(db::MerchandiseGroups))
    limits.sizes.merchandiseGroupCount = info.word(12);
  if (readInfo(db::Payments)) {
    limits.currencyCount = info.word(113);
    limits.ticketCompanyCount = info.word(118);
  }
  if (readInfo(db::Discounts)) {
    // Word 24 is the number of types of discounts and mark-ups. The next words are the record counts of these types.
    // Some models reserve one record of each type for themselves, so 1 is subtracted.
    for (std::size_t type = 0; type < limits.discountCounts.size(); ++type) {
      const int reserved = session.has(common::ReservedDiscounts) && type > 0 ? 1 : 0;
      limits.discountCounts[type] = info.word(24 + type) - reserved;
    }
  }
  if (session.has(common::PromotionQuery))
    readPromotionLimits(session);
}

}  // namespace configurator
