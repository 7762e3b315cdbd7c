#pragma once

#include <QObject>

#include "configurator/transfer/progress.h"
#include "configurator/transfer/steps.h"

// An upload clears databases on the register before it sends the configuration's files. It clears them one by one, by
// commands of their own, or most of them at the same time, by giving them new sizes (formats).
namespace configurator {

enum class Clearing {
  // Each database that will be sent is cleared by its own commands, if it has such commands. On some models, the
  // operators, tickets and promotions are not cleared.
  ByCommand,
  // Like ByCommand, but the operators, tickets and promotions are cleared on every model. Used if the register accepts
  // new sizes for its databases, but this upload does not send them.
  AllByCommand,
  // The register's databases get the sizes that they have in the configuration. This clears all databases for which
  // isClearedByFormats() returns true.
  ByFormatting,
};

struct ClearingPlan {
  Clearing clearing = Clearing::ByCommand;
  // If not null: the register's databases keep their old sizes because of this step. New sizes would clear its
  // database, and the upload does not fill that database again.
  const Step* blockingStep = nullptr;
};

// Decides how an upload clears a register that accepts new sizes (formats) for its databases: by sending new sizes, or
// by clearing one database after another by command. New sizes clear most databases, so they are sent only if the
// upload fills all these databases again. Databases that the register lacks, or that the model never accepts in an
// upload, do not count.
ClearingPlan planClearing(Session& session, const Steps& stepsToSend, std::span<const Step> allSteps);

// Whether this kind of clearing includes the step's data. Data that are not cleared are overwritten by the upload.
bool clearingIncludes(const Session& session, const Step& step, Clearing clearing = Clearing::ByCommand);

// Keeps track of what an upload clears on the register. As long as this object exists, session.clearedDatabases lists
// the databases whose clearing the register has confirmed. Between markInterrupted() and markComplete(), the history
// has a line which says that the upload was interrupted and that the register lacks data. The line stays if the upload
// does not reach markComplete(), even if the program is killed: whoever works for this shop next must know this.
class ClearingTracker : private QObject {
 public:
  explicit ClearingTracker(Session& session);
  ~ClearingTracker() override;

  void markInterrupted();
  void markComplete();
  // Call this when the register has confirmed that it cleared the file's database.
  void noteCleared(const DataFile& file);
  // Call this when the register has confirmed new sizes for its databases. It has then cleared every database for which
  // isClearedByFormats() returns true.
  void noteClearedByFormats();
  // Call this when the register has refused to clear the file's database, which therefore keeps its old data.
  void noteRefused(const DataFile& file) { refusedFiles_.insert(file.abbreviation); }
  bool wasRefused(const DataFile& file) const { return refusedFiles_.contains(file.abbreviation); }

 private:
  void addInterruptionToHistory();
  void endInterruptedUpload();

  Session& session_;
  std::set<QString> refusedFiles_;
  bool isMarked_ = false;
};

// Whether the register loses this file's data when the register's databases get new sizes. It does not lose the
// settings, the bar-code PLUs, the functions of push buttons and the tables of parameters, such as the function levels.
bool isClearedByFormats(const Session& session, const DataFile& file);

struct ClearingResult {
  int code = 0;            // 0: the files can be sent
  bool isComplete = true;  // false: a database may still have old data; the log names it
};
ClearingResult clearForUpload(Session& session, Clearing clearing, const Steps& steps, ClearingTracker& clearingTracker,
                              TransferProgress& progress);

}  // namespace configurator
