#pragma once

#include <QObject>

#include "configurator/transfer/progress.h"
#include "configurator/transfer/steps.h"

// What an upload clears on the register before it sends anything.
namespace configurator {

enum class Clearing {
  Parts,             // the databases that will be sent, one by one
  InPlaceOfFormats,  // the same, with those that a register with formats otherwise loses by its formats alone
  Formats,           // all databases at once, which get the sizes that the configuration has
};

struct Plan {
  Clearing clearing = Clearing::Parts;
  const Step* leftOut = nullptr;  // a database that the formats would clear for good, and for whose sake none are sent
};

// For a register that takes formats. They empty all its databases, so each of them must be among those that are sent.
Plan planFor(Session& session, const Steps& sent, std::span<const Step> table);

// Whether the step's database is empty once the register has been cleared so; others are only written over.
bool isCleared(const Session& session, const Step& step, Clearing clearing = Clearing::Parts);

// The time from the clearing of a register until it has its data again. When an upload ends within it, in whatever
// way, the configuration's history says so: whoever opens the shop must know that the register is half empty. While it
// lasts, the session tells those who write the data what the register has emptied.
class Clearance : private QObject {
 public:
  explicit Clearance(Session& session);
  ~Clearance() override;

  void begin() { open_ = true; }
  void end() { open_ = false; }
  // The register has answered that it did so.
  void confirm(const DataFile& file);
  void confirmFormats();
  // It has refused to, so its data are those of before.
  void refuse(const DataFile& file) { refused_.insert(file.abbreviation); }
  bool isRefused(const DataFile& file) const { return refused_.contains(file.abbreviation); }

 private:
  void tell();

  Session& session_;
  std::set<QString> refused_;
  bool open_ = false;
};

// Whether the formats of a register's databases clear what the file holds. Its parameters and its bar-code PLUs lie
// outside the memory that they divide.
bool isFormatted(const Session& session, const DataFile& file);

struct Cleared {
  int result = 0;        // 0: the files can be sent
  bool complete = true;  // a part that the register did not clear is named in the log, and may keep some old data
};
Cleared clearRegister(Session& session, Clearing clearing, const Steps& steps, Clearance& clearance,
                      TransferProgress& progress);

}  // namespace configurator
