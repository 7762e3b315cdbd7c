#include "configurator/databases/engine/fieldrules.h"

#include "configurator/core/report.h"
#include "configurator/core/rules.h"
#include "configurator/databases/engine/format.h"
#include "platform/numbers.h"

namespace configurator {

void Check::refuse(Text reason) {
  entry.fault = session.texts.trimmed(reason);
}

bool Check::takeZero() {
  if (entry.typed == u" ")
    entry.typed = "0";
  return !entry.typed.isEmpty();
}

namespace rules {
namespace {

// A link that every record has.
void checkVat(Check& check, int lowest) {
  if (check.entry.typed.isEmpty())
    check.entry.typed = check.entry.read;
  const int rate = wholeNumber(check).value_or(0);
  if (rate < lowest || check.isTooHigh(rate))
    check.refuse(Text{843});
}

// As it will be: what is not typed is as it was read.
double amountOf(const Entry& entry) {
  QString text = entry.typed.isEmpty() ? entry.read : entry.typed;
  return platform::leadingNumber(text.replace(u',', u'.'));
}

}  // namespace

void checkDescription(Check& check) {
  const QString& text = check.entry.typed;
  if (text.isEmpty() || text == u" ")
    return;
  const auto& limits = check.session.limits.LimitiDescrittori;
  const auto limit = limits.find(check.abbreviation);
  if (limit != limits.end() && text.size() < limit->second)
    check.entry.fault = withLength(check.session.texts, Text{1037}, limit->second);
  const bool italian = check.session.language == common::Language::Italian;
  if (italian && text.contains(u"TOTALE", Qt::CaseInsensitive))  // the register's own receipts have that word
    check.refuse(Text{705});
  else if (VERIFICACARATTERI(check.session, text))
    check.refuse(Text{706});
}

void checkAmount(Check& check) {
  constexpr int decimals = 2;
  if (!check.takeZero())
    return;
  QString& value = check.entry.typed;
  if (VERIFICANUMERI(value))
    check.refuse(Text{706});
  else if (VALOREREGOLAA(value, check.digits) || VALOREREGOLAB(value, check.digits, decimals))
    check.refuse(Text{843});
}

void checkLowestAmount(Check& check) {
  checkAmount(check);
  Entry& highest = check.partner;
  if (check.entry.typed.isEmpty() || !check.entry.fault.isEmpty() || !highest.fault.isEmpty())
    return;
  if (amountOf(check.entry) > amountOf(highest)) {
    check.refuse(Text{844});
    highest.fault = check.entry.fault;
  }
}

void checkGoodsVat(Check& check) {
  checkVat(check, check.session.language == common::Language::Italian ? 1 : 0);
}

void checkServicesVat(Check& check) {
  checkVat(check, 1);
}

void checkGroup(Check& check) {
  if (check.isTooHigh(wholeNumber(check).value_or(0)))
    check.refuse(Text{843});
}

void checkPair(Check& check) {
  if (check.entry.typed.isEmpty()) {
    check.entry.typed = check.entry.read;
    check.partner.typed = check.partner.read;
  } else if (check.entry.typed == u" ") {
    check.entry.typed = check.partner.typed = "0";
  } else if (VERIFICANUMERI(check.entry.typed)) {
    check.refuse(Text{706});
  }
}

std::optional<int> wholeNumber(Check& check) {
  QString& value = check.entry.typed;
  if (!check.takeZero())
    return {};
  bool fits = false;
  const int number = value.toInt(&fits);
  if (VERIFICANUMERI(value, Digits::Whole))
    check.refuse(Text{706});
  else if (!fits)
    check.refuse(Text{843});
  else
    value = QString::number(number);
  return check.entry.fault.isEmpty() ? std::optional(number) : std::nullopt;
}

// A configuration need not have the database that a link leads to. A pen drive counts the last rate too, which is the
// register's own.
int highestVat(const Session& session) {
  return std::max(0, session.limits.DimensioniDb[25] - (session.FlagPenDrive ? 1 : 0));
}

int highestGroup(const Session& session) {
  return session.limits.DimensioniDb[26];
}

}  // namespace rules

QString withLength(const TestiLingua& texts, Text words, int length) {
  return texts.trimmed(words) + ' ' + QString::number(length) + ' ' + texts.trimmed(Text{708});
}

bool CONTROLLODATI(Session& session, const Database& database, const Format& format, std::vector<Entry>& entries) {
  const Trap trap{.name = database.routines.check, .module = database.routines.module};
  return trapped(session, trap, true, [&] {
    for (Entry& entry : entries)
      entry.fault.clear();
    for (std::size_t index = 0; index < entries.size(); ++index) {
      const Field& field = database.fields[index];
      if (session.FlagPenDrive && entries[index].typed.contains(u';')) {  // stands between the fields of its files
        entries[index].fault = session.texts.trimmed(Text{706});
        continue;
      }
      if (field.rule.check == nullptr || !keeps(format, field))
        continue;
      Check check{.session = session,
                  .abbreviation = database.file.abbreviation,
                  .digits = database.amountDigits == 0 ? 0 : format.number(database.amountDigits),
                  .highest = field.rule.highest == nullptr ? 0 : field.rule.highest(session),
                  .entry = entries[index],
                  .partner = entries.at(index + static_cast<std::size_t>(field.partner))};
      field.rule.check(check);
    }
    return std::ranges::any_of(entries, [](const Entry& entry) { return !entry.fault.isEmpty(); });
  });
}

}  // namespace configurator
