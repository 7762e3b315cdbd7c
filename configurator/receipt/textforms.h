#pragma once

#include "configurator/receipt/entryform.h"

// The forms for the promotional message, the messages of holidays and the lines about the recycling charge (WEEE).
namespace configurator::receipt {

// The form for the promotional message or for the message of a holiday.
class PhraseForm : public EntryForm {
 public:
  enum class Kind { Editor, PromotionPreview, HolidayPreview };

  PhraseForm(const Session& session, Kind kind);
  void bind(Layout& layout, int entryIndex) override;

  ValueBox* const activationBox;
  ValueBox* const iconBox;
  ValueBox* const phraseKindBox;
  ValueBox* const firstDayBox;
  ValueBox* const lastDayBox;
  QGroupBox* const predefinedGroup;
  ValueBox* const phraseNumberBox;
  QGroupBox* const customGroup;
  std::array<ValueBox*, 4> descriptionBoxes{};
  std::array<ValueBox*, 4> attributeBoxes{};

 private:
  void setLimitToolTips(const Layout& layout) const;
  void showBoxesForKind();
};

class RecyclingForm : public EntryForm {
 public:
  explicit RecyclingForm(const Session& session);
  void bind(Layout& layout, int) override;

  std::array<ValueBox*, 2 * Layout::recyclingGroupSize> descriptionBoxes{};
};

}  // namespace configurator::receipt
