#pragma once

#include <QStringList>
#include <optional>
#include <vector>

#include "simulator/memory/result.h"

namespace simulator {

// The logos and QR code texts that are stored in the printer, and a log of those that it has printed.
class Pictures {
 public:
  struct Picture {
    int width = 0;
    int height = 0;
    QByteArray raster = {};  // rows from the top, one bit a dot
    QString text = {};       // of a QR code, which has no raster
  };

  // Programs control the printer by calls such as PrintPicture (see devices/calls.h). execute() carries out the call
  // whose name and arguments are in `call`, stores the values that it returns in `results`, and returns the result
  // code.
  Result execute(const QStringList& call, QStringList& results);
  Result storeQrText(const QString& text);

  std::vector<Picture> storedPictures;
  QStringList printLog;  // "picture 2, centre, receipt"
  std::size_t capacity = 20;
  QString stationsCode = QStringLiteral("1");  // "2": there is no journal

 private:
  Result beginPicture(int height, int width, bool deleteStored);
  Result storeBlock(bool isLast, const QByteArray& block);
  Result printPicture(int number, int position, int station);

  std::optional<Picture> pendingPicture_;
};

}  // namespace simulator
