#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QTabWidget>
#include <array>

#include "configurator/settings/entries.h"

class QGridLayout;

namespace configurator {

// The six tabs of the other settings. Each page has the values read on its left and the new values on its right.
class SettingsPages : public QTabWidget {
  Q_OBJECT

 public:
  enum Tab { FlagsTab, ReportsTab, ValuesTab, SlipTab, StampsTab, SecondReportsTab };

  SettingsPages(const Session& session, SettingEntries& entries);  // what the user does goes into the entries at once

  void showEntries();
  void goTo(const SettingEntry& entry);  // brings its new value into view and gives it the focus

  QTabWidget* SSTab3;  // pages of flags
  QTabWidget* SSTab2;  // pages of values

  // Value read, new value.
  std::array<QCheckBox*, 42> Check3{}, Check4{};     // single switches
  std::array<QCheckBox*, 80> Check1{}, Check2{};     // reports
  std::array<QCheckBox*, 40> Check9{}, Check10{};    // reports of the second style
  std::array<QLineEdit*, 62> Text1{}, Text2{};       // 26 and 27 are the choices' places
  std::array<QComboBox*, 2> Combo1{}, Combo2{};      // date and time format
  std::array<QLabel*, 35> Label1{}, Label6{};        // captions of values and choices
  QLabel *Label4 = nullptr, *Label5 = nullptr;       // heading of the Z reports
  QGroupBox *Frame19 = nullptr, *Frame20 = nullptr;  // descriptive lines
  std::array<QListWidget*, 2> List2{};               // legend of the rounding modes

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  enum Side { ReadSide, NewSide };
  using Page = Setting::Page;

  QWidget* buildPage(Page page);
  void fillList(Page page, Side side, QGridLayout& grid);
  void fillReports(Page page, Side side, QGridLayout& grid);
  void fillLines(Side side, QGridLayout& grid);
  void addRoundingLegend(Side side, QGridLayout& grid);
  QWidget* buildControl(const Setting& setting, Side side);

  QCheckBox*& switchOf(const Setting& setting, Side side);
  QLineEdit*& boxOf(const Setting& setting, Side side);
  QComboBox*& choiceOf(const Setting& setting, Side side);
  QLabel*& labelOf(const Setting& setting, Side side);
  QWidget* controlOf(const Setting& setting, Side side);

  Side sideOfHint(const Setting& setting) const;
  void showEntry(const SettingEntry& entry, Side side);
  void showCaption(const SettingEntry& entry, Side side);
  void showColours(const SettingEntry& entry);
  void enter(const Setting& setting, const QString& text);
  SettingEntry& entryOf(const Setting& setting);

  const Session& session_;
  SettingEntries& entries_;
};

}  // namespace configurator
