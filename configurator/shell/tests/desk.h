#pragma once

#include <QDir>
#include <QFile>
#include <optional>

#include "configurator/shell/mainwindow.h"
#include "configurator/shell/startup.h"
#include "platform/program.h"
#include "platform/testing/testing.h"
#include "platform/volumes.h"
#include "simulator/register.h"

namespace configurator::testing {

// The program as it lies on a technician's disk, with a register on the network and a pen drive at hand.
class Desk {
 public:
  explicit Desk(const QString& model = "VELMORA 240", common::Language language = common::Language::Italian)
      : ecr(model) {
    platform::divideWaitsBy(50);
    const bool national = !common::modelHas(model, common::International);
    suite.write("TolvLang.ini", "[CHOOSE]\r\nEXT=" + common::languageCode(language).toLatin1() +
                                    "\r\n[Tipologia]\r\nCaso=" + (national ? "TipoA" : "TipoB") + "\r\n");
    const QString settings =
        "[PORT SETTING]\r\nPORT=COM20\r\nLanAdd=127.0.0.1\r\nLanPort=%1\r\n"
        "[PEN DRIVE]\r\nFolder=%2/CHIAVETTA\r\n";
    suite.write("TolvIta.ini", settings.arg(ecr.listen()).arg(suite.suite()).toLocal8Bit());
    QDir().mkpath(suite.program() + "/Clienti");
    installLanguage(common::languageFolderName(language));
    start = prepareSession(model);
  }
  ~Desk() {
    platform::setPenDriveFolder({});
    platform::divideWaitsBy(1);
  }

  Session& session() { return *start.session; }
  const QString& text(Text entry) { return session().texts[entry]; }

  // The real texts, and a page of help that every test knows.
  void installLanguage(const QString& name) {
    const QDir source(platform::testing::inSource("configurator/Lingua"));
    const QDir target(suite.program() + "/Lingua");
    target.mkpath(name);
    for (const QString& file : QDir(source.filePath(name)).entryList(QDir::Files))
      QFile::copy(source.filePath(name + '/' + file), target.filePath(name + '/' + file));
    QFile::copy(source.filePath("Elenco_" + name + ".txt"), target.filePath("Elenco_" + name + ".txt"));
    suite.write("Zizerivizozir/Lingua/" + name + "/HelpConfig.html", "<title>Guida</title><h1>Guida</h1>");
  }

  platform::testing::SuiteFolder suite{"Zizerivizozir"};
  simulator::Register ecr;
  StartUp start;
};

}  // namespace configurator::testing
