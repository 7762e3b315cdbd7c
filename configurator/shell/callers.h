#pragma once

// The values of opener: whose help is shown, and what a window that can do several things is for.
namespace configurator::caller {

enum Code : int {
  none = 0,
  departments = 1,
  internalPlus = 3,
  payments = 4,
  vatRates = 5,
  hourBands = 7,
  merchandiseGroups = 9,
  discounts = 10,
  operators = 11,
  customerAccounts = 12,
  promotions = 13,
  tickets = 14,
  transfer = 15,
  receiptLayout = 18,
  keyboard = 20,
  otherSettings = 21,
  exportConfiguration = 23,
  importConfiguration = 24,
  workspace = 25,
  receiptLayoutOpener = 26,
  pluSelection = 27,
  barcodeLookUp = 28,
  barcodePluHelp = 29,
  indirectAccessGrid = 31,
  indirectAccessKey = 32,
  exportCsv = 33,
  importCsv = 35,
  touchKeyboardChoice = 36,
  touchKeyboard = 37,
  importMask = 38,
  barcodePluSecondHelp = 39,
  copyDatabases = 40,
  permissionLevels = 41,
  tableNames = 42,
  variants = 43,
};

}  // namespace configurator::caller
