#pragma once

namespace platform {
class ChoiceBox;
}

// Two lists that name a promotion, a discount or a mark-up by its form and its kind, each the other's partner. The
// kinds that are offered follow the form, which is the record's own until the user gives another.
namespace configurator {

class Input;
struct RecordView;

Input* pickPromotionForm(const RecordView& record);
Input* pickDiscountForm(const RecordView& record);
Input* pickMarkUpForm(const RecordView& record);
Input* pickKind(const RecordView& record);

void offerNumbers(platform::ChoiceBox& box, int last);  // from 1 on; the text stays

}  // namespace configurator
