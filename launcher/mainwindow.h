#pragma once

#include <QActionGroup>
#include <QCommandLinkButton>
#include <QGridLayout>
#include <QLabel>
#include <QMenu>
#include <QPushButton>
#include <QStackedWidget>
#include <QToolButton>

#include "common/languagefile.h"
#include "launcher/machines.h"
#include "launcher/texts.h"
#include "platform/window.h"

namespace launcher {

// The way into the suite: language, machine, and the tools of that machine.
class Main : public platform::Window {
  Q_OBJECT

 public:
  explicit Main(QWidget* parent = nullptr);

  QMenu* configurationMenu;
  QAction* portProgramAction;
  QMenu* machineMenu;
  QAction* exitAction;

  QLabel* Label2;       // heading
  QPushButton* Label3;  // the chosen machine; opens the machine menu
  std::array<QCommandLinkButton*, TabellaMacchine::ToolCount> Command1;
  QLabel* Label4;                        // how the register is reached
  std::array<QToolButton*, 5> Command2;  // the languages

 protected:
  void load() override;
  void exitCommand() override;
  bool keyPreview(QKeyEvent* event) override;

 private:
  void buildMenus();
  QWidget* buildPicture();
  QWidget* buildTools();
  QWidget* buildLanguages();

  void INIZIALIZZAMENU(bool first);
  void showTexts();
  void chooseMachine(int type);
  void MostraStrumenti(const QString& name);
  void RiselezionaMacchina();
  void chooseLanguage(common::Language language);
  void UPDATEFILELINGUAGGI();
  void LEGGIFILECONFIGURAZIONE(const QString& path);

  void startTool(const Tool& tool, const QString& argument, const QString& caption);
  void startPortProgram();
  void freeLogoMode();
  void ESEGUIPROGRAMMA(const Tool& tool, const QString& argument);

  int TipoMacchina = 0;  // 0: none chosen
  common::LanguageFile languages_;
  TabellaMacchine table_;
  const Texts* texts_ = &designTexts;

  QActionGroup* machineActions_;
  QStackedWidget* pages_;  // the tools, or the name of the one that runs
  QLabel* running_;
  QStackedWidget* toolPages_;  // the tools of the machine, or the request to choose one
  QGridLayout* toolGrid_;
  QLabel* request_;
};

}  // namespace launcher
