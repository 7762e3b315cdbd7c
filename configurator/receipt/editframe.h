#pragma once

#include <QListWidget>
#include <QPushButton>

#include "configurator/receipt/checks.h"
#include "configurator/receipt/form.h"

namespace configurator::receipt {

// A form with its help and its two buttons. It works on a copy of the layout, which is worth having once it passed.
class EditFrame : public QGroupBox {
  Q_OBJECT

 public:
  EditFrame(const Session& session, Form* form, Check check, const QString& applyCaption);

  void open(const Layout& layout, int entry, const QString& title, bool mayApply);
  bool holdsTyped();  // what closing it would lose

  void showHelp(const QStringList& lines, const QFont& font);
  void showHelp(const QPixmap& picture);

  QPushButton* const apply;
  QPushButton* const cancel;
  QListWidget* const helpList;
  QLabel* const helpPicture;

 Q_SIGNALS:
  void applied(const configurator::receipt::Layout& layout);
  void closed();  // either way

 private:
  void applyIfRight();

  const Session& session_;
  Form* form_;
  Check check_;
  QWidget* help_;
  Layout draft_;
  Layout untouched_;  // as the form first showed it
  int entry_ = 0;
};

template <typename ItsForm>
class FrameOf : public EditFrame {
 public:
  FrameOf(const Session& session, ItsForm* boxes, Check check, const QString& applyCaption)
      : EditFrame(session, boxes, check, applyCaption), form(*boxes) {}

  ItsForm& form;
};

}  // namespace configurator::receipt
