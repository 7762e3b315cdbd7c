#include <map>
#include <set>

#include "configurator/databases/engine/format.h"
#include "configurator/databases/tests/bytes.h"
#include "configurator/import/databasecopy.h"
#include "configurator/tests/shops.h"
#include "configurator/transfer/tests/desk.h"
#include "configurator/transfer/tests/registerdata.h"
#include "platform/ansi.h"
#include "simulator/memory/memory.h"

namespace {

using namespace configurator;
using namespace configurator::testing;

constexpr auto notCopiedBecauseRefused = Text{1765};

const Groups groups{Group::Databases, Group::BarCodePlu};

using Files = std::map<QString, QByteArray>;

// A desk with a configuration that holds the copied databases of a shop's register.
class Desk : public LinkedDesk {
 public:
  Desk(const QString& model, Shop shop) : LinkedDesk(model) {
    setUp(ecr, shop);
    constexpr int dataMatrix = 15;  // a type of code that some registers do not take
    simulator::Database& pluList = databaseOnRegister(ecr, barCodePlu);
    for (const QString& code : pluList.codes(dataMatrix))
      pluList.remove(dataMatrix, code);
    linkTo(ecr);
    openNewConfiguration("Bar_Centrale");
    Report report;
    EXPECT_EQ(downloadFromRegister(session, groups, report, steps), 0) << report.lines.join(u'\n').toStdString();
  }

  void restore(const Files& former) const {
    for (const auto& [name, content] : former)
      platform::writeFile(file(name), content);
  }

  // Copies PLUs, departments and VAT rates from these files into the configuration. Returns what the user is told
  // before that of data which the configuration's register cannot keep.
  QString copyDatabasesFrom(const Files& source) {
    QDir().mkpath(configurationFolder("Source"));
    for (const auto& [name, content] : source)
      platform::writeFile(configurationFolder("Source/" + name), content);
    DatabaseCopy copy(session, "Source", [this](const QStringList& lines) { copyReport += lines; });
    const QStringList misfits = copy.prepare({&departmentsOption, &vatRatesOption});
    copy.run();
    QDir(configurationFolder("Source")).removeRecursively();
    return misfits.join(u'\n');
  }

