#include "configurator/databases/barcodes/plutransfers.h"

#include <QDeadlineTimer>
#include <QDir>
#include <algorithm>
#include <cmath>
#include <map>

#include "configurator/core/asking.h"
#include "configurator/core/datawords.h"
#include "configurator/core/distinctcodes.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/barcodes/commands.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/barcodes/pluprobe.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/databases/engine/checks.h"
#include "configurator/databases/engine/losses.h"
#include "configurator/databases/engine/transfers.h"
#include "platform/ansi.h"
#include "platform/blanks.h"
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
constexpr auto uploadAborted = Text{876};
constexpr auto noDataMatrix = Text{1452};
constexpr auto nothingRead = Text{1578};
constexpr auto onlySomeRead = Text{1462};
constexpr auto readingAgain = Text{1463};

constexpr auto notUploadedListHeading =
    "Codice        ;  Descrizione      ;  Link a Reparto  ;  PrezzoListino1        ;  PrezzoListino2        ";

Outcome runPluStep(Session& session, Progress& progress, const char* routine, const QString& headline,
                   const std::function<Outcome()>& body) {
  return attemptTransfer(session, progress, {.routine = routine, .module = barCodePlu.reportTexts.routines.module},
                         barCodePlu.dataFile.abbreviation, body, headline + " %1");
}

bool registerSupportsDataMatrix(Session& session) {
  const devices::Channel::RefusalRetry refusalRetry(session.link().channel);
  return supportsDataMatrix(askRegister(session, [&session] { return queryCodeTypes(session); }));
}

// Returns how much memory the bar-code PLUs take on the register, or 0 if the register refuses to report this. Field 3
// of the answer is the size of the memory for PLUs, field 4 is its free part.
double queryMemoryUsed(Session& session) {
  const devices::Channel::RefusalRetry refusalRetry(session.link().channel);
  const Answer answer = askRegister(session, common::Command("3102").add(7).bytes());
  return answer.isSuccess() ? answer.fields.leadingNumber(3) - answer.fields.leadingNumber(4) : 0;
}

// False also if the register refuses to tell.
bool isPluMemoryEmpty(Session& session) {
  const devices::Channel::RefusalRetry refusalRetry(session.link().channel);
  const Answer answer = askRegister(session, common::Command("3102").add(7).bytes());
  return answer.isSuccess() && answer.fields.leadingNumber(3) == answer.fields.leadingNumber(4);
}

// Makes the register begin its list of PLUs again, so that it reports its first PLU next. The register does so when it
// is asked for a PLU that does not exist. The normal answer is therefore pluMissing. After any other refusal, the
// register is asked once more.
Answer seekBeforeFirstPlu(Session& session) {
  const auto ask = [&session] {
    return askRegister(session, makeReadCommand({.type = "1", .code = QString(13, u' ')}));
  };
  Answer answer = ask();
  return answerKind(answer.code()) == AnswerKind::Refused && answer.code() != pluMissing ? ask() : answer;
}

// Reads the register's PLUs one after the other. Each question makes the register go on to its next PLU, so repeating a
// question whose answer was lost or refused could skip a PLU. Instead, the register is first taken back to the last PLU
// that arrived or, if none has arrived yet, to the start.
class PluCursor {
 public:
  struct Result {
    ResultCode code;  // pluMissing: the list has ended; any other code but 0: the register refuses to report the PLU
    Plu plu{};
  };

  explicit PluCursor(Session& session) : session_(session) {}

  // Asks up to three times, because a register at which somebody is selling refuses questions that it answers a moment
  // later. Throws NoAnswerError if the register does not answer.
  Result next() {
    constexpr int maxRepetitions = 2;
    Answer answer = requestNextPlu();
    bool isInPlace = true;
    for (int repetition = 0; repetition < maxRepetitions && mayBeRepeated(answer.code()); ++repetition) {
      isInPlace = returnToLastReceivedPlu();
      if (isInPlace)
        answer = requestNextPlu();
    }
    requireAnswer(session_, answer.code());
    if (!answer.isSuccess())
      return {answer.code() == pluMissing || (isInPlace && hasListEnded()) ? pluMissing : answer.code()};
    Plu plu = pluFromAnswer(answer);
    lastKey_ = plu.key;
    if (!firstKey_)
      firstKey_ = plu.key;
    return {0, std::move(plu)};
  }

