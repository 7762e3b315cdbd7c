#include "devices/socketoptions.h"

#ifdef Q_OS_WIN
#include <winsock2.h>

#include <mstcpip.h>
#else
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

#include <utility>
#endif

namespace devices {

#ifdef Q_OS_WIN
using SocketHandle = SOCKET;

void shortenKeepAlive(qintptr socketDescriptor) {
  tcp_keepalive times{.onoff = 1, .keepalivetime = 5000, .keepaliveinterval = 600};  // Windows always sends ten probes
  DWORD answerSize = 0;
  WSAIoctl(static_cast<SocketHandle>(socketDescriptor), SIO_KEEPALIVE_VALS, &times, sizeof times, nullptr, 0,
           &answerSize, nullptr, nullptr);
}
#else
using SocketHandle = int;

void shortenKeepAlive(qintptr socketDescriptor) {
  for (const auto& [option, value] : {std::pair(TCP_KEEPIDLE, 5), {TCP_KEEPINTVL, 2}, {TCP_KEEPCNT, 3}})
    setsockopt(static_cast<SocketHandle>(socketDescriptor), IPPROTO_TCP, option, &value, sizeof value);
}
#endif

void setDiscardOnClose(qintptr socketDescriptor, bool on) {
  linger option{};  // with a time of 0 seconds
  option.l_onoff = on;
  setsockopt(static_cast<SocketHandle>(socketDescriptor), SOL_SOCKET, SO_LINGER, reinterpret_cast<const char*>(&option),
             sizeof option);
}

}  // namespace devices
