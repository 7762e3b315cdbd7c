#include "configurator/databases/barcodes/commands.h"

#include "configurator/core/link.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/descriptions/barcodeplus.h"
#include "configurator/databases/engine/records.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using common::Command;

constexpr int readOperation = 3113;
constexpr int deleteOperation = 3116;

int request(Session& session, int operation, const PluKey& key, int flags) {
  return session.link().NDBControl1.Request(devices::Database::PEX, {.operation = operation,
                                                                     .type = static_cast<int>(key.codeType()),
                                                                     .texts = {key.code},
                                                                     .transfer = flags,
                                                                     .reserved = flags});
}

Command commandFor(int operation, const PluKey& key) {
  return Command(QString::number(operation)).add(0).add(key.type).add(key.code);
}

}  // namespace

devices::Answer askCodeTypes(Session& session) {
  return session.link().BoxC1.exchange(Command("1202").add(1));
}

bool takesDataMatrix(const devices::Answer& codeTypes) {
  return codeTypes.done() && codeTypes[2].contains(u"DATA-MATRIX", Qt::CaseInsensitive);
}

int lookUpPlu(Session& session, const PluKey& key) {
  return request(session, readOperation, key, 1);
}

int deletePlu(Session& session, const PluKey& key) {
  return request(session, deleteOperation, key, 0);
}

QByteArray readCommand(const PluKey& key) {
  return commandFor(readOperation, key).add(1).add(1).bytes();
}

QByteArray readNextCommand() {
  return Command(QString::number(readOperation)).bytes();
}

Plu answeredPlu(const devices::Answer& answer) {
  constexpr int type = 3;
  constexpr int code = 4;
  constexpr int firstText = 7;
  Plu plu{.key = {answer[type], answer[code]}, .texts = {}};
  plu.texts.reserve(std::ssize(barCodePlus.fields));
  for (int index = 0; index < std::ssize(barCodePlus.fields); ++index)
    plu.texts += answer[firstText + index];
  return plu;
}

QByteArray writeCommand(PluWrite write, const PluKey& key, const QStringList& texts) {
  Command command = commandFor(static_cast<int>(write), key);
  for (const QString& text : texts)
    command.add(text);
  return command.bytes();
}

QByteArray storedPluCommand(const Session& session, PluWrite write, const PluFiles& files, Plu plu) {
  QStringList& texts = plu.texts;
  texts[pluField::description] = asRegisterTakesIt(session, texts[pluField::description]);
  for (qsizetype index = 0; index < texts.size(); ++index)
    if (barCodePlus.fields[index].sent == Sent::UnlessZero && platform::leadingNumber(texts[index]) == 0)
      texts[index].clear();
  // In Italy a register without a stock has no place for it in its commands.
  if (!files.hasSideFile() || (session.language == common::Language::Italian && !files.keepsStock()))
    texts.remove(pluField::stock);
  return writeCommand(write, plu.key, texts);
}

QString asRegisterTakesIt(const Session& session, const QString& text) {
  return inItsLetters(session, barCodePlus.fields[pluField::description], Asker::Transfer, text);
}

}  // namespace configurator
