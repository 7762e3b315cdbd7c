#include <QFileInfo>

#include "keyboard_setup/model/configfile.h"
#include "keyboard_setup/windows/layoutwindow.h"
#include "keyboard_setup/windows/textfiles.h"
#include "platform/boxes.h"
#include "platform/files.h"

namespace keyboard_setup {
namespace {

namespace boxes = platform::boxes;
using Purpose = boxes::FileRequest::Purpose;

constexpr auto readError = Message{102};
constexpr auto openTitle = Message{114};
constexpr auto saveTitle = Message{115};
constexpr auto dumpTitle = Message{116};
constexpr auto partialSetupQuestion = Message{201};
constexpr auto saveQuestion = Message{202};
constexpr auto discardQuestion = Message{203};
constexpr auto nothingReadYet = Message{246};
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

boxes::ChosenFile chooseFile(const Messages& messages, Purpose purpose, Message title, FileType type,
                             const QString& initialPath, int filterNumber) {
  const QString filter = QStringLiteral("%1 (*.%2);;%3 (*.txt);;%4 (*.*)")
                             .arg(messages[type.label], type.extension, messages[textFiles], messages[allFiles]);
  return boxes::chooseFile({purpose, messages[title], initialPath, filter, filterNumber, {type.extension}});
}

QString rememberChoice(const boxes::ChosenFile& choice, QString& path, int& filterNumber) {
  if (!choice.path.isEmpty()) {
    path = choice.path;
    filterNumber = choice.filterNumber;
  }
  return choice.path;
}

// Whether the text of a configuration file holds the whole setup: reading the text must give the configuration in
// `setupImage` again.
bool reproducesImage(const QString& fileText, const FlashImage& setupImage) {
  Chain chain;
  parseConfiguration(fileText, chain);
  Configuration configuration;
  configuration.setChain(chain);
  return firstDifference(configuration.setupImage(), setupImage) == 0;
}

}  // namespace

QString LayoutWindow::chooseFileToOpen() {
  return rememberChoice(chooseFile(messages_, Purpose::Open, openTitle, configurationFiles, path_, openFilterNumber_),
                        path_, openFilterNumber_);
}

QString LayoutWindow::chooseFileToSave() {
  return rememberChoice(chooseFile(messages_, Purpose::Save, saveTitle, configurationFiles, path_, saveFilterNumber_),
                        path_, saveFilterNumber_);
}

// Suggests the name of the configuration file with another extension, so that the dump does not replace that file.
QString LayoutWindow::chooseDumpFile() const {
  const QFileInfo setupFile(path_);
  const QString initialPath =
      path_.isEmpty() ? QString() : setupFile.path() + u'/' + setupFile.completeBaseName() + u'.' + dumpFiles.extension;
  return chooseFile(messages_, Purpose::Save, dumpTitle, dumpFiles, initialPath, 1).path;
}

bool LayoutWindow::openFile() {
  QString text;
  if (chooseFileToOpen().isEmpty() || !readTextFile(path_, text))
    return false;
  Chain fileChain;
  const std::optional<TextError> error = parseConfiguration(text, fileChain);
  if (error) {
    messages_.showTextError(readError, *error);
    if (text.isEmpty() || !boxes::askToConfirm(messages_[partialSetupQuestion], boxes::Icon::Question, path_))
      return false;
  }
  configuration_.setChain(fileChain);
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

// Another setup that had the file has none from now on, and counts as unsaved. Otherwise that setup would be lost when
// its window closes, or replace the file's new content when it is saved.
void LayoutWindow::detachOtherSetups(const QString& replacedFile) const {
  const QString text = configurationText(chain());
  for (LayoutWindow* layout : parentWidget()->findChildren<LayoutWindow*>()) {
    if (QFileInfo(platform::pathOnDisk(layout->path_)) == QFileInfo(platform::pathOnDisk(replacedFile)) &&
        configurationText(layout->chain()) != text) {
      layout->path_.clear();
      layout->hasChanges_ = !layout->chain().isEmpty();
      layout->setWindowTitle("PosConfiguration" + QString::number(layout->number_));
    }
  }
}

bool LayoutWindow::writeFile() {
  const QString text = configurationText(chain());
  QString backup;
  if (!writeWithBackup(path_, text, backup))
    return false;
  if (!backup.isEmpty())
    detachOtherSetups(backup);
  hasChanges_ = isReplacedInKeyboard_ = false;
  setWindowTitle(path_);
  detachOtherSetups(path_);
  if (!reproducesImage(text + "\r\n", configuration_.setupImage())) {
    const Message notice = chain().has(Kind::KeyLock) ? switchOffNotInFile : noKeyLockInFile;
    if (std::exchange(lastNotice_, notice) != notice)
      messages_.show({}, notice, Messages::Icon::Information);
  }
  return true;
}

void LayoutWindow::save() {
  if (path_.isEmpty())
    saveAs();
  else
    writeFile();
}

// If the file cannot be written, the setup keeps its former one. A setup that had none keeps the chosen file, so that
// the next save need not ask again.
void LayoutWindow::saveAs() {
  const QString formerPath = path_;
  if (!chooseFileToSave().isEmpty() && !writeFile() && !formerPath.isEmpty())
    path_ = formerPath;
}

void LayoutWindow::saveDumpAs(DumpSource source) {
  const std::optional<Readout> contents = source == DumpSource::Readout
                                              ? configuration_.lastReadout()
                                              : Readout{chain().deviceCodes(), configuration_.setupImage()};
  if (!contents)
    messages_.show({}, nothingReadYet, Messages::Icon::Warning);
  else if (const QString path = chooseDumpFile(); !path.isEmpty())
    writeTextFile(path, flashDump(0, flash::size, contents->image, contents->deviceCodes));
}

bool LayoutWindow::saveOrDiscardChanges() {
  if (!hasChanges())
    return true;
  const auto ask = [this](Message question, boxes::Buttons buttons) {
    return boxes::show(messages_[question], boxes::Icon::Question, buttons, windowTitle());
  };
  if (const boxes::Reply reply = ask(saveQuestion, boxes::Buttons::YesNoCancel); reply != boxes::Reply::Yes)
    return reply == boxes::Reply::No;
  if (path_.isEmpty() && chooseFileToSave().isEmpty())
    return false;
  return writeFile() || messages_.askToConfirm(discardQuestion, boxes::Icon::Question, boxes::Buttons::OkCancel);
}

}  // namespace keyboard_setup
