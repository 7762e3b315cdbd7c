#include "simulator/answers/answer.h"

#include "simulator/answers/families.h"

namespace simulator {
namespace {

using common::Trait;

Response executeCommand(Memory& memory, const QString& name, const QStringList& fields) {
  const int number = name.toInt();
  constexpr int commandsPerDatabase = 100;
  if (Database* const database = memory.database(number / commandsPerDatabase))
    return executeDatabaseCommand(*database, number % commandsPerDatabase, fields);
  switch (number) {
    case 2:
      return {Done, {memory.firmwareVersion}};
    case 12:
      return writeMemory(memory, fields);
    case 13:
      return readMemory(memory, fields);
    case 102:
      return {Done, {QString::fromLatin1(memory.profile.lineLengths)}};
    case 550:
      return switchExternalLink(memory, fields);
    case 1002:
      return memory.firmwareRelease.isEmpty() ? Response{Missing} : Response{Done, {memory.firmwareRelease}};
    case 1091:
      return executeLevelCommand(memory, fields);
    case 1092:
      return executeFormatCommand(memory, fields);
    case 1095:
      return storeQrText(memory, fields);
    case 1202:
      return {Done, {memory.model.has(Trait::Touch) ? "EAN,C39,DATA-MATRIX" : "EAN,C39"}, false};
    case 1302:
      return readMachineParameter(memory, fields);
    // After programs have changed settings, they send one of these commands, and a real register puts the changes into
    // effect. The simulated register has already done so, and only confirms the command.
    case 1090:
    case 1093:
    case 1356:
    case 1387:
      return {};
    default:
      return {name.startsWith(QLatin1StringView("TRACE_")) ? Done : Missing};
  }
}

Response executeApplicationCall(Memory& memory, const QStringList& call) {
  if (call.first() == QLatin1StringView("GetStatus"))
    return {Done, {QString(), QString(), memory.machineState}};
  if (call.first() == QLatin1StringView("ModelName"))
    return readIdentification(memory, call.first());
  return call.first().contains(QLatin1StringView("Keys")) ? executeKeyCall(memory, call)
                                                          : executeParameterCall(memory, call);
}

Response executeCall(Memory& memory, const QString& device, const QStringList& call) {
  if (device == QLatin1StringView("DBA"))
    return executeAdditionalPluCall(memory, call);
  if (call.first() == QLatin1StringView("DevOpen"))
    return {};
  if (device == QLatin1StringView("TRC"))
    return readIdentification(memory, call.first());
  if (device == QLatin1StringView("APP"))
    return executeApplicationCall(memory, call);
  if (device == QLatin1StringView("PRN"))
    return executePrinterCall(memory, call);
  return device == QLatin1StringView("NDB") ? executeDatabaseCall(memory, call) : Response{Missing};
}

}  // namespace

QStringList numbersAsTexts(const std::vector<int>& numbers) {
  QStringList texts;
  for (const int number : numbers)
    texts += QString::number(number);
  return texts;
}

QStringList execute(Memory& memory, const QStringList& fields) {
  static const QStringList devices{"TRC", "APP", "NDB", "KEY", "KBD", "BCR", "PRN", "DBA"};
  const QString name = fields.value(0);
  const QStringList arguments = fields.mid(1);
  const bool isCall = devices.contains(name) && !arguments.isEmpty();
  const Response response = isCall ? executeCall(memory, name, arguments) : executeCommand(memory, name, arguments);
  QStringList answer{name, QString::number(response.code)};
  if (response.code != Done && response.data.isEmpty())
    return answer;
  if (isCall)
    answer += QString();
  else if (response.echoesFields)
    answer += arguments;
  return answer + response.data;
}

}  // namespace simulator
