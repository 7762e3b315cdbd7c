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
  int listedKinds;  // how many kinds the list shows
  int highest;      // the highest kind that may be typed
};
using LinkForms = std::vector<LinkForm>;  // empty if no forms are known

LinkForms promotionForms(const Session& session);
LinkForms discountForms(const Session& session);
LinkForms markUpForms(const Session& session);

// These create the two inputs for a link to a promotion, discount or mark-up. makeFormPicker() lists the forms, such as
// "percentage". makeKindPicker() lists the kinds of the chosen form.
Input* makeFormPicker(LinkForms forms);
Input* makeKindPicker(const RecordView& record);

void listNumbersUpTo(platform::ChoiceBox& box, int last);  // from 1 on; the text of the box stays

}  // namespace configurator
