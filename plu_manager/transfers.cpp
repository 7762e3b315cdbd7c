#include "plu_manager/transfers.h"

#include <QDeadlineTimer>

#include "companion/link.h"
#include "platform/errors.h"
#include "platform/numbers.h"

namespace plu_manager {
namespace {

// Reports the number of PLUs only now and then, because showing each number would slow the transfer down.
class Counter {
 public:
  explicit Counter(const ShowCount& showCount) : showCount_(showCount) {}
  ~Counter() { reportCount(); }
  Counter(const Counter&) = delete;
  Counter& operator=(const Counter&) = delete;

  void countOne() {
    ++done_;
    if (next_.hasExpired())
      reportCount();
  }

 private:
  void reportCount() {
    constexpr int interval = 100;
    showCount_(done_);
    next_.setRemainingTime(interval);
  }

  const ShowCount& showCount_;
  QDeadlineTimer next_;
  int done_ = 0;
};

SavedPlu lastRead(const PluControl& control) {
  const int decimals = control.structure().decimals;
  const int units = decimals == 1 ? 10 : decimals == 2 ? 100 : 1;
  const RegisterPlu& plu = control.lastReadPlu();
  return {plu.description, control.lastReadKindAndCode().mid(2),
          platform::roundToInt16(platform::strictNumber(control.lastReadKindAndCode().left(1))),
          platform::roundToInt32(platform::strictNumber(plu.price) * units), plu.department};
}

}  // namespace

bool readPlusFromRegister(PluControl& control, SaveFile& file, const ShowCount& showCount) {
  if (control.rewindExpectingNoSuchPlu() != PluControl::NoSuchPlu)
    return false;
  Counter counter(showCount);
  int result = 0;
  while ((result = control.readNext()) == 0) {
    if (file.count() == SaveFile::mostPlus)
      throw platform::RunTimeError(platform::ErrorNumber::Overflow);
    file.append(lastRead(control));
    counter.countOne();
  }
  return result == PluControl::NoSuchPlu;
}

UploadReport uploadPlusToRegister(PluControl& control, const SaveFile& file, const ShowCount& showCount) {
  const int decimals = file.databaseStructure().decimals;
  const double units = decimals == 0 ? 1 : decimals == 1 ? 10 : 100;
  Counter counter(showCount);
  UploadReport report;
  for (int index = 0; index < file.count(); ++index) {
    const SavedPlu plu = file.plu(index);
    const RegisterPlu record{plu.description, platform::toShortText(plu.price / units), plu.department};
    const int result = control.execute({PluRequest::Write, plu.codeKind, plu.code, record});
    if (result != 0)
      report.refusals.push_back(result);
    if (companion::isSilence(result)) {
      report.notSent = file.count() - index;
      break;
    }
    counter.countOne();
  }
  return report;
}

}  // namespace plu_manager
