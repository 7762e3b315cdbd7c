#include "common/settings.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>
#include <set>

#include "common/models.h"
#include "platform/errors.h"
#include "platform/files.h"

namespace common {
namespace {

// The codes are looked for in this order: ITA, ENG, GER, FRA, ESP. A setting without a code, which has capitals, stands
// for Italian, or for another language if the caller names one.
TEST(Language, IsTheFirstWhoseCodeTheSettingContains) {
  EXPECT_EQ(parseLanguage("ENG ITA"), Language::Italian);
  EXPECT_EQ(parseLanguage("ESP FRA"), Language::French);
  EXPECT_EQ(parseLanguage("ger"), Language::Italian) << "small letters are no code";
  EXPECT_EQ(parseLanguage("", Language::English), Language::English) << "no code, and the caller names English";
}

TEST(Language, HasAFolderNamedForItsCodeButForSpanish) {
  EXPECT_EQ(languageFolderName(Language::French), "FRA");
  EXPECT_EQ(languageCode(Language::Spanish), "ESP");
  EXPECT_EQ(languageFolderName(Language::Spanish), "SPA");
}

class PortSettingsTest : public testing::Test {
 protected:
  const QTemporaryDir folder;
  const QString file = folder.path() + "/TolvIta.ini";
};

TEST_F(PortSettingsTest, AreThoseOfTheFirstSerialPortWithoutAFile) {
  const PortSettings missing = readPortSettings(file);
  EXPECT_EQ(missing.number, 1);
  EXPECT_EQ(missing.connectionSettings, "9600,N,8,1");
}

// Ports 1 to 9 are serial, 10 to 12 USB, 20 is the network. A port without a number gets the number 0 and is opened as
// a serial one.
TEST_F(PortSettingsTest, EachKindOfPortIsOpenedWithItsOwnKeys) {
  const char* const serialLine = "9600,E,7,2";
  const char* const usbProduct = "0025";
  const char* const networkAddress = "10.0.0.5,9100";
  const struct {
    const char* port;
    int number;
    const char* settings;
  } cases[] = {
      {"COM3", 3, serialLine},       {"COM10", 10, usbProduct}, {"COM12", 12, usbProduct},
      {"COM20", 20, networkAddress}, {"COM", 0, serialLine},    {"", 0, serialLine},
  };
  for (const auto& [port, number, settings] : cases) {
    platform::writeFile(file, QByteArray("[Port Setting]\r\nPORT=") + port +
                                  "\r\nBAUD=9600\r\nPARITY=E\r\nSIZE=7\r\nSTOP=2\r\nPID=0025\r\n"
                                  "LANADD=10.0.0.5\r\nLANPORT=9100\r\n");
    const PortSettings read = readPortSettings(file);
    EXPECT_EQ(read.number, number) << port;
    EXPECT_EQ(read.connectionSettings, settings) << port;
    EXPECT_EQ(read.dataBits, "7") << "the serial keys are read for every port, here " << port;
  }
}

TEST_F(PortSettingsTest, APortNumberThatIsTooLargeIsAnError) {
  platform::writeFile(file, "[PORT SETTING]\r\nPORT=COM99999\r\n");
  EXPECT_THROW(readPortSettings(file), platform::RunTimeError);
}

// VTAP is a touch model. Several models have names that begin with VELMORA, but none has only this name.
TEST(Models, AreKnownByTheirExactName) {
  EXPECT_TRUE(modelHas(u"VTAP", Touch));
  EXPECT_FALSE(modelHas(u"vtap", Touch));
  EXPECT_EQ(findModel(u"VELMORA"), nullptr);
}

// One printer is sold as QLP60F and as QLP60FX. Users find it as "QLP60 Fiscale".
TEST(Models, HaveTheirNameAsTitleButForThePrinterWithTwoNames) {
  EXPECT_EQ(findModel(u"QLP60FX")->title(), "QLP60 Fiscale");
  EXPECT_EQ(findModel(u"QLP120FX")->title(), "QLP120FX");
}

// Configurations are told apart by code only, so two models share one only where they share their configurations.
TEST(Models, ShareACodeOnlyWithTheirTwin) {
  constexpr int bothQlp60 = 4, vtapAndVelmora4200 = 10, highestCode = 14;
  std::multiset<int> codes;
  for (const RegisterModel& model : configurableModels())
    codes.insert(model.code);
  for (const int code : codes)
    EXPECT_EQ(codes.count(code), code == bothQlp60 || code == vtapAndVelmora4200 ? 2u : 1u)
        << "models that share " << code;
  for (int code = 0; code <= highestCode; ++code)
    EXPECT_TRUE(codes.contains(code)) << "users have configurations with " << code;
}

}  // namespace
}  // namespace common
