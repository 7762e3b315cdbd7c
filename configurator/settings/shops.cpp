#include "configurator/settings/shops.h"

#include "common/sampleshop.h"
#include "configurator/settings/parameterstore.h"
#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/fileset.h"

namespace configurator {
namespace {

// The two lines of a header that identify the shop.
struct Header {
  Parameter name, taxLine;
};

Header readHeader(ParameterStore& store, const RegisterFacts& facts) {
  constexpr int nameLine = 82;
  return {store.readValue(ParameterKind::Text, nameLine), store.readValue(ParameterKind::Text, facts.taxLine())};
}

Header readFromRegister(Session& session) {
  RegisterParameters ecr(session);
  return readHeader(ecr, session.facts);
}

Header readFromFiles(const Session& session) {
  try {
    platform::finishReplacing(session.configurationFolder);
    FileParameters files(session);
    RegisterFacts facts;
    facts.headerNumbering = files.headerNumbering();
    return readHeader(files, facts);
  } catch (const platform::RunTimeError&) {  // the settings are missing or damaged
    return {};
  }
}

// What identifies a shop: its name without blanks and capitals, and the digits of its tax number. So a shop is
// recognised even if its header is spelled in another way.
struct Identity {
  QString name, taxNumber;
};

Identity identify(QString name, QString taxLine) {
  return {name.remove(u' ').toCaseFolded(), taxLine.removeIf([](QChar each) { return !each.isDigit(); })};
}

// New registers have a sample name and a sample tax number in their header. These identify no shop, so they are left
// out.
Identity identify(const Header& header) {
  Identity identity = identify(header.name.value, header.taxLine.value);
  for (const common::SampleShop& sample : {common::sampleShop, common::sampleShopAbroad}) {
    const Identity nobody = identify(sample.name, sample.taxNumber);
    if (identity.name == nobody.name)
      identity.name.clear();
    if (identity.taxNumber == nobody.taxNumber)
      identity.taxNumber.clear();
  }
  return identity;
}

Shop compare(const QString& stored, const QString& told) {
  if (stored.isEmpty() || told.isEmpty())
    return Shop::Unknown;
  return stored == told ? Shop::Same : Shop::Other;
}

Shop compare(const Session& session, const Header& storedHeader, const Header& toldHeader) {
  const Identity stored = identify(storedHeader);
  const Identity told = identify(toldHeader);
  const bool isItalian = session.language == common::Language::Italian;
  const Shop byNumber = isItalian ? compare(stored.taxNumber, told.taxNumber) : Shop::Unknown;
  return byNumber == Shop::Unknown ? compare(stored.name, told.name) : byNumber;
}

}  // namespace

bool hasTaxNumber(const QString& line) {
  return !identify({.name = {}, .taxLine = {.value = line}}).taxNumber.isEmpty();
}

Shop compareShops(Session& session) {
  const Header stored = readFromFiles(session);
  const auto [name, taxNumber] = identify(stored);
  if (name.isEmpty() && taxNumber.isEmpty())  // the register need not be asked
    return Shop::Unknown;
  return compare(session, stored, readFromRegister(session));
}

std::optional<HeaderChange> findReplacedNumber(Session& session) {
  if (session.language == common::Language::Italian)
    return {};
  const Header stored = readFromFiles(session);
  const Header told = readFromRegister(session);
  const QString own = identify(told).taxNumber;
  const bool isSent = stored.taxLine.code == 0;
  const bool isReplaced = isSent && !own.isEmpty() && own != identify(stored).taxNumber;
  if (!isReplaced || compare(session, stored, told) != Shop::Same)
    return {};
  return HeaderChange{platform::trimBlanks(told.taxLine.value), platform::trimBlanks(stored.taxLine.value)};
}

}  // namespace configurator
