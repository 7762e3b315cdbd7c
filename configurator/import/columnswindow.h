#pragma once

#include <QCheckBox>
#include <QGroupBox>
#include <QListWidget>
#include <QPushButton>

#include "configurator/import/columnlayout.h"
#include "configurator/import/importwindow.h"

namespace configurator {

// Edits the column layout of a list of articles. Most of the window's texts are Italian, whatever language the user has
// chosen.
class ColumnsWindow : public ImportWindow {
  Q_OBJECT

 public:
  enum class Mode { Define, Import };

  ColumnsWindow(Session& session, QWidget* owner, Mode mode, ColumnLayout::Of whose);

  QGroupBox* structure;
  QListWidget* unplaced;  // kinds of data that have no column yet
  QListWidget* columns;
  QPushButton* insert;
  QPushButton* remove;
  QCheckBox* hasHeader;
  QLineEdit* department;  // the default department
  QPushButton* save;

  QGroupBox* fileImport;
  QPushButton* chooseFile;
  QLineEdit* file;
  QPushButton* importFile;  // stays disabled, as no import uses a column layout

 protected:
  void prepareToShow() override;
  QStringList enteredValues() const override;

 private:
  static QWidget* buildUnusedFormatSample();
  void buildEditor();
  void buildImport();
  bool attempt(const char* routine, const std::function<void()>& step);
  ColumnLayout chosen() const;
  void appendChosenColumn();
  void removeColumn();
  void saveColumns();
  void chooseArticleFile();

  const Mode mode_;
  const ColumnLayout::Of whose_;
  const QString unused_;  // marks a column without data
};

}  // namespace configurator
