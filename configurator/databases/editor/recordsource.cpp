#include "configurator/databases/editor/recordsource.h"

#include "configurator/core/asking.h"
#include "configurator/core/link.h"
#include "configurator/core/report.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/databases/engine/storedrecords.h"
#include "platform/errors.h"

namespace configurator {
namespace {

using platform::boxes::Icon;

constexpr auto formatNotRead = Text{1351};

}  // namespace

RecordSource::Refusal RecordSource::refusalForFailedProbe(const Database& database, const Probe& probe) {
  if (answerKind(probe.code) == AnswerKind::Nothing)
    return {{{formatNotRead, "%1"}, Icon::Critical}, probe.code};
  const EditorDescription::Messages& messages = database.editing.messages;
  if (probe.found == Found::Unreadable)
    return {messages.unreadable};
  return {probe.found == Found::NotFormatted ? messages.notFormatted : messages.absent};
}

void FormatWatch::noteInterruptionsSoFar(Session& session) {
  timesReopened_ = session.link().timesReopened();
}

ResultCode FormatWatch::checkAfterInterruption(const RecordView& record) {
  Link& link = record.session.link();
  if (link.timesReopened() == timesReopened_)
    return 0;
  const Probe probe = probe_(record.session, record.database);
  if (answerKind(probe.code) == AnswerKind::Nothing)
    return probe.code;
  const Format& now = probe.format;
  if (now.numbers != record.format.numbers || (counts_ == Counts::Stay && now.counts != record.format.counts)) {
    link.treatAsOtherRegister();
    return OtherRegister;
  }
  timesReopened_ = link.timesReopened();
  return 0;
}

RecordSource::FormatOrRefusal RegisterSource::open(Session& session, const Database& database) {
  watch_.noteInterruptionsSoFar(session);
  const EditorDescription& editing = database.editing;
  const Probe probe = probeRegister(session, database, RequestedBy::Editor);
  if (probe.found != Found::Present)
    return refusalForFailedProbe(database, probe);
  if (unreservedRecordAddresses(database, probe.format).empty() ||
      (editing.isEmpty != nullptr && editing.isEmpty({session, database, probe.format})))
    return Refusal{editing.messages.empty};
  return probe.format;
}

Address RegisterSource::recordShownFirst(const RecordView& record) const {
  return recordAddresses(record.database, record.format).front();
}

RecordAnswer RegisterSource::readTexts(const RecordView& record) {
  RecordAnswer answer;
  record.session.link().askWithRetry([&] {
    answer = readRecord(record.session, record.database, record.address);
    return answer.code;
  });
  const int code = watch_.checkAfterInterruption(record);
  return code == 0 ? answer : RecordAnswer{code, {}};
}

RecordAnswer RegisterSource::readState(const RecordView& record) {
  RecordAnswer answer;
  record.session.link().askWithRetry([&] {
    answer = configurator::readValuesKeptByRegister(record.session, record.database, record.address);
    return answer.code;
  });
  return answer;
}

ResultCode RegisterSource::checkBeforeSending(const RecordView& record) {
  const int code = record.session.link().checkBeforeSending();
  return code == 0 ? watch_.checkAfterInterruption(record) : code;
}

ResultCode RegisterSource::applyEntries(const RecordView& record, const std::vector<Entry>& entries) {
  return sendRecord(record.session, record.database, record.address, textsToSend(record, entries), RequestedBy::Editor);
}

RecordSource::FormatOrRefusal CellsSource::open(Session& session, const Database& database) {
  if (!hasFormatFile(session, database))
    return Refusal{{database.editing.messages.noFile, Icon::Critical}};
  return fileFormat(session, database);
}

Address CellsSource::recordShownFirst(const RecordView& record) const {
  const std::vector<Address> all = recordAddresses(record.database, record.format);
  const auto index = static_cast<std::size_t>(row_.row - 1);
  return index < all.size() ? all[index] : Address{record.database.protocol.type, row_.row};
}

RecordAnswer CellsSource::readTexts(const RecordView& record) {
  RecordAnswer answer{};
  for (const Field& field : record.database.fields)
    answer.texts += field.hasColumn() ? row_.cells->text(row_.row, field.column) : QString();
  return answer;
}

RecordAnswer CellsSource::readState(const RecordView& record) {
  try {
    return {0, readBalanceFromFile(record.session, record.database, row_.row)};
  } catch (const platform::RunTimeError& error) {
    reportFailure(record.session, record.database, record.database.names.routines.state, error);
    return {};
  }
}

// Fields without a new value stay as they are.
ResultCode CellsSource::applyEntries(const RecordView& record, const std::vector<Entry>& entries) {
  row_.cells->setText(row_.row, RowToEdit::Mark, RowToEdit::Changed);
  for (std::size_t index = 0; index < entries.size(); ++index) {
    const Field& field = record.database.fields[index];
    if (const QString& typed = entries[index].typed; !typed.isEmpty() && field.hasColumn())
      row_.cells->setText(row_.row, field.column, typed == u" " ? field.content.clearedText : typed);
  }
  return 0;
}

QString CellsSource::heading(const RecordView& record) const {
  return captionText(record.session.texts, record.database.editing.captions.row, QString::number(row_.row));
}

bool CellsSource::couldNotBeDownloaded(const RecordView& record) const {
  return !record.session.onPenDrive() && StoredRecords(record.session, record.database).couldNotBeDownloaded(row_.row);
}

QStringList textsToSend(const RecordView& record, const std::vector<Entry>& entries) {
  QStringList texts;
  for (std::size_t index = 0; index < entries.size(); ++index) {
    const Field& field = record.database.fields[index];
    if (field.sent == Sent::Never || field.sent == Sent::FromFile)
      continue;
    const QString text = inRegisterCase(record.session, field, RequestedBy::Editor, entries[index].typed);
    // One blank clears a value on the register. If the database trims new values, the blank becomes an empty text,
    // which leaves the value unchanged.
    texts += record.database.editing.trims ? withoutFieldPadding(field, text) : text;
  }
  return texts;
}

}  // namespace configurator
