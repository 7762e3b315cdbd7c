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

// A form of promotion, discount or mark-up, such as a percentage. Each form has numbered kinds. A record, such as a
// department, is linked to a form and to one of its kinds.
struct LinkForm {
  int number;
  QString name;
  int offered;  // how many kinds the list shows
  int highest;  // the highest kind that may be typed
};
using LinkForms = std::vector<LinkForm>;  // empty if it is not known which forms there are

LinkForms promotionForms(const Session& session);
LinkForms discountForms(const Session& session);
LinkForms markUpForms(const Session& session);

// The inputs for a form and for its kind, which are partners. The list of kinds is that of the chosen form, or of the
// record's present form if the user has not chosen one.
Input* pickForm(LinkForms forms);
Input* pickKind(const RecordView& record);

void offerNumbers(platform::ChoiceBox& box, int last);  // fills the list with the numbers from 1 on; the text stays

}  // namespace configurator
