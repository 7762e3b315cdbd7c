#pragma once

#include <QtGlobal>

namespace devices {

// Makes keep-alive report within 12 seconds that the other side of an idle connection was switched off. By default, the
// system takes hours. QAbstractSocket::KeepAliveOption switches keep-alive on and off.
void shortenKeepAlive(qintptr socketDescriptor);

}  // namespace devices
