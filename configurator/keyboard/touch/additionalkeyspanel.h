#pragma once

#include <QGridLayout>
#include <QGroupBox>
#include <QPushButton>

#include "configurator/keyboard/touch/choicelist.h"
#include "configurator/keyboard/touch/colourbutton.h"

namespace configurator::touch {

// Lets the user choose the functions of the additional keys. A touch register has these keys besides those on the pages
// of its keyboard.
class AdditionalKeysPanel : public QGroupBox {
  Q_OBJECT

 public:
  explicit AdditionalKeysPanel(const Session& session);

  void addChoices(const Choices& choices);
  void setFunction(int keyIndex, const Choices::Entry& function);  // the list of functions may lack it
  void selectFirstKey();

  std::vector<ColourButton*> keyButtons;
  ChoiceList* functionList;
  QPushButton* exitButton;

 Q_SIGNALS:
  // Keys count from 0. An empty text removes the function.
  void functionChanged(int keyIndex, const QString& function);

 private:
  QGridLayout* buildKeysForLargeScreen(int programmableKeyCount);
  QGridLayout* buildKeysForSmallScreen(const Texts& texts, int count);
  void selectKey(int keyIndex);
  void assignFunction(const Choices::Entry& function);  // to the selected key
  void showCaption(int keyIndex, const Choices::Entry& function) const;

  QStringList keyFunctions_;
  int selectedKey_ = 0;
};

}  // namespace configurator::touch
