#pragma once

#include "configurator/receipt/entryform.h"

// The forms for those parts of the receipt whose lines cannot have a logo.
namespace configurator::receipt {

// The form for the promotional message or for the message of a holiday.
class PhraseForm : public EntryForm {
 public:
  enum class Kind { Editor, PromotionPreview, HolidayPreview };

  PhraseForm(const Session& session, Kind kind);
  void bind(Layout& layout, int entry) override;

  ValueBox* const activation;
  ValueBox* const icon;
  ValueBox* const phraseKind;
  ValueBox* const firstDay;
  ValueBox* const lastDay;
  QGroupBox* const predefinedGroup;
  ValueBox* const phraseNumber;
  QGroupBox* const customGroup;
  std::array<ValueBox*, 4> descriptions{};
  std::array<ValueBox*, 4> attributes{};

 private:
  void setLimitToolTips(const Layout& layout) const;
  void showBoxesForKind();
};

class RecyclingForm : public EntryForm {
 public:
  explicit RecyclingForm(const Session& session);
  void bind(Layout& layout, int) override;

  std::array<ValueBox*, 2 * Layout::recyclingGroupSize> descriptions{};
};

}  // namespace configurator::receipt
