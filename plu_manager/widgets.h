#pragma once

#include <QLabel>
#include <QLineEdit>
#include <functional>

#include "platform/controls.h"

// What the program's panels and windows are made of.
namespace plu_manager {

QStringList numbersFrom(int first, int last);
platform::ChoiceBox* choiceOf(const QStringList& entries);  // with an empty text
QLineEdit* readOnlyBox();

// A caption above its box, as one piece that can be hidden.
QWidget* captioned(const QString& caption, QWidget* box);

// A box that was found wrong is red until the user comes back to it.
void markWrong(QWidget& box);
void unmark(QWidget& box);

// The line that tells how an operation ended.
class ResultLine : public QLabel {
 public:
  ResultLine();
  void tell(const QString& result, bool good);
};

// False when the routine ended with an error, which is then shown behind these words.
bool reportingErrors(const char* words, const std::function<void()>& routine);

}  // namespace plu_manager
