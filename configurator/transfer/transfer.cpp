#include "configurator/transfer/transfer.h"

#include <algorithm>

#include "configurator/configurations/archive.h"
#include "configurator/configurations/seal.h"
#include "configurator/core/limits.h"
#include "configurator/core/link.h"
#include "configurator/core/report.h"
#include "configurator/transfer/datafilecopy.h"
#include "configurator/transfer/draft.h"
#include "configurator/transfer/formats.h"
#include "configurator/transfer/modelnames.h"
#include "configurator/transfer/preparation.h"
#include "platform/boxes.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/program.h"

namespace configurator {
namespace {

using enum ModoTrasferimento;
using Steps = std::vector<const Step*>;

Trap trapOf(const char* routine) {
  return {.name = routine, .module = "R_UpDwLoad", .box = Trap::Box::Routine};
}

const DataFile& formatFile() {
  return *findDataFile(u"QZV");
}

QString nameOf(const Session& session, const DataFile& file) {
  return session.texts.trimmed(file.name);
}

void addHistory(Session& session, const QString& text) {
  session.log.STORICO(text, session.PercorsoConfigurazione + "/Storico.txt");
}

bool tellsFormats(Session& session) {
  if (!session.has(common::FormatQuery))
    return false;
  const devices::Answer answer = askFormat(session, 1);
  session.link().check(answer.code());
  return answer.done();
}

void begin(const Session& session, const Step& step, TransferProgress& progress) {
  progress.mark(step, Fate::Running);
  progress.line("    DB " + nameOf(session, step.file()));
}

void end(const Session& session, const Step& step, Outcome outcome, Text absent, TransferProgress& progress) {
  const bool done = outcome == Outcome::Done;
  const bool passedOver = outcome == Outcome::Absent;
  progress.line(done ? "    OK." : passedOver ? session.texts[absent] : "    KO.");
  progress.line("   ");
  progress.mark(step, done ? Fate::Done : passedOver ? Fate::PassedOver : Fate::Failed);
}

// What the groups hold for this model. What the register refuses is said at once and left out.
Steps acceptedSteps(const Session& session, ModoTrasferimento mode, const Groups& groups, std::span<const Step> steps,
                    TransferProgress& progress) {
  Steps accepted;
  for (const Step* step : chosenSteps(session, mode, groups, steps)) {
    if (!step->isRefusedBy(session, mode)) {
      accepted.push_back(step);
      continue;
    }
    begin(session, *step, progress);
    end(session, *step, Outcome::Absent, Text{804}, progress);
  }
  return accepted;
}

struct Result {
  Steps done;
  bool complete = true;
};

bool isSilent(Session& session) {
  return askFormat(session, 1).code() == devices::Answer::TimedOut;
}

// Takes the steps one after the other. One that fails does not stop the others, unless the register has fallen silent:
// each of them would wait for it again.
template <typename Work>
Result takeSteps(Session& session, const Steps& steps, Text absent, TransferProgress& progress, Work work) {
  Result result;
  const int all = static_cast<int>(steps.size());
  int taken = 0;
  bool silent = false;
  for (const Step* step : steps) {
    if (silent) {
      progress.mark(*step, Fate::Failed);
      continue;
    }
    progress.overall(taken++, all);
    begin(session, *step, progress);
    const Outcome outcome = work(*step);
    end(session, *step, outcome, absent, progress);
    if (outcome == Outcome::Done)
      result.done.push_back(step);
    if (outcome == Outcome::Broken) {
      result.complete = false;
      silent = isSilent(session);
    }
  }
  progress.overall(taken, all);
  return result;
}

// The configuration has data now, which whoever breaks off later must leave there.
void finish(Session& session) {
  writeOwner(session, session.PercorsoConfigurazione);
  session.createdFolder.clear();
}

bool readFormats(Session& session, TransferProgress& progress) {
  const TestiLingua& texts = session.texts;
  progress.line(texts[Text{801}]);
  const int result = RICHIESTAINFOFORMAT_QZV(session, progress);
  progress.line(result == 0 ? "    OK." : "    KO. (" + QString::number(result) + ')');
  progress.line(" ");
  if (result != 0)
    platform::boxes::critical(result == 2 ? texts.lines({Text{806}, Text{1042}, Text{807}})
                                          : texts.lines({Text{806}, Text{807}}));
  return result == 0;
}

Outcome download(Session& session, const Step& step, TransferProgress& progress) {
  return step.mover.database != nullptr ? TRANSFDAECR(session, *step.mover.database, progress)
                                        : step.mover.download(session, progress);
}

Outcome upload(Session& session, const Step& step, TransferProgress& progress) {
  const Outcome outcome = step.mover.database != nullptr ? TRANSFDAFILE(session, *step.mover.database, progress)
                                                         : step.mover.upload(session, progress);
  if (outcome == Outcome::Done)
    addHistory(session, session.texts[Text{319}] + " (" + nameOf(session, step.file()) + ')');
  return outcome;
}

// Some data are of use only together: the settings, and what a register with customer accounts clears.
bool standsWithOthers(const Session& session, const Step& step, bool formats) {
  return step.group == Group::Settings || (step.group == Group::Databases && session.has(common::CustomerDatabases) &&
                                           !formats && isCleared(session, step));
}

// Names the missing files. The register keeps what it has in their place.
Steps presentSteps(const Session& session, const Steps& steps, bool formats, TransferProgress& progress) {
  const TestiLingua& texts = session.texts;
  Steps present;
  Groups incomplete;
  for (const Step* step : steps) {
    if (platform::fileExists(session.PercorsoConfigurazione + '/' + step->file().fileName())) {
      present.push_back(step);
      continue;
    }
    progress.line(texts[Text{796}] + "DB " + nameOf(session, step->file()).toUpper());
    progress.mark(*step, Fate::Failed);
    if (standsWithOthers(session, *step, formats))
      incomplete.insert(boxOf(session, *step));
  }
  const auto useless = std::ranges::stable_partition(
      present, [&](const Step* step) { return !incomplete.contains(boxOf(session, *step)); });
  for (const Step* step : useless)
    progress.mark(*step, Fate::Failed);
  if (!useless.empty())
    progress.line(texts[Text{797}]);
  present.erase(useless.begin(), useless.end());
  return present;
}

// Formatting empties all databases of the register, so each of them must be there to be sent again.
Clearing clearingFor(const Session& session, const Steps& sent, std::span<const Step> steps, bool formats) {
  const bool all = std::ranges::all_of(steps, [&](const Step& step) {
    const bool isFormatted = step.place.number != 0 && boxOf(session, step) == Group::Databases &&
                             step.isKnownTo(session) && !step.isRefusedBy(session, TRASFERIMENTO_FILE_ECR);
    return !isFormatted || std::ranges::find(sent, &step) != sent.end();
  });
  return formats && all ? Clearing::Formats : Clearing::Parts;
}

// Some models share a default configuration; from now on its data are this model's.
void adopt(const Session& session, const DataFile& description) {
  auto file = platform::RecordFile::open(session.PercorsoConfigurazione + '/' + description.fileName());
  constexpr qsizetype width = 16;
  platform::Record model = file.at(0, width);
  if (takesDataOf(session.ModelloCorrente, model.text(0, width)))
    return;
  model.setText(0, width, session.ModelloCorrente);
  file.setAt(0, model);
  seal(file, description.stampPlace(session));
  file.save();
}

Outcome copyFromDefault(Session& session, const Step& step, const QString& folder) {
  const DataFile& file = step.file();
  if (platform::fileExists(folder + '/' + file.fileName())) {
    copyDataFile(session, file, folder);
    adopt(session, file);
  } else if (step.create != nullptr) {
    step.create(session);
  } else {
    return Outcome::Absent;
  }
  addHistory(session, nameOf(session, file).toUpper() + ' ' + session.texts[Text{805}]);
  return Outcome::Done;
}

}  // namespace

int TRANSFERECRFILE(Session& session, const Groups& groups, TransferProgress& progress, std::span<const Step> steps) {
  return trapped(session, trapOf("TRANSFERECRFILE"), NotComplete, [&] {
    const Steps accepted = acceptedSteps(session, TRASFERIMENTO_ECR_FILE, groups, steps, progress);
    std::vector<const DataFile*> files;
    Draft draft(session);
    if (groups.contains(Group::Databases) && tellsFormats(session)) {
      if (!readFormats(session, progress))
        return NotComplete;
      files.push_back(&formatFile());
    }
    const Result result = takeSteps(session, accepted, Text{804}, progress,
                                    [&](const Step& step) { return download(session, step, progress); });
    if (result.done.empty())
      return result.complete ? 0 : NotComplete;
    for (const Step* step : result.done)
      files.push_back(&step->file());
    draft.moveIn(files);
    for (const DataFile* file : files)
      addHistory(session, session.texts[Text{318}] + " (" + nameOf(session, *file) + ')');
    finish(session);
    return result.complete ? 0 : NotComplete;
  });
}

int TRANSFERFILEECR(Session& session, const Groups& groups, TransferProgress& progress, std::span<const Step> steps) {
  return trapped(session, trapOf("TRANSFERFILEECR"), NotComplete, [&] {
    const bool formats = tellsFormats(session);
    const Steps accepted = acceptedSteps(session, TRASFERIMENTO_FILE_ECR, groups, steps, progress);
    Steps sent = presentSteps(session, accepted, formats, progress);
    if (sent.empty())
      return accepted.empty() ? 0 : NotComplete;
    const bool allPresent = sent.size() == accepted.size();

    const Clearing clearing = clearingFor(session, sent, steps, formats);
    if (const int result = VERIFICACONGRUENZADBFILE_ECR(session, clearing, sent, progress); result != 0)
      return result;
    if (const int result = AZZERACAMPISUECR(session, clearing, sent, progress); result != 0)
      return result;
    platform::waitWithEvents(9000);  // the register settles
    if (clearing == Clearing::Formats)
      readRegisterLimits(session);  // it has the configuration's sizes now
    const Result result = takeSteps(session, sent, Text{804}, progress,
                                    [&](const Step& step) { return upload(session, step, progress); });
    return result.complete && allPresent ? 0 : NotComplete;
  });
}

int CREANUOVACONFIGURAZIONE(Session& session, const Groups& groups, TransferProgress& progress,
                            std::span<const Step> steps) {
  const QString name = defaultConfiguration(session);
  if (name.isEmpty()) {
    platform::boxes::information(session.texts[Text{590}]);
    return NotComplete;
  }
  return trapped(session, trapOf("CREANUOVACONFIGURAZIONE"), NotComplete, [&] {
    const QString folder = configurationFolder(name);
    if (!platform::folderExists(folder))
      throw platform::RunTimeError(platform::ErrorNumber::PathNotFound);
    const Steps accepted = acceptedSteps(session, NUOVA_CONFIGURAZIONE, groups, steps, progress);
    takeSteps(session, accepted, Text{803}, progress,
              [&](const Step& step) { return copyFromDefault(session, step, folder); });
    if (groups.contains(Group::Databases) && platform::fileExists(folder + '/' + formatFile().fileName())) {
      copyDataFile(session, formatFile(), folder);
      adopt(session, formatFile());
    }
    finish(session);
    return 0;
  });
}

}  // namespace configurator
