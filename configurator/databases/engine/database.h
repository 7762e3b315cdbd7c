#pragma once

namespace configurator {

// Everything that sets one register database apart, as constant tables; see description.h.
struct Database;
extern const Database departments;
extern const Database payments;
extern const Database vatRates;
extern const Database hourBands;
extern const Database merchandiseGroups;
extern const Database discounts;
extern const Database tickets;
extern const Database internalPlus;
extern const Database promotions;
extern const Database operators;
extern const Database customerAccounts;
extern const Database barCodePlus;  // found by their codes: barcodes/ reads, writes and moves them
extern const Database accessKeys;   // keys/ moves these two, and edits the first
extern const Database touchKeys;

}  // namespace configurator
