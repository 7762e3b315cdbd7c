#pragma once

#include <QGroupBox>
#include <QLineEdit>
#include <QListWidget>
#include <QRadioButton>

#include "configurator/keyboard/classic/keybutton.h"
#include "configurator/keyboard/classic/legendpicture.h"
#include "platform/controls.h"

namespace configurator::classic {

// The keys of one group, with the lists from which they get their functions.
class GroupPage : public QWidget {
  Q_OBJECT

 public:
  GroupPage(const Session& session, const Keyboard& keyboard, KeyTable& table);

  void setFunctions(const QStringList& lines);
  void setPicture(const QPixmap& picture);
  void showTable();  // after it was loaded
  void focusKeys();

  struct LayerControls {
    std::vector<KeyButton*> keys;
    QListWidget* list = nullptr;  // both layers may share it, and the text
    QLineEdit* text = nullptr;    // what the selected key does
    int IndiceTasto = -1;         // the selected key
    QString TestoTasto;
  };
  ByLayer<LayerControls> layers;
  ByLayer<QRadioButton*> Option1{};   // where one layer is shown at a time
  platform::Lamp* Shape21 = nullptr;  // has that layer's colour
  QLabel* Picture1 = nullptr;
  LegendPicture* Image1 = nullptr;

 Q_SIGNALS:
  void functionChosen();

 private:
  QLayout* buildOneLayer();
  QLayout* buildSideBySide();
  QLayout* buildStacked();
  QLayout* buildFunctionKeys();
  QLayout* buildPcKeyboard(const Keyboard& keyboard);
  QWidget* buildLayerChoice();
  QGroupBox* buildFrame(Layer layer) const;
  QWidget* buildKeys(Layer layer, QSize size);
  QWidget* buildList(Layer layer);
  QWidget* buildText(Layer layer);
  QLabel* label(Text text) const;

  void Option1_Click(Layer layer);
  void select(Layer layer, int index);
  void List_DblClick(Layer layer);
  void showText(Layer layer, const QString& text);

  const Session& session_;
  KeyTable& table_;
  ByLayer<QGroupBox*> frames_{};
  std::optional<Layer> StratoAttivo;  // none: both are shown
};

}  // namespace configurator::classic
