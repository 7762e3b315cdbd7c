#pragma once

#include <QString>
#include <span>

namespace common {

// What sets register models apart. A condition in the programs asks for one of these, never for a list of names.
enum Trait : quint32 {
  Touch = 1u << 0,               // on-screen keyboard, key turns arrive as messages, configurations on a pen drive
  International = 1u << 1,       // sold outside Italy: its language must be the program's
  Operators = 1u << 2,           // has that database, and tells in its state who has not closed his shift
  ReleaseAsked = 1u << 3,        // tells its firmware release
  FormatQuery = 1u << 4,         // may answer the database format commands
  ExternalLink = 1u << 5,        // wants its external link switched on and off
  PenDrive = 1u << 6,            // writes its configuration on a pen drive
  ParameterTables = 1u << 7,     // function levels, tables, variants
  ClosingStep = 1u << 8,         // wants to be told that the work is over
  ExtendedCharacters = 1u << 9,  // takes accented letters in Italian too
  CustomerDatabases = 1u << 10,  // customer accounts, promotions, tickets
  MerchandiseGroups = 1u << 11,  // has that database
  ReaderConnection = 1u << 12,   // the place of its bar-code reader is a setting
  TwoVariants = 1u << 13,        // works in one of two ways, which it tells when the link opens
  TouchKeyTable = 1u << 14,      // its keys lie in a table of pages; a touch model without one has no keys to edit
  TakesParameters = 1u << 15,    // takes its parameter tables back from a configuration
  TwoNames = 1u << 16,           // one printer sold under two names, which stand for each other
  KeepsAccounts = 1u << 17,      // tells its customer accounts, and does not take them back
  FiscalPrinter = 1u << 18,      // a printer that works for a computer, not a register
  ReservedDiscounts = 1u << 19,  // the last discount or mark-up of each form is the register's own
  PromotionQuery = 1u << 20,     // may tell how many promotions it has
  AdditionalPlus = 1u << 21,     // a second database of articles
  FixedPluFormat = 1u << 22,     // whose format is the register's own, so that it is only saved and restored
};

// What a model's printer makes of logos. Some take two kinds of paper, and tell which by the characters on a line.
struct Printer {
  int logoWidth = 0;  // in dots; 0: no logos are made for it
  int wideLogoWidth = 0;
  const char* narrowLines = nullptr;
  const char* wideLines = nullptr;
  bool receiptOnly = false;  // has no journal, whatever it says of its stations
};

// What fits on a touch model's screen.
struct Screen {
  int accessKeys = 15;      // on a page of indirect-access keys,
  int accessColumns = 3;    // so many of them side by side
  int positions = 20;       // on a page of the keyboard
  int additionalKeys = 11;  // around that
};

// A register reports the name of its board; the programs and their files speak of the model that is sold.
struct Board {
  const char* name;                 // "KRV4100"
  double recent = 0;                // its firmware is a recent one from this version on
  const char* otherName = nullptr;  // some were made under another
};

struct RegisterModel {
  const char* name;      // as on the command line: "VELMORA 240"
  const char* spelling;  // as the configurator writes it into its files: "Velmora 240"
  Board board;
  int code;              // of its configurations, line 1 of Ref.txt
  const char* defaults;  // the end of its default configuration's name; null: it has none
  quint32 traits;
  Printer printer = {};
  Screen screen = {};

  bool has(Trait trait) const { return (traits & trait) != 0; }
  QString title() const;  // what the user reads: "QLP60 Fiscale" for both printers of that name
};

const RegisterModel* findModel(QStringView name);  // exact name, null when there is none
bool modelHas(QStringView name, Trait trait);      // false for an unknown name

std::span<const RegisterModel> allModels();
std::span<const RegisterModel> configurableModels();  // the configurator works with these; the others are for the tools

}  // namespace common
