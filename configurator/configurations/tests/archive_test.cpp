#include "configurator/configurations/archive.h"

#include <QDir>
#include <QFile>

#include "configurator/configurations/modelnames.h"
#include "configurator/configurations/validity.h"
#include "configurator/core/datafiles.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/testing/testing.h"

namespace {

using namespace configurator;
using common::Language;
using platform::fileExists;
using platform::folderExists;
using platform::RunTimeError;
using platform::testing::SuiteFolder;

// The program lies in a folder named "Default". Only in its own name may that word hide a configuration.
class Archive : public testing::Test {
 protected:
  // Both below the folder of the archive.
  void write(const QString& name, const QByteArray& content) { suite.write("Default/Clienti/" + name, content); }
  QByteArray read(const QString& name) { return suite.read("Default/Clienti/" + name); }

  SuiteFolder suite{"Default"};
};

// The first line of Ref.txt is the code of the model, and nothing but that code will do. On models for abroad, such as
// the VELMORA 4200I, the fourth line is the number of the language.
TEST_F(Archive, listsTheConfigurationsOfTheModelAndLanguage) {
  constexpr struct {
    const char* model;
    Language language;
    const char* reference;  // the Ref.txt of Bar_Centrale
    bool isListed;
    const char* reason;
  } cases[] = {
      {"VELMORA 240", Language::Italian, "0\r\n0\r\n0\r\n", true, "the model's code is 0"},
      {"VELMORA 240", Language::Italian, " 0\r\n0\r\n0\r\n", false, "a blank before the code"},
      {"VELMORA 240", Language::Italian, "00\r\n", false, "a digit too many"},
      {"VELMORA 240", Language::Italian, "1\r\n0\r\n0\r\n", false, "another model"},
      {"VELMORA 240", Language::Italian, "", false, "no code"},
      {"VTAP", Language::Italian, "10\r\n0\r\n0\r\n", true, "the model's code is 10"},
      {"QLP60FX", Language::Italian, "4\r\n0\r\n0\r\n", true, "the model's code is 4"},
      {"VELMORA 4200I", Language::German, "12\r\n0\r\n0\r\n2\r\n", true, "2 is German"},
      {"VELMORA 4200I", Language::German, "12\r\n0\r\n0\r\n0\r\n", false, "0 is Italian"},
      {"VELMORA 4200I", Language::German, "12\r\n0\r\n0\r\n", false, "no language"},
      {"VELMORA 4200I", Language::German, "12\r\n0\r\n0\r\nzwei\r\n", false, "not a number"},
      {"VELMORA 1800I", Language::French, "13\r\n0\r\n0\r\n4\r\n", true, "4 is French"},
      {"VELMORA 4200ITB", Language::English, "14\r\n0\r\n0\r\n", true, "a model for Italy, which needs no language"},
  };
  for (const auto& [model, language, reference, isListed, reason] : cases) {
    Session session(model, language);
    write("Bar_Centrale/Ref.txt", reference);
    platform::createNewFolder(configurationFolder("Panificio_Rossi"));
    writeModelCodeFile(session,
                       configurationFolder("Panificio_Rossi"));  // made by the program itself, so it is always listed
    write("Shop_default/Ref.txt", read("Panificio_Rossi/Ref.txt"));  // never listed: the name is reserved
    EXPECT_EQ(configurationNames(session),
              isListed ? (QStringList{"Bar_Centrale", "Panificio_Rossi"}) : QStringList{"Panificio_Rossi"})
        << model << ": " << reason;
    removeConfiguration(configurationFolder("Panificio_Rossi"));
  }
}

// Ref.txt names the model of a configuration. The first configurations have no Ref.txt. They are for the VELMORA 240,
// unless their data files, which begin with a model's name, say otherwise.
TEST_F(Archive, takesAFolderWithoutRefTxtForOneOfTheOldestModelAndNotesIt) {
  write("Bar_Centrale/Descr.REP", "x");
  write("Half_Made/ConfInfo.DAT", "x");  // has no data, so it is no configuration
  write("Trattoria/Descr.REP", "Velmora 420     ");
  Session touch("VTAP", Language::Italian);
  EXPECT_EQ(configurationNames(touch), QStringList());
  EXPECT_FALSE(fileExists(configurationFolder("Bar_Centrale") + "/Ref.txt"));
  Session oldest("VELMORA 240", Language::Italian);
  EXPECT_EQ(configurationNames(oldest), QStringList("Bar_Centrale"));
  const QByteArray referenceOfOldestModel = "0\r\n0\r\n0\r\n";
  EXPECT_EQ(read("Bar_Centrale/Ref.txt"), referenceOfOldestModel);
  EXPECT_FALSE(fileExists(configurationFolder("Trattoria") + "/Ref.txt"));
  EXPECT_TRUE(isForOtherModel(oldest, configurationFolder("Trattoria"))) << "a new configuration could replace it";
}

// Ref.txt has the same code for both models of a row, so the departments' file decides, which begins with its model's
// name. A VELMORA 4200 can use the data of a VTAP, but not the other way round.
TEST_F(Archive, tellsModelsWithTheSameCodeApartByTheirData) {
  constexpr struct {
    const char* model;
    const char* dataModel;
    bool isForOther;
    bool isRejected;  // whether `dataModel` cannot use data of `model`
  } cases[] = {
      {"VTAP", "VELMORA 4200", true, false},     {"VELMORA 4200", "VTAP", false, true}, {"VTAP", "VTAP", false, false},
      {"QLP60FX", "QLP60F", false, false},        // one printer under two names
      {"VELMORA 240", "KRV 2090", false, false},  // the older name of this model
      {"VELMORA 240", "", false, false},
  };
  const QString folder = configurationFolder("Bar");
  for (const auto& [model, dataModel, isForOther, isRejected] : cases) {
    const Session session(model, Language::Italian);
    write("Bar/Descr.REP", QByteArray(dataModel).leftJustified(16));
    writeModelCodeFile(session, folder);
    EXPECT_EQ(isForOtherModel(session, folder), isForOther) << model << " / " << dataModel;
    EXPECT_EQ(rejectsDataOf(modelOfData(folder), model), isRejected) << model << " / " << dataModel;
  }
}

// As above, the folders lack Ref.txt. In the first, a folder of that name is in the way of the file.
TEST_F(Archive, leavesOutAndTracesAConfigurationWhoseModelItCannotNote) {
  write("Bar_Centrale/Descr.REP", "x");
  platform::createNewFolder(configurationFolder("Bar_Centrale") + "/Ref.txt");
  write("Panificio_Rossi/Descr.REP", "x");
  Session oldest("VELMORA 240", Language::Italian);
  EXPECT_EQ(configurationNames(oldest), QStringList("Panificio_Rossi"));
  EXPECT_TRUE(suite.read("Default/Trace.txt").contains("Bar_Centrale"));
}

// Ref.txt has the code of the model, 1 for the second variant of a model, and a 0.
TEST_F(Archive, notesTheModelAndItsVariant) {
  platform::createNewFolder(suite.program() + "/Clienti");
  platform::createNewFolder(configurationFolder("Bar"));
  Session session("VELMORA 120", Language::Italian);
  session.registerFacts.isSecondVariant = true;
  writeModelCodeFile(session, configurationFolder("Bar"));
  const QByteArray codeOfVelmora120 = "1\r\n", secondVariant = "1\r\n";
  EXPECT_EQ(read("Bar/Ref.txt"), codeOfVelmora120 + secondVariant + "0\r\n");
}

TEST(ArchiveNames, haveOnlyLettersDigitsAndUnderscoresButNotTheWordDefault) {
  for (const char* const good : {"Bar_Centrale", "2", "_"})
    EXPECT_TRUE(isValidConfigurationName(good)) << good;
  for (const char* const bad : {"", " ", "Bar Centrale", " Bar", "Bar ", "Bar-Centrale", "..", "a/b", "a\\b",
                                "Caff\u00e8", "DEFAULT", "Shop_Default", "C:"})
    EXPECT_FALSE(isValidConfigurationName(QString::fromUtf8(bad))) << bad;
}

// New configurations are copied from a default one. A model for abroad, whose name ends in I, has one for each
// language. The VELMORA 4200ITB has none.
TEST(ArchiveNames, tellTheDefaultConfigurationOfModelAndLanguage) {
  constexpr struct {
    const char* model;
    Language language;
    const char* folder;
  } cases[] = {
      {"VELMORA 240", Language::German, "Default_2090_R120_v002"},
      {"VELMORA 180", Language::Italian, "Default_V180"},
      {"VELMORA 360", Language::Italian, "Default_3050EJ"},
      {"QLP60FX", Language::Italian, "Default_QLP60F"},
      {"VELMORA 4200", Language::English, "Default_V4100"},
      {"VELMORA 4200I", Language::Italian, "Default_ITA_V4100"},
      {"VELMORA 4200I", Language::Spanish, "Default_ESP_V4100"},
      {"VELMORA 1800I", Language::English, "Default_ENG_V1800"},
      {"VELMORA 4200ITB", Language::Italian, ""},
  };
  for (const auto& [model, language, folder] : cases)
    EXPECT_EQ(defaultConfigurationName(Session(model, language)), folder) << model;
}

// A folder counts as filled if it has a file with data of a register. Before that, the language of a configuration for
// the VELMORA 4200I is compared with the program's, here Italian. The language of other models is not looked at.
// Ref.txt has the code of the model, 12 for the VELMORA 4200I, and in its fourth line the language. If this line is
// missing, the language counts as another one.
TEST_F(Archive, tellsWhatADownloadWouldReplace) {
  constexpr auto otherModel = "0\r\n", inItalian = "12\r\n0\r\n0\r\n0\r\n", inEnglish = "12\r\n0\r\n0\r\n1\r\n",
                 withoutLanguage = "12\r\n0\r\n0\r\n", otherModelInEnglish = "13\r\n0\r\n0\r\n1\r\n";
  constexpr struct {
    const char* reference;
    const char* file;
    FolderContent folderContent;
  } cases[] = {
      {otherModel, "Descr.QZV", FolderContent::Empty},  // formats and indirect access are no data to lose
      {otherModel, "Descr.PIA", FolderContent::Empty},
      {otherModel, "descr.ope", FolderContent::Filled},  // small letters make no difference
      {inItalian, "Descr.OPE", FolderContent::Filled},
      {inEnglish, "Note.txt", FolderContent::OtherLanguage},
      {withoutLanguage, "Note.txt", FolderContent::OtherLanguage},
      {otherModelInEnglish, "Note.txt", FolderContent::Empty},  // notes are no data either
  };
  const Session session("VELMORA 4200I", Language::Italian);
  const QString folder = configurationFolder("Bar");
  for (const auto& [reference, file, folderContent] : cases) {
    write("Bar/Ref.txt", reference);
    write("Bar/ConfInfo.DAT", "x");  // every configuration has this list of its files, which is no data either
    write(QString("Bar/") + file, "x");
    EXPECT_EQ(checkFolderForDownload(session, folder), folderContent) << reference << file;
    emptyConfiguration(folder);
  }
}

// The refusal names two languages: first that of the program, Zizerivizozir, then that of the configuration's
// databases. The latter is the fourth line of Ref.txt, 1 for English, and is shown as ??? if the line is missing.
TEST_F(Archive, namesBothLanguagesWhenItRefusesADownload) {
  const Session session("VELMORA 4200I", Language::Italian);
  const QString folder = configurationFolder("Bar");
  const QByteArray withoutLanguage = "12\r\n0\r\n0\r\n", inEnglish = withoutLanguage + "1\r\n";
  write("Bar/Ref.txt", inEnglish);
  EXPECT_TRUE(otherLanguageMessage(session, folder).contains("ITA      Zizerivizozir\n        ENG     DataBase"));
  write("Bar/Ref.txt", withoutLanguage);
  EXPECT_TRUE(otherLanguageMessage(session, folder).contains("???     DataBase"));
}

// Descr.QZV, the formats of all databases, is not copied either: a VELMORA 240 does not tell them.
TEST_F(Archive, duplicatesTheDataAndTheHistoryButNoNotes) {
  Session session("VELMORA 240", Language::Italian);
  for (const char* const file : {"Ref.txt", "ConfInfo.DAT", "Descr.REP", "Descr.RE1", "Descr.LIV", "Descr.TAS",
                                 "Descr.QZV", "Note.txt", "Storico.txt"})
    write(QString("Bar/") + file, file);
  duplicateConfiguration(session, "Bar", "Bar_2");
  const QStringList expected{"ConfInfo.DAT", "Descr.LIV", "Descr.RE1",  "Descr.REP",
                             "Descr.TAS",    "Ref.txt",   "Storico.txt"};
  EXPECT_EQ(platform::fileNamesIn(configurationFolder("Bar_2")), expected);
  EXPECT_EQ(read("Bar_2/Descr.RE1"), "Descr.RE1");
}

TEST_F(Archive, namesTheOriginInTheHistoryOfADuplicate) {
  Session session("VELMORA 240", Language::Italian);
  write("Bar/Descr.REP", "x");
  write("Bar/Storico.txt", "former line");
  duplicateConfiguration(session, "Bar", "Bar_2");
  EXPECT_TRUE(read("Bar_2/Storico.txt").endsWith("Bar).\r\n")) << "the history ends with a line about the copy";
  EXPECT_EQ(read("Bar/Storico.txt"), "former line") << "the history of the original";
}

TEST_F(Archive, duplicatesIntoNoFolderThatIsThereInAnySpelling) {
  Session session("VELMORA 240", Language::Italian);
  write("Bar/Note.txt", "mine");
  write("Bar_2/Ref.txt", "0\r\n");
  EXPECT_THROW(duplicateConfiguration(session, "Bar_2", "bar"), RunTimeError);
  EXPECT_EQ(read("Bar/Note.txt"), "mine");
}

TEST_F(Archive, leavesNothingOfADuplicateThatFailed) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no file here that opens but cannot be read";
  Session session("VELMORA 240", Language::Italian);
  write("Bar/Descr.REP", "x");
  ASSERT_TRUE(QFile::link("/proc/self/mem", configurationFolder("Bar") + "/Descr.TOT"));  // opens but cannot be read
  for (const char* const source : {"Bar", "Nobody"}) {
    EXPECT_THROW(duplicateConfiguration(session, source, "Bar_3"), RunTimeError) << source;
    EXPECT_FALSE(folderExists(configurationFolder("Bar_3"))) << source;
  }
}

