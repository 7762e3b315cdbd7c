#include "configurator/workspace/tabs.h"

#include <numeric>

#include "configurator/core/datawords.h"
#include "configurator/keyboard/touch/departmentkeys.h"
#include "platform/errors.h"

namespace configurator {
namespace {

using enum Column::Style;
using RowStyle = Tab::RowStyle;

constexpr auto halo = Text{153};
constexpr auto lalo = Text{154};
constexpr auto recyclingFee = Text{158};
constexpr auto value = Text{179};
constexpr auto promotionNumber = Text{724};
constexpr auto promotionType = Text{726};

// clang-format off
constexpr Column departmentColumns[] = {
    {{words::description}, 3000, PlainText},
    {{words::price, "1"}, 1000}, {{words::price, "2"}, 1000}, {{words::price, "3"}, 1000}, {{words::price, "4"}, 1000},
    {{Text{746}}, 1300},  // VAT of goods
    {{Text{747}}, 600},   // VAT of services
    {{Text{155}}, 1500},  // merchandise group
    {{halo}, 1000}, {{lalo}, 1000},
    {{promotionType}, 1500}, {{promotionNumber}, 1500},
    {{recyclingFee}, 1000},
    {{Text{748}}, 1300}, {{Text{146}}, 1300},  // discount: type and number
    {{Text{750}}, 1300}, {{Text{749}}, 1300},  // mark-up: type and number
    {{words::flags}, 1000, Number, "0"},
    {{"Stock"}, 800, Number},
};
constexpr Column internalPluColumns[] = {
    {{words::description}, 3000, PlainText},
    {{words::price, "1"}, 1000}, {{words::price, "2"}, 1000}, {{words::price, "3"}, 1000}, {{words::price, "4"}, 1000},
    {{Text{61}}, 1700},  // department
    {{Text{723}}, 800},  // logo
    {{promotionNumber}, 1200},
    {{halo}, 1000}, {{lalo}, 1000},
    {{promotionType}, 1700},
    {{recyclingFee}, 1000},
    {{Text{159}}, 1700}, {{Text{160}}, 1700},  // discount: type and number
    {{Text{161}}, 1700}, {{Text{162}}, 1700},  // mark-up: type and number
    {{words::flags}, 1000, Number},
    {{"Stock"}, 800},
};
constexpr Column vatColumns[] = {
    {{words::description}, 3000, PlainText},
    {{value}, 1000},
    {{words::information, "A"}, 1000, PlainText}, {{words::information, "B"}, 1000, PlainText},
    {{words::flags}, 1000, NumberInFile},
};
constexpr Column paymentColumns[] = {
    {{words::description}, 3000, PlainText},
    {{Text{250}}, 1200},  // decimals
    {{Text{249}}, 1500},  // rounding
    {{Text{248}}, 1000},  // exchange rate
    {{Text{1072}, " PAY"}, 2000}, {{Text{1073}, " PAY"}, 2050},  // change: its type and form
    {{halo}, 800}, {{lalo}, 800},
    {{words::information, "A"}, 1000, PlainText}, {{words::information, "B"}, 1000, PlainText}, {{words::information, "C"}, 1000, PlainText},
    {{words::flags}, 600, Number},
};
constexpr Column groupColumns[] = {
    {{words::description}, 2800, PlainText},
    {{words::information, "A"}, 1500, PlainText},
    {{words::flags}, 1000, NumberInFile},
};
constexpr Column discountColumns[] = {
    {{words::description}, 3000, PlainText},
    {{value}, 1500, StoredNumber, "0"},
    {{words::information, "A"}, 1000, PlainText}, {{words::information, "B"}, 1000, PlainText},
    {{words::flags}, 1000, NumberInFile},
};
constexpr Column operatorColumns[] = {
    {{words::description}, 3000,    PlainText},
    {{Text{753}}, 1200, PlainText}, // secret code
    {{Text{222}}, 1300},            // level
    {{words::information, "B"}, 1000}, {{words::information, "C"}, 1000}, {{words::information, "D"}, 800}, {{words::information, "E"}, 800},
    {{words::flags}, 1000, Centred, "0"},
};
constexpr Column accountColumns[] = {
    {{words::description, " R1"}, 3400, PlainText}, {{words::description, " R2"}, 2400, PlainText},
    {{Text{756}}, 1600, PlainText},            // tax code
    {{Text{443}}, 1000},                       // credit limit
    {{Text{755}}, 1200},                       // price list
    {{Text{757}}, 1300}, {{Text{446}}, 1000},  // discount: type and entry
    {{Text{725}}, 1500}, {{Text{754}}, 1600},  // promotion: type and number
    {{words::information, "A"}, 900, PlainText}, {{words::information, "B"}, 900, PlainText}, {{words::information, "C"}, 900, PlainText}, {{words::information, "D"}, 900, PlainText},
    {{words::flags}, 1000},
};
constexpr Column promotionColumns[] = {
    {{words::descriptionColumn, "1"}, 2400, PlainText}, {{words::descriptionColumn, "2"}, 2400, PlainText},
    {{words::descriptionColumn, "3"}, 2400, PlainText}, {{words::descriptionColumn, "4"}, 2400, PlainText},
    {{words::flags}, 800, Number},
    {{Text{759}}, 1600, Number}, {{Text{760}}, 1600, Number},  // ceiling and threshold
    {{words::information, "A"}, 900}, {{words::information, "B"}, 900}, {{words::information, "C"}, 900}, {{words::information, "D"}, 900},
    {{words::information, "E"}, 900, Number}, {{words::information, "F"}, 900, Number}, {{words::information, "G"}, 900, Number}, {{words::information, "H"}, 900, Number},
};
constexpr Column ticketColumns[] = {
    {{words::description}, 3000,    PlainText},
    {{Text{758}}, 1200, PlainText}, // company
    {{Text{404}}, 1000},            // denomination
    {{words::information, "A"}, 1000, PlainText}, {{words::information, "B"}, 1000, PlainText}, {{words::information, "C"}, 1000, PlainText}, {{words::information, "D"}, 1000, PlainText},
    {{words::flags}, 1000, Centred, "0"},
};
// clang-format on

bool isSessionModel(const TabRow& row, QStringView model) {
  return row.context.session.modelName == model;
}

RowStyle blankIf(bool isReserved) {
  return isReserved ? RowStyle::Blank : RowStyle::Normal;
}

template <int typeCount>
int rowCountOfFirstTypes(const Session&, const Format& format) {
  const auto counts = std::span(format.counts).subspan(1, std::min(typeCount, format.counts.front()));
  return std::reduce(counts.begin(), counts.end());
}

// Returns how many rows the list of VAT rates has. The rate that is reserved for the register is left out, except on a
// pen drive, where it has an empty row.
int vatRowCount(const Session& session, const Format& format) {
  return format.counts.back() - (session.isOnPenDrive() ? 0 : vatRates.formatTable.reservedRecordCount);
}

bool isReservedVatRate(const TabRow& row) {
  return row.context.session.isOnPenDrive() && row.number == row.context.format.counts.back();
}

RowStyle paymentStyle(const TabRow& row) {
  constexpr int cash = 1, usedFormCount = 6, maxFormCount = 11;
  const bool isSpare =
      row.context.format.counts[cash] == maxFormCount && row.number > usedFormCount && row.number <= maxFormCount;
  return isSpare ? RowStyle::Disabled : RowStyle::Normal;
}

// Whether a discount is reserved for the register. Models that reserve discounts usually reserve the last one of each
// type. If `assumesSevenPerType` is true, every seventh row counts as the last of its type, whatever sizes the file
// has.
bool isReservedDiscount(const TabRow& row, bool assumesSevenPerType) {
  constexpr int discountsPerType = 7, typeCount = 4;
  if (isSessionModel(row, u"VELMORA DART"))
    return row.number == 3 || row.number == 4;
  if (!row.context.session.has(common::ReservedDiscounts))
    return false;
  return assumesSevenPerType ? row.number % discountsPerType == 0 && row.number <= typeCount * discountsPerType
                             : row.isLastOfType();
}

int promotionRowCount(const Session& session, const Format& format) {
  constexpr int maxTypeCount = 20;
  return session.isOnPenDrive() ? rowCountOfFirstTypes<1>(session, format)
                                : rowCountOfFirstTypes<maxTypeCount>(session, format);
}

bool isReservedPromotion(const TabRow& row) {
  constexpr int typeCount = 5, reservedRow = 6;
  if (row.context.session.has(common::FormatQuery))
    return row.isLastOfType() && row.context.address.type <= typeCount;
  return isSessionModel(row, u"VELMORA 360") && row.number == reservedRow;
}

bool canUploadAccounts(const Session& session) {
  return session.has(common::FormatQuery) && !session.has(common::AccountsDownloadOnly);
}

constexpr int discountZeros[] = {1, 2}, operatorZeros[] = {2}, ticketZeros[] = {3};

constexpr Tab tabs[] = {
    {.database = departments,
     .title = Text{45},
     .columns = departmentColumns,
     .freezesDescription = true,
     .lineFormat = {15},
     .passOnDescriptions = touch::renameDepartmentKeys},
    {.database = internalPlu,
     .title = Text{115},
     .columns = internalPluColumns,
     .freezesDescription = true,
     .needsRecords = true},
    {barCodePlu, Text{48}},
    {.database = vatRates,
     .title = Text{116},
     .columns = vatColumns,
     .lineFormat = {3},
     .rowCount = vatRowCount,
     .rowStyle = [](const TabRow& row) { return blankIf(isReservedVatRate(row)); },
     .isRowLocked = [](const TabRow& row) { return isReservedVatRate(row) || isLocked(row.context); }},
    {.database = payments,
     .title = Text{47},
     .columns = paymentColumns,
     .freezesDescription = true,
     .lineFormat = {9},
     .showsAllFields = true,
     .rowCount = rowCountOfFirstTypes<10>,
     .rowStyle = paymentStyle},
    {.database = merchandiseGroups,
     .title = Text{196},
     .columns = groupColumns,
     .lineFormat = {3},
     .showsAllFields = true,
     .needsFormatFile = false},
    {.database = discounts,
     .title = Text{197},
     .columns = discountColumns,
     .lineFormat = {3, discountZeros},
     .rowCount = rowCountOfFirstTypes<4>,
     .rowStyle =
         [](const TabRow& row) { return blankIf(isReservedDiscount(row, isSessionModel(row, u"VELMORA 360"))); },
     .isRowLocked =
         [](const TabRow& row) { return isReservedDiscount(row, !row.context.session.has(common::FormatQuery)); }},
    {hourBands, Text{120}, groupColumns, false, {3}},
    {operators, Text{119}, operatorColumns, false, {4, operatorZeros}},
    {.database = customerAccounts,
     .title = Text{186},
     .columns = accountColumns,
     .freezesDescription = true,
     .lineFormat = {11},
     .canBeSavedFor = canUploadAccounts},
    {.database = promotions,
     .title = Text{131},
     .columns = promotionColumns,
     .freezesDescription = true,
     .lineFormat = {7},
     .showsAllFields = true,
     .loadRoutine = "LEGGIPROMOZIONISUFILE : ",
     .rowCount = promotionRowCount,
     .rowStyle = [](const TabRow& row) { return blankIf(isReservedPromotion(row)); },
     .isRowLocked = isReservedPromotion},
    {tickets, Text{132}, ticketColumns, false, {4, ticketZeros}},
};

}  // namespace

bool Column::showsUnpaddedNumber(const Session& session) const {
  return style == Number || style == Centred || (style == NumberInFile && !session.isOnPenDrive());
}

const Column& Tab::columnOf(const Field& field) const {
  const auto index = static_cast<std::size_t>(field.column - Field::FirstColumn);
  if (index >= columns.size()) {
    qWarning("%s has no column %d in configurator/workspace/tabs.cpp", database.dataFile.abbreviation, field.column);
    throw platform::RunTimeError(platform::ErrorNumber::OutOfRange);
  }
  return columns[index];
}

bool TabRow::isLastOfType() const {
  return context.address.number == context.format.counts.at(static_cast<std::size_t>(context.address.type));
}

std::span<const Tab> workspaceTabs() {
  return tabs;
}

}  // namespace configurator
