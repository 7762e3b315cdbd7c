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

// A record, such as a department, can have a link to a promotion, a discount or a mark-up. The link has two numbers.
// The first is the type, called form, such as 1 for a percentage. The second is the number within this type, called
// kind.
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

// These create the two inputs for a link. makeFormPicker() lists the given forms, for example "1 - Percentage".
// makeKindPicker() lists the numbers of the kinds that the chosen form has.
Input* makeFormPicker(LinkForms forms);
Input* makeKindPicker(const RecordView& record);

void listNumbersUpTo(platform::ChoiceBox& box, int last);  // from 1 on; the text of the box stays

}  // namespace configurator
