#pragma once

#include <QByteArray>
#include <QStringList>
#include <vector>

#include "simulator/memory/result.h"

// Programs can read and write the memory of some registers by address. This file describes what each firmware release
// of these registers stores at which address. The build makes the suite's memory maps from this description.
namespace simulator {

struct Firmware {
  struct Item {
    QString name;
    int address;
    int length;                             // of one entry
    int entryCount;                         // which follow each other
    QByteArray (*factoryValue)(int index);  // zero bytes fill the rest
  };
  QString family;
  QString release;
  std::vector<Item> items;
};

std::vector<Firmware> firmwareReleases(const QString& family);  // oldest first; empty: the family has no such memory

class AddressSpace {
 public:
  // Fills the memory with the factory values of a release. Returns false and changes nothing if the family has no such
  // release.
  bool fillWithFactoryValues(const QString& family, const QString& release);

  Result read(const QString& hexAddress, int byteCount, QString& hexData) const;
  Result write(const QString& hexAddress, const QString& hexData);

 private:
  Result checkRange(const QString& hexAddress, qsizetype byteCount) const;

  QByteArray bytes_;
};

}  // namespace simulator
