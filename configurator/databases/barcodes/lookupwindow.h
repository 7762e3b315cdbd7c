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

  std::array<QPushButton*, 3> operations{};     // by PluOperation
  std::array<QRadioButton*, 2> readerPlaces{};  // none, on the register
  QLabel* nextStep;                             // for the user
  QWidget* codeEntry;
  QComboBox* codeType;
  QLineEdit* typedCode;
  QPushButton* lookUp;
  platform::LogList* report;
  QAction* help;

 protected:
  void load() override;

 private:
  QWidget* buildOperations();
  QWidget* buildCodeSource();
  void buildCodeEntry();
  QLayout* buildMessages();

  void chooseOperation(PluOperation operation);
  void showEntry();
  void lookUpTyped();
  bool isWellFormed(const BarCode& typed);
  void takeScanned(const QString& code, CodeType type);
  void openEditor(const BarCode& code);
  void listFailure(const BarCode& code, int result);
  QString withType(const BarCode& code) const;

  Session& session_;
  std::optional<PluOperation> operation_;
  bool engaged_ = false;  // with a code or with the help; a reading would cut in
};

}  // namespace configurator
