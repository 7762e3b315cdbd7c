#include "configurator/import/readerwindow.h"

#include <QFormLayout>
#include <QMenuBar>

#include "configurator/core/commandwords.h"
#include "configurator/core/messages.h"
#include "configurator/core/settings.h"
#include "configurator/import/reportlist.h"
#include "platform/boxes.h"
#include "platform/files.h"

namespace configurator {
namespace {

constexpr auto readerTitle = Text{395};
constexpr auto readFlags = Text{396};

enum Place : std::size_t { onRegister, onComputer, nowhere };

constexpr struct Connection {
  Place place;
  const char* code;
  Text caption;
} connections[] = {{nowhere, "0", Text{398}}, {onRegister, "1", Text{397}}, {onComputer, "2", Text{399}}};

constexpr struct PortSetting {
  Text caption;
  const char* usual;
  const char* entries;
} portSettings[] = {
    {Text{1027}, "2", "1 2 3 4 5 6 7 8 9"},    // port
    {Text{1028}, "9600", "9600 19200 38400"},  // speed
    {Text{1029}, "E", "E O N"},                // parity
    {Text{1030}, "7", "7 8"},                  // data bits
    {Text{1031}, "1", "1 2"},                  // stop bits
};

}  // namespace

ReaderWindow::ReaderWindow(Session& session, QWidget* owner)
    : ImportWindow(session, owner, session.texts[readerTitle], "barcode") {
  menuBar()->addMenu(texts_[words::commands])->addAction(texts_[readFlags])->setEnabled(false);
  menuBar()->addAction("?", this, [this] { platform::boxes::information(texts_[words::noHelp]); });
  addExit();
  buildPort();

  auto* layout = new QVBoxLayout;
  for (const Connection& connection : connections) {
    QRadioButton* const button = places.at(connection.place) = new QRadioButton(texts_[connection.caption]);
    layout->addWidget(button);
    connect(button, &QRadioButton::toggled, this, [this, &connection](bool chosen) {
      if (chosen)
        chosenConnection_ = connection.code;
    });
  }
  places[onComputer]->hide();
  connect(places[onComputer], &QRadioButton::toggled, port, &QWidget::setVisible);

  exit = new QPushButton(platform::icon("close"), texts_[words::exit]);
  save = new QPushButton(platform::icon("check"), texts_[words::apply]);
  connect(exit, &QPushButton::clicked, this, &ReaderWindow::handleCloseRequest);
  connect(save, &QPushButton::clicked, this, &ReaderWindow::saveReaderConnection);
  auto* commands = new QHBoxLayout;
  commands->addWidget(exit);
  commands->addSpacing(140);
  commands->addWidget(save);
  layout->addWidget(port);
  layout->addSpacing(8);
  layout->addLayout(commands);
  setContent(layout);
}

void ReaderWindow::buildPort() {
  port = new QGroupBox;
  auto* layout = new QFormLayout(port);
  for (const auto& [caption, usual, entries] : portSettings) {
    auto* box = new platform::ChoiceBox;
    box->addItems(QString(entries).split(u' '));
    box->setText(usual);
    layout->addRow(texts_[caption], box);
  }
  port->hide();
}

void ReaderWindow::prepareToShow() {
  Place chosen = nowhere;
  for (const Connection& connection : connections)
    if (session_.barCodeReaderConnection == QLatin1StringView(connection.code))
      chosen = connection.place;
  places.at(chosen)->setChecked(true);
  if (chosen != onComputer)
    places.at(chosen)->setFocus();
  markEntriesUnmodified();
}

void ReaderWindow::saveReaderConnection() {
  const QString file = platform::programFolder() + "/ConfigBCR.ini";
  const QString former = std::exchange(session_.barCodeReaderConnection, chosenConnection_);
  if (writeReaderConnection(session_, file))
    return closeWithoutAsking();
  session_.barCodeReaderConnection = former;
  showFileNotWritten(texts_, file);
}

}  // namespace configurator
