#pragma once

#include <QString>
#include <vector>

// INI files as the Windows profile functions treat them: names without regard to letter case, blanks around names and
// values dropped, one pair of quotation marks around a value dropped, a missing file or key reads as an empty text.
namespace platform {

QString readIniValue(const QString& path, const QString& section, const QString& key, int maxLength = 99);
// The values of a file that is read only once. Use it to read several values.
class IniFile {
 public:
  explicit IniFile(const QString& path);
  QString value(const QString& section, const QString& key, int maxLength = 99) const;

 private:
  QString text_;
};
// Replaces or adds one key and leaves the rest of the file as it is. Returns false if the value could not be written.
[[nodiscard]] bool writeIniValue(const QString& path, const QString& section, const QString& key, const QString& value);
struct IniEntry {
  QString section, key, value;
};
[[nodiscard]] bool writeIniValue(const QString& path, const std::vector<IniEntry>& entries);  // all or none
// Like writeIniValue(), but a missing section is added in front of insertBeforeSection. If that is missing, too, the
// new section is added at the end of the file.
[[nodiscard]] bool writeIniValueBefore(const QString& path, const QString& section, const QString& key,
                                       const QString& value, const QString& insertBeforeSection);
// Removes a key, and its section if nothing else stands in it. Returns false if the file could not be read or written.
[[nodiscard]] bool removeIniKey(const QString& path, const QString& section, const QString& key);

}  // namespace platform
