#include "platform/record.h"

#include <QtEndian>
#include <algorithm>

#include "platform/ansi.h"
#include "platform/errors.h"

namespace platform {
namespace {

void checkRange(const QByteArray& bytes, qsizetype offset, qsizetype width) {
  if (offset < 0 || width < 0 || offset > bytes.size() - width)
    throw RunTimeError(ErrorNumber::OutOfRange);
}

template <typename Number>
Number numberAt(const QByteArray& bytes, qsizetype offset) {
  checkRange(bytes, offset, sizeof(Number));
  return qFromLittleEndian<Number>(bytes.constData() + offset);
}

template <typename Number>
void setNumberAt(QByteArray& bytes, qsizetype offset, Number value) {
  checkRange(bytes, offset, sizeof(Number));
  qToLittleEndian(value, bytes.data() + offset);
}

}  // namespace

QString Record::paddedText(qsizetype offset, qsizetype width) const {
  checkRange(bytes_, offset, width);
  QString text = fromAnsi(QByteArrayView(bytes_).sliced(offset, width));
  std::ranges::replace(text, QChar::Null, u' ');
  return text;
}

QString Record::text(qsizetype offset, qsizetype width) const {
  checkRange(bytes_, offset, width);
  const auto isPadding = [](char byte) { return byte == ' ' || byte == '\0'; };
  while (width > 0 && isPadding(bytes_[offset + width - 1]))
    --width;
  return width == 0 ? QString() : paddedText(offset, width);
}

void Record::setText(qsizetype offset, qsizetype width, QStringView text) {
  checkRange(bytes_, offset, width);
  char* const field = bytes_.data() + offset;
  std::fill_n(field, width, ' ');
  if (!text.isEmpty())
    std::ranges::copy(toAnsi(text.left(width)), field);
}

qint16 Record::word(qsizetype offset) const {
  return numberAt<qint16>(bytes_, offset);
}

void Record::setWord(qsizetype offset, qint16 value) {
  setNumberAt(bytes_, offset, value);
}

double Record::real(qsizetype offset) const {
  return numberAt<double>(bytes_, offset);
}

void Record::setReal(qsizetype offset, double value) {
  setNumberAt(bytes_, offset, value);
}

}  // namespace platform
