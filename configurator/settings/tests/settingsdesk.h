#pragma once

#include <QTest>
#include <numeric>

#include "configurator/core/tests/patientuser.h"
#include "configurator/settings/faultnote.h"
#include "configurator/settings/parameterstore.h"
#include "configurator/settings/tests/parameters.h"
#include "configurator/transfer/tests/desk.h"
#include "devices/calls.h"

namespace configurator::testing {

// How a call for a parameter begins: call("WriteFlag", 53).
inline QByteArray call(const char* member, std::optional<int> id = {}) {
  return devices::encodeCall(id ? QStringList{"APP", member, QString::number(*id)} : QStringList{"APP", member});
}

// "WriteFlag 53 1" for each parameter that the register was sent, in their order.
inline QStringList parametersSentTo(const Register& ecr) {
  QStringList found;
  for (const QByteArray& command : ecr.commands())
    if (const QStringList fields = devices::decodeCall(command); fields.value(1).startsWith("Write"))
      found += fields.mid(1).join(u' ');
  return found;
}

// The values that the register was sent for one parameter: valuesSentTo(ecr, "WriteFlag", 53).
inline QStringList valuesSentTo(const Register& ecr, const char* member, int id) {
  QStringList values;
  for (const QByteArray& command : ecr.commands())
    if (const QStringList fields = devices::decodeCall(command);
        fields.value(1) == QLatin1StringView(member) && fields.value(2) == QString::number(id))
      values += fields.mid(3).join(u' ');
  return values;
}

inline QList<int> idsFrom(int first, int last) {
  QList<int> ids(last - first + 1);
  std::iota(ids.begin(), ids.end(), first);
  return ids;
}

// Parameters that a register is sent one after the other.
struct Turn {
  const char* what;     // tells which they are if a test fails
  const char* command;  // such as "WriteFlag"
  QList<int> ids;
};

// Checks that the commands send the parameters of each turn, in this order, and no others. Any values will do.
inline void expectSentInTurns(QStringList commands, std::initializer_list<Turn> turns) {
  for (QString& each : commands)
    each = each.section(u' ', 0, 1);  // without its value
  for (const auto& [what, command, ids] : turns) {
    QStringList expected;
    for (const int id : ids)
      expected += QString("%1 %2").arg(command).arg(id);
    ASSERT_EQ(commands.mid(0, expected.size()), expected) << "now it is the turn of: " << what;
    commands.remove(0, expected.size());
  }
  EXPECT_EQ(commands, QStringList()) << "a new parameter needs its turn";
}

// The code with which a register refuses a parameter unless a test needs a certain one.
inline constexpr int refusalCode = 12;

// How a line of the main window's list ends if the register refused a parameter: " : 12  Id = 543".
inline QString refusalInList(int id, int code = refusalCode) {
  return QString(" : %1  Id = %2").arg(code).arg(id);
}

// The command that tells the smallest register of a new header.
inline constexpr auto headerIsNew = "$1090\"19";

// What the user reads about a box once he is in it.
inline QString reasonAt(QLineEdit& box) {
  box.window()->activateWindow();  // which no window manager does here after a notice has gone
  EXPECT_TRUE(QTest::qWaitForWindowActive(box.window()));
  box.setFocus();
  for (const FaultNote* note : box.window()->findChildren<FaultNote*>())
    if (&note->box() == &box && note->isVisible())
      return note->text();
  return {};
}

// A desk with a configuration for the register's settings.
class SettingsDesk : public LinkedDesk {
 public:
  explicit SettingsDesk(const QString& model = "VELMORA 240", Language language = Language::Italian)
      : LinkedDesk(model, language) {
    openNewConfiguration("BAR");
  }

  int download() { return downloadFromRegister(session, {Group::Settings}, report); }
  int upload() { return uploadToRegister(session, {Group::Settings}, report); }

  // From now on, the register answers such calls with the code.
  void refuse(const char* member, std::optional<int> id, int code = refusalCode) {
    ecr.inject({.kind = Fault::Kind::Refuse, .command = call(member, id), .value = code, .times = always});
  }
  void refuseAll(const char* member) { refuse(member, {}); }
  void refuseOnce(const char* member, int id, int code = refusalCode) {
    ecr.inject({.kind = Fault::Kind::Refuse, .command = call(member, id), .value = code, .times = 1});
  }
  QStringList sentParameters() const { return parametersSentTo(ecr); }
  QStringList valuesSent(const char* member, int id) const { return valuesSentTo(ecr, member, id); }
  // The line of a transfer's log for a parameter that the register refused with refusalCode.
  QString refusalInLog(Text what, int id) const {
    return "    " + QString::number(refusalCode) + text(what) + ' ' + QString::number(id);
  }
  Parameter inConfiguration(ParameterKind kind, int id) const { return FileParameters(session).read(kind, id); }
  void putIntoConfiguration(ParameterKind kind, int id, const Parameter& parameter) const {
    ParameterFile changed = ParameterFile::open(kind, session.configurationFolder);
    changed.replaceRecord(id, parameter);
    changed.updateDateAndChecksum();
    changed.recordFile().save();
  }
  QString text(Text entry) const { return session.texts[entry]; }

  Report report;
};

}  // namespace configurator::testing
