#pragma once

#include <QString>
#include <span>

namespace common {

// What distinguishes the register models. Conditions in the programs usually ask for a trait, not for a list of models.
enum Trait : quint32 {
  Touch = 1u << 0,               // has an on-screen keyboard and no key lock
  International = 1u << 1,       // sold outside Italy; its language must be that of the program
  Operators = 1u << 2,           // has a database of operators, and reports whose shift is still open
  ReportsRelease = 1u << 3,      // reports the release of its firmware
  FormatQuery = 1u << 4,         // may answer the commands for the formats of databases
  ExternalLink = 1u << 5,        // can be worked on only while its external link is switched on
  PenDrive = 1u << 6,            // exchanges its configuration by pen drive
  ParameterTables = 1u << 7,     // has function levels, tables and modifiers
  EndOfWorkStep = 1u << 8,       // may ask to be told when the work on it is over
  ExtendedCharacters = 1u << 9,  // accepts accented letters even if the program speaks Italian
  CustomerDatabases = 1u << 10,  // has customer accounts, promotions and tickets
  MerchandiseGroups = 1u << 11,
  ReaderConnection = 1u << 12,  // a bar-code reader can be connected to it
  TwoVariants = 1u << 13,       // comes in two variants, and reports which one it is
  TouchKeyTable = 1u << 14,     // has its touch keys in a table of pages; a touch model without one has no keys to edit
  AcceptsParameterTables = 1u << 15,  // accepts uploads of its parameter tables
  TwoNames = 1u << 16,                // one printer sold under two names, each of which is accepted for the other
  AccountsDownloadOnly = 1u << 17,
  FiscalPrinter = 1u << 18,      // not a register, but a printer that a computer uses
  ReservedDiscounts = 1u << 19,  // reserves the last discount or mark-up of each kind for itself
  PromotionQuery = 1u << 20,     // may report how many promotions it has
  AdditionalPlu = 1u << 21,      // has a second database of PLUs, which the PLU manager saves and restores
  FixedPluFormat = 1u << 22,     // the format of its second PLU database cannot be changed
};

// A model's printer and the paper for which its logos are made. Some printers take narrow or wide paper. Which of the
// two is in the printer shows in the line lengths that the register reports for its fonts: narrowLineLengths or
// wideLineLengths.
struct Printer {
  int logoWidth = 0;  // in dots; 0: no logos can be made for this printer
  int wideLogoWidth = 0;
  const char* narrowLineLengths = nullptr;
  const char* wideLineLengths = nullptr;
  bool isReceiptOnly = false;  // has no journal, even if it reports one
};

// What fits on a touch model's screen.
struct Screen {
  int accessKeyCount = 15;       // indirect-access keys on a page
  int accessKeyColumnCount = 3;  // how many of them are side by side
  int positionCount = 20;        // places for keys on a page of the keyboard
  int additionalKeyCount = 11;   // keys around the pages of the keyboard
};

// The board inside a model. A register reports the name of its board, but the programs and their files use the name
// under which the model is sold.
struct Board {
  const char* name;               // "KRV4100"
  double firstRecentVersion = 0;  // from this version on the firmware counts as recent; 0: it never does
  const char* alias = nullptr;    // another name that some boards report; null: there is none
};

struct RegisterModel {
  const char* name;         // as on the command line: "VELMORA 240"
  const char* nameInFiles;  // as the configurator writes it into its files: "Velmora 240"
  Board board;
  int code;                                // stands in line 1 of Ref.txt in its configurations
  const char* defaultConfigurationSuffix;  // the end of its default configuration's name; null: there is none
  quint32 traits;
  Printer printer = {};
  Screen screen = {};

  bool has(Trait trait) const { return (traits & trait) != 0; }
  QString title() const;  // what the user reads: "QLP60 Fiscale" for both printers of that name
};

const RegisterModel* findModel(QStringView name);  // exact name; null: there is no such model
bool modelHas(QStringView name, Trait trait);      // false for an unknown name

std::span<const RegisterModel> allModels();
std::span<const RegisterModel> configurableModels();  // the configurator works with these; the others are for the tools

}  // namespace common