 private:
  static bool mayBeRepeated(ResultCode code) {
    return code == Answer::TimedOut || (answerKind(code) == AnswerKind::Refused && code != pluMissing);
  }

  Answer requestNextPlu() {
    return session_.link().channel.exchange(makeReadNextCommand(), devices::Retry::OnlyIfBusy);
  }

  bool returnToLastReceivedPlu() {
    return lastKey_ ? askRegister(session_, makeReadCommand(*lastKey_)).isSuccess()
                    : seekBeforeFirstPlu(session_).code() == pluMissing;
  }

  // Called when the register refuses to report the next PLU, but its error code is not pluMissing. If PLUs have arrived
  // already, the register is asked once more: the list has ended if the register refuses again or starts over with its
  // first PLU. If no PLU has arrived yet, the register may just be busy. The list then only counts as ended if the
  // register's memory for PLUs is empty.
  bool hasListEnded() {
    if (!lastKey_)
      return isPluMemoryEmpty(session_);
    const Answer answer = askRegister(session_, [this] { return requestNextPlu(); });
    return !answer.isSuccess() || pluFromAnswer(answer).key == firstKey_;
  }

  Session& session_;
  std::optional<PluKey> firstKey_;
  std::optional<PluKey> lastKey_;
};

Outcome downloadRecords(Session& session, PluFiles& files, Progress& progress) {
  PluCursor cursor(session);
  Tally tally;
  for (;;) {
    const auto [resultCode, plu] = cursor.next();
    if (resultCode != 0)
      return resultCode == pluMissing ? tally.outcome() : Outcome::failed(resultCode);
    files.addDownloaded(plu);
    tally.add(0);
    if (reportShortenedValues(session, barCodePlu.fields, plu.texts, plu.key.code, progress))
      tally.add(Outcome::LocalError);
    progress.showRecordsDone(files.recordCount());
  }
}

// Whether the register can have as many PLUs as were read. Each PLU takes the same amount of its memory. True also if
// memoryUsed is 0 because the register refuses to report it.
bool fitsMemoryUsed(int pluCount, double memoryUsed) {
  return pluCount == 0 ? memoryUsed == 0 : std::fmod(memoryUsed, pluCount) == 0;
}

// A PC that looks up a PLU moves the register to another place in its list. If another PC does so during a download,
// PLUs are missed or read twice, and their number does not fit the memory that the register uses. The list is then read
// again. If the number is the same again, the list counts as complete: the register measures its memory in another way.
Outcome download(Session& session, Progress& progress) {
  const Probe probe = queryPluFormat(session);
  requireAnswer(session, probe.code);
  if (!canReadPlu(probe))
    return probe.status == ProbeStatus::Absent ? Outcome::absent() : Outcome::failed(Outcome::NoUsableData);
  const PluFiles::RegisterDatabase registerDatabase{.format = probe.format,
                                                    .memoryUsed = queryMemoryUsed(session),
                                                    .supportsDataMatrix = registerSupportsDataMatrix(session)};
  std::optional<int> doubtfulCount;  // of the first reading
  for (;;) {
    PluFiles files(session, registerDatabase);
    if (const Answer answer = seekBeforeFirstPlu(session); answer.code() != pluMissing) {
      platform::boxes::critical(
          session.texts.explained("     Risposta NON prevista da ECR (PLU BCR) : " + answer[1] + "     ", nothingRead));
      return Outcome::failed(answer.isSuccess() ? Outcome::LocalError : answer.code());
    }
    const Outcome outcome = downloadRecords(session, files, progress);
    if (!outcome.hasTransferredData())
      return outcome;
    const int count = files.recordCount();
    // The shop may have entered or deleted a PLU during the download.
    const auto fitsMemoryUsedNow = [&] {
      const double memoryUsed = queryMemoryUsed(session);
      return memoryUsed > 0 && fitsMemoryUsed(count, memoryUsed);
    };
    if (fitsMemoryUsed(count, registerDatabase.memoryUsed) || fitsMemoryUsedNow() || count == doubtfulCount) {
      files.saveWithNewStamp(session);
      return outcome;
    }
    progress.addLine(session.texts[doubtfulCount ? onlySomeRead : readingAgain]);
    if (doubtfulCount)
      return Outcome::failed();
    doubtfulCount = count;
  }
}

