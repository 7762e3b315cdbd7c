#include "memory_tools/converter/mainwindow.h"

#include <QDir>
#include <QFileInfo>
#include <algorithm>

#include "common/quotation.h"
#include "companion/filename.h"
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
constexpr Words confirmation{
    "La versione attuale verra' convertita a ver. %1. Premere OK per iniziare.\r\n"
    "Verra' chiesto il nome file in cui salvare i dati convertiti.",
    "The actual version will be converted to ver. %1. Press OK to start."};
constexpr Words overwrite{"   Il file esiste gia' ; lo SOVRASCRIVO ?    ",
                          "   The file is already present ; OVERWRITE ?    "};
constexpr Words aborted{"     Conversione ABORTITA !      ", "     Procedure ABORTED !      "};
constexpr Words notConverted{
    "     La conversione scelta non e' ancora stata eseguita !     \r\n     Vuoi abbandonarla ?",
    "     The chosen conversion has not been carried out yet !     \r\n     Give it up ?"};
constexpr Words wrongMachine{" ATTENZIONE : il nome macchina NON e' corretto !   ",
                             " WARNING : the MACHINE name is WRONG !   "};
constexpr Words wrongFormat{" ATTENZIONE : il formato del file selezionato NON e' corretto !   ",
                            " WARNING : the selected file format is WRONG !   "};
constexpr Words wrongChecksum{"Il CRC non e' corretto ; file corrotto ; procedura abortita !!",
                              "The CRC is WRONG ; corrupted file ; procedure aborted !!"};
constexpr Words created{"E' stato creato il file ( ver.  %1)", "It is generated the file ( ver. %1)"};
constexpr Words forFamily{"per %1", "for %1"};

constexpr Words notHandled{"                 KRV non gestito !     \r\n     Il programma non verra' eseguito!     ",
                           "This register model is not handled. The program will not run."};
constexpr Words notSaved{
    "            Impossibile accedere al file selezionato !!         \r\n"
    "              Salvataggio CONVERSIONE fallito !        ",
    "The converted file could not be saved there."};
constexpr Words otherFamily{"     Non e' un file per %1!    ", "This is no file for a register of this model."};

bool isMapOrStructure(const QString& path) {
  const QString file = QFileInfo(path).fileName();
  return std::ranges::any_of(QStringList{mapName(brevix), mapName(arvo), "struttura"},
                             [&file](const QString& name) { return file.contains(name, Qt::CaseInsensitive); });
}

// The last machine of a file names the whole.
Machine joined(const Machines& machines) {
  Machine image{machines.back().family, machines.back().release};
  for (const Machine& machine : machines)
    std::ranges::copy(machine.items, std::back_inserter(image.items));
  return image;
}

bool agrees(const QString& question, boxes::Icon icon) {
  return boxes::show(question, icon, boxes::Buttons::OkCancel) == boxes::Reply::Ok;
}

}  // namespace

Main::Main(const QString& machine) : Window(Border::Dialog), NomeMacchina(machine.trimmed().toUpper()) {
  if (!isFamily(NomeMacchina)) {
    boxes::information(notHandled.withEnglish(companion::italianOrEnglish()));
    platform::endProgram();
  }
  buildMenus();
  arrange();
  CAMBIALINGUA(companion::italianOrEnglish());
  reset();
  Frame1->hide();
  Command2->setFocus();

  connect(Command2, &QPushButton::clicked, this, &Main::selectImage);
  connect(Command1, &QPushButton::clicked, Frame2, &QWidget::show);
  connect(&releaseGroup_, &QButtonGroup::idClicked, this, &Main::chooseRelease);
  connect(Command6, &QPushButton::clicked, this, &Main::convert);
  connect(Command3, &QPushButton::clicked, this, &QWidget::close);
  connect(Command4, &QPushButton::clicked, this, [this] { CAMBIALINGUA(Language::English); });
  connect(Command5, &QPushButton::clicked, this, [this] { CAMBIALINGUA(Language::Italian); });
  connect(substitutes, &Window::closed, this, [this] {
    setEnabled(true);
    activateWindow();
    if (substitutes->isConfirmed())
      return Command6->setFocus();
    unselectReleases();
    showPrepared(false);
  });
}

void Main::exitCommand() {
  if (mayDropConversion())
    leave();
}

bool Main::mayDropConversion() const {
  const bool isBegun = Command6->isEnabled() || substitutes->holdsEntries();
  return !isBegun || boxes::givesUp(say(notConverted), boxes::Icon::Question);
}

void Main::reset() {
  image_ = {};
  releases_.clear();
  unselectReleases();
  for (QRadioButton* const option : Option1)
    option->hide();
  for (QWidget* const control : std::initializer_list<QWidget*>{Picture1, Picture2, Frame2, Label2, Text3})
    control->hide();
  Text2->clear();
  Label10->clear();
  Command1->setEnabled(false);
  Command6->setEnabled(false);
  substitutes->clear();
  destination_ = {.purpose = Purpose::SaveUnasked,
                  .title = "Nome file destinazione",
                  .path = platform::programFolder(),
                  .defaultExtension = "Xml"};
}

void Main::selectImage() {
  if (!mayDropConversion())
    return;
  const QString path = boxes::chooseFile({.purpose = Purpose::Open, .title = Command2->text()}).path;
  if (path.isEmpty())
    return;
  if (isMapOrStructure(path)) {
    boxes::information(say(notPermitted));
    return;
  }
  reset();
  Frame1->show();
  Text1->setText(QDir::toNativeSeparators(path));
  repaintNow();
  const platform::BusyScope busy(*this);
  if (readImage(path))
    readMap();
}

