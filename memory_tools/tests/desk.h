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

inline Machine releaseOf(const QString& family, const QString& release) {
  const MemoryFile map = parseMemoryFile(shippedMap("Conversione", family)).value();
  return map.at(std::ranges::find(map, release, &Machine::release) - map.begin());
}

// Every byte of a filled image has this value, in hexadecimal digits.
inline const QString fillByte = "1A";

inline Machine filledImage(const QString& family, const QString& release) {
  Machine image = releaseOf(family, release);
  for (Item& item : image.items) {
    for (Area& area : item.areas)
      area.value = fillByte.repeated(area.length.toInt());
  }
  return image;
}

inline std::vector<Area>& areas(Machine& machine, const QString& name) {
  return machine.items.at(std::ranges::find(machine.items, name, &Item::name) - machine.items.begin()).areas;
}

inline int departmentOfFirstPlu(Machine& image) {
  return areas(image, "PLU").at(0).value.value().right(2).toInt(nullptr, 16);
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
  Machine readIntact(const QString& name) const {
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
