#pragma once

#include <QLineEdit>
#include <QPushButton>
#include <array>
#include <optional>

#include "configurator/core/texts.h"
#include "platform/window.h"

namespace configurator {

class Input;
struct RecordContext;

inline constexpr const char* noSecretCode = "----";
inline constexpr int maxSecretCodeLength = 4;

// Asks for an operator's present code, unless he has none, and twice for the new one.
class SecretCodeWindow : public platform::Window {
  Q_OBJECT

 public:
  SecretCodeWindow(const Texts& texts, const QString& currentCode, int maxLength, QWidget* parent);

  std::array<QLineEdit*, 3> codeEdits{};         // the present code, the new one, the new one again
  std::array<QPushButton*, 3> confirmButtons{};  // each confirms its box
  QPushButton* cancelButton;
  QPushButton* applyButton;

  // The new code. One blank: the operator will have no code. Empty: he keeps his present code. nullopt: the user
  // cancelled.
  const std::optional<QString>& newCode() const { return newCode_; }

 private:
  enum Step : std::size_t { Current, New, Repeated, Ready };

  void confirmCode(Step step);
  QString faultOf(Step step) const;  // empty: the code is right
  void goTo(std::size_t activeStep);

  const Texts& texts_;
  const QString currentCode_;
  const int maxLength_;  // most digits that the register accepts
  std::optional<QString> newCode_;
};

// The input for an operator's new code. The user types the code in a SecretCodeWindow, which first asks for the present
// code, if there is one.
Input* makeSecretCodeInput(const RecordContext& context, int maxLength);

}  // namespace configurator
