#include "configurator/core/barcode.h"

#include <algorithm>
#include <limits>

#include "platform/blanks.h"

namespace configurator {
namespace {

constexpr qsizetype anyLength = std::numeric_limits<qsizetype>::max();

constexpr struct {
  char letter;
  qsizetype minLength, maxLength;
  CodeType type;
} symbologies[] = {
    {'d', 13, 13, CodeType::Ean13},
    {'d', 8, 8, CodeType::Ean8},
    {'c', 12, 12, CodeType::UpcA},
    {'c', 7, 7, CodeType::UpcE},
    {'b', 2, 32, CodeType::Code39},
    {'w', 1, anyLength, CodeType::Pharmacy},
    {'a', 1, anyLength, CodeType::DataMatrix},
};

enum class Characters { Digits, Code39, Any };

// The length and the characters that a bar code of each type must have. Types without a row, such as the codes of
// scales, may have any length and any characters.
constexpr struct CodeRule {
  CodeType type;
  qsizetype minLength, maxLength;
  Characters characters;
} codeRules[] = {
    {CodeType::Ean13, 13, 13, Characters::Digits},  {CodeType::Ean8, 8, 8, Characters::Digits},
    {CodeType::UpcA, 12, 12, Characters::Digits},   {CodeType::UpcE, 7, 7, Characters::Digits},
    {CodeType::Pharmacy, 9, 9, Characters::Digits}, {CodeType::Code39, 3, 32, Characters::Code39},
    {CodeType::DataMatrix, 3, 64, Characters::Any},
};

const CodeRule* findRule(CodeType type) {
  const auto* const rule = std::ranges::find(codeRules, type, &CodeRule::type);
  return rule != std::end(codeRules) ? rule : nullptr;
}

bool isAllowed(QChar character, Characters characters) {
  const bool isDigit = character >= u'0' && character <= u'9';
  const bool isCode39 = (character >= u'A' && character <= u'Z') || QStringView(u" -.$/+%").contains(character);
  return isDigit || characters == Characters::Any || (characters == Characters::Code39 && isCode39);
}

}  // namespace

BarCode decodeBarCode(const QString& scannedText, const FlagReader& isSet) {
  constexpr int pharmacyLength = 9;
  constexpr int scalesLength = 7;  // the weight or the price follows these digits
  const QString code = scannedText.mid(1);
  const auto* const match = std::find_if(std::begin(symbologies), std::end(symbologies), [&](const auto& symbology) {
    return scannedText.startsWith(QLatin1Char(symbology.letter)) && code.size() >= symbology.minLength &&
           code.size() <= symbology.maxLength;
  });
  if (match == std::end(symbologies))
    return {.code = code};
  if (match->type == CodeType::Ean13 && code.startsWith(u'2') && isSet(scalesFlag))
    return {.code = code.left(scalesLength).trimmed(), .type = CodeType::Scales};
  if (match->type == CodeType::Code39 && code.size() == pharmacyLength && isSet(pharmacyFlag))
    return {.code = code, .type = CodeType::Pharmacy};
  return {.code = code, .type = match->type};
}

BarCode decodeBarCodeFromKeyboard(Log& log, const QString& scannedText, const FlagReader& isSet) {
  const BarCode barCode = decodeBarCode(scannedText, isSet);
  if (barCode.type == CodeType::None)
    log.trace(" ---" + scannedText + "--- : ?");
  return barCode;
}

bool allowsOnlyDigits(CodeType type) {
  return type != CodeType::Code39 && type != CodeType::DataMatrix;
}

QString trimmedCode(const BarCode& barCode) {
  return allowsOnlyDigits(barCode.type) ? platform::trimBlanks(barCode.code) : barCode.code;
}

CodeFault checkBarCode(const QString& code, CodeType type, common::Language language) {
  const bool isItalianOnly = type == CodeType::Pharmacy || type == CodeType::Scales;
  if (isItalianOnly && language != common::Language::Italian)
    return CodeFault::UnsupportedType;
  const CodeRule* const rule = findRule(type);
  if (rule != nullptr && (code.size() < rule->minLength || code.size() > rule->maxLength))
    return CodeFault::Length;
  return findForbiddenCharacter({code, type}).isNull() ? CodeFault::None : CodeFault::Character;
}

QChar findForbiddenCharacter(const BarCode& barCode) {
  const CodeRule* const rule = findRule(barCode.type);
  const auto forbidden = std::ranges::find_if(
      barCode.code, [rule](QChar character) { return rule != nullptr && !isAllowed(character, rule->characters); });
  return forbidden != barCode.code.end() ? *forbidden : QChar();
}

bool hasWrongCheckDigit(const BarCode& barCode) {
  if (barCode.type != CodeType::Ean13 && barCode.type != CodeType::Ean8 && barCode.type != CodeType::UpcA)
    return false;
  int sum = 0;
  for (qsizetype position = 1; position <= barCode.code.size(); ++position)  // counted from the right
    sum += barCode.code[barCode.code.size() - position].digitValue() * (position % 2 == 0 ? 3 : 1);
  return sum % 10 != 0;
}

}  // namespace configurator
