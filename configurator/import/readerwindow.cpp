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
constexpr auto readFlagsCaption = Text{396};

enum ReaderLocation : std::size_t { onRegister, onComputer, notConnected };

constexpr struct Connection {
  ReaderLocation location;
  const char* code;
  Text caption;
} connections[] = {{notConnected, "0", Text{398}}, {onRegister, "1", Text{397}}, {onComputer, "2", Text{399}}};

constexpr struct PortSetting {
  Text caption;
  const char* defaultValue;
  const char* entries;
} portSettings[] = {
    {Text{1027}, "2", "1 2 3 4 5 6 7 8 9"},    // port
    {Text{1028}, "9600", "9600 19200 38400"},  // speed
    {Text{1029}, "E", "E O N"},                // parity
    {Text{1030}, "7", "7 8"},                  // data bits
    {Text{1031}, "1", "1 2"},                  // stop bits
};

}  // namespace

ReaderWindow::ReaderWindow(Session& session, QWidget* parent)
    : ImportWindow(session, parent, session.texts[readerTitle], "barcode") {
  menuBar()->addMenu(texts_[words::commands])->addAction(texts_[readFlagsCaption])->setEnabled(false);
  menuBar()->addAction("?", this, [this] { platform::boxes::information(texts_[words::noHelp]); });
  addExit();
  buildPortGroup();

  auto* layout = new QVBoxLayout;
  for (const Connection& connection : connections) {
    QRadioButton* const button = connectionButtons.at(connection.location) =
        new QRadioButton(texts_[connection.caption]);
    layout->addWidget(button);
    connect(button, &QRadioButton::toggled, this, [this, &connection](bool checked) {
      if (checked)
        chosenConnection_ = connection.code;
    });
  }
  connectionButtons[onComputer]->hide();
  connect(connectionButtons[onComputer], &QRadioButton::toggled, portGroup, &QWidget::setVisible);

  exitButton = new QPushButton(platform::icon("close"), texts_[words::exit]);
  saveButton = new QPushButton(platform::icon("check"), texts_[words::apply]);
  connect(exitButton, &QPushButton::clicked, this, &ReaderWindow::requestClose);
  connect(saveButton, &QPushButton::clicked, this, &ReaderWindow::saveReaderConnection);
  auto* buttonRow = new QHBoxLayout;
  buttonRow->addWidget(exitButton);
  buttonRow->addSpacing(140);
  buttonRow->addWidget(saveButton);
  layout->addWidget(portGroup);
  layout->addSpacing(8);
  layout->addLayout(buttonRow);
  setContent(layout);
}

void ReaderWindow::buildPortGroup() {
  portGroup = new QGroupBox;
  auto* layout = new QFormLayout(portGroup);
  for (const auto& [caption, defaultValue, entries] : portSettings) {
    auto* box = new platform::ChoiceBox;
    box->addItems(QString(entries).split(u' '));
    box->setText(defaultValue);
    layout->addRow(texts_[caption], box);
  }
  portGroup->hide();
}

void ReaderWindow::prepareToShow() {
  ReaderLocation location = notConnected;
  for (const Connection& connection : connections)
    if (session_.barCodeReaderConnection == QLatin1StringView(connection.code))
      location = connection.location;
  connectionButtons.at(location)->setChecked(true);
  if (location != onComputer)
    connectionButtons.at(location)->setFocus();
  markEntriesUnmodified();
}

void ReaderWindow::saveReaderConnection() {
  const QString path = platform::programFolder() + "/ConfigBCR.ini";
  const QString previousConnection = std::exchange(session_.barCodeReaderConnection, chosenConnection_);
  if (writeReaderConnection(session_, path))
    return closeWithoutAsking();
  session_.barCodeReaderConnection = previousConnection;
  showFileNotWritten(texts_, path);
}

}  // namespace configurator
