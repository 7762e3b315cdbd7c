#pragma once

#include "configurator/transfer/dataloss.h"
#include "configurator/transfer/progress.h"
#include "configurator/transfer/steps.h"

namespace configurator {

// Reports the steps of a transfer in its log and in the configuration's history. Each step has the texts for this in
// Step::words.
class StepLog {
 public:
  StepLog(Session& session, TransferMode mode, TransferProgress& progress)
      : session_(session), mode_(mode), progress_(progress) {}

  void showStart(const Step& step) const;
  void showResult(const Step& step, Outcome outcome) const;
  void addToHistoryFile(const Step& step, Outcome outcome) const;  // no line if the step has transferred no data
  void addToHistoryFile(const QString& text) const;
  // Adds a line to the history which says that the register has cleared the step's database, and that the upload has
  // sent none of its data, or only a part.
  void noteMissingData(const Step& step, Outcome outcome) const;
  void addLoss(const DataLoss& loss) const;  // to the log, below the step's title, and to the history
  // Names the step in the log and in the history, and says why all of its data are deleted.
  void addDeletion(const Step& step, const QString& reason) const;
  QString name(const Step& step) const;

 private:
  bool isUpload() const { return mode_ == TransferMode::Upload; }
  QString title(const Step& step) const;
  QString refusedCountText(Outcome outcome) const;
  QStringList absenceLines(const Step& step) const;
  QStringList failureLines(const Step& step, ResultCode code) const;
  QStringList resultLines(const Step& step, Outcome outcome) const;

  Session& session_;
  const TransferMode mode_;
  TransferProgress& progress_;
};

}  // namespace configurator