// The archive is the folder Clienti within the program's own.
TEST_F(Archive, deletesNothingButAFolderThatLiesDirectlyInIt) {
  write("Bar/Descr.REP", "x");
  write("Bar/Old/Descr.REP", "x");
  const QString besideTheArchive = suite.program() + "/ConfigBCR.ini";
  const QString inAFolderBesideIt = suite.program() + "/Lingua/Elenco_ITA.txt";
  platform::createNewFolder(suite.program() + "/Lingua");
  for (const QString& file : {besideTheArchive, inAFolderBesideIt})
    platform::writeFile(file, "x");
  for (const char* const name : {"", ".", "..", "../Lingua", "Bar/Old", "Bar/..", "Nobody"}) {
    EXPECT_THROW(emptyConfiguration(configurationFolder(name)), RunTimeError) << name;
    EXPECT_THROW(removeConfiguration(configurationFolder(name)), RunTimeError) << name;
  }
  EXPECT_TRUE(fileExists(besideTheArchive));
  EXPECT_TRUE(fileExists(inAFolderBesideIt));
  EXPECT_EQ(read("Bar/Old/Descr.REP"), "x");
}

TEST_F(Archive, readsNotesWithoutTheEmptyLinesAtTheirEnd) {
  const QByteArray longLine(5000, 'x');
  write("Bar/Note.txt", "first\r\n\r\n" + longLine + "\r\nlast\r\n\r\n");
  EXPECT_EQ(readNotes(configurationFolder("Bar")), "first\n\n" + QString::fromLatin1(longLine) + "\nlast");
}

