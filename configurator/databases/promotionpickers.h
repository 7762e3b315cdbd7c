#pragma once

#include <QObject>

#include "configurator/core/session.h"
#include "platform/controls.h"

namespace configurator {

// Two boxes that name a promotion by its form and its kind. The kinds that are offered follow the form.
class PromotionPickers : public QObject {
  Q_OBJECT

 public:
  PromotionPickers(const Limits::LimitiPromozioni& limits, platform::ChoiceBox& form, platform::ChoiceBox& kind);

 private:
  void formChanged();
  void kindChanged();
  int kinds() const;  // of the form in its box; the last one is the register's own

  const Limits::LimitiPromozioni& limits_;
  platform::ChoiceBox& form_;
  platform::ChoiceBox& kind_;
};

void offerNumbers(platform::ChoiceBox& box, int last);  // from 1 on; the text stays

}  // namespace configurator
