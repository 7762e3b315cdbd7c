#include "configurator/databases/barcodes/selection.h"

#include "configurator/core/asking.h"
#include "configurator/core/link.h"
#include "configurator/core/report.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr auto heading = Text{777};
constexpr auto taken = Text{544};
constexpr auto refused = Text{778};
constexpr auto insertedCount = Text{779};
constexpr auto modifiedCount = Text{780};
constexpr auto completed = Text{781};
constexpr auto completedWithErrors = Text{782};
constexpr auto brokenOff = Text{783};

using AddLine = std::function<void(const QString&)>;

void send(Session& session, const PluSelection& chosen, const AddLine& addLine) {
  constexpr int codeWidth = 40;
  const TestiLingua& texts = session.texts;
  const PluFiles files(session.PercorsoConfigurazione);
  const Format format = files.format();
  if (const int code = session.link().beginSending(); code != 0)
    return addLine("  " + texts[refused] + " =" + codeText(texts, code));
  std::map<PluWrite, int> done;
  bool failed = false;
  for (const auto& [number, write] : chosen) {
    const Plu plu = files.plu(number);
    const int code = writeStoredPlu(session, write, files, format, plu);
    addLine("  PLU : " + plu.key.code.leftJustified(codeWidth, u' ', true) + ' ' +
            (code == 0 ? texts[taken] : texts[refused] + " =" + codeText(texts, code)));
    done[write] += code == 0;
    failed |= code != 0;
    if (heard(code) == Heard::Nothing)
      break;
  }
  addLine("  ");
  addLine(texts[insertedCount] + platform::spaced(done[PluWrite::Insert]));
  addLine(texts[modifiedCount] + platform::spaced(done[PluWrite::Modify]));
  addLine("  ");
  addLine(texts[failed ? completedWithErrors : completed]);
}

}  // namespace

void TrasferimentoSelettivo(Session& session, const PluSelection& chosen, const AddLine& addLine) {
  addLine(" ");
  addLine(session.texts[heading]);
  addLine(" ");
  try {
    send(session, chosen, addLine);
  } catch (const platform::RunTimeError& error) {
    report(session, {.name = "TRASFERIMENTOSELETTIVO", .module = "FindPluSuFile", .box = Trap::Box::None}, error);
    addLine("  ");
    addLine(session.texts[brokenOff] + platform::spaced(error.number()));
  }
  addLine("  ");
}

}  // namespace configurator
