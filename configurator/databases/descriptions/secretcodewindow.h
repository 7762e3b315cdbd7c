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

  const std::optional<QString>& applied() const { return applied_; }  // one blank: he is to have no code

 private:
  enum Step : std::size_t { Present, New, Again, Ready };

  void confirmCode(Step step);
  QString faultOf(Step step) const;  // empty: the code is right
  void goTo(std::size_t step);

  const Texts& texts_;
  const QString present_;
  const int longest_;  // that the register takes
  std::optional<QString> applied_;
};

// The box for a new code. Nothing can be typed into it, so that nobody gets past the question for the present one.
Input* enterSecretCode(const RecordView& record, int longest);

}  // namespace configurator
