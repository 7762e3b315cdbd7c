#pragma once

#include <QStackedWidget>

#include "configurator/keyboard/classic/grouppage.h"
#include "platform/errors.h"
#include "platform/window.h"

namespace configurator::classic {

// The editor of the push-button keyboards, on the register or on the open configuration.
class KeyboardWindow : public platform::Window {
  Q_OBJECT

 public:
  explicit KeyboardWindow(Session& session, QWidget* owner = nullptr);

  // A key group's page and commands.
  struct Variant {
    KeyTable* table;
    GroupPage* page = nullptr;
    QRadioButton* choice = nullptr;  // shows it, where there are several
    QPushButton* save = nullptr;     // or sends
    QPushButton* restore = nullptr;
    QPushButton* editLevels = nullptr;
    platform::Lamp* resultLamp = nullptr;  // how the last sending ended
  };
  std::vector<Variant> variants;  // in this order: a printer's PC keyboard, its 24 keys, its 60 keys
  QAction* help;
  QAction* exit;

 protected:
  void load() override;
  void exitCommand() override;

 private:
  void buildVariants();
  QLayout* buildVariantChoice();
  QWidget* buildVariant(Variant& variant);
  QLayout* buildCommands(Variant& variant);
  QString titleOf(const KeyGroup& group) const;

  void loadKeyboard();
  void readKeys();
  bool readFile(const KeyGroup* wanted);
  void showTables();
  void saveKeys(Variant& variant);
  void sendKeys(Variant& variant);
  void restoreKeys(Variant& variant);
  bool isChanged() const;
  void showUnsaved();

  bool attempt(const char* routine, const std::function<void()>& work);
  void reportHandler(const platform::RunTimeError& error, const QString& handler, bool named);

  Session& session_;
  const Keyboard* const keyboard_;  // null: the model has none
  KeyTables tables_;
  QStackedWidget* pages_ = nullptr;
};

}  // namespace configurator::classic