QString csvLineOfPlu(const Plu& plu) {
  QString line = plu.key.code;
  for (const int index : {pluField::description, pluField::department, pluField::price, pluField::price + 1})
    line += "     ;" + plu.texts[index].leftJustified(barCodePlu.fields[index].location.width);
  return line;
}

QString notUploadedListPath() {
  return platform::programFolder() + "/ListaPLUBCR.txt";
}

void writeNotUploadedList(const PluFiles& files, int firstRecord) {
  QStringList lines{notUploadedListHeading};
  for (int recordNumber = firstRecord; recordNumber <= files.recordCount(); ++recordNumber)
    lines += csvLineOfPlu(files.plu(recordNumber));
  platform::writeLines(notUploadedListPath(), lines);
}

// Removes the PLUs of an earlier upload from ListaPLUBCR.txt, the list of the PLUs for which the register had no
// memory. Returns false if the file cannot be written, perhaps because another program has the file open. The upload
// goes on all the same, because the register's PLUs have usually been cleared already.
bool clearNotUploadedList() {
  const QStringList emptyList{notUploadedListHeading};
  try {
    // The list is usually empty already, and is then not written again, because writing has to wait for the disk.
    if (!platform::fileExists(notUploadedListPath()) || platform::readLines(notUploadedListPath()) != emptyList)
      platform::writeLines(notUploadedListPath(), emptyList);
    return true;
  } catch (const platform::RunTimeError&) {  // reported when the list is written after the last PLU
    return false;
  }
}

class Upload {
 public:
  Upload(Session& session, Progress& progress) : session_(session), progress_(progress) {}

  Outcome run() {
    const bool isListCleared = clearNotUploadedList();
    int recordNumber = 1;
    while (recordNumber <= files_.recordCount() && sendUnlessFull(recordNumber))
      progress_.showRecordsDone(recordNumber++);
    if (!isListCleared || recordNumber <= files_.recordCount())
      writeNotUploadedList(files_, recordNumber);
    for (const auto& [reason, pluCodes] : pluWithWrongDepartment_)
      progress_.addLine("  " + reason + " :" + pluCodes.summary(" PLU"));
    if (recordNumber > files_.recordCount())
      return tally_.outcome();
    progress_.showRecordsDone(files_.recordCount());
    const Texts& texts = session_.texts;
    const QString folder = "    " + QDir::toNativeSeparators(platform::programFolder());
    for (const QString& line : {QString(" "), texts[memoryFull], texts[seeList], folder})
      progress_.addLine(line);
    progress_.addLine("    " + platform::withLeadingBlank(recordNumber - 1) + ' ' + texts[words::barCodePlu] + " :" +
                      texts[loaded]);
    return Outcome::failed(pluMemoryFull);
  }

 private:
  // Returns false if the PLU was not sent because the register's memory is full.
  bool sendUnlessFull(int recordNumber) {
    Plu plu = files_.plu(recordNumber);
    if (plu.deleted)
      return true;
    if (plu.key.isDataMatrix() && !supportsDataMatrix_) {
      tally_.add(Outcome::LocalError);
      progress_.addLine(session_.texts[noDataMatrix] + plu.key.code);
      return true;
    }
    Plu storablePlu = plu;
    if (registerFormat_)
      logLostValues(plu, removeUnsupportedValues(session_.texts, storablePlu, format_, *registerFormat_));
    // Only the stock is left out: the register would refuse the whole PLU if its stock is too long.
    plu.texts[pluField::stock] = storablePlu.texts[pluField::stock];
    const int resultCode = sendStoredPlu(session_, mode_, files_, format_, plu);
    if (resultCode == pluMemoryFull)
      return false;
    tally_.add(resultCode);
    if (resultCode != 0)
      logRefusal(recordNumber, plu, resultCode);
    else if (const std::optional<QString> fault = departmentFault(session_, mode_, format_, plu))
      pluWithWrongDepartment_[*fault].add(plu.key.code);
    return true;
  }

