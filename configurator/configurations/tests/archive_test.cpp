#include "configurator/configurations/archive.h"

#include <QFile>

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

// The program's own place holds the word that hides a configuration.
class Archive : public testing::Test {
 protected:
  void write(const QString& name, const QByteArray& content) { suite.write("Default/Clienti/" + name, content); }
  QByteArray read(const QString& name) { return suite.read("Default/Clienti/" + name); }

  SuiteFolder suite{"Default"};
};

TEST_F(Archive, listsTheConfigurationsOfTheModelAndLanguage) {
  constexpr struct {
    const char* model;
    Language language;
    const char* reference;
    bool listed;
  } cases[] = {
      {"VELMORA 240", Language::Italian, "0\r\n0\r\n0\r\n", true},
      {"VELMORA 240", Language::Italian, " 0\r\n0\r\n0\r\n", false},
      {"VELMORA 240", Language::Italian, "00\r\n", false},
      {"VELMORA 240", Language::Italian, "1\r\n0\r\n0\r\n", false},
      {"VELMORA 240", Language::Italian, "", false},
      {"VTAP", Language::Italian, "10\r\n0\r\n0\r\n", true},
      {"QLP60FX", Language::Italian, "4\r\n0\r\n0\r\n", true},
      {"VELMORA 4200I", Language::German, "12\r\n0\r\n0\r\n2\r\n", true},
      {"VELMORA 4200I", Language::German, "12\r\n0\r\n0\r\n0\r\n", false},
      {"VELMORA 4200I", Language::German, "12\r\n0\r\n0\r\n", false},
      {"VELMORA 4200I", Language::German, "12\r\n0\r\n0\r\nzwei\r\n", false},
      {"VELMORA 1800I", Language::French, "13\r\n0\r\n0\r\n4\r\n", true},
      {"VELMORA 4200ITB", Language::English, "14\r\n0\r\n0\r\n", true},
  };
  for (const auto& [model, language, reference, listed] : cases) {
    Session session(model, language);
    write("Bar_Centrale/Ref.txt", reference);
    platform::createFolder(configurationFolder("Panificio_Rossi"));
    writeOwner(session, configurationFolder("Panificio_Rossi"));
    write("Shop_default/Ref.txt", read("Panificio_Rossi/Ref.txt"));
    QStringList expected{"Panificio_Rossi"};
    if (listed)
      expected.prepend("Bar_Centrale");
    EXPECT_EQ(configurations(session), expected) << model << ' ' << reference;
    removeConfiguration(configurationFolder("Panificio_Rossi"));
  }
}

TEST_F(Archive, takesInFoldersThatNameNoModelForTheOldestOnly) {
  write("Bar_Centrale/Descr.REP", "x");
  write("Half_Made/ConfInfo.DAT", "x");
  Session touch("VTAP", Language::Italian);
  EXPECT_EQ(configurations(touch), QStringList());
  EXPECT_FALSE(fileExists(configurationFolder("Bar_Centrale") + "/Ref.txt"));
  Session oldest("VELMORA 240", Language::Italian);
  EXPECT_EQ(configurations(oldest), QStringList("Bar_Centrale"));
  EXPECT_EQ(read("Bar_Centrale/Ref.txt"), "0\r\n0\r\n0\r\n");
}

TEST_F(Archive, remembersHowTheRegisterWorks) {
  platform::createFolder(suite.program() + "/Clienti");
  platform::createFolder(configurationFolder("Bar"));
  Session session("VELMORA 120", Language::Italian);
  session.facts.isSecondVariant = true;
  writeOwner(session, configurationFolder("Bar"));
  EXPECT_EQ(read("Bar/Ref.txt"), "1\r\n1\r\n0\r\n");
}

TEST(ArchiveNames, areOneWord) {
  for (const char* const good : {"Bar_Centrale", "2", "_"})
    EXPECT_TRUE(isConfigurationName(good)) << good;
  for (const char* const bad : {"", " ", "Bar Centrale", " Bar", "Bar ", "Bar-Centrale", "..", "a/b", "a\\b",
                                "Caff\u00e8", "DEFAULT", "Shop_Default", "C:"})
    EXPECT_FALSE(isConfigurationName(QString::fromUtf8(bad))) << bad;
}

TEST(ArchiveNames, ofTheDefaults) {
  constexpr struct {
    const char* model;
    Language language;
    const char* folder;
  } cases[] = {
      {"VELMORA 240", Language::German, "Default_2090_R120_v002"},
      {"QLP60FX", Language::Italian, "Default_QLP60F"},
      {"VELMORA 4200", Language::English, "Default_V4100"},
      {"VELMORA 4200I", Language::Italian, "Default_V4100"},
      {"VELMORA 4200I", Language::Spanish, "Default_ESP_V4100"},
      {"VELMORA 1800I", Language::English, "Default_ENG_V1800"},
      {"VELMORA 4200ITB", Language::Italian, ""},
  };
  for (const auto& [model, language, folder] : cases)
    EXPECT_EQ(defaultConfiguration(Session(model, language)), folder) << model;
}

