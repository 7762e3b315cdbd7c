#include "configurator/settings/shops.h"

#include "common/sampleshop.h"
#include "configurator/settings/parameterstore.h"
#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/fileset.h"

namespace configurator {
namespace {

// The two lines of a header that identify the shop.
struct ShopHeader {
  Parameter name, taxLine;
};

ShopHeader readShopHeader(ParameterStore& store, const RegisterFacts& facts) {
  constexpr int nameLine = 82;
  return {store.readWithoutLimits(ParameterKind::Text, nameLine),
          store.readWithoutLimits(ParameterKind::Text, facts.shopTaxNumberParameterId())};
}

ShopHeader readFromRegister(Session& session) {
  RegisterParameters ecr(session);
  return readShopHeader(ecr, session.facts);
}

ShopHeader readFromFiles(const Session& session) {
  try {
    platform::recoverInterruptedCommit(session.configurationFolder);
    FileParameters files(session);
    RegisterFacts facts;
    facts.receiptHeaderLineCount = files.receiptHeaderLineCount();
    return readShopHeader(files, facts);
  } catch (const platform::RunTimeError&) {  // the settings are missing or damaged
    return {};
  }
}

// What identifies a shop: its name in lower case and without blanks, and the digits of its tax number. So capital
// letters and blanks make no difference.
struct Identity {
  QString name, taxNumber;
};

Identity identityOf(QString name, QString taxLine) {
  return {name.remove(u' ').toCaseFolded(), taxLine.removeIf([](QChar each) { return !each.isDigit(); })};
}

// New registers have a sample name and a sample tax number in their header. These identify no shop, so they are left
// out.
Identity realIdentity(const ShopHeader& header) {
  Identity identity = identityOf(header.name.value, header.taxLine.value);
  for (const common::SampleShop& sample : {common::sampleShop, common::sampleShopAbroad}) {
    const Identity nobody = identityOf(sample.name, sample.taxNumber);
    if (identity.name == nobody.name)
      identity.name.clear();
    if (identity.taxNumber == nobody.taxNumber)
      identity.taxNumber.clear();
  }
  return identity;
}

ShopMatch compare(const QString& stored, const QString& reported) {
  if (stored.isEmpty() || reported.isEmpty())
    return ShopMatch::Unknown;
  return stored == reported ? ShopMatch::Same : ShopMatch::Other;
}

ShopMatch compare(const Session& session, const ShopHeader& storedHeader, const ShopHeader& reportedHeader) {
  const Identity stored = realIdentity(storedHeader);
  const Identity reported = realIdentity(reportedHeader);
  const bool isItalian = session.language == common::Language::Italian;
  const ShopMatch byNumber = isItalian ? compare(stored.taxNumber, reported.taxNumber) : ShopMatch::Unknown;
  return byNumber == ShopMatch::Unknown ? compare(stored.name, reported.name) : byNumber;
}

}  // namespace

bool hasRealTaxNumber(const QString& line) {
  return !realIdentity({.name = {}, .taxLine = {.value = line}}).taxNumber.isEmpty();
}

ShopMatch compareShopWithRegister(Session& session) {
  const ShopHeader stored = readFromFiles(session);
  const auto [name, taxNumber] = realIdentity(stored);
  if (name.isEmpty() && taxNumber.isEmpty())  // the register need not be asked
    return ShopMatch::Unknown;
  return compare(session, stored, readFromRegister(session));
}

std::optional<HeaderChange> findTaxNumberChange(Session& session) {
  if (session.language == common::Language::Italian)
    return {};
  const ShopHeader stored = readFromFiles(session);
  const ShopHeader reported = readFromRegister(session);
  const QString own = realIdentity(reported).taxNumber;
  const bool isSent = stored.taxLine.code == 0;
  const bool isReplaced = isSent && !own.isEmpty() && own != realIdentity(stored).taxNumber;
  if (!isReplaced || compare(session, stored, reported) != ShopMatch::Same)
    return {};
  return HeaderChange{platform::trimBlanks(reported.taxLine.value), platform::trimBlanks(stored.taxLine.value)};
}

}  // namespace configurator
