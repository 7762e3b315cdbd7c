#include "configurator/databases/engine/losses.h"

#include <QDeadlineTimer>
#include <ranges>
#include <set>

#include "configurator/core/asking.h"
#include "configurator/core/link.h"
#include "configurator/databases/engine/storedrecords.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr auto recordsNotReplaced = Text{1764};

// Whether the user can fill the record. The last records of a type may be reserved for the register, which fills them
// itself. They are ignored here: with them, a database that the shop does not use would seem to be in use.
bool isEditableRecord(const RecordContext& context) {
  return context.address.number <= editableRecordCount(context);
}

// Returns the text that a field must get after an upload: the register's own text if the file has it only shortened, or
// lacks it because the record could not be downloaded. If the user has set flags in such a record, the register's other
// flags are added to them. An empty text leaves the field as the upload has sent it.
QString textToRestore(const Field& field, const QString& fileText, const QString& registerText, bool downloadFailed) {
  if (fileText.isEmpty())
    return downloadFailed ? registerText : QString();
  if (downloadFailed && field.hasFlags()) {
    const qint64 typedFlags = platform::leadingInteger(fileText);
    const qint64 allFlags = typedFlags | platform::leadingInteger(registerText);
    return allFlags == typedFlags ? QString() : QString::number(allFlags);
  }
  return isShortenedInFile(field, fileText, registerText) ? registerText : QString();
}

}  // namespace

Finding searchRegister(Session& session, std::size_t recordCount,
                       const std::function<RecordAnswer(std::size_t index)>& read) {
  const QDeadlineTimer deadline(std::chrono::seconds(5));
  Finding finding = Finding::Nothing;
  for (std::size_t index = 0; index < recordCount; ++index) {
    if (deadline.hasExpired())
      return Finding::Perhaps;
    const RecordAnswer answer = askRegister(session, [&] { return read(index); });
    if (!isBlankOrZero(answer.texts))
      return Finding::Content;
    if (answer.code != 0 && answer.code != devices::Answer::NoSuchThing)
      finding = Finding::Perhaps;
  }
  return finding;
}

Finding findBalances(Session& session, const Database& database) {
  const std::optional<Format> format =
      database.stateFields.empty() ? std::nullopt : formatFromRegister(session, database);
  if (!format)
    return Finding::Nothing;
  const std::vector<Address> addresses = unreservedRecordAddresses(database, *format);
  return searchRegister(session, addresses.size(),
                        [&](std::size_t index) { return readState(session, database, addresses[index]); });
}

Finding findRecordsOnlyOnRegister(Session& session, const Database& database, bool isCleared,
                                  const QStringList& restoredRecords) {
  std::set<QString> keptRecords(restoredRecords.begin(), restoredRecords.end());
  const StoredRecords storedRecords(session, database);
  int recordNumber = 0;
  for (const Address address : recordAddresses(database, storedRecords.format())) {
    const QStringList texts = storedRecords.sendableTexts(++recordNumber);
    if (!isBlankOrZero(texts) && isEditableRecord({session, database, storedRecords.format(), address}))
      return Finding::Nothing;
    // An upload changes nothing in a record for which the file has no texts at all, not even a zero.
    if (!isCleared && std::ranges::all_of(texts, &QString::isEmpty))
      keptRecords.insert(addressText(database, address));
  }
  const std::optional<Format> format = formatFromRegister(session, database);
  if (!format)
    return Finding::Nothing;
  std::vector<Address> addresses = recordAddresses(database, *format);
  std::erase_if(addresses, [&](Address address) {
    return !isEditableRecord({session, database, *format, address}) ||
           keptRecords.contains(addressText(database, address));
  });
  return searchRegister(session, addresses.size(),
                        [&](std::size_t index) { return readRecord(session, database, addresses[index]); });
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
    // The texts that restore() sends after the upload, one for each field that is sent.
    QStringList texts;
    for (qsizetype fieldIndex = 0; const Field& field : database.fields) {
      if (storedRecords.isSendable(field))
        texts +=
            textToRestore(field, storedRecords.text(recordNumber, field), answer.texts.at(fieldIndex), downloadFailed);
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

QString joinRecords(const QStringList& records) {
  constexpr int minRangeSize = 3;
  const auto isNext = [](const QString& record, const QString& previous) {
    const qsizetype numberOffset = record.lastIndexOf(u'-') + 1;
    return record.left(numberOffset) + QString::number(record.mid(numberOffset).toInt() - 1) == previous;
  };
  QStringList parts;
  for (qsizetype first = 0, end = 0; first < records.size(); first = end) {
    for (end = first + 1; end < records.size() && isNext(records[end], records[end - 1]);)
      ++end;
    if (end - first < minRangeSize)
      parts += records.mid(first, end - first);
    else
      parts += records[first] + " - " + records[end - 1];
  }
  return parts.join(", ");
}

QString recordsNotReplacedLine(const Session& session, const QStringList& keptRecords) {
  return session.texts[recordsNotReplaced] + joinRecords(keptRecords);
}

}  // namespace configurator
