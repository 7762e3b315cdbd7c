#include <QCoreApplication>
#include <QDir>
#include <iostream>

#include "configurator/configurations/archive.h"
#include "configurator/core/link.h"
#include "configurator/databases/descriptions/keys.h"
#include "configurator/settings/parameter.h"
#include "configurator/transfer/transfer.h"
#include "platform/boxes.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/program.h"
#include "simulator/memory/memory.h"
#include "simulator/register.h"

// Makes the default configurations, from which new ones are copied. Each is downloaded from a simulated register. Such
// a register comes with the data of a sample shop, for example customers and articles, which are removed first.
namespace {

using namespace configurator;
using common::Language;

void printToStderr(const QString& line) {
  std::cerr << line.toLocal8Bit().constData() << std::endl;
}

// Prints message boxes instead of showing them, as nobody could answer them during a build.
class BoxPrinter : public platform::boxes::Responder {
 public:
  platform::boxes::Reply pressButton(const QString& text, platform::boxes::Buttons buttons) override {
    printToStderr(text);
    return platform::boxes::safestReply(buttons);
  }
  QString enterText(const QString& /*prompt*/) override { return {}; }
  QString chooseFile(const QString& /*title*/) override { return {}; }
};

class SilentProgress : public TransferProgress {
 public:
  void showRecordsDone(int) override {}
  void addLine(const QString& text) override { lines += text; }
  void showStepState(const Step&, StepState) override {}
  void showStepsDone(int, const std::vector<int>&) override {}
  void traceFormatCommand(const QByteArray&) override {}

  QStringList lines;
};

// Frees all keys that call a PLU: each of them becomes a copy of the last key, which has no function.
void unassignPluKeys(simulator::Register& simulatedRegister, const Database& keyDatabase) {
  const int databaseNumber = keyDatabase.protocol.number;
  const int keyCount = simulatedRegister.recordCount(databaseNumber, 0);
  for (int key = 1; key <= keyCount; ++key)
    if (isPluType(simulatedRegister.record(databaseNumber, 0, key).at(keyField::type).toInt()))
      simulatedRegister.setRecord(databaseNumber, 0, key, simulatedRegister.record(databaseNumber, 0, keyCount));
}

// Removes the data of the sample shop: its customers, the codes of its operators, the header of its receipts with the
// tax number, and the numbers of its last receipt and invoice.
void clearShopData(simulator::Register& simulatedRegister, int shopTaxNumberParameterId) {
  constexpr int operatorsDatabase = 38;
  constexpr int accountsDatabase = 39;
  constexpr int shopNameParameterId = 82;
  // The empty text leaves the name as it is. Flag 1 says that the operator has a code, flag 2 that he may work.
  const QStringList operatorWithoutCode{"", "----", "2"};
  for (int number = 1, count = simulatedRegister.recordCount(operatorsDatabase, 0); number <= count; ++number)
    simulatedRegister.memory().database(operatorsDatabase)->update(1, QString::number(number), operatorWithoutCode);
  for (int number = 1, count = simulatedRegister.recordCount(accountsDatabase, 0); number <= count; ++number)
    simulatedRegister.memory().database(accountsDatabase)->remove(1, QString::number(number));
  for (int id = shopNameParameterId; id <= shopTaxNumberParameterId; ++id)
    simulatedRegister.setParameter("text", id, {});
  for (const int number : {documents::receiptNumberId, documents::invoiceNumberId})
    simulatedRegister.setParameter("register", number, "0");
}

bool makeDefaultConfiguration(Session& session, const QString& name) {
  simulator::Register simulatedRegister(session.modelName);
  if (session.has(common::International))
    simulatedRegister.setParameter("number", 10161,
                                   QString::number(common::languageNumberOnRegister(session.language)));
  session.port.number = common::PortSettings::Lan;
  session.port.connectionSettings = QStringLiteral("127.0.0.1,%1").arg(simulatedRegister.listen());
  const Link::OpenResult result = session.link().open([](const QString&) { return false; });
  if (!result.isLinked) {
    printToStderr(result.refusal.text);
    return false;
  }
  session.configurationFolder = configurationFolder(name);
  if (platform::folderExists(session.configurationFolder))
    removeConfiguration(session.configurationFolder);
  createConfigurationFolder(session, session.configurationFolder);
  // Removes the simulated register's sample articles, which must not get into a shop's configuration.
  for (const auto database : {devices::Database::BarCodePlu, devices::Database::InternalPlu})
    if (session.link().databases.clear(database, 1) != 0)
      return false;
  unassignPluKeys(simulatedRegister, accessKeys);
  unassignPluKeys(simulatedRegister, touchKeys);
  clearShopData(simulatedRegister, session.registerFacts.shopTaxNumberParameterId());
  SilentProgress progress;
  const bool isComplete = downloadFromRegister(session, allGroups(), progress) == 0;
  if (!isComplete)
    printToStderr(progress.lines.join(u'\n'));
  platform::deleteFile(historyPathIn(session.configurationFolder));
  return isComplete;
}

bool makeDefaultConfigurations() {
  QStringList names;
  for (const common::RegisterModel& model : common::configurableModels()) {
    for (const Language language : common::languages) {
      Session session(model.name, language);
      const QString name = defaultConfigurationName(session);
      if (name.isEmpty() || names.contains(name))
        continue;
      if (!makeDefaultConfiguration(session, name))
        return false;
      names += name;
    }
  }
  return true;
}

}  // namespace

int main(int argc, char** argv) {
  const QCoreApplication application(argc, argv);
  const QString folder = platform::commandLineArguments();
  if (folder.isEmpty() || !QDir().mkpath(folder + "/Clienti")) {
    printToStderr("make_defaults FOLDER: makes them in the folder's archive Clienti.");
    return 1;
  }
  BoxPrinter printer;
  platform::boxes::setResponder(&printer);
  platform::setProgramFolder(folder);
  platform::divideWaitsBy(1000);
  try {
    return makeDefaultConfigurations() ? 0 : 1;
  } catch (const platform::RunTimeError& error) {
    printToStderr(error.description());
    return 1;
  }
}
