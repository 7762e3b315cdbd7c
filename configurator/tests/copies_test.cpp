#include <map>
#include <set>

#include "configurator/databases/engine/format.h"
#include "configurator/import/databasecopy.h"
#include "configurator/tests/shops.h"
#include "configurator/transfer/tests/desk.h"
#include "platform/ansi.h"
#include "simulator/memory/memory.h"

namespace {

using namespace configurator;
using namespace configurator::testing;

constexpr int departmentDatabase = 32, pluDatabase = 31;
constexpr int dataMatrix = 15;
const Groups groups{Group::Databases, Group::BarCodePlu};

// A desk with a configuration that holds the copied databases of a shop's register.
class Desk : public LinkedDesk {
 public:
  Desk(const QString& model, Shop shop) : LinkedDesk(model) {
    setUp(ecr, shop);
    for (const QString& code :
         ecr.memory().database(pluDatabase)->codes(dataMatrix))  // which some registers do not take
      ecr.memory().database(pluDatabase)->remove(dataMatrix, code);
    linkTo(ecr);
    openNewConfiguration("Bar_Centrale");
    Report report;
    EXPECT_EQ(downloadConfiguration(session, groups, report, steps), 0) << report.lines.join(u'\n').toStdString();
  }

  // Copies PLUs, departments and VAT rates from these files into the configuration. Gives what was named beforehand.
  QString copyDatabasesFrom(const std::map<QString, QByteArray>& source) {
    QDir().mkpath(configurationFolder("Source"));
    for (const auto& [name, content] : source)
      platform::writeFile(configurationFolder("Source/" + name), content);
    DatabaseCopy copy(session, "Source", [this](const QStringList& lines) { copyReport += lines; });
    const QStringList named = copy.prepareAndListMisfits({&departmentCopy, &vatCopy});
    copy.run();
    QDir(configurationFolder("Source")).removeRecursively();
    return named.join(u'\n');
  }

