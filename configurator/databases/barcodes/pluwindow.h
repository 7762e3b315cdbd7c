#pragma once

#include "configurator/databases/barcodes/plusources.h"
#include "configurator/databases/editor/recordwindow.h"

// The editor of one bar-code PLU, in its two uses.
namespace configurator {

// Inserts, modifies or deletes it on the linked register. Only a modification leaves the window open.
class PluWindow : public RecordWindow {
  Q_OBJECT

 public:
  PluWindow(Session& session, QWidget* owner, PluOperation operation, const PluKey& key);

 Q_SIGNALS:
  void reported(const QString& line);  // what came of it

 protected:
  void load() override;
  void applyChanges() override;
  void write(const std::vector<Entry>& entries) override;

 private:
  const PluOperation operation_;
  const QString code_;
};

// Changes a row of a list, where it can also be marked as deleted, or adds one.
class PluRowWindow : public RecordWindow {
  Q_OBJECT

 public:
  PluRowWindow(Session& session, QWidget* owner, std::unique_ptr<PluInList> plu);

  QMenu* commands;
  QAction* undelete;  // takes the mark back
  QAction* remove;    // sets it

 protected:
  void load() override;
  QString helpPage() const override;
  bool holdsChanges() const override;

 private:
  PluInList& plu() { return static_cast<PluInList&>(source()); }
  void markDeleted(bool deleted);

  bool wasDeleted_ = false;
};

}  // namespace configurator
