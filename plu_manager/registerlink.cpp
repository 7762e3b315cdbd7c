#include "plu_manager/registerlink.h"

#include "common/registernames.h"
#include "companion/link.h"
#include "platform/program.h"

namespace plu_manager {
namespace {

// What a register needs, in milliseconds.
constexpr int timeToAnswer = 3000;  // who it is
constexpr int timeToFormat = 8000;

RegisterLink::Found silent(int code) {
  return code == devices::Answer::Busy ? RegisterLink::Found::Busy : RegisterLink::Found::None;
}

}  // namespace

RegisterLink::RegisterLink(const QString& machine) : NomeMacchina(machine.trimmed().toUpper()) {
  parameters.setTimeout(timeToAnswer);
}

RegisterLink::Found RegisterLink::APERTURABOX(const PortSettings& port) {
  CHIUSURABOX();
  port_ = port;
  if (!companion::openPort(channel, port))
    return Found::None;
  const int code = parameters.open(channel);
  return code != 0 ? silent(code) : identify();
}

void RegisterLink::CHIUSURABOX() {
  companion::closeLink(channel, {&parameters});
}

RegisterLink::Found RegisterLink::acceptRegister() {
  if (channel.isSilent())  // a network cable that was pulled leaves the line dead for minutes after it is back
    return APERTURABOX(port_);
  const int code = parameters.open(channel);  // it may have been started again, and know nothing of the link
  const Found found = companion::isSilence(code) ? silent(code) : identify();
  return channel.isOpen() ? found : APERTURABOX(port_);
}

RegisterLink::Found RegisterLink::identify() {
  QString reported;
  if (const int code = parameters.modelName(reported); companion::isSilence(code))
    return silent(code);
  return common::machineReporting(reported) == NomeMacchina ? Found::Chosen : Found::Other;
}

bool RegisterLink::APERTURAMODULODBA() {
  EsitoDba = DBAControl1.open(channel);
  if (EsitoDba == 0)
    EsitoDba = DBAControl1.ReadInfo();
  if (EsitoDba != 0)
    CHIUSURAMODULODBA();
  return EsitoDba == 0;
}

bool RegisterLink::format() {
  EsitoDba = DBAControl1.Format(StrutturaDaInviare);
  if (EsitoDba != devices::Answer::LinkLost)
    platform::waitWithEvents(timeToFormat);
  const bool done = EsitoDba == 1 || (EsitoDba == 0 && keepsItsFormat());
  return done || (EsitoDba == devices::Answer::TimedOut && isFormatted());
}

// Formatting is never repeated for an answer that got lost, but a database that was formatted looks it.
bool RegisterLink::isFormatted() {
  return DBAControl1.ReadInfo() == 0 && DBAControl1.Structure() == StrutturaDaInviare &&
         DBAControl1.rewind() == DBAControl::NoSuchPlu && DBAControl1.readNext() == DBAControl::NoSuchPlu;
}

}  // namespace plu_manager
