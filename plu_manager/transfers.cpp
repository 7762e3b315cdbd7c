#include "plu_manager/transfers.h"

#include <QDeadlineTimer>

#include "companion/link.h"
#include "platform/errors.h"
#include "platform/numbers.h"

namespace plu_manager {
namespace {

// Reports the number of PLUs only now and then, because showing each number would slow the transfer down.
class Progress {
 public:
  explicit Progress(const ShowCount& showCount) : showCount_(showCount) {}
  ~Progress() { reportCount(); }
  Progress(const Progress&) = delete;
  Progress& operator=(const Progress&) = delete;

  void increment() {
    ++count_;
    if (reportDeadline_.hasExpired())
      reportCount();
  }

 private:
  void reportCount() {
    constexpr int interval = 100;
    showCount_(count_);
    reportDeadline_.setRemainingTime(interval);
  }

  const ShowCount& showCount_;
  QDeadlineTimer reportDeadline_;
  int count_ = 0;
};

SavedPlu makeSavedPlu(const PluControl& database) {
  const int decimals = database.structure().decimals;
  const int factor = decimals == 1 ? 10 : decimals == 2 ? 100 : 1;
  const RegisterPlu& plu = database.lastReadPlu();
  return {plu.description, database.lastReadKindAndCode().mid(2),
          platform::roundToInt16(platform::parseNumber(database.lastReadKindAndCode().left(1))),
          platform::roundToInt32(platform::parseNumber(plu.price) * factor), plu.department};
}

}  // namespace

bool downloadPlu(PluControl& database, PluFile& file, const ShowCount& showCount) {
  if (database.rewind() != PluControl::NoSuchPlu)
    return false;
  Progress progress(showCount);
  int result = 0;
  while ((result = database.readNext()) == 0) {
    if (file.pluCount() == PluFile::maxPluCount)
      throw platform::RunTimeError(platform::ErrorNumber::Overflow);
    file.append(makeSavedPlu(database));
    progress.increment();
  }
  return result == PluControl::NoSuchPlu;
}

UploadReport uploadPlu(PluControl& database, const PluFile& file, const ShowCount& showCount) {
  const int decimals = file.databaseStructure().decimals;
  const double factor = decimals == 0 ? 1 : decimals == 1 ? 10 : 100;
  Progress progress(showCount);
  UploadReport report;
  for (int index = 0; index < file.pluCount(); ++index) {
    const SavedPlu plu = file.plu(index);
    const RegisterPlu registerPlu{plu.description, platform::toShortText(plu.price / factor), plu.department};
    const int result = database.execute({PluRequest::Write, plu.codeKind, plu.code, registerPlu});
    if (result != 0)
      report.errorCodes.push_back(result);
    if (companion::isNoAnswer(result)) {
      report.unsentCount = file.pluCount() - index;
      break;
    }
    progress.increment();
  }
  return report;
}

}  // namespace plu_manager
