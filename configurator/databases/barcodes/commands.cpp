#include "configurator/databases/barcodes/commands.h"

#include "configurator/core/asking.h"
#include "configurator/core/link.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/databases/engine/records.h"
#include "platform/blanks.h"

namespace configurator {
namespace {

using common::Command;
using devices::Retry;

constexpr int readOperation = 3113;
constexpr int deleteOperation = 3116;

ResultCode sendRequest(Session& session, int operation, const PluKey& key, int flags, Retry retry = Retry::Allowed) {
  const devices::DatabaseRequest request{.operation = operation,
                                         .type = static_cast<int>(key.codeType()),
                                         .texts = {key.code},
                                         .transfer = flags,
                                         .reserved = flags};
  return session.link().databases.request(devices::Database::BarCodePlu, request, retry);
}

// Asks the register for a PLU and returns its code. The register may refuse a question that it answers a moment later,
// so a refused question is repeated once, unless the register lacks the PLU.
ResultCode askForPlu(Session& session, const std::function<ResultCode()>& question) {
  const int code = session.link().askWithRetry(question, pluMissing);
  const bool isRefused = answerKind(code) == AnswerKind::Refused && code != pluMissing;
  return isRefused ? session.link().askWithRetry(question, pluMissing) : code;
}

Command makePluCommand(int operation, const PluKey& key) {
  return Command(QString::number(operation)).add(0).add(key.type).add(key.code);
}

// Whether the register has the value that was sent for a field. Numbers are compared by their value, because the
// register may report "1,5" as "1,50". Always true if no value was sent, and for the stock, which changes with every
// sale.
bool valueMatches(int index, const QString& expected, const QString& actual) {
  const QString text = platform::trimBlanks(expected);
  if (text.isEmpty() || index == pluField::stock)
    return true;
  if (index == pluField::description)
    return text == platform::trimBlanks(actual);
  return amountIn(text) == amountIn(actual);
}

// Reads the PLU back. Returns 0 if the register has it as it was sent, pluExists if the values differ, or the code with
// which the reading failed.
ResultCode verifyPlu(Session& session, const PluKey& key, const Format& format, QStringList expected) {
  devices::Channel& channel = session.link().channel;
  const devices::Answer answer = channel.exchange(makeReadCommand(key));
  if (!answer.isSuccess())
    return answer.code();
  if (expected.size() == std::ssize(barCodePlu.fields) - 1)  // sendStoredPlu() may leave out the stock
    expected.insert(pluField::stock, QString());
  const QStringList actual = pluFromAnswer(answer).texts;
  for (int index = 0; index < expected.size(); ++index)
    if (hasField(format, barCodePlu.fields[static_cast<std::size_t>(index)]) &&
        !valueMatches(index, expected[index], actual[index]))
      return pluExists;
  return 0;
}

// Inserts or deletes a PLU with send(). If the answer is lost, lookUpPlu() shows whether the command has worked. If it
// has, returns the result of verify(), which checks the values of an inserted PLU. If not, sends the command once more.
// expectedLookUpResult: what lookUpPlu() returns if the command has worked, 0 after an insertion and pluMissing after a
// deletion.
template <typename Send, typename Verify>
ResultCode executeWithRetry(Session& session, const PluKey& key, int expectedLookUpResult, const Send& send,
                            const Verify& verify) {
  // The code with which the register refuses to insert a PLU that it already has (pluExists), or to delete a PLU that
  // it does not have (pluMissing). Perhaps an earlier attempt has worked and only its answer was lost, so this refusal
  // is treated like a missing answer.
  const int refusalCode = expectedLookUpResult == 0 ? pluExists : expectedLookUpResult;
  int code = send();
  for (int sendCount = 1; isUnconfirmed(code) || code == refusalCode; ++sendCount) {
    const int lookUpResult = lookUpPlu(session, key);
    if (lookUpResult == expectedLookUpResult)
      return verify();
    if (sendCount > 1 || (lookUpResult != 0 && lookUpResult != pluMissing))
      return answerKind(lookUpResult) == AnswerKind::Silent ? lookUpResult : code;
    code = send();
  }
  return code;
}

}  // namespace

devices::Answer queryCodeTypes(Session& session) {
  return session.link().channel.exchange(Command("1202").add(1));
}

bool supportsDataMatrix(const devices::Answer& codeTypes) {
  return codeTypes.isSuccess() && codeTypes[2].contains(u"DATA-MATRIX", Qt::CaseInsensitive);
}

ResultCode lookUpPlu(Session& session, const PluKey& key) {
  return askForPlu(session, [&] { return sendRequest(session, readOperation, key, 1); });
}

devices::Answer readPlu(Session& session, const PluKey& key) {
  devices::Answer answer;
  askForPlu(session, [&] {
    answer = session.link().channel.exchange(makeReadCommand(key));
    return answer.code();
  });
  return answer;
}

ResultCode deletePlu(Session& session, const PluKey& key) {
  return executeWithRetry(
      session, key, pluMissing, [&] { return sendRequest(session, deleteOperation, key, 0, Retry::OnlyIfBusy); },
      [] { return 0; });
}

QByteArray makeReadCommand(const PluKey& key) {
  return makePluCommand(readOperation, key).add(1).add(1).bytes();
}

QByteArray makeReadNextCommand() {
  return Command(QString::number(readOperation)).bytes();
}

Plu pluFromAnswer(const devices::Answer& answer) {
  constexpr int typeIndex = 3;
  constexpr int codeIndex = 4;
  constexpr int firstTextIndex = 7;
  Plu plu{.key = {answer[typeIndex], answer[codeIndex]}, .texts = {}};
  plu.texts.reserve(std::ssize(barCodePlu.fields));
  for (int index = 0; index < std::ssize(barCodePlu.fields); ++index)
    plu.texts += answer[firstTextIndex + index];
  return plu;
}

ResultCode sendPlu(Session& session, PluSendMode mode, const PluKey& key, const Format& format,
                   const QStringList& texts) {
  Command command = makePluCommand(static_cast<int>(mode), key);
  for (const QString& text : texts)
    command.add(text);
  devices::Channel& channel = session.link().channel;
  if (mode != PluSendMode::Insert)
    return channel.exchange(command).code();
  return executeWithRetry(
      session, key, 0, [&] { return channel.exchange(command, Retry::OnlyIfBusy).code(); },
      [&] { return verifyPlu(session, key, format, texts); });
}

ResultCode sendStoredPlu(Session& session, PluSendMode mode, const PluFiles& files, const Format& format, Plu plu,
                         bool registerHasStock) {
  QStringList& texts = plu.texts;
  for (qsizetype index = 0; const Field& field : barCodePlu.fields) {
    // When a PLU is modified, an empty text leaves the register's value unchanged, and a blank clears it. So a text
    // that is empty in the file stays empty, but textToSend() may turn a "0" into a blank.
    const bool emptyMeansUnchanged = mode != PluSendMode::Modify || texts[index].isEmpty();
    texts[index] = textToSend(session, format, field, texts[index], emptyMeansUnchanged);
    ++index;
  }
  // The command has a field for the stock only if the configuration has the side file, which holds the stocks. If the
  // program's language is Italian, the configuration's PLU database and the register's must also have a stock.
  const bool hasStockField =
      session.language != common::Language::Italian || (files.formatHasStock() && registerHasStock);
  if (!files.hasSideFile() || !hasStockField)
    texts.remove(pluField::stock);
  return sendPlu(session, mode, plu.key, format, texts);
}

QString toRegisterLetterCase(const Session& session, const QString& text) {
  return toRegisterCase(session, barCodePlu.fields[pluField::description], RequestedBy::Transfer, text);
}

}  // namespace configurator
