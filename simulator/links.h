#pragma once

#include <QByteArray>
#include <QObject>
#include <QPointer>
#include <functional>
#include <vector>

class QIODevice;
class QTcpServer;

namespace simulator {

// The register's end of its lines, network connections and pseudo-terminals alike. Each command goes to one handler,
// which answers at once, later or never.
class Links : public QObject {
 public:
  class Line;

  // The way back to whoever sent a command. It may be kept for later; once the line is gone it does nothing.
  class Reply {
   public:
    Reply(Line* line, quint16 sequence);
    void operator()(const QByteArray& answer) const;
    void dropLine() const;
    void deadenLine() const;  // nobody at the other end hears that it is gone

   private:
    QPointer<Line> line_;
    quint16 sequence_;
  };
  using Handler = std::function<void(const QByteArray& command, const Reply& reply)>;

  explicit Links(Handler handler, QObject* parent = nullptr);
  ~Links() override;

  quint16 listen(quint16 port = 0);  // on this machine's loopback address; the port, 0 when it is taken
  void stopListening();              // nobody can connect
  void listenAgain();                // on the same port
  QString openTerminal();            // the name to open as serial port, empty where the system has no such thing

  void setGreeting(const QByteArray& message) { greeting_ = message; }  // for every new network connection
  void send(const QByteArray& message);                                 // unasked, on every line
  void sendNoise(const QByteArray& bytes);                              // as they are, without a frame
  void dropLines();  // network connections can be made anew, a terminal is gone

 private:
  Line* addLine(QIODevice* device);

  Handler handler_;
  QTcpServer* server_;
  quint16 port_ = 0;
  QByteArray greeting_;
  std::vector<Line*> lines_;
};

}  // namespace simulator
