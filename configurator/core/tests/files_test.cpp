#include <QRegularExpression>
#include <QSignalSpy>

#include "configurator/core/checksum.h"
#include "configurator/core/colours.h"
#include "configurator/core/maskname.h"
#include "configurator/core/report.h"
#include "configurator/core/session.h"
#include "configurator/core/settings.h"
#include "platform/files.h"
#include "platform/testing/testing.h"

namespace {

using namespace configurator;
using common::Language;
using platform::ErrorNumber;
using platform::RunTimeError;
using platform::testing::expectBox;
using platform::testing::expectInput;

class FilesTest : public testing::Test {
 protected:
  bool holds(const QString& file, const QString& pattern) const {
    const QString content = QString::fromLatin1(suite.read(file));
    return QRegularExpression("^" + pattern + "$").match(content).hasMatch();
  }

  platform::testing::SuiteFolder suite{"Zizerivizozir"};
  Session session{"VELMORA 240", Language::English};
};

const QString day = R"(\d\d-\d\d-\d{4} \d\d:\d\d)";

TEST_F(FilesTest, TraceAndHistoryAreDatedAndStartAfreshWhenTooLong) {
  const QSignalSpy lines(&session.log, &Log::listed);
  session.log.add(true, true, "");
  EXPECT_EQ(lines.size(), 0);
  session.log.progress(" *one");
  session.log.trace("two");
  ASSERT_EQ(lines.size(), 2);
  EXPECT_TRUE(lines[0][0].toString().endsWith(" *one"));
  EXPECT_EQ(lines[1][0].toString(), "");
  EXPECT_TRUE(holds("Zizerivizozir/Trace.txt", " \r\n" + day + ":\\d\\d : two\r\n"));

  const QString history = suite.program() + "/Storico.txt";
  suite.write("Zizerivizozir/Storico.txt", QByteArray(100000, 'x'));
  session.log.addHistory("three", history);
  EXPECT_TRUE(holds("Zizerivizozir/Storico.txt", "x+" + day + " : three\r\n"));
  session.log.addHistory("four", history);
  EXPECT_TRUE(holds("Zizerivizozir/Storico.txt", day + " : Creazione nuovo storico.\r\n" + day + " : four\r\n"));
}

TEST_F(FilesTest, LogsNeverStopTheirCaller) {
  session.log.addHistory("text", suite.program() + "/Clienti/NESSUNO/Storico.txt");
  EXPECT_TRUE(
      holds("Zizerivizozir/Trace.txt", " \r\n" + day + ":\\d\\d :  76 in routine STORICO \\(Routine_G\\).\r\n"));

  platform::deleteFile(suite.program() + "/Trace.txt");
  platform::createFolder(suite.program() + "/Trace.txt");
  expectBox("nel modulo TRACCIA.");
  session.log.trace("one");
  session.log.trace("two");
}

TEST_F(FilesTest, UnexpectedErrorsAreReportedInOneWay) {
  suite.write("Zizerivizozir/Lingua/Elenco_ENG.txt", QByteArray("\r\n").repeated(529) + "00529Error:\r\n");
  suite.write("Zizerivizozir/Lingua/ENG/ElencoFunzKoravel.ini", "");
  session.texts.read(session.language);
  const auto fail = []() -> int { throw RunTimeError(ErrorNumber::FileNotFound); };

  expectBox("Error: 53   (" + platform::errorDescription(53) + ")\nnel modulo PROVA.");
  EXPECT_EQ(attempt(session, {.name = "PROVA", .module = "R_Prova"}, -1, fail), -1);
  expectBox("PROVA :  53 -- " + platform::errorDescription(53));
  attempt(session, {.name = "PROVA", .module = "R_Prova", .box = Trap::Box::Routine}, fail);
  EXPECT_EQ(suite.read("Zizerivizozir/Trace.txt").count(" : Error: 53 in routine PROVA (R_Prova).\r\n"), 2);
  EXPECT_EQ(attempt(session, {.name = "PROVA", .module = "R_Prova"}, -1, [] { return 1; }), 1);
}

TEST_F(FilesTest, LanguageTable) {
  Texts& texts = session.texts;
  EXPECT_THROW(texts.read(Language::Spanish), RunTimeError);

  suite.write("Zizerivizozir/Lingua/Elenco_SPA.txt", "00000\r\n00001 Uno \r\n0002\r\n");
  suite.write("Zizerivizozir/Lingua/SPA/ElencoFunzKoravel.ini", "0==\r\nnone\r\n2 ==  a == b \r\n");
  texts.read(Language::Spanish);
  EXPECT_EQ(texts[Text{1}], " Uno ");
  EXPECT_EQ(texts.trimmed(Text{1}), "Uno");
  EXPECT_EQ(texts[Text{2}], "");
  EXPECT_EQ(texts[Text{3502}], "a == b");

  suite.write("Zizerivizozir/Lingua/Elenco_SPA.txt", QByteArray("     x\r\n").repeated(Texts::Count + 1));
  EXPECT_THROW(texts.read(Language::Spanish), RunTimeError);
  EXPECT_EQ(texts[Text{4000}], "x");
}

TEST_F(FilesTest, ChecksumLeavesItsOwnFieldOut) {
  EXPECT_EQ(checksumText(4660), "1234");
  EXPECT_EQ(checksumText(65546), "000A");
  EXPECT_EQ(checksumText(-128), "FF80");

  const QString path = suite.program() + "/Descr.REP";
  EXPECT_THROW(platform::RecordFile::open(path), RunTimeError);
  EXPECT_FALSE(platform::fileExists(path));

  platform::RecordFile file = platform::RecordFile::create(path);
  file.setAt(0, platform::Record(QByteArray("\xFF\x80 data    ")));
  const QString checksum = checksumOf(file);
  file.setAt(7, platform::Record(checksum.toLatin1()));
  EXPECT_EQ(checksumOf(file, checksum), checksum);
  file.setAt(3, platform::Record(QByteArray("e")));
  EXPECT_NE(checksumOf(file, checksum), checksum);
}

TEST_F(FilesTest, SettingsFiles) {
  const QString reader = suite.program() + "/ConfigBCR.ini";
  session.readerPlace = " 2 ";
  EXPECT_TRUE(writeReaderPlace(session, reader));
  readReaderPlace(session, reader);
  EXPECT_EQ(session.readerPlace, "2");

  suite.write("TolvIta.ini", "[PORT SETTING]\r\nPORT=COM20\r\nLanAdd=10.0.0.2\r\nLanPort=9101\r\n");
  readPort(session, suite.suite() + "/TolvIta.ini");
  EXPECT_EQ(session.port.settings, "10.0.0.2,9101");
  suite.write("TolvIta.ini", "[PORT SETTING]\r\nPORT=COM99999\r\n");
  readPort(session, suite.suite() + "/TolvIta.ini");
  EXPECT_TRUE(session.port.lan());
  EXPECT_TRUE(suite.read("Zizerivizozir/Trace.txt").contains(" 6 in routine LEGGIINIFILE (Routine_G)."));
}

TEST(MaskName, NamesAFileWithoutExtension) {
  for (const char* const valid : {"Cliente_1", "_"}) {
    for (const char* const refused : {" Cliente", "Cliente.ini", "Caff\u00E8"}) {
      expectInput("maschera", refused);
      expectBox("Introdurre un nome valido");
    }
    expectInput("maschera", valid);
    EXPECT_EQ(askMaskName(), valid);
  }
  for (const char* nothing : {"", "  "}) {
    expectInput("maschera", nothing);
    EXPECT_EQ(askMaskName(), "");
  }
}

TEST(Colours, TurnAndDarken) {
  EXPECT_EQ(swapRedAndBlue("FF", Zeros::InFront), "FF0000");
  EXPECT_EQ(swapRedAndBlue("FF", Zeros::Behind), "0000FF");
  EXPECT_EQ(swapRedAndBlue("99123456", Zeros::InFront), "563412");
  EXPECT_EQ(swapRedAndBlue("12345699", Zeros::Behind), "563412");
  EXPECT_EQ(darkShade("FFFFFF"), "333333");
  EXPECT_EQ(darkShade("FF"), "330000");
  EXPECT_EQ(darkShade("0D0D0D"), "030303");
}

}  // namespace
