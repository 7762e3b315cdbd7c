#include "configurator/tests/shops.h"

#include "platform/testing/testing.h"
#include "simulator/memory/memory.h"

namespace configurator::testing {
namespace {

using simulator::Database;
using simulator::Done;
using simulator::Keys;
using simulator::Memory;
using Parameter = simulator::Parameters::Parameter;

// The rows of a database take turns among its records. "*" is the longest text, "$" the largest amount, "~" some flags,
// "#" the record's number and "@" the name of that department. A field that is left empty is empty in the register.
// Some names are digits that blanks centre.
// clang-format off
constexpr struct {
  const char* database;
  const char* fields;
} samples[] = {
    {"REP", "*;$;$;$;$;8;7;12;~;$;$;1;2;$;999999;1;2;2;1"},
    {"REP", "  2000;$;$;$;$;5;6;11;~;$;$;2;1;$;123456;3;1;4;2"},
    {"REP", ";0,01;;;;6;5;10;~"},
    {"PIN", "*;$;$;$;$;12;7;2;~;$;$;1;$;999999;1;2;2;1"},
    {"PIN", "  2000;$;$;$;$;11;9;1;~;$;$;2;$;123456;3;1;4;2"},
    {"PIN", ";0,01;;;;10;;;~"},
    {"PEX", "*;$;$;$;$;12;7;2;~;$;$;1;$;999999;1;2;2;1"},
    {"PEX", "  2000;$;$;$;$;11;9;1;~;$;$;2;$;123456;3;1;4;2"},
    {"PEX", ";0,01;;;;10;;;~"},
    {"PAY", "1;2;*;$;2;1;~;$;$"},
    {"PAY", "0;1;  2000;$;4;2;~;$;$"},
    {"IVA", "*;$;~"},
    {"SCM", "*;99,99;~"},
    {"SCM", "  2000;12,50;~"},
    {"SCM", ";0,01;~"},
    {"ORA", "*;~"},
    {"GRM", "*;~"},
    {"GRM", "  2000;~"},
    {"GRM", ";~"},
    {"OPE", "*;9876;~;3;11;12;13;14"},
    {"OPE", "  2000;0042;~;1;21;22;23;24"},
    {"OPE", ";;~;2;31;32;33;34"},
    // A configuration has room for no higher credit limit with cents, and a download says so.
    {"CCI", "*;Località Sant'Andrè 1234;*;99999,99;4;1;2;2;1;~;Forlì-Cesena, più a nord;Möbel für Küche und Büro;Señor"},
    {"CCI", "*;  2000;;0,01;3;2;1;1;2;~"},
    {"PRM", "*;Più ne prendi meno paghi;Solo lunedì e mercoledì;Grüße aus Südtirol, ciao;~;99;98;99999999;88888888;777777;666666;5555;4444;Offerta di metà anno;Per la città intera"},
    {"PRM", "*;  2000;;;~;5;4;3;2;1"},
    {"TIK", "*;1;$;~;*;*"},
    {"TIK", "  2000;2;$;~"},
    {"PIA", "1;8001234567897;*;16;#;C0FFEE;0000FF;#;12;11;*"},
    {"PIA", "0;;  2000;2;#;123456;FEDCBA;#;11;10"},
    {"TAS", "1;8001234567897;*;1;#;C0FFEE;0000FF;#;12;11;*;3;1"},
    {"TAS", "10;#;@;6;#;123456;FEDCBA;#;255;0;;5;2"},
    {"TAS", "8;AF_ScontoBtn;*;2;#;00AA00;000001;#;255;0;;10;1"},
    {"TAS", "9;PAY_5_2;*;16;#;ABCDEF;F00000;#;255;0;;0;2"},
};

constexpr struct {
  Shop shop;
  int type;
  const char* code;
  quint32 onlyFor = 0;
} articles[] = {
    {Shop::First, 1, "8001234567897"},
    {Shop::First, 1, "9999999999994"},
    {Shop::First, 1, "0000000000017"},
    {Shop::First, 2, "96385074"},
    {Shop::First, 6, "ART-39/X"},
    {Shop::First, 15, "Lotto 0108001234567897 17261231 10ab", common::Touch},
    {Shop::Other, 1, "8001234567897"},
    {Shop::Other, 2, "55123457"},
};

// Texts that begin with what they belong to: a table's price level, a modifier's group and flag.
constexpr struct {
  int first, last;
  const char* fronts[2];
} codedTexts[] = {
    {10201, 10300, {"04", "03"}},
    {10401, 10450, {"0120", "0071"}},
};

// Numbers of which only some values mean something: the screen's theme and its kind of keyboard.
constexpr struct {
  int id;
  const char* values[2];
} choices[] = {
    {10158, {"2", "1"}},
    {10160, {"0", "14"}},
};
// clang-format on

constexpr int departments = 32;
constexpr int pcKeyboard = 1;  // among a printer's groups of keys: they have levels, and no functions to choose
constexpr int receiptNumber = 2, invoiceNumber = 3;  // among the totalizers
constexpr int firstToolbarKey = 10105, lastToolbarKey = 10118;
constexpr const char* toolbarFunctions[] = {"AF_ScontoBtn", "AF_ApriCassettoBtn", "AF_RapportiBtn"};

// The program does not link to a register in training, or to one of another language.
constexpr int trainingFlag = 133, languageNumber = 10161;

QString largestAmount(int digits, int less) {
  const QString cents = QString::number(QString(digits, u'9').toLongLong() - less);
  return cents.chopped(2) + u',' + cents.right(2);
}

struct Cell {
  const Database& database;
  const simulator::Field& field;
  int type, number, index;
};

class Keeper {
 public:
  Keeper(Memory& memory, Shop shop) : memory_(memory), shop_(shop), turn_(shop == Shop::First ? 0 : 1) {}

