#pragma once

#include <QAction>
#include <QTest>
#include <numeric>

#include "common/tests/networkport.h"
#include "platform/files.h"
#include "platform/program.h"
#include "platform/testing/testing.h"
#include "plu_manager/mainwindow.h"
#include "simulator/memory/additionalplu.h"
#include "simulator/register.h"

namespace plu_manager {

using platform::boxes::Reply;
using platform::testing::answerFileBox;
using platform::testing::expectBox;
using simulator::AdditionalPlu;
using Fault = simulator::Register::Fault;

inline constexpr int always = -1;  // of a fault's times

// What the boxes say, in Italian.
inline constexpr auto completed = "completata con successo";
inline constexpr auto notCompleted = "Operazione  NON  completata";
inline constexpr auto noAnswer = "Errore in fase colloquio";
inline constexpr auto whoMayOpenThePort = "gruppo dialout";
inline constexpr auto registerBusy = "L' ECR e' occupato";
inline constexpr auto otherRegister = "non e' quello selezionato";
inline constexpr auto formatDeletesAll = "Vuoi  CONTINUARE";
inline constexpr auto entriesWillBeLost = "andranno persi";
inline constexpr auto overwriteQuestion = "SOVRASCRIVO";
inline constexpr auto pluAreNotSaved = "non sono ancora in un file";

// Positions in AdditionalPlu::sizes, for which AdditionalPlu::Number has no names. Each counter of a period has
// two numbers: the length of its value and the length of its quantity.
enum StructureNumber {
  Flags = 7,
  HaloLength = 8,
  LaloLength,
  SoldValue = 10,
  SoldQuantity,
  SecondCounterQuantity = 13,
  DiscountValue = 14,
  DiscountQuantity,
  UnknownCounterQuantity = 25,
  SecondPeriodSoldValue = 32,
  SecondPeriodReturnedQuantity = 43
};

// A PLU file has a header and the structure, each of one block, then a record of two blocks for each PLU.
inline constexpr qsizetype blockLength = 248, recordLength = 2 * blockLength;
inline constexpr qsizetype checksumAt = 98, pluCountAt = 142, partsAt = 146;  // in the header
inline constexpr qsizetype codeKindAt = 132, departmentAt = 156;              // in a record

// For a PLU file that was changed on purpose.
inline void renewChecksum(QByteArray& file) {
  if (file.size() < blockLength)
    return;
  const auto add = [](int sum, char byte) { return (sum + static_cast<quint8>(byte)) & 0xFFFF; };
  const int sum = std::accumulate(file.cbegin() + blockLength, file.cend(), 0, add);
  file.replace(checksumAt, 4, QByteArray::number(sum, 16).toUpper().rightJustified(4, '0'));
}
inline QByteArray withRightChecksum(QByteArray file) {
  renewChecksum(file);
  return file;
}

// The program in a suite of its own, and a register on the network.
class Desk : public ::testing::Test {
 protected:
  Desk() { platform::divideWaitsBy(1000); }
  ~Desk() override { platform::divideWaitsBy(1); }

  void connectRegister(const QString& model) {
    window.reset();
    machine.emplace(model);
    common::testing::chooseNetworkPort(folder, machine->listen());
  }
  void startProgram(const QString& commandLine) {
    window.emplace(commandLine);
    window->show();
    window->connectToRegister();
  }
  void startWithRegister(const QString& model) {
    connectRegister(model);
    startProgram(model);
  }

  void unplugRegister() { machine.reset(); }

  RegisterLink& link() { return window->link; }
  simulator::AdditionalPlu& registerDatabase() { return machine->additionalPlu(); }
  QString path(const QString& name) const { return folder.program() + "/Plu/" + name; }
  QByteArray bytesOf(const QString& name) const { return platform::readFile(path(name)); }
  qsizetype timesSent(const QByteArray& beginning) {
    return std::ranges::count_if(machine->commands(),
                                 [&](const QByteArray& call) { return call.startsWith(beginning); });
  }

  void chooseLanguage(const QByteArray& code) { folder.write("TolvLang.ini", "[CHOOSE]\r\nEXT =" + code + "\r\n"); }
  void keepFirstPlu(int count) {  // of those that the register has from the factory
    auto& pluList = registerDatabase().pluList;
    pluList.erase(std::next(pluList.begin(), count), pluList.end());
  }

  void save(const QString& name) {
    answerFileBox(path(name));
    expectBox(window->texts[messages::completed]);
    window->saveAction->trigger();
  }
  // The boxes that follow the choice of the file.
  void restore(const QString& name, const QStringList& boxes = {}) {
    if (!window->link.hasFixedFormat())
      expectBox(window->texts[messages::restoreErasesData]);
    answerFileBox(path(name));
    for (const QString& text : boxes)
      expectBox(text);
    window->restoreAction->trigger();
  }

  // The register has PLUs, and the user agrees to lose them.
  FormatPanel& openFormatPanel() {
    expectBox(window->texts[messages::formatErasesData]);
    window->formatAction->trigger();
    return *window->formatPanel;
  }

  static void click(QWidget* control) {
    ASSERT_TRUE(control->isVisible());
    QTest::mouseClick(control, Qt::LeftButton, {}, {8, control->height() / 2});
  }

  static constexpr const char* anyDatabaseCall = "#DBA";
  static constexpr const char* readStructureCall = "#DBA(ReadInfo";
  static constexpr const char* formatCall = "#DBA&Format";
  static constexpr const char* readCall = "#DBA.ExecuteCommand$1713";
  static constexpr const char* writeCall = "#DBA.ExecuteCommand$1719";

  platform::testing::SuiteFolder folder{"Dabrino"};
  std::optional<simulator::Register> machine;
  std::optional<MainWindow> window;
};

}  // namespace plu_manager
