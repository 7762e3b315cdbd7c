#pragma once

#include <QByteArray>
#include <QStringList>
#include <vector>

#include "simulator/memory/result.h"

// Programs can read and write the memory of some registers by address. This describes what each firmware release of
// these registers stores at which address. The build makes the suite's memory maps from this description.
namespace simulator {

struct Firmware {
  struct Item {
    QString name;
    int address;
    int length;                             // of one entry
    int entries;                            // which follow each other
    QByteArray (*factoryValue)(int index);  // zero bytes fill the rest
  };
  QString family;
  QString release;
  std::vector<Item> items;
};

std::vector<Firmware> firmwaresOf(const QString& family);  // oldest first; empty: the family has no such memory

class AddressSpace {
 public:
  // Fills the memory with the factory values of a release. Returns false and changes nothing if the family has no such
  // release.
  bool fillWithFactoryValues(const QString& family, const QString& release);

  // Both return a result code. Addresses and data are hexadecimal.
  Result read(const QString& address, int count, QString& data) const;
  Result write(const QString& address, const QString& data);

 private:
  Result check(const QString& address, qsizetype count) const;

  QByteArray bytes_;
};

}  // namespace simulator
