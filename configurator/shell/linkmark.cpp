#include "configurator/shell/linkmark.h"

#include <QHBoxLayout>

#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "platform/controls.h"

namespace configurator {
namespace {

constexpr auto linkIsDown = Text{1350};

}  // namespace

LinkMark::LinkMark(Session& session) {
  auto* picture = new QLabel;
  picture->setPixmap(platform::icon("register").pixmap(28, 28));
  platform::makeHeading(*word_);
  setToolTip(' ' + session.modelName + ' ');
  auto* row = new QHBoxLayout(this);
  row->setContentsMargins(0, 0, 12, 0);
  row->addWidget(picture);
  row->addWidget(word_);
  connect(&session.link(), &Link::stateChanged, this, [this, &session] { showState(session); });
  showState(session);
}

void LinkMark::showState(Session& session) {
  const bool up = session.link().isLineOpen();
  word_->setText(session.texts.trimmed(up ? words::linkIsOn : linkIsDown));
  platform::setTextColour(*word_, up ? linkUpColour : QColor(platform::colours::grey));
}

}  // namespace configurator
