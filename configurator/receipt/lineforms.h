#pragma once

#include <vector>

#include "configurator/receipt/entryform.h"

// The forms for those parts of the receipt whose lines can have a logo.
namespace configurator::receipt {

class LineForm : public EntryForm {
 public:
  const LineBoxes line;

 protected:
  LineForm(const Session& session, Use use);

  void placeLogoBoxes(QGridLayout& grid) const;
  void placeTextBoxes(QGridLayout& grid, int firstRow) const;
  void showBoxesRelatedToFaults() override;
};

class HeaderForm : public LineForm {
 public:
  HeaderForm(const Session& session, Use use);
  void bind(Layout& layout, int entry) override;

  QLabel* taxNumberNote = nullptr;
  QGroupBox* previewText = nullptr;
};

class CourtesyForm : public LineForm {
 public:
  CourtesyForm(const Session& session, Use use);
  void bind(Layout& layout, int entry) override;

  ValueBox* const type;
  QGroupBox* const personalised;

 private:
  void showBoxesForType();
  void showBoxesRelatedToFaults() override;
};

class TableForm : public EntryForm {
 public:
  std::vector<LineBoxes> lines;

 protected:
  using EntryForm::EntryForm;
  void buildLineTable(QWidget& owner, std::size_t count);
};

class LotteryForm : public TableForm {
 public:
  LotteryForm(const Session& session, Use use);
  void bind(Layout& layout, int entry) override;

  ValueBox* const enabling;
  QGroupBox* const personalised;

 private:
  void setBoxToolTips() const;
  void showBoxesForType();
  void showBoxesRelatedToFaults() override;
};

class AdditionalForm : public TableForm {
 public:
  explicit AdditionalForm(const Session& session);
  void bind(Layout& layout, int) override;
};

class PreBillForm : public TableForm {
 public:
  explicit PreBillForm(const Session& session);
  void bind(Layout& layout, int) override;
};

}  // namespace configurator::receipt
