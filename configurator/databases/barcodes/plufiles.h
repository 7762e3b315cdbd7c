#pragma once

#include <optional>

#include "configurator/databases/barcodes/plu.h"
#include "configurator/databases/engine/format.h"
#include "platform/recordfile.h"

namespace configurator {

// Descr.PEX with a record for each bar-code PLU, and Descr.PE1, whose record of the same number holds the stock and the
// long code of a Data-Matrix PLU. Both are held in memory; nothing on the disk changes before they are saved together.
// What fails throws RunTimeError.
class PluFiles : public PluStorage {
 public:
  // What a register tells of its database besides the PLUs.
  struct DatabaseFacts {
    Format format;
    double spaceUsed = 0;  // of its memory
    bool dataMatrix = false;
  };

  static QString path(const QString& folder);
  static qsizetype longestCode(CodeType type);

  explicit PluFiles(const QString& folder);                      // a file shorter than its header says is an error
  PluFiles(const Session& session, const DatabaseFacts& facts);  // new ones for its configuration, still without PLUs

  void moveTo(const QString& folder) { folder_ = folder; }  // where they will be saved

  QString model() const;
  void setModel(const QString& name);
  Format format() const;
  void setFormat(const Format& format);
  bool isRearranged() const;    // PLUs were added or deleted since they came from a register
  bool keepsStock() const;      // did that register
  bool lacksLongCodes() const;  // they were lost with the side file, or with its end
  bool hasSideFile() const { return side_.has_value(); }

  int count() const override { return count_; }
  QString code(int number) const override;
  Plu plu(int number) const override;
  PluKey key(int number) const;  // these two are much quicker than the whole PLU
  bool isDeleted(int number) const;

  void expect(int further);                          // PLUs, which makes adding them faster
  void addFromRegister(const Plu& plu);              // the next one
  void put(int number, const Plu& plu);              // in place of a PLU, or as the one after the last
  void putWithoutStock(int number, const Plu& plu);  // the same, but only a long code needs the side file
  void change(int number, const Plu& told);          // of its fields only those that have a text there; brings it back

  void save(Session& session, const std::map<int, Plu>& changes) override;  // the time stamp stays; tells the history
  void saveStamped(const Session& session);                                 // with a new one, in ConfInfo.DAT too

 private:
  PluKey keyOf(int number, const platform::Record& record) const;
  void store(int number, const Plu& plu);
  void storeChanged(int number, const Plu& plu);
  bool isInSideFile(int number) const;
  void storeInSideFile(int number, const Plu& plu, QStringView filler);
  void createSideFile(const QString& model);
  void setCount();
  void replace(const Session& session, const platform::RecordFile* validity);

  QString folder_;
  platform::RecordFile main_;
  std::optional<platform::RecordFile> side_;
  int count_ = 0;
  qsizetype expected_ = 0;  // the size of either file
};

}  // namespace configurator
