#pragma once

#include <QStringList>
#include <functional>

#include "configurator/databases/engine/description.h"
#include "platform/recordfile.h"

// The bar-code PLUs of another configuration of the archive, and on request its departments and VAT rates, come into
// the session's. What fails throws RunTimeError or Refused.
namespace configurator {

QStringList copySources(const Session& session);  // of any model
void emptyStaging();                              // makes it when it is missing

// What the user judges a source's PLUs by.
struct SourceFacts {
  QStringList lines;
  int pluCount;
};
SourceFacts factsOf(const QString& source);

// A database whose records are taken over one by one, as far as both configurations have them.
struct RecordCopy {
  const Database& database;
  const char* inReport;
  const char* inHistory;
  int firstStep;
};
extern const RecordCopy departmentCopy;
extern const RecordCopy vatCopy;

class DatabaseCopy {
 public:
  using Reporter = std::function<void(const QStringList& lines)>;

  DatabaseCopy(Session& session, const QString& source, Reporter tell);

  // Changes nothing, and tells what the configuration cannot hold as the other one has it.
  QStringList prepare(const std::vector<const RecordCopy*>& further);
  void run();                         // each database is replaced whole or not at all
  int step() const { return step_; }  // at which it failed

 private:
  struct Prepared {
    const RecordCopy& copy;
    platform::RecordFile file;
    QStringList untold{};  // the numbers of the records whose content the other configuration does not have
  };

  void checkFiles(const std::vector<const RecordCopy*>& further);
  int decimalsOf(const Format& plus) const;
  QStringList adaptPlus();
  QStringList adaptRecords(const RecordCopy& copy);
  void stage();
  void makeOurs();
  void moveIn();
  void replaceRecords(Prepared& prepared);
  void tellHistory(const QString& what);

  Session& session_;
  const QString name_;
  const QString source_;
  const QString target_;
  const Reporter tell_;
  bool hadPlus_ = false;
  std::optional<platform::RecordFile> plus_;  // with their new contents
  std::vector<Prepared> records_;
  int step_ = 0;
};

}  // namespace configurator
