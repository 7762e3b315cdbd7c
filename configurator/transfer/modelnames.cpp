#include "configurator/transfer/modelnames.h"

#include <algorithm>

#include "common/models.h"
#include "platform/ansi.h"
#include "platform/numbers.h"

namespace configurator {

QString NORMALIZZAMODELLO(const QString& name) {
  constexpr struct {
    const char* former;
    const char* current;
  } names[] = {
      {"KRV 2090 EJ", "VELMORA 310"}, {"KRV 2090 EJ B", "VELMORA DART"}, {"KRV 2090", "VELMORA 240"},
      {"KRV 3050 EJ", "VELMORA 360"}, {"KRV 3050", "VELMORA 360"},       {"QZV310", "VELMORA 420"},
      {"QZV180", "VELMORA 180"},      {"QZV150", "VELMORA 150"},         {"KRV 2020", "VELMORA 120"},
  };
  const QString capitals = platform::capitals(name);
  const auto* const found =
      std::ranges::find_if(names, [&capitals](const auto& each) { return capitals == QLatin1StringView(each.former); });
  return found == std::end(names) ? capitals : QString(found->current);
}

bool takesDataOf(const QString& model, const QString& nameInFile) {
  const QString wanted = platform::capitals(model);
  const QString found = NORMALIZZAMODELLO(platform::trimBlanks(nameInFile));
  const bool sameUnderTwoNames =
      common::modelHas(wanted, common::TwoNames) && common::modelHas(found, common::TwoNames);
  return found == wanted || sameUnderTwoNames || (wanted == u"VELMORA 4200" && found == u"VTAP");
}

}  // namespace configurator
