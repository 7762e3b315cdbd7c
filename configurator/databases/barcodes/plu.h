#pragma once

#include <QStringList>
#include <map>

#include "configurator/core/barcode.h"
#include "configurator/core/texts.h"

namespace configurator {

class Session;

// In the data file, Descr.PEX, this text stands in place of each Data-Matrix code, which may be too long for the file.
// The code itself is in a second file, Descr.PE1.
inline constexpr QLatin1StringView codePlaceholder("----------");

// Identifies a bar-code PLU. The same code with another type is another PLU.
struct PluKey {
  QString type;  // the CodeType as text, as in files and commands
  QString code;  // blanks at its end belong to it

  static PluKey of(const BarCode& barCode) { return {QString::number(static_cast<int>(barCode.type)), barCode.code}; }
  CodeType codeType() const;
  bool isDataMatrix() const { return codeType() == CodeType::DataMatrix; }
  bool hasCode() const;  // false: the code is missing, for example because Descr.PE1 was lost
  bool operator==(const PluKey&) const = default;
};

struct Plu {
  PluKey key;
  QStringList texts;  // one for each field of barCodePlu
  bool deleted = false;
};

// Returns why a typed code is refused: it breaks the rules for its type, or does not fit into the data files.
// CodeFault::None: the code is accepted.
CodeFault typedCodeFault(const BarCode& barCode, common::Language language);
CodeFault storageFault(const BarCode& barCode);  // checks only whether the code fits into the data files
QString reasonFor(const Session& session, CodeFault fault, const BarCode& barCode);  // what the user reads

// The bar-code PLUs of a configuration or a pen drive, numbered from 1. Failures throw RunTimeError.
class PluStorage {
 public:
  virtual ~PluStorage() = default;
  virtual int recordCount() const = 0;               // counts deleted PLUs as well
  virtual QString code(int recordNumber) const = 0;  // much quicker than plu()
  virtual Plu plu(int recordNumber) const = 0;
  // The keys of `changes` are the numbers of the changed PLUs. New PLUs are numbered from recordCount() + 1,
  // without a gap.
  virtual void save(Session& session, const std::map<int, Plu>& changes) = 0;
};

}  // namespace configurator
