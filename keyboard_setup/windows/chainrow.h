#pragma once

#include <QAbstractButton>
#include <map>
#include <optional>

#include "keyboard_setup/model/rowlayout.h"

namespace keyboard_setup {

class ModuleButton;

// Shows a chain of modules as a row of pictures. The user can select a module, or click the place where a new or moved
// module is to go. The row itself never changes the chain.
class ChainRow : public QWidget {
  Q_OBJECT

 public:
  explicit ChainRow(const Chain& chain);

  QAbstractButton* button(Picture picture) const;
  const PictureInfo* focusedPicture() const;  // null: no picture has the focus
  void select(Kind module);
  void arrange();  // to be called after each change of the chain

  // Lets the picture of the module follow the pointer until the user clicks in the row. Escape or a click elsewhere
  // cancels.
  void beginPlacement(Kind module);
  void endPlacement();
  bool isPlacing() const { return draggedModule_.has_value(); }

 Q_SIGNALS:
  void keyMapRequested(Kind module);
  void menuRequested(QPoint globalPosition);
  void dropped(Kind module, int beforeIndex);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void showModule(Kind module, int leftInTwips);
  void dragTo(int x);
  bool handlePlacementClick(const QWidget& target, const QMouseEvent& event);

  const Chain& chain_;
  std::map<Picture, ModuleButton*> buttons_;
  std::optional<Kind> draggedModule_;
};

}  // namespace keyboard_setup
