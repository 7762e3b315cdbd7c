#include "configurator/settings/settingsupload.h"

#include <QDate>
#include <QScopeGuard>
#include <algorithm>

#include "configurator/core/datawords.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/rules.h"
#include "configurator/settings/errorlines.h"
#include "configurator/settings/parameterstore.h"
#include "configurator/settings/shops.h"
#include "platform/blanks.h"
#include "platform/numbers.h"
#include "platform/program.h"

namespace configurator {
namespace {

using platform::RunTimeError;
using platform::withLeadingBlank;

constexpr auto parameterRefused = Text{715};
constexpr auto refusalHint = Text{716};
constexpr auto refusalHintRest = Text{717};
constexpr auto logoRefused = Text{713};
constexpr auto logoOfLine = Text{714};
constexpr auto errorInFlags = Text{721};
constexpr Text protectedTextDiffers[] = {Text{718}, Text{719}, Text{720}};
constexpr auto receiptNumber = Text{517};
constexpr auto invoiceNumber = Text{518};
constexpr auto registerKeepsNumber = Text{1326};
constexpr auto registerContinuesFrom = Text{1621};
constexpr auto taxNumberSent = Text{1620};
constexpr auto taxNumberNotSent = Text{1418};
constexpr auto registerKeepsTotals = Text{1416};
constexpr auto registerGetsTotals = Text{1417};
constexpr auto unsentHeaderLine = Text{1327};

struct Upload {
  Session& session;
  Progress& progress;
  ParameterKind parameterKind;
  const SourceParameterIds& sourceParameterIds;
  ParameterFile file = ParameterFile::open(parameterKind, session.configurationFolder);
  RegisterParameters target{session};
  Tally tally{};
  bool needsRefusalHint = false;

  template <typename Action>
  void forEachParameter(const Action& action) {
    for (int id = 1, itemCount = file.itemCountInHeader(); id <= itemCount; ++id) {
      progress.showRecordsDone(id);
      action(id, sourceParameter(id));
    }
  }

  // The configuration's value for the register's parameter `idOnRegister`.
  Parameter sourceParameter(int idOnRegister) const {
    const auto found = sourceParameterIds.find(idOnRegister);
    return file.read(found == sourceParameterIds.end() ? idOnRegister : found->second);
  }
  bool needsEmptyValue(int idOnRegister) const {
    const auto found = sourceParameterIds.find(idOnRegister);
    return found != sourceParameterIds.end() && found->second == clearedValue;
  }

  // Counts the result of sending or reading a parameter, and logs a refusal. Returns false if `code` is a refusal.
  bool recordResult(int id, ResultCode code, Text refusal) {
    tally.add(code);
    if (code != 0)
      progress.addLine("   " + withLeadingBlank(code) + session.texts[refusal] + withLeadingBlank(id));
    needsRefusalHint = needsRefusalHint || code != 0;
    return code == 0;
  }
  bool send(int id, const QString& value) {
    return recordResult(id, target.write(parameterKind, id, value), words::recordNotWritten);
  }

  // Clears a parameter of a receipt line that the register has, but the configuration lacks. Otherwise the line's old
  // text would be printed between the new ones, or its old logo in place of a text.
  void sendEmpty(int id, const QString& emptyValue) {
    const Parameter parameter = target.readValue(parameterKind, id);
    if (parameter.hasValue && platform::trimBlanks(parameter.value) != emptyValue)
      send(id, emptyValue);
  }

