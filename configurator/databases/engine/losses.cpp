#include "configurator/databases/engine/losses.h"

#include <QDeadlineTimer>
#include <ranges>

#include "configurator/core/asking.h"
#include "configurator/databases/engine/records.h"
#include "configurator/databases/engine/storedrecords.h"

namespace configurator {
namespace {

constexpr auto recordsNotReplaced = Text{1764};

// Whether the user can fill the record. The last records of a type may be reserved for the register, which fills them
// itself. They are ignored here: with them, a database that the shop does not use would seem to be in use.
bool isEditableRecord(const RecordContext& context) {
  return context.address.number <= editableRecordCount(context);
}

// Whether the register has any content for the record. Pass readRecord() as `read` to check the record's data, or
// readState() to check the values that the register itself keeps with the record, such as the balance of
// an account.
bool isFilledOnRegister(Session& session, const Database& database, decltype(readRecord)& read, Address address) {
  const RecordAnswer answer = askRegister(session, [&] { return read(session, database, address); });
  return answer.code == 0 && !isBlankOrZero(answer.texts);
}

// Whether the register has content for any record that the user can fill, except those in `ignoredRecords`. The first
// twenty records are read first, then at most thirty at equal distances up to the last one. This is usually enough,
// because shops fill their records in a row. All others are read only until five seconds have passed, because the user
// waits for the answer. So on a slow line, a few records in the middle of a large database can be missed.
bool registerSeemsToHaveRecords(Session& session, const Database& database, decltype(readRecord)& read,
                                const Format& format, const QStringList& ignoredRecords = {}) {
  constexpr std::size_t maxConsecutiveSamples = 20;
  constexpr std::size_t maxSpacedSamples = 30;
  std::vector<Address> addresses = recordAddresses(database, format);
  std::erase_if(addresses, [&](Address address) {
    return !isEditableRecord({session, database, format, address}) ||
           ignoredRecords.contains(addressText(database, address));
  });
  const std::size_t distance =
      (addresses.size() - std::min(maxConsecutiveSamples, addresses.size())) / maxSpacedSamples + 1;
  const QDeadlineTimer deadline(std::chrono::seconds(5));
  for (const bool readsSamples : {true, false}) {
    for (std::size_t index = 0; index < addresses.size(); ++index) {
      const bool isSample = index < maxConsecutiveSamples || (addresses.size() - 1 - index) % distance == 0;
      if (isSample != readsSamples)
        continue;
      if (!isSample && deadline.hasExpired())
        return false;
      if (isFilledOnRegister(session, database, read, addresses[index]))
        return true;
    }
  }
  return false;
}

// Records that could not be downloaded are blank in the file, so they do not count unless the user has filled them.
bool configurationHasRecords(Session& session, const Database& database) {
  const StoredRecords storedRecords(session, database);
  int recordNumber = 0;
  return std::ranges::any_of(recordAddresses(database, storedRecords.format()), [&](Address address) {
    ++recordNumber;
    return isEditableRecord({session, database, storedRecords.format(), address}) &&
           !isBlankOrZero(storedRecords.sendableTexts(recordNumber));
  });
}

}  // namespace

bool registerMayHaveBalances(Session& session, const Database& database, bool isDatabaseInUse) {
  const std::optional<Format> format =
      database.stateFields.empty() ? std::nullopt : formatFromRegister(session, database);
  if (!format)
    return false;
  if (!isDatabaseInUse && !configurationHasRecords(session, database))
    return registerSeemsToHaveRecords(session, database, readState, *format);
  // Perhaps only one of many customers has a balance. registerSeemsToHaveRecords() could miss this customer, so more
  // records are read here.
  return anyMayMatch(unreservedRecordAddresses(database, *format),
                     [&](Address address) { return isFilledOnRegister(session, database, readState, address); });
}

bool onlyRegisterHasRecords(Session& session, const Database& database, const QStringList& restoredRecords) {
  const std::optional<Format> format =
      configurationHasRecords(session, database) ? std::nullopt : formatFromRegister(session, database);
  return format && registerSeemsToHaveRecords(session, database, readRecord, *format, restoredRecords);
}

bool stocksDiffer(const QString& registerStock, const QString& fileStock) {
  return amountIn(registerStock) != amountIn(fileStock);
}

bool uploadMayChangeStock(Session& session, const Database& database) {
  const auto stockField =
      std::ranges::find_if(database.fields, [](const Field& field) { return field.content.changesWithSales; });
  const std::optional<Format> format =
      stockField == database.fields.end() ? std::nullopt : formatFromRegister(session, database);
  if (!format || !hasField(*format, *stockField))
    return false;
  const StoredRecords storedRecords(session, database);
  const auto fieldIndex = stockField - database.fields.begin();
  const std::vector<Address> addresses = unreservedRecordAddresses(database, storedRecords.format());
  // Looks for articles whose stock on the register differs from the file. Records without an article in the file are
  // skipped. Records that could not be downloaded are skipped too, because TextBackup::restore() usually
  // restores their stock after the upload.
  const auto hasArticle = [&](int recordNumber) {
    return !storedRecords.downloadFailed(recordNumber) && !isBlankOrZero(storedRecords.sendableTexts(recordNumber));
  };
  auto articles = std::views::iota(1, static_cast<int>(addresses.size()) + 1) | std::views::filter(hasArticle);
  return anyMayMatch(articles, [&](int recordNumber) {
    const Address address = addresses[static_cast<std::size_t>(recordNumber) - 1];
    const RecordAnswer answer = askRegister(session, [&] { return readRecord(session, database, address); });
    return answer.code == 0 && stocksDiffer(answer.texts.at(fieldIndex), storedRecords.text(recordNumber, *stockField));
  });
}

TextBackup::TextBackup(Session& session, const Database& database, bool includeShortened) : database_(&database) {
  const StoredRecords storedRecords(session, database);
  int recordNumber = 0;
  for (const Address address : unreservedRecordAddresses(database, storedRecords.format())) {
    const bool downloadFailed = storedRecords.downloadFailed(++recordNumber);
    // A text that was shortened for the file usually fills the whole width of its field. It is one character shorter
    // if it was cut behind a blank, because blanks at the end are removed as padding.
    const auto mayBeShortened = [&](const Field& field) {
      return field.content.isText && storedRecords.isSendable(field) &&
             storedRecords.text(recordNumber, field).size() >= field.location.width - 1;
    };
    if (!downloadFailed && !(includeShortened && std::ranges::any_of(database.fields, mayBeShortened)))
      continue;
    const RecordAnswer answer = askRegister(session, [&] { return readRecord(session, database, address); });
    if (answer.code != 0) {
      if (downloadFailed)
        unreadableRecords_ += addressText(database, address);
      continue;
    }
    // The texts that restore() sends after the upload, one for each field that is sent. A field gets the register's own
    // text if the file has it only shortened, or lacks it because the record could not be downloaded. Any other text is
    // empty, which leaves the field unchanged.
    QStringList texts;
    for (qsizetype fieldIndex = 0; const Field& field : database.fields) {
      if (storedRecords.isSendable(field)) {
        const QString fileText = storedRecords.text(recordNumber, field);
        const QString& registerText = answer.texts.at(fieldIndex);
        texts += (fileText.isEmpty() ? downloadFailed : isShortenedInFile(field, fileText, registerText)) ? registerText
                                                                                                          : QString();
      }
      ++fieldIndex;
    }
    if (isBlankOrZero(texts))
      continue;
    if (downloadFailed)
      recordsOnlyOnRegister_ += addressText(database, address);
    records_.push_back({address, texts});
  }
}

QStringList TextBackup::restore(Session& session) const {
  QStringList incompleteRecords;
  for (const Record& record : records_) {
    const auto trySend = [&](const QStringList& texts) {
      const auto send = [&] { return sendRecord(session, *database_, record.address, texts, RequestedBy::Transfer); };
      return askRegister(session, send) == 0;
    };
    if (trySend(record.texts))
      continue;
    // The register refuses the whole record if a single text does not fit. Sent one by one, the other texts are
    // accepted.
    bool isComplete = true;
    for (qsizetype index = 0; index < record.texts.size(); ++index) {
      QStringList oneText(record.texts.size());
      oneText[index] = record.texts[index];
      isComplete = (oneText[index].isEmpty() || trySend(oneText)) && isComplete;
    }
    if (!isComplete)
      incompleteRecords += addressText(*database_, record.address);
  }
  return incompleteRecords;
}

QString recordsNotReplacedLine(const Session& session, const QStringList& keptRecords) {
  return session.texts[recordsNotReplaced] + keptRecords.join(u", ");
}

}  // namespace configurator
