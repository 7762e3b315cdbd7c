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
constexpr auto notSent = Text{1274};
constexpr auto insertedCount = Text{779};
constexpr auto modifiedCount = Text{780};
constexpr auto completed = Text{781};
constexpr auto completedWithErrors = Text{782};
constexpr auto brokenOff = Text{783};

using AddLine = std::function<void(const QString&)>;

// Each PLU is named with what came of it, also those that the register could not be asked for any more.
void send(Session& session, const PluSelection& chosen, PluSelection& left, const AddLine& addLine) {
  constexpr int codeWidth = 40;
  const TestiLingua& texts = session.texts;
  const PluFiles files(session.PercorsoConfigurazione);
  const Format format = files.format();
  std::map<PluWrite, int> done;
  bool failed = false;
  const int obstacle = chosen.empty() ? 0 : session.link().beginSending();
  if (obstacle != 0)
    addLine("  " + texts[refused] + " =" + codeText(session, obstacle));
  bool goesOn = obstacle == 0;
  for (const auto& [number, write] : chosen) {
    const Plu plu = files.plu(number);
    const auto tell = [&](const QString& outcome) {
      addLine("  PLU : " + plu.key.code.leftJustified(codeWidth, u' ', true) + ' ' + outcome);
    };
    if (!goesOn) {
      tell(texts[notSent]);
      failed = true;
      continue;
    }
    const int code = writeStoredPlu(session, write, files, format, plu);
    tell(code == 0             ? texts[taken]
         : isUnconfirmed(code) ? texts[notConfirmed] + codeText(session, code)
                               : texts[refused] + " =" + codeText(session, code));
    done[write] += code == 0;
    failed |= code != 0;
    goesOn = heard(code) != Heard::Nothing;
    if (goesOn)
      left.erase(number);
  }
  addLine("  ");
  addLine(texts[insertedCount] + platform::spaced(done[PluWrite::Insert]));
  addLine(texts[modifiedCount] + platform::spaced(done[PluWrite::Modify]));
  addLine("  ");
  addLine(texts[failed ? completedWithErrors : completed]);
}

}  // namespace

PluSelection TrasferimentoSelettivo(Session& session, const PluSelection& chosen, const AddLine& addLine) {
  addLine(" ");
  addLine(session.texts[heading]);
  addLine(" ");
  PluSelection left = chosen;
  try {
    send(session, chosen, left, addLine);
  } catch (const platform::RunTimeError& error) {
    report(session, {.name = "TRASFERIMENTOSELETTIVO", .module = "FindPluSuFile", .box = Trap::Box::None}, error);
    addLine("  ");
    addLine(session.texts[brokenOff] + platform::spaced(error.number()));
  }
  addLine("  ");
  return left;
}

}  // namespace configurator
