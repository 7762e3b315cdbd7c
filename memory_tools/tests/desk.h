#pragma once

#include <QAbstractButton>
#include <QTest>

#include "memory_tools/image/image.h"
#include "platform/files.h"
#include "platform/program.h"
#include "platform/testing/testing.h"

namespace memory_tools {

using platform::boxes::Reply;
using platform::testing::answerFileBox;
using platform::testing::expectBox;
using platform::testing::shownBoxes;

inline QByteArray shippedMap(const QString& program, const QString& family) {
  return platform::readFile(SUITE_FOLDER "/" + program + u'/' + mapFileName(family));
}

inline RegisterMemory releaseOf(const QString& family, const QString& release) {
  const MemoryFile map = parseMemoryFile(shippedMap("Conversione", family)).value();
  return map.at(std::ranges::find(map, release, &RegisterMemory::release) - map.begin());
}

// Every byte of a filled image has this value, in hexadecimal digits.
inline const QString fillByte = "1A";

inline RegisterMemory filledImage(const QString& family, const QString& release) {
  RegisterMemory memory = releaseOf(family, release);
  for (Item& item : memory.items) {
    for (Area& area : item.areas)
      area.value = fillByte.repeated(area.length.toInt());
  }
  return memory;
}

inline std::vector<Area>& areas(RegisterMemory& memory, const QString& name) {
  return memory.items.at(std::ranges::find(memory.items, name, &Item::name) - memory.items.begin()).areas;
}

inline int departmentOfFirstPlu(RegisterMemory& memory) {
  return areas(memory, "PLU").at(0).value.value().right(2).toInt(nullptr, 16);
}

inline QByteArray withChecksum(const QByteArray& xml) {
  QByteArray file = "<!--    -->\r\n" + xml;
  overwriteChecksum(file);
  return file;
}

// Both programs' shipped files in a suite of the test's own.
class Desk : public ::testing::Test {
 protected:
  Desk() {
    for (const QString& family : {brevix, arvo})
      platform::writeFile(mapPath(family), shippedMap("Tranzo", family));
    for (const char* const program : {"Tranzo", "Conversione"}) {
      const QString shipped = platform::testing::inSource(QString("installation/suite/") + program);
      for (const QString& name : platform::fileNamesIn(shipped))
        platform::copyFile(shipped + u'/' + name, folder.program() + u'/' + name);
    }
    chooseLanguage("ITA");
  }
  ~Desk() override { platform::divideWaitsBy(1); }

  QString path(const QString& name) const { return folder.suite() + u'/' + name; }
  void chooseLanguage(const QByteArray& code) { folder.write("TolvLang.ini", "[CHOOSE]\r\nEXT =" + code + "\r\n"); }
  RegisterMemory readIntact(const QString& name) const {
    EXPECT_TRUE(isIntact(folder.read(name)));
    return parseMemoryFile(folder.read(name)).value().at(0);
  }
  static void click(QWidget* control) {
    QCoreApplication::processEvents();
    ASSERT_TRUE(control->isVisible() && control->isEnabled());
    QTest::mouseClick(control, Qt::LeftButton, {}, {8, control->height() / 2});
  }

  platform::testing::SuiteFolder folder;
};

}  // namespace memory_tools
