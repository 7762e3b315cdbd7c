#include "configurator/keyboard/touch/pagelayout.h"

#include "platform/numbers.h"

namespace configurator::touch {
namespace {

constexpr auto keyPosition = Text{795};
constexpr Text sizeNames[] = {Text{22}, Text{20}, Text{21}, Text{19}};  // in the order of KeySize

bool isOnPage(const Key& key, int page, int positionCount) {
  return key.pageNumber() == page && key.positionIndex() >= 0 && key.positionIndex() < positionCount;
}

// Whether the user is told that a key is shown in standard size because its own size does not fit. He is not told of a
// large key outside the first column that only reaches into the area of a neighbour, without covering the neighbour's
// top left corner.
bool shouldReportOversize(PageLayout::Fit fit, int positionIndex, KeySize size) {
  return fit != PageLayout::Fit::Overlaps || size != KeySize::Large || positionIndex % pageColumnCount == 0;
}

}  // namespace

Text nameOf(KeySize size) {
  return sizeNames[static_cast<int>(size)];
}

Positions coveredPositions(int positionIndex, KeySize size, int positionCount) {
  const int columnCount = std::min(columnSpan(size), pageColumnCount - positionIndex % pageColumnCount);
  Positions result;
  for (int row = 0; row < rowSpan(size); ++row)
    for (int column = 0; column < columnCount; ++column)
      if (const int position = positionIndex + row * pageColumnCount + column; position < positionCount)
        result.set(position);
  return result;
}

bool fitsOnPage(int positionIndex, KeySize size, int positionCount) {
  return std::cmp_equal(coveredPositions(positionIndex, size, positionCount).count(), columnSpan(size) * rowSpan(size));
}

PageLayout::Fit PageLayout::fit(int position, KeySize size) const {
  if (!fitsOnPage(position, size, positionCount()))
    return Fit::OverBorder;
  const Positions neededPositions = coveredPositions(position, size, positionCount()).reset(position);
  Fit result = Fit::Fits;
  for (int other = 0; other < positionCount(); ++other) {
    if (other == position || at(other).slot == 0)
      continue;
    if (neededPositions[other])
      return Fit::CoversKey;
    if ((neededPositions & coveredPositions(other, at(other).size, positionCount())).any())
      result = Fit::Overlaps;
  }
  return result;
}

int PageLayout::positionOfKeyAt(int position) const {
  for (int other = 0; other < position && at(position).slot == 0; ++other)
    if (coveredPositions(other, at(other).size, positionCount())[position])
      return other;
  return position;
}

PageLayout layoutOf(const Keyboard& keyboard, int page, int positionCount) {
  PageLayout layout{.cells = std::vector<PageLayout::Cell>(positionCount), .oversizedKeys = {}};
  for (int slot = 1; slot <= keyboard.slotCount(); ++slot) {
    const Key& key = keyboard.key(slot);
    if (!isOnPage(key, page, positionCount))
      continue;
    const int position = static_cast<int>(key.positionIndex());
    const PageLayout::Fit fit = layout.fit(position, key.size());
    const bool fits = fit == PageLayout::Fit::Fits;
    layout.cells[position] = {slot, fits ? key.size() : KeySize::Standard};
    if (!fits && shouldReportOversize(fit, position, key.size()))
      layout.oversizedKeys.push_back({position, key.size()});
  }
  return layout;
}

QString oversizedKeyLines(const Texts& texts, const PageLayout& layout) {
  QString lines;
  for (const auto& [position, size] : layout.oversizedKeys)
    lines += texts.trimmed(keyPosition) + " :" + platform::withLeadingBlank(position + 1) + "    " +
             texts.trimmed(nameOf(size)) + (size == KeySize::Large ? "    \n" : "\n");
  return lines;
}

Positions positionsOfOtherKeys(const Keyboard& keyboard, int page, int positionCount, int position) {
  Positions result;
  for (const Key& key : keyboard.keys)
    if (isOnPage(key, page, positionCount) && key.positionIndex() != position)
      result |= coveredPositions(static_cast<int>(key.positionIndex()), key.size(), positionCount);
  return result;
}

}  // namespace configurator::touch
