#pragma once

#include <QtGlobal>

// Options of a network connection that Qt does not offer.
namespace devices {

// Makes keep-alive report within 12 seconds that the other side of an idle connection was switched off. By default, the
// system takes hours. QAbstractSocket::KeepAliveOption switches keep-alive on and off.
void shortenKeepAlive(qintptr socketDescriptor);

// Whether the system discards what the other side has not received when the connection closes. By default, the system
// goes on sending it for minutes.
void setDiscardOnClose(qintptr socketDescriptor, bool on);

}  // namespace devices