  QStringList copyReport;
  const std::vector<Step> steps{stepOf(datafiles::departments), stepOf(datafiles::vatRates),
                                stepOf(datafiles::barCodePlu)};
};

using Records = std::map<QString, QStringList>;  // on a register, by their places

Records recordsOf(const Register& ecr) {
  Records records;
  for (const QString& line : ecr.dump().filter(QRegularExpression("^(REP|IVA|PEX) [0-9]")))
    records[line.section(": ", 0, 0)] = line.section(": ", 1).split(u';');
  return records;
}

// A register's records, and the files of a configuration that was downloaded from it.
struct DownloadedShop {
  Files files;
  Records records;
};

// By model: one for each way in which a register keeps departments and VAT rates.
const std::map<QString, DownloadedShop>& shops() {
  static const std::map<QString, DownloadedShop> all = [] {
    std::map<QString, DownloadedShop> read;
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

// Returns the fields in which a copied record, `ours`, differs from the original, `theirs`, although the user was not
// told before. Links that the original does not have are left out, because the configuration keeps its own, and so are
// stocks on a register that keeps none.
QStringList unannouncedDifferences(const Session& session, const Database& database, const QStringList& theirs,
                                   const QStringList& ours, const QString& announced) {
  QStringList found;
  for (qsizetype index = 0; index < theirs.size(); ++index) {
    const Field& field = database.fields[std::size_t(index)];
    const QString caption = captionText(session.texts, field.caption).trimmed();
    const auto plain = [](const QString& text) {
      return text == "0,00" || text == "0" ? QString() : platform::toUpperAnsi(text);
    };
    const bool keepsNoStock = field.location.file == Location::File::Side && ours[index].isEmpty();
    const bool isOwn = theirs[index].isEmpty() && field.content.decimals == nullptr;
    if (plain(theirs[index]) != plain(ours[index]) && !isOwn && !keepsNoStock && !announced.contains(caption))
      found += caption + ": \"" + theirs[index] + "\" became \"" + ours[index] + '"';
  }
  return found;
}

// The same for all departments, VAT rates and PLUs that both registers have.
QStringList unannouncedDifferences(const Desk& desk, const Records& theirs, const QString& announced) {
  constexpr auto registersOwnRate = "IVA 1 9";
  QStringList found;
  int compared = 0;
  for (const auto& [place, ours] : recordsOf(desk.ecr)) {
    const auto same = theirs.find(place);
    if (same == theirs.end() || place == registersOwnRate)
      continue;
    const Database& database = place.startsWith("REP") ? departments : place.startsWith("IVA") ? vatRates : barCodePlu;
    const QString lines = announced.split(u'\n').filter("  " + databaseName(desk.session.texts, database)).join(u'\n');
    for (const QString& each : unannouncedDifferences(desk.session, database, same->second, ours, lines))
      found += place + ' ' + each;
    ++compared;
  }
  EXPECT_GT(compared, 20);
  return found;
}

// Copies the databases of every shop's configuration into one of the model, each time into the same. check() gets what
// the user was told before that.
void copyFromEveryShopTo(const QString& model,
                         const std::function<void(Desk&, const DownloadedShop&, const QString& announced)>& check) {
  Desk desk(model, Shop::Other);
  const Files before = desk.files();
  for (const auto& [otherModel, other] : shops()) {
    SCOPED_TRACE((otherModel + " -> " + model).toStdString());
    desk.restore(before);
    check(desk, other, desk.copyDatabasesFrom(other.files));
  }
}

// A configuration gets the departments, VAT rates and PLUs of another model's configuration, and is loaded into its own
// register. The two registers must then have the same data, but for what the user was told before the copy. The models
// differ in how their registers keep these data. Each pair of models has its turn, and a failure names the pair.
TEST(Copies, BringEveryRegisterWhatItKeepsOfAnother) {
  for (const auto& [model, own] : shops()) {
    copyFromEveryShopTo(model, [](Desk& desk, const DownloadedShop& other, const QString& announced) {
      Report report;
      EXPECT_EQ(uploadToRegister(desk.session, groups, report, desk.steps), 0)
          << report.lines.join(u'\n').toStdString();
      EXPECT_EQ(unannouncedDifferences(desk, other.records, announced).join(u'\n'), "");
    });
  }
}

// A configuration takes over the format of the bar-code PLUs that are copied into it, and an upload gives the
// register's PLUs that format. If the sizes of the register's databases can be chosen, and a PLU can have all four
// prices there, then all copied PLUs fit, and the user is told of no loss. A failure names the two models.
TEST(Copies, KeepAllOfBarCodePlusWhereTheRegisterCanTakeTheirFormat) {
  for (const auto& [model, own] : shops()) {
    constexpr int allPrices = 4;
    const bool sizesCanBeChosen = common::modelHas(model, common::FormatQuery);
    if (!sizesCanBeChosen || Register(model).memory().profile.priceCount != allPrices)
      continue;
    copyFromEveryShopTo(model, [](const Desk&, const DownloadedShop&, const QString& announced) {
      const QString barCodePluInMessages = "PLU BCR";
      EXPECT_FALSE(announced.contains(barCodePluInMessages)) << announced.toStdString();
    });
  }
}

// A configuration whose download could not read a department. Since then somebody has typed a name in its place.
class DepartmentRefusedInDownload : public ::testing::Test {
 protected:
  DepartmentRefusedInDownload() {
    constexpr int otherError = 12;
    desk.ecr.inject({.kind = Fault::Kind::Refuse,
                     .command = readingOf(departments, number),
                     .value = otherError,
                     .times = questionAndRepetition});
    Report report;
    EXPECT_EQ(downloadFromRegister(desk.session, groups, report, desk.steps), RecordsMissing);
    auto file = platform::RecordFile::load(desk.file("Descr.REP"));
    file.setAt(place, platform::Record(QByteArray("NUOVO")));
    updateChecksum(file, datafiles::departments.defaultStampOffset);
    file.save();
  }

  static constexpr int number = 6;
  const qsizetype place = departments.recordOffset(number);  // in the file
  Desk desk{"VELMORA 240", Shop::First};
  const Files filesOfEarlierDownload = desk.files();
};

// The register refused to report department 6 during the download, so its data are unknown, although somebody has typed
// a name since. The copy leaves the other configuration's department 6 as it is, and reports its number.
TEST_F(DepartmentRefusedInDownload, IsNotCopied) {
  Desk other("VELMORA 240", Shop::Other);
  const auto department6 = [&other, this] {
    return other.files()["Descr.REP"].mid(place, departments.fileLayout.recordLength);
  };
  const QByteArray before = department6();
  const QString announcedLosses = other.copyDatabasesFrom(desk.files());
  EXPECT_EQ(announcedLosses, "");
  EXPECT_EQ(department6(), before);
  const qsizetype heading = other.copyReport.indexOf(other.session.texts[notCopiedBecauseRefused]);
  EXPECT_EQ(other.copyReport.value(heading + 1), "  Reparti : 6");
}

// The register refused to report department 6 during the last download, so the configuration does not have its data.
// Copying the configuration of an earlier download brings the department back, and the next upload sends it. By then
// the register has another department in its place, ALTRO.
TEST_F(DepartmentRefusedInDownload, IsReplacedByACompleteOne) {
  const auto onRegister = [this] {
    constexpr int fieldsOfEveryTransfer = 13;  // not every model transfers more
    return recordOnRegister(desk.ecr, departments, number).first(fieldsOfEveryTransfer);
  };
  const QStringList original = onRegister();
  setRecordOnRegister(desk.ecr, departments, number, {"ALTRO", "1,00", "2,00", "3,00", "4,00"});
  desk.copyDatabasesFrom(filesOfEarlierDownload);
  Report report;
  EXPECT_EQ(uploadToRegister(desk.session, groups, report, desk.steps), 0) << report.lines.join(u'\n').toStdString();
  EXPECT_EQ(onRegister(), original);
}

}  // namespace
