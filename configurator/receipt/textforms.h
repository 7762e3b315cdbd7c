#pragma once

#include "configurator/receipt/form.h"

// The forms whose lines have no logo.
namespace configurator::receipt {

// The promotional message (promotionEntry) or a holiday's.
class PhraseForm : public Form {
 public:
  enum class Kind { Editor, PromotionPreview, HolidayPreview };

  PhraseForm(const Session& session, Kind kind);
  void bind(Layout& layout, int entry) override;

  Box* const enabling;
  Box* const icon;
  Box* const phraseKind;
  Box* const firstDay;
  Box* const lastDay;
  QGroupBox* const predefined;
  Box* const phraseNumber;
  QGroupBox* const personalised;
  std::array<Box*, 4> descriptions{};
  std::array<Box*, 4> attributes{};

 private:
  void showLimits(const Layout& layout) const;
  void followKind();
};

class RaeeForm : public Form {
 public:
  explicit RaeeForm(const Session& session);
  void bind(Layout& layout, int) override;

  std::array<Box*, 2 * Layout::raeeGroup> Text18{};
};

}  // namespace configurator::receipt
