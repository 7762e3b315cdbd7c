#pragma once

#include "configurator/transfer/cost.h"
#include "configurator/transfer/progress.h"
#include "configurator/transfer/steps.h"

namespace configurator {

// What a transfer says of its steps, in the words that their table has for them.
class StepLog {
 public:
  StepLog(Session& session, TransferMode mode, TransferProgress& progress)
      : session_(session), mode_(mode), progress_(progress) {}

  void begin(const Step& step) const;
  void end(const Step& step, Outcome outcome) const;
  void addHistory(const Step& step, Outcome outcome) const;  // of a step that has moved its file
  void addHistory(const QString& text) const;
  // Of one that the register has emptied, and that has not been loaded again.
  void addLoss(const Step& step, Outcome outcome = Outcome::failed()) const;
  void add(const Cost& cost) const;  // of another kind
  QString name(const Step& step) const;

 private:
  bool isUpload() const { return mode_ == TransferMode::Upload; }
  QString title(const Step& step) const;
  QString refusals(Outcome outcome) const;
  QStringList absence(const Step& step) const;
  QStringList failure(const Step& step, int code) const;
  QStringList verdict(const Step& step, Outcome outcome) const;

  Session& session_;
  const TransferMode mode_;
  TransferProgress& progress_;
};

}  // namespace configurator
