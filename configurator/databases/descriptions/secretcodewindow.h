#pragma once

#include <QLineEdit>
#include <QPushButton>
#include <array>
#include <optional>

#include "configurator/core/texts.h"
#include "platform/window.h"

namespace configurator {

class Input;
struct RecordView;

inline constexpr const char* noSecretCode = "----";
inline constexpr int longestSecretCode = 4;

// Asks for an operator's present code, unless he has none, and twice for the new one.
class SecretCodeWindow : public platform::Window {
  Q_OBJECT

 public:
  SecretCodeWindow(const Texts& texts, const QString& present, int longest, QWidget* owner);

  std::array<QLineEdit*, 3> codes{};      // the present code, the new one, the new one again
  std::array<QPushButton*, 3> confirm{};  // each confirms its box
  QPushButton* cancel;
  QPushButton* apply;

  // The new code. One blank: the operator will have no code. Empty: he keeps his present code. nullopt: the user
  // cancelled.
  const std::optional<QString>& appliedCode() const { return applied_; }

 private:
  enum Step : std::size_t { Present, New, Again, Ready };

  void confirmCode(Step step);
  QString faultOf(Step step) const;  // empty: the code is right
  void goTo(std::size_t step);

  const Texts& texts_;
  const QString present_;
  const int longest_;  // most digits that the register accepts
  std::optional<QString> applied_;
};

// The input for an operator's new code. The user types the code in a SecretCodeWindow, which first asks for the present
// code, if there is one.
Input* makeSecretCodeInput(const RecordView& record, int longest);

}  // namespace configurator
