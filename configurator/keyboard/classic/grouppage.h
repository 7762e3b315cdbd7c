#pragma once

#include <QGroupBox>
#include <QLineEdit>
#include <QListWidget>
#include <QRadioButton>

#include "configurator/keyboard/classic/keybutton.h"
#include "configurator/keyboard/classic/legendpicture.h"
#include "platform/controls.h"

namespace configurator::classic {

// Shows the keys of one group and, unless their functions are fixed, the lists from which the user chooses a function.
class GroupPage : public QWidget {
  Q_OBJECT

 public:
  GroupPage(const Session& session, const Keyboard& keyboard, KeyTable& table);

  void fillFunctionLists(const QStringList& lines);
  void setPicture(const QPixmap& picture);
  void showKeys();  // must be called when the table was read again
  void focusFunctionList();

  struct LayerControls {
    std::vector<KeyButton*> keyButtons;
    QListWidget* functionList = nullptr;  // in View::OneLayer, both layers share this list and the box below
    QLineEdit* functionEdit = nullptr;    // what the selected key does
    int selectedKey = -1;                 // -1: no key is selected
  };
  ByLayer<LayerControls> layerControls;
  ByLayer<QRadioButton*> layerButtons{};  // only in View::OneLayer
  platform::Lamp* layerLamp = nullptr;    // has the colour of the layer that is shown
  QLabel* pictureLabel = nullptr;
  LegendPicture* legendPicture = nullptr;

 Q_SIGNALS:
  void assignmentRequested();

 private:
  QLayout* buildSwitchableLayers();
  QLayout* buildLayersSideBySide();
  QLayout* buildLayersVertically();
  QLayout* buildFKeys();
  QLayout* buildPcKeyboardPicture(const Keyboard& keyboard);
  QWidget* buildLayerChoice();
  QGroupBox* buildEmptyLayerFrame(Layer layer) const;
  QWidget* buildKeys(Layer layer, QSize keySize);
  QWidget* buildFunctionList(Layer layer);
  QWidget* buildFunctionEdit(Layer layer);
  QLabel* makeLabel(Text text) const;

  void showLayer(Layer layer);
  void selectKey(Layer layer, int keyIndex);
  void assignFunction(Layer layer);
  void showFunction(Layer layer);

  const Session& session_;
  KeyTable& table_;
  // All lines of the function list. The line with index 7 is for the function with the code 7.
  QStringList functionLines_;
  ByLayer<QGroupBox*> layerFrames_{};
  std::optional<Layer> shownLayer_;  // nullopt except in View::OneLayer
};

}  // namespace configurator::classic
