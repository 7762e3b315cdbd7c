#pragma once

#include <QString>
#include <vector>

namespace platform {
class ChoiceBox;
}

namespace configurator {

class Input;
class Session;
struct RecordView;

// A form of promotions, discounts or mark-ups to which a record can be linked.
struct LinkForm {
  int number;
  QString name;
  int offered;  // kinds
  int highest;  // kind that may be typed
};
using LinkForms = std::vector<LinkForm>;  // none where nobody knows what there is

LinkForms promotionForms(const Session& session);
LinkForms discountForms(const Session& session);
LinkForms markUpForms(const Session& session);

// Two lists that name a promotion, a discount or a mark-up by its form and its kind, each the other's partner. The
// kinds that are offered follow the form, which is the record's own until the user gives another.
Input* pickForm(LinkForms forms);
Input* pickKind(const RecordView& record);

void offerNumbers(platform::ChoiceBox& box, int last);  // from 1 on; the text stays

}  // namespace configurator
