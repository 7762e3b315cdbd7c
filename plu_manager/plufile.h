#pragma once

#include <QByteArray>
#include <array>
#include <limits>
#include <optional>

#include "companion/substitutes.h"
#include "plu_manager/structure.h"

// The ".Plu" file: a header, a record that tells which fields the PLUs have, and a record for each PLU.
namespace plu_manager {

struct SavedPlu {
  QString description;
  QString code;
  int codeKind = 0;
  qint32 price = 0;  // in the smallest unit that Structure::decimals allows
  int department = 0;
};

// The header of a PLU file. The checksum does not cover it.
struct PluFileHeader {
  QString version;
  QString date;
  int pluCount = 0;
  // Whether the file has the descriptive part, the counters of period 1 and the counters of period 2.
  std::array<bool, 3> parts{};
};
// Returns nullopt if the file is no PLU file. Throws a RunTimeError if it cannot be opened.
std::optional<PluFileHeader> readPluFileHeader(const QString& path);

class PluFile {
 public:
  static constexpr int maxPluCount = std::numeric_limits<qint16>::max();  // the highest number that the header can hold

  explicit PluFile(const Structure& structure);
  // Returns nullopt if the file is empty or too long, or has an incomplete record. Throws a RunTimeError if the file
  // cannot be read.
  static std::optional<PluFile> read(const QString& path);

  bool isIntact() const;
  bool hasDatabaseStructure() const;
  bool hasValidCodeKinds() const;
  Structure databaseStructure() const;

  int pluCount() const;  // follows from the file's length, not from its header
  SavedPlu plu(int index) const;
  void append(const SavedPlu& plu);
  int department(int index) const;
  void setDepartment(int index, int department);

  // Enters the date, the checksum and the number of PLUs, so it must be called last.
  void finishHeader();
  const QByteArray& bytes() const { return bytes_; }

 private:
  explicit PluFile(QByteArray bytes) : bytes_(std::move(bytes)) {}
  QString computedChecksum() const;

  QByteArray bytes_;
};

using companion::firstTopUpDepartment;
// The top-up service reserves some departments, beginning with firstTopUpDepartment. For each of these departments, the
// array has the department to which its PLUs move.
using TopUpDepartments = std::array<int, companion::topUpDepartmentCount>;
void replaceTopUpDepartments(PluFile& file, const TopUpDepartments& newDepartments);

}  // namespace plu_manager
