#include "configurator/databases/barcodes/commands.h"

#include "configurator/core/link.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/descriptions/barcodeplus.h"
#include "configurator/databases/engine/records.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using common::Command;
using devices::Repeat;

constexpr int readOperation = 3113;
constexpr int deleteOperation = 3116;

int request(Session& session, int operation, const PluKey& key, int flags, Repeat repeat = Repeat::Allowed) {
  const devices::RichiestaNDB request{.operation = operation,
                                      .type = static_cast<int>(key.codeType()),
                                      .texts = {key.code},
                                      .transfer = flags,
                                      .reserved = flags};
  return session.link().NDBControl1.Request(devices::Database::PEX, request, repeat);
}

// Done a second time, an insertion or a deletion would be refused for having been done. So where no answer is
// understood, the register is asked for the PLU: the code of a look-up tells whether the step seems to be taken, and
// what is left to do then.
template <typename Step, typename Rest>
int onceOnly(Session& session, const PluKey& key, int codeWhenTaken, const Step& take, const Rest& finish) {
  const int code = take();
  if (code != devices::Answer::TimedOut)
    return code;
  const int found = lookUpPlu(session, key);
  if (isSilence(found))
    return found;
  return found == codeWhenTaken ? finish() : take();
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
  return onceOnly(
      session, key, pluMissing, [&] { return request(session, deleteOperation, key, 0, Repeat::Never); },
      [] { return 0; });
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

int writePlu(Session& session, PluWrite write, const PluKey& key, const QStringList& texts) {
  Command command = commandFor(static_cast<int>(write), key);
  for (const QString& text : texts)
    command.add(text);
  devices::BoxC& channel = session.link().BoxC1;
  if (write != PluWrite::Insert)
    return channel.exchange(command).code();
  // It may have been there before, and the insertion refused: then it still has other data.
  return onceOnly(
      session, key, 0, [&] { return channel.exchange(command, Repeat::Never).code(); },
      [&] { return writePlu(session, PluWrite::Modify, key, texts); });
}

int writeStoredPlu(Session& session, PluWrite write, const PluFiles& files, const Format& format, Plu plu) {
  QStringList& texts = plu.texts;
  for (qsizetype index = 0; const Field& field : barCodePlus.fields) {
    // What the user empties leaves a 0. A field without a text was never told, and the register keeps its own.
    const bool keepsOwn = write != PluWrite::Modify || texts[index].isEmpty();
    texts[index] = textToSend(session, format, field, texts[index], keepsOwn);
    ++index;
  }
  // In Italy a register without a stock has no place for it in its commands.
  if (!files.hasSideFile() || (session.language == common::Language::Italian && !files.keepsStock()))
    texts.remove(pluField::stock);
  return writePlu(session, write, plu.key, texts);
}

QString asRegisterTakesIt(const Session& session, const QString& text) {
  return inItsLetters(session, barCodePlus.fields[pluField::description], Asker::Transfer, text);
}

}  // namespace configurator
