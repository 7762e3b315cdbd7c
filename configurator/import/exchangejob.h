#pragma once

#include "configurator/import/foldercopy.h"
#include "configurator/import/reportlist.h"
#include "platform/window.h"

namespace configurator {

// One export or import of a configuration, with its checks, its questions and its report. If it fails, an existing
// target folder stays as it was.
class ExchangeJob {
 public:
  ExchangeJob(Session& session, platform::Window& window, ReportList& report);

  // Exports the configuration to a subfolder of `chosenFolder` that has the configuration's name. If `chosenFolder`
  // itself has this name and holds a configuration, it counts as an earlier export, which the new one replaces.
  void exportTo(const QString& chosenFolder, const QString& configurationName);
  void importFrom(const QString& sourceFolder, const QString& targetConfiguration);

 private:
  enum class Phase { None, Creating, Clearing };

  void run(const QString& source, const QString& target, void (ExchangeJob::*body)());
  void exportConfiguration();
  void importConfiguration();

  // If one of the checks fails, the user is told why, and the check returns false.
  bool checkTargetDiffers();
  // Whether the target may get the configuration in `fromFolder`. false: the target is for another model or language,
  // and the user was told.
  bool checkTargetModel(const QString& fromFolder);
  void addTargetToReport();
  bool checkModelAndLanguage(const QString& folder);
  bool checkValidityFile(const QString& folder);
  bool upgradeConfiguration();
  void copyToTarget(const QString& fromFolder);  // asks before it replaces an existing configuration
  QStringList targetFilesToDelete(const QString& fromFolder) const;
  bool copyConfigurationFiles(const QString& fromFolder, const QStringList& filesToDelete);

  void showRefusal(const QString& reason);
  void addCancellationToReport();
  void showCancellation();
  void showCopyError(const platform::RunTimeError& error, const QString& file);
  void showError(const platform::RunTimeError& error);

  Session& session_;
  const Texts& texts_;
  platform::Window& window_;
  ReportList& report_;
  QString source_;
  QString target_;
  bool isImport_ = false;
  Phase phase_ = Phase::None;
};

}  // namespace configurator
