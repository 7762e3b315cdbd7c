#pragma once

namespace configurator {

// The register's databases, each described by constant tables. description.h explains these tables.
struct Database;
extern const Database departments;
extern const Database payments;
extern const Database vatRates;
extern const Database hourBands;
extern const Database merchandiseGroups;
extern const Database discounts;
extern const Database tickets;
extern const Database internalPlu;
extern const Database promotions;
extern const Database operators;
extern const Database customerAccounts;
extern const Database barCodePlu;  // these PLUs have codes instead of numbers; barcodes/ reads and sends them
extern const Database accessKeys;  // keys/ transfers and edits them
extern const Database touchKeys;

}  // namespace configurator
