#pragma once

#include <QStringList>
#include <functional>

#include "configurator/core/distinctcodes.h"
#include "configurator/databases/engine/description.h"
#include "platform/recordfile.h"

// Copies the bar-code PLUs from another configuration in the archive into the open one. On request, the departments and
// VAT rates of the other configuration are copied, too. Functions that fail throw RunTimeError or InvalidFile.
namespace configurator {

// Returns the names of the other configurations in the archive, whatever their model. Leaves out the default
// configurations.
QStringList otherConfigurations(const Session& session);
// Empties the folders in which a copy is prepared, or creates them.
void prepareStagingFolders();

// What the user is told about the PLUs of another configuration before he copies them.
struct PluSummary {
  QStringList lines;
  int pluCount;
};
PluSummary readPluSummary(const QString& configurationName);

// A database that is copied record by record. Records for which the open configuration has no place are left out.
struct DatabaseOption {
  const Database& database;
  const char* reportCaption;
  const char* historyCaption;
  int firstStep;
};
extern const DatabaseOption departmentsOption;
extern const DatabaseOption vatRatesOption;

class DatabaseCopy {
 public:
  using Reporter = std::function<void(const QStringList& lines)>;

  DatabaseCopy(Session& session, const QString& sourceName, Reporter report);

  // Adapts the records to the session's configuration, but saves nothing yet. Returns lines that name the data that do
  // not fit.
  QStringList prepare(const std::vector<const DatabaseOption*>& chosenOptions);
  // Returns the departments that get another VAT rate, because they are copied without the rates of the other
  // configuration: the same number leads to another rate here. For use after prepare().
  DistinctCodes departmentsWithOtherRate() const;
  void run();  // each database is replaced whole or not at all
  // The number of the current step. If an error was thrown, it is the step that failed.
  int step() const { return step_; }

 private:
  struct PreparedRecords {
    const DatabaseOption& option;
    platform::RecordFile file;
    std::optional<platform::RecordFile> sideFile{};  // with the stocks, if the session's configuration has them
    QStringList refusedInDownload{};  // numbers of records that the other configuration's register did not report
    QStringList newDescriptions{};    // of the copied records; empty for each record that keeps its description
  };

  void checkDatabaseFiles(const std::vector<const DatabaseOption*>& chosenOptions);
  int sourceAmountDecimals(const Format& sourcePluFormat) const;
  // adaptPlu() and adaptRecords() return lines that name the data that do not fit.
  QStringList adaptPlu();
  QStringList adaptRecords(const DatabaseOption& option);
  void stagePlu();
  void writeStagedPlu();
  void commitPlu();
  void savePreparedRecords(PreparedRecords& records);
  void addToHistory(const QString& copiedDatabase);

  Session& session_;
  const QString sourceName_;
  const QString sourceFolder_;
  const QString targetFolder_;
  const Reporter report_;
  bool targetHasPlu_ = false;
  std::optional<platform::RecordFile> adaptedPluFile_;  // the PLU file with its new content
  std::vector<PreparedRecords> preparedRecords_;
  int step_ = 0;
};

}  // namespace configurator
