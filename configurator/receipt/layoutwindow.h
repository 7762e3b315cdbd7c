#pragma once

#include <QMenu>
#include <span>

#include "configurator/receipt/entryeditor.h"
#include "configurator/receipt/entrypicker.h"
#include "configurator/receipt/lineforms.h"
#include "configurator/receipt/textforms.h"
#include "platform/controls.h"
#include "platform/window.h"

namespace configurator::receipt {

// Edits what a register prints above and below a sale. The window reads and saves this layout where the session works:
// on the register, in the open configuration or on a pen drive.
class LayoutWindow : public platform::Window {
  Q_OBJECT

 public:
  LayoutWindow(Session& session, QWidget* parent);

  QMenu* commandMenu;
  QAction* editHolidaysAction;
  QAction* editLotteryAction;
  QAction* editRecyclingAction;
  QAction* editAdditionalLinesAction;
  QAction* editPreBillAction;
  QAction* restoreAction;
  QAction* saveAction;  // sends to the register, if the session works on one
  QAction* exitAction;

  platform::Lamp* deliveryLamp;  // shows whether the register accepted the layout

  EntryPicker* receiptPicker;
  QLabel* receiptLabel;
  std::vector<EntryButton*> headerZones;
  EntryButton* saleZone;  // only a caption
  EntryButton* promotionZone;
  std::vector<EntryButton*> courtesyZones;
  Preview* headerPreview;
  Preview* promotionPreview;
  Preview* courtesyPreview;

  EntryPicker* holidayPicker;
  std::vector<EntryButton*> holidayZones;
  QPushButton* closeHolidaysButton;

  EntryPicker* lotteryPicker;
  std::vector<EntryButton*> lotteryZones;
  QPushButton* closeLotteryButton;

  TypedEditor<HeaderForm>* headerEditor;
  TypedEditor<CourtesyForm>* courtesyEditor;
  TypedEditor<PhraseForm>* phraseEditor;
  TypedEditor<LotteryForm>* lotteryEditor;
  TypedEditor<RecyclingForm>* recyclingEditor;
  TypedEditor<AdditionalLinesForm>* additionalLinesEditor;
  TypedEditor<PreBillForm>* preBillEditor;

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  void buildMenus();
  void buildEditors();
  void buildReceiptPicker();
  void buildHolidayPicker();
  void buildLotteryPicker();
  EntryPicker* buildPicker(Area area, std::vector<EntryButton*>& zones, QPushButton*& closeButton);
  QLayout* buildButtonRow();
  void addLineHelp();
  void editOnClick(EntryButton& zone, EntryEditor& editor, int entryIndex, const QString& title);

  void restoreLayout();
  void loadLayout();
  void saveLayout();
  void showPicker(EntryPicker& picker);
  void openIfAvailable(EntryEditor& editor, const QString& title, bool isAvailable);
  void openEditor(EntryEditor& editor, int entryIndex, const QString& title);
  void endLine();
  bool finishEditing();  // false: the open editor has a wrong value, and stays open
  void closeEditor();
  void updateCommands();
  bool isEditable() const;
  bool wasEditorOpenedFromMenu() const;

  Session& session_;
  Layout receiptLayout_;
  bool isLoaded_ = false;
  EntryPicker* currentPicker_ = nullptr;  // the picker that was shown last
  EntryEditor* currentEditor_ = nullptr;  // the open editor; null: no editor is open
  // Lines below the header or courtesy line that the user has just ended with Enter. What he types next goes to the
  // first of these lines.
  std::span<EntryButton* const> linesToCome_;
  QWidget* commandButtons_;  // except the button that saves, which applies the open editor first
};

}  // namespace configurator::receipt
