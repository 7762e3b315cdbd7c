#pragma once

#include "common/messagetable.h"
#include "common/settings.h"

namespace memory_tools {

// The numbers of the texts in the message table.
enum class Message {
  UploadMenu = 101,
  DownloadMenu = 102,
  Exit = 103,
  ConfirmFile = 110,
  UploadTitle = 111,
  StartUpload = 112,
  Help = 113,
  ChosenFile = 114,
  Uploading = 115,
  DownloadTitle = 120,
  StartDownload = 121,
  Downloading = 122,
  UnusableFile = 132,
  NoEntryForModel = 133,
  WithVersion = 134,
  NothingMoved = 135,
  LinkFailed = 136,
  NotConnected = 137,
  Downloaded = 138,
  Uploaded = 139,
  WrongChecksum = 140,
  FrameTitle = 141,
  HalfWritten = 142,
  DiscardImage = 143,
  Busy = 144,
  OtherFirmware = 145,
  NotSavedYet = 146,
  PortAccess = 147,
};

struct Texts {
  common::MessageTable messages;

  QString operator[](Message message) const { return messages.message(static_cast<int>(message)); }
  bool isItalian() const { return messages.language() == u"ITA"; }
  void openHelpFile() const;
};

struct Settings {
  Texts texts;
  common::PortSettings port;
};

// Reads the suite's settings and the program's texts. Tells the user about faults in the files. Ends the program if
// there is no usable message table.
Settings loadSettings();

}  // namespace memory_tools
