#include "configurator/databases/descriptions/contents.h"
#include "configurator/databases/descriptions/keys.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

QString toValidFont(const QString& text) {
  const double font = platform::leadingNumber(text);
  return font >= 0 && font <= keyFontCount - 1 ? text : QStringLiteral("0");
}

void zeroReservedBytes(platform::Record& preamble) {
  constexpr Location reserved{145, 4};
  preamble.setText(reserved.offset, reserved.width, QString(reserved.width, u'\0'));
}

constexpr Field hiddenKeyField(Location location, const Content& content = {}, Sent sent = Sent::Always) {
  Field field = hiddenField(location, sent);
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
    hiddenKeyField({0, 2}),                                 // type
    hiddenKeyField({2, 60}, {.coding = endMarkCoding}),     // code
    {{Text{55}}, {62, 36}, Field::FirstColumn, alwaysOnRegister(3), contents::text},  // description
    hiddenKeyField({98, 6}),                                // position
    hiddenKeyField({104, 5}),                               // page
    hiddenKeyField({109, 12}),                              // background
    hiddenKeyField({121, 12}),                              // text colour
    hiddenKeyField({133, 5}),                               // short code
    hiddenKeyField({138, 4}),                               // department
    hiddenKeyField({142, 3}),                               // group
    hiddenKeyField({145, 38}, contents::text),              // the group's descriptor
    hiddenKeyField({183, 4}),                               // size
    hiddenKeyField({187, 10}, {.coding = {.encode = toValidFont}}, Sent::Never),  // font
    hiddenField({197, 10}, Sent::Never),
    hiddenField({207, 10}, Sent::Never),
    hiddenField({217, 10}, Sent::Never),
};
// clang-format on

constexpr Caption counts[] = {{Text{1011}}};
constexpr Caption abortText{Text{543}, "(TAS) :  %1"};
constexpr ExchangeFiles exchangeFiles{
    .formatFile = "DBKeybStruct.txt", .formatNumberCount = 13, .recordFile = "DBKeybDesc.csv"};

static_assert(fieldsFillRecord(fields, keyRecordLength));

}  // namespace

constinit const Database touchKeys{
    .dataFile = datafiles::keyboard,
    .editorId = Editor::TouchKeyboard,
    .reportTexts =
        {.failureSuffix = "(TAS)",
         .routines = {.module = "R_DBPluIndAcc",
                      .probe = "INFOTASSPECIALPERCLONING",
                      .readFormat = nullptr,
                      .check = nullptr,
                      .load = nullptr,
                      .save = nullptr},
         .download = {.routine = "TRANSFDAECR_TAS_SPECIAL", .refusalText = keyNotRead, .abortText = abortText},
         .upload = {.routine = "TRANSFDAFILE_TAS_Special", .refusalText = keyNotWritten, .abortText = abortText},
         .unavailable = {.line = {" ", Text{711}, " (", Text{8}, ") "}}},
    .protocol = {.number = 44, .transport = Protocol::Transport::Commands, .hasProbe = true, .needsName = true},
    .fileLayout = {.recordLength = keyRecordLength,
                   .headerRecordCount = 6,
                   .countsOffset = 48,
                   .countWidth = 5,
                   .spareByteCount = 12,
                   .fillPreamble = zeroReservedBytes},
    .exchangeFiles = &exchangeFiles,
    .formatTable = {.page = {.heading = {Text{696}}},
                    .numbers = numbers,
                    .totals = {},
                    .countCaptions = counts,
                    .comparisons = keyComparisons},
    .fields = fields,
    .editor = {},
};

}  // namespace configurator
