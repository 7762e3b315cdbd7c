#pragma once

#include "configurator/import/foldercopy.h"
#include "configurator/import/reportlist.h"
#include "platform/window.h"

namespace configurator {

// One export or import of a configuration, with its checks, its questions and its report. The target stays as it was
// unless the copy is complete.
class ExchangeJob {
 public:
  ExchangeJob(Session& session, platform::Window& window, ReportList& report);

  void exportTo(const QString& chosenFolder, const QString& name);
  void importFrom(const QString& folder, const QString& name);

 private:
  enum class Phase { None, Creating, Clearing };

  void run(const QString& source, const QString& target, void (ExchangeJob::*steps)());
  void exportSteps();
  void importSteps();

  bool hasOtherTarget();
  bool isTargetOfAnotherModel();
  void announce();
  bool fitsModel(const QString& folder);
  bool hasValidityFile(const QString& folder);
  bool isConsistent();
  void deliver(const QString& from);
  QStringList oldFiles(const QString& from) const;
  bool copyFiles(const QString& from, const QStringList& old);

  void refuse(const QString& reason);
  void addStopLines();
  void giveUp();
  void reportCopyError(const platform::RunTimeError& error, const QString& file);
  void reportError(const platform::RunTimeError& error);

  Session& session_;
  const Texts& texts_;
  platform::Window& window_;
  ReportList& report_;
  QString source_;
  QString target_;
  bool importing_ = false;
  Phase phase_ = Phase::None;
};

}  // namespace configurator
