#pragma once

#include <QScopedValueRollback>
#include <map>

#include "configurator/core/session.h"
#include "configurator/databases/engine/format.h"
#include "configurator/import/articlecsv.h"
#include "platform/recordfile.h"

namespace configurator {

// As long as this object exists, session.limits holds how many departments, VAT rates and merchandise groups the
// session's configuration has, as far as its files tell. Links in copied and imported records, such as the number of a
// PLU's department, are checked against these limits.
class ConfigurationLimitsScope {
 public:
  explicit ConfigurationLimitsScope(Session& session);

 private:
  const QScopedValueRollback<Limits> former_;
};

// Copies records of another configuration field by field, in the form that the session's configuration can hold.
// Remembers what does not fit, for misfitLines().
class Adaptation {
 public:
  Adaptation(const RecordView& theirs, const RecordView& ours) : theirs_(theirs), ours_(ours) {}

  using Name = std::function<QString()>;  // returns the name by which the user knows the record
  void copyRecord(const platform::RecordFile& from, platform::RecordFile& to, int number, const Name& nameForUser);
  QStringList misfitLines() const;  // fields that do not fit in the same records share a line

 private:
  struct Adapted {
    std::optional<QString> text;  // nullopt: the record keeps its own text
    bool fits = true;
  };
  Adapted textForCopiedField(const Field& field, const platform::Record& from);
  // These two leave out an amount that does not fit, or a link to a record that the configuration cannot have.
  Adapted adaptAmount(const Field& field, QString amount);
  Adapted adaptLink(const Field& field, const QString& link) const;
  Adapted shortenToFit(const Field& field, const QString& text) const;

  const RecordView theirs_, ours_;
  std::map<const Field*, int> decimals_;
  std::map<const Field*, DistinctCodes> misfits_;
};

}  // namespace configurator
