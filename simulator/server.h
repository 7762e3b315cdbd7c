#pragma once

#include <QByteArray>
#include <QObject>
#include <QPointer>
#include <functional>
#include <vector>

class QIODevice;
class QTcpServer;

namespace simulator {

// The register's side of all its connections, over the network or a pseudo-terminal. Each command goes to one handler,
// which answers at once, later or never.
class Server : public QObject {
 public:
  class Line;

  // Answers a command. The handler may keep a Reply and answer later. If the line has been closed by then, the answer
  // is dropped.
  class Reply {
   public:
    Reply(Line* line, quint16 sequence);
    void operator()(const QByteArray& answer) const;
    void closeConnection() const;
    void ignoreFurtherCommands() const;  // the line stays open, but commands on it no longer arrive

   private:
    QPointer<Line> line_;
    quint16 sequence_;
  };
  using Handler = std::function<void(const QByteArray& command, const Reply& reply)>;

  explicit Server(Handler handler, QObject* parent = nullptr);
  ~Server() override;

  quint16 listen(quint16 port = 0);  // on the loopback address; returns the port, or 0 if it is taken
  void stopListening();              // lines that are open stay open
  void listenAgain();                // on the same port
  QString openTerminal();  // returns the name to open as serial port; empty: the system has no pseudo-terminals

  void setGreeting(const QByteArray& message) { greeting_ = message; }  // for every new network connection
  void sendToAllLines(const QByteArray& message);                       // unasked, on every line
  void sendNoise(const QByteArray& bytes);                              // as they are, without a frame
  void dropLines();  // programs can connect to the network port again, but not to a terminal

 private:
  Line* addLine(QIODevice* device);

  Handler handler_;
  QTcpServer* tcpServer_;
  quint16 port_ = 0;
  QByteArray greeting_;
  std::vector<Line*> lines_;
};

}  // namespace simulator
