#include "plu_manager/registerlink.h"

#include "common/registernames.h"
#include "companion/link.h"
#include "platform/program.h"

namespace plu_manager {
namespace {

// Milliseconds that the program waits.
constexpr int answerTimeout = 3000;   // for the name of the model
constexpr int formattingTime = 8000;  // after the command that formats the database

RegisterLink::Status failureStatus(devices::ResultCode code) {
  return code == devices::Answer::Busy ? RegisterLink::Status::Busy : RegisterLink::Status::NoAnswer;
}

}  // namespace

RegisterLink::RegisterLink(const QString& model) : modelName(model.trimmed().toUpper()) {
  parameters.setTimeout(answerTimeout);
}

RegisterLink::Status RegisterLink::open(const PortSettings& port) {
  close();
  port_ = port;
  if (!companion::openPort(channel, port))
    return Status::NoAnswer;
  const int code = parameters.open(channel);
  return code != 0 ? failureStatus(code) : checkModel();
}

void RegisterLink::close() {
  companion::closeLink(channel, {&parameters});
}

RegisterLink::Status RegisterLink::reconnect() {
  // After a network cable was pulled out, the old line can stay dead for minutes, even when the cable is back. So a new
  // line is opened.
  if (channel.isLastCommandUnanswered())
    return open(port_);
  const int code = parameters.open(channel);  // the register may have been restarted and have forgotten the link
  const Status status = companion::isNoAnswer(code) ? failureStatus(code) : checkModel();
  return channel.isOpen() ? status : open(port_);
}

RegisterLink::Status RegisterLink::checkModel() {
  QString reportedName;
  if (const int code = parameters.readModelName(reportedName); companion::isNoAnswer(code))
    return failureStatus(code);
  return common::modelNameFor(reportedName) == modelName ? Status::Connected : Status::OtherModel;
}

bool RegisterLink::openDatabase() {
  databaseResult = database.open(channel);
  if (databaseResult == 0)
    databaseResult = database.readStructure();
  if (databaseResult != 0)
    closeDatabase();
  return databaseResult == 0;
}

bool RegisterLink::formatDatabase() {
  databaseResult = database.eraseAndFormat(newFormat);
  if (databaseResult != devices::Answer::LinkLost)
    platform::waitWithEvents(formattingTime);
  const bool done = databaseResult == 1 || (databaseResult == 0 && hasFixedFormat());
  return done || (databaseResult == devices::Answer::TimedOut && verifyFormat());
}

// If the answer to the format command got lost, the command is not repeated. Instead, the database is checked: if it
// has the new fields and no PLUs, it counts as formatted.
bool RegisterLink::verifyFormat() {
  return database.readStructure() == 0 && database.structure() == newFormat &&
         database.rewind() == PluControl::NoSuchPlu && database.readNext() == PluControl::NoSuchPlu;
}

}  // namespace plu_manager
