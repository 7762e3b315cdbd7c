#include "memory_tools/transfer/startpage.h"

#include <QBoxLayout>

#include "companion/elidedlabel.h"
#include "platform/controls.h"

namespace memory_tools {
namespace {

using platform::icon;

QLabel* makePictureLabel(const char* name, int size) {
  auto* label = new QLabel;
  label->setPixmap(icon(name).pixmap(QSize(size, size), label->devicePixelRatio()));
  return label;
}

QLayout* makePictureRow(const char* sourceIcon, const char* targetIcon) {
  auto* row = new QHBoxLayout;
  row->setSpacing(28);
  row->addStretch();
  for (QLabel* const label :
       {makePictureLabel(sourceIcon, 72), makePictureLabel("forward", 36), makePictureLabel(targetIcon, 72)})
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

StartPage::StartPage(const Texts& texts, Direction direction, const QString& fileDescription) {
  addTab(texts,
         {Message::UploadTitle, Message::StartUpload, "upload", "open", "register", uploadButton, uploadExitButton},
         fileDescription);
  addTab(texts,
         {Message::DownloadTitle, Message::StartDownload, "download", "register", "open", downloadButton,
          downloadExitButton},
         fileDescription);

  const bool isUpload = direction == Direction::Upload;
  tabWidget->setCurrentIndex(isUpload ? 0 : 1);
  tabWidget->setTabEnabled(isUpload ? 1 : 0, false);
  (new QVBoxLayout(this))->addWidget(tabWidget);
  // The button for an upload does not get the focus. The user may have pressed Enter once too often in the dialogs
  // before this page, and that must not overwrite the register's memory.
  setFocusProxy(isUpload ? static_cast<QWidget*>(tabWidget) : downloadButton);
}

void StartPage::addTab(const Texts& texts, const Tab& tab, const QString& fileDescription) {
  auto* buttonRow = new QHBoxLayout;
  buttonRow->addStretch();
  const auto addButton = [&](QPushButton* button, Message caption, const char* iconName, void (StartPage::*signal)()) {
    button->setText(texts[caption]);
    button->setIcon(icon(iconName));
    button->setMinimumWidth(110);
    buttonRow->addWidget(button);
    connect(button, &QPushButton::clicked, this, signal);
  };
  addButton(tab.startButton, tab.startCaption, tab.startIcon, &StartPage::startRequested);
  addButton(new QPushButton, Message::Help, "help", &StartPage::helpRequested);
  addButton(tab.exitButton, Message::Exit, "close", &StartPage::exitRequested);
  auto* const fileLabel = new companion::ElidedLabel;
  fileLabel->setText(texts[Message::ChosenFile] + fileDescription);
  fileLabel->setAlignment(Qt::AlignCenter);

  auto* page = new QWidget;
  auto* pageLayout = new QVBoxLayout(page);
  pageLayout->setContentsMargins(16, 16, 16, 16);
  pageLayout->addStretch();
  pageLayout->addLayout(makePictureRow(tab.sourceIcon, tab.targetIcon));
  pageLayout->addSpacing(12);
  pageLayout->addWidget(fileLabel);
  pageLayout->addStretch();
  pageLayout->addLayout(buttonRow);
  tabWidget->addTab(page, texts[tab.title]);
}

}  // namespace memory_tools
