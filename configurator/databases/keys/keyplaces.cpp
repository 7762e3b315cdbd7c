#include "configurator/databases/keys/keyplaces.h"

#include <set>

#include "configurator/core/rules.h"
#include "configurator/databases/descriptions/barcodeplu.h"

namespace configurator {
namespace {

// A slot is a place on the pages of a department, counted from 1 across all pages.
constexpr int maxSlotCount = 1000;

KeyPlace placeOf(int slot, int keysPerPage) {
  return {.page = (slot - 1) / keysPerPage + 1, .position = (slot - 1) % keysPerPage + 1};
}

int slotOf(KeyPlace place, int keysPerPage) {
  return (place.page - 1) * keysPerPage + place.position;
}

KeyPlace placeOf(const KeyStore& store, int key) {
  return {.page = store.number(key, keyField::page), .position = store.number(key, keyField::position)};
}

void setPlace(KeyStore& store, int key, KeyPlace place) {
  store.setText(key, keyField::page, QString::number(place.page));
  store.setText(key, keyField::position, QString::number(place.position));
}

// Whether a key can call the PLU. The code must fit into the key: a shortened code could be that of another article.
bool suitsKey(const Plu& plu) {
  return !plu.deleted && plu.key.codeType() != CodeType::Scales && plu.key.hasCode() &&
         plu.key.code.size() <= accessKeys.fields[keyField::code].location.width;
}

}  // namespace

void clearAllKeys(KeyStore& store) {
  for (int key = 1; key <= store.count(); ++key)
    store.clearFields(key);
}

void clearPages(KeyStore& store, std::optional<int> department) {
  for (int key = 1; key <= store.count(); ++key)
    if (!department || store.number(key, keyField::department) == *department)
      setPlace(store, key, {});
}

void replaceKeysFromPluList(KeyStore& store, const PluList& pluList, int keysPerPage) {
  std::vector<Plu> suitablePlu;
  for (int row = 1; row <= pluList.count() && std::ssize(suitablePlu) < store.count(); ++row)
    if (Plu plu = pluList.plu(row); suitsKey(plu))
      suitablePlu.push_back(std::move(plu));

  clearAllKeys(store);
  std::map<int, int> takenSlotCounts;  // how many slots are taken in each department
  for (int key = 1; const Plu& plu : suitablePlu) {
    store.setText(key, keyField::type, plu.key.type + ' ');
    store.setText(key, keyField::code, plu.key.code);
    store.setText(key, keyField::description, shortened(plu.texts[pluField::description], store.maxTextLength()));
    store.setText(key, keyField::shortCode, QString::number(key));
    store.setText(key, keyField::department, plu.texts[pluField::department]);
    if (const int department = store.number(key, keyField::department);
        department != 0 && takenSlotCounts[department] < maxSlotCount)
      setPlace(store, key, placeOf(++takenSlotCounts[department], keysPerPage));
    ++key;
  }
}

std::optional<KeyPlace> firstFreePlace(const KeyStore& store, int department, int keyToPlace, int keysPerPage) {
  std::set<int> takenSlots;
  for (int key = 1; key <= store.count(); ++key) {
    const KeyPlace place = placeOf(store, key);
    if (key != keyToPlace && store.number(key, keyField::department) == department && place.page != 0 &&
        place.position != 0)
      takenSlots.insert(slotOf(place, keysPerPage));
  }
  for (int slot = 1; slot <= maxSlotCount; ++slot)
    if (!takenSlots.contains(slot))
      return placeOf(slot, keysPerPage);
  return {};
}

std::vector<int> keysOnPage(const KeyStore& store, int department, int page, int keysPerPage) {
  std::vector<int> keys(static_cast<std::size_t>(keysPerPage));
  for (int key = 1; key <= store.count(); ++key) {
    const KeyPlace place = placeOf(store, key);
    const bool isOnPage = store.number(key, keyField::department) == department && place.page == page;
    if (isOnPage && place.position >= 1 && place.position <= keysPerPage)
      keys[std::size_t(place.position - 1)] = key;
  }
  return keys;
}

void moveKey(KeyStore& store, const std::vector<int>& pageKeys, int oldPositionNumber, int newPositionNumber) {
  for (const auto& [oldPosition, newPosition] :
       {std::pair(oldPositionNumber, newPositionNumber), std::pair(newPositionNumber, oldPositionNumber)})
    if (const int key = pageKeys.at(std::size_t(oldPosition - 1)); key != 0)
      store.setText(key, keyField::position, QString::number(newPosition));
}

}  // namespace configurator
