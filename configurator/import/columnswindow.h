#pragma once

#include <QCheckBox>
#include <QGroupBox>
#include <QListWidget>
#include <QPushButton>

#include "configurator/import/columnlayout.h"
#include "configurator/import/toolwindow.h"

namespace configurator {

// The column layout of a customer's file. Its own words are Italian in every language.
class ColumnsWindow : public ToolWindow {
  Q_OBJECT

 public:
  enum class ModoStrutturaCliente { Define, Import };

  ColumnsWindow(Session& session, QWidget* owner, ModoStrutturaCliente mode, ColumnLayout::Of whose);

  QGroupBox* Frame2;
  QListWidget* List1;     // the data that have no column
  QListWidget* List2;     // the columns
  QPushButton* Command1;  // from the one to the other
  QPushButton* Command2;  // and back
  QCheckBox* Check1;      // the file has a header line
  QLineEdit* Text1;       // the default department
  QPushButton* Command3;  // saves

  QGroupBox* Frame3;
  QPushButton* Command4;  // chooses a file
  QLineEdit* Text2;       // its path
  QPushButton* Command5;  // no import goes by a column layout, so it stays disabled
  QAction* C3;            // exit

 protected:
  void load() override;
  QStringList entries() const override;

 private:
  static QWidget* buildFormat();
  void buildEditor();
  void buildImport();
  bool attempt(const char* routine, const std::function<void()>& step);
  ColumnLayout chosen() const;
  void Command1_Click();
  void Command2_Click();
  void Command3_Click();
  void Command4_Click();

  const ModoStrutturaCliente mode_;
  const ColumnLayout::Of whose_;
  const QString unused_;  // marks a column without data
};

}  // namespace configurator
