#pragma once

#include <QString>
#include <vector>

// INI files as the Windows profile functions treat them: names without regard to letter case, blanks around names and
// values dropped, one pair of quotation marks around a value dropped, a missing file or key reads as an empty text.
namespace platform {

QString readProfile(const QString& path, const QString& section, const QString& key, int limit = 99);
// Replaces or adds one key and leaves the rest as it stands; false when the file could not be written.
[[nodiscard]] bool writeProfile(const QString& path, const QString& section, const QString& key, const QString& value);
struct ProfileEntry {
  QString section, key, value;
};
[[nodiscard]] bool writeProfile(const QString& path, const std::vector<ProfileEntry>& entries);  // all or none
// The same, but a section that is missing is made in front of another one, not at the end.
[[nodiscard]] bool writeProfileBefore(const QString& path, const QString& section, const QString& key,
                                      const QString& value, const QString& nextSection);
// The section goes with its last line. False when the file could not be written.
[[nodiscard]] bool removeProfile(const QString& path, const QString& section, const QString& key);

}  // namespace platform
