#include "configurator/shell/aboutwindow.h"

#include <QGridLayout>

#include "common/version.h"
#include "platform/controls.h"

namespace configurator {
namespace {

constexpr auto aboutTitle = Text{390};
constexpr auto copyingNotice = Text{784};

}  // namespace

AboutWindow::AboutWindow(const Session& session, QWidget* parent) : Window(Border::Dialog, parent) {
  setWindowTitle(session.texts[aboutTitle]);
  lblTitle = new QLabel("Nome prodotto : Zizerivizozir");
  lblVersion = new QLabel("Versione : " + common::suiteVersion() + "_00 (Tolv Suite)");
  lblDescription = new QLabel("Produttore : " + common::companyName());
  lblDisclaimer = new QLabel(session.texts[copyingNotice]);
  lblDisclaimer->setWordWrap(true);
  cmdOK = new QPushButton("OK");
  cmdOK->setDefault(true);
  connect(cmdOK, &QPushButton::clicked, this, &Window::leave);

  platform::makeHeading(*lblTitle, 13);
  platform::setTextColour(*lblDisclaimer, platform::colours::quiet);
  auto* picIcon = new QLabel;
  picIcon->setPixmap(platform::icon("register").pixmap(72, 72));

  auto* content = new QWidget;
  auto* layout = new QGridLayout(content);
  layout->setContentsMargins(24, 22, 24, 18);
  layout->setHorizontalSpacing(24);
  layout->addWidget(picIcon, 0, 0, 3, 1, Qt::AlignTop);
  int row = 0;
  for (QLabel* line : {lblTitle, lblVersion, lblDescription})
    layout->addWidget(line, row++, 1, 1, 2);
  layout->setRowMinimumHeight(row++, 6);
  layout->addWidget(lblDisclaimer, row++, 0, 1, 3);
  layout->setRowStretch(row++, 1);
  layout->addWidget(cmdOK, row, 2);
  layout->setColumnStretch(1, 1);
  setCentralWidget(content);
  setClientTwips(7260, 3060);
  centreOnScreen();
  exitOnEscape();
  cmdOK->setFocus();
}

}  // namespace configurator
