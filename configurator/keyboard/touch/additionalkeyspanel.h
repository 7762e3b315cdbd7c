#pragma once

#include <QGridLayout>
#include <QGroupBox>
#include <QPushButton>

#include "configurator/keyboard/touch/choicelist.h"
#include "configurator/keyboard/touch/colourbutton.h"

namespace configurator::touch {

// The keys that stand beside the pages, as the model's screen has them, and the functions that they can have.
class AdditionalKeysPanel : public QGroupBox {
  Q_OBJECT

 public:
  explicit AdditionalKeysPanel(const Session& session);

  void setChoices(const Choices& choices);
  void setFunction(int key, const Choices::Entry& function);  // whether the list has it or not
  void selectFirst();
  void assignChosen();  // before the user goes on from the selected key

  std::vector<ColourButton*> keys;
  ChoiceList* functions;
  QPushButton* exit;

 Q_SIGNALS:
  void assigned(int key, const QString& function);  // keys count from 0; no function empties one

 private:
  QGridLayout* buildLargeScreen(int count);
  QGridLayout* buildSmallScreen(const Texts& texts, int count);
  void select(int key);
  void showCaption(int key, const Choices::Entry& function) const;

  QStringList keyFunctions_;
  std::optional<QString> chosen_;  // for the selected key
  int selectedKey_ = 0;
};

}  // namespace configurator::touch
