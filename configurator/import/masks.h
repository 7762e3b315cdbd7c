#pragma once

#include <QStringList>

#include "configurator/core/session.h"

// Masks tell in which column a customer's file has each field of a PLU. They are only kept: no import goes by them.
namespace configurator {

// Columns count from 1; 0: the file does not have the field.
struct Mask {
  qint16 PosBarcode = 0, PosTipo = 0, PosDescrizione = 0;
  qint16 PosPrezzo1 = 0, PosPrezzo2 = 0, PosPrezzo3 = 0, PosPrezzo4 = 0;
  qint16 PosHalo = 0, PosLalo = 0, PosLinkReparto = 0, PosRaee = 0, PosStock = 0;
  qint16 DefTipoBarcode = 1, DefReparto = 1;  // for a file without these two

  bool operator==(const Mask&) const = default;
};

inline constexpr QLatin1StringView factoryMask("M_Corvanta.msk");

QString maskPath(const QString& NomeMask);
void LEGGIMASKFILE(Session& session, const QString& path, Mask& mask);  // stops at a number that is too large
[[nodiscard]] bool SCRIVIMASKFILE(const QString& path, const Mask& mask);
void traceMaskError(Session& session, const char* routine, int number);

// These throw RunTimeError.
QStringList maskNames();
QString defaultMaskFile();
QString readDefaultMask();
void writeDefaultMask(const QString& name);
void restoreFactoryMask();

}  // namespace configurator
