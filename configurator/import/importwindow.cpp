#include "configurator/import/importwindow.h"

#include <QMenuBar>
#include <QVBoxLayout>

#include "configurator/core/commandwords.h"
#include "configurator/shell/discarding.h"
#include "configurator/shell/helpwindow.h"
#include "platform/controls.h"

namespace configurator {

ImportWindow::ImportWindow(Session& session, QWidget* parent, const QString& title, const char* icon)
    : Window(Border::Dialog, parent), session_(session), texts_(session.texts) {
  setWindowTitle(title);
  setWindowIcon(platform::icon(icon));
}

void ImportWindow::addHelp(const QString& page) {
  configurator::addHelp(session_, *this, page);
}

QAction* ImportWindow::addExit() {
  return addExit(texts_[words::exit]);
}

QAction* ImportWindow::addExit(const QString& caption) {
  return menuBar()->addAction(caption, this, &ImportWindow::requestClose);
}

void ImportWindow::handleCloseRequest() {
  if (enteredValues() == unmodifiedValues_ || confirmLeavingUnsaved(texts_))
    closeWithoutAsking();
}

void ImportWindow::setContent(QLayout* layout) {
  layout->setContentsMargins(12, 12, 12, 12);
  layout->setSpacing(10);
  auto* content = new QWidget;
  content->setLayout(layout);
  setCentralWidget(content);
}

QBoxLayout* ImportWindow::verticalLayout(std::initializer_list<QWidget*> controls) {
  auto* layout = new QVBoxLayout;
  layout->setSpacing(6);
  for (QWidget* control : controls)
    layout->addWidget(control);
  return layout;
}

QLineEdit* ImportWindow::readOnlyEdit() {
  auto* edit = new QLineEdit;
  edit->setReadOnly(true);
  edit->setFocusPolicy(Qt::ClickFocus);
  platform::setBackground(*edit, platform::colours::lightGrey);
  return edit;
}

}  // namespace configurator
