#include "configurator/databases/engine/losses.h"

#include <ranges>

#include "configurator/core/asking.h"
#include "configurator/databases/engine/records.h"
#include "configurator/databases/engine/storedrecords.h"

namespace configurator {
namespace {

constexpr auto untoldAreKept = Text{1764};

// The register has something in its own records, which end those of a type, whether the shop uses the others or not.
bool isUsers(const RecordView& record) {
  return record.address.number <= offeredRecords(record);
}

// Where nobody knows, the answer is no: many shops have no such records, and would be asked before each load. So that
// little stays unknown, the register is asked for the first records and, at equal distances, for all others. What
// belongs together stands in a row.
bool holdsAny(Session& session, const Database& database, const Format& format) {
  std::vector<Address> users = addresses(database, format);
  std::erase_if(users, [&](Address address) { return !isUsers({session, database, format, address}); });
  constexpr std::size_t inOrder = mostAskedFor / 2;
  const std::size_t distance = (users.size() - 1) / inOrder;
  for (std::size_t index = 0; index < users.size(); index += index < inOrder ? 1 : distance) {
    const RecordAnswer record = insist(session, [&] { return readRecord(session, database, users[index]); });
    if (record.code == 0 && !isNothing(record.texts))
      return true;
  }
  return false;
}

}  // namespace

bool keepsState(Session& session, const Database& database) {
  const std::optional<Format> format = database.state.empty() ? std::nullopt : formatOnRegister(session, database);
  return format && tellsOfAny(usersAddresses(database, *format), [&](Address address) {
           const RecordAnswer state = insist(session, [&] { return readState(session, database, address); });
           return state.code == 0 && !isNothing(state.texts);
         });
}

bool deletesAll(Session& session, const Database& database) {
  const StoredRecords stored(session, database);
  int index = 0;
  const bool hasRecords = std::ranges::any_of(addresses(database, stored.format()), [&](Address address) {
    ++index;
    return isUsers({session, database, stored.format(), address}) &&
           (stored.isUntold(index) || !isNothing(stored.sentTexts(index)));
  });
  const std::optional<Format> format = hasRecords ? std::nullopt : formatOnRegister(session, database);
  return format && holdsAny(session, database, *format);
}

bool isOtherCount(const QString& onRegister, const QString& inFile) {
  return amountIn(onRegister) != amountIn(inFile);
}

bool hasCountedOn(Session& session, const Database& database) {
  const auto field = std::ranges::find_if(database.fields, [](const Field& each) { return each.content.isCounted; });
  const std::optional<Format> format =
      field == database.fields.end() ? std::nullopt : formatOnRegister(session, database);
  if (!format || !keeps(*format, *field))
    return false;
  const StoredRecords stored(session, database);
  const auto place = field - database.fields.begin();
  const std::vector<Address> addresses = usersAddresses(database, stored.format());
  // An untold one will be put back, and where there was no article there was nothing to count.
  const auto hasArticle = [&](int index) { return !stored.isUntold(index) && !isNothing(stored.sentTexts(index)); };
  auto articles = std::views::iota(1, static_cast<int>(addresses.size()) + 1) | std::views::filter(hasArticle);
  return tellsOfAny(articles, [&](int index) {
    const Address address = addresses[static_cast<std::size_t>(index) - 1];
    const RecordAnswer record = insist(session, [&] { return readRecord(session, database, address); });
    return record.code == 0 && isOtherCount(record.texts.at(place), stored.text(index, *field));
  });
}

UnstoredTexts::UnstoredTexts(Session& session, const Database& database, bool withShortened) : database_(&database) {
  const StoredRecords stored(session, database);
  int index = 0;
  for (const Address address : usersAddresses(database, stored.format())) {
    const bool isUntold = stored.isUntold(++index);
    const auto fillsItsPlace = [&](const Field& field) {  // but for a blank at which it was cut
      return field.content.isText && stored.isSent(field) && stored.text(index, field).size() >= field.place.width - 1;
    };
    if (!isUntold && !(withShortened && std::ranges::any_of(database.fields, fillsItsPlace)))
      continue;
    const RecordAnswer record = insist(session, [&] { return readRecord(session, database, address); });
    if (record.code != 0) {
      if (isUntold)
        lost_ += nameOf(database, address);
      continue;
    }
    // What has been typed in the meantime comes from the file.
    QStringList texts;
    for (qsizetype place = 0; const Field& field : database.fields) {
      if (stored.isSent(field)) {
        const QString own = stored.text(index, field);
        const QString& told = record.texts.at(place);
        texts += (own.isEmpty() ? isUntold : isShortened(field, own, told)) ? told : QString();
      }
      ++place;
    }
    if (isNothing(texts))
      continue;
    if (isUntold)
      own_ += nameOf(database, address);
    kept_.push_back({address, texts});
  }
}

QStringList UnstoredTexts::putBack(Session& session) const {
  QStringList refused;
  for (const Record& record : kept_) {
    const auto write = [&] { return writeRecord(session, *database_, record.address, record.texts, Asker::Transfer); };
    if (insist(session, write) != 0)
      refused += nameOf(*database_, record.address);
  }
  return refused;
}

QString keptRecords(const Session& session, const QStringList& records) {
  return session.texts[untoldAreKept] + records.join(u", ");
}

}  // namespace configurator
