#pragma once

#include <optional>

#include "configurator/databases/barcodes/plu.h"
#include "configurator/databases/engine/format.h"
#include "platform/recordfile.h"

namespace configurator {

// The bar-code PLUs of a configuration. Each PLU has a record in the data file, Descr.PEX. A second file, the side file
// Descr.PE1, has the stocks and the Data-Matrix codes. Both files are kept in memory, and change on the disk only when
// they are saved together. Failures throw RunTimeError.
class PluFiles : public PluStorage {
 public:
  // What a register reports about its PLU database, apart from the PLUs.
  struct RegisterDatabase {
    Format format;
    double memoryUsed = 0;  // the memory that the PLUs take on the register
    bool supportsDataMatrix = false;
  };

  static QString path(const QString& folder);
  static qsizetype maxCodeLength(CodeType type);

  // Throws, for example, if the data file is missing or has fewer PLUs than its header says, or if a file ends within a
  // record.
  explicit PluFiles(const QString& folder);
  // Creates new files, without any PLUs, for the open configuration.
  PluFiles(const Session& session, const RegisterDatabase& registerDatabase);

  void setSaveFolder(const QString& folder) { folder_ = folder; }

  QString model() const;
  // Whether the PLUs come from a register of this model with this firmware. On any other, they may need another amount
  // of memory.
  bool comeFrom(const QString& linkedModel, const QString& firmwareVersion) const;
  Format format() const;
  void setFormat(const Format& format);
  bool hasNewOrDeletedPlu() const;  // since the download
  int liveCount() const;            // how many PLUs are not deleted
  bool formatHasStock() const;
  bool hasLostDataMatrixCodes() const;  // for example because the side file was lost
  bool hasSideFile() const { return sideFile_.has_value(); }
  // How much memory the PLUs take on the register, as reported for a download. 0: unknown
  double memoryUsed() const;
  // How much memory the register needs for the PLUs, without the deleted ones. This is for the check before an upload.
  // If memoryUsed() is unknown, returns the least memory that the PLUs can take.
  double memoryNeeded() const;

  int recordCount() const override { return count_; }
  QString code(int recordNumber) const override;
  Plu plu(int recordNumber) const override;
  // These three are much quicker than plu().
  PluKey key(int recordNumber) const;
  bool isDeleted(int recordNumber) const;
  QString stock(int recordNumber) const;

  void reserveMemory(int furtherPluCount);
  void addDownloaded(const Plu& plu);             // appends a PLU; hasNewOrDeletedPlu() does not count it
  void setPlu(int recordNumber, const Plu& plu);  // replaces a PLU, or appends one as record recordCount() + 1
  // Like setPlu(), but does not store the stock. Only a PLU with a Data-Matrix code keeps its stock, because both are
  // in the same record of the side file.
  void setPluWithoutStock(int recordNumber, const Plu& plu);
  // Changes only the fields for which the new PLU has a text, and restores the PLU if it was deleted. The stored PLU
  // also gets the new code, unless the new code is a Data-Matrix code.
  void update(int recordNumber, const Plu& newPlu);

  // Saves the changes and adds a line to the configuration's history. The data file keeps its time stamp, so the copy
  // of this stamp in ConfInfo.DAT stays valid.
  void save(Session& session, const std::map<int, Plu>& changes) override;
  void saveWithNewStamp(const Session& session);  // sets the stamp in ConfInfo.DAT, too

 private:
  PluKey readKey(int recordNumber, const platform::Record& record) const;
  void storeInDataFile(int recordNumber, const Plu& plu);
  // Like storeInDataFile(), and notes in the header if a PLU is new or deleted.
  void storeChange(int recordNumber, const Plu& plu);
  bool isInSideFile(int recordNumber) const;
  void storeInSideFile(int recordNumber, const Plu& plu, QStringView reservedText);
  void createSideFileInMemory(const QString& model);
  void updateHeader();
  void saveFiles(const Session& session, const platform::RecordFile* validityFile);

  QString folder_;
  platform::RecordFile dataFile_;
  std::optional<platform::RecordFile> sideFile_;
  int count_ = 0;
  qsizetype sizeToReserve_ = 0;  // bytes, for each of the two files
};

}  // namespace configurator
