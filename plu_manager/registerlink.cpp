#include "plu_manager/registerlink.h"

#include "common/registernames.h"
#include "companion/link.h"
#include "platform/program.h"

namespace plu_manager {
namespace {

// Milliseconds that the program waits.
constexpr int timeToAnswer = 3000;  // for the name of the model
constexpr int timeToFormat = 8000;  // after the command that formats the database

RegisterLink::Found busyOrNone(devices::ResultCode code) {
  return code == devices::Answer::Busy ? RegisterLink::Found::Busy : RegisterLink::Found::None;
}

}  // namespace

RegisterLink::RegisterLink(const QString& machine) : modelName(machine.trimmed().toUpper()) {
  parameters.setTimeout(timeToAnswer);
}

RegisterLink::Found RegisterLink::open(const PortSettings& port) {
  close();
  port_ = port;
  if (!companion::openPort(channel, port))
    return Found::None;
  const int code = parameters.open(channel);
  return code != 0 ? busyOrNone(code) : checkModel();
}

void RegisterLink::close() {
  companion::closeLink(channel, {&parameters});
}

RegisterLink::Found RegisterLink::reconnect() {
  // After a network cable was pulled out, the old line can stay dead for minutes, even when the cable is back. So a new
  // line is opened.
  if (channel.isLastCommandUnanswered())
    return open(port_);
  const int code = parameters.open(channel);  // the register may have been restarted and have forgotten the link
  const Found found = companion::isSilence(code) ? busyOrNone(code) : checkModel();
  return channel.isOpen() ? found : open(port_);
}

RegisterLink::Found RegisterLink::checkModel() {
  QString reported;
  if (const int code = parameters.readModelName(reported); companion::isSilence(code))
    return busyOrNone(code);
  return common::modelNameFor(reported) == modelName ? Found::Chosen : Found::Other;
}

bool RegisterLink::openDatabase() {
  databaseResult = database.open(channel);
  if (databaseResult == 0)
    databaseResult = database.readStructure();
  if (databaseResult != 0)
    closeDatabase();
  return databaseResult == 0;
}

bool RegisterLink::formatWithNewStructure() {
  databaseResult = database.eraseAndFormat(newStructure);
  if (databaseResult != devices::Answer::LinkLost)
    platform::waitWithEventsExceptInput(timeToFormat);
  const bool done = databaseResult == 1 || (databaseResult == 0 && hasFixedFormat());
  return done || (databaseResult == devices::Answer::TimedOut && isEmptyWithNewStructure());
}

// If the answer to the format command got lost, the command is not repeated. Instead, the database is checked: if it
// has the new fields and no PLUs, it counts as formatted.
bool RegisterLink::isEmptyWithNewStructure() {
  return database.readStructure() == 0 && database.structure() == newStructure &&
         database.rewindExpectingNoSuchPlu() == PluControl::NoSuchPlu && database.readNext() == PluControl::NoSuchPlu;
}

}  // namespace plu_manager
