#include "platform/inifile.h"

#include "platform/ansi.h"
#include "platform/errors.h"
#include "platform/files.h"

namespace platform {
namespace {

struct Line {
  qsizetype begin;
  qsizetype end;  // without the line's end characters
};

// Where a key stands in the text, or where a missing key is to be added.
struct KeyPosition {
  bool hasSection = false;
  bool hasKey = false;
  Line heading{0, 0};
  Line line{0, 0};          // the key's line; if the key is missing, the last line of its section that is not empty
  qsizetype separator = 0;  // the position of the "=" between the key and its value
};

bool isSameName(QStringView name, QStringView other) {
  return name.trimmed().compare(other.trimmed(), Qt::CaseInsensitive) == 0;
}

KeyPosition findKey(QStringView text, QStringView section, QStringView key) {
  KeyPosition position;
  for (qsizetype begin = 0; begin < text.size();) {
    const qsizetype newline = text.indexOf(u'\n', begin);
    const qsizetype nextLine = newline < 0 ? text.size() : newline + 1;
    qsizetype end = newline < 0 ? text.size() : newline;
    if (end > begin && text[end - 1] == u'\r')
      --end;
    const QStringView line = text.sliced(begin, end - begin);
    const QStringView trimmedLine = line.trimmed();

    if (trimmedLine.startsWith(u'[')) {
      if (position.hasSection)
        return position;
      const qsizetype bracket = trimmedLine.indexOf(u']');
      position.hasSection =
          isSameName(trimmedLine.sliced(1, (bracket < 0 ? trimmedLine.size() : bracket) - 1), section);
      position.heading = {begin, end};
    }
    if (position.hasSection && !trimmedLine.isEmpty()) {
      position.line = {begin, end};
      const qsizetype separator = line.indexOf(u'=');
      if (separator >= 0 && !trimmedLine.startsWith(u'[') && isSameName(line.first(separator), key)) {
        position.hasKey = true;
        position.separator = begin + separator;
        return position;
      }
    }
    begin = nextLine;
  }
  return position;
}

QStringView withoutQuotes(QStringView value) {
  const bool isQuoted =
      value.size() >= 2 && (value.front() == u'"' || value.front() == u'\'') && value.front() == value.back();
  return isQuoted ? value.sliced(1, value.size() - 2) : value;
}

QString withKey(QString text, const QString& section, const QString& key, const QString& value,
                const QString& insertBeforeSection) {
  const QString lineEnd = QStringLiteral("\r\n");
  const KeyPosition position = findKey(text, section, key);
  if (position.hasKey) {
    const QString name = text.sliced(position.line.begin, position.separator - position.line.begin).trimmed();
    return text.replace(position.line.begin, position.line.end - position.line.begin, name + u'=' + value);
  }
  if (position.hasSection)
    return text.insert(position.line.end, lineEnd + key + u'=' + value);
  const QString newSection = u'[' + section + u']' + lineEnd + key + u'=' + value + lineEnd;
  if (const KeyPosition nextSection = findKey(text, insertBeforeSection, {});
      !insertBeforeSection.isEmpty() && nextSection.hasSection)
    return text.insert(nextSection.heading.begin, newSection);
  if (!text.isEmpty() && !text.endsWith(u'\n'))
    text += lineEnd;
  return text + newSection;
}

bool updateIniFile(const QString& path, const std::vector<IniEntry>& entries, const QString& insertBeforeSection) {
  try {
    QString text = fileExists(path) ? fromAnsi(readFile(path)) : QString();
    for (const auto& [section, key, value] : entries) {
      // A value with a line break is refused, because the text after the break would be read as another line.
      if (value.contains(u'\n') || value.contains(u'\r'))
        return false;
      text = withKey(text, section, key, value, insertBeforeSection);
    }
    writeFile(path, toAnsi(text));
    return true;
  } catch (const RunTimeError&) {
    return false;
  }
}

void removeLine(QString& text, const Line& line) {
  const qsizetype newline = text.indexOf(u'\n', line.end);
  text.remove(line.begin, (newline < 0 ? text.size() : newline + 1) - line.begin);
}

QString withoutKey(QString text, const QString& section, const QString& key) {
  const KeyPosition position = findKey(text, section, key);
  if (!position.hasKey)
    return text;
  removeLine(text, position.line);
  if (const KeyPosition sectionPosition = findKey(text, section, key);
      sectionPosition.line.begin == sectionPosition.heading.begin)
    removeLine(text, sectionPosition.heading);
  return text;
}

}  // namespace

IniFile::IniFile(const QString& path) {
  try {
    text_ = fromAnsi(readFile(path));
  } catch (const RunTimeError&) {  // the file then has no values
  }
}

QString IniFile::value(const QString& section, const QString& key, int maxLength) const {
  const KeyPosition position = findKey(text_, section, key);
  if (!position.hasKey)
    return {};
  const QStringView value =
      QStringView(text_).sliced(position.separator + 1, position.line.end - position.separator - 1);
  return withoutQuotes(value.trimmed()).left(maxLength).toString();
}

QString readIniValue(const QString& path, const QString& section, const QString& key, int maxLength) {
  return IniFile(path).value(section, key, maxLength);
}

bool writeIniValue(const QString& path, const QString& section, const QString& key, const QString& value) {
  return updateIniFile(path, {{section, key, value}}, {});
}

bool writeIniValue(const QString& path, const std::vector<IniEntry>& entries) {
  return updateIniFile(path, entries, {});
}

bool writeIniValueBefore(const QString& path, const QString& section, const QString& key, const QString& value,
                         const QString& insertBeforeSection) {
  return updateIniFile(path, {{section, key, value}}, insertBeforeSection);
}

bool removeIniKey(const QString& path, const QString& section, const QString& key) {
  try {
    writeFile(path, toAnsi(withoutKey(fromAnsi(readFile(path)), section, key)));
    return true;
  } catch (const RunTimeError&) {
    return false;
  }
}

}  // namespace platform
