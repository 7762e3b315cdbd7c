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
#include "configurator/transfer/dataloss.h"
#include "configurator/transfer/progress.h"
#include "configurator/transfer/steps.h"
#include "platform/controls.h"
#include "platform/window.h"

class QGridLayout;

namespace configurator {

// The window for uploads, downloads and new configurations: the session's transferMode tells which. The user chooses
// the data, starts the transfer and watches its progress.
class TransferWindow : public platform::Window, private TransferProgress {
  Q_OBJECT

 public:
  TransferWindow(Session& session, QWidget* parent, std::span<const Step> steps = transferSteps());

  QAction* helpAction;
  QAction* exitAction;

  QPushButton* startButton;

  QCheckBox* everythingBox;
  // One check box for each group. Null: the window does not offer this choice.
  QCheckBox* databasesBox = nullptr;
  QCheckBox* barCodePluBox = nullptr;
  QCheckBox* settingsBox = nullptr;
  QCheckBox* keyboardBox = nullptr;
  QCheckBox* operatorsBox = nullptr;
  QCheckBox* accountsBox = nullptr;

  // The labels of each data file. The file's Counter is the index. A label that the window does not show is null.
  static constexpr std::size_t counterCount = std::size_t(Counter::None);
  std::array<QLabel*, counterCount> nameLabels{};
  std::array<QLabel*, counterCount> counterLabels{};  // records transferred so far; "OK" or the like for a copied file
  std::array<QLabel*, counterCount> stateLabels{};    // a picture that shows the state of the step

  platform::LogList* logList;
  QProgressBar* progressBar;
  QLabel* startTimeLabel;  // of the last transfer
  QLabel* endTimeLabel;

 protected:
  void handleCloseRequest() override;
  bool filterKeyPress(QKeyEvent* event) override;

 private:
  struct GroupChoice {
    Group group;
    QCheckBox* TransferWindow::*checkBox;
    QString caption;
  };
  std::vector<GroupChoice> groupChoices() const;
  QCheckBox* usableCheckBox(const GroupChoice& choice) const;  // null: the user can never tick it

  QLayout* buildHeading();
  QWidget* buildCheckBoxes();
  QLayout* buildGroup(const GroupChoice& choice, const Steps& steps);
  void addCounter(QGridLayout& grid, int row, const Step& step);

  void updateCheckBoxes();  // ticks and disables all others if `everythingBox` is ticked, else unticks and enables them
  void updateBarCodePluBox();
  void startTransfer();
  Groups chosenGroups() const;
  bool confirmTransfer(const Groups& groups);
  QString describeLosses(const Groups& groups);
  bool confirm(const QString& question);  // false: the log says that the operation was cancelled
  ResultCode runTransfer(const Groups& groups);
  void setRunning(bool running);
  void showNewLogLines();
  void showBusyBar();  // for as long as nobody knows how far the work has got
  void clearProgressBar();
  QString counterText() const;

  void showRecordsDone(int count) override;
  void addLine(const QString& text) override;
  void showStepState(const Step& step, StepState stepState) override;
  void showStepsDone(int doneCount, const std::vector<int>& recordCounts) override;
  void traceFormatCommand(const QByteArray& command) override;

  Session& session_;
  const TransferMode mode_;
  const std::span<const Step> steps_;
  std::optional<DataLosses> losses_;  // what the upload will destroy; the user has been told
  std::map<StepState, QPixmap> icons_;
  QLabel* currentCounterLabel_ = nullptr;  // of the file that is being moved
  int currentCount_ = 0;
  int expectedCount_ = 0;       // how many records the current step will probably transfer
  int earlierRecordCount_ = 0;  // how many records the steps before it were expected to transfer
  QStringList newLines_;        // lines of the log that are not shown yet
  QElapsedTimer counterTimer_;
  QTimer busyTimer_;  // active while showBusyBar() lets the progress bar move
};

}  // namespace configurator
