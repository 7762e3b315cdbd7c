#include "configurator/core/rules.h"
#include "configurator/core/session.h"
#include "configurator/databases/engine/format.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

// A rate that can be used is programmed: the first of the flags, which are the partner, says so.
void checkRate(Check& check) {
  rules::checkAmount(check);
  QString& value = check.entry.typed;
  if (value.isEmpty() || !check.entry.fault.isEmpty())
    return;
  const double highest = check.session.language == common::Language::Italian ? 99.99 : 99.98;
  if (platform::strictNumber(value) > highest || VALOREREGOLAC(value))
    check.refuse(Text{843});
  else
    check.partner.typed = QString::number(check.partner.typed.toInt() | 1);
}

// The last rates of these models belong to the register; one of the models lets them be changed over a link.
bool isLocked(const Session& session, const Format& format, Address rate) {
  constexpr int firstLocked = 8;
  const bool locks =
      session.has(common::International) || (format.fromFile && session.ModelloCorrente == u"VELMORA 4200ITB");
  return locks && rate.number >= firstLocked;
}

// clang-format off
constexpr FormatNumber format[] = {
    {{Text{250}}, 1},        // 1 decimals
    {{Text{697}}, 2},        // 2 length of the description
    {{Text{179}}, 3},        // 3 digits of a rate
    {{Text{163}}, 4},        // 4 flags
    {{Text{223}, " A"}, 5},  // 5 Info A
    {{Text{223}, " B"}, 6},  // 6 Info B
};

constexpr Field fields[] = {
    // caption          place column kept by rule, partner, row
    {{Text{60}},        {0, 30},  2, {2}, rules::description},  // description
    {{Text{179}},       {30, 16}, 3, {},  {checkRate}, +1},     // rate
    {{Text{163}},       {46, 8},  6, {4}, rules::flags},        // flags
    {{Text{223}, " A"}, {54, 16}, 4, {5}},                      // Info A
    {{Text{223}, " B"}, {70, 16}, 5, {6}},                      // Info B
};

constexpr TotalNumbers totals[] = {
    {{Text{208}}, 1, true},
    {{Text{864}}, 1, true},
    {{Text{985}}, 1, true},
    {{Text{734}}, 1, true},
    {{Text{969}}, 1, true},
    {{Text{986}}, 2},
    {{Text{987}}, 2},
    {{Text{702}, "A"}, 1, true},
    {{Text{702}, "B"}, 1, true},
    {{Text{702}, "C"}, 2},
    {{Text{702}, "D"}, 2},
};
// clang-format on

constexpr Caption counts[] = {{Text{982}}, {Text{983}}};
constexpr Text flags[] = {Text{439}};
constexpr const char* exchangeCopies[] = {"DbVatReceiptDesc.csv", "DbVatInvoiceDesc.csv"};

constexpr Comparison comparisons[] = {
    {Comparison::What::Count, 1, 1},
    {Comparison::What::Count, 0, 2},
    {Comparison::What::FormatNumber, 3, 6},
};

constexpr Information information{.numbers = 6, .totals = 8, .counts = 38};
constexpr int recordLength = 90;
static_assert(fillRecord(fields, recordLength) && nameTotals(totals, information));

}  // namespace

constinit const Database vatRates{
    .number = devices::Database::IVA,
    .transport = Database::Transport::DatabaseTransfer,
    .type = 1,
    .information = information,
    .file = datafiles::vatRates,
    .nameInLog = "Iva",
    .window = "DBIVA",
    .routines = {.module = "R_DBIVA",
                 .download = "TRANSFERDAECR_IVA",
                 .upload = "TRANSFERDAFILE_IVA",
                 .probe = "INFOIVAPERCLONING",
                 .information = "INFOIVA",
                 .check = "CONTROLLODATIIVA",
                 .load = "LEGGIIVA_DAFILE",
                 .save = "SCRIVIIVASUFILE"},
    .record = Text{116},
    .CodiceChiamante = 5,
    .recordLength = recordLength,
    .headerRecords = 2,
    .structureFile = "DbVatStruct.txt",
    .structureNumbers = 4,
    .exchangeFile = "DbVatTicketDesc.csv",
    .exchangeCopies = exchangeCopies,
    .format = format,
    .listedNumbers = 1,
    .amountDigits = 3,
    .totals = totals,
    .counts = counts,
    .comparisons = comparisons,
    .fields = fields,
    .flags = flags,
    .linkedFlags = 2,
    .ownRecords = 1,
    .isLocked = isLocked,
    .flagsToRegister = "1",
    .capitalsFromEditor = "R2.1.0",
};

}  // namespace configurator
