#pragma once

#include <optional>

#include "configurator/databases/barcodes/plulist.h"
#include "configurator/databases/keys/keystore.h"

// Where the indirect-access keys stand. Each department has pages of its own, with so many keys on a page.
namespace configurator {

struct KeyPlace {
  int page;  // both from 1
  int position;
};

void resetKeys(KeyStore& store);
void clearPlaces(KeyStore& store, std::optional<int> department = {});  // none: of all keys

// In place of all keys, one for each PLU that a key can call, as far as they go. What fails leaves the store as it was.
void placePlus(KeyStore& store, const PluList& plus, int perPage);

// None when the department's pages are full. The key that looks for a place is not in its own way.
std::optional<KeyPlace> firstFreePlace(const KeyStore& store, int department, int ownKey, int perPage);

// The key at each position, 0 where there is none. Of two at one position the later one is seen.
std::vector<int> keysOnPage(const KeyStore& store, int department, int page, int perPage);
void moveKey(KeyStore& store, const std::vector<int>& page, int from, int to);  // a key that is there takes its place

}  // namespace configurator
