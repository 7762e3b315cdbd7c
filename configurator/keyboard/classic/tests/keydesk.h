#pragma once

#include "configurator/keyboard/classic/keytransfers.h"
#include "configurator/transfer/tests/desk.h"
#include "devices/calls.h"

namespace configurator::testing {

inline QByteArray callOf(const QStringList& words) {
  return devices::encodeCall(QStringList{"APP"} + words);
}

// A linked register, and a configuration that holds its keys.
class KeyDesk : public LinkedDesk {
 public:
  explicit KeyDesk(const QString& model, Language language = Language::Italian) : LinkedDesk(model, language) {
    const QDir shipped(platform::testing::inBuild("configurator/keyboard/classic/shipped"));
    for (const QString& name : shipped.entryList(QDir::Files))
      suite.lend(shipped.filePath(name));
    choose("Bar");
  }

  Outcome download() { return classic::keyboardMover.download(session, report); }
  Outcome upload() { return classic::keyboardMover.upload(session, report); }

  QByteArray stored() const { return platform::readFile(file("Descr.TAS")); }
  void store(const QByteArray& content) const { platform::writeFile(file("Descr.TAS"), content); }
  QByteArray record(int number) const { return stored().mid(10 * (number - 1), 10); }
  QString trace() const { return QString::fromLatin1(suite.read("Zizerivizozir/Trace.txt")); }

  // What the register was asked since the last time: "ReadKeys 1 1 96" without its data, a command as it is.
  QStringList takeCommands() {
    QStringList calls;
    for (const QByteArray& command : ecr.commands())
      if (!command.startsWith("#TRC"))  // asks who is there before anything is sent, and for the shop's tax number
        calls += command.startsWith("#APP") ? devices::decodeCall(command).mid(1, 4).join(u' ')
                                            : QString::fromLatin1(command);
    ecr.forgetCommands();
    calls.removeAll("ReadText 88");
    calls.removeAll("ReadText 96");
    return calls;
  }
  QByteArray keysOnRegister(int layer, int first, int count) {
    QByteArray keys;
    EXPECT_EQ(session.link().parameters.readKeyFunctions(layer, first, count, keys), 0);
    return keys;
  }

  Report report;
};

}  // namespace configurator::testing
