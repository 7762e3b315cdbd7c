#include "configurator/databases/engine/losses.h"

#include <QDeadlineTimer>
#include <algorithm>
#include <numeric>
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

// Calls search() with the format that the database has on the register. Without a format there is nothing to search,
// but a register that only refuses to report the format may have the database.
template <typename Search>
Finding searchWithFormat(Session& session, const Database& database, const Search& search) {
  const Probe probe = probeRegisterWithoutLog(session, database);
  requireAnswer(session, probe.code);
  if (probe.code != 0)
    return Finding::Perhaps;
  return probe.status == ProbeStatus::Present ? search(probe.format) : Finding::Nothing;
}

// Returns the addresses of the records that have content in the configuration, and of those that were refused in the
// download, because the register may have content for them.
std::set<QString> filledRecords(const Database& database, const StoredRecords& storedRecords) {
  std::set<QString> records;
  int recordNumber = 0;
  for (const Address address : unreservedRecordAddresses(database, storedRecords.format()))
    if (storedRecords.downloadFailed(++recordNumber) || !isBlankOrZero(storedRecords.sendableTexts(recordNumber)))
      records.insert(addressText(database, address));
  return records;
}

// Looks for content in all records that the register has, first in configurationRecords and in the record behind each
// of them, because a new record usually gets the next number.
Finding searchAllRecords(Session& session, const Database& database, const std::set<QString>& configurationRecords,
                         RecordAnswer (*read)(Session&, const Database&, Address)) {
  return searchWithFormat(session, database, [&](const Format& registerFormat) {
    const std::vector<Address> addresses = unreservedRecordAddresses(database, registerFormat);
    const auto isInConfiguration = [&](std::size_t index) {
      return configurationRecords.contains(addressText(database, addresses[index]));
    };
    return searchRegister(
        session, addresses.size(), [&](std::size_t index) { return read(session, database, addresses[index]); },
        [&](std::size_t index) { return isInConfiguration(index) || (index > 0 && isInConfiguration(index - 1)); });
  });
}

}  // namespace

Finding findingOfRefusal(ResultCode code) {
  return code == devices::Answer::NoSuchThing ? Finding::Nothing : Finding::Perhaps;
}

Finding searchRecords(std::size_t recordCount, const std::function<Finding(std::size_t index)>& ask,
                      const RecordPredicate& isLikely) {
  const std::size_t sampleInterval = std::min<std::size_t>(recordCount / 10 + 1, 100);
  const QDeadlineTimer deadline(std::chrono::seconds(2));
  std::vector<std::size_t> indexes(recordCount);
  std::iota(indexes.begin(), indexes.end(), 0);
  const auto others = std::ranges::stable_partition(
      indexes, [&](std::size_t index) { return index % sampleInterval == 0 || (isLikely && isLikely(index)); });
  Finding finding = Finding::Nothing;
  for (auto next = indexes.begin(); next != indexes.end(); ++next) {
    if (deadline.hasExpired())
      return next < others.begin() ? Finding::Perhaps : finding;
    const Finding answer = ask(*next);
    if (answer == Finding::Content)
      return answer;
    finding = std::max(finding, answer);
  }
  return finding;
}

Finding searchRegister(Session& session, std::size_t recordCount,
                       const std::function<RecordAnswer(std::size_t index)>& read, const RecordPredicate& isLikely) {
  const auto ask = [&](std::size_t index) {
    const RecordAnswer answer = askRegister(session, [&] { return read(index); });
    if (answer.code != 0)
      return findingOfRefusal(answer.code);
    return isBlankOrZero(answer.texts) ? Finding::Nothing : Finding::Content;
  };
  return searchRecords(recordCount, ask, isLikely);
}

Finding findBalances(Session& session, const Database& database, bool hasOtherRecords) {
  if (database.stateFields.empty())
    return Finding::Nothing;
  const std::set<QString> configurationRecords = filledRecords(database, StoredRecords(session, database));
  if (configurationRecords.empty() && !hasOtherRecords)
    return Finding::Nothing;
  return searchAllRecords(session, database, configurationRecords, readState);
}

