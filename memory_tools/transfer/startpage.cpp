#include "memory_tools/transfer/startpage.h"

#include <QBoxLayout>
#include <QDir>

#include "companion/elidedlabel.h"
#include "platform/controls.h"

namespace memory_tools {
namespace {

using platform::icon;

QLabel* picture(const char* name, int size) {
  auto* label = new QLabel;
  label->setPixmap(icon(name).pixmap(QSize(size, size), label->devicePixelRatio()));
  return label;
}

QLayout* picturesWithArrow(const char* from, const char* to) {
  auto* row = new QHBoxLayout;
  row->setSpacing(28);
  row->addStretch();
  for (QLabel* const part : {picture(from, 72), picture("forward", 36), picture(to, 72)})
    row->addWidget(part);
  row->addStretch();
  return row;
}

}  // namespace

struct StartPage::Tab {
  Message title, action;
  const char *actionIcon, *from, *to;
  QPushButton *start, *exit;
};

StartPage::StartPage(const Setup& setup, Direction direction, const QString& memoryImagePath) {
  addTab(setup, {Message::UploadTitle, Message::StartUpload, "upload", "open", "register", upload, uploadExit},
         memoryImagePath);
  addTab(setup,
         {Message::DownloadTitle, Message::StartDownload, "download", "register", "open", download, downloadExit},
         memoryImagePath);

  const bool sends = direction == Direction::Upload;
  directions->setCurrentIndex(sends ? 0 : 1);
  directions->setTabEnabled(sends ? 1 : 0, false);
  (new QVBoxLayout(this))->addWidget(directions);
  // The button for an upload does not get the focus. Otherwise, pressing Enter once too often in the boxes before this
  // page would overwrite the register's memory.
  setFocusProxy(sends ? static_cast<QWidget*>(directions) : download);
}

void StartPage::addTab(const Setup& setup, const Tab& tab, const QString& memoryImagePath) {
  auto* commands = new QHBoxLayout;
  commands->addStretch();
  const auto addCommand = [&](QPushButton* button, Message caption, const char* iconName, void (StartPage::*asked)()) {
    button->setText(setup[caption]);
    button->setIcon(icon(iconName));
    button->setMinimumWidth(110);
    commands->addWidget(button);
    connect(button, &QPushButton::clicked, this, asked);
  };
  addCommand(tab.start, tab.action, tab.actionIcon, &StartPage::startRequested);
  addCommand(new QPushButton, Message::Help, "help", &StartPage::helpRequested);
  addCommand(tab.exit, Message::Exit, "close", &StartPage::exitRequested);
  auto* const file = new companion::ElidedLabel;
  file->setText(setup[Message::ChosenFile] + QDir::toNativeSeparators(memoryImagePath));
  file->setAlignment(Qt::AlignCenter);

  auto* page = new QWidget;
  auto* column = new QVBoxLayout(page);
  column->setContentsMargins(16, 16, 16, 16);
  column->addStretch();
  column->addLayout(picturesWithArrow(tab.from, tab.to));
  column->addSpacing(12);
  column->addWidget(file);
  column->addStretch();
  column->addLayout(commands);
  directions->addTab(page, setup[tab.title]);
}

}  // namespace memory_tools
