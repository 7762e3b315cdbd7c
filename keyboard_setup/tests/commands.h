#pragma once

#include <QByteArray>

// The commands of a keyboard. A field follows a character for its length, '!' for one byte: "$9904!2" is 9904 with "2".
namespace keyboard_setup {

inline const QByteArray checkKeyboard = "$9900";
inline const QByteArray askDevices = "$9902";

inline const QByteArray endProgramming = "$9904!1";
inline const QByteArray beginProgramming = "$9904!2";
inline const QByteArray giveUpProgramming = "$9904!3";

inline const QByteArray anyFlashCommand = "$9911";
inline const QByteArray readBlock = "$9911*0FB0";  // then the block's address, four hexadecimal digits, and its length
inline const QByteArray enableWriting = "$9911$0FB1";
inline const QByteArray writeBlock = "$9911h0FB3";  // then the block's address and its 32 bytes

}  // namespace keyboard_setup
