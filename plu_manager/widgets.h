#pragma once

#include <QLabel>
#include <QLineEdit>
#include <functional>

#include "platform/controls.h"

namespace plu_manager {

QStringList numbersFrom(int first, int last);
platform::ChoiceBox* makeBlankChoiceBox(const QStringList& entries);
QLineEdit* makeReadOnlyEdit();

// A caption above its box, as one piece that can be hidden.
QWidget* withCaption(const QString& caption, QWidget* box);

// A box that was found wrong is red until the user comes back to it.
void markWrong(QWidget& box);
void unmark(QWidget& box);

class ResultLine : public QLabel {
 public:
  ResultLine();
  void showResult(const QString& result, bool success);
};

// Runs the routine. If it throws a RunTimeError, shows the user the error behind the given text, and returns false.
bool runReportingErrors(const char* errorPrefix, const std::function<void()>& routine);

}  // namespace plu_manager