  void logRefusalHint() {
    for (const QString& line : {session.texts[refusalHint], session.texts[refusalHintRest], QString(" ")})
      progress.addLine(line);
  }
};

// How the upload of one settings file differs from that of the others.
struct UploadStep {
  ParameterKind parameterKind;
  const char* routine;
  void (*send)(Upload& upload);
  std::optional<Text> errorHeadline;  // begins the log's headline for an error; nullopt: errors are only traced
  const char* headlineSuffix = "";    // ends that headline
};

void sendFlag(Upload& upload, int id, const QString& value) {
  constexpr int notWrittenCode = -1;
  // If the register refuses one of these two flags, this is neither counted nor written to the transfer's log.
  constexpr int monthlyCorrectionId = 53;
  constexpr int fiscalReturnId = 58;
  const auto trace = [&](const char* prefix) {
    upload.session.log.trace(prefix + upload.session.texts[words::recordNotWritten] + withLeadingBlank(id) + " (FLG)");
  };
  int code = upload.target.write(upload.parameterKind, id, value);
  if (code == notWrittenCode) {
    trace(" -1 ");
    platform::waitWithoutEvents(300);
    code = upload.target.write(upload.parameterKind, id, value);
  }
  if (code == notWrittenCode) {
    trace(" -1 ");
    trace(" -1 (2) ");
  }
  if (code == 0 || (id != monthlyCorrectionId && id != fiscalReturnId))
    upload.recordResult(id, code, parameterRefused);
}

void sendFlags(Upload& upload) {
  constexpr int trainingFlagId = 133;
  // If the file has no value for this flag, the flag is sent as on, unless the program runs in Italian.
  constexpr int printerFlagId = 135;
  devices::ParameterControl& control = upload.session.link().parameters;
  const auto restoreTimeout = qScopeGuard([&control, timeout = control.timeout()] { control.setTimeout(timeout); });
  control.setTimeout(3000);
  upload.forEachParameter([&](int id, Parameter parameter) {
    if (id == printerFlagId && parameter.value.isEmpty() && upload.session.languageIndex() > 0)
      parameter.value = "1";
    if (id != trainingFlagId && (parameter.value == u"0" || parameter.value == u"1"))
      sendFlag(upload, id, parameter.value);
  });
  if (upload.needsRefusalHint) {
    upload.progress.addLine(" ");
    upload.logRefusalHint();
  }
}

void sendNumber(Upload& upload, int id, const QString& value) {
  constexpr struct {
    IdRange ids;
    Text lineName;
  } logos[] = {{{196, 201}, words::headerLine}, {{276, 281}, words::courtesyLine}};
  constexpr int unloggedRefusalIds[] = {192, 194};
  constexpr int keyboardLayoutId = 195;
  const Texts& texts = upload.session.texts;
  const int code = upload.target.write(upload.parameterKind, id, value);
  if (code != 0 && std::ranges::count(unloggedRefusalIds, id) != 0)
    return;
  for (const auto& [ids, lineName] : logos) {
    if (code == 0 || !ids.contains(id))
      continue;
    upload.tally.add(code);
    upload.progress.addLine(texts[logoRefused]);
    upload.progress.addLine(texts[logoOfLine]);
    upload.progress.addLine(texts[lineName] + withLeadingBlank(id - ids.first + 1));
    return;
  }
  const bool isAccepted = upload.recordResult(id, code, parameterRefused);
  if (id == keyboardLayoutId)
    upload.progress.hasLoggedLayoutRefusal = !isAccepted;
}

// Sends the first two pre-bill lines directly after the numeric parameters, before all other texts. Only touch models
// without the trait TouchKeyTable get them so early.
void sendFirstPreBillLines(Upload& upload) {
  const auto textFile = ParameterFile::open(ParameterKind::Text, upload.session.configurationFolder);
  for (const int id : {preBillLineIds.first, preBillLineIds.first + 1})
    if (const Parameter parameter = textFile.read(id); parameter.code == 0)
      std::ignore = upload.target.write(ParameterKind::Text, id, parameter.value);  // sent again with all other texts
}

void sendNumbers(Upload& upload) {
  upload.forEachParameter([&](int id, const Parameter& parameter) {
    if (upload.needsEmptyValue(id))
      upload.sendEmpty(id, "0");
    else if (parameter.code == 0)
      sendNumber(upload, id, parameter.value);
  });
  if (upload.needsRefusalHint)
    upload.logRefusalHint();
  if (upload.session.has(common::Touch) && !upload.session.has(common::TouchKeyTable))
    sendFirstPreBillLines(upload);
}

// Sends the line of the receipt's header that has the shop's tax number. The register keeps its own line if the program
// runs in Italian, if the register refuses to report its line, or if the tax number on the register may belong to
// another shop.
void sendTaxNumber(Upload& upload, int id, const QString& value, bool isSameShop) {
  Session& session = upload.session;
  const Parameter parameter = upload.target.readValue(upload.parameterKind, id);
  const QString oldValue = withoutTrailingBlanks(parameter.value);
  const bool mayBeReplaced = !hasRealTaxNumber(oldValue) || isSameShop;
  const auto addToLog = [&upload](Text label, const QString& line) {
    upload.progress.addLine("    " + upload.session.texts.trimmed(label) + ' ' +
                            (line.isEmpty() ? QStringLiteral("---") : line));
  };
  if (session.languageIndex() != 0 && parameter.hasValue && mayBeReplaced) {
    if (upload.send(id, value) && oldValue != value && hasRealTaxNumber(oldValue + value)) {
      addToLog(taxNumberSent, value);
      if (!oldValue.isEmpty())
        addToLog(words::oldValueLabel, oldValue);
    }
  } else if (oldValue != value) {
    for (const Text line : protectedTextDiffers)
      upload.progress.addLine(session.texts[line]);
    if (hasRealTaxNumber(value)) {
      addToLog(taxNumberNotSent, value);
      upload.tally.noteDataNotSent();
    }
  }
}

// Logs the lines of the receipt header that are not sent, because the register has no place for them.
void logUnsentHeaderLines(const Upload& upload) {
  if (upload.sourceParameterIds.empty())
    return;
  const auto isSent = [&](int id) {
    return std::ranges::any_of(upload.sourceParameterIds, [id](const auto& entry) { return entry.second == id; });
  };
  for (const auto& [id, source] : upload.sourceParameterIds)
    if (const Parameter parameter = upload.file.read(id);
        parameter.code == 0 && !parameter.value.isEmpty() && !isSent(id))
      upload.progress.addLine("    " + upload.session.texts.trimmed(unsentHeaderLine) + ' ' + parameter.value);
}

void sendTexts(Upload& upload) {
  // The shops must be compared before any text is sent. The upload gives the register the shop name of the
  // configuration, so the shops would then seem to be the same.
  const bool isSameShop =
      upload.session.languageIndex() != 0 && compareShopWithRegister(upload.session) == ShopMatch::Same;
  upload.forEachParameter([&](int id, const Parameter& parameter) {
    if (upload.needsEmptyValue(id))
      upload.sendEmpty(id, {});
    else if (parameter.code == 0 && id == upload.session.registerFacts.shopTaxNumberParameterId())
      sendTaxNumber(upload, id, parameter.value, isSameShop);
    else if (parameter.code == 0)
      upload.send(id, parameter.value);
  });
  logUnsentHeaderLines(upload);
  platform::waitWithEvents(1000);
}

void resendTexts(Upload& upload) {
  constexpr IdRange recyclingLineIds{148, 153};
  for (const IdRange ids : {recyclingLineIds, preBillLineIds})
    for (int id = ids.first; id <= ids.last; ++id)
      if (const Parameter parameter = upload.file.read(id); parameter.code == 0)
        upload.send(id, parameter.value);
  platform::waitWithEvents(100);
}

// The file has only the day and the month of each date. The register also wants a year, so it gets the current one. An
// empty date is not sent: the register would take the year for a day and a month.
void sendDates(Upload& upload) {
  const QString year = QDate::currentDate().toString("yyyy");
  upload.forEachParameter([&](int id, const Parameter& parameter) {
    if (parameter.code == 0 && !parameter.value.isEmpty())
      upload.send(id, parameter.value + year);
  });
}

QString documentNumberText(const Texts& texts, int id, Text message, const QString& number) {
  return texts.trimmed(id == documents::receiptNumberId ? receiptNumber : invoiceNumber) + texts[message] +
         platform::trimBlanks(number);
}

// Invoices are numbered anew each year. So the user also sees the register's own invoice number: "1 -> 245".
QString raisedNumberText(const Texts& texts, int id, double oldNumber, const QString& newNumber) {
  const QString former = id == documents::receiptNumberId ? QString() : withDecimalComma(oldNumber) + " -> ";
  return documentNumberText(texts, id, registerContinuesFrom, former + platform::trimBlanks(newNumber));
}

// Sends the number of the last receipt or invoice, but only if it is higher than the register's parameter: no document
// may get a number that was used before. So a new register continues where the old one ended, and a register that has
// counted further keeps its number. Returns false if the register refuses to report its number or to take the new one.
bool raiseDocumentNumber(Upload& upload, int id, const QString& value) {
  const Parameter parameter = upload.target.readValue(upload.parameterKind, id);
  if (!parameter.hasValue)
    return upload.recordResult(id, parameter.code, words::recordNotRead);
  const Texts& texts = upload.session.texts;
  const double oldNumber = platform::leadingNumber(parameter.value);
  const double newNumber = platform::leadingNumber(value);
  if (oldNumber > newNumber)
    upload.progress.addLine("    " + documentNumberText(texts, id, registerKeepsNumber, parameter.value));
  if (oldNumber >= newNumber)
    return true;
  const bool isAccepted = upload.send(id, value);
  if (isAccepted)
    upload.progress.addLine("    " + raisedNumberText(texts, id, oldNumber, value));
  return isAccepted;
}

// The number of the last receipt or invoice, in the configuration and on the register.
struct DocumentNumber {
  int id;
  double inConfiguration, onRegister;
};

// Leaves out a number that the configuration lacks or has as 0, and a number that the register refuses to report. Some
// registers keep the number of the last invoice in another totalizer.
std::vector<DocumentNumber> compareDocumentNumbers(const ParameterFile& file, RegisterParameters& target) {
  std::vector<DocumentNumber> numbers;
  for (const int id : {documents::receiptNumberId, documents::invoiceNumberId}) {
    const Parameter source = file.read(id);
    const double inConfiguration = platform::leadingNumber(source.value);
    if (source.code != 0 || inConfiguration == 0)
      continue;
    Parameter number = target.readValue(ParameterKind::Totalizer, id);
    if (!number.hasValue && id == documents::invoiceNumberId && file.read(documents::fallbackInvoiceNumberId).code == 0)
      number = target.readValue(ParameterKind::Totalizer, documents::fallbackInvoiceNumberId);
    if (number.hasValue)
      numbers.push_back({id, inConfiguration, platform::leadingNumber(number.value)});
  }
  return numbers;
}

// Compares the numbers of the last receipt and of the last invoice. Returns true if at least one of them is as high on
// the register as in the configuration, or higher.
bool hasReachedDocumentNumbers(Upload& upload) {
  return std::ranges::any_of(compareDocumentNumbers(upload.file, upload.target),
                             [](const DocumentNumber& number) { return number.onRegister >= number.inConfiguration; });
}

double amountIn(const Parameter& total) {
  return platform::leadingNumber(QString(total.value).replace(u',', u'.'));
}

// Returns whether the register gets the sales totals of the configuration. The log tells this, too, unless all totals
// are 0. A new register gets the totals and adds its own sales to them. A register that has already counted any of
// these totals keeps its own, because the configuration may be out of date. The daily closing sets the totals to 0, so
// a register without totals is only new if it has not reached the document numbers of the configuration either.
// Another shop's register never gets them.
//
// After an interrupted upload, the register has the first totals of the configuration, and all others are 0. Then it
// has not counted anything yet, so it gets the totals. A total that the register refuses to report may have been
// counted.
bool shouldSendTotals(Upload& upload) {
  bool hasTotals = false;  // on the register
  bool lacksTotals = false;
  bool hasCounted = false;
  for (int id = salesTotalIds.first; id <= salesTotalIds.last && !hasCounted; ++id) {
    const Parameter source = upload.file.read(id);
    if (source.code != 0)
      continue;
    const Parameter target = upload.target.readValue(upload.parameterKind, id);
    if (target.isMissing())
      continue;
    if (!target.hasValue) {
      upload.recordResult(id, target.code, words::recordNotRead);
      hasCounted = true;
    } else if (amountIn(target) == 0) {
      lacksTotals = lacksTotals || amountIn(source) != 0;
    } else {
      hasTotals = true;
      hasCounted = lacksTotals || amountIn(target) != amountIn(source);
    }
  }
  const bool registerKeepsOwn =
      hasCounted || (hasTotals && !lacksTotals) ||
      (lacksTotals && (upload.progress.isOtherShopsRegister || hasReachedDocumentNumbers(upload)));
  if (registerKeepsOwn || lacksTotals)
    upload.progress.addLine("    " +
                            upload.session.texts.trimmed(registerKeepsOwn ? registerKeepsTotals : registerGetsTotals));
  return !registerKeepsOwn;
}

// Sends the numbers of the last receipt and invoice. If the register refuses the last invoice's number as
// invoiceNumberId, it gets the same number as fallbackInvoiceNumberId, provided that the configuration has this
// totalizer, too. The totalizer's own value is never sent.
void sendDocumentNumbers(Upload& upload) {
  using namespace documents;
  const Parameter receipt = upload.file.read(receiptNumberId);
  const Parameter invoice = upload.file.read(invoiceNumberId);
  if (receipt.code == 0)
    raiseDocumentNumber(upload, receiptNumberId, receipt.value);
  const bool isRefused = invoice.code == 0 && !raiseDocumentNumber(upload, invoiceNumberId, invoice.value);
  if (isRefused && upload.file.read(fallbackInvoiceNumberId).code == 0)
    raiseDocumentNumber(upload, fallbackInvoiceNumberId, invoice.value);
}

// Sends the totalizers that the register may get. The document numbers come last: a register that has them counts as
// used, and would not get the totals that an interrupted upload has left out.
void sendTotalizers(Upload& upload) {
  const bool sendsTotals = shouldSendTotals(upload);
  upload.forEachParameter([&](int id, const Parameter& parameter) {
    if (parameter.code == 0 && id != headerLineCountId && !documents::isDocumentTotalizer(id) &&
        (sendsTotals || !salesTotalIds.contains(id)))
      upload.send(id, parameter.value);
  });
  sendDocumentNumbers(upload);
}

void logError(Session& session, Progress& progress, const UploadStep& step, const RunTimeError& error) {
  const QString headline = session.texts[*step.errorHeadline] + withLeadingBlank(error.number()) + step.headlineSuffix;
  progress.addLine(headline);
  progress.addLine("    " + error.description());
  addErrorToList(session, headline, error);
}

Outcome runUpload(Session& session, Progress& progress, const UploadStep& step,
                  const FindSourceParameterIds& findSourceParameterIds = {}) {
  const ErrorContext context{.routine = step.routine, .module = "R_PRESETLDDW", .box = ErrorContext::Box::None};
  return attemptTransfer(session, progress, context, settingsFileLayout(step.parameterKind).dataFile.abbreviation, [&] {
    try {
      const SourceParameterIds sourceParameterIds =
          findSourceParameterIds ? findSourceParameterIds() : SourceParameterIds();
      Upload upload{session, progress, step.parameterKind, sourceParameterIds};
      step.send(upload);
      return upload.tally.outcome();
    } catch (const ParameterLinkError& error) {
      session.link().endProgramIfLost(error.code);
      throw;
    } catch (const RunTimeError& error) {
      if (step.errorHeadline)
        logError(session, progress, step, error);
      report(session, context, error);
      return Outcome::failed();
    }
  });
}

}  // namespace

Outcome uploadFlags(Session& session, Progress& progress) {
  return runUpload(session, progress, {ParameterKind::Flag, "TRANSFDAFILE_FLG", sendFlags, errorInFlags});
}

Outcome uploadNumericParameters(Session& session, Progress& progress,
                                const FindSourceParameterIds& findSourceParameterIds) {
  return runUpload(session, progress,
                   {ParameterKind::Number, "TRANSFDAFILE_VALNUM", sendNumbers, words::errorOccurred, " (VALNUM)"},
                   findSourceParameterIds);
}

Outcome uploadTextParameters(Session& session, Progress& progress,
                             const FindSourceParameterIds& findSourceParameterIds) {
  return runUpload(session, progress,
                   {ParameterKind::Text, "TRANSFDAFILE_DESCR", sendTexts, words::errorOccurred, " (DES)"},
                   findSourceParameterIds);
}

Outcome uploadDates(Session& session, Progress& progress) {
  return runUpload(session, progress,
                   {ParameterKind::Date, "TRANSFDAFILE_DAY", sendDates, words::errorOccurred, " (DATA)"});
}

Outcome uploadTotalizers(Session& session, Progress& progress) {
  return runUpload(session, progress,
                   {ParameterKind::Totalizer, "TRANSFDAFILE_REG", sendTotalizers, words::errorOccurred, " (TOT)"});
}

Outcome reuploadTextParameters(Session& session, Progress& progress) {
  return runUpload(session, progress, {ParameterKind::Text, "TRANSFDAFILE_DESCR_1", resendTexts, {}});
}

QStringList describeRaisedDocumentNumbers(Session& session) {
  RegisterParameters target(session);
  QStringList lines;
  for (const auto& [id, inConfiguration, onRegister] :
       compareDocumentNumbers(ParameterFile::open(ParameterKind::Totalizer, session.configurationFolder), target))
    if (onRegister < inConfiguration)
      lines += raisedNumberText(session.texts, id, onRegister, withDecimalComma(inConfiguration));
  return lines;
}

ResultCode activateNewReceiptHeader(Session& session) {
  return session.registerFacts.isSecondVariant
             ? session.link().channel.sendIgnoringAnswer(common::Command("1090").add(19))
             : 0;
}

}  // namespace configurator
