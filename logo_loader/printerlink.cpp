#include "logo_loader/printerlink.h"

#include <limits>

#include "common/models.h"
#include "common/registernames.h"
#include "companion/link.h"
#include "platform/program.h"

namespace logo_loader {
namespace {

using common::Command;
using devices::Answer;
using platform::scaledTime;

constexpr QStringView freeLogoMode = u"TEST_ECR";
constexpr QStringView receiptStationOnly = u"2";
constexpr int answerTime = 6000;
constexpr int silentAnswerTime = 500;  // nobody should sit through a second time-out of the same register
constexpr int lanSettlingTime = 1500;
constexpr int refusedByMachineState = 5;
constexpr qsizetype blockLength = 85;

constexpr auto greeting = "#100";
constexpr auto externalLinkOn = "#550!1";
constexpr auto externalLinkOff = "#550!2";
constexpr auto askCountry = "$1302!6";
constexpr auto askLineWidths = "#102\"12";

}  // namespace

PrinterLink::PrinterLink(QString machine) : ModelloCorrente(std::move(machine)) {}

bool PrinterLink::open(const common::ParametriPorta& port) {
  BoxC1.setAnswerTimeout(scaledTime(answerTime));
  if (!companion::openPort(BoxC1, port))
    return false;
  if (common::modelHas(ModelloCorrente, common::ExternalLink))
    switchExternalLinkOn(port.lan());
  PRNC.setTimeout(scaledTime(answerTime));
  TRCC.setTimeout(scaledTime(silent_ ? silentAnswerTime : answerTime));
  const int EsitoDevice = companion::openControls(BoxC1, {&TRCC, &PRNC});
  TRCC.setTimeout(scaledTime(answerTime));
  silent_ = companion::isSilence(EsitoDevice);
  StampanteAperta = EsitoDevice == 0 && !CollegamentoEsternoNegato;
  return EsitoDevice == 0;
}

void PrinterLink::switchExternalLinkOn(bool lan) {
  if (lan)
    BoxC1.waitForMessage(greeting, scaledTime(lanSettlingTime));
  const Answer answer = BoxC1.exchange(externalLinkOn);
  const bool wasOn = answer.fields.integer(2) == 1;
  silent_ = answer.code() == Answer::TimedOut;
  // The command may have arrived although its answer did not.
  CollegamentoEsternoAttivato = (answer.done() && !wasOn) || silent_;
  CollegamentoEsternoNegato = answer.code() == refusedByMachineState;
}

PrinterLink::Identification PrinterLink::identify() {
  const bool abroad = !BoxC1.exchange(askCountry).text.toUpper().contains("ITALIA");
  int pictures = 0;
  PRNC.PictureCount(pictures);  // belongs to the opening dialogue; whoever shows the count reads it afresh
  readPaper();
  Identification identification;
  const QString& reported = identification.reportedName;
  TRCC.ModelName(identification.reportedName);
  ModelloCollegato = common::machineReporting(reported, abroad);
  StampanteAperta = StampanteAperta && isChosenMachine();
  if (reported.isEmpty())
    return {};
  TRCC.Identity(identification.Identity);
  TRCC.ElaRelease(identification.ElaRelease);
  TRCC.FiscalRelease(identification.FiscalRelease);
  if (QString stations; PRNC.QueryStations(stations) == 0)
    StazioniStampa = stations;
  return identification;
}

void PrinterLink::readPaper() {
  const QByteArray lines = BoxC1.exchange(askLineWidths).text;
  const common::RegisterModel* const machine = common::findMachine(ModelloCorrente);
  if (machine != nullptr && machine->printer.wideLogoWidth > 0)
    widePaper_ = !lines.contains(machine->printer.narrowLines) && lines.contains(machine->printer.wideLines);
}

void PrinterLink::close() {
  TRCC.DevClose();
  PRNC.DevClose();
  if (std::exchange(CollegamentoEsternoAttivato, false))
    BoxC1.exchange(externalLinkOff, scaledTime(silent_ ? silentAnswerTime : answerTime));
  BoxC1.close();
}

bool PrinterLink::isChosenMachine() const {
  return ModelloCorrente == freeLogoMode || common::isSameMachine(ModelloCollegato, ModelloCorrente);
}

bool PrinterLink::hasJournal() const {
  const common::RegisterModel* const machine = common::findMachine(ModelloCollegato);
  return StazioniStampa != receiptStationOnly && (machine == nullptr || !machine->printer.receiptOnly);
}

std::optional<int> PrinterLink::widestLogo() const {
  if (ModelloCorrente == freeLogoMode)
    return std::numeric_limits<int>::max();
  const common::RegisterModel* const machine = common::findMachine(ModelloCorrente);
  if (machine == nullptr || machine->printer.logoWidth == 0)
    return {};
  return widePaper_ ? machine->printer.wideLogoWidth : machine->printer.logoWidth;
}

int PrinterLink::beginPicture(QSize size, bool reset) {
  return PRNC.BeginPicture(size.height(), size.width(), reset);
}

int PrinterLink::sendBlocks(const QByteArray& data, const std::function<void(int sent)>& progress) {
  for (qsizetype sent = 0; sent < data.size();) {
    const QByteArray block = data.mid(sent, blockLength);
    sent += block.size();
    if (const int result = PRNC.SendPictureBlock(sent == data.size(), block); result != 0)
      return result;
    progress(static_cast<int>(sent));
  }
  return 0;
}

int PrinterLink::sendQrText(const QString& text) {
  return BoxC1.exchange(Command("1095").add(1).add(text), devices::Repeat::Never).code();
}

}  // namespace logo_loader
