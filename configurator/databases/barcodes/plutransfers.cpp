#include "configurator/databases/barcodes/plutransfers.h"

#include <QDir>

#include "configurator/core/asking.h"
#include "configurator/core/datawords.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/barcodes/commands.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/barcodes/pluprobe.h"
#include "configurator/databases/descriptions/barcodeplus.h"
#include "configurator/databases/engine/checks.h"
#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/textfile.h"

namespace configurator {
namespace {

using devices::Answer;

constexpr auto notWritten = Text{872};
constexpr auto memoryFull = Text{873};
constexpr auto seeList = Text{874};
constexpr auto loaded = Text{875};
constexpr auto loadBrokenOff = Text{876};
constexpr auto noDataMatrix = Text{1452};
constexpr auto nothingRead = Text{1578};

Outcome guard(Session& session, Progress& progress, const char* routine, const QString& headline,
              const std::function<Outcome()>& body) {
  const Names& names = barCodePlus.names;
  return guarded(session, progress, {.name = routine, .module = names.routines.module}, names.file.abbreviation, body,
                 headline + " %1");
}

bool askDataMatrix(Session& session) {
  return takesDataMatrix(insist(session, [&session] { return askCodeTypes(session); }));
}

// The register reports the whole memory for PLUs, then the free part of it.
double askSpaceUsed(Session& session) {
  const Answer space = insist(session, common::Command("3102").add(7).bytes());
  return space.done() ? space.fields.number(3) - space.fields.number(4) : 0;
}

// Asks for a PLU that does not exist. After that, the next PLU that the register reports is its first one.
Answer askForStart(Session& session) {
  return insist(session, readCommand({.type = "1", .code = QString(13, u' ')}));
}

// Reads the register's PLUs one after the other. Repeating a question would skip a PLU. So when an answer is lost, the
// register is first taken back to the last PLU that arrived.
class PluWalk {
 public:
  explicit PluWalk(Session& session) : session_(session) {}

  Answer next() {
    Answer answer = step();
    if (answer.code() == Answer::TimedOut && goBack())
      for (int steps = 0; steps <= refused_; ++steps) {
        answer = step();
        requireAnswer(session_, answer.code());
      }
    requireAnswer(session_, answer.code());
    if (answer.done())
      last_ = answeredPlu(answer).key;
    refused_ = answer.done() ? 0 : refused_ + 1;
    return answer;
  }

 private:
  Answer step() { return session_.link().channel.exchange(readNextCommand(), devices::Repeat::Never); }

  bool goBack() {
    return last_ ? insist(session_, readCommand(*last_)).done() : askForStart(session_).code() == pluMissing;
  }

  Session& session_;
  std::optional<PluKey> last_;
  int refused_ = 0;  // steps since `last_` that returned no PLU
};

// Called when the register refuses to report the next PLU. Returns whether the last PLU has been reported; otherwise
// the refusal is an error. pluMissing always means the end. After any other code, the next PLU is asked for once more:
// at the end, the register refuses again or starts over with the first PLU.
bool endsList(Session& session, PluWalk& walk, int code, const std::optional<PluKey>& first) {
  if (code == pluMissing)
    return true;
  const Answer further = walk.next();
  // If the register now refuses everything, it also answers askForStart() with another code than pluMissing.
  return (!further.done() || answeredPlu(further).key == first) && askForStart(session).code() == pluMissing;
}

Outcome readList(Session& session, PluFiles& files, Progress& progress) {
  PluWalk walk(session);
  std::optional<PluKey> first;
  for (;;) {
    const Answer answer = walk.next();
    if (!answer.done())
      return endsList(session, walk, answer.code(), first) ? Outcome::done() : Outcome::failed(answer.code());
    const Plu plu = answeredPlu(answer);
    if (!first)
      first = plu.key;
    files.addFromRegister(plu);
    progress.count(files.count());
  }
}

Outcome download(Session& session, Progress& progress) {
  const Probe probe = probePlus(session);
  requireAnswer(session, probe.code);
  if (!isReadable(probe))
    return probe.found == Found::Absent ? Outcome::absent() : Outcome::failed(Outcome::AbsentCode);
  PluFiles files(session,
                 {.format = probe.format, .spaceUsed = askSpaceUsed(session), .dataMatrix = askDataMatrix(session)});

  if (const Answer start = askForStart(session); start.code() != pluMissing) {
    platform::boxes::critical(
        session.texts.explained("     Risposta NON prevista da ECR (PLU BCR) : " + start[1] + "     ", nothingRead));
    return Outcome::failed(start.done() ? Outcome::ErrorCode : start.code());
  }
  const Outcome outcome = readList(session, files, progress);
  if (outcome.hasMoved())
    files.saveStamped(session);
  return outcome;
}

QString listedLine(const Plu& plu) {
  QString line = plu.key.code;
  for (const int index : {pluField::description, pluField::department, pluField::price, pluField::price + 1})
    line += "     ;" + plu.texts[index].leftJustified(barCodePlus.fields[index].place.width);
  return line;
}

void writeListFrom(const PluFiles& files, int first) {
  QStringList lines{
      "Codice        ;  Descrizione      ;  Link a Reparto  ;  PrezzoListino1        ;"
      "  PrezzoListino2        "};
  for (int number = first; number <= files.count(); ++number)
    lines += listedLine(files.plu(number));
  platform::writeLines(platform::programFolder() + "/ListaPLUBCR.txt", lines);
}

// Empties ListaPLUBCR.txt, so that the list of an earlier upload is not taken for the list of this upload. False: the
// file cannot be written, perhaps because another program has it open. That does not stop the upload, as the register
// has already been cleared.
bool emptyList(const PluFiles& files) {
  try {
    writeListFrom(files, files.count() + 1);
    return true;
  } catch (const platform::RunTimeError&) {  // reported when the list is written after the last PLU
    return false;
  }
}

class Upload {
 public:
  Upload(Session& session, Progress& progress) : session_(session), progress_(progress) {}

