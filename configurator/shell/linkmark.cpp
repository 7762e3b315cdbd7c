#include "configurator/shell/linkmark.h"

#include <QHBoxLayout>

#include "configurator/core/link.h"
#include "platform/controls.h"

namespace configurator {
namespace {

constexpr auto linked = Text{165};
constexpr QColor linkColour(0x1b, 0x87, 0x3f);

}  // namespace

LinkMark::LinkMark(Session& session) {
  auto* picture = new QLabel;
  picture->setPixmap(platform::icon("register").pixmap(28, 28));
  auto* word = new QLabel(session.texts.trimmed(linked));
  platform::makeHeading(*word);
  platform::setTextColour(*word, linkColour);
  setToolTip(' ' + session.ModelloCorrente + ' ');
  auto* row = new QHBoxLayout(this);
  row->setContentsMargins(0, 0, 12, 0);
  row->addWidget(picture);
  row->addWidget(word);
  connect(&session.link(), &Link::stateChanged, word, [word, &session] { word->setVisible(session.link().isUp()); });
}

}  // namespace configurator
