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
  struct Frame {
    KeyTable* table;
    GroupPage* page = nullptr;
    QRadioButton* Option2 = nullptr;    // shows it, where there are several
    QPushButton* Command2 = nullptr;    // save, or send
    QPushButton* Command4 = nullptr;    // restore
    QPushButton* Command21 = nullptr;   // permission levels
    platform::Lamp* Shape20 = nullptr;  // how the last sending ended
  };
  std::vector<Frame> frames;  // in the order of VarianteTastiera: a printer's PC keyboard, its 24 keys, its 60 keys
  QAction* C2;                // help
  QAction* C3;                // exit

 protected:
  void load() override;
  void exitCommand() override;

 private:
  void buildFrames();
  QLayout* buildVariants();
  QWidget* buildFrame(Frame& frame);
  QLayout* buildCommands(Frame& frame);
  QString titleOf(const KeyGroup& group) const;

  void Form_Load();
  void C11_Click();
  bool readFile(const KeyGroup* GruppoDaRipristinare);
  void showTables();
  void Command2_Click(Frame& frame);
  void send(Frame& frame);
  void Command4_Click(Frame& frame);
  bool areSaved() const;
  void showUnsaved();

  bool onFile(const char* routine, const std::function<void()>& work);
  void reportHandler(const platform::RunTimeError& error, const QString& handler, bool named);

  Session& session_;
  const Keyboard* const keyboard_;  // null: the model has none
  KeyTables tables_;
  QStackedWidget* pages_ = nullptr;
};

}  // namespace configurator::classic