  void logLostValues(const Plu& plu, const QString& lostValues) {
    if (lostValues.isEmpty())
      return;
    progress_.addLine("    " + session_.texts[words::doesNotFitRegister] + ' ' + plu.key.code + ' ' + lostValues);
    tally_.noteDataNotSent();
  }

  // Throws NoAnswerError if the code means that the register did not answer.
  void logRefusal(int recordNumber, const Plu& plu, ResultCode resultCode) {
    const QString refusal = "Err =" + resultText(session_, resultCode) + session_.texts[notWritten] +
                            platform::withLeadingBlank(recordNumber);
    session_.log.trace(refusal);
    requireAnswer(session_, resultCode);
    progress_.addLine("    " + refusal + " : " + plu.key.code);
  }

  Session& session_;
  Progress& progress_;
  const bool supportsDataMatrix_ = registerSupportsDataMatrix(session_);
  const PluFiles files_{session_.configurationFolder};
  const Format format_ = files_.format();
  const std::optional<Format> registerFormat_ = formatFromRegister(session_, barCodePlu);  // null: it is not reported
  const PluSendMode mode_ = files_.hasNewOrDeletedPlu() ? PluSendMode::Insert : PluSendMode::Append;
  Tally tally_;
  std::map<QString, DistinctCodes> pluWithWrongDepartment_;  // by the reason why the department is wrong
};

bool arePluFilesComplete(Session& session) {
  try {
    return !PluFiles(session.configurationFolder).hasLostDataMatrixCodes();
  } catch (const platform::RunTimeError& error) {
    if (!error.is(platform::ErrorNumber::PastEndOfFile))
      throw;
    return false;
  }
}

bool registerHasPluDatabase(Session& session) {
  return configurator::isOnRegister(session, barCodePlu);
}

// The type as a number, because a register may write it in another way than the files.
std::pair<CodeType, QString> identityOf(const PluKey& key) {
  return {key.codeType(), key.code};
}

// Whether the register has another PLU under the code of a PLU that the user has deleted in the configuration. An
// earlier upload has then removed the deleted PLU, and the shop has entered a new one at the till.
bool hasReplacedDeletedPlu(const PluFiles& files, int recordNumber, const Plu& pluOnRegister) {
  if (!files.isDeleted(recordNumber))
    return false;
  // Some models get their descriptions in capitals, and the files have less room than some registers.
  const auto descriptionOf = [](const Plu& plu) {
    const qsizetype width = barCodePlu.fields[pluField::description].location.width;
    return platform::toUpperAnsi(platform::trimBlanks(plu.texts[pluField::description].left(width)));
  };
  return descriptionOf(files.plu(recordNumber)) != descriptionOf(pluOnRegister);
}

// Returns how many more PLUs the register has than the files. The number is calculated from the memory that the
// register's PLUs take. 0: the register has no more PLUs, or the number cannot be calculated.
int countGainedPlu(const Session& session, const PluFiles& files, double memoryUsed) {
  const bool isMemoryKnown = files.memoryUsed() > 0 &&
                             files.comeFrom(session.registerFacts.linkedModel, session.registerFacts.firmwareVersion);
  const double count = isMemoryKnown ? (memoryUsed - files.memoryUsed()) * files.recordCount() / files.memoryUsed() : 0;
  return count == std::round(count) ? std::max(0, static_cast<int>(count)) : 0;
}

// Whether the register may have PLUs that the configuration lacks, for a list that is too long to be read. If it has
// none, the PLUs that both have take all the memory that the register uses. To count these PLUs with few questions, the
// function looks for the first PLU that the user has added since the last upload. The register may have learnt some of
// the added PLUs at the till, so it is asked for each PLU around the first one.
bool mayHaveOtherPlu(Session& session, const PluFiles& files, double memoryUsed) {
  constexpr std::ptrdiff_t neighbourCount = 10;
  const auto isOnRegister = [&](int recordNumber) {
    const Answer answer = askRegister(session, makeReadCommand(files.key(recordNumber)));
    return answer.isSuccess() && !hasReplacedDeletedPlu(files, recordNumber, pluFromAnswer(answer));
  };
  const QDeadlineTimer deadline(std::chrono::seconds(2));
  std::vector<int> recordNumbers;  // without the deleted PLUs that an upload has removed from the register
  for (int recordNumber = 1; recordNumber <= files.recordCount(); ++recordNumber)
    if (!files.isDeleted(recordNumber) || (!deadline.hasExpired() && isOnRegister(recordNumber)))
      recordNumbers.push_back(recordNumber);
  const auto firstAdded = std::ranges::partition_point(recordNumbers, isOnRegister);
  const auto begin = firstAdded - std::min(neighbourCount, firstAdded - recordNumbers.begin());
  const auto end = firstAdded + std::min(neighbourCount, recordNumbers.end() - firstAdded);
  const auto commonCount = double(begin - recordNumbers.begin() + std::count_if(begin, end, isOnRegister));
  const bool isPluSizeKnown = files.memoryUsed() > 0 &&
                              files.comeFrom(session.registerFacts.linkedModel, session.registerFacts.firmwareVersion);
  const double pluSize =
      std::round(isPluSizeKnown ? files.memoryUsed() / files.recordCount() : memoryUsed / commonCount);
  return memoryUsed != pluSize * commonCount;
}

}  // namespace

