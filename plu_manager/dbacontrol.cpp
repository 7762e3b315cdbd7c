#include "plu_manager/dbacontrol.h"

#include "common/version.h"

namespace plu_manager {
namespace {

template <typename Structure, typename Visit>
void visitNumbers(Structure& structure, const Visit& visit) {
  for (const StructureField& field : structureFields())
    visit(structure.*field.number);
  for (const PeriodSet& set : periodSets()) {
    for (auto& length : structure.*set.lengths)
      visit(length);
  }
}

}  // namespace

int DBAControl::ReadInfo() {
  const Result result = call("ReadInfo");
  int index = 0;
  structure_.Identificativo = result.text(index);
  visitNumbers(structure_, [&](qint16& number) { number = result.text(++index).toShort(); });
  return result.code;
}

int DBAControl::Format(const StrutturaDba& structure) {
  QStringList arguments{structure.Identificativo};
  visitNumbers(structure, [&](qint16 number) { arguments += QString::number(number); });
  return callClearing("Format", arguments).code;
}

int DBAControl::ExecuteCommand(const RichiestaPlu& request) {
  const RecordPluDba& plu = request.record;
  const bool movesOn = request.command == RichiestaPlu::Read && !request.byCode;
  const Result result =
      call(QStringLiteral("ExecuteCommand"),
           {QString::number(request.command), QString::number(request.codeKind), request.code, plu.description,
            plu.price, QString::number(plu.department), QString::number(request.byCode)},
           movesOn ? devices::Repeat::Never : devices::Repeat::Allowed);
  if (result.code == 0 && request.command == RichiestaPlu::Read) {
    code_ = result.text(0);
    record_ = {result.text(1), result.text(2), result.text(3).toInt()};
  }
  return result.code;
}

// Looking for a code that no PLU has puts the register before its first one.
int DBAControl::rewind() {
  code_.clear();
  return ExecuteCommand({.command = RichiestaPlu::Read, .codeKind = 1, .code = QString(13, u' '), .byCode = true});
}

int DBAControl::readNext() {
  const int result = stepOn();
  if (result != devices::Answer::TimedOut)
    return result;
  // Nobody knows whether the register has moved on, so it is put back to the PLU that was heard last.
  const bool atStart = code_.isEmpty();
  const int found = atStart ? rewind()
                            : ExecuteCommand({.command = RichiestaPlu::Read,
                                              .codeKind = code_.left(1).toInt(),
                                              .code = code_.mid(2),
                                              .byCode = true});
  return found == (atStart ? NoSuchPlu : 0) ? stepOn() : result;
}

bool DBAControl::holdsPlus() {
  return rewind() != NoSuchPlu || readNext() != NoSuchPlu;
}

int DBAControl::stepOn() {
  return ExecuteCommand({.command = RichiestaPlu::Read, .code = "0"});
}

QString DBAControl::VersionInfo() {
  return "DBAControl " + common::suiteVersion();
}

}  // namespace plu_manager