// The notes are written in Windows-1252, like the other files. Nothing must be left of the old notes, which are longer.
TEST_F(Archive, replacesNotesInTheCharactersOfItsOtherFiles) {
  write("Bar/Note.txt", QByteArray(5000, 'x'));
  writeNotes(configurationFolder("Bar"), "Caff\u00e8\nTel. 02 5550134");
  EXPECT_EQ(read("Bar/Note.txt"), "Caff\xe8\r\nTel. 02 5550134\r\n");
}

// A record of ConfInfo.DAT: "1" if the data file belongs to the configuration, two digits for the record's number, and
// the data file's stamp in eight bytes.
class ValidityFile : public Archive {
 protected:
  ValidityFile() { QDir().mkpath(folder); }

  static constexpr int records = 40;
  static constexpr int recordLength = 1 + 2 + 8;
  const QString folder = configurationFolder("Bar");
};

// ConfInfo.DAT has a record for each data file: a digit that tells whether the file belongs to the configuration, two
// digits for the record's number, and in eight bytes the file's stamp, the time at which it was made. While there is no
// ConfInfo.DAT, no file counts as listed.
TEST_F(ValidityFile, listsNoDataFileAtFirst) {
  constexpr int someRecord = 30;
  EXPECT_FALSE(readValidityEntry(folder, someRecord).isPresent);
  EXPECT_FALSE(fileExists(folder + "/ConfInfo.DAT")) << "reading makes no file";

  createEmptyValidityFile(folder);
  const QByteArray fresh = read("Bar/ConfInfo.DAT");
  EXPECT_EQ(fresh.size(), records * recordLength);
  constexpr int seventh = 7;
  EXPECT_EQ(fresh.mid((seventh - 1) * recordLength, recordLength), "007" + QByteArray(8, '\0'))
      << "0: does not belong to the configuration, 07: the record's number, and no stamp";
}

