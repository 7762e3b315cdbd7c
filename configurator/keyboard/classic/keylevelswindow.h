#pragma once

#include <QGroupBox>
#include <QPushButton>
#include <QRadioButton>

#include "configurator/keyboard/classic/keytables.h"
#include "platform/window.h"

namespace configurator::classic {

// Who may use which key of a group. The table changes only when the user confirms.
class KeyLevelsWindow : public platform::Window {
  Q_OBJECT

 public:
  KeyLevelsWindow(const Session& session, KeyTable& table, QWidget* owner);

  QGroupBox* Frame1;                   // titled with the layer that is shown
  std::vector<QPushButton*> Command1;  // a key's level
  ByLayer<QRadioButton*> Option1{};
  QPushButton* Command2;  // exit
  QPushButton* Command3;  // confirm
  QPushButton* Command4;  // all to supervisor
  QPushButton* Command5;  // all to cashier
  QPushButton* Command6;  // all to operator

 protected:
  void exitCommand() override;

 private:
  QWidget* buildKeys();
  void DISPONITASTIA(QWidget& board);
  void placeOnPcKeyboard(QWidget& board);
  QLayout* buildPanel();
  QWidget* buildLegend() const;
  QPushButton* buildSetAll(Text caption, Text tip, QChar level);

  void Option1_Click(Layer layer);
  void Command1_Click(int index);
  void Command3_Click();
  void INSERISCILIVELLINEITASTI();

  const Session& session_;
  KeyTable& table_;
  ByLayer<QString> CopiaLivelli;
  Layer layer_ = Normale;
};

}  // namespace configurator::classic
