#include "configurator/databases/barcodes/plulist.h"

#include "configurator/core/session.h"
#include "configurator/databases/barcodes/pendriveplufile.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/databases/engine/storedformat.h"
#include "platform/errors.h"
#include "platform/files.h"

namespace configurator {

bool PluList::hasPluFile(const Session& session) {
  return platform::fileExists(session.isOnPenDrive() ? penDriveRecordPath(session, barCodePlu)
                                                     : PluFiles::path(session.configurationFolder));
}

void PluList::load(const Session& session) {
  if (!session.isOnPenDrive())
    return loadDataFiles(session);
  Format format = formatFromFile(session, barCodePlu);
  loadFromStorage(std::make_unique<PenDrivePluFile>(session), std::move(format));
}

void PluList::loadDataFiles(const Session& session) {
  auto files = std::make_unique<PluFiles>(session.configurationFolder);
  Format format = files->format();
  loadFromStorage(std::move(files), std::move(format));
}

void PluList::loadFromStorage(std::unique_ptr<PluStorage> storage, Format format) {
  std::vector<QString> codes;
  codes.reserve(static_cast<std::size_t>(storage->recordCount()));
  for (int row = 1; row <= storage->recordCount(); ++row)
    codes.push_back(storage->code(row));
  storage_ = std::move(storage);
  format_ = std::move(format);
  codes_ = std::move(codes);
  changes_.clear();
  editStates_.clear();
}

void PluList::save(Session& session) {
  if (!isLoaded())
    throw platform::RunTimeError(platform::ErrorNumber::InvalidCall);
  storage_->save(session, changes_);
  changes_.clear();
  editStates_.clear();
}

Plu PluList::plu(int rowNumber) const {
  const auto it = changes_.find(rowNumber);
  return it != changes_.end() ? it->second : storage_->plu(rowNumber);
}

PluList::EditState PluList::editStateOf(int rowNumber) const {
  if (plu(rowNumber).deleted)
    return EditState::Deleted;
  const auto it = editStates_.find(rowNumber);
  return it != editStates_.end() ? it->second : EditState::Unchanged;
}

std::vector<int> PluList::changedRows() const {
  std::vector<int> rows;
  for (const auto& [row, plu] : changes_)
    rows.push_back(row);
  return rows;
}

int PluList::rowOf(const PluKey& key) const {
  for (int row = 1; row <= count(); ++row)
    if (code(row) == key.code && plu(row).key == key)
      return row;
  return 0;
}

int PluList::rowOfCode(const QString& code) const {
  const auto it = std::ranges::find(codes_, code);
  return it == codes_.end() ? 0 : static_cast<int>(it - codes_.begin()) + 1;
}

int PluList::findRow(const QString& codePart, int firstRow) const {
  for (int row = firstRow; row <= count(); ++row)
    if (code(row).contains(codePart))
      return row;
  return 0;
}

int PluList::append(Plu plu, EditState state) {
  codes_.emplace_back();
  change(count(), std::move(plu));
  editStates_[count()] = state;
  return count();
}

void PluList::change(int rowNumber, Plu plu) {
  codes_.at(static_cast<std::size_t>(rowNumber - 1)) = plu.key.code;
  plu.texts.resize(std::ssize(barCodePlu.fields));
  changes_[rowNumber] = std::move(plu);
  editStates_[rowNumber] = EditState::Changed;
}

}  // namespace configurator
