#pragma once

#include <QStringList>
#include <map>

#include "configurator/core/barcode.h"

namespace configurator {

class Session;

// Stands where a Data-Matrix PLU's code would, which has no room there.
inline constexpr QLatin1StringView absentCode("----------");

// What a bar-code PLU is found by: the same code with another type is another PLU.
struct PluKey {
  QString type;  // a CodeType as files and commands spell it
  QString code;  // blanks at its end belong to it

  static PluKey of(const BarCode& read) { return {QString::number(static_cast<int>(read.type)), read.code}; }
  CodeType codeType() const;
  bool isDataMatrix() const { return codeType() == CodeType::DataMatrix; }
  bool hasCode() const;  // it goes with the file that keeps the long ones
  bool operator==(const PluKey&) const = default;
};

struct Plu {
  PluKey key;
  QStringList texts;  // one for each field of barCodePlus, without the blanks that fill them
  bool deleted = false;
};

// faultOf, and that files and commands can hold the code as it is.
CodeFault typedCodeFault(const BarCode& typed, common::Language language);
CodeFault storageFault(const BarCode& code);  // the latter alone

// Where a configuration keeps its bar-code PLUs, which count from 1. What fails throws RunTimeError.
class PluStorage {
 public:
  virtual ~PluStorage() = default;
  virtual int count() const = 0;
  virtual QString code(int number) const = 0;  // much quicker than the whole PLU
  virtual Plu plu(int number) const = 0;
  // Writes these in the places of their numbers; those beyond count() follow the last one without a gap.
  virtual void save(Session& session, const std::map<int, Plu>& changes) = 0;
};

}  // namespace configurator
