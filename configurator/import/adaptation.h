#pragma once

#include <QScopedValueRollback>
#include <map>

#include "configurator/core/session.h"
#include "configurator/databases/engine/format.h"
#include "configurator/import/articlecsv.h"
#include "platform/recordfile.h"

namespace configurator {

// For checking links in copied and imported records, such as the number of a PLU's department. As long as this object
// exists, session.limits holds how many departments, VAT rates and merchandise groups the session's configuration has,
// as far as its files tell.
class ConfigurationLimitsScope {
 public:
  explicit ConfigurationLimitsScope(Session& session);

 private:
  const QScopedValueRollback<Limits> rollback_;
};

// Copies records of another configuration field by field, and adapts them to the session's configuration. warnings()
// tells afterwards which data did not fit.
class Adaptation {
 public:
  Adaptation(const RecordContext& source, const RecordContext& target) : source_(source), target_(target) {}

  using NameFunction = std::function<QString()>;  // returns the name by which the user knows the record
  void copyRecord(const platform::RecordFile& sourceFile, platform::RecordFile& targetFile, int number,
                  const NameFunction& recordName);
  QStringList warnings() const;  // fields that do not fit in the same records share a line

 private:
  struct AdaptedText {
    std::optional<QString> text;  // nullopt: the record keeps its own text
    bool fits = true;
  };
  AdaptedText adaptField(const Field& field, const platform::Record& sourceRecord);
  // Returns an empty text for an amount that does not fit.
  AdaptedText adaptAmount(const Field& field, QString amount);
  // Returns nullopt as the text if the link leads to a record that the session's configuration cannot have.
  AdaptedText adaptLink(const Field& field, const QString& link) const;
  AdaptedText shortenToFit(const Field& field, const QString& text) const;

  const RecordContext source_, target_;
  std::map<const Field*, int> decimalsByField_;
  std::map<const Field*, DistinctCodes> affectedRecords_;
};

}  // namespace configurator
