#pragma once

#include "configurator/core/session.h"

namespace configurator {

class PluFiles;

bool anyStockDiffersFromRegister(Session& session, const PluFiles& files, const std::vector<int>& recordNumbers);
// Whether any PLU has a different stock on the register than in the open configuration. If the register keeps no stock,
// the result is false. Otherwise, if the configuration has more than maxQuestions PLUs, the result is true, because
// comparing them all would take too long.
bool anyStockDiffersFromRegister(Session& session);

}  // namespace configurator
