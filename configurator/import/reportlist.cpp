#include "configurator/import/reportlist.h"

#include <QDir>

#include "configurator/core/messages.h"
#include "configurator/import/invalidfile.h"
#include "platform/boxes.h"
#include "platform/numbers.h"
#include "platform/program.h"

namespace configurator {
namespace {

constexpr auto chooseFile = Text{577};
constexpr auto notWritten = Text{1761};

}  // namespace

ReportList::ReportList() {
  setFont(platform::fixedPitchFont());
}

void ReportList::addLines(const QStringList& lines) {
  addItems(lines);
  selectLast();
}

void ReportList::finish(const QStringList& lines) {
  addLines(lines);
  platform::discardPendingInput();
}

QStringList ReportList::lines() const {
  QStringList texts;
  for (int row = 0; row < count(); ++row)
    texts += item(row)->text();
  return texts;
}

QString moduleErrorText(const platform::RunTimeError& error, const QString& location) {
  return " Err =" + platform::withLeadingBlank(error.number()) + "  : " + error.description() + "   ( " + location +
         " ). ";
}

bool attemptImport(Session& session, const ErrorContext& context, ReportList& list, const std::function<void()>& body) {
  const Texts& texts = session.texts;
  QString reason;
  try {
    body();
    return true;
  } catch (const InvalidFile& error) {
    reason = texts[error.reason];
    list.addLines(error.details);
  } catch (const platform::RunTimeError& error) {
    report(session, context, error);
    reason = texts[words::errorPrefix] + platform::withLeadingBlank(error.number()) + " -- " + error.description();
  }
  list.addLines({" ", ' ' + reason, ' ' + texts[words::nothingImported]});
  platform::boxes::critical(reason + '\n' + texts[words::nothingImported]);
  return false;
}

void showNoFileChosen(const Texts& texts) {
  platform::boxes::warning(texts[chooseFile], " IMPORT DB PLU BCR");
}

void showFileNotWritten(const Texts& texts, const QString& path) {
  platform::boxes::critical(texts[notWritten] + '\n' + QDir::toNativeSeparators(path));
}

}  // namespace configurator
