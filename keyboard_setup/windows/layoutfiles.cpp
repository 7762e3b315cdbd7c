#include <QFileInfo>

#include "keyboard_setup/model/configfile.h"
#include "keyboard_setup/windows/layoutwindow.h"
#include "keyboard_setup/windows/textfiles.h"
#include "platform/boxes.h"

namespace keyboard_setup {
namespace {

namespace boxes = platform::boxes;
using Purpose = boxes::FileRequest::Purpose;

constexpr auto readError = Message{102};
constexpr auto openTitle = Message{114};
constexpr auto saveTitle = Message{115};
constexpr auto dumpTitle = Message{116};
constexpr auto keepWhatWasRead = Message{201};
constexpr auto saveChanges = Message{202};
constexpr auto closeUnsaved = Message{203};
constexpr auto nothingRead = Message{246};
constexpr auto noKeyLockInFile = Message{247};
constexpr auto switchOffNotInFile = Message{248};
constexpr auto allFiles = Message{570};
constexpr auto textFiles = Message{571};

struct FileType {
  Message label;
  const char* extension;
};
constexpr FileType configurationFiles{Message{572}, "dat"};
constexpr FileType dumpFiles{Message{573}, "mem"};

boxes::ChosenFile choose(const Messages& messages, Purpose purpose, Message title, FileType type, const QString& preset,
                         int filterIndex) {
  const QString filter = QStringLiteral("%1 (*.%2);;%3 (*.txt);;%4 (*.*)")
                             .arg(messages[type.label], type.extension, messages[textFiles], messages[allFiles]);
  return boxes::chooseFile({purpose, messages[title], preset, filter, filterIndex, type.extension});
}

QString remembered(const boxes::ChosenFile& chosen, QString& path, int& filterIndex) {
  if (!chosen.path.isEmpty()) {
    path = chosen.path;
    filterIndex = chosen.filterIndex;
  }
  return chosen.path;
}

// Whether the keyboard would be the same after the file has been opened again.
bool isWholeIn(const QString& file, const Image& setupImage) {
  Chain read;
  ParseConfigText(file, read);
  Configuration opened;
  opened.setChain(read);
  return CompareImages(opened.setupImage(), setupImage) == 0;
}

}  // namespace

QString frmConfig::GetConfigFileName() {
  return remembered(choose(messages_, Purpose::Open, openTitle, configurationFiles, Cfg.FileName, Cfg.InFilterIndex),
                    Cfg.FileName, Cfg.InFilterIndex);
}

QString frmConfig::GetSaveConfigFileAs() {
  return remembered(choose(messages_, Purpose::Save, saveTitle, configurationFiles, Cfg.FileName, Cfg.OutFilterIndex),
                    Cfg.FileName, Cfg.OutFilterIndex);
}

// The setup's own name would offer to put the dump in its place.
QString frmConfig::GetSaveFlashDumpAs() const {
  const QFileInfo setup(Cfg.FileName);
  const QString preset =
      Cfg.FileName.isEmpty() ? QString() : setup.path() + u'/' + setup.completeBaseName() + u'.' + dumpFiles.extension;
  return choose(messages_, Purpose::Save, dumpTitle, dumpFiles, preset, 1).path;
}

bool frmConfig::open() {
  QString ConfigText;
  if (GetConfigFileName().isEmpty() || !ReadTextFile(Cfg.FileName, ConfigText))
    return false;
  Chain read;
  const std::optional<TextError> error = ParseConfigText(ConfigText, read);
  if (error) {
    messages_.showTextError(readError, *error);
    if (ConfigText.isEmpty() || !boxes::givesUp(messages_[keepWhatWasRead], boxes::Icon::Question, Cfg.FileName))
      return false;
  }
  configuration_.setChain(read);
  if (error) {
    Cfg.FileName.clear();  // the file may hold more than was read of it, and is nothing to save over unasked
    Cfg.Changed = true;
  } else {
    setWindowTitle(Cfg.FileName);
  }
  showChain();
  return true;
}

bool frmConfig::write() {
  const QString ConfigText = BuildConfigText(chain());
  if (!ReplaceTextFile(Cfg.FileName, ConfigText))
    return false;
  Cfg.Changed = false;
  setWindowTitle(Cfg.FileName);
  if (!isWholeIn(ConfigText + "\r\n", configuration_.setupImage())) {
    const Message missing = chain().has(Kind::KEYLOCK) ? switchOffNotInFile : noKeyLockInFile;
    if (std::exchange(toldMissing_, missing) != missing)
      messages_.ShowMessage({}, missing, Messages::Icon::Information);
  }
  return true;
}

void frmConfig::save() {
  if (Cfg.FileName.isEmpty())
    saveAs();
  else
    write();
}

void frmConfig::saveAs() {
  if (!GetSaveConfigFileAs().isEmpty())
    write();
}

void frmConfig::dump(DumpChoice choice) {
  const std::optional<Upload> dumped = choice == DumpChoice::UploadImage
                                           ? configuration_.upload()
                                           : Upload{chain().DeviceMap(), configuration_.setupImage()};
  if (!dumped)
    messages_.ShowMessage({}, nothingRead, Messages::Icon::Exclamation);
  else if (const QString path = GetSaveFlashDumpAs(); !path.isEmpty())
    WriteTextFile(path, FlashDumpText(0, flash::size, dumped->image, dumped->DeviceMap));
}

bool frmConfig::mayReplace() {
  if (!Cfg.Changed)
    return true;
  const auto ask = [this](Message question, boxes::Buttons buttons) {
    return boxes::show(messages_[question], boxes::Icon::Question, buttons, windowTitle());
  };
  if (const boxes::Reply reply = ask(saveChanges, boxes::Buttons::YesNoCancel); reply != boxes::Reply::Yes)
    return reply == boxes::Reply::No;
  if (Cfg.FileName.isEmpty() && GetSaveConfigFileAs().isEmpty())
    return false;
  return write() || messages_.givesUp(closeUnsaved, boxes::Icon::Question, boxes::Buttons::OkCancel);
}

}  // namespace keyboard_setup
