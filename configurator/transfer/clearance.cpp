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
  session_.emptied.clear();
  tell();
}

void Clearance::confirm(const DataFile& file) {
  session_.emptied.insert(file.abbreviation);
}

void Clearance::confirmFormats() {
  for (const DataFile& file : dataFiles())
    if (isFormatted(session_, file))
      confirm(file);
}

void Clearance::tell() {
  if (std::exchange(open_, false))
    session_.log.STORICO(session_.texts[brokenOffAfterClearing], historyIn(session_.PercorsoConfigurazione));
}

bool isFormatted(const Session& session, const DataFile& file) {
  if (file == datafiles::keyboard)
    return session.has(common::TouchKeyTable);
  return file.kind == DataFile::Kind::Database && file.validityRecord != 0 && file != datafiles::barCodePlu;
}

}  // namespace configurator
