#include "configurator/settings/settingstable.h"

#include <vector>

namespace configurator {
namespace {

using enum Setting::Page;
using enum Setting::Pair;
using enum Setting::Rule;

constexpr auto flag = ParameterKind::Flag;
constexpr auto text = ParameterKind::Text;
constexpr auto number = ParameterKind::Number;
constexpr auto totalizer = ParameterKind::Register;

constexpr Setting::Caption report{Text{460}};
constexpr Setting::Caption operators{Text{7}, Text{119}};
constexpr Setting::Caption literal(const char* words) {
  return {.literal = words};
}

// So many settings that differ only in identifier and index, which rise together.
struct Run {
  int count;
  Setting first;
};

// clang-format off
constexpr Run runs[] = {
    //   kind        id  pair    index  page           caption       rules
    { 1, {text,       81, Value,   7, Values,        {Text{506}}}},                       // cash
    { 1, {text,      122, Value,   8, Values,        {Text{507}}}},                       // bank transfer
    {10, {text,      170, Value,  31, Lines,         {Text{149}}}},
    {10, {number,    555, Value,  41, Lines,         {Text{287}}}},                       // their fonts
    {10, {number,    545, Value,  51, Lines,         {Text{292}}}},                       // their attributes
    { 1, {number,    524, Value,  25, Values,        {Text{524}}}},                       // bar-code print type

    { 1, {flag,       53, Switch,  2, Flags,         {Text{463}}}},                       // monthly totals corrected
    { 1, {flag,       54, Switch,  3, Flags,         {Text{464}}}},                       // change must be worked out
    { 1, {flag,       55, Switch,  4, Flags,         {Text{465}}}},                       // zero price
    { 1, {flag,       56, Switch,  5, Flags,         {Text{466}}, ItalianOnly}},          // pharmacy code
    { 1, {flag,       57, Switch,  6, Flags,         {Text{467}}, ItalianOnly}},          // scale code
    { 1, {flag,       58, Switch,  7, Flags,         {Text{468}}, ItalianOnly}},          // fiscal return of goods
    { 1, {flag,       59, Switch,  8, Flags,         {Text{469}}}},                       // paper cut
    { 1, {flag,       60, Switch,  9, Flags,         {Text{470}}}},                       // beep after a bar code
    { 1, {flag,       61, Switch, 10, Flags,         {Text{471}}, Hidden}},               // total in lire
    { 1, {flag,       62, Switch, 11, Flags,         {Text{472}}, Hidden}},               // permissions
    { 1, {flag,       63, Switch, 12, Flags,         {Text{473}}}},                       // reports on the journal
    { 1, {flag,       64, Switch, 13, Flags,         {Text{474}}}},                       // code's number printed
    { 1, {flag,       65, Switch, 14, Flags,         {Text{475}}}},                       // non-fiscal receipts stored
    { 1, {flag,       66, Switch, 15, Slip,          {Text{479}}}},                       // compact form
    { 1, {flag,       67, Switch, 16, Slip,          {Text{477}}}},                       // documents on the journal
    { 1, {flag,       68, Switch, 17, Slip,          {Text{478}}}},                       // header
    { 1, {flag,       69, Switch, 18, MoreFlags,     {Text{476}}}},                       // kind of multiple receipt
    { 1, {flag,       11, Switch,  0, Flags,         {Text{461}}}},                       // Z10 is a must
    { 1, {flag,       12, Switch,  1, Flags,         {Text{462}}}},                       // drawer must be closed
    {20, {flag,       70, Report, 40, Reports,       report}},
    {40, {flag,      200, SecondReport, 0, SecondReports, report}},
    {20, {flag,       90, Report, 60, Reports,       report,      FirstStyleZ}},
    { 1, {flag,      110, Switch, 19, MoreFlags,     {Text{480}}}},                       // multiple receipt
    { 1, {flag,      131, Switch, 37, MoreFlags,     {Text{1136}}}},                      // manual or automatic
    { 1, {flag,      112, Switch, 23, MoreFlags,     {Text{482}}, ReportStyle}},
    { 1, {flag,      118, Switch, 25, MoreFlags,     {Text{483}}}},                       // count printed
    { 1, {flag,      119, Switch, 27, Flags,         {Text{486}}}},                       // ink warning
    { 1, {flag,      121, Switch, 28, MoreFlags,     {Text{487}}}},                       // a line for each item
    { 1, {flag,      122, Switch, 29, Flags,         {Text{488}}}},                       // fiscal code checked
    { 1, {flag,      126, Switch, 30, Flags,         {Text{489}}}},                       // bar code printed
    { 1, {flag,      123, Switch, 31, MoreFlags,     {Text{490}}}},                       // shift's closing printed
    { 1, {flag,      124, Switch, 33, Stamps,        {Text{492}}}},                       // chip card's appendix
    { 1, {flag,      127, Switch, 32, MoreFlags,     {Text{491}}}},                       // invoices need their data
    { 1, {flag,      128, Switch, 34, MoreFlags,     {Text{493}}, FixedOnTouch}},         // data saving
    { 1, {flag,      137, Switch, 38, MoreFlags,     literal("Dettaglio IVA"),     FixedOnTouch, " * kk"}},
    { 1, {flag,      133, Switch, 41, MoreFlags,     literal("Training ON/OFF"),   Fixed, " * Training ON/OFF"}},
    { 1, {flag,      240, Switch, 39, MoreFlags,     {.literal = "Automatic Suspend", .literalRead = "Automatic Suspen "},
          0, " * xx"}},
    { 1, {flag,      241, Switch, 40, Stamps,        {.text = Text{1135}, .inBrackets = Text{364}}, 0, " * yy "}},
    { 1, {flag,      134, Switch, 36, MoreValues,    {Text{1117}}, VatHint}},
    { 1, {flag,      111, Switch, 35, Flags,         {Text{494}}, PrintersOnly}},         // deferred printing
    { 1, {flag,      117, Switch, 26, MoreFlags,     {Text{484}}}},                       // pieces, not items
    { 1, {flag,      113, Switch, 20, Flags,         operators}},
    { 1, {flag,      114, Switch, 21, Flags,         {Text{7}, Text{121}}}},              // customer accounts
    { 1, {flag,      115, Switch, 22, MoreFlags,     {Text{481}}}},                       // copy of their statement
    { 1, {flag,      116, Switch, 24, Stamps,        {Text{485}}}},                       // stamps
    {20, {flag,       13, Report,  0, Reports,       report}},
    {20, {flag,       33, Report, 20, Reports,       report,      FirstStyleZ}},

    { 1, {number,    356, Value,   0, Values,        {Text{499}}, DuplicateLines}},
    { 1, {number,    358, Value,   1, Values,        {Text{500}}}},                       // machine font
    { 1, {number,    359, Value,   2, Values,        {Text{501}}, ItalianOnly}},          // scale codes: price
    { 1, {number,    360, Value,   3, Values,        {Text{502}}, ItalianOnly}},          // scale codes: weight
    { 1, {number,    361, Value,   4, Values,        {Text{503}}}},                       // add mode
    { 1, {number,    362, Value,   5, Values,        {Text{504}}, FixedOnTouch}},         // host protocol
    { 1, {number,    363, Value,   9, Values,        {Text{508}}}},                       // paper size
    { 1, {number,    364, Value,  10, MoreValues,    {Text{509}}}},                       // receipts printed in REG
    { 1, {number,    365, Value,  11, MoreValues,    {Text{510}}}},                       // journal's threshold: kind
    { 1, {number,    366, Value,  12, MoreValues,    {Text{511}}}},                       // and value
    { 1, {number,    367, Value,  13, MoreValues,    {Text{512}}}},                       // backlight in REG
    { 1, {number,    368, Value,  14, MoreValues,    {Text{513}}}},                       // and in SET, X, Z
    { 1, {number,    369, Value,  15, MoreValues,    {Text{514}}}},                       // idle time
    { 1, {number,    540, Choice,  0, Values,        {Text{1110}}, WideRange}},           // date format
    { 1, {number,    541, Choice,  1, Values,        {Text{1111}}, WideRange}},           // time format
    { 1, {number,    542, Value,  28, MoreValues,    {Text{1112}}, WideRange}},           // VAT summary
    { 1, {number,    543, Value,  30, Rounding,      {Text{1115}}, WideRange}},
    { 1, {number,    544, Value,  61, MoreFlags,     {Text{476}},  WideRange}},           // kind of multiple receipt
    { 1, {number,    539, Value,  29, MoreValues,    operators}},
    { 1, {totalizer,   1, Value,   6, Values,        {Text{505}}}},                       // greatest change
    { 1, {totalizer,   2, Value,  18, Slip,          {Text{517}}, CountsFromOne | ItalianOnly}},  // receipt number
    { 1, {totalizer,   3, Value,  19, Slip,          {Text{518}}, CountsFromOne}},        // invoice number
    { 1, {totalizer,   4, Value,  24, Stamps,        {Text{523}}, CountsFromOne | StampAmount}},
    { 1, {number,    475, Value,  16, Slip,          {Text{515}}}},                       // initial lines
    { 1, {number,    476, Value,  17, Slip,          {Text{516}}}},                       // body lines
    { 1, {number,    479, Value,  20, Slip,          {Text{519}}}},                       // printer type
    { 1, {number,    480, Value,  21, Slip,          {Text{520}}}},                       // form length
    { 1, {number,    481, Value,  22, Slip,          {Text{521}}}},                       // lines out of reach
    { 1, {number,    482, Value,  23, Stamps,        {Text{522}}}},                       // the stamps' icon
};
// clang-format on

std::vector<Setting> unrolled() {
  std::vector<Setting> settings;
  for (auto [count, setting] : runs)
    for (int done = 0; done < count; ++done, ++setting.id, ++setting.index)
      settings.push_back(setting);
  return settings;
}

}  // namespace

int Setting::label() const {
  constexpr int firstChoiceLabel = 26;
  if (pair == Choice)
    return firstChoiceLabel + index;
  // The descriptive lines have one for each column, and the box behind them has the next.
  return index < firstLineBox ? index : firstLineBox + (index - firstLineBox) / descriptiveLines;
}

QString Setting::title(const TestiLingua& texts) const {
  if (caption.literal != nullptr)
    return caption.literal;
  if (caption.more.number != 0)
    return (texts[caption.text] + texts[caption.more]).simplified();
  const QString& words = texts[caption.text];
  if (caption.inBrackets.number != 0)
    return words + " (" + texts.trimmed(caption.inBrackets) + ')';
  if (pair == Report)
    return words + ' ' + QString::number(index % reportsInColumn + index / (2 * reportsInColumn) * reportsInColumn + 1);
  return pair == SecondReport ? words + ' ' + QString::number(index + 1) : words;
}

std::span<const Setting> otherSettings() {
  static const std::vector<Setting> settings = unrolled();
  return settings;
}

}  // namespace configurator
