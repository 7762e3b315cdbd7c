#include "platform/testing/damage.h"

namespace platform::testing {
namespace {

const QByteArray iniFile = "[PORT SETTING]\r\nPORT=COM1\r\nBAUD=9600\r\n";

// A name, the number of records, and the records.
const QByteArray recordFile = QByteArray("NAME\x03\0", 6) + QByteArray("ITEM 12   ").repeated(3);
const FileLayout recordLayout{.headerBegin = 4, .headerEnd = 6};

// Each round damages a file in a way of its own. The same round must always give the same file, so that a failure can
// be repeated. One file is a text, the other one has records behind a header.
TEST(Damage, EveryKindChangesTheFileAndAlwaysAlike) {
  for (const auto& [good, layout] : {std::pair{iniFile, FileLayout{}}, {recordFile, recordLayout}}) {
    for (int round = 0; round < Damage::KindCount; ++round) {
      const Damage damage = makeDamage(good, layout, round);
      EXPECT_NE(damage.content, good) << damage.name().toStdString();
      EXPECT_EQ(damage.content, makeDamage(good, layout, round).content) << damage.name().toStdString();
    }
  }
}

// The damage Huge puts huge numbers in place of those in the header. The records behind it must stay in their places.
TEST(Damage, AHugeNumberMovesNoRecord) {
  EXPECT_EQ(makeDamage(recordFile, recordLayout, Damage::Huge).content.size(), recordFile.size());
}

// Programs would refuse a damaged file for its checksum alone, so it gets a new one after the damage.
TEST(Damage, ADamagedFileGetsANewChecksum) {
  const FileLayout layout{.updateChecksum = [](QByteArray& file) { file += "checksum"; }};
  EXPECT_TRUE(makeDamage(iniFile, layout, Damage::CutEarly).content.endsWith("checksum"));
}

#ifdef WATCHED_BY_SANITIZERS
// A program that takes a damaged number for a size may ask for a huge allocation. With __asan_default_options() in
// testing/damage.cpp the sanitizer allows 128 MB at most.
TEST(Damage, AHugeAllocationEndsTheTestProgram) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  constexpr qsizetype tooMuch = 200'000'000;
  EXPECT_DEATH(QByteArray(tooMuch, Qt::Uninitialized), "exceeds maximum supported size");
}
#endif

}  // namespace
}  // namespace platform::testing