// ConfInfo.DAT has a record for each data file: "1" if the file belongs to the configuration, the record's number, and
// the file's stamp, which is the time at which it was made.
TEST_F(ValidityFile, keepsTheStampOfEachFile) {
  createEmptyValidityFile(folder);
  const int written = datafiles::formats.validityRecord;
  ASSERT_EQ(written, 13);
  constexpr double stamp = 312241259;  // 3 December 2024, 12:59
  writeValidityEntry(folder, written, stamp);
  EXPECT_EQ(read("Bar/ConfInfo.DAT").mid((written - 1) * recordLength, 3), "113")
      << "1: belongs to the configuration, 13: the record's number";
  EXPECT_TRUE(readValidityEntry(folder, written).isPresent);
  EXPECT_EQ(readValidityEntry(folder, written).stamp, stamp);
  EXPECT_FALSE(readValidityEntry(folder, written - 1).isPresent) << "the record before is another file's";
}

// ConfInfo.DAT has a record for each data file, with the time at which the file was made. The records are numbered from
// 1 to 40.
TEST_F(ValidityFile, takesNoStampForARecordThatItLacks) {
  constexpr double stamp = 312241259;
  createEmptyValidityFile(folder);
  for (const int record : {0, records + 1})
    EXPECT_THROW(writeValidityEntry(folder, record, stamp), RunTimeError) << record;
}

// The validity file, ConfInfo.DAT, lies in the folder of a configuration. Here there is no such folder.
TEST_F(ValidityFile, isNotMadeWithoutTheFolderOfItsConfiguration) {
  EXPECT_THROW(createEmptyValidityFile(configurationFolder("Nobody")), RunTimeError);
}

}  // namespace