  void setUp() {
    if (memory_.model.has(common::FormatQuery))
      dimension();
    for (auto& [number, database] : memory_.databases)
      database.layout().hasCodes ? fillArticles(database) : fillRecords(database);
    for (const char* kind : {"flag", "number", "text", "register", "date"})
      setParameters(kind);
    for (const simulator::KeyGroup& group : memory_.profile.keyGroups)
      for (int key = group.first; key < group.first + group.count; ++key)
        for (const int layer : {1, 2})
          setKey(layer, key, group.number != pcKeyboard);
  }

 private:
  // The other shop has more records in some databases and fewer in others.
  void dimension() {
    constexpr int enough = 30;
    for (auto& [number, database] : memory_.databases) {
      const simulator::Layout& layout = database.layout();
      if (layout.formatItem == 0)
        continue;
      const auto counts = layout.maxRecordCount > 0 ? std::ssize(layout.recordCounts) : 0;
      for (int index = 0; const simulator::FormatNumber& each : database.choosableSizes()) {
        const int records = std::min(each.value + 1, enough) + turn_ * (number % 2 == 0 ? 3 : -2);
        const int size = each.maximum - turn_ * (each.maximum - each.minimum + 1) / 2;
        ++index;
        EXPECT_EQ(database.chooseSize(index, index <= counts ? records : size), Done) << layout.name;
      }
    }
    memory_.reformatDatabases();
  }

  void fillRecords(Database& database) {
    for (int type = 1; type <= std::ssize(database.layout().recordCounts); ++type)
      for (int number = 1; number <= database.recordCount(type); ++number)
        EXPECT_EQ(database.update(type, QString::number(number), record(database, type, number)), Done)
            << database.layout().name;
  }

  // This database is formatted by itself, on every model.
  void fillArticles(Database& database) {
    constexpr int textLength = 3;
    QStringList format{shop_ == Shop::First ? "Listino di metà stagione" : "Magazzino"};
    for (const simulator::FormatNumber& number : database.layout().format)
      format += QString::number(number.value);
    format[textLength] = shop_ == Shop::First ? "24" : "12";
    const auto totals = [&](int length) {
      return QStringList(std::ssize(database.lengthsOfTotals(0)), QString::number(length));
    };
    for (int part = 0; const QStringList& texts : {format, totals(12 - turn_), totals(8 - turn_), QStringList()})
      EXPECT_EQ(database.setFormatPart(++part, texts), Done);
    for (int number = 0; const auto& [shop, type, code, onlyFor] : articles) {
      if (shop == shop_ && (memory_.model.traits & onlyFor) == onlyFor) {
        EXPECT_EQ(database.insert(type, code, record(database, 1, ++number)), Done) << code;
      }
    }
  }

  QStringList record(const Database& database, int type, int number) {
    const simulator::Layout& layout = database.layout();
    QStringList rows;
    for (const auto& [name, fields] : samples)
      if (qstrcmp(name, layout.name) == 0)
        rows += fields;
    const QStringList row = rows.at((number - 1 + turn_) % rows.size()).split(u';');
    QStringList texts;
    for (const simulator::Field& field : layout.fields) {
      const int index = static_cast<int>(texts.size());
      const auto tells = [index](const QString& each) { return !each.section(u';', index, index).isEmpty(); };
      EXPECT_TRUE(field.presencePosition == 0 || database.formatNumberAt(field.presencePosition) == 0 ||
                  std::ranges::any_of(rows, tells))
          << layout.name << " needs a value for its field " << index + 1 << " among the samples";
      texts += expanded(row.value(index), {database, field, type, number, index});
    }
    return texts;
  }

