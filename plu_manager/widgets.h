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

class ResultLabel : public QLabel {
 public:
  ResultLabel();
  void showResult(const QString& result, bool success);
};

// Runs the routine. If the routine throws a RunTimeError, shows the user errorPrefix with the description of the error,
// and returns false.
bool runReportingErrors(const char* errorPrefix, const std::function<void()>& routine);

}  // namespace plu_manager
