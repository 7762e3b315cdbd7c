#include <algorithm>
#include <array>

#include "common/fields.h"
#include "configurator/core/asking.h"
#include "configurator/databases/descriptions/barcodeplus.h"
#include "configurator/transfer/preparation.h"
#include "platform/boxes.h"
#include "platform/numbers.h"
#include "platform/recordfile.h"

namespace configurator {
namespace {

constexpr auto formatData = Text{170};
constexpr auto cannotBeChecked = Text{587};
constexpr auto differsFromRegister = Text{639};
constexpr auto cancelled = Text{640};
constexpr std::array tooManyBarCodePlu{Text{821}, Text{822}};
constexpr auto loadAllTheSame = Text{823};
constexpr std::array barCodePluLeftOut{Text{824}};
constexpr std::array barCodePluMayNotFit{Text{825}, Text{826}, Text{827}, Text{828}, Text{829}};

// The databases in the order in which they are compared, and what is said of one that does not fit.
struct Compared {
  const DataFile& file;
  int result;
  std::array<const char*, 2> box;
  std::array<const char*, 3> log;
};

constexpr auto differ = "    corrispondono a quelli presenti nel file. ";
constexpr auto differIndented = "     corrispondono a quelli presenti nel file. ";
constexpr auto abortedInBox = "     OPERAZIONE ABORTITA !  ";
constexpr auto abortedLeft = "           OPERAZIONE ABORTITA !  ";
constexpr auto abortedMiddle = "                     OPERAZIONE ABORTITA !";
constexpr auto abortedRight = "                       OPERAZIONE ABORTITA !  ";

// clang-format off
constexpr Compared compared[] = {
    {datafiles::operators, 1009,
     {"     I dati di formattazione DB Operatori su ECR non", differ},
     {"    I dati di formattazione DB Operatori su ECR non   ", differ, abortedMiddle}},
    {datafiles::accounts, 1010,
     {"     I dati di formattazione DB Clienti su ECR non", differ},
     {"    I dati di formattazione DB Clienti su ECR non   ", differ, abortedMiddle}},
    {datafiles::departments, 1001,
     {"     I dati di formattazione DB Reparti su ECR non", differ},
     {"    I dati di formattazione DB Reparti su ECR non   ", differ, abortedMiddle}},
    {datafiles::internalPlu, 1002,
     {"    I dati di formattazione DB PLU Interni su ECR non   ", differ},
     {"    I dati di formattazione DB PLU Interni su ECR non", differ, abortedRight}},
    {datafiles::vatRates, 1004,
     {"     I dati di formattazione DB Aliquote IVA su ECR non   ", differIndented},
     {"    I dati di formattazione DB IVA su ECR non", differ, abortedRight}},
    {datafiles::payments, 1005,
     {"     I dati di formattazione DB Forme di Pagamento su ECR non   ", differIndented},
     {"    I dati di formattazione DB Forme Pagamento su ECR", "    non corrispondono a quelli presenti nel file. ",
      abortedLeft}},
    {datafiles::discounts, 1006,
     {"     I dati di formattazione DB Sconti e Maggiorazioni su ECR non   ", differIndented},
     {"    I dati di formattazione DB SC-MAG su ECR non", differ, abortedLeft}},
    {datafiles::groups, 1007,
     {"     I dati di formattazione DB GRUPPI MERCEOLOGICI su ECR non   ", differIndented},
     {"    I dati di formattazione DB GRUPPI Merceologici su", "    ECR non corrispondono a quelli presenti nel file. ",
      abortedLeft}},
    {datafiles::hourBands, 1008,
     {"     I dati di formattazione DB ORARI su ECR non   ", differIndented},
     {"    I dati di formattazione DB ORARI su ECR non", differ, abortedLeft}},
    {datafiles::promotions, 1012,
     {"     I dati di formattazione DB Promozioni su ECR non", differ},
     {"    I dati di formattazione DB Promozioni su ECR non   ", differ, abortedMiddle}},
    {datafiles::tickets, 1011,
     {"     I dati di formattazione DB Tickets su ECR non", differ},
     {"    I dati di formattazione DB Tickets su ECR non   ", differ, abortedMiddle}},
};
// clang-format on

struct Message {
  QStringList box;
  QStringList log;
};

Message messageOf(const QStringList& lines) {
  Message message{.box = lines, .log = {}};
  for (const QString& line : lines)
    message.log += "    " + line;
  return message;
}

QString databaseOf(const Session& session, const Step& step) {
  return "DB " + session.texts.trimmed(step.file.name);
}

Message notChecked(const Session& session, const Step& step) {
  return messageOf({databaseOf(session, step) + " :", session.texts[cannotBeChecked]});
}

// Whoever does not read Italian finds it in his own language below.
Message mismatch(const Session& session, const Step& step, const Compared& row) {
  Message message{.box = {row.box[0], row.box[1], abortedInBox}, .log = {row.log[0], row.log[1], row.log[2]}};
  if (session.language == common::Language::Italian)
    return message;
  const TestiLingua& texts = session.texts;
  const Message own = messageOf(
      {{}, databaseOf(session, step) + " (" + texts[formatData] + ')', texts[differsFromRegister], texts[cancelled]});
  message.box += own.log;
  message.log += own.log;
  return message;
}

void tell(const Step& step, const Message& message, TransferProgress& progress) {
  for (const QString& line : message.log)
    progress.line(line);
  progress.line(" ");
  progress.mark(step, Fate::Failed);
  platform::boxes::critical(message.box.join(u'\n'));
}

int compareDatabases(Session& session, const Steps& steps, TransferProgress& progress) {
  for (const Compared& row : compared) {
    const Step* const step = findStep(steps, row.file);
    if (step == nullptr || step->database == nullptr)
      continue;
    const Database& database = *step->database;
    const int result = VERIFICACONGRUENZADATIFORMATDESCR(session, database, readHeader(session, database));
    if (result == 0)
      continue;
    tell(*step, result == NotChecked ? notChecked(session, *step) : mismatch(session, *step, row), progress);
    return row.result;
  }
  return 0;
}

// Compares the register's room for bar-code PLUs with what they took where they come from. One that does not tell takes
// what it can.
bool hasRoomForBarCodePlu(Session& session) {
  const devices::Answer answer = insist(session, common::Command("3102").add(7));
  return !answer.done() ||
         platform::strictNumber(answer[3]) >= readHeader(session, barCodePlus).real(pluHeader::SpazioUsato);
}

bool wantsBarCodePluAllTheSame(const Session& session, Progress& progress) {
  using namespace platform::boxes;
  const TestiLingua& texts = session.texts;
  const auto addLines = [&](std::span<const Text> lines) {
    for (const Text line : lines)
      progress.line(texts[line]);
  };
  const QString question = texts.lines({tooManyBarCodePlu[0], tooManyBarCodePlu[1], loadAllTheSame});
  const bool wanted = show(question, Icon::Critical, Buttons::YesNo) == Reply::Yes;
  addLines(tooManyBarCodePlu);
  wanted ? addLines(barCodePluMayNotFit) : addLines(barCodePluLeftOut);
  progress.line(" ");
  return wanted;
}

void compareBarCodePlu(Session& session, Steps& steps, TransferProgress& progress) {
  const Step* const step = findStep(steps, datafiles::barCodePlu);
  if (step == nullptr || hasRoomForBarCodePlu(session) || wantsBarCodePluAllTheSame(session, progress))
    return;
  progress.mark(*step, Fate::PassedOver);
  std::erase(steps, step);
}

}  // namespace

int VERIFICACONGRUENZADBFILE_ECR(Session& session, Clearing clearing, Steps& steps, TransferProgress& progress) {
  const Trap trap{.name = "VERIFICACONGRUENZADBFILE_ECR", .module = "Routine_G"};
  return attempt(session, progress, trap, NotChecked, [&] {
    const int result = clearing == Clearing::Formats ? 0 : compareDatabases(session, steps, progress);
    if (result == 0)
      compareBarCodePlu(session, steps, progress);
    return result;
  });
}

}  // namespace configurator
