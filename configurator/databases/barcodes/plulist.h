#pragma once

#include <memory>
#include <vector>

#include "configurator/databases/barcodes/plu.h"
#include "configurator/databases/engine/format.h"

namespace configurator {

// The bar-code PLUs of the open configuration or pen drive as rows, counted from 1, with all changes since they were
// last saved. When the list is loaded, only the codes are taken from the records. The other fields of a row are read
// when they are needed, so that a long list takes little time and memory. Failures throw RunTimeError and leave the
// list unchanged.
class PluList {
 public:
  static constexpr int MaxCount = 50'000;
  enum class EditState { Unchanged, Changed, Deleted };

  static bool hasPluFile(const Session& session);
  void load(const Session& session);  // from the data files or the pen drive
  void loadDataFiles(const Session& session);
  void save(Session& session);

  bool isLoaded() const { return storage_ != nullptr; }  // only a loaded list can be changed and saved
  bool isSaved() const { return changes_.empty(); }
  const Format& format() const { return format_; }

  int count() const { return static_cast<int>(codes_.size()); }
  const QString& code(int rowNumber) const { return codes_.at(static_cast<std::size_t>(rowNumber - 1)); }
  Plu plu(int rowNumber) const;
  EditState editStateOf(int rowNumber) const;
  std::vector<int> changedRows() const;

  // These functions return the row of the first PLU that matches, or 0. Deleted PLUs are found, too.
  int rowOf(const PluKey& key) const;
  int rowOfCode(const QString& code) const;
  int findRow(const QString& codePart, int firstRow) const;

  int append(Plu plu, EditState state = EditState::Changed);  // returns the new row; missing texts become empty
  void change(int rowNumber, Plu plu);

 private:
  void loadFromStorage(std::unique_ptr<PluStorage> storage, Format format);

  std::unique_ptr<PluStorage> storage_;
  Format format_;
  std::vector<QString> codes_;
  std::map<int, Plu> changes_;
  std::map<int, EditState> editStates_;  // of the changed rows
};

}  // namespace configurator
