#include "platform/testing/damage.h"

namespace platform::testing {
namespace {

TEST(Damage, EveryKindChangesTheFileAndAlwaysAlike) {
  const QByteArray text = "[PORT SETTING]\r\nPORT=COM1\r\nBAUD=9600\r\n";
  const QByteArray records = QByteArray("NAME\x03\0", 6) + QByteArray("ITEM 12   ").repeated(3);
  for (const auto& [good, layout] : {std::pair{text, FileLayout{}}, {records, FileLayout{4, 6}}}) {
    for (int round = 0; round < Damage::Kinds; ++round) {
      const Damage damage = damaged(good, layout, round);
      EXPECT_NE(damage.content, good) << damage.name().toStdString();
      EXPECT_EQ(damage.content, damaged(good, layout, round).content);
    }
  }
  EXPECT_EQ(damaged(records, {4, 6}, Damage::Huge).content.size(), records.size());
  EXPECT_TRUE(damaged(text, {.seal = [](QByteArray& file) { file += '#'; }}, Damage::CutEarly).content.endsWith('#'));
}

#ifdef WATCHED_BY_SANITIZERS
TEST(Damage, AHugeAllocationEndsTheTestProgram) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  EXPECT_DEATH(QByteArray(200'000'000, Qt::Uninitialized), "exceeds maximum supported size");
}
#endif

}  // namespace
}  // namespace platform::testing
