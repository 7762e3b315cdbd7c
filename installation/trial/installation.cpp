#include "installation/trial/installation.h"

#include <QFileInfo>
#include <stdexcept>

#include "platform/files.h"
#include "platform/inifile.h"

namespace trial {
namespace {

constexpr int patience = 120'000;  // milliseconds; enough for a machine that is building meanwhile
constexpr auto screenFile = "screen.json";
constexpr auto largeScreen = R"({"screens": [{"name": "desk", "x": 0, "y": 0, "width": 1600, "height": 1000}]})";

void require(bool done, const char* what, QProcess& process) {
  if (!done)
    throw std::runtime_error(what + (": " + process.readAllStandardError().toStdString()));
}

}  // namespace

Installation::Installation() {
  QProcess cmake;
  cmake.start(CMAKE_PROGRAM, {"--install", BUILD_FOLDER, "--prefix", path({})});
  const bool ended = cmake.waitForFinished(patience) && cmake.exitStatus() == QProcess::NormalExit;
  require(ended && cmake.exitCode() == 0, "The suite was not installed", cmake);
  platform::writeFile(disk_.filePath(screenFile), largeScreen);
}

Installation::~Installation() {
  if (register_.state() == QProcess::NotRunning)
    return;
  register_.write("quit\n");  // the simulator restores settings in the folder, which is deleted afterwards
  register_.waitForFinished();
}

QString Installation::path(const QString& name) const {
  return disk_.filePath("Tolv Suite/" + name);
}

QString Installation::fileOf(const Program& program) const {
  if (program.section == nullptr)
    return path(program.name);
  const auto entry = [&](const char* key) { return platform::readProfile(path("TolvIta.ini"), program.section, key); };
  return path(entry("SUBDIR") + u'/' + entry("FILENAME"));
}

void Installation::chooseLanguage(common::Language language) const {
  if (!platform::writeProfile(path("TolvLang.ini"), "CHOOSE", "EXT", common::languageCode(language)))
    throw std::runtime_error("The language was not chosen");
}

void Installation::startSimulator() {
  if (register_.state() == QProcess::Running)
    return;
  register_.start(path("Simulatore/register_simulator"), {connectedMachine, "--port", "0", "--suite", path({})});
  require(register_.waitForReadyRead(patience), "The register does not say where it is", register_);
}

std::unique_ptr<QProcess> Installation::prepareObservedProcess(const Program& program) const {
  std::unique_ptr<QProcess> process = prepareObservedProcess(fileOf(program));
  if (program.argument != nullptr)
    process->setArguments({program.argument});
  return process;
}

std::unique_ptr<QProcess> Installation::prepareObservedProcess(const QString& file) const {
  QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
  environment.insert("QT_QPA_PLATFORM", "offscreen:configfile=" + disk_.filePath(screenFile));
  environment.insert("QT_PLUGIN_PATH", PLUGIN_FOLDER);
  environment.insert("QT_QPA_GENERIC_PLUGINS", "witness");
  // The program gets a runtime folder of its own, so that programs which the user is running cannot get in its way.
  environment.insert("XDG_RUNTIME_DIR", disk_.path());
  auto process = std::make_unique<QProcess>();
  process->setProcessEnvironment(environment);
  process->setProgram(file);
  process->setWorkingDirectory(QFileInfo(file).path());
  return process;
}

}  // namespace trial
