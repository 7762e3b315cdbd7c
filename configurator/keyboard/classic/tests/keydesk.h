#pragma once

#include "configurator/keyboard/classic/keytables.h"
#include "configurator/keyboard/classic/keytransfers.h"
#include "configurator/transfer/tests/desk.h"
#include "devices/calls.h"

namespace configurator::testing {

// Descr.TAS has a header, then a record for each key, then the permission levels, ten to a record.
inline constexpr int headerLength = 80, recordLength = 10;

// What the tests call each command for keys, and the fields with which it begins on the line.
inline const std::pair<QString, QStringList> keyCommands[] = {
    {"select PC keyboard", {"APP", "QueryKeys", "1"}},
    {"select 24 keys", {"APP", "QueryKeys", "2"}},
    {"select 60 keys", {"APP", "QueryKeys", "3"}},
    {"read normal states", {"APP", "ReadKeys", "1"}},
    {"read shift states", {"APP", "ReadKeys", "2"}},
    {"read normal functions", {"APP", "ReadKeys2", "1"}},
    {"read shift functions", {"APP", "ReadKeys2", "2"}},
    {"write normal functions", {"APP", "WriteKeys", "1"}},
    {"write shift functions", {"APP", "WriteKeys", "2"}},
    {"read normal levels", {"1091", "6", "1"}},
    {"read shift levels", {"1091", "6", "2"}},
    {"write normal levels", {"1091", "5", "1"}},
    {"write shift levels", {"1091", "5", "2"}},
};

// The bytes with which a command of keyCommands begins, for a fault.
inline QByteArray commandTo(const QString& name, int firstKey = 0) {
  const auto* const found = std::ranges::find(keyCommands, name, &std::pair<QString, QStringList>::first);
  if (found == std::end(keyCommands))
    throw std::invalid_argument(name.toStdString());
  return devices::encodeCall(found->second + (firstKey > 0 ? QStringList{QString::number(firstKey)} : QStringList()));
}

// A linked register, and a configuration that holds its keys.
class KeyDesk : public LinkedDesk {
 public:
  explicit KeyDesk(const QString& model, Language language = Language::Italian) : LinkedDesk(model, language) {
    const QDir shipped(platform::testing::inBuild("configurator/keyboard/classic/shipped"));
    for (const QString& name : shipped.entryList(QDir::Files))
      suite.lend(shipped.filePath(name));
    openNewConfiguration("Bar");
  }

  Outcome download() { return classic::keyboardMover.download(session, report); }
  Outcome upload() { return classic::keyboardMover.upload(session, report); }

  // The content of Descr.TAS.
  QByteArray stored() const { return platform::readFile(file("Descr.TAS")); }
  void store(const QByteArray& content) const { platform::writeFile(file("Descr.TAS"), content); }
  QByteArray record(int number) const { return stored().mid(recordLength * (number - 1), recordLength); }
  // Parameter and function of a key, whose index counts from 0: "0C71" is department 12.
  QByteArray storedKey(classic::Layer layer, int index) const { return record(9 + index).mid(5 * int(layer), 4); }
  char storedState(classic::Layer layer, int index) const { return record(9 + index)[5 * int(layer) + 4]; }
  // As though the register had reported the key as disabled. The state of a key follows its function on each layer.
  void disableInFileOnBothLayers(int index) const {
    const int key = headerLength + recordLength * index;
    QByteArray content = stored();
    content[key + 4] = content[key + 9] = '0';
    store(content);
  }
  QString trace() const { return QString::fromLatin1(suite.read("Zizerivizozir/Trace.txt")); }

  // What the register was asked since the last time, without the data of functions: "write shift functions 1-48".
  QStringList takeCommands() {
    QStringList commands;
    for (const QByteArray& command : ecr.commands())
      if (!command.startsWith("#TRC"))  // asks who is there before anything is sent, and for the shop's tax number
        commands += nameOf(command);
    ecr.forgetCommands();
    commands.removeAll("APP ReadText 88");
    commands.removeAll("APP ReadText 96");
    return commands;
  }
  QByteArray keysOnRegister(classic::Layer layer, int firstKey, int count) {
    QByteArray keys;
    EXPECT_EQ(session.link().parameters.readKeyFunctions(int(layer) + 1, firstKey, count, keys), 0);
    return keys;
  }
  void setKeysOnRegister(classic::Layer layer, int firstKey, const QByteArray& keys) {
    const int count = int(keys.size() / classic::encodedKeyLength);
    EXPECT_EQ(session.link().parameters.sendKeys(int(layer) + 1, firstKey, count, keys), 0);
  }

  Report report;

 private:
  static QString nameOf(const QByteArray& command) {
    const QStringList fields = devices::decodeCall(command);
    for (const auto& [name, beginning] : keyCommands) {
      if (fields.first(std::min(beginning.size(), fields.size())) != beginning)
        continue;
      const QStringList range = fields.mid(beginning.size());
      if (range.size() < 2)
        return name;
      const int first = range[0].toInt(), count = range[1].toInt();
      const QString keys = QString(" %1-%2").arg(first).arg(first + count - 1);
      return name + keys + (name.endsWith("levels") && range.size() > 2 ? ' ' + range[2] : QString());
    }
    return fields.join(u' ');
  }
};

}  // namespace configurator::testing
