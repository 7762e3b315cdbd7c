#include "configurator/workspace/structure/listings.h"
#include "configurator/core/datawords.h"

namespace configurator::structure {
namespace {

using Kind = ListPart::Kind;
constexpr auto OnFile = ListPart::Source::File;
constexpr auto OnPenDrive = ListPart::Source::PenDrive;
using enum ListPart::ZeroDisplay;

constexpr auto spareTotal = Text{867};
constexpr auto howOften = Text{908};
constexpr QStringView indent = u"                :";

QString quantityCaption(const Texts& texts, const QString&, int, int) {
  return indent.toString() + ' ' + texts.trimmed(words::quantity);
}

QString untrimmedQuantityCaption(const Texts& texts, const QString&, int, int) {
  return indent.toString() + texts[words::quantity];
}

QString amountOrQuantityCaption(const Texts& texts, const QString& totalName, int valueIndex, int valueCount) {
  return valueIndex < valueCount - 1 ? indent.toString() + texts[words::amountInCurrency]
                                     : quantityCaption(texts, totalName, valueIndex, valueCount);
}

QString howOftenCaption(const Texts& texts, const QString& totalName, int /*valueIndex*/, int /*valueCount*/) {
  const bool isSpare = totalName.left(totalName.size() - 1) == texts[spareTotal];  // the total's name ends in a letter
  return totalName + (isSpare ? " (" : "(") + texts[howOften] + ')';
}

constexpr ListPart counts(int first, int last, ListPart::ZeroDisplay zeroDisplay = Shown) {
  return {Kind::Count, first, last, zeroDisplay};
}
constexpr ListPart sizes(int first, int last, ListPart::ZeroDisplay zeroDisplay = Shown) {
  return {Kind::FieldSize, first, last, zeroDisplay};
}
constexpr ListPart furtherSizes(int first) {
  return sizes(first, ListPart::ToTheEnd, ZeroAsNA);
}
constexpr ListPart heading(int totalSetIndex) {
  return {.kind = Kind::Heading, .totalSetIndex = totalSetIndex};
}
constexpr ListPart totals(int totalSetIndex, int first, int last, ListPart::ZeroDisplay zeroDisplay = Shown) {
  return {Kind::Total, first, last, zeroDisplay, totalSetIndex};
}
constexpr ListPart stockLength(int number, int maxValue) {
  return sizes(number, number, ZeroAsNA).withCaption({"Stock"}).with(&ListPart::maxValue, maxValue);
}
constexpr ListPart inSideFile(const ListPart& part) {
  return part.only(OnFile).with(&ListPart::needsSideFile, true);
}

constexpr ListPart gap{.kind = Kind::CaptionOnly, .caption = {" "}};
constexpr ListPart dot{.kind = Kind::CaptionOnly, .caption = {"     ."}};
constexpr ListPart count = counts(0, 0);
constexpr ListPart records{.kind = Kind::Records, .source = OnPenDrive};
constexpr Caption unnamedKind{"     ----------"};
constexpr Caption firstKind{"     ", Text{131}, " NxM"};
constexpr Caption lastPaymentTotal{Text{995}, Text{700}};
constexpr Caption chequeCount{Text{731}, "(", howOften, ")"};

// clang-format off
constexpr ListPart departmentParts[] = {
    count, gap,
    sizes(1, 8), sizes(9, 13, ZeroAsNA), inSideFile(stockLength(18, 10)), stockLength(18, 10).only(OnPenDrive),
    furtherSizes(19),
    heading(0), totals(0, 0, 1), totals(0, 2, 5, ZeroAsNA), totals(0, 6, 7, ZeroAsSpacedNA), totals(0, 8, 27, ZeroAsNA),
    heading(1), totals(1, 0, 1), totals(1, 2, 5, ZeroAsNA), totals(1, 6, 7, ZeroAsSpacedNA), totals(1, 8, 27, ZeroAsNA),
};
constexpr ListPart internalPluParts[] = {
    count, gap,
    sizes(1, 4), sizes(7, 7, ZeroAsNA), sizes(5, 6, ZeroAsNA), sizes(8, 8), sizes(9, 12, ZeroAsNA), stockLength(17, 20),
    furtherSizes(18),
    heading(0), totals(0, 0, 1), totals(0, 2, 31, ZeroAsNA),
    heading(1), totals(1, 0, 31, ZeroAsNA),
};
constexpr ListPart barCodePluParts[] = {
    count.only(OnFile), records, gap,
    sizes(1, 4), sizes(7, 7, ZeroAsNA), sizes(5, 6, ZeroAsNA), sizes(8, 8), sizes(9, 12, ZeroAsNA),
    inSideFile(stockLength(17, 10)), stockLength(17, 0).only(OnPenDrive), furtherSizes(18),
    heading(0), totals(0, 0, 1), totals(0, 2, 7, ZeroAsNA), totals(0, 8, 31, ZeroAsNA).only(OnFile),
    heading(1), totals(1, 0, 7, ZeroAsNA), totals(1, 8, 31, ZeroAsNA).only(OnFile),
};
constexpr ListPart vatParts[] = {
    count, counts(1, 1).withoutReserved(), gap,
    sizes(1, 3), furtherSizes(4),
    heading(0), totals(0, 0, 0), totals(0, 1, 8, ZeroAsNA),
    heading(1), totals(1, 0, 0), totals(1, 1, 8, ZeroAsNA),
};
constexpr ListPart paymentParts[] = {
    counts(0, 5), counts(6, 6).withCaption({"     ", Text{132}}), counts(7, 8), dot, dot, gap,  // type 6: tickets
    sizes(1, 6), sizes(7, 9, ZeroAsNA), furtherSizes(10).only(OnFile),
    heading(0), totals(0, 0, 2), totals(0, 3, 22, ZeroAsNA), totals(0, 23, 23, ZeroAsNA).withCaption(lastPaymentTotal),
    totals(0, 24, 24, ZeroAsNA),
    heading(1), totals(1, 0, 2), totals(1, 3, 22, ZeroAsNA), totals(1, 23, 23, ZeroAsNA).withCaption(lastPaymentTotal),
    totals(1, 24, 24, ZeroAsNA),
};
constexpr ListPart discountParts[] = {
    count, counts(1, 4).withoutReserved(), gap,
    sizes(1, 3), furtherSizes(4),
    heading(0), totals(0, 0, 3),
    heading(1), totals(1, 0, 3, ZeroAsNA),
};
constexpr ListPart hourBandParts[] = {
    count, gap,
    sizes(1, 2), furtherSizes(3),
    heading(0), totals(0, 0, 1),
    heading(1), totals(1, 0, 1, ZeroAsNA),
};
constexpr ListPart groupParts[] = {
    count, gap,
    sizes(1, 2), furtherSizes(3),
    heading(0), totals(0, 0, 0),
    heading(1), totals(1, 0, 0),
};
constexpr ListPart operatorParts[] = {
    count, gap,
    sizes(1, 3), furtherSizes(4),
    heading(0), totals(0, 0, 53),
    heading(1), totals(1, 0, 53),
};
constexpr ListPart accountParts[] = {
    count, gap,
    sizes(1, 5), furtherSizes(6),
    heading(0), totals(0, 0, 10), totals(0, 11, 11).withCaption(chequeCount), totals(0, 12, 25),
    heading(1), totals(1, 0, 10), totals(1, 11, 11).withCaption(chequeCount), totals(1, 12, 25),
    heading(2), totals(2, 0, 7),
};
constexpr ListPart promotionParts[] = {
    count,
    counts(1, 1).withoutReserved().withCaption(firstKind).only(OnFile),
    counts(2, 5).withoutReserved().withCaption(unnamedKind).only(OnFile),
    counts(6, 20).withCaption(unnamedKind).only(OnFile),
    counts(1, 1, ZeroAsNA).withoutReserved().withCaption(firstKind).only(OnPenDrive),
    counts(2, 5, ZeroAsNA).withoutReserved().withCaption(unnamedKind).only(OnPenDrive),
    gap,
    sizes(1, 5), sizes(6, 8, ZeroAsNA), sizes(9, 12, ZeroAsNA).only(OnFile), furtherSizes(21),
};
constexpr ListPart ticketParts[] = {
    count.only(OnFile), records, gap,
    sizes(1, 4), furtherSizes(5),
    heading(0), totals(0, 0, 27),
    heading(1), totals(1, 0, 27),
};

constexpr Listing::ZeroTrimming header{.counts = true, .sizes = true};

constexpr Listing allListings[] = {
    // database         name       routine         lines             detail                    trims zeros        checks, group
    {departments,       Text{45},  "C131_Click",   departmentParts,  quantityCaption,          header,            false},
    {internalPlu,       Text{115}, " C132_Click",  internalPluParts, quantityCaption},
    {barCodePlu,        Text{48},  " C133_Click",  barCodePluParts,  quantityCaption,          {true, true, true}},
    {vatRates,          Text{116}, " C134_Click",  vatParts,         quantityCaption},
    {payments,          Text{118}, " C135_Click",  paymentParts,     amountOrQuantityCaption},
    {discounts,         Text{123}, " C137_Click",  discountParts,    untrimmedQuantityCaption, header,           false},
    {hourBands,         Text{120}, " C138_Click",  hourBandParts,    quantityCaption,          header,           false},
    {merchandiseGroups, Text{117}, " C136_Click",  groupParts,       quantityCaption,          header,           false, true},
    {operators,         Text{119}, " C139_Click",  operatorParts,    howOftenCaption,          {.counts = true}, true,  true},
    {customerAccounts,  Text{186}, " C1310_Click", accountParts,     howOftenCaption},
    {promotions,        Text{131}, " C1311_Click", promotionParts,   quantityCaption},
    {tickets,           Text{132}, " C1312_Click", ticketParts,      untrimmedQuantityCaption},
};
// clang-format on

}  // namespace

std::span<const Listing> listings() {
  return allListings;
}

}  // namespace configurator::structure
