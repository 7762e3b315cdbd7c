#pragma once

#include <QSet>
#include <QStringList>

namespace configurator {

// Counts the PLUs or other records that one line of a report is about, and names the first of them. A code that comes
// several times counts once.
class DistinctCodes {
 public:
  void add(const QString& code);
  bool isEmpty() const { return codes_.isEmpty(); }
  // Returns the count and the first codes: " 2 PLU (AB, CD)". Behind the name of a field, the count needs a unit, here
  // " PLU". Otherwise it would look like a value of the field.
  QString summary(const char* unit = "") const;

 private:
  QSet<QString> codes_;
  QStringList firstCodes_;
};

}  // namespace configurator
