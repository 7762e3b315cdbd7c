#include "installation/trial/installation.h"

#include <QFileInfo>
#include <stdexcept>

#include "platform/files.h"
#include "platform/inifile.h"

namespace trial {
namespace {

constexpr int timeout = 120'000;  // milliseconds; enough for a machine that is building meanwhile
constexpr auto screenFile = "screen.json";
constexpr auto screenConfiguration =
    R"({"screens": [{"name": "desk", "x": 0, "y": 0, "width": 1600, "height": 1000}]})";

void require(bool condition, const char* message, QProcess& process) {
  if (!condition)
    throw std::runtime_error(message + (": " + process.readAllStandardError().toStdString()));
}

}  // namespace

Installation::Installation() {
  install();
  platform::writeFile(folder_.filePath(screenFile), screenConfiguration);
}

void Installation::install() {
  QProcess cmake;
  cmake.start(CMAKE_PROGRAM, {"--install", BUILD_FOLDER, "--prefix", path({})});
  const bool hasExited = cmake.waitForFinished(timeout) && cmake.exitStatus() == QProcess::NormalExit;
  require(hasExited && cmake.exitCode() == 0, "The suite was not installed", cmake);
}

Installation::~Installation() {
  if (simulator_.state() == QProcess::NotRunning)
    return;
  simulator_.write("quit\n");  // the simulator restores settings in the folder, which is deleted afterwards
  simulator_.waitForFinished();
}

QString Installation::path(const QString& name) const {
  return folder_.filePath("Tolv Suite/" + name);
}

QString Installation::programPath(const Program& program) const {
  if (program.section == nullptr)
    return path(program.name);
  const auto readEntry = [&](const char* key) {
    return platform::readIniValue(path("TolvIta.ini"), program.section, key);
  };
  return path(readEntry("SUBDIR") + u'/' + readEntry("FILENAME"));
}

void Installation::chooseLanguage(common::Language language) const {
  if (!platform::writeIniValue(path("TolvLang.ini"), "CHOOSE", "EXT", common::languageCode(language)))
    throw std::runtime_error("The language was not chosen");
}

void Installation::startSimulator() {
  if (simulator_.state() == QProcess::Running)
    return;
  simulator_.start(path("Simulatore/register_simulator"), {connectedMachine, "--port", "0", "--suite", path({})});
  require(simulator_.waitForReadyRead(timeout), "The register does not say where it is", simulator_);
}

std::unique_ptr<QProcess> Installation::prepareObservedProcess(const Program& program) const {
  std::unique_ptr<QProcess> process = prepareObservedProcess(programPath(program));
  if (program.argument != nullptr)
    process->setArguments({program.argument});
  return process;
}

std::unique_ptr<QProcess> Installation::prepareObservedProcess(const QString& file) const {
  QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
  environment.insert("QT_QPA_PLATFORM", "offscreen:configfile=" + folder_.filePath(screenFile));
  environment.insert("QT_PLUGIN_PATH", PLUGIN_FOLDER);
  environment.insert("QT_QPA_GENERIC_PLUGINS", "witness");
  // Qt paints with threads, and one that has not quite ended would be reported as a leak.
  environment.insert("ASAN_OPTIONS", "detect_leaks=0");
  // The program gets a runtime folder of its own, so that programs which the user is running cannot get in its way.
  environment.insert("XDG_RUNTIME_DIR", folder_.path());
  auto process = std::make_unique<QProcess>();
  process->setProcessEnvironment(environment);
  process->setProgram(file);
  process->setWorkingDirectory(QFileInfo(file).path());
  return process;
}

}  // namespace trial
