#include "plu_manager/widgets.h"

#include <QVBoxLayout>

#include "platform/boxes.h"
#include "platform/errors.h"
#include "platform/numbers.h"

namespace plu_manager {
QStringList numbersFrom(int first, int last) {
  QStringList numbers;
  for (int number = first; number <= last; ++number)
    numbers += QString::number(number);
  return numbers;
}

platform::ChoiceBox* makeBlankChoiceBox(const QStringList& entries) {
  auto* box = new platform::ChoiceBox;
  box->addItems(entries);
  box->setText({});
  box->setMinimumWidth(90);
  return box;
}

QLineEdit* makeReadOnlyEdit() {
  auto* edit = new QLineEdit;
  edit->setReadOnly(true);
  // The Tab key skips the box, but the user can click it and scroll through a long path.
  edit->setFocusPolicy(Qt::ClickFocus);
  platform::setBackground(*edit, platform::colours::lightGrey);
  return edit;
}

QWidget* withCaption(const QString& caption, QWidget* box) {
  auto* widget = new QWidget;
  auto* layout = new QVBoxLayout(widget);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->setSpacing(4);
  layout->addWidget(new QLabel(caption));
  layout->addWidget(box);
  return widget;
}

ResultLabel::ResultLabel() {
  platform::setBoldFont(*this, 13);
  setAlignment(Qt::AlignCenter);
  setMinimumHeight(40);
}

void ResultLabel::showResult(const QString& result, bool success) {
  platform::setTextColour(*this, success ? QColor(Qt::black) : QColor(platform::colours::lightRed));
  setText(result);
}

bool runReportingErrors(const char* errorPrefix, const std::function<void()>& routine) {
  try {
    routine();
    return true;
  } catch (const platform::RunTimeError& error) {
    platform::boxes::critical(errorPrefix + platform::withLeadingBlank(error.number()) + " -- " + error.description());
    return false;
  }
}

}  // namespace plu_manager
