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
  productLabel = new QLabel("Nome prodotto : Zizerivizozir");
  versionLabel = new QLabel("Versione : " + common::suiteVersion() + "_00 (Tolv Suite)");
  producerLabel = new QLabel("Produttore : " + common::companyName());
  disclaimerLabel = new QLabel(session.texts[copyingNotice]);
  disclaimerLabel->setWordWrap(true);
  okButton = new QPushButton("OK");
  okButton->setDefault(true);
  connect(okButton, &QPushButton::clicked, this, &Window::closeWithoutAsking);

  platform::setBoldFont(*productLabel, 13);
  platform::setTextColour(*disclaimerLabel, platform::colours::secondaryText);
  auto* picture = new QLabel;
  picture->setPixmap(platform::icon("register").pixmap(72, 72));

  auto* content = new QWidget;
  auto* layout = new QGridLayout(content);
  layout->setContentsMargins(24, 22, 24, 18);
  layout->setHorizontalSpacing(24);
  layout->addWidget(picture, 0, 0, 3, 1, Qt::AlignTop);
  int row = 0;
  for (QLabel* label : {productLabel, versionLabel, producerLabel})
    layout->addWidget(label, row++, 1, 1, 2);
  layout->setRowMinimumHeight(row++, 6);
  layout->addWidget(disclaimerLabel, row++, 0, 1, 3);
  layout->setRowStretch(row++, 1);
  layout->addWidget(okButton, row, 2);
  layout->setColumnStretch(1, 1);
  setCentralWidget(content);
  setContentSizeTwips(7260, 3060);
  centreOnScreen();
  requestCloseOnEscape();
  okButton->setFocus();
}

}  // namespace configurator
