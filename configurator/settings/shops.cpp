#include "configurator/settings/shops.h"

#include "common/sampleshop.h"
#include "configurator/configurations/seal.h"
#include "configurator/settings/parameterstore.h"
#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/filetransaction.h"

namespace configurator {
namespace {

// The two lines of a header that identify the shop.
struct ShopHeader {
  Parameter name, taxNumberLine;
};

ShopHeader readShopHeader(ParameterStore& store, const RegisterFacts& facts) {
  constexpr int nameId = 82;
  return {store.readValue(ParameterKind::Text, nameId),
          store.readValue(ParameterKind::Text, facts.shopTaxNumberParameterId())};
}

ShopHeader readFromRegister(Session& session) {
  RegisterParameters store(session);
  return readShopHeader(store, session.registerFacts);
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

Identity identityOf(QString name, QString taxNumberLine) {
  return {name.remove(u' ').toCaseFolded(), taxNumberLine.removeIf([](QChar each) { return !each.isDigit(); })};
}

// New registers have a sample name and a sample tax number in their header. These identify no shop, so they are left
// out.
Identity realIdentity(const ShopHeader& header) {
  Identity identity = identityOf(header.name.value, header.taxNumberLine.value);
  for (const common::SampleShop& sample : {common::sampleShop, common::sampleShopAbroad}) {
    const Identity sampleIdentity = identityOf(sample.name, sample.taxNumber);
    if (identity.name == sampleIdentity.name)
      identity.name.clear();
    if (identity.taxNumber == sampleIdentity.taxNumber)
      identity.taxNumber.clear();
  }
  return identity;
}

ShopMatch compare(const QString& configurationShop, const QString& registerShop) {
  if (configurationShop.isEmpty() || registerShop.isEmpty())
    return ShopMatch::Unknown;
  return configurationShop == registerShop ? ShopMatch::Same : ShopMatch::Other;
}

ShopMatch compare(const Session& session, const ShopHeader& configurationHeader, const ShopHeader& registerHeader) {
  const Identity configurationIdentity = realIdentity(configurationHeader);
  const Identity registerIdentity = realIdentity(registerHeader);
  const bool isItalian = session.language == common::Language::Italian;
  const ShopMatch taxNumberMatch =
      isItalian ? compare(configurationIdentity.taxNumber, registerIdentity.taxNumber) : ShopMatch::Unknown;
  return taxNumberMatch == ShopMatch::Unknown ? compare(configurationIdentity.name, registerIdentity.name)
                                              : taxNumberMatch;
}

}  // namespace

bool hasRealTaxNumber(const QString& line) {
  return !realIdentity({.name = {}, .taxNumberLine = {.value = line}}).taxNumber.isEmpty();
}

ShopMatch compareShopWithRegister(Session& session) {
  const ShopHeader configurationHeader = readFromFiles(session);
  const auto [name, taxNumber] = realIdentity(configurationHeader);
  if (name.isEmpty() && taxNumber.isEmpty())  // the register need not be asked
    return ShopMatch::Unknown;
  return compare(session, configurationHeader, readFromRegister(session));
}

std::optional<HeaderChange> findTaxNumberChange(Session& session) {
  if (session.language == common::Language::Italian)
    return {};
  const ShopHeader configurationHeader = readFromFiles(session);
  const ShopHeader registerHeader = readFromRegister(session);
  const QString oldTaxNumber = realIdentity(registerHeader).taxNumber;
  const bool willBeSent = configurationHeader.taxNumberLine.code == 0;
  const bool willBeReplaced =
      willBeSent && !oldTaxNumber.isEmpty() && oldTaxNumber != realIdentity(configurationHeader).taxNumber;
  if (!willBeReplaced || compare(session, configurationHeader, registerHeader) != ShopMatch::Same)
    return {};
  return HeaderChange{platform::trimBlanks(registerHeader.taxNumberLine.value),
                      platform::trimBlanks(configurationHeader.taxNumberLine.value)};
}

bool resetTotals(const QString& folder) {
  if (!platform::fileExists(datafiles::totalizers.pathIn(folder)))
    return false;
  ParameterFile file = ParameterFile::open(ParameterKind::Totalizer, folder);
  // The new checksum would make a damaged file pass for an intact one.
  if (!file.isComplete() || !isIntact(file.recordFile(), datafiles::totalizers.defaultStampOffset))
    return false;
  bool hasChanged = false;
  for (int id = 1, itemCount = file.itemCountInHeader(); id <= itemCount; ++id) {
    const bool isCounted = documents::isDocumentTotalizer(id) || salesTotalIds.contains(id);
    if (!isCounted || file.read(id).value == u"0")
      continue;
    file.setValue(id, "0");
    hasChanged = true;
  }
  if (hasChanged) {
    file.updateDateAndChecksum();
    file.recordFile().save();
  }
  return hasChanged;
}

}  // namespace configurator
