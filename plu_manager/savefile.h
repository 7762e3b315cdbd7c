#pragma once

#include <QByteArray>
#include <array>
#include <limits>
#include <optional>

#include "companion/substitutes.h"
#include "plu_manager/structure.h"

// The ".Plu" file: a header, the structure of the database, and a record for each PLU.
namespace plu_manager {

struct SavedPlu {
  QString description;
  QString code;
  int codeKind = 0;
  qint32 price = 0;  // in the smallest unit that the structure's decimals allow
  int department = 0;
};

// What the header says. The checksum does not cover it.
struct SaveFileHeader {
  QString version;
  QString date;
  int pluCount = 0;
  std::array<bool, 3> parts{};  // descriptive, periodic 1, periodic 2
};
std::optional<SaveFileHeader> readHeader(const QString& path);  // none: a file of another kind

class SaveFile {
 public:
  static constexpr int mostPlus = std::numeric_limits<qint16>::max();  // that the header can tell

  explicit SaveFile(const Structure& structure);
  static std::optional<SaveFile> read(const QString& path);  // none: it is no whole number of records

  bool isIntact() const;
  bool hasDescriptivePart() const;
  bool hasValidCodeKinds() const;
  Structure structure() const;

  int count() const;  // by its length
  SavedPlu plu(int index) const;
  void append(const SavedPlu& plu);
  int department(int index) const;
  void setDepartment(int index, int department);

  void writeHeader();  // the final header: today, checksum and count, the descriptive part alone
  const QByteArray& bytes() const { return bytes_; }

 private:
  explicit SaveFile(QByteArray bytes) : bytes_(std::move(bytes)) {}
  QString checksum() const;

  QByteArray bytes_;
};

using companion::firstTopUpDepartment;
using TopUpDepartments = std::array<int, companion::topUpDepartments>;  // where their PLUs move to
void convertForTopUps(SaveFile& file, const TopUpDepartments& newDepartments);

}  // namespace plu_manager
