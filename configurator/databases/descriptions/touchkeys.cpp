#include "configurator/databases/descriptions/contents.h"
#include "configurator/databases/descriptions/keys.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

QString knownFont(const QString& answered) {
  const double font = platform::leadingNumber(answered);
  return font >= 0 && font <= keyFontCount - 1 ? answered : QStringLiteral("0");
}

void zeroReservedBytes(platform::Record& preamble) {
  constexpr Place reserved{145, 4};
  preamble.setText(reserved.offset, reserved.width, QString(reserved.width, u'\0'));
}

constexpr Field hiddenFieldOfKey(Place place, const Content& content = {}, Sent sent = Sent::Always) {
  Field field = hiddenField(place, sent);
  field.content = content;
  return field;
}

// clang-format off
constexpr FormatNumber ownNumbers[] = {
    {{Text{1013}}, 12},       // size
    {{Text{287}}, 13},        // font
    {{Text{223}, "_C"}, 14},
    {{Text{223}, "_D"}, 15},
};
constexpr auto numbers = contents::joined(keyNumbers, ownNumbers);

// The workspace does not show touch keys, so these fields need no column there. Only the description has a column,
// because descriptionField() finds the description by its column.
constexpr Field fields[] = {
    hiddenFieldOfKey({0, 2}),                                 // type
    hiddenFieldOfKey({2, 60}, {.coding = withItsBlanks}),     // code
    {{Text{55}}, {62, 36}, Field::FirstColumn, alwaysOnRegister(3), contents::text},  // description
    hiddenFieldOfKey({98, 6}),                                // position
    hiddenFieldOfKey({104, 5}),                               // page
    hiddenFieldOfKey({109, 12}),                              // background
    hiddenFieldOfKey({121, 12}),                              // text colour
    hiddenFieldOfKey({133, 5}),                               // short code
    hiddenFieldOfKey({138, 4}),                               // department
    hiddenFieldOfKey({142, 3}),                               // group
    hiddenFieldOfKey({145, 38}, contents::text),              // the group's descriptor
    hiddenFieldOfKey({183, 4}),                               // size
    hiddenFieldOfKey({187, 10}, {.coding = {.stored = knownFont}}, Sent::Never),  // font
    hiddenField({197, 10}, Sent::Never),
    hiddenField({207, 10}, Sent::Never),
    hiddenField({217, 10}, Sent::Never),
};
// clang-format on

constexpr Caption counts[] = {{Text{1011}}};
constexpr Caption brokeOff{Text{543}, "(TAS) :  %1"};
constexpr ExchangeSet penDrive{
    .structureFile = "DBKeybStruct.txt", .structureNumbers = 13, .recordFile = "DBKeybDesc.csv"};

static_assert(fieldsFillRecord(fields, keyRecordLength));

}  // namespace

constinit const Database touchKeys{
    .names = {.file = datafiles::keyboard,
              .editor = Editor::TouchKeyboard,
              .inLog = "(TAS)",
              .routines = {.module = "R_DBPluIndAcc",
                           .probe = "INFOTASSPECIALPERCLONING",
                           .information = nullptr,
                           .check = nullptr,
                           .load = nullptr,
                           .save = nullptr},
              .download = {.routine = "TRANSFDAECR_TAS_SPECIAL", .refused = keyNotRead, .brokeOff = brokeOff},
              .upload = {.routine = "TRANSFDAFILE_TAS_Special", .refused = keyNotWritten, .brokeOff = brokeOff},
              .unavailable = {.line = {" ", Text{711}, " (", Text{8}, ") "}}},
    .protocol = {.number = 44, .transport = Protocol::Transport::Commands, .probed = true, .needsName = true},
    .file = {.recordLength = keyRecordLength,
             .headerRecords = 6,
             .countsAt = 48,
             .countWidth = 5,
             .spareCount = 12,
             .fillPreamble = zeroReservedBytes},
    .penDrive = &penDrive,
    .format = {.page = {.heading = {Text{696}}},
               .numbers = numbers,
               .totals = {},
               .counts = counts,
               .comparisons = keyComparisons},
    .fields = fields,
    .editing = {},
};

}  // namespace configurator