TEST_F(Archive, tellsWhatADownloadWouldReplace) {
  constexpr struct {
    const char* reference;
    const char* file;
    Presence presence;
  } cases[] = {
      {"0\r\n", "Descr.QZV", Presence::Empty},
      {"0\r\n", "Descr.PIA", Presence::Empty},
      {"0\r\n", "descr.ope", Presence::Filled},
      {"12\r\n0\r\n0\r\n0\r\n", "Descr.OPE", Presence::Filled},
      {"12\r\n0\r\n0\r\n1\r\n", "Note.txt", Presence::OtherLanguage},
      {"12\r\n0\r\n0\r\n", "Note.txt", Presence::OtherLanguage},
      {"13\r\n0\r\n0\r\n1\r\n", "Note.txt", Presence::Empty},
  };
  const Session session("VELMORA 4200I", Language::Italian);
  const QString folder = configurationFolder("Bar");
  for (const auto& [reference, file, presence] : cases) {
    write("Bar/Ref.txt", reference);
    write("Bar/ConfInfo.DAT", "x");
    write(QString("Bar/") + file, "x");
    EXPECT_EQ(presenceOfData(session, folder), presence) << reference << file;
    emptyConfiguration(folder);
  }
  write("Bar/Ref.txt", "12\r\n0\r\n0\r\n1\r\n");
  EXPECT_TRUE(languageRefusal(session, folder).contains("ITA      Zizerivizozir\n        ENG     DataBase"));
  write("Bar/Ref.txt", "12\r\n0\r\n0\r\n");
  EXPECT_TRUE(languageRefusal(session, folder).contains("???     DataBase"));
}

TEST_F(Archive, duplicatesCompletelyOrNotAtAll) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no file here that opens but cannot be read";
  Session session("VELMORA 240", Language::Italian);
  for (const char* const file : {"Ref.txt", "ConfInfo.DAT", "Descr.REP", "Descr.RE1", "Descr.LIV", "Descr.TAS",
                                 "Descr.QZV", "Note.txt", "Storico.txt"})
    write(QString("Bar/") + file, file);
  duplicateConfiguration(session, "Bar", "Bar_2");
  const QStringList expected{"ConfInfo.DAT", "Descr.LIV", "Descr.RE1",  "Descr.REP",
                             "Descr.TAS",    "Ref.txt",   "Storico.txt"};
  EXPECT_EQ(platform::filesIn(configurationFolder("Bar_2")), expected);
  EXPECT_EQ(read("Bar_2/Descr.RE1"), "Descr.RE1");
  EXPECT_TRUE(read("Bar_2/Storico.txt").endsWith("Bar).\r\n"));
  EXPECT_EQ(read("Bar/Storico.txt"), "Storico.txt");

  EXPECT_THROW(duplicateConfiguration(session, "Bar_2", "bar"), RunTimeError);
  EXPECT_EQ(read("Bar/Note.txt"), "Note.txt");

  // A file that can be opened but not read.
  ASSERT_TRUE(QFile::link("/proc/self/mem", configurationFolder("Bar") + "/Descr.TOT"));
  EXPECT_THROW(duplicateConfiguration(session, "Bar", "Bar_3"), RunTimeError);
  EXPECT_FALSE(folderExists(configurationFolder("Bar_3")));
}

TEST_F(Archive, deletesOnlyConfigurations) {
  write("Bar/Descr.REP", "x");
  write("Bar/Old/Descr.REP", "x");
  suite.write("Default/Zizerivizozir", "x");
  suite.write("Default/Lingua/Elenco_ITA.txt", "x");
  for (const char* const name : {"", ".", "..", "../Lingua", "Bar/Old", "Bar/..", "Nobody"}) {
    EXPECT_THROW(emptyConfiguration(configurationFolder(name)), RunTimeError) << name;
    EXPECT_THROW(removeConfiguration(configurationFolder(name)), RunTimeError) << name;
  }
  EXPECT_TRUE(fileExists(suite.program() + "/Zizerivizozir"));
  EXPECT_TRUE(fileExists(suite.program() + "/Lingua/Elenco_ITA.txt"));
  EXPECT_EQ(read("Bar/Old/Descr.REP"), "x");
}

TEST_F(Archive, keepsAllNotes) {
  write("Bar/Note.txt", "first\r\n\r\n" + QByteArray(5000, 'x') + "\r\nlast\r\n\r\n");
  const QString folder = configurationFolder("Bar");
  EXPECT_EQ(readNotes(folder), "first\n\n" + QString(5000, u'x') + "\nlast");
  writeNotes(folder, "Caff\u00e8\nTel. 02 5550134");
  EXPECT_EQ(read("Bar/Note.txt"), "Caff\xe8\r\nTel. 02 5550134\r\n");
}

TEST_F(Archive, validityFileKnowsTheFilesOfAConfiguration) {
  write("Bar/Ref.txt", "0\r\n");
  const QString folder = configurationFolder("Bar");
  EXPECT_FALSE(readValidity(folder, 30).present);
  EXPECT_FALSE(fileExists(folder + "/ConfInfo.DAT"));

  createValidity(folder);
  const QByteArray fresh = read("Bar/ConfInfo.DAT");
  EXPECT_EQ(fresh.size(), 440);
  EXPECT_EQ(fresh.mid(66, 11), QByteArray("007") + QByteArray(8, '\0'));

  const DataFile& formats = datafiles::formats;
  writeValidity(folder, formats.validityRecord, 312241259);
  EXPECT_EQ(read("Bar/ConfInfo.DAT").mid(132, 3), "113");
  EXPECT_TRUE(readValidity(folder, 13).present);
  EXPECT_EQ(readValidity(folder, 13).stamp, 312241259);
  EXPECT_FALSE(readValidity(folder, 12).present);

  for (const int record : {0, 41})
    EXPECT_THROW(writeValidity(folder, record, 1), RunTimeError);
  EXPECT_THROW(createValidity(folder + "/Nobody"), RunTimeError);
}

}  // namespace
