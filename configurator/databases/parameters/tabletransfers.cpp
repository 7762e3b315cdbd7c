#include "configurator/databases/parameters/tabletransfers.h"

#include "configurator/configurations/seal.h"
#include "configurator/core/asking.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/databases/parameters/tablefile.h"
#include "configurator/settings/parameterstore.h"
#include "configurator/settings/shops.h"

namespace configurator {
namespace {

constexpr QStringView minRelease = u"R1.1.0";  // older registers lack the parameter tables

// Returns the result of body(). If the register does not answer, throws NoAnswerError in place of the
// ParameterLinkError that body() has thrown. If the link was lost during a transfer, the program ends.
template <typename Body>
auto runRequiringAnswer(Session& session, const Body& body) {
  try {
    return body();
  } catch (const ParameterLinkError& error) {
    requireAnswer(session, error.code);
    throw;
  }
}

ResultCode probeTable(Session& session, const ParameterTable& table) {
  if (session.registerFacts.firmwareRelease < minRelease)
    return Parameter::Missing;
  const devices::Channel::RefusalRetry refusalRetry(session.link().channel);
  return RegisterParameters(session).queryLimits(table.preset.kind, table.firstId).code;
}

class TableTransfer {
 public:
  TableTransfer(Session& session, const ParameterTable& table, Progress& progress)
      : session_(session), table_(table), progress_(progress), parameters_(session) {}

  Outcome download() { return run(table_.routines.download, &TableTransfer::downloadRows); }
  Outcome upload() { return run(table_.routines.upload, &TableTransfer::uploadRows); }

 private:
  Outcome run(const char* routine, void (TableTransfer::*transferRows)()) {
    const auto body = [&] {
      if (const int code = probeTable(session_, table_); code != 0)
        return code == Parameter::Missing ? Outcome::absent() : Outcome::failed(code);
      (this->*transferRows)();
      return tally_.outcome();
    };
    const char* const abbreviation = table_.file.abbreviation;
    return attemptTransfer(
        session_, progress_, {.routine = routine, .module = table_.routines.module}, abbreviation,
        [&] { return runRequiringAnswer(session_, body); },
        session_.texts[words::errorOccurred] + '(' + abbreviation + ")  %1");
  }

  void downloadRows() {
    const RegisterFacts& facts = session_.registerFacts;
    TableFile file(session_, table_, {facts.linkedModel, facts.firmwareVersion, currentStamp(), true});
    for (int row = 1; row <= table_.rowCount(session_); ++row) {
      const Parameter parameter = readRow(row);
      if (parameter.hasValue)
        file.setRow(row, table_.valueFormat.split(parameter.value));
      else
        file.addUnreportedRow(row);
      reportRow(row, parameter.code, words::recordNotRead);
    }
    if (tally_.outcome().hasTransferredData())
      file.save();
  }

  void uploadRows() {
    const TableFile file(session_, table_);
    QStringList keptRows;
    for (int row = 1; row <= std::min(table_.rowCount(session_), file.rowCount()); ++row) {
      const Cells cells = file.read(row);
      QString value = table_.valueFormat.joinForUpload(cells);
      if (file.isUnreported(row)) {
        const bool isTyped = file.hasValue(row);
        const Parameter registerParameter = readRow(row);
        if (isTyped && !registerParameter.hasValue) {  // sending the row would delete values that cannot be read
          reportRow(row, registerParameter.code, words::recordNotWritten);
          continue;
        }
        const QString newValue = mergedValue(cells, table_.valueFormat.split(registerParameter.value));
        if (newValue != value || !registerParameter.hasValue)
          keptRows += QString::number(row);
        if (!isTyped)
          continue;
        value = newValue;
      }
      if (table_.valueFormat.mayBeEmpty || !value.isEmpty())
        reportRow(row, parameters_.write(table_.preset.kind, table_.idOf(row), value), words::recordNotWritten);
    }
    reportKeptRows(keptRows);
  }

  Parameter readRow(int row) { return parameters_.readValue(table_.preset.kind, table_.idOf(row)); }

  QString mergedValue(Cells cells, const Cells& registerCells) const {
    for (qsizetype index = 0; QString & cell : cells) {
      if (cell.isEmpty() && !isBlankOrZero(registerCells[index]))
        cell = registerCells[index];
      ++index;
    }
    return table_.valueFormat.joinForUpload(cells);
  }

  // Reports the rows in which the register keeps its own values after the upload. The user is told because these values
  // may come from another shop. If the register and the configuration belong to the same shop, nothing is reported.
  void reportKeptRows(const QStringList& keptRows) {
    // compareShopWithRegister() recognises the shop by the header that the register prints on its receipts. An upload
    // replaces this header only after the tables, so the register still has the header of its shop.
    if (keptRows.isEmpty() || compareShopWithRegister(session_) == ShopMatch::Same)
      return;
    const QString keptLine = recordsNotReplacedLine(session_, keptRows);
    progress_.addLine("    " + keptLine);
    session_.log.addToHistoryFile(session_.texts.trimmed(table_.file.name) + session_.texts[colon] + keptLine,
                                  historyPathIn(session_.configurationFolder));
    tally_.noteDataNotSent();
  }

  void reportRow(int row, ResultCode code, Text refusal) {
    progress_.showRecordsDone(row);
    tally_.add(code);
    if (code != 0)
      progress_.addLine("    " + QString::number(code) + session_.texts[refusal] + QString::number(row));
  }

  Session& session_;
  const ParameterTable& table_;
  Progress& progress_;
  RegisterParameters parameters_;
  Tally tally_;
};

template <const ParameterTable& table>
constexpr Mover moverOf{
    .download = [](Session& session, Progress& progress) { return TableTransfer(session, table, progress).download(); },
    .upload = [](Session& session, Progress& progress) { return TableTransfer(session, table, progress).upload(); },
    .isFileComplete =
        [](Session& session) { return TableFile(session, table).isComplete(table.shownRowCount(session)); },
    .isOnRegister =
        [](Session& session) {
          return runRequiringAnswer(session, [&session] { return probeTable(session, table); }) != Parameter::Missing;
        },
};

}  // namespace

Finding findRowsOnlyOnRegister(Session& session, const ParameterTable& table) {
  const TableFile file(session, table);
  std::vector<int> rowsToSend;
  for (int row = 1; row <= std::min(table.rowCount(session), file.rowCount()); ++row) {
    if (!file.hasValue(row))
      continue;
    if (!isBlankOrZero(table.valueFormat.joinForUpload(file.read(row))))
      return Finding::Nothing;
    rowsToSend.push_back(row);
  }
  return runRequiringAnswer(session, [&] {
    if (probeTable(session, table) == Parameter::Missing)
      return Finding::Nothing;
    RegisterParameters parameters(session);
    return searchRegister(session, rowsToSend.size(), [&](std::size_t index) {
      const Parameter parameter = parameters.readValue(table.preset.kind, table.idOf(rowsToSend[index]));
      return RecordAnswer{parameter.code, {parameter.value}};
    });
  });
}

constinit const Mover levelsMover = moverOf<functionLevels>;
constinit const Mover tablesMover = moverOf<restaurantTables>;
constinit const Mover modifiersMover = moverOf<modifierTexts>;

}  // namespace configurator