bool Main::readImage(const QString& path) {
  const std::optional<QByteArray> file = contentOf(path);
  const Machines machines = machinesIn(file);
  if (machines.empty())
    return false;
  Machine image = joined(machines);
  Text2->setText(image.release);
  captionFamily(image.family);
  if (image.family != NomeMacchina) {
    boxes::exclamation(otherFamily.withEnglish(language_).arg(NomeMacchina));
    Label10->clear();
    Text1->clear();
    Text2->clear();
    return false;
  }
  if (!isIntact(*file))
    return false;
  image_ = std::move(image);
  return true;
}

void Main::readMap() {
  const std::optional<QByteArray> file = contentOf(mapPath(image_.family));
  const Machines machines = machinesIn(file);
  if (!file || !isIntact(*file))
    return;
  releases_ = machines;
  for (std::size_t index = 0; index < std::min(releases_.size(), Option1.size()); ++index) {
    Option1[index]->setText(releases_[index].release);
    Option1[index]->show();
  }
  Command1->setEnabled(!releases_.empty());
  Picture1->setVisible(!releases_.empty());
  Command1->setFocus();
}

// None when the user had to be told why.
Machines Main::machinesIn(const std::optional<QByteArray>& file) {
  const std::optional<Machines> read = file ? LEGGIXMLFILE(*file) : std::nullopt;
  Machines machines = read.value_or(Machines());
  std::erase_if(machines, [](const Machine& machine) { return !isFamily(machine.family); });
  if (machines.empty()) {
    boxes::critical(say(read ? wrongMachine : wrongFormat));
    Frame1->hide();
  }
  return machines;
}

bool Main::isIntact(const QByteArray& file) {
  if (CONTROLLOCRCMEMORIA(file))
    return true;
  boxes::critical(say(wrongChecksum));
  withdrawImage();
  return false;
}

void Main::withdrawImage() {
  Frame1->hide();
  Text1->clear();
  Text2->clear();
}

void Main::chooseRelease(int index) {
  target_ = releases_.at(index);
  if (!isReachable(target_.release) || !confirmRelease() || !chooseDestination()) {
    unselectReleases();
    return;
  }
  showPrepared(true);
  if (offersTopUp(image_, target_.release)) {
    setEnabled(false);
    substitutes->show();
  }
}

bool Main::isReachable(const QString& release) const {
  const double from = platform::leadingNumber(image_.release);
  const double to = platform::leadingNumber(release);
  if (from < to && hasRules(image_.family, release))
    return true;
  boxes::information(say(from < to ? notPermitted : from > to ? olderRelease : sameRelease));
  return false;
}

bool Main::confirmRelease() {
  if (agrees(say(confirmation).arg(target_.release), boxes::Icon::Information))
    return true;
  boxes::exclamation(say(aborted));
  return false;
}

void Main::showPrepared(bool prepared) {
  Command6->setEnabled(prepared);
  Command1->setEnabled(!prepared);
  Frame2->setVisible(!prepared);
  Picture1->setVisible(!prepared);
  Picture2->setVisible(prepared);
  (prepared ? Command6 : Command1)->setFocus();
}

// The box opens beside the maps, without which no release could be reached any more.
bool Main::chooseDestination() {
  const auto willDo = [this](const QString& path) {
    if (isShipped(path) || isMapOrStructure(path)) {  // what could not be opened again
      boxes::information(say(notPermitted));
      return false;
    }
    return !platform::fileExists(path) ||
           boxes::givesUp(say(overwrite), boxes::Icon::Exclamation, {}, boxes::Buttons::OkCancel);
  };
  const QString path = companion::askForName(destination_, willDo);
  if (path.isEmpty())
    return false;
  FileDestinazione = path;
  return true;
}

void Main::unselectReleases() {
  releaseGroup_.setExclusive(false);
  for (QRadioButton* const option : Option1)
    option->setChecked(false);
  releaseGroup_.setExclusive(true);
}

void Main::convert() {
  {
    const platform::BusyScope busy(*this);
    const auto result = CONVERTIFILE(image_, target_, substitutes->choice());
    if (const auto* const unfit = std::get_if<UnfitItem>(&result))
      boxes::critical(say(wrongFormat) + "\r\n " + common::quotation(unfit->name));
    else if (!save(std::get<Machine>(result)))
      return;  // all is still chosen for another try
  }
  Command2->setFocus();
  Command6->setEnabled(false);
  substitutes->clear();
  Picture2->hide();
  withdrawImage();
}

bool Main::save(const Machine& converted) {
  const auto write = [&] {
    try {
      platform::writeFile(FileDestinazione, fileOf({converted}));
      return true;
    } catch (const platform::RunTimeError&) {
      boxes::critical(notSaved.withEnglish(language_));
      return false;
    }
  };
  while (!write()) {
    if (!chooseDestination())
      return false;
  }
  captionResult();
  Label2->show();
  Text3->setText(QDir::toNativeSeparators(FileDestinazione));
  Text3->show();
  return true;
}

void Main::captionFamily(const QString& family) {
  Label10->setText(family.isEmpty() ? QString() : say(forFamily).arg(family));
}

void Main::captionResult() {
  Label2->setText(say(created).arg(target_.release));
}

}  // namespace memory_tools
