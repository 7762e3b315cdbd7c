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
  const bool isSample = text == common::sampleShop || text == common::sampleShopAbroad;
  const bool tells = !isItalian || std::ranges::any_of(text, [](QChar each) { return each.isDigit(); });
  return tells && !isSample ? text : QString();
}

}  // namespace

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
