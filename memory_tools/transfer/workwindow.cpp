#include "memory_tools/transfer/workwindow.h"

#include <QBoxLayout>
#include <QDir>

#include "platform/controls.h"

namespace memory_tools {
namespace {

using platform::icon;

QLabel* picture(const char* name, int size) {
  auto* label = new QLabel;
  label->setPixmap(icon(name).pixmap(QSize(size, size), label->devicePixelRatio()));
  return label;
}

QLayout* route(const char* from, const char* to) {
  auto* row = new QHBoxLayout;
  row->setSpacing(28);
  row->addStretch();
  for (QLabel* const part : {picture(from, 72), picture("forward", 36), picture(to, 72)})
    row->addWidget(part);
  row->addStretch();
  return row;
}

}  // namespace

struct FrmUpDwn::Tab {
  Message title, action;
  const char *actionIcon, *from, *to;
  QLabel* file;
  QPushButton *start, *help, *exit;
};

FrmUpDwn::FrmUpDwn(const Setup& setup, Direction direction, const QString& FileImmagine) {
  addTab(setup, {Message::UploadTitle, Message::StartUpload, "upload", "open", "register", Label2, cmdUpLoad,
                 cmdHelpUpLoad, cmdEsciUpLoad});
  addTab(setup, {Message::DownloadTitle, Message::StartDownload, "download", "register", "open", Label3, cmdDownLoad,
                 cmdHelpDow, cmdExitDow});
  for (QLabel* const file : {Label2, Label3})
    file->setText(setup[Message::ChosenFile] + QDir::toNativeSeparators(FileImmagine));

  const bool upload = direction == Direction::Upload;
  SSTab1->setCurrentIndex(upload ? 0 : 1);
  SSTab1->setTabEnabled(upload ? 1 : 0, false);
  (new QVBoxLayout(this))->addWidget(SSTab1);
  // Whoever confirms the file with one Enter too many must not overwrite the memory of a register.
  setFocusProxy(upload ? static_cast<QWidget*>(SSTab1) : cmdDownLoad);
}

void FrmUpDwn::addTab(const Setup& setup, const Tab& tab) {
  auto* commands = new QHBoxLayout;
  commands->addStretch();
  const auto offer = [&](QPushButton* button, Message caption, const char* iconName, void (FrmUpDwn::*asked)()) {
    button->setText(setup[caption]);
    button->setIcon(icon(iconName));
    button->setMinimumWidth(110);
    commands->addWidget(button);
    connect(button, &QPushButton::clicked, this, asked);
  };
  offer(tab.start, tab.action, tab.actionIcon, &FrmUpDwn::startAsked);
  offer(tab.help, Message::Help, "help", &FrmUpDwn::helpAsked);
  offer(tab.exit, Message::Exit, "close", &FrmUpDwn::exitAsked);
  tab.file->setAlignment(Qt::AlignCenter);

  auto* page = new QWidget;
  auto* column = new QVBoxLayout(page);
  column->setContentsMargins(16, 16, 16, 16);
  column->addStretch();
  column->addLayout(route(tab.from, tab.to));
  column->addSpacing(12);
  column->addWidget(tab.file);
  column->addStretch();
  column->addLayout(commands);
  SSTab1->addTab(page, setup[tab.title]);
}

}  // namespace memory_tools
