#include "configurator/shell/linkindicator.h"

#include <QHBoxLayout>

#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "platform/controls.h"

namespace configurator {
namespace {

constexpr auto linkIsDown = Text{1350};

}  // namespace

LinkIndicator::LinkIndicator(Session& session) {
  auto* picture = new QLabel;
  picture->setPixmap(platform::icon("register").pixmap(28, 28));
  platform::setBoldFont(*stateLabel_);
  setToolTip(' ' + session.modelName + ' ');
  auto* row = new QHBoxLayout(this);
  row->setContentsMargins(0, 0, 12, 0);
  row->addWidget(picture);
  row->addWidget(stateLabel_);
  connect(&session.link(), &Link::stateChanged, this, [this, &session] { showState(session); });
  showState(session);
}

void LinkIndicator::showState(Session& session) {
  const bool isOpen = session.link().isLineOpen();
  stateLabel_->setText(session.texts.trimmed(isOpen ? words::linkIsOn : linkIsDown));
  platform::setTextColour(*stateLabel_, isOpen ? linkUpColour : QColor(platform::colours::grey));
}

}  // namespace configurator
