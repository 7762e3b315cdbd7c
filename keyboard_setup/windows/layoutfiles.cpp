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
                         int filterNumber) {
  const QString filter = QStringLiteral("%1 (*.%2);;%3 (*.txt);;%4 (*.*)")
                             .arg(messages[type.label], type.extension, messages[textFiles], messages[allFiles]);
  return boxes::chooseFile({purpose, messages[title], preset, filter, filterNumber, type.extension});
}

QString rememberChoice(const boxes::ChosenFile& chosen, QString& path, int& filterNumber) {
  if (!chosen.path.isEmpty()) {
    path = chosen.path;
    filterNumber = chosen.filterNumber;
  }
  return chosen.path;
}

// Whether the text of a configuration file holds the whole setup: reading the text must give the configuration in
// `setupImage` again.
bool reproducesImage(const QString& fileText, const FlashImage& setupImage) {
  Chain read;
  parseIntoEmptyChain(fileText, read);
  Configuration opened;
  opened.setChain(read);
  return configurationDifference(opened.setupImage(), setupImage) == 0;
}

}  // namespace

QString LayoutWindow::chooseFileToOpen() {
  return rememberChoice(choose(messages_, Purpose::Open, openTitle, configurationFiles, path_, openFilter_), path_,
                        openFilter_);
}

QString LayoutWindow::chooseFileToSave() {
  return rememberChoice(choose(messages_, Purpose::Save, saveTitle, configurationFiles, path_, saveFilter_), path_,
                        saveFilter_);
}

// Suggests the name of the configuration file with another extension, so that the dump does not replace that file.
QString LayoutWindow::chooseWhereToSaveDump() const {
  const QFileInfo setup(path_);
  const QString preset =
      path_.isEmpty() ? QString() : setup.path() + u'/' + setup.completeBaseName() + u'.' + dumpFiles.extension;
  return choose(messages_, Purpose::Save, dumpTitle, dumpFiles, preset, 1).path;
}

bool LayoutWindow::openFile() {
  QString text;
  if (chooseFileToOpen().isEmpty() || !readTextFile(path_, text))
    return false;
  Chain read;
  const std::optional<TextError> error = parseIntoEmptyChain(text, read);
  if (error) {
    messages_.showTextError(readError, *error);
    if (text.isEmpty() || !boxes::askToConfirm(messages_[keepWhatWasRead], boxes::Icon::Question, path_))
      return false;
  }
  configuration_.setChain(read);
  if (error) {
    // Without a path, the next save asks for a file. The damaged file may hold more than was read, so it must not be
    // overwritten unasked.
    path_.clear();
    hasChanges_ = true;
  } else {
    setWindowTitle(path_);
  }
  refreshAfterChainChange();
  return true;
}

bool LayoutWindow::writeFile() {
  const QString text = configurationText(chain());
  if (!writeWithBackup(path_, text))
    return false;
  hasChanges_ = false;
  setWindowTitle(path_);
  if (!reproducesImage(text + "\r\n", configuration_.setupImage())) {
    const Message missing = chain().has(Kind::KeyLock) ? switchOffNotInFile : noKeyLockInFile;
    if (std::exchange(reportedMissing_, missing) != missing)
      messages_.show({}, missing, Messages::Icon::Information);
  }
  return true;
}

void LayoutWindow::save() {
  if (path_.isEmpty())
    saveAs();
  else
    writeFile();
}

void LayoutWindow::saveAs() {
  if (!chooseFileToSave().isEmpty())
    writeFile();
}

void LayoutWindow::saveDumpAs(DumpChoice choice) {
  const std::optional<Readout> dumped = choice == DumpChoice::Readout
                                            ? configuration_.lastReadout()
                                            : Readout{chain().deviceCodes(), configuration_.setupImage()};
  if (!dumped)
    messages_.show({}, nothingRead, Messages::Icon::Exclamation);
  else if (const QString path = chooseWhereToSaveDump(); !path.isEmpty())
    writeTextFile(path, flashDump(0, flash::size, dumped->image, dumped->deviceCodes));
}

bool LayoutWindow::saveOrDiscardChanges() {
  if (!hasChanges_)
    return true;
  const auto ask = [this](Message question, boxes::Buttons buttons) {
    return boxes::show(messages_[question], boxes::Icon::Question, buttons, windowTitle());
  };
  if (const boxes::Reply reply = ask(saveChanges, boxes::Buttons::YesNoCancel); reply != boxes::Reply::Yes)
    return reply == boxes::Reply::No;
  if (path_.isEmpty() && chooseFileToSave().isEmpty())
    return false;
  return writeFile() || messages_.askToConfirm(closeUnsaved, boxes::Icon::Question, boxes::Buttons::OkCancel);
}

}  // namespace keyboard_setup
