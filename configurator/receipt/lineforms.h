#pragma once

#include <vector>

#include "configurator/receipt/entryform.h"

// The forms for those parts of the receipt whose lines can have a logo.
namespace configurator::receipt {

class LineForm : public EntryForm {
 public:
  const LineBoxes lineBoxes;

 protected:
  LineForm(const Session& session, Mode mode);

  void placeLogoBoxes(QGridLayout& grid) const;
  void placeTextBoxes(QGridLayout& grid, int firstRow) const;
  void showRelatedBoxes() override;
  Role nextRole(const ValueBox& box) const override;
};

class HeaderForm : public LineForm {
 public:
  HeaderForm(const Session& session, Mode mode);
  void bind(Layout& layout, int entryIndex) override;

  QLabel* taxNumberNote = nullptr;
  QGroupBox* textGroup = nullptr;
};

class CourtesyForm : public LineForm {
 public:
  CourtesyForm(const Session& session, Mode mode);
  void bind(Layout& layout, int entryIndex) override;

  ValueBox* const messageTypeBox;
  QGroupBox* const customGroup;

 private:
  void showBoxesForType();
  void showRelatedBoxes() override;
};

class TableForm : public EntryForm {
 public:
  std::vector<LineBoxes> lineBoxes;

 protected:
  using EntryForm::EntryForm;
  void buildLineTable(QWidget& parent, std::size_t lineCount);
};

class LotteryForm : public TableForm {
 public:
  LotteryForm(const Session& session, Mode mode);
  void bind(Layout& layout, int entryIndex) override;

  ValueBox* const activationBox;
  QGroupBox* const customGroup;

 private:
  void setBoxToolTips() const;
  void showBoxesForType();
  void showRelatedBoxes() override;
};

class AdditionalLinesForm : public TableForm {
 public:
  explicit AdditionalLinesForm(const Session& session);
  void bind(Layout& layout, int) override;
};

class PreBillForm : public TableForm {
 public:
  explicit PreBillForm(const Session& session);
  void bind(Layout& layout, int) override;
};

}  // namespace configurator::receipt
