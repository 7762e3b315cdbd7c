#pragma once

#include "configurator/core/session.h"
#include "configurator/databases/barcodes/plu.h"

// Reads and changes single bar-code PLUs on the linked register.
namespace configurator {

class PluFiles;
struct Format;

inline constexpr int pluExists = 54;
inline constexpr int pluMissing = 55;
inline constexpr int pluMemoryFull = 56;

enum class PluOperation { Insert, Delete, Modify };  // what the user does to a PLU

enum class PluSendMode {
  Insert = 3112,
  Append = 3119,  // in an upload: for PLUs that are still in the order in which a register reported them
  Modify = 3120,
};

devices::Answer queryCodeTypes(Session& session);
bool supportsDataMatrix(const devices::Answer& codeTypes);

ResultCode lookUpPlu(Session& session, const PluKey& key);     // 0: the register has the PLU; pluMissing: it does not
devices::Answer readPlu(Session& session, const PluKey& key);  // for pluFromAnswer()
ResultCode deletePlu(Session& session, const PluKey& key);

QByteArray makeReadCommand(const PluKey& key);
// Returns the command that asks for the PLU after the one that the register reported last. If the register was last
// asked for a PLU that it lacks, it reports its first one.
QByteArray makeReadNextCommand();
Plu pluFromAnswer(const devices::Answer& answer);

ResultCode sendPlu(Session& session, PluSendMode mode, const PluKey& key, const Format& format,
                   const QStringList& texts);
// Sends a PLU of the configuration's files. `format` says which fields the PLUs have in these files, and how long each
// field is. registerHasStock: whether the register keeps a stock for each PLU.
ResultCode sendStoredPlu(Session& session, PluSendMode mode, const PluFiles& files, const Format& format, Plu plu,
                         bool registerHasStock = true);

// Returns the text in capitals if the register prints capitals only.
QString toRegisterLetterCase(const Session& session, const QString& text);

}  // namespace configurator
