#pragma once

#include <QAbstractButton>
#include <QVBoxLayout>
#include <map>

#include "configurator/receipt/entryform.h"

namespace configurator::receipt {

// A line or message of the receipt that the user can point at and click.
class EntryButton : public QAbstractButton {
  Q_OBJECT

 public:
  explicit EntryButton(const QString& text, QWidget* parent = nullptr);

  void turnIntoCaption();
  void setHighlighted(bool highlighted);
  bool isHighlighted() const { return highlighted_; }
  QSize sizeHint() const override;

 Q_SIGNALS:
  void hovered();  // by the pointer or the tab key

 protected:
  bool event(QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;

 private:
  bool highlighted_ = false;
  bool isCaption_ = false;
};

class Preview : public QGroupBox {
 public:
  explicit Preview(EntryForm* entryForm);

  EntryForm& form;
};

// Shows lines or messages of the receipt on the left, each as a zone to click, and on the right a preview of the line
// or message that the user pointed at last. As long as an editor is open in place of the preview, the highlighted zone
// is the one that the user edits.
class EntryPicker : public QWidget {
 public:
  EntryPicker(Layout& receiptLayout, QWidget* zonePane, const QString& hint);

  Preview* addPreview(EntryForm* form);  // hidden until the user points at one of its zones
  // If `preview` is null, pointing at the zone hides the current preview.
  void connectPreview(EntryButton& zone, Preview* preview, int entryIndex, const QString& title);
  void showPreview(const EntryButton& zone);
  void clearPreview();
  void refreshPreview();
  void setEditorOpen(bool isOpen);  // true: makes room for the editor; false: shows what the editor has changed
  bool isEditing(const EntryButton& zone) const;

 protected:
  bool focusNextPrevChild(bool next) override;

 private:
  struct Target {
    EntryButton* zone = nullptr;
    Preview* preview = nullptr;
    int entryIndex = 0;
    QString title{};
  };
  void showPreviewFor(const Target& target);

  Layout& receiptLayout_;
  std::map<const EntryButton*, Target> targets_;
  QWidget* previewPane_;
  QVBoxLayout* previewLayout_;
  Target currentTarget_;
};

}  // namespace configurator::receipt
