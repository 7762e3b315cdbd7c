#pragma once

#include <QLineEdit>
#include <QRadioButton>
#include <optional>

#include "configurator/databases/barcodes/commands.h"
#include "platform/controls.h"
#include "platform/window.h"

namespace configurator {

// Takes an operation and a typed or scanned code, and opens the editor when the linked register allows the one for the
// other.
class LookUpWindow : public platform::Window {
  Q_OBJECT

 public:
  LookUpWindow(Session& session, QWidget* owner);

  std::array<QPushButton*, 3> Command1{};  // by PluOperation
  std::array<QRadioButton*, 2> Option1{};  // by the reader's connection: none, on the register
  QLabel* Label1;                          // what the user is to do next
  QWidget* Frame3;                         // for a typed code
  QComboBox* Combo1;                       // its type
  QLineEdit* Text3;                        // the code
  QPushButton* Command2;                   // looks it up
  platform::LogList* List1;                // what came of each code
  QAction* C3;                             // help
  QAction* C2;                             // exit

 protected:
  void load() override;

 private:
  QWidget* buildOperations();
  QWidget* buildCodeEntry();
  void buildTypedCode();
  QLayout* buildMessages();

  void chooseOperation(PluOperation operation);
  void showEntry();
  void Command2_Click();
  bool isWellFormed(const BarCode& typed);
  void takeScanned(const QString& code, CodeType type);
  void lookUp(const BarCode& code);
  void listFailure(const BarCode& code, int result);
  QString withType(const BarCode& code) const;

  Session& session_;
  std::optional<PluOperation> ModoOperazionePluBcr;
  bool engaged_ = false;  // with a code or with the help; a reading would cut in
};

}  // namespace configurator
