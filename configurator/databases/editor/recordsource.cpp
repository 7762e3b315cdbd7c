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
  if (answerKind(probe.code) == AnswerKind::Silent)
    return {{{formatNotRead, "%1"}, Icon::Critical}, probe.code};
  const EditorDescription::Messages& messages = database.editor.messages;
  if (probe.status == ProbeStatus::Unreadable)
    return {messages.unreadable};
  return {probe.status == ProbeStatus::NotFormatted ? messages.notFormatted : messages.absent};
}

void FormatWatch::start(Session& session) {
  reopenCount_ = session.link().reopenCount();
}

ResultCode FormatWatch::checkAfterInterruption(const RecordView& record) {
  Link& link = record.session.link();
  if (link.reopenCount() == reopenCount_)
    return 0;
  const Probe probe = probe_(record.session, record.database);
  if (answerKind(probe.code) == AnswerKind::Silent)
    return probe.code;
  const Format& format = probe.format;
  if (format.numbers != record.format.numbers || (counts_ == Counts::Fixed && format.counts != record.format.counts)) {
    link.treatAsOtherRegister();
    return OtherRegister;
  }
  reopenCount_ = link.reopenCount();
  return 0;
}

RecordSource::FormatOrRefusal RegisterSource::open(Session& session, const Database& database) {
  watch_.start(session);
  const EditorDescription& editor = database.editor;
  const Probe probe = probeRegister(session, database, RequestedBy::Editor);
  if (probe.status != ProbeStatus::Present)
    return refusalForFailedProbe(database, probe);
  if (unreservedRecordAddresses(database, probe.format).empty() ||
      (editor.isEmpty != nullptr && editor.isEmpty({session, database, probe.format})))
    return Refusal{editor.messages.empty};
  return probe.format;
}

Address RegisterSource::initialAddress(const RecordView& record) const {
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
    answer = configurator::readState(record.session, record.database, record.address);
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
    return Refusal{{database.editor.messages.noFile, Icon::Critical}};
  return fileFormat(session, database);
}

Address CellsSource::initialAddress(const RecordView& record) const {
  const std::vector<Address> addresses = recordAddresses(record.database, record.format);
  const auto index = static_cast<std::size_t>(row_.number - 1);
  return index < addresses.size() ? addresses[index] : Address{record.database.protocol.type, row_.number};
}

RecordAnswer CellsSource::readTexts(const RecordView& record) {
  RecordAnswer answer{};
  for (const Field& field : record.database.fields)
    answer.texts += field.hasColumn() ? row_.cells->text(row_.number, field.column) : QString();
  return answer;
}

RecordAnswer CellsSource::readState(const RecordView& record) {
  try {
    return {0, readStateFromFile(record.session, record.database, row_.number)};
  } catch (const platform::RunTimeError& error) {
    reportFailure(record.session, record.database, record.database.names.routines.state, error);
    return {};
  }
}

// Fields without a new value stay as they are.
ResultCode CellsSource::applyEntries(const RecordView& record, const std::vector<Entry>& entries) {
  row_.cells->setText(row_.number, RowToEdit::Mark, RowToEdit::Changed);
  for (std::size_t index = 0; index < entries.size(); ++index) {
    const Field& field = record.database.fields[index];
    if (const QString& newValue = entries[index].newValue; !newValue.isEmpty() && field.hasColumn())
      row_.cells->setText(row_.number, field.column, newValue == u" " ? field.content.clearedText : newValue);
  }
  return 0;
}

QString CellsSource::heading(const RecordView& record) const {
  return captionText(record.session.texts, record.database.editor.captions.row, QString::number(row_.number));
}

bool CellsSource::couldNotBeDownloaded(const RecordView& record) const {
  return !record.session.onPenDrive() &&
         StoredRecords(record.session, record.database).couldNotBeDownloaded(row_.number);
}

QStringList textsToSend(const RecordView& record, const std::vector<Entry>& entries) {
  QStringList texts;
  for (std::size_t index = 0; index < entries.size(); ++index) {
    const Field& field = record.database.fields[index];
    if (field.sent == Sent::Never || field.sent == Sent::FromFile)
      continue;
    const QString text = inRegisterCase(record.session, field, RequestedBy::Editor, entries[index].newValue);
    // One blank clears a value on the register. If the database trims new values, the blank becomes an empty text,
    // which leaves the value unchanged.
    texts += record.database.editor.trimsValues ? withoutFieldPadding(field, text) : text;
  }
  return texts;
}

}  // namespace configurator
