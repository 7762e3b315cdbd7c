#pragma once

#include <QTest>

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

// The code with which a register refuses a parameter unless a test needs a certain one.
inline constexpr int refusalCode = 12;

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

  int download() { return downloadConfiguration(session, {Group::Settings}, report); }
  int upload() { return uploadConfiguration(session, {Group::Settings}, report); }

  // The register answers such calls with the code, from now on or so many times.
  void refuse(const char* member, std::optional<int> id, int code = refusalCode, int times = -1) {
    ecr.inject({Fault::Kind::Refuse, call(member, id), code, times});
  }
  QStringList sentParameters() const { return parametersSentTo(ecr); }
  QStringList valuesSent(const char* member, int id) const { return valuesSentTo(ecr, member, id); }
  // The line of a transfer's log for a parameter that the register refused with refusalCode.
  QString refusalInLog(Text what, int id) const { return "    12" + text(what) + ' ' + QString::number(id); }
  Parameter inConfiguration(ParameterKind kind, int id) const { return FileParameters(session).read(kind, id); }
  void putIntoConfiguration(ParameterKind kind, int id, const Parameter& parameter) const {
    ParameterFile changed = ParameterFile::open(kind, session.configurationFolder);
    changed.put(id, parameter);
    changed.updateDateAndChecksum();
    changed.file().save();
  }
  QString text(Text entry) const { return session.texts[entry]; }

  Report report;
};

}  // namespace configurator::testing
