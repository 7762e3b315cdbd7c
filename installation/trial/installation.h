#pragma once

#include <QProcess>
#include <QTemporaryDir>
#include <memory>

#include "common/settings.h"

namespace trial {

struct Program {
  const char* name;
  const char* section;   // of TolvIta.ini, where the launcher finds it; null for the launcher
  const char* argument;  // what the launcher gives it
};

inline constexpr auto connectedMachine = "BREVIX";  // the one that all tools with a link work with

inline constexpr Program launcher{"Menvoro", nullptr, nullptr};
inline constexpr Program portSetup{"Porvane", "PORT SETTING", "0"};
inline constexpr Program logoLoader{"brevix", "EXE_01", connectedMachine};
inline constexpr Program memoryTransfer{"Tranzo", "EXE_02", connectedMachine};
inline constexpr Program pluManager{"Dabrino", "EXE_03", connectedMachine};
inline constexpr Program memoryConverter{"Conversione", "EXE_04", connectedMachine};
inline constexpr Program configurator{"Zizerivizozir", "EXE_05", "VELMORA 240"};
inline constexpr Program keyboardSetup{"Keystrel", "EXE_06", connectedMachine};

// The suite, installed for as long as this lives into a folder with a blank in its name. What cannot be set up throws
// std::runtime_error.
class Installation {
 public:
  Installation();
  ~Installation();

  QString path(const QString& name) const;
  QString fileOf(const Program& program) const;
  void chooseLanguage(common::Language language) const;
  void connectRegister();  // the installed simulator, as connectedMachine

  // Ready to be started in its own folder, on a screen that nobody sees, with the witness in it.
  std::unique_ptr<QProcess> watched(const Program& program) const;
  std::unique_ptr<QProcess> watched(const QString& file) const;

 private:
  QTemporaryDir disk_;
  QProcess register_;
};

}  // namespace trial
