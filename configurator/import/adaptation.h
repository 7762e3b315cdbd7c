#pragma once

#include <QScopedValueRollback>
#include <map>

#include "configurator/core/session.h"
#include "configurator/databases/engine/format.h"
#include "configurator/import/articlecsv.h"
#include "platform/recordfile.h"

namespace configurator {

// While it lives, links are measured by the databases of the session's configuration and not by those of an open one.
class OwnLimits {
 public:
  explicit OwnLimits(Session& session);

 private:
  const QScopedValueRollback<Limits> former_;
};

// Takes records of another configuration over field by field, as the session's can hold them, and keeps account of what
// it cannot hold as it is.
class Adaptation {
 public:
  Adaptation(const RecordView& theirs, const RecordView& ours) : theirs_(theirs), ours_(ours) {}

  using Name = std::function<QString()>;  // by which the user knows the record
  void take(const platform::RecordFile& from, platform::RecordFile& to, int number, const Name& name);
  QStringList misfits() const;  // a line for the fields that the same records have

 private:
  struct Adapted {
    std::optional<QString> text;  // none: the record keeps its own
    bool isWhole = true;
  };
  Adapted adapt(const Field& field, const platform::Record& from);
  Adapted adaptAmount(const Field& field, QString amount);
  Adapted adaptLink(const Field& field, const QString& link) const;
  Adapted adaptText(const Field& field, const QString& text) const;

  const RecordView theirs_, ours_;
  std::map<const Field*, int> decimals_;
  std::map<const Field*, CodeCount> misfits_;
};

}  // namespace configurator
