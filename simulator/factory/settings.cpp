#include "simulator/factory/settings.h"

#include <QStringList>
#include <algorithm>

#include "common/models.h"
#include "common/sampleshop.h"

namespace simulator {
namespace {

using common::Trait;

// clang-format off
// The printers that have more fonts than line widths.
const struct {
  const char* model;
  int fontCount;
} fontCounts[] = {{"VELMORA 1800I", 3}, {"VELMORA DART", 4}};

// Placeholders for a maximum that depends on the model's printer. factoryParameters() replaces them.
constexpr int maxLineLength = -1;
constexpr int lastFont = -2;

// Text parameters that a model lacks although similar models have them.
const struct {
  const char* model;
  int firstIdentifier;  // the first identifier of their row in `parameters`
} missingTexts[] = {
    {"VELMORA DART", 148},  // RAEE
    {"VELMORA 310", 157},   // additional header lines
};

// The parameters of a new register. If several rows set the same parameter, the last row that applies to the model
// counts.
constexpr FactoryParameter parameters[] = {
    {"flag",       1,   250, "0", 0, 1},
    {"flag",      11,    12, "1|0", 0, 1},
    {"flag",      13,    52, "1|1|0", 0, 1},
    {"flag",      53,    55, "0|0|1", 0, 1},
    {"flag",      59,    69, "1|1|0|0|1|0", 0, 1},
    {"flag",      70,   109, "0|1|0|0|1|1|0", 0, 1},
    {"flag",     116,   127, "0|1|1|0|0", 0, 1},
    {"flag",     134,   137, "1|1|0|1", 0, 1},
    {"flag",     200,   241, "1|0|0", 0, 1},
    {"flag",     113,   115, "1", 0, 1, Trait::Operators},
    {"flag",     128,   128, "1", 0, 1, Trait::EndOfWorkStep},

    {"number",     1,     1, "1", 1, 20},
    {"number",     2,     5, "0", 0, 1},
    {"number",    10,    13, "0", 0, lastFont},
    {"number",    18,    18, "1", 0, 2},
    {"number",    19,    19, "1", 1, 10},
    {"number",    21,    29, "1", 1, 20},
    {"number",    30,    65, "0", 0, 1},
    {"number",   102,   137, "0", 0, lastFont},
    {"number",   174,   182, "1", 0, 2},
    {"number",   183,   191, "1", 1, 10},
    {"number",   193,   193, "2", 0, 9, 0, true},
    {"number",   195,   195, "0", 0, 9},
    {"number",   196,   215, "0", 0, 9},
    {"number",   216,   235, "0", 0, 1},
    {"number",   236,   255, "0", 0, lastFont},
    {"number",   256,   275, "1", 0, 2},
    {"number",   276,   295, "0", 0, 9},
    {"number",   296,   315, "0", 0, 1},
    {"number",   316,   335, "0", 0, lastFont},
    {"number",   336,   355, "1", 0, 2},
    {"number",   356,   356, "50", 0, 200},
    {"number",   357,   358, "2|0", 0, 2},
    {"number",   359,   360, "2", 0, 3},
    {"number",   361,   363, "0", 0, 1},
    {"number",   364,   369, "1|0|90|30|60|120", 0, 999},
    {"number",   370,   434, "0", 0, 9},
    {"number",   475,   482, "3|40|0|0|1|66|4|2", 0, 99},
    {"number",   483,   492, "0", 0, 9},
    {"number",   493,   502, "0", 0, 1},
    {"number",   503,   512, "0", 0, lastFont},
    {"number",   513,   522, "1", 0, 2},
    {"number",   524,   524, "2", 0, 9},
    {"number",   526,   537, "0", 0, 9, Trait::Touch},
    {"number",   539,   544, "2|0|1|3|0|1", 0, 3},
    {"number",   541,   541, "1", 0, 1},
    {"number",   545,   564, "0|1|2", 0, 3},
    {"number", 10158, 10158, "0", 0, 3, Trait::Touch},
    {"number", 10160, 10160, "14", 0, 14, Trait::Touch},
    {"number", 10161, 10161, "1", 0, 4},
    {"number", 10161, 10161, "0", 0, 4, Trait::International},
    {"number", 10171, 10270, "2", 0, 7, Trait::ParameterTables},

    {"text",       1,     4, "", 0, 24},
    {"text",       9,    44, "", 0, 24},
    {"text",      81,    81, "CONTANTI", 0, 18},
    {"text",      82,    82, common::sampleShop.name, 0, maxLineLength},
    {"text",      83,    83, "VIA ROMA 1", 0, maxLineLength},
    {"text",      84,    84, "20100 MILANO", 0, maxLineLength},
    {"text",      85,    87, "", 0, maxLineLength},
    {"text",      88,    88, common::sampleShop.taxNumber, 0, maxLineLength},
    {"text",      88,    95, "", 0, maxLineLength, Trait::Touch},  // a longer header; ends with the tax number, too
    {"text",      96,    96, common::sampleShop.taxNumber, 0, maxLineLength, Trait::Touch},
    {"text",     102,   102, "GRAZIE E A PRESTO", 0, maxLineLength},
    {"text",     103,   107, "", 0, maxLineLength},
    {"text",     122,   122, "BONIFICO", 0, 18},
    {"text",      81,    81, "CASH", 0, 18, Trait::International},
    {"text",      82,    82, common::sampleShopAbroad.name, 0, maxLineLength, Trait::International},
    {"text",      83,    83, "1 HIGH STREET", 0, maxLineLength, Trait::International},
    {"text",      84,    84, "LONDON", 0, maxLineLength, Trait::International},
    {"text",      96,    96, common::sampleShopAbroad.taxNumber, 0, maxLineLength, Trait::International},
    {"text",     102,   102, "THANK YOU, GOODBYE", 0, maxLineLength, Trait::International},
    {"text",     122,   122, "ALLOWANCE", 0, 18, Trait::International},
    {"text",     123,   137, "", 0, maxLineLength},
    {"text",     148,   153, "RAEE", 0, 24},
    {"text",     157,   164, "", 0, maxLineLength},
    {"text",     167,   169, "", 0, maxLineLength, Trait::Touch},
    {"text",     170,   179, "", 0, 24},
    {"text",   10105, 10118, "", 0, 38, Trait::Touch},
    {"text",   10105, 10109, "AF_AnnullaScontrinoBtn|AF_ScontoBtn|AF_OperatoreBtn|AF_RapportiBtn|AF_ConfigBtn", 0, 38, Trait::Touch},
    {"text",   10201, 10300, "0", 0, 42, Trait::ParameterTables},
    {"text",   10201, 10201, "01T1", 0, 42, Trait::ParameterTables},
    {"text",   10202, 10202, "01VERANDA", 0, 42, Trait::ParameterTables},
    {"text",   10203, 10203, "02TERRAZZA", 0, 42, Trait::ParameterTables},
    {"text",   10401, 10450, "", 0, 38, Trait::ParameterTables},
    {"text",   10401, 10401, "0011EXTRA", 0, 38, Trait::ParameterTables},

    {"register",   1,    49, "0", 0, 8},
    {"register",   1,     4, "500|0|0|10", 0, 8},
    {"register",   2,     3, "12|3", 0, 6},
    {"date",       1,    50, "0101", 0, 0},
    {"date",       1,     9, "1512|2712|0702|1502|0103|1303|2003|0105|1507", 0, 0},  // the holidays' first days
    {"date",      10,    18, "2612|0601|1402|2802|0803|1903|2504|1405|3108", 0, 0},  // and their last

    // What the register tells about itself by command 1302.
    {"machine",    7,     7, "7", 0, 0},
    {"machine",    7,     7, "15", 0, 0, Trait::Touch},
    {"machine",    6,     6, "ITALIA", 0, 0},
    {"machine",    6,     6, "INTERNATIONAL", 0, 0, Trait::International},
    {"machine",   18,    18, "1", 0, 0},
    {"machine",   23,    23, "0", 0, 0},
};
// clang-format on

}  // namespace

std::vector<FactoryParameter> factoryParameters(const Profile& profile) {
  const auto matchesModel = [&profile](const auto& row) { return qstrcmp(row.model, profile.model) == 0; };
  const common::RegisterModel* const model = common::findModel(QString(profile.model));
  const char* const wideLineLengths = model == nullptr ? nullptr : model->printer.wideLineLengths;
  const QStringList lineLengths =
      QString(wideLineLengths == nullptr ? profile.lineLengths : wideLineLengths).split(u',');
  const auto* const fontRow = std::ranges::find_if(fontCounts, matchesModel);
  const int fontCount = fontRow == std::end(fontCounts) ? static_cast<int>(lineLengths.size()) : fontRow->fontCount;
  std::vector<FactoryParameter> result;
  for (FactoryParameter parameter : parameters) {
    if (parameter.maximum == maxLineLength)
      parameter.maximum = lineLengths.last().toInt();
    else if (parameter.maximum == lastFont)
      parameter.maximum = fontCount - 1;
    const auto isMissing = [&](const auto& row) {
      return matchesModel(row) && row.firstIdentifier == parameter.firstIdentifier;
    };
    if (qstrcmp(parameter.kind, "text") != 0 || std::ranges::none_of(missingTexts, isMissing))
      result.push_back(parameter);
  }
  return result;
}

}  // namespace simulator
