#pragma once

#include <QLineEdit>
#include <QObject>

#include "configurator/core/session.h"
#include "platform/controls.h"

namespace configurator {

// Two boxes that name a promotion by its form and its kind. The kinds that are offered follow the form, which is the
// record's own until the user gives another.
class PromotionPickers : public QObject {
  Q_OBJECT

 public:
  PromotionPickers(const Limits::LimitiPromozioni& limits, const QLineEdit& ownForm, platform::ChoiceBox& form,
                   platform::ChoiceBox& kind);

 private:
  void formChanged();
  void kindChanged();
  void offerKinds();
  qint64 chosenForm() const;
  int kinds() const;  // of that form; the last one is the register's own

  const Limits::LimitiPromozioni& limits_;
  const QLineEdit& ownForm_;
  platform::ChoiceBox& form_;
  platform::ChoiceBox& kind_;
};

void offerNumbers(platform::ChoiceBox& box, int last);  // from 1 on; the text stays

}  // namespace configurator