Finding findBalancesOnlyInFile(Session& session, const Database& database) {
  if (database.stateFields.empty())
    return Finding::Nothing;
  const StoredRecords storedRecords(session, database);
  std::vector<Address> addresses;  // of the records with a balance in the configuration
  int recordNumber = 0;
  for (const Address address : unreservedRecordAddresses(database, storedRecords.format()))
    if (storedRecords.hasBalance(++recordNumber))
      addresses.push_back(address);
  // A register that refuses to report a record has no place for it, or loses its balance by the upload.
  const auto findBalance = [&](std::size_t index) {
    const RecordAnswer answer = askRegister(session, [&] { return readState(session, database, addresses[index]); });
    return isBlankOrZero(answer.texts) ? Finding::Content : Finding::Nothing;
  };
  return searchRecords(addresses.size(), findBalance, nullptr);
}

Finding findRecords(Session& session, const Database& database) {
  std::set<QString> configurationRecords;
  try {
    configurationRecords = filledRecords(database, StoredRecords(session, database));
  } catch (const platform::RunTimeError&) {  // a missing or damaged file does not matter, as it is not sent
  }
  return searchAllRecords(session, database, configurationRecords, readRecord);
}

Finding findRecordsOnlyOnRegister(Session& session, const Database& database, bool isCleared,
                                  const QStringList& restoredRecords) {
  const StoredRecords storedRecords(session, database);
  // The records that the upload writes over. Those for which the file has no texts at all, not even a zero, stay as
  // they are, and so do those that only the register has room for.
  std::set<QString> replacedRecords;
  int recordNumber = 0;
  for (const Address address : recordAddresses(database, storedRecords.format())) {
    const QStringList texts = storedRecords.sendableTexts(++recordNumber);
    if (!isBlankOrZero(texts) && isEditableRecord({session, database, storedRecords.format(), address}))
      return Finding::Nothing;
    if (!std::ranges::all_of(texts, &QString::isEmpty))
      replacedRecords.insert(addressText(database, address));
  }
  return searchWithFormat(session, database, [&](const Format& registerFormat) {
    std::vector<Address> addresses = recordAddresses(database, registerFormat);
    std::erase_if(addresses, [&](Address address) {
      const QString record = addressText(database, address);
      return !isEditableRecord({session, database, registerFormat, address}) || restoredRecords.contains(record) ||
             !(isCleared || replacedRecords.contains(record));
    });
    return searchRegister(session, addresses.size(),
                          [&](std::size_t index) { return readRecord(session, database, addresses[index]); });
  });
}

bool stocksDiffer(const QString& registerStock, const QString& fileStock) {
  return amountIn(registerStock) != amountIn(fileStock);
}

Finding findStockChange(Session& session, const Database& database) {
  const auto stockField =
      std::ranges::find_if(database.fields, [](const Field& field) { return field.content.changesWithSales; });
  if (stockField == database.fields.end())
    return Finding::Nothing;
  const StoredRecords storedRecords(session, database);
  const std::vector<Address> addresses = unreservedRecordAddresses(database, storedRecords.format());
  // Records without an article in the file are skipped. Records that could not be downloaded are skipped too, because
  // TextBackup::restore() usually restores their stock after the upload.
  const auto hasArticle = [&](int recordNumber) {
    return !storedRecords.downloadFailed(recordNumber) && !isBlankOrZero(storedRecords.sendableTexts(recordNumber));
  };
  std::vector<int> articles(addresses.size());  // record numbers
  std::iota(articles.begin(), articles.end(), 1);
  if (std::ranges::none_of(articles, hasArticle))
    return Finding::Nothing;
  const auto hasStock = [&](std::size_t index) {
    return !isBlankOrZero(storedRecords.text(articles[index], *stockField));
  };
  const auto compareStock = [&](std::size_t index) {
    const Address address = addresses[static_cast<std::size_t>(articles[index]) - 1];
    const RecordAnswer answer = askRegister(session, [&] { return readRecord(session, database, address); });
    if (answer.code != 0)
      return findingOfRefusal(answer.code);
    const QString& registerStock = answer.texts.at(stockField - database.fields.begin());
    return stocksDiffer(registerStock, storedRecords.text(articles[index], *stockField)) ? Finding::Content
                                                                                         : Finding::Nothing;
  };
  return searchWithFormat(session, database, [&](const Format& registerFormat) {
    if (!hasField(registerFormat, *stockField))
      return Finding::Nothing;
    std::erase_if(articles, std::not_fn(hasArticle));
    return searchRecords(articles.size(), compareStock, hasStock);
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
