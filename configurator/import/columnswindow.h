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

  ColumnsWindow(Session& session, QWidget* parent, Mode mode, ColumnLayout::Source source);

  QGroupBox* editorGroup;
  QListWidget* dataTypeList;  // kinds of data that have no column yet
  QListWidget* columnList;
  QPushButton* insertButton;
  QPushButton* removeButton;
  QCheckBox* headerBox;
  QLineEdit* departmentEdit;  // the default department
  QPushButton* saveButton;

  QGroupBox* importGroup;
  QPushButton* chooseFileButton;
  QLineEdit* fileEdit;
  QPushButton* importFileButton;  // stays disabled, as no import uses a column layout

 protected:
  void prepareToShow() override;
  QStringList enteredValues() const override;

 private:
  static QWidget* buildFormatGroup();
  void buildEditorGroup();
  void buildImportGroup();
  bool attempt(const char* routine, const std::function<void()>& body);
  ColumnLayout enteredLayout() const;
  void appendChosenColumn();
  void removeColumn();
  void saveColumns();
  void chooseArticleFile();

  const Mode mode_;
  const ColumnLayout::Source source_;
  const QString unusedCaption_;  // marks a column without data
};

}  // namespace configurator
