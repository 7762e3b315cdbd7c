#pragma once

#include <optional>

#include "configurator/databases/barcodes/plulist.h"
#include "configurator/databases/keys/keystore.h"

// Where the indirect-access keys, each of which calls a PLU, stand on the register's touch screen. Each department has
// its own pages of such keys.
namespace configurator {

struct KeyPlace {
  int page;  // page and position count from 1; 0: the key has no place
  int position;
};

void clearAllKeys(KeyStore& store);
// Takes the department's keys off their pages. nullopt: takes all keys off their pages.
void clearPages(KeyStore& store, std::optional<int> department = {});

// Clears all keys, then assigns a key to each PLU that a key can call, until no keys are left. A failure leaves the
// store unchanged.
void replaceKeysFromPluList(KeyStore& store, const PluList& pluList, int keysPerPage);

// Returns the first free place on the department's pages, or nullopt if the pages are full. The present place of
// keyToPlace counts as free.
std::optional<KeyPlace> firstFreePlace(const KeyStore& store, int department, int keyToPlace, int keysPerPage);

// Returns the number of the key at each position of the page, or 0 for a free position. Of two keys with the same
// position, the one with the higher number counts.
std::vector<int> keysOnPage(const KeyStore& store, int department, int page, int keysPerPage);
// Moves a key to another position on its page. If there is a key at the new position, the two keys change places.
// `pageKeys` is the result of keysOnPage().
void moveKey(KeyStore& store, const std::vector<int>& pageKeys, int oldPositionNumber, int newPositionNumber);

}  // namespace configurator
