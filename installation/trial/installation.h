#pragma once

#include <QProcess>
#include <QTemporaryDir>
#include <memory>

#include "common/settings.h"

namespace trial {

struct Program {
  const char* name;
  const char* section;   // the section of TolvIta.ini that tells where the program is; null for the launcher
  const char* argument;  // the argument with which the launcher starts the program
};

inline constexpr auto connectedMachine = "BREVIX";  // the logo loader, memory transfer and PLU manager support it

inline constexpr Program launcher{"Menvoro", nullptr, nullptr};
inline constexpr Program portSetup{"Porvane", "PORT SETTING", "0"};
inline constexpr Program logoLoader{"brevix", "EXE_01", connectedMachine};
inline constexpr Program memoryTransfer{"Tranzo", "EXE_02", connectedMachine};
inline constexpr Program pluManager{"Dabrino", "EXE_03", connectedMachine};
inline constexpr Program memoryConverter{"Conversione", "EXE_04", connectedMachine};
inline constexpr Program configurator{"Zizerivizozir", "EXE_05", "VELMORA 240"};
inline constexpr Program keyboardSetup{"Keystrel", "EXE_06", connectedMachine};

// Installs the suite into a temporary folder with a blank in its name. Throws an exception if something cannot be
// set up.
class Installation {
 public:
  Installation();
  ~Installation();

  void install();  // also over an older version
  QString path(const QString& name) const;
  QString programPath(const Program& program) const;
  void chooseLanguage(common::Language language) const;
  void startSimulator();  // with the model connectedMachine

  // Returns a process that is ready to start the program in its own folder and on an invisible screen. A Qt plugin, the
  // witness, reports on the standard output what the program shows, and then ends the program.
  std::unique_ptr<QProcess> prepareObservedProcess(const Program& program) const;
  std::unique_ptr<QProcess> prepareObservedProcess(const QString& file) const;

 private:
  QTemporaryDir folder_;
  QProcess simulator_;
};

}  // namespace trial
