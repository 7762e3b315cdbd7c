#pragma once

#include <QDir>
#include <QFile>

#include "common/tests/networkport.h"
#include "configurator/archive/archivepanel.h"
#include "configurator/databases/tests/handling.h"
#include "configurator/shell/startup.h"
#include "configurator/shell/tests/buttons.h"
#include "configurator/transfer/transferwindow.h"
#include "configurator/windowtable.h"
#include "platform/files.h"
#include "platform/program.h"
#include "platform/testing/testing.h"
#include "simulator/register.h"

namespace configurator::testing {

// The whole program as the launcher starts it, with a register on the network.
class Program {
 public:
  Program(const platform::testing::SuiteFolder& suite, simulator::Register& ecr, const QString& model = "VELMORA 240",
          common::Language language = common::Language::English) {
    const QByteArray edition = common::modelHas(model, common::International) ? "TipoB" : "TipoA";
    suite.write("TolvLang.ini", "[CHOOSE]\r\nEXT =" + common::languageCode(language).toLatin1() +
                                    "\r\n\r\n[Tipologia]\r\nCaso =" + edition + "\r\n");
    common::testing::chooseNetworkPort(suite, ecr.listen());
    start_ = prepareSession(model);
    window = std::make_unique<MainWindow>(*start_.session, windowTable());
    window->show();
  }
  ~Program() {
    start_.session->link().abort();
    window.reset();
  }

  const Session& session() const { return *start_.session; }

  // The window that a command has opened; null when there is none.
  template <typename Editor>
  Editor* find() const {
    for (Editor* editor : window->findChildren<Editor*>())
      if (editor->isVisible())
        return editor;
    return nullptr;
  }

  template <typename Editor>
  Editor& opened() const {
    if (Editor* const editor = find<Editor>())
      return *editor;
    throw std::runtime_error("nothing was opened");
  }

  void pick(const QString& configuration) const {
    auto& archive = dynamic_cast<ArchivePanel&>(*window->archivePanel);
    archive.configurationList->setCurrentItem(
        archive.configurationList->findItems(configuration, Qt::MatchContains).value(0));
    click(archive.confirmButton);
  }

  // Gives the lines of the log.
  QStringList transferEverything() const {
    auto& transfer = opened<TransferWindow>();
    click(transfer.everythingBox);
    click(transfer.startButton);
    QStringList log;
    for (int row = 0; row < transfer.logList->count(); ++row)
      log += transfer.logList->item(row)->text();
    transfer.exitAction->trigger();
    return log;
  }

  std::unique_ptr<MainWindow> window;

 private:
  StartUp start_;
};

// A technician's disk with the program's shipped files and an empty archive.
class AtTheCounter : public ::testing::Test {
 protected:
  AtTheCounter() {
    platform::divideWaitsBy(1000);
    QDir().mkpath(suite.program() + "/Clienti");
    suite.lend(platform::testing::inSource("configurator/Lingua"));
    for (const char* maker : {"keyboard/classic", "keyboard/touch", "receipt"}) {
      const QDir shipped(platform::testing::inBuild(QStringLiteral("configurator/%1/shipped").arg(maker)));
      for (const QString& name : shipped.entryList(QDir::Files))
        QFile::copy(shipped.filePath(name), suite.program() + '/' + name);
    }
  }
  ~AtTheCounter() override { platform::divideWaitsBy(1); }

  platform::testing::SuiteFolder suite{"Zizerivizozir"};
};

}  // namespace configurator::testing
