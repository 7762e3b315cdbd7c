#pragma once

#include <QStringList>
#include <optional>
#include <vector>

#include "simulator/memory/result.h"

namespace simulator {

// The printer's store of logos and QR code texts, and what it has printed of them.
class Pictures {
 public:
  struct Picture {
    int width = 0;
    int height = 0;
    QByteArray raster = {};  // rows from the top, one bit a dot
    QString text = {};       // of a QR code, which has no raster
  };

  // Carries out a call from a program's PrinterControl, and returns the result code.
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
