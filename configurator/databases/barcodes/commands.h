#pragma once

#include "configurator/databases/barcodes/plu.h"
#include "devices/channel.h"

// Single bar-code PLUs on the linked register. Results are the register's codes.
namespace configurator {

class PluFiles;
struct Format;

inline constexpr int pluExists = 54;
inline constexpr int pluMissing = 55;
inline constexpr int pluMemoryFull = 56;

enum class PluOperation { Insert, Delete, Modify };  // what the user does to one

enum class PluWrite {
  Insert = 3112,
  Load = 3119,  // one of a whole database, in the order in which a register gave them
  Modify = 3120,
};

devices::Answer askCodeTypes(Session& session);
bool takesDataMatrix(const devices::Answer& codeTypes);

int lookUpPlu(Session& session, const PluKey& key);  // 0: the register has it
int deletePlu(Session& session, const PluKey& key);

QByteArray readCommand(const PluKey& key);
QByteArray readNextCommand();  // after the one that was last asked for
Plu answeredPlu(const devices::Answer& answer);

int writePlu(Session& session, PluWrite write, const PluKey& key, const Format& format, const QStringList& texts);
// The register has the format of the files, but for its stock: without one it gets no field for it in Italy.
int writeStoredPlu(Session& session, PluWrite write, const PluFiles& files, const Format& format, Plu plu,
                   bool registerHasStock = true);

// A description or a typed code: older registers know capitals only.
QString asRegisterTakesIt(const Session& session, const QString& text);

}  // namespace configurator
