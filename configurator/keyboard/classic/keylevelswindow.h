#pragma once

#include <QGroupBox>
#include <QPushButton>
#include <QRadioButton>

#include "configurator/keyboard/classic/keytables.h"
#include "platform/window.h"

namespace configurator::classic {

// Lets the user say who may use which key of a group. The table changes only when he confirms.
class KeyLevelsWindow : public platform::Window {
  Q_OBJECT

 public:
  KeyLevelsWindow(const Session& session, KeyTable& table, QWidget* parent);

  QGroupBox* layerFrame;  // titled with the layer that is shown
  std::vector<QPushButton*> levelButtons;
  ByLayer<QRadioButton*> layerButtons{};
  QPushButton* exitButton;
  QPushButton* confirmButton;
  QPushButton* allToSupervisorButton;
  QPushButton* allToCashierButton;
  QPushButton* allToOperatorButton;

 protected:
  void handleCloseRequest() override;
  bool filterKeyPress(QKeyEvent* event) override;

 private:
  QWidget* buildKeys();
  void placeButtonsOnGrid(QWidget& container);
  void placeButtonsOnPcKeyboard(QWidget& container);
  QLayout* buildPanel();
  QWidget* buildLegend() const;
  QPushButton* buildSetAllButton(Text caption, Text tip, QChar level);

  void showLayer(Layer layer);
  void switchKeyToNextLevel(int keyIndex);
  void applyAndClose();
  void showPermissionLevels();

  const Session& session_;
  KeyTable& table_;
  ByLayer<QString> levels_;
  Layer layer_ = Normal;
};

}  // namespace configurator::classic
