#include <map>
#include <set>

#include "configurator/tests/differences.h"
#include "configurator/tests/saving.h"
#include "configurator/tests/shops.h"
#include "configurator/transfer/tests/desk.h"
#include "configurator/transfer/tests/registerdata.h"
#include "platform/ansi.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using common::Language;
using common::RegisterModel;
using platform::boxes::Reply;
using platform::testing::expectBox;
using platform::testing::expectInput;
using simulator::Register;

constexpr int headerParameter = 7;  // the number of lines that a register's header has

constexpr auto transferFinished = Text{559};
constexpr auto willBeLoaded = Text{564};

// What the suite does not bring from one register to another as it is. Places and models are regular expressions.
struct Exception {
  enum How {
    NotSent,  // the second register keeps its own value
    Lost,     // it gets a value that neither register need have had
    InCapitals,
  };
  const char* reason;
  const char* places;
  const char* models;
  How how = NotSent;
};

// clang-format off
constexpr Exception exceptions[] = {
    {"a register tells itself how it numbers its header",
     "machine 7", "VTAP|VELMORA (1800|4200).*"},
    {"the last VAT rate is the register's own",
     "IVA 1 9 #.", ".*", Exception::Lost},
    {"totalizer 5 only stands in for the invoice number",
     "register 5", ".*"},
    {"a register that has given more receipts goes on from there",
     "register 2", ".*"},
    {"a register that has counted keeps its totals",
     "register ([6-9]|[1-4][0-9])", ".*"},
    {"the tax number is the shop's own",
     "text 88", "VELMORA (...|DART)|QLP.*"},
    {"of a header with 15 lines, its seventh and the tax number's places have no like in one with 7",
     "text (88|89|9[0-6]|164)|number 2[0246]2|number (20|22|24|26)[3-9]|number (21|23|25|27|49)0|number 5[012]0",
     "VTAP|VELMORA (1800|4200).*", Exception::Lost},
    {"older registers get the names of what they sell in capitals",
     "(REP|PIN|PEX) .* #1", "VELMORA (120|240|310|360|DART)|QLP60FX?", Exception::InCapitals},
    {"customer accounts are not loaded",
     "CCI 1 .*", "VELMORA 360"},
    {"customer accounts are not loaded, and dimensioning empties them",
     "CCI 1 .*", "VELMORA 180", Exception::Lost},

    {"the levels of the keys are not loaded",
     "level of key .*", "VELMORA 420|QLP120FX"},
    {"a configuration has no levels of these keys",
     "level of key .*", "VELMORA (120|240|310|360|DART)|QLP60FX?"},
    {"the three function keys are set in the second layer alone",
     "function of key 3[789] in layer 1", "VELMORA 120"},

    {"a screen without a key table has no settings to move",
     "number 101(58|60)|text 101..", "VTAP"},
    {"the large screen has eleven keys in its toolbar",
     "text 1011[678]", "VELMORA 4200.*"},
    {"a touch key's font goes with its size, not in its own field",
     "TAS 1 .* #13", "VELMORA (1800|4200).*", Exception::Lost},
    {"function levels, tables and variants are loaded into two models only",
     "number 10(17[1-9]|1[89].|2..)|text 10[234]..", "VELMORA 1800"},
};
// clang-format on

// Takes the dump of a register with 15 lines in its header, and returns it as a register with 7 lines would give it:
// there, the further lines have other identifiers.
Dump withShortHeader(const Dump& dump) {
  constexpr struct {
    const char* kind;
    int inLongHeader, inShortHeader;
  } runs[] = {
      {"text", 89, 157}, {"number", 203, 483}, {"number", 223, 493}, {"number", 243, 503}, {"number", 263, 513}};
  constexpr int lines = 7;
  std::map<QString, QString> places;
  for (const auto& [kind, inLongHeader, inShortHeader] : runs)
    for (int line = 0; line < lines; ++line)
      places[QStringLiteral("%1 %2").arg(kind).arg(inLongHeader + line)] =
          QStringLiteral("%1 %2").arg(kind).arg(inShortHeader + line);
  Dump moved;
  for (const QString& line : dump) {
    const qsizetype colon = line.indexOf(u':');
    const QString name = line.first(colon).simplified();
    const bool isReplaced = std::ranges::any_of(places, [&](const auto& place) { return place.second == name; });
    if (const auto place = places.find(name); place != places.end())
      moved += place->second + line.sliced(colon);
    else if (!isReplaced)
      moved += line;
  }
  return moved;
}

// Whatever arrives in a register that held it already would prove nothing. Some keys are the same everywhere, so the
// keys need only differ as a whole.
void expectAllToDiffer(const Dump& first, const Dump& second) {
  constexpr auto beyondChoice = "(machine .*|... format|flag +133|number +(193|10161)|.* of key .*): .*";
  std::set<QString> kinds;
  QStringList same;
  const QSet<QString> theirs(second.begin(), second.end());
  for (const QString& line : first) {
    kinds.insert(kindOf(line));
    if (theirs.contains(line) && !matches(beyondChoice, line))
      same += line;
  }
  EXPECT_EQ(same.join(u'\n'), "");
  for (const Difference& difference : differences(first, second))
    kinds.erase(difference.kind());
  kinds.erase("machine");
  EXPECT_EQ(kinds, std::set<QString>());
}

