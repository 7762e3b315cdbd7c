#include "logo_loader/widgets.h"

#include <QRegularExpressionValidator>
#include <algorithm>
#include <limits>

#include "platform/controls.h"
#include "platform/help.h"
#include "platform/numbers.h"

namespace logo_loader {
namespace {

constexpr auto exitCaption = Text{237};

QLineEdit* shortBox() {
  auto* box = new QLineEdit;
  box->setAlignment(Qt::AlignRight);
  box->setFixedWidth(64);
  return box;
}

}  // namespace

QPushButton* button(const QString& caption, const char* icon) {
  return new QPushButton(platform::icon(icon), caption);
}

QPushButton* helpButton(const Texts& texts) {
  QPushButton* const help = button({}, "help");
  help->setToolTip(texts[helpCaption]);
  help->setAccessibleName(texts[helpCaption]);
  help->setFixedWidth(36);
  QObject::connect(help, &QPushButton::clicked, [file = texts.helpFile()] { platform::openHelp(file); });
  return help;
}

QPushButton* exitButton(const Texts& texts) {
  return button(texts[exitCaption], "close");
}

QLineEdit* numberBox() {
  static const QRegularExpression SOLONUMERI(QStringLiteral("[0-9]*"));
  QLineEdit* const box = shortBox();
  box->setValidator(new QRegularExpressionValidator(SOLONUMERI, box));
  return box;
}

QLineEdit* counterBox() {
  QLineEdit* const box = shortBox();
  box->setReadOnly(true);
  box->setFocusPolicy(Qt::NoFocus);
  return box;
}

int valueOf(const QLineEdit& box) {
  return static_cast<int>(std::clamp<qint64>(platform::leadingInteger(box.text()), 0, std::numeric_limits<int>::max()));
}

void warn(const Texts& texts, const QString& message, platform::boxes::Icon icon) {
  platform::boxes::show(message, icon, platform::boxes::Buttons::Ok, texts[warningTitle]);
}

}  // namespace logo_loader
