#include "configurator/core/texts.h"

#include <QStringList>

#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/help.h"
#include "platform/numbers.h"
#include "platform/textfile.h"

namespace configurator {
namespace {

QString languagesFolder() {
  return platform::programFolder() + "/Lingua/";
}

}  // namespace

QString Texts::trimmed(Text entry) const {
  return platform::trimBlanks((*this)[entry]);
}

QString Texts::lines(std::initializer_list<Text> entries) const {
  QStringList lines;
  for (const Text entry : entries)
    lines += (*this)[entry];
  return lines.join(u'\n');
}

QString Texts::explained(const QString& fixedLine, Text meaning) const {
  return fixedLine + "\n\n   " + trimmed(meaning);
}

void Texts::read(common::Language language) {
  constexpr int numberLength = 5;  // each line begins with the number of its entry
  int number = 0;
  for (const QString& line :
       platform::readLines(languagesFolder() + "Elenco_" + common::languageFolderName(language) + ".txt"))
    entry(number++) = line.mid(numberLength);

  number = FirstKeyFunction;
  for (const QString& line : platform::readLines(languageFolder(language) + "/ElencoFunzKoravel.ini")) {
    if (const qsizetype separator = line.indexOf(u"=="); separator >= 0)
      entry(number) = platform::trimBlanks(line.mid(separator + 2));
    ++number;
  }
}

QString& Texts::entry(int number) {
  if (number >= Count)
    throw platform::RunTimeError(platform::ErrorNumber::OutOfRange);
  return entries_[static_cast<std::size_t>(number)];
}

QString languageFolder(common::Language language) {
  return languagesFolder() + common::languageFolderName(language);
}

QString helpFile(common::Language language) {
  return languageFolder(language) + "/HelpConfig.chm";
}

bool openHelp(common::Language language) {
  return platform::openHelp(helpFile(language));
}

}  // namespace configurator