  QStringList copyReport;
  const std::vector<Step> steps{stepOf(datafiles::departments), stepOf(datafiles::vatRates),
                                stepOf(datafiles::barCodePlus)};
};

using Records = std::map<QString, QStringList>;  // on a register, by their places

Records recordsOf(const Register& ecr) {
  Records records;
  for (const QString& line : ecr.dump().filter(QRegularExpression("^(REP|IVA|PEX) [0-9]")))
    records[line.section(": ", 0, 0)] = line.section(": ", 1).split(u';');
  return records;
}

struct Source {
  std::map<QString, QByteArray> files;
  Records records;
};

// By their models: one for each way in which a register keeps departments and VAT rates.
const std::map<QString, Source>& sources() {
  static const std::map<QString, Source> all = [] {
    std::map<QString, Source> read;
    std::set<QStringList> formats;
    for (const common::RegisterModel& model : common::configurableModels()) {
      Register ecr(model.name);
      setUp(ecr, Shop::First);
      if (!formats.insert(ecr.dump().filter(QRegularExpression("^(REP|IVA) format"))).second)
        continue;
      const Desk desk(model.name, Shop::First);
      read[model.name] = {desk.files(), recordsOf(desk.ecr)};
    }
    return read;
  }();
  return all;
}

// What is not as the other register has it, and was not named. The stock is the shop's own, and so is a link that the
// other one does not have.
QStringList unnamedDifferences(const Session& session, const Database& database, const QStringList& theirs,
                               const QStringList& ours, const QString& named) {
  QStringList found;
  for (qsizetype index = 0; index < theirs.size(); ++index) {
    const Field& field = database.fields[std::size_t(index)];
    const QString caption = captionText(session.texts, field.caption).trimmed();
    const auto plain = [](const QString& text) { return text == "0,00" ? QString() : platform::capitals(text); };
    const bool isOwn =
        field.place.file == Place::File::Side || (theirs[index].isEmpty() && field.content.decimals == nullptr);
    if (plain(theirs[index]) != plain(ours[index]) && !isOwn && !named.contains(caption))
      found += caption + ": \"" + theirs[index] + "\" became \"" + ours[index] + '"';
  }
  return found;
}

// The same for all departments, VAT rates and PLUs that both registers have. "named": what the copy named beforehand.
QStringList unnamedDifferences(const Desk& desk, const Records& theirs, const QString& named) {
  constexpr auto registersOwnRate = "IVA 1 9";
  QStringList found;
  int compared = 0;
  for (const auto& [place, ours] : recordsOf(desk.ecr)) {
    const auto same = theirs.find(place);
    if (same == theirs.end() || place == registersOwnRate)
      continue;
    const Database& database = place.startsWith("REP") ? departments : place.startsWith("IVA") ? vatRates : barCodePlus;
    const QString lines = named.split(u'\n').filter("  " + databaseName(desk.session.texts, database)).join(u'\n');
    for (const QString& each : unnamedDifferences(desk.session, database, same->second, ours, lines))
      found += place + ' ' + each;
    ++compared;
  }
  EXPECT_GT(compared, 20);
  return found;
}

// A configuration gets the databases of another model's and is loaded. What its register then has otherwise than the
// other model's register must have been named before the copy.
TEST(Copies, BringEveryRegisterWhatItKeepsOfAnother) {
  for (const auto& [model, own] : sources()) {
    Desk desk(model, Shop::Other);
    const std::map<QString, QByteArray> before = desk.files();
    for (const auto& [other, source] : sources()) {
      SCOPED_TRACE((other + " -> " + model).toStdString());
      for (const auto& [name, content] : before)
        platform::writeFile(desk.file(name), content);
      const QString named = desk.copyDatabasesFrom(source.files);
      constexpr int allPrices = 4;
      if (desk.session.has(common::FormatQuery) && desk.ecr.memory().profile.prices == allPrices) {
        // A register with formats and all price lists takes over the format of the copied PLUs, so that all fit.
        EXPECT_FALSE(named.contains("PLU BCR")) << named.toStdString();
      }
      Report report;
      EXPECT_EQ(uploadConfiguration(desk.session, groups, report, desk.steps), 0)
          << report.lines.join(u'\n').toStdString();
      EXPECT_EQ(unnamedDifferences(desk, source.records, named).join(u'\n'), "");
    }
  }
}

// A configuration whose download could not read a department. Since then somebody has typed a name in its place.
class UnreadDepartment : public ::testing::Test {
 protected:
  UnreadDepartment() {
    constexpr auto readDepartment = "$3213!0 !6";
    desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = readDepartment, .value = 12});
    Report report;
    EXPECT_EQ(downloadConfiguration(desk.session, groups, report, desk.steps), DoneButForRecords);
    auto file = platform::RecordFile::open(desk.file("Descr.REP"));
    file.setAt(place, platform::Record(QByteArray("NUOVO")));
    updateChecksum(file, datafiles::departments.usualStampOffset);
    file.save();
  }

  static constexpr int number = 6;
  const qsizetype place = departments.positionOf(number);
  Desk desk{"VELMORA 240", Shop::First};
  const std::map<QString, QByteArray> complete = desk.files();  // of the download before
};

// The register refused to report department 6 during the download, so its data are unknown, although somebody has typed
// a name since. The copy leaves the other configuration's department 6 as it is, and reports its number.
TEST_F(UnreadDepartment, IsNotCopied) {
  Desk other("VELMORA 240", Shop::Other);
  const auto department = [&other, this] {
    return other.files()["Descr.REP"].mid(place, departments.file.recordLength);
  };
  const QByteArray before = department();
  EXPECT_EQ(other.copyDatabasesFrom(desk.files()), "");
  EXPECT_EQ(department(), before);
  constexpr auto notCopied = Text{1765};
  EXPECT_EQ(other.copyReport.value(other.copyReport.indexOf(other.session.texts[notCopied]) + 1), "  Reparti : 6");
}

// The register refused to report department 6 during the last download, so the configuration does not have its data.
// Copying the configuration of an earlier download brings the department back, and the next upload sends it.
TEST_F(UnreadDepartment, IsReplacedByACompleteOne) {
  const auto onRegister = [this] {
    constexpr int alwaysTransferred = 13;  // fields
    return desk.ecr.record(departmentDatabase, 0, number).first(alwaysTransferred);
  };
  const QStringList original = onRegister();
  desk.ecr.setRecord(departmentDatabase, 0, number, {"ALTRO", "1,00", "2,00", "3,00", "4,00"});
  desk.copyDatabasesFrom(complete);
  Report report;
  EXPECT_EQ(uploadConfiguration(desk.session, groups, report, desk.steps), 0) << report.lines.join(u'\n').toStdString();
  EXPECT_EQ(onRegister(), original);
}

}  // namespace
