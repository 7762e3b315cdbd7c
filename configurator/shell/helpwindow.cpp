#include "configurator/shell/helpwindow.h"

#include <QMenuBar>
#include <QVBoxLayout>

#include "configurator/core/report.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/files.h"
#include "platform/textfile.h"

namespace configurator {
namespace {

constexpr auto noHelp = Text{575};

QString keyboardHelp(const Session& session) {
  if (session.model == nullptr || session.has(common::Touch))
    return {};
  if (session.has(common::FiscalPrinter))
    return "HelpTAS02.txt";
  return session.modelName == "VELMORA 120" ? "HelpTAS01.txt" : "HelpTAS.txt";
}

QString helpName(const Session& session, caller::Code opener) {
  switch (opener) {
    case caller::departments:
    case caller::internalPlus:
    case caller::payments:
    case caller::vatRates:
    case caller::hourBands:
    case caller::merchandiseGroups:
    case caller::discounts:
    case caller::promotions:
    case caller::tickets:
    case caller::barcodeLookUp:
      return "HelpREP.txt";
    case caller::operators:
      return "HelpOPE.txt";
    case caller::customerAccounts:
      return "HelpCCI.txt";
    case caller::receiptLayout:
      return "HelpSC.txt";
    case caller::keyboard:
      return keyboardHelp(session);
    case caller::exportConfiguration:
    case caller::importConfiguration:
      return "HelpArchivio.txt";
    case caller::workspace:
      return "HelpAllDB.txt";
    case caller::pluSelection:
      return "HelpSelPLU.txt";
    case caller::barcodePluHelp:
      return "HelpPLUBCR.txt";
    case caller::indirectAccessGrid:
      return "HelpPIAGrid.txt";
    case caller::indirectAccessKey:
      return "HelpPIA.txt";
    case caller::importCsv:
      return "HelpImpPluBcr.txt";
    case caller::touchKeyboardChoice:
      return "HelpTas_Spec1.txt";
    case caller::touchKeyboard:
      return "HelpTas_Spec.txt";
    case caller::importMask:
      return "HelpImpPluBcr1.txt";
    case caller::barcodePluSecondHelp:
      return "HelpPluBcr1.txt";
    case caller::copyDatabases:
      return "HelpCopiaDB.txt";
    case caller::permissionLevels:
      return "HelpLivelli.txt";
    case caller::variants:
      return "HelpVarianti.txt";
    default:
      return {};
  }
}

}  // namespace

HelpWindow::HelpWindow(Session& session, caller::Code opener, QWidget* parent)
    : Window(Border::Dialog, parent), session_(session), opener_(opener) {
  setWindowTitle("Help");
  setWindowIcon(platform::icon("help"));
  lines = new QListWidget;
  lines->setFrameShape(QFrame::NoFrame);
  lines->setWordWrap(true);
  lines->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  auto* page = new QFrame;
  page->setAutoFillBackground(true);
  page->setBackgroundRole(QPalette::Base);
  auto* layout = new QVBoxLayout(page);
  layout->addWidget(lines);
  setCentralWidget(page);
  setClientTwips(11205, 6390);
  centreOnScreen();
  exitOnEscape();
}

void HelpWindow::load() {
  const QString name = helpName(session_, opener_);
  const QString path = languagePath(session_.language) + '/' + name;
  if (name.isEmpty() || !platform::fileExists(path))
    platform::boxes::information(session_.texts[noHelp]);
  else
    trapped(session_, {.name = "LETTURAHELPFILE", .module = "HELPINFO", .box = Trap::Box::Routine},
            [this, &path] { readPage(path); });
}

void HelpWindow::readPage(const QString& path) {
  QStringList page = platform::readLines(path);
  if (page.isEmpty())
    return;
  page.front() = "   ";  // the file's own heading
  lines->addItems(page);
  if (page.size() > 1)
    lines->setCurrentRow(1);
}

QAction* addHelp(Session& session, platform::Window& window, caller::Code opener) {
  return window.menuBar()->addAction("?", &window,
                                     [&session, &window, opener] { HelpWindow(session, opener, &window).showModal(); });
}

}  // namespace configurator
