#pragma once

#include <QString>

#include "common/settings.h"
#include "devices/channel.h"

namespace logo_loader {

struct Text {
  int row;
};

inline constexpr auto pictureCountCaption = Text{113};
inline constexpr auto loadingInProgress = Text{222};
inline constexpr auto warningTitle = Text{226};
inline constexpr auto settingError = Text{232};
inline constexpr auto wholeNumberNeeded = Text{257};
inline constexpr auto helpCaption = Text{288};

class Texts {
 public:
  explicit Texts(common::Language language);

  QString textAt(int row) const;  // empty if the row has no words; throws OutOfRange outside 0 to 300
  QString operator[](Text text) const { return textAt(text.row); }
  // Returns `text`. If `result` is Answer::Busy, returns a text that says that the register is busy.
  QString failureText(devices::ResultCode result, Text text) const;
  QString withResult(Text text, devices::ResultCode result) const;
  QString helpFilePath() const;

 private:
  std::size_t column_;
};

}  // namespace logo_loader
