#include "logo_loader/widgets.h"

#include <QKeyEvent>
#include <algorithm>
#include <limits>

#include "platform/controls.h"
#include "platform/help.h"
#include "platform/numbers.h"

namespace logo_loader {
namespace {

constexpr auto exitCaption = Text{237};

bool isDigit(QChar character) {
  return character >= u'0' && character <= u'9';
}

// Only digits can be typed, but any text can be pasted. So the user gets a message about a pasted "288 px", which a
// validator would refuse without a word.
class NumberBox : public QLineEdit {
 protected:
  void keyPressEvent(QKeyEvent* event) override {
    const QString typedText = event->text();
    const bool isAccepted = typedText.isEmpty() || !typedText.front().isPrint() || isDigit(typedText.front());
    if (isAccepted)
      QLineEdit::keyPressEvent(event);
  }

  // After a click the next number can be typed at once. A press removes the selection, so this waits for the release.
  void mouseReleaseEvent(QMouseEvent* event) override {
    QLineEdit::mouseReleaseEvent(event);
    if (!hasSelectedText())
      selectAll();
  }
};

QLineEdit* styleNumberBox(QLineEdit* box) {
  box->setAlignment(Qt::AlignRight);
  box->setFixedWidth(64);
  return box;
}

}  // namespace

QPushButton* makeButton(const QString& caption, const char* icon) {
  return new QPushButton(platform::icon(icon), caption);
}

QPushButton* makeHelpButton(const Texts& texts) {
  QPushButton* const button = makeButton({}, "help");
  button->setToolTip(texts[helpCaption]);
  button->setAccessibleName(texts[helpCaption]);
  button->setFixedWidth(36);
  QObject::connect(button, &QPushButton::clicked, [file = texts.helpFilePath()] { platform::openHelp(file); });
  return button;
}

QPushButton* makeExitButton(const Texts& texts) {
  return makeButton(texts[exitCaption], "close");
}

QLineEdit* makeNumberBox() {
  return styleNumberBox(new NumberBox);
}

QLineEdit* makeReadOnlyNumberBox() {
  QLineEdit* const box = styleNumberBox(new QLineEdit);
  box->setReadOnly(true);
  box->setFocusPolicy(Qt::NoFocus);
  return box;
}

bool isBlank(const QLineEdit& box) {
  return box.text().trimmed().isEmpty();
}

bool hasOnlyDigits(const QLineEdit& box) {
  return std::ranges::all_of(box.text().trimmed(), isDigit);
}

int valueOf(const QLineEdit& box) {
  return static_cast<int>(std::clamp<qint64>(platform::leadingInteger(box.text()), 0, std::numeric_limits<int>::max()));
}

bool hasPendingEntry(const QLineEdit& box) {
  return box.isModified() && !isBlank(box);
}

void warn(const Texts& texts, const QString& message, platform::boxes::Icon icon) {
  platform::boxes::show(message, icon, platform::boxes::Buttons::Ok, texts[warningTitle]);
}

}  // namespace logo_loader
