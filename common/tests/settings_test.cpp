#include "common/settings.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>
#include <set>

#include "common/models.h"
#include "platform/errors.h"
#include "platform/files.h"

namespace common {
namespace {

TEST(Language, IsTheFirstKnownCodeOfTheSetting) {
  EXPECT_EQ(languageFrom("ENG ITA"), Language::Italian);
  EXPECT_EQ(languageFrom("ESP FRA"), Language::French);
  EXPECT_EQ(languageFrom("ger"), Language::Italian);
  EXPECT_EQ(languageFrom("", Language::English), Language::English);
  EXPECT_EQ(languageCode(Language::Spanish), "ESP");
  EXPECT_EQ(languageFolder(Language::Spanish), "SPA");
  EXPECT_EQ(languageFolder(Language::French), "FRA");
}

TEST(PortSettings, FollowTheKindOfPort) {
  const QTemporaryDir folder;
  const QString file = folder.path() + "/TolvIta.ini";
  const PortSettings missing = readPortSettings(file);
  EXPECT_EQ(missing.number, 1);
  EXPECT_EQ(missing.settings, "9600,N,8,1");

  const struct {
    const char* port;
    int number;
    const char* settings;
  } cases[] = {
      {"COM3", 3, "9600,E,7,2"},      {"COM10", 10, "0025"},    {"COM12", 12, "0025"},
      {"COM20", 20, "10.0.0.5,9100"}, {"COM", 0, "9600,E,7,2"}, {"", 0, "9600,E,7,2"},
  };
  for (const auto& [port, number, settings] : cases) {
    platform::writeFile(file, QByteArray("[Port Setting]\r\nPORT=") + port +
                                  "\r\nBAUD=9600\r\nPARITY=E\r\nSIZE=7\r\nSTOP=2\r\nPID=0025\r\n"
                                  "LANADD=10.0.0.5\r\nLANPORT=9100\r\n");
    const PortSettings read = readPortSettings(file);
    EXPECT_EQ(read.number, number) << port;
    EXPECT_EQ(read.settings, settings) << port;
    EXPECT_EQ(read.dataBits, "7") << port;
  }
  platform::writeFile(file, "[PORT SETTING]\r\nPORT=COM99999\r\n");
  EXPECT_THROW(readPortSettings(file), platform::RunTimeError);
}

TEST(Models, AreKnownByTheirExactName) {
  EXPECT_TRUE(modelHas(u"VTAP", Touch));
  EXPECT_FALSE(modelHas(u"vtap", Touch));
  EXPECT_EQ(findModel(u"VELMORA"), nullptr);
  EXPECT_EQ(findModel(u"QLP60FX")->title(), "QLP60 Fiscale");
  EXPECT_EQ(findModel(u"QLP120FX")->title(), "QLP120FX");
}

// Configurations are told apart by code only, so two models share one only where they share their configurations.
TEST(Models, ShareACodeOnlyWithTheirTwin) {
  std::multiset<int> codes;
  for (const RegisterModel& model : configurableModels())
    codes.insert(model.code);
  for (const int code : codes)
    EXPECT_EQ(codes.count(code), code == 4 || code == 10 ? 2u : 1u) << "models that share " << code;
  for (int code = 0; code <= 14; ++code)
    EXPECT_TRUE(codes.contains(code)) << "users have configurations with " << code;
}

}  // namespace
}  // namespace common
