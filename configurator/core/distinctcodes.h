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
  QString summary() const;

 private:
  QSet<QString> codes_;
  QStringList firstCodes_;
};

}  // namespace configurator