// An exception that is not needed any more fails too, so that the list says what really happens.
void expectTheSameButForExceptions(const RegisterModel& model, const Dump& first, const Dump& secondBefore,
                                   const Dump& second) {
  std::vector<Difference> left = differences(first, second);
  QSet<QString> changed;
  for (const Difference& difference : differences(secondBefore, second))
    changed += difference.place;
  for (const Exception& exception : exceptions) {
    if (!matches(exception.models, model.name))
      continue;
    const auto explained = std::erase_if(left, [&](const Difference& difference) {
      if (!matches(exception.places, difference.place))
        return false;
      if (exception.how == Exception::InCapitals)
        return difference.after == platform::toUpperAnsi(difference.before);
      return exception.how == Exception::Lost || !changed.contains(difference.place);
    });
    EXPECT_GT(explained, 0U) << "no longer true: " << exception.reason;
  }
  QStringList reported;
  for (const Difference& difference : left)
    reported += difference.reported();
  EXPECT_TRUE(reported.isEmpty()) << reported.join(u'\n').toStdString()
                                  << "\nWhat this model really does not take back stands among the exceptions above.";
}

void expectComplete(const Program& program, const QStringList& log) {
  EXPECT_TRUE(log.contains(program.session().texts[transferFinished]) && log.filter("KO.").isEmpty())
      << log.join(u'\n').toStdString();
}

bool wasSent(const Register& ecr, const char* command) {
  return std::ranges::any_of(ecr.commands(), [command](const QByteArray& sent) { return sent.startsWith(command); });
}

class RoundTrip : public AtTheCounter, public ::testing::WithParamInterface<RegisterModel> {
 protected:
  RoundTrip() {
    for (Register* ecr : {&factory, &first, &second})
      if (model.has(common::International))
        setLanguage(*ecr, language);
    setUp(first, Shop::First);
    setUp(second, Shop::Other);
    if (model.has(common::Touch))
      second.setParameter("machine", headerParameter, "7");
  }

  void download() {
    const Program program(suite, first, model.name, language);
    click(program.window->linkButton);
    expectInput("", "Bar_Centrale");
    click(button(*program.window, &AbstractArchivePanel::downloadConfiguration));
    expectComplete(program, program.transferEverything());
  }

  void saveInEveryEditor() {
    const Program program(suite, second, model.name, language);
    click(button(*program.window, ArchiveAction::Open));
    program.pick("Bar_Centrale");
    configurator::testing::saveInEveryEditor(program);
  }

  void load() {
    const Program program(suite, second, model.name, language);
    click(program.window->linkButton);
    click(button(*program.window, ArchiveAction::UploadToRegister));
    program.pick("Bar_Centrale");
    expectBox(program.session().texts[willBeLoaded], Reply::Yes);
    expectComplete(program, program.transferEverything());
  }

  const RegisterModel& model = GetParam();
  const Language language = model.has(common::International) ? Language::German : Language::Italian;
  Register factory{model.name};
  Register first{model.name};
  Register second{model.name};
};

INSTANTIATE_TEST_SUITE_P(Models, RoundTrip, ::testing::ValuesIn(common::configurableModels()),
                         [](const auto& each) { return QString(each.param.name).remove(u' ').toStdString(); });

// A register is downloaded, every editor saves the configuration, and another register of the model is loaded with it.
// Afterwards the second register must hold the same as the first, but for the few things listed in `exceptions`, such
// as the shop's tax number, where it keeps its own value or gets another. Where the model lets the sizes of its
// databases be chosen, the load must give the second register those of the first.
TEST_P(RoundTrip, GivesAnotherRegisterAllThatTheFirstHolds) {
  const Dump original = first.dump();
  const Dump secondBefore = second.dump();
  expectAllToDiffer(original, factory.dump());
  expectAllToDiffer(original, secondBefore);
  const bool hasSizesToChoose = model.has(common::FormatQuery);
  const bool sizesDiffer = recordCount(first, departments) != recordCount(second, departments);
  EXPECT_EQ(sizesDiffer, hasSizesToChoose) << "the two registers are not set up for this test";

  download();
  EXPECT_TRUE(first.dump() == original) << "the download has changed its register";
  saveInEveryEditor();
  load();

  // The first touch register has 15 lines in the header of its receipts. The second has 7 there, and keeps further
  // lines in places of their own, where the load must have put them.
  const Dump expected = model.has(common::Touch) ? withShortHeader(original) : original;
  expectTheSameButForExceptions(model, expected, secondBefore, second.dump());  // secondBefore: its own values

  EXPECT_EQ(wasSent(second, command::sendFormatItem), hasSizesToChoose)
      << "sizes are sent only where the model has a choice";
  EXPECT_EQ(wasSent(second, command::formatDatabases), hasSizesToChoose)
      << "sizes are applied only where the model has a choice";
}

}  // namespace
