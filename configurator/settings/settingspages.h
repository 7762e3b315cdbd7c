#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QTabWidget>
#include <array>
#include <map>

#include "configurator/settings/settingentries.h"

class QGridLayout;

namespace configurator {

// The six tabs of the window "Other settings". Each page has two halves: the left half shows the values that were read,
// the right half shows the new values.
class SettingsPages : public QTabWidget {
  Q_OBJECT

 public:
  enum Tab { FlagsTab, ReportsTab, ValuesTab, SlipTab, StampsTab, BrevixReportsTab };

  // Whatever the user enters is stored in `entries` at once.
  SettingsPages(const Session& session, SettingEntries& entries);

  void showEntries();
  void focusEntry(const SettingEntry& entry);  // opens the entry's page, too

  QTabWidget* flagTabs;
  QTabWidget* valueTabs;

  // The find functions return the control or the caption of the parameter `id`. null: no page shows the parameter, it
  // has no separate caption, or its control is of another type, such as a QComboBox instead of a QLineEdit.
  QLineEdit* findOldValueLineEdit(ParameterKind kind, int id) const {
    return findControl<QLineEdit>(OldSide, kind, id);
  }
  QLineEdit* findNewValueLineEdit(ParameterKind kind, int id) const {
    return findControl<QLineEdit>(NewSide, kind, id);
  }
  QCheckBox* findOldValueCheckBox(int id) const { return findControl<QCheckBox>(OldSide, ParameterKind::Flag, id); }
  QCheckBox* findNewValueCheckBox(int id) const { return findControl<QCheckBox>(NewSide, ParameterKind::Flag, id); }
  QComboBox* findOldValueComboBox(int id) const { return findControl<QComboBox>(OldSide, ParameterKind::Number, id); }
  QComboBox* findNewValueComboBox(int id) const { return findControl<QComboBox>(NewSide, ParameterKind::Number, id); }
  QLabel* findNewValueCaption(ParameterKind kind, int id) const { return widgetsOf(NewSide, kind, id).captionLabel; }
  QLabel* zReportsHeading() const { return zHeadings_[NewSide]; }

 protected:
  void keyPressEvent(QKeyEvent* event) override;

 private:
  enum PageSide { OldSide, NewSide };
  using Page = Setting::Page;
  struct SettingWidgets {
    QWidget* control = nullptr;
    QLabel* captionLabel = nullptr;  // null: a check box has its own caption, and the descriptive lines have headings
  };

  QWidget* buildPage(Page page);
  void fillRows(Page page, PageSide side, QGridLayout& grid);
  void fillReports(Page page, PageSide side, QGridLayout& grid);
  void fillDescriptiveLines(PageSide side, QGridLayout& grid);
  QWidget* buildControl(const Setting& setting, PageSide side);  // disabled until showEntries()

  SettingWidgets widgetsOf(PageSide side, ParameterKind kind, int id) const;
  template <typename Control>
  Control* findControl(PageSide side, ParameterKind kind, int id) const {
    return qobject_cast<Control*>(widgetsOf(side, kind, id).control);
  }
  template <typename Control = QWidget>
  Control& controlOf(const Setting& setting, PageSide side) const {
    return *findControl<Control>(side, setting.kind, setting.id);
  }

  PageSide sideForToolTip(const Setting& setting) const;
  void showEntry(const SettingEntry& entry, PageSide side);
  void showCaption(const SettingEntry& entry, PageSide side);
  void showEntryFault(const SettingEntry& entry);
  void focusFirstBox();  // of the current page; does nothing if the page has only check boxes
  void applyUserInput(const Setting& setting, const QString& text);
  SettingEntry& entryOf(const Setting& setting);

  const Session& session_;
  SettingEntries& entries_;
  std::array<std::map<std::pair<ParameterKind, int>, SettingWidgets>, 2> widgets_;  // by side
  std::array<QLabel*, 2> zHeadings_{};                                              // by side
};

}  // namespace configurator