  Outcome run() {
    const bool emptied = emptyList(files_);
    int number = 1;
    while (number <= files_.count() && send(number))
      progress_.count(number++);
    if (!emptied || number <= files_.count())
      writeListFrom(files_, number);
    if (number > files_.count())
      return tally_.outcome();
    progress_.count(files_.count());
    const Texts& texts = session_.texts;
    const QString place = "    " + QDir::toNativeSeparators(platform::programFolder());
    for (const QString& line : {QString(" "), texts[memoryFull], texts[seeList], place})
      progress_.line(line);
    progress_.line("    " + platform::spaced(number - 1) + ' ' + texts[words::barCodePlus] + " :" + texts[loaded]);
    return Outcome::failed(pluMemoryFull);
  }

 private:
  // False: the register's memory is full.
  bool send(int number) {
    const Plu plu = files_.plu(number);
    if (plu.deleted)
      return true;
    if (plu.key.isDataMatrix() && !dataMatrix_) {
      tally_.add(Outcome::ErrorCode);
      progress_.line(session_.texts[noDataMatrix] + plu.key.code);
      return true;
    }
    const int code = writeStoredPlu(session_, write_, files_, format_, plu);
    if (code == pluMemoryFull)
      return false;
    tally_.add(code);
    if (code != 0)
      tellRefusal(number, plu, code);
    return true;
  }

  void tellRefusal(int number, const Plu& plu, int code) {
    const QString refusal = "Err =" + codeText(session_, code) + session_.texts[notWritten] + platform::spaced(number);
    session_.log.trace(refusal);
    requireAnswer(session_, code);
    progress_.line("    " + refusal + " : " + plu.key.code);
  }

  Session& session_;
  Progress& progress_;
  const bool dataMatrix_ = askDataMatrix(session_);
  const PluFiles files_{session_.configurationFolder};
  const Format format_ = files_.format();
  const PluWrite write_ = files_.isRearranged() ? PluWrite::Insert : PluWrite::Load;
  Tally tally_;
};

bool isWhole(Session& session) {
  try {
    return !PluFiles(session.configurationFolder).lacksLongCodes();
  } catch (const platform::RunTimeError& error) {
    if (!error.is(platform::ErrorNumber::PastEndOfFile))
      throw;
    return false;
  }
}

bool isOnRegister(Session& session) {
  return configurator::isOnRegister(session, barCodePlus);
}

}  // namespace

Outcome downloadBarCodePlus(Session& session, Progress& progress) {
  const QString headline = "    (PLU BCR) " + session.texts.trimmed(words::errorOccurred);
  return guard(session, progress, barCodePlus.names.download.routine, headline,
               [&] { return download(session, progress); });
}

Outcome uploadBarCodePlus(Session& session, Progress& progress) {
  bool ended = false;
  const QString headline = "(PLU BCR) " + session.texts[words::errorOccurred];
  const Outcome outcome = guard(session, progress, barCodePlus.names.upload.routine, headline, [&] {
    const Outcome result = Upload(session, progress).run();
    ended = true;
    return result;
  });
  if (!ended)
    progress.line(session.texts[loadBrokenOff]);
  return outcome;
}

bool hasBarCodePlus(Session& session) {
  return askForStart(session).code() == pluMissing && PluWalk(session).next().done();
}

constinit const Mover barCodePluMover{
    .download = downloadBarCodePlus, .upload = uploadBarCodePlus, .isWhole = isWhole, .isOnRegister = isOnRegister};

}  // namespace configurator
