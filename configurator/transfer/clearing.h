#pragma once

#include <QObject>

#include "configurator/transfer/progress.h"
#include "configurator/transfer/steps.h"

// What an upload clears on the register before it sends anything. Formats, that is, new sizes for the databases, clear
// these databases, too.
namespace configurator {

enum class Clearing {
  Parts,             // databases that will be sent, one by one
  InPlaceOfFormats,  // the same, and with them those that are otherwise cleared only by sending formats
  Formats,           // the databases at once, by giving them the configuration's formats
};

struct ClearingPlan {
  Clearing clearing = Clearing::Parts;
  // Why the register's databases get no new sizes: these would clear this database, which is not part of the upload.
  const Step* blockingStep = nullptr;
};

// Plans how to clear a register whose databases can get new sizes (formats). New sizes clear the databases, so they are
// sent only if the upload fills all these databases again. Databases that the model never accepts in an upload do not
// count.
ClearingPlan planClearing(Session& session, const Steps& sent, std::span<const Step> table);

// Whether an upload that clears the register in this way empties the step's database first. If not, the upload only
// overwrites the records on the register.
bool willBeCleared(const Session& session, const Step& step, Clearing clearing = Clearing::Parts);

// Watches over a register that has been cleared, until it has its data again. If the upload ends before that, the
// configuration's history says so: whoever opens the shop must know that the register is half empty. As long as this
// object exists, session.emptied lists databases that the register has cleared.
class Clearance : private QObject {
 public:
  explicit Clearance(Session& session);
  ~Clearance() override;

  void startWatching() { isWatching_ = true; }
  void stopWatching() { isWatching_ = false; }
  // The register has confirmed that it cleared the file's database.
  void noteCleared(const DataFile& file);
  // The register has confirmed new sizes for its databases. They cleared every database for which isClearedByFormats()
  // returns true.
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

// Whether the register clears the file's data when its databases get new sizes. The parameters and the bar-code PLUs
// stay, because the register keeps them in another memory.
bool isClearedByFormats(const Session& session, const DataFile& file);

struct Cleared {
  int result = 0;        // 0: the files can be sent
  bool complete = true;  // false: a part was not cleared and may keep old data; the log names it
};
Cleared clearRegister(Session& session, Clearing clearing, const Steps& steps, Clearance& clearance,
                      TransferProgress& progress);

}  // namespace configurator
