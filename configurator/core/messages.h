#pragma once

#include "configurator/core/texts.h"

// Messages to the user that several files need. A text that only one file uses is usually named in that file.
namespace configurator::words {

inline constexpr auto atMost = Text{707};
inline constexpr auto oldValueLabel = Text{1603};
inline constexpr auto cannotBeLoaded = Text{797};
inline constexpr auto changesNotSaved = Text{737};
inline constexpr auto changesNotSent = Text{917};
inline constexpr auto characterNotAllowed = Text{706};
inline constexpr auto characters = Text{708};
inline constexpr auto chooseByButton = Text{1707};
inline constexpr auto chooseDrive = Text{240};
inline constexpr auto chooseRegisterLanguage = Text{1406};
inline constexpr auto clickToEdit = Text{1137};
inline constexpr auto codeMissing = Text{1409};
inline constexpr auto configurationLacks = Text{643};
inline constexpr auto copiedFromDefault = Text{805};
inline constexpr auto correctThem = Text{539};
inline constexpr auto dataSaved = Text{728};
inline constexpr auto databaseFileMissing = Text{729};
inline constexpr auto databaseIsEmpty = Text{709};
inline constexpr auto databaseNotOnRegister = Text{953};
inline constexpr auto doesNotFit = Text{1480};
inline constexpr auto doesNotFitRegister = Text{1330};
inline constexpr auto downloadAgain = Text{644};
inline constexpr auto dropChanges = Text{1673};
inline constexpr auto errorIn = Text{576};
inline constexpr auto errorPrefix = Text{529};
inline constexpr auto errorOccurred = Text{543};
inline constexpr auto fileDamaged = Text{833};
inline constexpr auto fileMissing = Text{530};
inline constexpr auto fileToImport = Text{603};
inline constexpr auto finishOnRegister = Text{1577};
inline constexpr auto fromRegister = Text{318};
inline constexpr auto functionUnknown = Text{1305};
inline constexpr auto goOn = Text{567};
inline constexpr auto invalidName = Text{628};
inline constexpr auto keysNotRead = Text{1651};
inline constexpr auto leaveAnyway = Text{738};
inline constexpr auto levelsRefused = Text{1040};
inline constexpr auto limitReached = Text{878};
inline constexpr auto linkIsOn = Text{165};
inline constexpr auto lookUpFailed = Text{814};
inline constexpr auto missingFile = Text{796};
inline constexpr auto modelNotSupported = Text{649};
inline constexpr auto noHelp = Text{575};
inline constexpr auto noKeyThere = Text{791};
inline constexpr auto noReader = Text{398};
inline constexpr auto noSuchNumber = Text{537};
inline constexpr auto noneChosen = Text{625};
inline constexpr auto notAvailable = Text{703};
inline constexpr auto notForThisModel = Text{590};
inline constexpr auto notFormatted = Text{762};
inline constexpr auto notOnThisRegister = Text{924};
inline constexpr auto notSent = Text{540};
inline constexpr auto nothingImported = Text{1758};
inline constexpr auto ofAnotherModel = Text{579};
inline constexpr auto ok = Text{544};
inline constexpr auto onlyWhereSupported = Text{1134};
inline constexpr auto operationCancelled = Text{563};
inline constexpr auto operationCompleted = Text{588};
inline constexpr auto pleaseWait = Text{81};
inline constexpr auto recordNotRead = Text{693};
inline constexpr auto recordNotWritten = Text{692};
inline constexpr auto registerOffLine = Text{654};
inline constexpr auto reservedWord = Text{705};
inline constexpr auto sendingData = Text{913};
inline constexpr auto shiftStillOpen = Text{681};
inline constexpr auto toRegister = Text{319};
inline constexpr auto valuesAreWrong = Text{538};
inline constexpr auto wasCancelled = Text{640};
inline constexpr auto wrongLengthOrType = Text{741};

}  // namespace configurator::words