  QString expanded(const QString& sample, const Cell& cell) {
    const int limit = cell.field.lengthPosition == 0 ? 0 : cell.database.formatNumberAt(cell.field.lengthPosition);
    const int place = 100 * (100 * (cell.type - 1) + cell.number - 1) + cell.index;
    if (sample == u"*")
      return longestText(limit, place);
    if (sample == u"$")
      return largestAmount(limit, (place + turn_) % 9000);
    if (sample == u"~")
      return flags(cell.database.formatNumberAt(cell.field.presencePosition), cell.type - 1 + cell.number - 1);
    if (sample == u"#")
      return QString::number(cell.number);
    if (sample == u"@")
      return memory_.database(departments)->find(1, QString::number(cell.number))->first();
    return sample.isEmpty() ? QStringLiteral(" ") : sample;
  }

  // No two places get the same one, and none ends in a blank. Some are centred by the blanks before them. The digits of
  // a header's last line tell the shops apart.
  QString longestText(int length, int place) const {
    const QString words = shop_ == Shop::First ? "è-Caffè più Müsli, crème & jamón: così è la città là fuori!"
                                               : "ò-Andrò 3 volte für Käse, pâté & piña: però è già lunedì, sì";
    const QString indent(place % 3 == 0 && length > 8 ? 2 : 0, u' ');
    QString text = (indent + QString::number(place, 36) + words).left(length);
    return text.endsWith(u' ') ? text.chopped(1) + u'.' : text;
  }

  // From all of them downwards, but never none.
  QString flags(int bits, int step) const {
    const int all = (1 << bits) - 1;
    return QString::number(all - (7 * step + turn_) % all);
  }

  void setParameters(const QString& kind) {
    for (const auto& [id, parameter] : memory_.parameters.all(kind)) {
      if (parameter.isReadOnly || id == (kind == u"flag" ? trainingFlag : languageNumber))
        continue;
      const QString value = kind == u"text"       ? text(id, parameter)
                            : kind == u"register" ? total(id, parameter)
                            : kind == u"date"     ? date(id)
                                                  : number(id, parameter);
      EXPECT_EQ(memory_.parameters.write(kind, id, value), Done) << kind.toStdString() << ' ' << id;
    }
  }

  // Every second one is at its highest.
  QString number(int id, const Parameter& parameter) const {
    if (const auto* const choice = std::ranges::find_if(choices, [id](const auto& each) { return each.id == id; });
        choice != std::end(choices))
      return choice->values[turn_];
    const int values = parameter.maximum - parameter.minimum + 1;
    const int factory = parameter.value.toInt() - parameter.minimum;
    const int first = id % 2 == 0 && factory != values - 1 ? values - 1 : factory + 1 + id % (values - 1);
    return QString::number(parameter.minimum + (first + turn_) % values);
  }

  QString text(int id, const Parameter& parameter) const {
    if (id >= firstToolbarKey && id <= lastToolbarKey)
      return toolbarFunctions[(id + turn_) % std::ssize(toolbarFunctions)];
    QString front;
    for (const auto& [first, last, fronts] : codedTexts)
      if (id >= first && id <= last)
        front = fronts[(id + turn_) % 2];
    return front + longestText(parameter.maximum - static_cast<int>(front.size()), id);
  }

  // The other shop has given more receipts and fewer invoices.
  QString total(int id, const Parameter& parameter) const {
    const QString amount = largestAmount(parameter.maximum, 2 * (id - 1) + (id == receiptNumber ? 1 - turn_ : turn_));
    return id == receiptNumber || id == invoiceNumber ? QString(amount).remove(u',') : amount;
  }

  QString date(int id) const { return QDate(2000, 12, 31).addDays(-7 * (id - 1) - turn_).toString("ddMM"); }

  // Sets who may use the key and, if `hasFunction` is true, makes it call a PLU. Keys that cannot be changed, such as
  // those of the digits, stay as they are.
  void setKey(int layer, int key, bool hasFunction) {
    constexpr int plu = 115;
    QString state;
    memory_.keys.read(Keys::State, layer, key, 1, state);
    if (state != u"1")
      return;
    EXPECT_EQ(memory_.keys.write(Keys::Level, layer, key, 1, QString::number((key + layer + turn_) % 2)), Done);
    if (!hasFunction)
      return;
    const int article = 10 + (2 * key + layer + 7 * turn_) % 240;
    const QString function = QString::number(256 * article + plu, 16).rightJustified(4, u'0').toUpper();
    EXPECT_EQ(memory_.keys.write(Keys::Function, layer, key, 1, function), Done);
  }

  Memory& memory_;
  const Shop shop_;
  const int turn_;
};

}  // namespace

void setUp(simulator::Register& ecr, Shop shop) {
  Keeper(ecr.memory(), shop).setUp();
}

}  // namespace configurator::testing
