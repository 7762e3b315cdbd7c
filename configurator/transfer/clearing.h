#pragma once

#include <QObject>

#include "configurator/transfer/progress.h"
#include "configurator/transfer/steps.h"

// Before an upload sends the configuration's files, it clears the register: each database by commands of its own, or
// most databases at once by giving them new sizes (formats).
namespace configurator {

enum class Clearing {
  // Each database that will be sent is cleared by its own commands. On some models, this leaves out the operators,
  // tickets and promotions.
  Parts,
  // The same, but always with the operators, tickets and promotions. For registers that could get new sizes, but keep
  // their old ones in this upload.
  InPlaceOfFormats,
  // The databases for which isClearedByFormats() returns true are cleared at once: they get the configuration's sizes.
  Formats,
};

struct ClearingPlan {
  Clearing clearing = Clearing::Parts;
  // The step whose database would be cleared by new sizes, but is not part of the upload. Because of this step, the
  // register's databases keep their sizes. Null: there is no such step.
  const Step* blockingStep = nullptr;
};

// Plans how to clear a register whose databases can get new sizes (formats). New sizes clear the databases, so they are
// sent only if the upload fills all these databases again. Databases that the register lacks, or that the model never
// accepts in an upload, do not count.
ClearingPlan planClearing(Session& session, const Steps& sent, std::span<const Step> allSteps);

// Whether an upload with this kind of clearing clears the step's database before it sends the records. If not, the new
// records just overwrite the old ones.
bool willBeCleared(const Session& session, const Step& step, Clearing clearing = Clearing::Parts);

// If an upload ends between startWatchingForInterruption() and stopWatchingForInterruption(), the configuration's
// history says that the register was cleared and lacks data. Whoever works for this shop next must know it. As long as
// this object exists, session.emptied lists the databases that the register has cleared.
class ClearingWatch : private QObject {
 public:
  explicit ClearingWatch(Session& session);
  ~ClearingWatch() override;

  void startWatchingForInterruption() { isWatching_ = true; }
  void stopWatchingForInterruption() { isWatching_ = false; }
  // The register has confirmed that it cleared the file's database.
  void noteCleared(const DataFile& file);
  // The register has confirmed new sizes for its databases. This has cleared every database for which
  // isClearedByFormats() returns true.
  void noteFormatted();
  // The register has refused to clear the file's database, which therefore keeps its old data.
  void noteRefused(const DataFile& file) { refused_.insert(file.abbreviation); }
  bool hasRefused(const DataFile& file) const { return refused_.contains(file.abbreviation); }

 private:
  void addInterruptionToHistory();

  Session& session_;
  std::set<QString> refused_;
  bool isWatching_ = false;
};

// Whether the register clears the file's data when its databases get new sizes. It keeps the settings, the bar-code
// PLUs, the functions of push buttons and the tables of parameters, such as the function levels.
bool isClearedByFormats(const Session& session, const DataFile& file);

struct Cleared {
  int result = 0;        // 0: the files can be sent
  bool complete = true;  // false: a part was not cleared and may keep old data; the log names it
};
Cleared clearRegister(Session& session, Clearing clearing, const Steps& steps, ClearingWatch& clearingWatch,
                      TransferProgress& progress);

}  // namespace configurator
