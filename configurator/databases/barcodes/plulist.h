#pragma once

#include <memory>
#include <vector>

#include "configurator/databases/barcodes/plu.h"
#include "configurator/databases/engine/format.h"

namespace configurator {

// The bar-code PLUs of the open configuration as rows, which count from 1, together with what has been done to them
// since they were saved. A row stays as it was stored until somebody asks for it, so a list costs little more than its
// files. What fails throws RunTimeError and leaves the list as it was.
class PluList {
 public:
  static constexpr int Most = 50'000;
  enum class Mark { Unchanged, Changed, Deleted };

  static bool isInConfiguration(const Session& session);
  void read(const Session& session);  // from the data files or from the pen drive's
  void readDataFiles(const Session& session);
  void save(Session& session);

  bool isLoaded() const { return storage_ != nullptr; }  // nothing else can be changed or saved
  bool isSaved() const { return changes_.empty(); }
  const Format& format() const { return format_; }

  int count() const { return static_cast<int>(codes_.size()); }
  const QString& code(int row) const { return codes_.at(static_cast<std::size_t>(row - 1)); }
  Plu plu(int row) const;
  Mark mark(int row) const;
  std::vector<int> changedRows() const;

  // 0 when there is no such row. Deleted rows count.
  int find(const PluKey& key) const;
  int findCode(const QString& code) const;
  int search(const QString& part, int from) const;

  int append(Plu plu, Mark shown = Mark::Changed);  // the new row; texts that it lacks are empty
  void change(int row, Plu plu);

 private:
  void take(std::unique_ptr<PluStorage> storage, Format format);

  std::unique_ptr<PluStorage> storage_;
  Format format_;
  std::vector<QString> codes_;
  std::map<int, Plu> changes_;
  std::map<int, Mark> marks_;  // of those
};

}  // namespace configurator
