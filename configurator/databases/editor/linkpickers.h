#pragma once

#include <QString>
#include <vector>

namespace platform {
class ChoiceBox;
}

namespace configurator {

class Input;
class Session;
struct RecordContext;

// A type of promotions, discounts or mark-ups, such as percentages. A record, such as a department, can have a link to
// a promotion, a discount or a mark-up. The link consists of two numbers: the type, and the number within this type.
struct LinkType {
  int number;
  QString name;
  int listedCount;  // how many numbers the user can choose from a list
  int maxNumber;    // the highest number that the user can type
};
using LinkTypes = std::vector<LinkType>;  // empty if no types are known

LinkTypes linkablePromotionTypes(const Session& session);
LinkTypes linkableDiscountTypes(const Session& session);
LinkTypes linkableMarkUpTypes(const Session& session);

// These functions create the inputs for the two numbers of a link to a promotion, discount or mark-up, see LinkType.
// makeLinkTypePicker() lists types such as "1 - Percentage". makeLinkNumberPicker() lists the numbers that the user can
// choose for the type.
Input* makeLinkTypePicker(LinkTypes types);
Input* makeLinkNumberPicker(const RecordContext& context);

void listNumbersUpTo(platform::ChoiceBox& box, int max);  // from 1 on; the text of the box stays

}  // namespace configurator
