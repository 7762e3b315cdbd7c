#include "configurator/settings/settingstable.h"

#include <vector>

namespace configurator {
namespace {

using enum Setting::Page;
using enum Setting::Rule;

constexpr auto flag = ParameterKind::Flag;
constexpr auto text = ParameterKind::Text;
constexpr auto number = ParameterKind::Number;
constexpr auto totalizer = ParameterKind::Totalizer;

constexpr Setting::Caption report{Text{460}};
constexpr Setting::Caption operators{Text{7}, Text{119}};
constexpr Setting::Caption literal(const char* caption) {
  return {.literal = caption};
}

// `count` settings that are alike, except that identifier and position rise by 1 from each to the next.
struct SettingRange {
  int count;
  Setting first;
};

// clang-format off
constexpr SettingRange settingRanges[] = {
    //   kind        id  page         position  caption       rules
    { 1, {text,       81, Values,          7, {Text{506}}}},                       // cash
    { 1, {text,      122, Values,          8, {Text{507}}}},                       // allowance
    {10, {text,      170, Lines,           0, {Text{149}}}},                       // descriptive lines
    {10, {number,    555, Lines,          10, {Text{287}}}},                       // fonts of these lines
    {10, {number,    545, Lines,          20, {Text{292}}}},                       // attributes of these lines
    { 1, {number,    524, Values,         25, {Text{524}}}},                       // bar-code print type

    { 1, {flag,       53, Flags,           2, {Text{463}}}},                       // monthly totals corrected
    { 1, {flag,       54, Flags,           3, {Text{464}}}},                       // change calculation mandatory
    { 1, {flag,       55, Flags,           4, {Text{465}}}},                       // zero price allowed
    { 1, {flag,       56, Flags,           5, {Text{466}}, ItalianOnly}},          // pharmacy code
    { 1, {flag,       57, Flags,           6, {Text{467}}, ItalianOnly}},          // scale code
    { 1, {flag,       58, Flags,           7, {Text{468}}, ItalianOnly}},          // fiscal return of goods
    { 1, {flag,       59, Flags,           8, {Text{469}}}},                       // paper cut
    { 1, {flag,       60, Flags,           9, {Text{470}}}},                       // beep after a bar code
    { 1, {flag,       61, Flags,          10, {Text{471}}, Hidden}},               // total in lire
    { 1, {flag,       62, Flags,          11, {Text{472}}, Hidden}},               // permissions
    { 1, {flag,       63, Flags,          12, {Text{473}}}},                       // reports on the journal
    { 1, {flag,       64, Flags,          13, {Text{474}}}},                       // bar-code number printed
    { 1, {flag,       65, Flags,          14, {Text{475}}}},                       // non-fiscal receipts stored
    { 1, {flag,       66, Slip,           15, {Text{479}}}},                       // compact form
    { 1, {flag,       67, Slip,           16, {Text{477}}}},                       // documents on the journal
    { 1, {flag,       68, Slip,           17, {Text{478}}}},                       // header
    { 1, {flag,       69, MoreFlags,      18, {Text{476}}}},                       // kind of multiple receipt
    { 1, {flag,       11, Flags,           0, {Text{461}}}},                       // Z10 report mandatory
    { 1, {flag,       12, Flags,           1, {Text{462}}}},                       // closing the drawer mandatory
    {20, {flag,       70, Reports,        40, report}},
    {40, {flag,      200, BrevixReports,   0, report}},
    {20, {flag,       90, Reports,        60, report,      VelmoraReportsOnly}},
    { 1, {flag,      110, MoreFlags,      19, {Text{480}}}},                          // multiple receipt
    { 1, {flag,      131, MoreFlags,      37, {Text{1136}}}},                         // automatic multiple receipt
    { 1, {flag,      112, MoreFlags,      23, {Text{482}}, ReportStyle}},
    { 1, {flag,      118, MoreFlags,      25, {Text{483}}}},                          // number of pieces printed
    { 1, {flag,      119, Flags,          27, {Text{486}}}},                          // ink warning
    { 1, {flag,      121, MoreFlags,      28, {Text{487}}}},                          // a line for each item
    { 1, {flag,      122, Flags,          29, {Text{488}}}},                          // fiscal code checked
    { 1, {flag,      126, Flags,          30, {Text{489}}}},                          // bar code printed
    { 1, {flag,      123, MoreFlags,      31, {Text{490}}}},                          // closing of the shift printed
    { 1, {flag,      124, Stamps,         33, {Text{492}}}},                          // copy of the chip card slip
    { 1, {flag,      127, MoreFlags,      32, {Text{491}}}},                          // data mandatory on invoices
    { 1, {flag,      128, MoreFlags,      34, {Text{493}}, ReadOnlyOnTouchModels}},   // data backup
    { 1, {flag,      137, MoreFlags,      38, literal("Dettaglio IVA"),     ReadOnlyOnTouchModels, " * kk"}},
    { 1, {flag,      133, MoreFlags,      41, literal("Training ON/OFF"),   ReadOnly, " * Training ON/OFF"}},
    { 1, {flag,      240, MoreFlags,      39, {.literal = "Automatic Suspend", .oldSideLiteral = "Automatic Suspen "},
          0, " * xx"}},
    { 1, {flag,      241, Stamps,         40, {.text = Text{1135}, .bracketedText = Text{364}}, 0, " * yy "}},
    { 1, {flag,      134, MoreValues,     36, {Text{1117}}, VatHint}},
    { 1, {flag,      111, Flags,          35, {Text{494}}, PrintersOnly}},         // deferred printing
    { 1, {flag,      117, MoreFlags,      26, {Text{484}}}},                       // counts pieces, not items
    { 1, {flag,      113, Flags,          20, operators}},
    { 1, {flag,      114, Flags,          21, {Text{7}, Text{121}}}},              // customer accounts
    { 1, {flag,      115, MoreFlags,      22, {Text{481}}}},                       // copy of the account statement
    { 1, {flag,      116, Stamps,         24, {Text{485}}}},                       // stamps
    {20, {flag,       13, Reports,         0, report}},
    {20, {flag,       33, Reports,        20, report,      VelmoraReportsOnly}},

    { 1, {number,    356, Values,          0, {Text{499}}, FixedMaximum}},
    { 1, {number,    358, Values,          1, {Text{500}}}},                               // machine font
    { 1, {number,    359, Values,          2, {Text{501}}, ItalianOnly}},                  // scale codes: price
    { 1, {number,    360, Values,          3, {Text{502}}, ItalianOnly}},                  // scale codes: weight
    { 1, {number,    361, Values,          4, {Text{503}}}},                               // add mode
    { 1, {number,    362, Values,          5, {Text{504}}, ReadOnlyOnTouchModels}},        // host protocol
    { 1, {number,    363, Values,          9, {Text{508}}}},                               // paper size
    { 1, {number,    364, MoreValues,     10, {Text{509}}}},                               // receipts printed in REG
    { 1, {number,    365, MoreValues,     11, {Text{510}}}},                               // journal full: type
    { 1, {number,    366, MoreValues,     12, {Text{511}}}},                               // journal full: value
    { 1, {number,    367, MoreValues,     13, {Text{512}}}},                               // backlight in REG
    { 1, {number,    368, MoreValues,     14, {Text{513}}}},                               // backlight in SET, X, Z
    { 1, {number,    369, MoreValues,     15, {Text{514}}}},                               // idle time
    { 1, {number,    540, Values,         26, {Text{1110}}, DateFormat | BlankBeforeRange}},
    { 1, {number,    541, Values,         27, {Text{1111}}, TimeFormat | BlankBeforeRange}},
    { 1, {number,    542, MoreValues,     28, {Text{1112}}, BlankBeforeRange}},            // VAT summary
    { 1, {number,    543, Rounding,       30, {Text{1115}}, BlankBeforeRange}},
    { 1, {number,    544, MoreFlags,      61, {Text{476}},  BlankBeforeRange}},            // kind of multiple receipt
    { 1, {number,    539, MoreValues,     29, operators}},
    { 1, {totalizer,   1, Values,          6, {Text{505}}}},                               // highest change amount
    { 1, {totalizer,   2, Slip,           18, {Text{517}}, CountsFromOne | ItalianOnly}},  // receipt number
    { 1, {totalizer,   3, Slip,           19, {Text{518}}, CountsFromOne}},                // invoice number
    { 1, {totalizer,   4, Stamps,         24, {Text{523}}, CountsFromOne | StampAmount}},
    { 1, {number,    475, Slip,           16, {Text{515}}}},                               // number of top lines
    { 1, {number,    476, Slip,           17, {Text{516}}}},                               // number of body lines
    { 1, {number,    479, Slip,           20, {Text{519}}}},                               // printer type
    { 1, {number,    480, Slip,           21, {Text{520}}}},                               // form length
    { 1, {number,    481, Slip,           22, {Text{521}}}},                               // unprintable bottom lines
    { 1, {number,    482, Stamps,         23, {Text{522}}}},                               // icon number of the stamps
};
// clang-format on

std::vector<Setting> makeSettingsTable() {
  std::vector<Setting> settings;
  for (auto [count, setting] : settingRanges)
    for (int i = 0; i < count; ++i, ++setting.id, ++setting.position)
      settings.push_back(setting);
  return settings;
}

}  // namespace

QString Setting::title(const Texts& texts) const {
  if (caption.literal != nullptr)
    return caption.literal;
  if (caption.suffix.number != 0)
    return (texts[caption.text] + texts[caption.suffix]).simplified();
  const QString& title = texts[caption.text];
  if (caption.bracketedText.number != 0)
    return title + " (" + texts.trimmed(caption.bracketedText) + ')';
  if (page == Reports)
    return title + ' ' +
           QString::number(position % reportsPerColumn + position / (2 * reportsPerColumn) * reportsPerColumn + 1);
  return page == BrevixReports ? title + ' ' + QString::number(position + 1) : title;
}

std::span<const Setting> settingsTable() {
  static const std::vector<Setting> settings = makeSettingsTable();
  return settings;
}

}  // namespace configurator
