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

ResultCode FormatWatch::checkFormat(const RecordContext& context) {
  Link& link = context.session.link();
  if (link.reopenCount() == reopenCount_)
    return 0;
  const auto compareFormat = [probeFormat = probe_, countRule = countRule_, &session = context.session,
                              &database = context.database, expected = context.format]() -> ResultCode {
    const Probe probe = probeFormat(session, database);
    if (probe.code != 0)
      return probe.code;
    const bool isSame = probe.format.formatNumbers == expected.formatNumbers &&
                        (countRule == CountRule::Variable || probe.format.counts == expected.counts);
    return isSame ? 0 : OtherRegister;
  };
  const int code = compareFormat();
  if (code == 0)
    reopenCount_ = link.reopenCount();
  if (code == OtherRegister)
    link.treatAsOtherRegister(compareFormat);
  return code;
}

RecordSource::FormatOrRefusal RegisterSource::open(Session& session, const Database& database) {
  formatWatch_.start(session);
  const EditorDescription& editor = database.editor;
  const Probe probe = probeRegister(session, database, RequestedBy::Editor);
  if (probe.status != ProbeStatus::Present)
    return refusalForFailedProbe(database, probe);
  if (unreservedRecordAddresses(database, probe.format).empty() ||
      (editor.isEmpty != nullptr && editor.isEmpty({session, database, probe.format})))
    return Refusal{editor.messages.empty};
  return probe.format;
}

Address RegisterSource::initialAddress(const RecordContext& context) const {
  return recordAddresses(context.database, context.format).front();
}

RecordAnswer RegisterSource::readTexts(const RecordContext& context) {
  RecordAnswer answer;
  context.session.link().askWithRetry([&] {
    answer = readRecord(context.session, context.database, context.address);
    return answer.code;
  });
  const int code = formatWatch_.checkFormat(context);
  return code == 0 ? answer : RecordAnswer{code, {}};
}

RecordAnswer RegisterSource::readState(const RecordContext& context) {
  RecordAnswer answer;
  context.session.link().askWithRetry([&] {
    answer = configurator::readState(context.session, context.database, context.address);
    return answer.code;
  });
  return answer;
}

ResultCode RegisterSource::checkBeforeSending(const RecordContext& context) {
  const int code = context.session.link().checkBeforeSending();
  return code == 0 ? formatWatch_.checkFormat(context) : code;
}

ResultCode RegisterSource::applyEntries(const RecordContext& context, const std::vector<Entry>& entries) {
  return sendRecord(context.session, context.database, context.address, textsToSend(context, entries),
                    RequestedBy::Editor);
}

RecordSource::FormatOrRefusal CellsSource::open(Session& session, const Database& database) {
  if (!hasFormatFile(session, database))
    return Refusal{{database.editor.messages.noFile, Icon::Critical}};
  return formatFromFile(session, database);
}

Address CellsSource::initialAddress(const RecordContext& context) const {
  const std::vector<Address> addresses = recordAddresses(context.database, context.format);
  const auto index = static_cast<std::size_t>(row_.number - 1);
  return index < addresses.size() ? addresses[index] : Address{context.database.protocol.type, row_.number};
}

RecordAnswer CellsSource::readTexts(const RecordContext& context) {
  RecordAnswer answer{};
  for (const Field& field : context.database.fields)
    answer.texts += field.hasColumn() ? row_.cells->text(row_.number, field.column) : QString();
  return answer;
}

RecordAnswer CellsSource::readState(const RecordContext& context) {
  try {
    return {0, readStateFromFile(context.session, context.database, row_.number)};
  } catch (const platform::RunTimeError& error) {
    reportFailure(context.session, context.database, context.database.reportTexts.routines.state, error);
    return {};
  }
}

// Writes the new values into the row of the table. Fields without a new value stay as they are.
ResultCode CellsSource::applyEntries(const RecordContext& context, const std::vector<Entry>& entries) {
  row_.cells->setText(row_.number, RowToEdit::MarkColumn, RowToEdit::ChangedMark);
  for (std::size_t index = 0; index < entries.size(); ++index) {
    const Field& field = context.database.fields[index];
    if (const QString& newValue = entries[index].newValue; !newValue.isEmpty() && field.hasColumn())
      row_.cells->setText(row_.number, field.column, newValue == u" " ? field.content.clearedText : newValue);
  }
  return 0;
}

QString CellsSource::heading(const RecordContext& context) const {
  return captionText(context.session.texts, context.database.editor.captions.row, QString::number(row_.number));
}

bool CellsSource::downloadFailed(const RecordContext& context) const {
  return !context.session.isOnPenDrive() &&
         StoredRecords(context.session, context.database).downloadFailed(row_.number);
}

QStringList textsToSend(const RecordContext& context, const std::vector<Entry>& entries) {
  QStringList texts;
  for (std::size_t index = 0; index < entries.size(); ++index) {
    const Field& field = context.database.fields[index];
    if (field.sent == Sent::Never || field.sent == Sent::FromFile)
      continue;
    const QString text = toRegisterCase(context.session, field, RequestedBy::Editor, entries[index].newValue);
    // One blank clears a value on the register. If the database trims new values, the blank becomes an empty text,
    // which leaves the value unchanged.
    texts += context.database.editor.trimsValues ? withoutFieldPadding(field, text) : text;
  }
  return texts;
}

}  // namespace configurator
