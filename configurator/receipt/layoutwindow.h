#pragma once

#include <QMenu>

#include "configurator/receipt/editframe.h"
#include "configurator/receipt/lineforms.h"
#include "configurator/receipt/panel.h"
#include "configurator/receipt/textforms.h"
#include "platform/window.h"

namespace configurator::receipt {

// The editor of what is printed above and below a sale: on the register, in the open configuration or on a pen drive.
class LayoutWindow : public platform::Window {
  Q_OBJECT

 public:
  LayoutWindow(Session& session, QWidget* owner);

  QMenu* C1;
  QAction* C11;  // holidays
  QAction* C14;  // variable messages
  QAction* C15;  // RAEE
  QAction* C16;  // additional header lines
  QAction* C17;  // pre-bill header
  QAction* C13;  // restore
  QAction* C12;  // save or send
  QAction* C2;   // help
  QAction* C3;   // exit

  Panel* Frame7;  // the receipt
  QLabel* Picture2;
  std::vector<Zone*> Text1;  // header lines
  Zone* Text3;               // the sale itself
  Zone* Text2;               // promotional message
  std::vector<Zone*> Text4;  // courtesy lines
  Preview* Frame2;           // of a header line
  Preview* Frame3;           // of the promotional message
  Preview* Frame4;           // of a courtesy line

  Panel* Frame6;  // the holidays
  std::vector<Zone*> Text9;
  Preview* Frame8;
  QPushButton* Command4;  // back to the receipt

  Panel* Frame20;  // the variable messages
  std::vector<Zone*> Text13;
  Preview* Frame21;
  QPushButton* Command9;  // back to the receipt

  FrameOf<HeaderForm>* Frame5;
  FrameOf<CourtesyForm>* Frame17;
  FrameOf<PhraseForm>* Frame11;
  FrameOf<VariableForm>* Frame23;
  FrameOf<RaeeForm>* Frame25;
  FrameOf<AdditionalForm>* Frame26;
  FrameOf<PreBillForm>* Frame27;

 protected:
  void load() override;
  void exitCommand() override;

 private:
  void buildMenus();
  void buildFrames();
  void buildReceipt();
  void buildHolidays();
  void buildVariableMessages();
  Panel* buildListPanel(Area area, std::vector<Zone*>& zones, QPushButton*& close);
  QLayout* buildFooter();
  void showLineHelp();
  void editOnClick(Zone& zone, EditFrame& frame, int entry, const QString& title);

  void C13_Click();
  void read();
  void C12_Click();
  void showPanel(Panel& panel);
  void openSpecial(EditFrame& frame, const QString& title, bool isOffered);
  void open(EditFrame& frame, int entry, const QString& title);
  void closeFrame();
  void enableCommands();
  bool mayChange() const;
  bool isSpecialFrameOpen() const;

  Session& session_;
  Layout layout_;
  bool isRead_ = false;
  Panel* panel_ = nullptr;      // in front
  EditFrame* frame_ = nullptr;  // that is open
  QWidget* commands_;
};

}  // namespace configurator::receipt
