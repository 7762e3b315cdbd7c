#include "configurator/settings/shops.h"

#include <algorithm>

#include "common/sampleshop.h"
#include "configurator/settings/parameterstore.h"
#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/fileset.h"

namespace configurator {
namespace {

// What tells the shop; empty where the header is a new register's, or has not been filled.
QString shopIn(ParameterStore& store, const RegisterFacts& facts, bool isItalian) {
  constexpr int nameLine = 82;
  const int line = isItalian ? facts.taxLine() : nameLine;
  const QString text = platform::trimBlanks(store.readValue(ParameterKind::Text, line).value);
  const bool isSample = text == common::sampleShop.name || text == common::sampleShopAbroad.name;
  return (isItalian ? hasTaxNumber(text) : !isSample) ? text : QString();
}

}  // namespace

// What an empty line has in place of it has no digits.
bool hasTaxNumber(const QString& line) {
  const bool isSample = line == common::sampleShop.taxNumber || line == common::sampleShopAbroad.taxNumber;
  return !isSample && std::ranges::any_of(line, [](QChar each) { return each.isDigit(); });
}

Shop compareShops(Session& session) {
  const bool isItalian = session.language == common::Language::Italian;
  QString stored;
  try {
    platform::finishReplacing(session.configurationFolder);
    FileParameters files(session);
    RegisterFacts facts;
    facts.headerNumbering = files.headerNumbering();
    stored = shopIn(files, facts, isItalian);
  } catch (const platform::RunTimeError&) {  // it has no settings, or damaged ones
  }
  if (stored.isEmpty())
    return Shop::Unknown;
  RegisterParameters ecr(session);
  const QString told = shopIn(ecr, session.facts, isItalian);
  if (told.isEmpty())
    return Shop::Unknown;
  return told.compare(stored, Qt::CaseInsensitive) == 0 ? Shop::Same : Shop::Other;
}

}  // namespace configurator
