#pragma once

#include <QLineEdit>
#include <QRadioButton>
#include <optional>

#include "configurator/databases/barcodes/commands.h"
#include "platform/controls.h"
#include "platform/window.h"

namespace configurator {

class PluWindow;

// Lets the user insert, delete or modify a bar-code PLU on the linked register. He chooses the operation, then types or
// scans the code. The editor of the PLU opens if the operation is possible: only a PLU that the register has can be
// deleted or modified, and only a new one can be inserted.
class LookUpWindow : public platform::Window {
  Q_OBJECT

 public:
  LookUpWindow(Session& session, QWidget* owner);

  std::array<QPushButton*, 3> operationButtons{};  // by PluOperation
  std::array<QRadioButton*, 2> readerButtons{};    // no reader, the register's reader
  QLabel* promptLabel;                             // says what the user has to do next
  QWidget* codePanel;
  QComboBox* typeBox;
  QLineEdit* codeEdit;
  QPushButton* lookUpButton;
  platform::LogList* messageList;
  QAction* helpAction;

 protected:
  void prepareToShow() override;

 private:
  QWidget* buildOperationButtons();
  QWidget* buildCodeGroup();
  void buildCodePanel();
  QLayout* buildMessages();

  void chooseOperation(PluOperation operation);
  void updateCodePanel();
  void lookUpTypedCode();
  // Returns false if the code is refused. The list of messages then says why.
  bool checkTypedCode(const BarCode& barCode);
  void handleScannedCode(const BarCode& barCode);
  void lookUpScannedCode(const BarCode& barCode);
  // Asks before the user would lose new values, then shows the PLU that findPlu() returns, in place of the one that is
  // open. nullopt: there is none to show, and the user knows why.
  void showFoundPlu(const std::function<std::optional<PluKey>()>& findPlu);
  std::optional<PluKey> findTypedPlu(CodeType type);
  std::optional<PluKey> findOnRegister(const BarCode& barCode);
  void openEditor(const PluKey& key);
  void reportRefusal(const QString& line);  // why no PLU is shown
  void reportLookUpFailure(const BarCode& barCode, ResultCode result);
  QString codeWithType(const BarCode& barCode) const;

  Session& session_;
  std::optional<PluOperation> operation_;
  PluWindow* editor_ = nullptr;         // null while no PLU is open
  std::optional<BarCode> waitingCode_;  // was scanned while a message box or the help was open
};

}  // namespace configurator
