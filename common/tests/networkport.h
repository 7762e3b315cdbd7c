#pragma once

#include "platform/testing/testing.h"

namespace common::testing {

// Leads the suite's programs to a register that listens on this computer.
inline void chooseNetworkPort(const platform::testing::SuiteFolder& folder, quint16 port) {
  folder.write("TolvIta.ini",
               "[PORT SETTING]\r\nPORT=COM20\r\nLanAdd=127.0.0.1\r\nLanPort=" + QByteArray::number(port) + "\r\n");
}

}  // namespace common::testing
