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

// A record, such as a department, can have a link to a promotion, a discount or a mark-up. The link consists of two
// numbers. The form is the type, such as 1 for a percentage. The kind is the number of the promotion, discount or
// mark-up within this type.
struct LinkForm {
  int number;
  QString name;
  int listedKinds;  // how many kinds the user can choose from a list
  int highest;      // the highest kind that the user can type
};
using LinkForms = std::vector<LinkForm>;  // empty if no forms are known

LinkForms promotionForms(const Session& session);
LinkForms discountForms(const Session& session);
LinkForms markUpForms(const Session& session);

// The inputs for the two numbers of a link, see LinkForm. makeLinkTypePicker() creates the input for the form, which
// lists types such as "1 - Percentage". makeLinkNumberPicker() creates the input for the kind, which lists the numbers
// that exist for this type.
Input* makeLinkTypePicker(LinkForms discountOrPromotionForms);
Input* makeLinkNumberPicker(const RecordView& record);

void listNumbersUpTo(platform::ChoiceBox& box, int last);  // from 1 on; the text of the box stays

}  // namespace configurator
