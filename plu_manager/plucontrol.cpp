#include "plu_manager/plucontrol.h"

#include "common/version.h"

namespace plu_manager {
namespace {

template <typename AnyStructure, typename Visit>
void visitNumbers(AnyStructure& structure, const Visit& visit) {
  for (const StructureField& field : structureFields())
    visit(structure.*field.number);
  for (const PeriodCounterSet& set : periodCounterSets()) {
    for (auto& length : structure.*set.lengths)
      visit(length);
  }
}

}  // namespace

devices::ResultCode PluControl::readStructure() {
  const Result result = call("ReadInfo");
  int index = 0;
  structure_.identifier = result.text(index);
  visitNumbers(structure_, [&](qint16& number) { number = result.text(++index).toShort(); });
  return result.code;
}

devices::ResultCode PluControl::eraseAndFormat(const Structure& structure) {
  QStringList arguments{structure.identifier};
  visitNumbers(structure, [&](qint16 number) { arguments += QString::number(number); });
  return callOnce("Format", arguments).code;
}

devices::ResultCode PluControl::execute(const PluRequest& request) {
  const RegisterPlu& plu = request.plu;
  const bool advances = request.command == PluRequest::Read && !request.byCode;
  const Result result =
      call(QStringLiteral("ExecuteCommand"),
           {QString::number(request.command), QString::number(request.codeKind), request.code, plu.description,
            plu.price, QString::number(plu.department), QString::number(request.byCode)},
           advances ? devices::Retry::OnlyIfBusy : devices::Retry::Allowed);
  if (result.code == 0 && request.command == PluRequest::Read) {
    lastReadKindAndCode_ = result.text(0);
    lastReadPlu_ = {result.text(1), result.text(2), result.text(3).toInt()};
  }
  return result.code;
}

// A search for a code that no PLU has makes the register start again: the next read returns the first PLU.
devices::ResultCode PluControl::rewind() {
  lastReadKindAndCode_.clear();
  return execute({.command = PluRequest::Read, .codeKind = 1, .code = QString(13, u' '), .byCode = true});
}

devices::ResultCode PluControl::readNext() {
  const int result = readNextWithoutRetry();
  if (result != devices::Answer::TimedOut)
    return result;
  // The register may have gone on to the next PLU although its answer got lost. So the register is first put back to
  // the last PLU that arrived here, or to the start if none has arrived.
  const bool isAtStart = lastReadKindAndCode_.isEmpty();
  const int seekResult = isAtStart ? rewind()
                                   : execute({.command = PluRequest::Read,
                                              .codeKind = lastReadKindAndCode_.left(1).toInt(),
                                              .code = lastReadKindAndCode_.mid(2),
                                              .byCode = true});
  return seekResult == (isAtStart ? NoSuchPlu : 0) ? readNextWithoutRetry() : result;
}

bool PluControl::probeForPlu() {
  return rewind() != NoSuchPlu || readNext() != NoSuchPlu;
}

devices::ResultCode PluControl::readNextWithoutRetry() {
  return execute({.command = PluRequest::Read, .code = "0"});
}

QString PluControl::nameAndVersion() {
  return "DBAControl " + common::suiteVersion();
}

}  // namespace plu_manager
