#include "configurator/databases/barcodes/plusources.h"

#include "configurator/core/link.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/databases/descriptions/contents.h"
#include "platform/ansi.h"
#include "platform/blanks.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr auto alreadyOnRegister = Text{812};
constexpr auto notOnRegister = Text{813};

// Returns all fields of a PLU. DatabaseControl reads only the first ones, `lookedUpFields`. So the fields from the
// recycling fee on come from `commandFields`, the answer to a command.
QStringList mergePluFields(const QStringList& lookedUpFields, QStringList commandFields) {
  constexpr int feeLength = 10;
  constexpr int stockLength = 20;
  for (int index = 0; index < pluField::recyclingFee; ++index)
    commandFields[index] = lookedUpFields.value(index);
  commandFields[pluField::recyclingFee] = platform::trimBlanks(commandFields[pluField::recyclingFee].left(feeLength));
  commandFields[pluField::stock] = platform::trimBlanks(commandFields[pluField::stock]).left(stockLength);
  for (qsizetype index = pluField::firstAdjustment; index < commandFields.size(); ++index)
    commandFields[index] = QString::number(platform::leadingInteger(commandFields[index]));
  return commandFields;
}

}  // namespace

std::optional<Text> operationError(PluOperation operation, int lookUpResult) {
  if (operation == PluOperation::Insert)
    return lookUpResult == 0 ? std::optional(alreadyOnRegister) : std::nullopt;
  return lookUpResult == pluMissing ? std::optional(notOnRegister) : std::nullopt;
}

QString PluSource::heading(const RecordContext& context) const {
  return captionText(context.session.texts, context.database.editor.captions.record) + " : " + key.code;
}

RecordSource::FormatOrRefusal RegisterPluSource::open(Session& session, const Database& database) {
  formatWatch_.start(session);
  const Probe probe = queryPluFormat(session);
  if (!canReadPlu(probe))
    return refusalForFailedProbe(database, probe);
  if (const std::optional<Text> error = operationError(operation, lookUpPlu(session, key)))
    return Refusal{Message{{*error}}};
  return probe.format;
}

RecordAnswer RegisterPluSource::readTexts(const RecordContext& context) {
  if (isNewRecord())
    return {0, QStringList(std::ssize(context.database.fields), QString())};
  Link& link = context.session.link();
  if (const int code = lookUpPlu(context.session, key); code != 0)
    return {code, {}};
  const QStringList lookedUpFields = link.databases.lastReadRecord(devices::Database::BarCodePlu);
  devices::Answer answer;
  link.askWithRetry([&] {
    answer = link.channel.exchange(makeReadCommand(key));
    return answer.code();
  });
  return {answer.code(),
          answer.isSuccess() ? mergePluFields(lookedUpFields, pluFromAnswer(answer).texts) : QStringList()};
}

ResultCode RegisterPluSource::checkBeforeSending(const RecordContext& context) {
  const int code = context.session.link().checkBeforeSending();
  return code == 0 ? formatWatch_.checkFormat(context) : code;
}

ResultCode RegisterPluSource::applyEntries(const RecordContext& context, const std::vector<Entry>& entries) {
  Session& session = context.session;
  if (operation == PluOperation::Delete)
    return deletePlu(session, key);
  QStringList texts = textsToSend(context, entries);
  if (isNewRecord() && mayPrintOnlyCapitals(session))
    texts[pluField::description] = platform::toUpperAnsi(texts[pluField::description]);
  return sendPlu(session, isNewRecord() ? PluSendMode::Insert : PluSendMode::Modify, key, context.format, texts);
}

Plu PluRowSource::storedPlu() const {
  return row_ != 0 ? list_.plu(row_) : Plu{.key = key, .texts = QStringList(std::ssize(barCodePlu.fields), QString())};
}

RecordAnswer PluRowSource::readTexts(const RecordContext&) {
  const Plu plu = storedPlu();
  deleted = plu.deleted;
  return {0, plu.texts};
}

// Fields without a new value stay as they are.
ResultCode PluRowSource::applyEntries(const RecordContext& context, const std::vector<Entry>& entries) {
  Plu plu = storedPlu();
  plu.deleted = deleted;
  for (std::size_t index = 0; index < entries.size(); ++index) {
    const Field& field = context.database.fields[index];
    if (const QString& newValue = entries[index].newValue; !newValue.isEmpty())
      plu.texts[static_cast<qsizetype>(index)] =
          newValue == u" " ? field.content.clearedText : withoutFieldPadding(field, newValue);
  }
  if (row_ != 0)
    list_.change(row_, std::move(plu));
  else
    row_ = list_.append(std::move(plu));
  return 0;
}

}  // namespace configurator
