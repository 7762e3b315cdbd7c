#include "configurator/shell/helpwindow.h"

#include <QKeyEvent>
#include <QVBoxLayout>

#include "configurator/core/report.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/files.h"
#include "platform/textfile.h"

namespace configurator {
namespace {

QString keyboardHelp(const Session& session) {
  if (session.model == nullptr || session.has(common::Touch))
    return {};
  if (session.ModelloCorrente.startsWith("QLP"))
    return "HelpTAS02.txt";
  return session.ModelloCorrente == "VELMORA 120" ? "HelpTAS01.txt" : "HelpTAS.txt";
}

QString helpName(const Session& session) {
  switch (session.CodiceChiamante) {
    case 1:
    case 2:
    case 3:
    case 4:
    case 5:
    case 7:
    case 9:
    case 10:
    case 13:
    case 14:
    case 28:
      return "HelpREP.txt";
    case 11:
      return "HelpOPE.txt";
    case 12:
      return "HelpCCI.txt";
    case 18:
      return "HelpSC.txt";
    case 20:
      return keyboardHelp(session);
    case 23:
    case 24:
      return "HelpArchivio.txt";
    case 25:
      return "HelpAllDB.txt";
    case 27:
      return "HelpSelPLU.txt";
    case 29:
      return "HelpPLUBCR.txt";
    case 31:
      return "HelpPIAGrid.txt";
    case 32:
      return "HelpPIA.txt";
    case 35:
      return "HelpImpPluBcr.txt";
    case 36:
      return "HelpTas_Spec1.txt";
    case 37:
      return "HelpTas_Spec.txt";
    case 38:
      return "HelpImpPluBcr1.txt";
    case 39:
      return "HelpPluBcr1.txt";
    case 40:
      return "HelpCopiaDB.txt";
    case 41:
      return "HelpLivelli.txt";
    case 43:
      return "HelpVarianti.txt";
    default:
      return {};
  }
}

}  // namespace

HelpInfo::HelpInfo(Session& session, QWidget* parent) : Window(Border::Dialog, parent), session_(session) {
  setWindowTitle("Help");
  setWindowIcon(platform::icon("help"));
  List1 = new QListWidget;
  List1->setFrameShape(QFrame::NoFrame);
  List1->setWordWrap(true);
  List1->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  auto* page = new QFrame;
  page->setAutoFillBackground(true);
  page->setBackgroundRole(QPalette::Base);
  auto* layout = new QVBoxLayout(page);
  layout->addWidget(List1);
  setCentralWidget(page);
  setClientTwips(11205, 6390);
  centreOnScreen();
}

void HelpInfo::load() {
  const QString name = helpName(session_);
  const QString path = CartellaLingua(session_.language) + '/' + name;
  if (name.isEmpty() || !platform::fileExists(path))
    platform::boxes::information(session_.texts[Text{575}]);
  else
    trapped(session_, {.name = "LETTURAHELPFILE", .module = "HELPINFO", .box = Trap::Box::Routine},
            [this, &path] { LETTURAHELPFILE(path); });
}

void HelpInfo::LETTURAHELPFILE(const QString& path) {
  QStringList lines = platform::readLines(path);
  if (lines.isEmpty())
    return;
  lines.front() = "   ";  // the file's own heading
  List1->addItems(lines);
  if (lines.size() > 1)
    List1->setCurrentRow(1);
}

bool HelpInfo::keyPreview(QKeyEvent* event) {
  if (event->key() != Qt::Key_Escape)
    return false;
  leave();
  return true;
}

}  // namespace configurator
