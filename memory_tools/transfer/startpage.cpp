#include "memory_tools/transfer/startpage.h"

#include <QBoxLayout>
#include <QDir>

#include "companion/elidedlabel.h"
#include "platform/controls.h"

namespace memory_tools {
namespace {

using platform::icon;

QLabel* makePicture(const char* name, int size) {
  auto* label = new QLabel;
  label->setPixmap(icon(name).pixmap(QSize(size, size), label->devicePixelRatio()));
  return label;
}

QLayout* makePictureRow(const char* sourceIcon, const char* targetIcon) {
  auto* row = new QHBoxLayout;
  row->setSpacing(28);
  row->addStretch();
  for (QLabel* const label : {makePicture(sourceIcon, 72), makePicture("forward", 36), makePicture(targetIcon, 72)})
    row->addWidget(label);
  row->addStretch();
  return row;
}

}  // namespace

struct StartPage::Tab {
  Message title, startCaption;
  const char *startIcon, *sourceIcon, *targetIcon;
  QPushButton *startButton, *exitButton;
};

StartPage::StartPage(const Setup& setup, Direction direction, const QString& memoryImagePath) {
  addTab(setup,
         {Message::UploadTitle, Message::StartUpload, "upload", "open", "register", uploadButton, uploadExitButton},
         memoryImagePath);
  addTab(setup,
         {Message::DownloadTitle, Message::StartDownload, "download", "register", "open", downloadButton,
          downloadExitButton},
         memoryImagePath);

  const bool isUpload = direction == Direction::Upload;
  tabs->setCurrentIndex(isUpload ? 0 : 1);
  tabs->setTabEnabled(isUpload ? 1 : 0, false);
  (new QVBoxLayout(this))->addWidget(tabs);
  // The button for an upload does not get the focus. Otherwise, pressing Enter once too often in the boxes before this
  // page would overwrite the register's memory.
  setFocusProxy(isUpload ? static_cast<QWidget*>(tabs) : downloadButton);
}

void StartPage::addTab(const Setup& setup, const Tab& tab, const QString& memoryImagePath) {
  auto* buttonRow = new QHBoxLayout;
  buttonRow->addStretch();
  const auto addButton = [&](QPushButton* button, Message caption, const char* iconName, void (StartPage::*signal)()) {
    button->setText(setup[caption]);
    button->setIcon(icon(iconName));
    button->setMinimumWidth(110);
    buttonRow->addWidget(button);
    connect(button, &QPushButton::clicked, this, signal);
  };
  addButton(tab.startButton, tab.startCaption, tab.startIcon, &StartPage::startRequested);
  addButton(new QPushButton, Message::Help, "help", &StartPage::helpRequested);
  addButton(tab.exitButton, Message::Exit, "close", &StartPage::exitRequested);
  auto* const fileLabel = new companion::ElidedLabel;
  fileLabel->setText(setup[Message::ChosenFile] + QDir::toNativeSeparators(memoryImagePath));
  fileLabel->setAlignment(Qt::AlignCenter);

  auto* page = new QWidget;
  auto* column = new QVBoxLayout(page);
  column->setContentsMargins(16, 16, 16, 16);
  column->addStretch();
  column->addLayout(makePictureRow(tab.sourceIcon, tab.targetIcon));
  column->addSpacing(12);
  column->addWidget(fileLabel);
  column->addStretch();
  column->addLayout(buttonRow);
  tabs->addTab(page, setup[tab.title]);
}

}  // namespace memory_tools
