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

constexpr int dataMatrix = 15;
const Groups groups{Group::Databases, Group::BarCodePlu};

// A desk with a configuration that holds the copied databases of a shop's register.
class Desk : public LinkedDesk {
 public:
  Desk(const QString& model, Shop shop) : LinkedDesk(model) {
    setUp(ecr, shop);
    for (const QString& code : ecr.memory().database(31)->codes(dataMatrix))  // which some registers do not take
      ecr.memory().database(31)->remove(dataMatrix, code);
    open(ecr);
    choose("Bar_Centrale");
    Report report;
    EXPECT_EQ(downloadConfiguration(session, groups, report, steps), 0) << report.lines.join(u'\n').toStdString();
  }

  // Gives what was named before anything was written.
  QString copyAll(const std::map<QString, QByteArray>& source) {
    QDir().mkpath(configurationFolder("Source"));
    for (const auto& [name, content] : source)
      platform::writeFile(configurationFolder("Source/" + name), content);
    DatabaseCopy copy(session, "Source", [this](const QStringList& lines) { copied += lines; });
    const QStringList named = copy.prepare({&departmentCopy, &vatCopy});
    copy.run();
    QDir(configurationFolder("Source")).removeRecursively();
    return named.join(u'\n');
  }

  QStringList copied;  // its report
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

struct Shelf {
  std::map<QString, QByteArray> files;
  Records records;
};

// Of one model for each way in which a register keeps departments and VAT rates.
const std::map<QString, Shelf>& shelves() {
  static const std::map<QString, Shelf> all = [] {
    std::map<QString, Shelf> read;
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

TEST(Copies, BringEveryRegisterWhatItKeepsOfAnother) {
  for (const auto& [model, own] : shelves()) {
    Desk desk(model, Shop::Other);
    const std::map<QString, QByteArray> before = desk.files();
    for (const auto& [other, source] : shelves()) {
      SCOPED_TRACE((other + " -> " + model).toStdString());
      for (const auto& [name, content] : before)
        platform::writeFile(desk.file(name), content);
      const QString named = desk.copyAll(source.files);
      constexpr int allPrices = 4;
      if (desk.session.has(common::FormatQuery) && desk.ecr.memory().profile.prices == allPrices) {
        // It takes the format that they come with.
        EXPECT_FALSE(named.contains("PLU BCR")) << named.toStdString();
      }
      Report report;
      EXPECT_EQ(uploadConfiguration(desk.session, groups, report, desk.steps), 0)
          << report.lines.join(u'\n').toStdString();
      QStringList differences;
      int compared = 0;
      for (const auto& [place, ours] : recordsOf(desk.ecr)) {
        const auto theirs = source.records.find(place);
        if (theirs == source.records.end() || place == "IVA 1 9")  // the last rate is the register's own
          continue;
        const Database& database = place.startsWith("REP")   ? departments
                                   : place.startsWith("IVA") ? vatRates
                                                             : barCodePlus;
        const QString lines = named.split(u'\n').filter("  " + databaseName(desk.session.texts, database)).join(u'\n');
        for (const QString& each : unnamedDifferences(desk.session, database, theirs->second, ours, lines))
          differences += place + ' ' + each;
        ++compared;
      }
      EXPECT_GT(compared, 20);
      EXPECT_EQ(differences.join(u'\n'), "");
    }
  }
}

// Its place in the file holds no more than what was typed into it since.
TEST(Copies, TakeARecordThatNoRegisterToldForNone) {
  constexpr int untold = 6;
  const qsizetype place = departments.positionOf(untold);
  Desk desk("VELMORA 240", Shop::First);
  const std::map<QString, QByteArray> whole = desk.files();
  const QStringList told = desk.ecr.record(32, 0, untold);
  desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = "$3213!0 !6", .value = 12});
  Report report;
  EXPECT_EQ(downloadConfiguration(desk.session, groups, report, desk.steps), DoneButForRecords);
  auto file = platform::RecordFile::open(desk.file("Descr.REP"));
  file.setAt(place, platform::Record(QByteArray("NUOVO")));
  seal(file, datafiles::departments.stampAt);
  file.save();

  Desk other("VELMORA 240", Shop::Other);
  const QByteArray before = other.files()["Descr.REP"].mid(place, 200);
  EXPECT_EQ(other.copyAll(desk.files()), "");
  EXPECT_EQ(other.files()["Descr.REP"].mid(place, 200), before);
  EXPECT_EQ(other.copied.value(other.copied.indexOf(other.session.texts[Text{1765}]) + 1), "  Reparti : 6");

  desk.ecr.setRecord(32, 0, untold, {"ALTRO", "1,00", "2,00", "3,00", "4,00"});
  desk.copyAll(whole);
  EXPECT_EQ(uploadConfiguration(desk.session, groups, report, desk.steps), 0) << report.lines.join(u'\n').toStdString();
  EXPECT_EQ(desk.ecr.record(32, 0, untold).first(13), told.first(13));
}

}  // namespace
