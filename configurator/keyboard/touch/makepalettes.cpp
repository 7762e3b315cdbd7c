#include <QColor>
#include <QCoreApplication>
#include <cmath>
#include <iostream>

#include "configurator/keyboard/touch/palettefiles.h"
#include "platform/errors.h"
#include "platform/program.h"
#include "platform/textfile.h"

// Makes the colours that the touch keyboard editor offers: ten rows from light to dark, each a grey and nine hues.
namespace {

constexpr int rowCount = 10;
constexpr float hues[] = {0, 26, 48, 88, 140, 182, 214, 268, 322};

struct Palette {
  const char* file;
  float saturation;
  float maxLightness;
  float minLightness;
};

// The large screen darkens a key towards the bottom, and the small screen lightens the top. Therefore the palette of
// the large screen is lighter.
constexpr Palette palettes[] = {
    {configurator::touch::largeScreenPalette, 0.78F, 0.92F, 0.26F},
    {configurator::touch::smallScreenPalette, 0.70F, 0.84F, 0.18F},
};

// Black or white, whichever has the greater contrast.
QColor textColourOn(const QColor& colour) {
  const auto toLinear = [](float channel) { return std::pow(channel, 2.2F); };
  const float luminance =
      0.2126F * toLinear(colour.redF()) + 0.7152F * toLinear(colour.greenF()) + 0.0722F * toLinear(colour.blueF());
  return luminance > 0.18F ? Qt::black : Qt::white;
}

QString paletteLine(const QColor& background) {
  const auto channels = [](const QColor& colour) {
    return QStringLiteral("%1;%2;%3").arg(colour.red()).arg(colour.green()).arg(colour.blue());
  };
  return channels(background) + ';' + channels(textColourOn(background));
}

QStringList paletteLines(const Palette& palette) {
  QStringList lines;
  for (int row = 0; row < rowCount; ++row) {
    const float darkness = static_cast<float>(row) / (rowCount - 1);
    lines += paletteLine(QColor::fromHslF(0, 0, 1 - darkness));
    for (const float hue : hues)
      lines += paletteLine(QColor::fromHslF(hue / 360, palette.saturation,
                                            std::lerp(palette.maxLightness, palette.minLightness, darkness)));
  }
  return lines;
}

}  // namespace

int main(int argc, char** argv) {
  const QCoreApplication application(argc, argv);
  try {
    for (const Palette& palette : palettes)
      platform::writeLines(platform::commandLineArguments() + '/' + palette.file, paletteLines(palette));
    return 0;
  } catch (const platform::RunTimeError& error) {
    std::cerr << "make_touch_palettes FOLDER: " << error.what() << std::endl;
    return 1;
  }
}
