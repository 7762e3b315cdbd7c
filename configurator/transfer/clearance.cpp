#include "configurator/transfer/clearance.h"

#include "configurator/core/link.h"

namespace configurator {
namespace {

constexpr auto brokenOffAfterClearing = Text{1223};

}  // namespace

Clearance::Clearance(Session& session) : session_(session) {
  // A lost link ends the program on the spot, and no destructor runs.
  connect(&session.link(), &Link::stateChanged, this, [this] {
    if (!session_.link().isUp())
      tell();
  });
}

Clearance::~Clearance() {
  tell();
}

void Clearance::tell() {
  if (std::exchange(open_, false))
    session_.log.STORICO(session_.texts[brokenOffAfterClearing], historyIn(session_.PercorsoConfigurazione));
}

}  // namespace configurator
