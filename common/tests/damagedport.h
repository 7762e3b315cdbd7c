#pragma once

#include "platform/files.h"
#include "platform/testing/damage.h"

namespace common::testing {

// The suite's port settings in their damaged forms. They lead to the terminal or nowhere: a garbled address or name of
// a device would be somebody else's.
inline void forEachDamagedPort(const QString& suite, const QString& terminal,
                               const std::function<void(platform::testing::Trial&)>& meet) {
  const QString path = suite + "/TolvIta.ini";
  // Windows has no terminal. An empty name would stand for the PC's own COM1.
  QByteArray devices = "[SERIAL DEVICES]\r\nCOM1=" + (terminal.isEmpty() ? "none" : terminal.toLatin1()) + "\r\n";
  for (int port = 2; port <= 9; ++port)
    devices += "COM" + QByteArray::number(port) + "=none\r\n";
  const QByteArray good = "[PORT SETTING]\r\nPORT=COM1\r\nBAUD=9600\r\nPARITY=0\r\nSIZE=8\r\nSTOP=1\r\nPID=0019\r\n";
  platform::writeFile(path, good);
  platform::testing::forEachDamage(path, {}, [&](auto& trial, const auto& damage) {
    platform::writeFile(path, devices + damage.content);
    meet(trial);
  });
}

}  // namespace common::testing
