#pragma once

#include <QCheckBox>
#include <QElapsedTimer>
#include <QLabel>
#include <QProgressBar>
#include <QPushButton>
#include <QTimer>
#include <array>
#include <map>

#include "configurator/core/session.h"
#include "configurator/transfer/cost.h"
#include "configurator/transfer/progress.h"
#include "configurator/transfer/steps.h"
#include "platform/controls.h"
#include "platform/window.h"

class QGridLayout;

namespace configurator {

// Where the user chooses what of a configuration is moved, and sees how it gets on. The session's transferMode
// tells where from and where to.
class TransferWindow : public platform::Window, private TransferProgress {
  Q_OBJECT

 public:
  TransferWindow(Session& session, QWidget* owner, std::span<const Step> steps = transferSteps());

  QAction* C2;  // help
  QAction* C3;  // exit

  QLabel* Label3;  // what the window is for
  QPushButton* Command1;

  QLabel* Label1;
  QCheckBox* Check1;  // everything
  // The groups; null where the model has no such choice.
  QCheckBox* Check2 = nullptr;
  QCheckBox* Check3 = nullptr;
  QCheckBox* Check4 = nullptr;
  QCheckBox* Check5 = nullptr;
  QCheckBox* Check6 = nullptr;
  QCheckBox* Check7 = nullptr;

  // One for each data file; null for those that the command passes by on this model.
  static constexpr std::size_t Counters = std::size_t(Counter::None);
  std::array<QLabel*, Counters> Label4{};  // name
  std::array<QLabel*, Counters> Text1{};   // how many records have been moved
  std::array<QLabel*, Counters> result{};  // how it ended

  QLabel* Label2;
  platform::LogList* List2;
  QProgressBar* progress;
  QLabel* Text2;  // when the last command began
  QLabel* Text3;  // and ended

 protected:
  void exitCommand() override;
  bool keyPreview(QKeyEvent* event) override;

 private:
  struct Box {
    Group group;
    QCheckBox* TransferWindow::*control;
    QString caption;
  };
  std::vector<Box> boxes() const;
  QCheckBox* usable(const Box& box) const;  // null when the user cannot tick it

  QLayout* buildHeading();
  QWidget* buildChoice();
  QLayout* buildGroup(const Box& box, const Steps& steps);
  void addCounter(QGridLayout& grid, int row, const Step& step);

  void Check1_Click();
  void Check2_Click();
  void Command1_Click();
  Groups chosenGroups() const;
  bool findRegister();
  bool isConfirmed(const Groups& groups);
  QString namesOfLost(const Groups& groups);
  bool ask(const QString& question);
  int runCommand(const Groups& groups);
  void setRunning(bool running);
  void showLines();

  void count(int done) override;
  void line(const QString& text) override;
  void mark(const Step& step, Fate fate) override;
  void overall(int done, int steps) override;
  void sendsFormat(const QByteArray& command) override;

  Session& session_;
  const TransferMode mode_;
  const std::span<const Step> steps_;
  bool ComandoEseguito_ = false;
  std::optional<Costs> costs_;        // that the user has been told of
  std::map<Fate, QPixmap> pictures_;  // by fate
  QLabel* running_ = nullptr;         // the counter of the database that is being moved
  int counted_ = 0;
  QStringList newLines_;  // of the log, until the window is painted next
  QElapsedTimer shown_;   // since the counter was painted last
  QTimer life_;           // moves the bar while nobody can tell how far the command is
};

}  // namespace configurator