Outcome downloadBarCodePlu(Session& session, Progress& progress) {
  const QString headline = "    (PLU BCR) " + session.texts.trimmed(words::errorOccurred);
  return runPluStep(session, progress, barCodePlu.reportTexts.download.routine, headline,
                    [&] { return download(session, progress); });
}

Outcome uploadBarCodePlu(Session& session, Progress& progress) {
  bool isAborted = true;
  const QString headline = "(PLU BCR) " + session.texts[words::errorOccurred];
  const Outcome outcome = runPluStep(session, progress, barCodePlu.reportTexts.upload.routine, headline, [&] {
    const Outcome result = Upload(session, progress).run();
    isAborted = false;
    return result;
  });
  if (isAborted)
    progress.addLine(session.texts[uploadAborted]);
  return outcome;
}

Finding findPluOnRegister(Session& session) {
  ResultCode code = seekBeforeFirstPlu(session).code();
  if (code == pluMissing)
    code = PluCursor(session).next().code;
  if (code == pluMissing || code == Answer::NoSuchThing)
    return Finding::Nothing;
  return code == 0 ? Finding::Content : Finding::Perhaps;
}

std::optional<int> countPluOnlyOnRegister(Session& session) {
  const PluFiles files(session.configurationFolder);
  const double memoryUsed = queryMemoryUsed(session);
  const bool isAtStart = seekBeforeFirstPlu(session).code() == pluMissing;
  // Includes the PLUs that the user has deleted in the configuration: he knows that they will go. If a deleted PLU was
  // added again, the new one counts.
  std::map<std::pair<CodeType, QString>, int> recordNumbers;
  for (int recordNumber = 1; recordNumber <= files.recordCount(); ++recordNumber) {
    int& known = recordNumbers[identityOf(files.key(recordNumber))];
    if (known == 0 || files.isDeleted(known))
      known = recordNumber;
  }
  // With as much memory as in the files, the PLUs are probably the same, and the user need not wait until a long list
  // has been read.
  constexpr int maxShortListCount = 30;  // about three seconds at 9600 baud
  const bool areProbablySame = memoryUsed > 0 && memoryUsed == files.memoryUsed() && !files.hasNewOrDeletedPlu();
  const bool isLongList = files.recordCount() > maxShortListCount;
  const QDeadlineTimer deadline(std::chrono::seconds(areProbablySame && isLongList ? 1 : 5));
  PluCursor cursor(session);
  int count = 0;
  while (isAtStart && !deadline.hasExpired()) {
    const auto [code, plu] = cursor.next();
    if (code == pluMissing)
      return count;
    if (code != 0)
      break;
    const auto known = recordNumbers.find(identityOf(plu.key));
    count += known == recordNumbers.end() || hasReplacedDeletedPlu(files, known->second, plu) ? 1 : 0;
  }
  count = std::max(count, countGainedPlu(session, files, memoryUsed));
  if (count == 0 && !areProbablySame && mayHaveOtherPlu(session, files, memoryUsed))
    return {};
  return count;
}

constinit const Mover barCodePluMover{.download = downloadBarCodePlu,
                                      .upload = uploadBarCodePlu,
                                      .isFileComplete = arePluFilesComplete,
                                      .isOnRegister = registerHasPluDatabase};

}  // namespace configurator
