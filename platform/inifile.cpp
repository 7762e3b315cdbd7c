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
struct Place {
  bool inSection = false;
  bool found = false;
  Line heading{0, 0};
  Line line{0, 0};       // the key's line; if the key is missing, the last line of its section that is not empty
  qsizetype equals = 0;  // the position of the "=" between the key and its value
};

bool isNamed(QStringView name, QStringView wanted) {
  return name.trimmed().compare(wanted.trimmed(), Qt::CaseInsensitive) == 0;
}

Place find(QStringView text, QStringView section, QStringView key) {
  Place place;
  for (qsizetype begin = 0; begin < text.size();) {
    const qsizetype feed = text.indexOf(u'\n', begin);
    const qsizetype next = feed < 0 ? text.size() : feed + 1;
    qsizetype end = feed < 0 ? text.size() : feed;
    if (end > begin && text[end - 1] == u'\r')
      --end;
    const QStringView line = text.sliced(begin, end - begin);
    const QStringView words = line.trimmed();

    if (words.startsWith(u'[')) {
      if (place.inSection)
        return place;
      const qsizetype bracket = words.indexOf(u']');
      place.inSection = isNamed(words.sliced(1, (bracket < 0 ? words.size() : bracket) - 1), section);
      place.heading = {begin, end};
    }
    if (place.inSection && !words.isEmpty()) {
      place.line = {begin, end};
      const qsizetype equals = line.indexOf(u'=');
      if (equals >= 0 && !words.startsWith(u'[') && isNamed(line.first(equals), key)) {
        place.found = true;
        place.equals = begin + equals;
        return place;
      }
    }
    begin = next;
  }
  return place;
}

QStringView withoutQuotes(QStringView value) {
  const bool quoted =
      value.size() >= 2 && (value.front() == u'"' || value.front() == u'\'') && value.front() == value.back();
  return quoted ? value.sliced(1, value.size() - 2) : value;
}

QString withKey(QString text, const QString& section, const QString& key, const QString& value,
                const QString& insertBeforeSection) {
  const QString lineEnd = QStringLiteral("\r\n");
  const Place place = find(text, section, key);
  if (place.found) {
    const QString name = text.sliced(place.line.begin, place.equals - place.line.begin).trimmed();
    return text.replace(place.line.begin, place.line.end - place.line.begin, name + u'=' + value);
  }
  if (place.inSection)
    return text.insert(place.line.end, lineEnd + key + u'=' + value);
  const QString whole = u'[' + section + u']' + lineEnd + key + u'=' + value + lineEnd;
  if (const Place next = find(text, insertBeforeSection, {}); !insertBeforeSection.isEmpty() && next.inSection)
    return text.insert(next.heading.begin, whole);
  if (!text.isEmpty() && !text.endsWith(u'\n'))
    text += lineEnd;
  return text + whole;
}

bool updateIniFile(const QString& path, const std::vector<ProfileEntry>& entries, const QString& insertBeforeSection) {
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
  const qsizetype feed = text.indexOf(u'\n', line.end);
  text.remove(line.begin, (feed < 0 ? text.size() : feed + 1) - line.begin);
}

QString withoutKey(QString text, const QString& section, const QString& key) {
  const Place place = find(text, section, key);
  if (!place.found)
    return text;
  removeLine(text, place.line);
  if (const Place rest = find(text, section, key); rest.line.begin == rest.heading.begin)
    removeLine(text, rest.heading);
  return text;
}

}  // namespace

QString readProfile(const QString& path, const QString& section, const QString& key, int maxLength) {
  try {
    const QString text = fromAnsi(readFile(path));
    const Place place = find(text, section, key);
    if (!place.found)
      return {};
    const QStringView value = QStringView(text).sliced(place.equals + 1, place.line.end - place.equals - 1);
    return withoutQuotes(value.trimmed()).left(maxLength).toString();
  } catch (const RunTimeError&) {
    return {};
  }
}

bool writeProfile(const QString& path, const QString& section, const QString& key, const QString& value) {
  return updateIniFile(path, {{section, key, value}}, {});
}

bool writeProfile(const QString& path, const std::vector<ProfileEntry>& entries) {
  return updateIniFile(path, entries, {});
}

bool writeProfileBefore(const QString& path, const QString& section, const QString& key, const QString& value,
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
