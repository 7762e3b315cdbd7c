#pragma once

#include <optional>

#include "configurator/keyboard/touch/colourbutton.h"
#include "configurator/keyboard/touch/pagelayout.h"

namespace configurator::touch {

// Shows a page of keys: a button for each position, and a marker around one of them. Used by the editor, its edit panel
// and its move panel.
class KeyGrid : public QWidget {
  Q_OBJECT

 public:
  struct Area {
    int position;
    KeySize size;
    bool operator==(const Area&) const = default;
  };

  KeyGrid(int positionCount, const QSize& minKeySize, QWidget* parent = nullptr);

  int positionCount() const { return static_cast<int>(buttons_.size()); }
  ColourButton* button(int position) const { return buttons_.at(static_cast<std::size_t>(position)); }
  KeySize sizeAt(int position) const { return pageLayout_.at(position).size; }

  void setPageLayout(const PageLayout& pageLayout);  // the caller sets the keys' looks
  void setMarker(std::optional<Area> marker);
  std::optional<Area> marker() const { return marker_; }

 Q_SIGNALS:
  void clicked(int position);

 protected:
  void resizeEvent(QResizeEvent* event) override;
  void paintEvent(QPaintEvent* event) override;

 private:
  QRect rectOf(const Area& area) const;
  void placeKeys();

  std::vector<ColourButton*> buttons_;
  PageLayout pageLayout_;
  std::optional<Area> marker_;
};

}  // namespace configurator::touch
