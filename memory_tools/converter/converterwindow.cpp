#include "memory_tools/converter/converterwindow.h"

#include <QDir>
#include <QFileInfo>
#include <algorithm>

#include "common/elide.h"
#include "companion/askforfilepath.h"
#include "memory_tools/converter/conversion.h"
#include "platform/boxes.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/program.h"

namespace memory_tools {
namespace {

namespace boxes = platform::boxes;
using common::Language;
using Purpose = boxes::FileRequest::Purpose;

constexpr Words notPermitted{" ATTENZIONE : Non e' permesso convertire questo file !!  ",
                             " WARNING : Not possible to convert this file !!  "};
constexpr Words sameRelease{"La versione selezionata e' la STESSA ! Inutile proseguire.  ",
                            "The selected version is the SAME ! Procedure aborted.  "};
constexpr Words olderRelease{"La versione selezionata e' piu' VECCHIA ! Impossibile proseguire.  ",
                             "The selected version is OLD ! Procedure aborted.  "};
constexpr Words releaseQuestion{
    "La versione attuale verra' convertita a ver. %1. Premere OK per iniziare.\r\n"
    "Verra' chiesto il nome file in cui salvare i dati convertiti.",
    "The actual version will be converted to ver. %1. Press OK to start."};
constexpr Words overwriteQuestion{"   Il file esiste gia' ; lo SOVRASCRIVO ?    ",
                                  "   The file is already present ; OVERWRITE ?    "};
constexpr Words conversionAborted{"     Conversione ABORTITA !      ", "     Procedure ABORTED !      "};
constexpr Words discardQuestion{
    "     La conversione scelta non e' ancora stata eseguita !     \r\n     Vuoi abbandonarla ?",
    "     The chosen conversion has not been carried out yet !     \r\n     Give it up ?"};
constexpr Words wrongMachineName{" ATTENZIONE : il nome macchina NON e' corretto !   ",
                                 " WARNING : the MACHINE name is WRONG !   "};
constexpr Words wrongFormat{" ATTENZIONE : il formato del file selezionato NON e' corretto !   ",
                            " WARNING : the selected file format is WRONG !   "};
constexpr Words wrongChecksum{"Il CRC non e' corretto ; file corrotto ; procedura abortita !!",
                              "The CRC is WRONG ; corrupted file ; procedure aborted !!"};
constexpr Words resultCaption{"E' stato creato il file ( ver.  %1)", "It is generated the file ( ver. %1)"};
constexpr Words familyCaption{"per %1", "for %1"};

constexpr Words unsupportedModel{
    "                 KRV non gestito !     \r\n     Il programma non verra' eseguito!     ",
    "This register model is not handled. The program will not run."};
constexpr Words saveFailed{
    "            Impossibile accedere al file selezionato !!         \r\n"
    "              Salvataggio CONVERSIONE fallito !        ",
    "The converted file could not be saved there."};
constexpr Words wrongFamily{"     Non e' un file per %1!    ", "This is no file for a register of this model."};

// Whether the file has a name that no image may have: one that contains "struttura" or the name of a memory map.
bool hasReservedName(const QString& path) {
  const QString fileName = QFileInfo(path).fileName();
  return std::ranges::any_of(QStringList{mapFileName(brevix), mapFileName(arvo), "struttura"},
                             [&fileName](const QString& name) { return fileName.contains(name, Qt::CaseInsensitive); });
}

RegisterMemory mergeIntoImage(const MemoryFile& machines) {
  RegisterMemory memory{machines.back().family, machines.back().release};
  for (const RegisterMemory& addedMemory : machines)
    std::ranges::copy(addedMemory.items, std::back_inserter(memory.items));
  return memory;
}

bool askOkCancel(const QString& question, boxes::Icon icon) {
  return boxes::show(question, icon, boxes::Buttons::OkCancel) == boxes::Reply::Ok;
}

}  // namespace

ConverterWindow::ConverterWindow(const QString& modelName)
    : Window(Border::Dialog), chosenFamily_(modelName.trimmed().toUpper()) {
  if (!isKnownFamily(chosenFamily_)) {
    boxes::information(unsupportedModel.withTranslation(companion::readLanguage()));
    platform::endProgramAtOnce();
  }
  buildMenus();
  arrangeControls();
  translateTo(companion::readLanguage());
  reset();
  imageGroup->hide();
  chooseImageButton->setFocus();

  connect(chooseImageButton, &QPushButton::clicked, this, &ConverterWindow::openImage);
  connect(chooseReleaseButton, &QPushButton::clicked, releaseGroup, &QWidget::show);
  connect(&releaseButtonGroup_, &QButtonGroup::idClicked, this, &ConverterWindow::prepareConversion);
  connect(convertButton, &QPushButton::clicked, this, &ConverterWindow::convertImage);
  connect(exitButton, &QPushButton::clicked, this, &Window::requestClose);
  connect(englishButton, &QPushButton::clicked, this, [this] { translateTo(Language::English); });
  connect(italianButton, &QPushButton::clicked, this, [this] { translateTo(Language::Italian); });
  connect(topUpWindow, &Window::closed, this, [this] {
    setEnabled(true);
    activateWindow();
    if (topUpWindow->isConfirmed())
      return convertButton->setFocus();
    unselectReleases();
    setConversionPrepared(false);
  });
}

void ConverterWindow::handleCloseRequest() {
  if (confirmDiscardingConversion())
    closeWithoutAsking();
}

bool ConverterWindow::confirmDiscardingConversion() const {
  const bool isInProgress = convertButton->isEnabled() || topUpWindow->hasUnsavedEntries();
  return !isInProgress || boxes::askToConfirm(translated(discardQuestion), boxes::Icon::Question);
}

void ConverterWindow::reset() {
  memory_ = {};
  availableReleases_.clear();
  unselectReleases();
  for (QRadioButton* const button : releaseButtons)
    button->hide();
  for (QWidget* const control :
       std::initializer_list<QWidget*>{releaseArrow, convertArrow, releaseGroup, resultLabel, resultPathEdit})
    control->hide();
  imageReleaseEdit->clear();
  imageFamilyLabel->clear();
  chooseReleaseButton->setEnabled(false);
  convertButton->setEnabled(false);
  topUpWindow->clear();
  fileRequest_ = {.purpose = Purpose::SaveUnconfirmed,
                  .title = "Nome file destinazione",
                  .path = platform::programFolder(),
                  .defaultExtensions = {"Xml"}};
}

void ConverterWindow::openImage() {
  if (!confirmDiscardingConversion())
    return;
  const QString path =
      boxes::chooseFile(
          {.purpose = Purpose::Open, .title = chooseImageButton->text(), .defaultExtensions = {"Xml", "CRM"}})
          .path;
  if (path.isEmpty())
    return;
  if (hasReservedName(path)) {
    boxes::information(translated(notPermitted));
    return;
  }
  reset();
  imageGroup->show();
  imagePathEdit->setText(QDir::toNativeSeparators(path));
  repaintNow();
  const platform::BusyScope busy(*this);
  if (loadImage(path))
    loadMemoryMap();
}

bool ConverterWindow::loadImage(const QString& path) {
  const std::optional<QByteArray> bytes = readSmallFile(path);
  const MemoryFile imageFile = parseKnownFamilies(bytes);
  if (imageFile.empty())
    return false;
  RegisterMemory memory = mergeIntoImage(imageFile);
  imageReleaseEdit->setText(memory.release);
  showFamilyName(memory.family);
  if (memory.family != chosenFamily_) {
    boxes::warning(wrongFamily.withTranslation(language_).arg(chosenFamily_));
    imageFamilyLabel->clear();
    imagePathEdit->clear();
    imageReleaseEdit->clear();
    return false;
  }
  if (!checkChecksum(*bytes))
    return false;
  memory_ = std::move(memory);
  return true;
}

void ConverterWindow::loadMemoryMap() {
  const std::optional<QByteArray> bytes = readSmallFile(mapPath(memory_.family));
  const MemoryFile memoryMap = parseKnownFamilies(bytes);
  if (!bytes || !checkChecksum(*bytes))
    return;
  availableReleases_ = memoryMap;
  for (std::size_t index = 0; index < std::min(availableReleases_.size(), releaseButtons.size()); ++index) {
    releaseButtons[index]->setText(availableReleases_[index].release);
    releaseButtons[index]->show();
  }
  chooseReleaseButton->setEnabled(!availableReleases_.empty());
  releaseArrow->setVisible(!availableReleases_.empty());
  chooseReleaseButton->setFocus();
}

// Returns the entries of a memory image or a memory map that belong to a known family. If there are none, or if the
// file is unreadable, shows a message and returns an empty list.
MemoryFile ConverterWindow::parseKnownFamilies(const std::optional<QByteArray>& file) {
  const std::optional<MemoryFile> parsedMachines = file ? parseMemoryFile(*file) : std::nullopt;
  MemoryFile machines = parsedMachines.value_or(MemoryFile());
  std::erase_if(machines, [](const RegisterMemory& memory) { return !isKnownFamily(memory.family); });
  if (machines.empty()) {
    boxes::critical(translated(parsedMachines ? wrongMachineName : wrongFormat));
    imageGroup->hide();
  }
  return machines;
}

bool ConverterWindow::checkChecksum(const QByteArray& file) {
  if (isIntact(file))
    return true;
  boxes::critical(translated(wrongChecksum));
  clearImageGroup();
  return false;
}

void ConverterWindow::clearImageGroup() {
  imageGroup->hide();
  imagePathEdit->clear();
  imageReleaseEdit->clear();
}

void ConverterWindow::prepareConversion(int releaseIndex) {
  target_ = availableReleases_.at(releaseIndex);
  if (!checkRelease(target_.release) || !confirmTargetRelease() || !chooseDestination()) {
    unselectReleases();
    return;
  }
  setConversionPrepared(true);
  // Some releases add a top-up service, which reserves some departments. In the next window, the user then decides
  // whether he wants the service, and chooses new departments for the PLUs in the reserved departments.
  if (addsTopUpService(memory_, target_.release)) {
    setEnabled(false);
    topUpWindow->show();
  }
}

bool ConverterWindow::checkRelease(const QString& targetRelease) const {
  const double currentVersion = platform::leadingNumber(memory_.release);
  const double targetVersion = platform::leadingNumber(targetRelease);
  if (currentVersion < targetVersion && hasConversionRules(memory_.family, targetRelease))
    return true;
  boxes::information(translated(currentVersion < targetVersion   ? notPermitted
                                : currentVersion > targetVersion ? olderRelease
                                                                 : sameRelease));
  return false;
}

bool ConverterWindow::confirmTargetRelease() {
  if (askOkCancel(translated(releaseQuestion).arg(target_.release), boxes::Icon::Information))
    return true;
  boxes::warning(translated(conversionAborted));
  return false;
}

void ConverterWindow::setConversionPrepared(bool prepared) {
  convertButton->setEnabled(prepared);
  chooseReleaseButton->setEnabled(!prepared);
  releaseGroup->setVisible(!prepared);
  releaseArrow->setVisible(!prepared);
  convertArrow->setVisible(prepared);
  (prepared ? convertButton : chooseReleaseButton)->setFocus();
}

// Asks for the file to which the converted image will be saved. Returns false if the user cancels.
bool ConverterWindow::chooseDestination() {
  const auto accept = [this](const QString& path) {
    // The converted image must not replace a memory map or the template for new images, which lie in the folder where
    // the file dialog first opens. Nor may it get a name that openImage() refuses, such as "new brevixmem.xml".
    if (hasShippedName(path) || hasReservedName(path)) {
      boxes::information(translated(notPermitted));
      return false;
    }
    return !platform::fileExists(path) ||
           boxes::askToConfirm(translated(overwriteQuestion), boxes::Icon::Warning, {}, boxes::Buttons::OkCancel);
  };
  const QString path = companion::askForFilePath(fileRequest_, accept);
  if (path.isEmpty())
    return false;
  destinationPath_ = path;
  return true;
}

void ConverterWindow::unselectReleases() {
  releaseButtonGroup_.setExclusive(false);
  for (QRadioButton* const button : releaseButtons)
    button->setChecked(false);
  releaseButtonGroup_.setExclusive(true);
}

void ConverterWindow::convertImage() {
  {
    const platform::BusyScope busy(*this);
    const auto result = convertImageToRelease(memory_, target_, topUpWindow->enteredTopUp());
    if (const auto* const invalidItem = std::get_if<InvalidItem>(&result))
      boxes::critical(translated(wrongFormat) + "\r\n " + common::elide(invalidItem->name));
    else if (!save(std::get<RegisterMemory>(result)))
      return;  // everything stays chosen, so that the user can try again
  }
  chooseImageButton->setFocus();
  convertButton->setEnabled(false);
  topUpWindow->clear();
  convertArrow->hide();
  clearImageGroup();
}

bool ConverterWindow::save(const RegisterMemory& memory) {
  const auto write = [&] {
    try {
      platform::writeFile(destinationPath_, toFileContent({memory}));
      return true;
    } catch (const platform::RunTimeError&) {
      boxes::critical(saveFailed.withTranslation(language_));
      return false;
    }
  };
  while (!write()) {
    if (!chooseDestination())
      return false;
  }
  updateResultLabel();
  resultLabel->show();
  resultPathEdit->setText(QDir::toNativeSeparators(destinationPath_));
  resultPathEdit->show();
  return true;
}

void ConverterWindow::showFamilyName(const QString& family) {
  imageFamilyLabel->setText(family.isEmpty() ? QString() : translated(familyCaption).arg(family));
}

void ConverterWindow::updateResultLabel() {
  resultLabel->setText(translated(resultCaption).arg(target_.release));
}

}  // namespace memory_tools
