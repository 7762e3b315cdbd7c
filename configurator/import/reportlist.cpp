#include "configurator/import/reportlist.h"

#include <QDir>

#include "configurator/core/messages.h"
#include "configurator/import/refused.h"
#include "platform/boxes.h"
#include "platform/numbers.h"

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

QStringList ReportList::lines() const {
  QStringList all;
  for (int row = 0; row < count(); ++row)
    all += item(row)->text();
  return all;
}

QString moduleErrorText(const platform::RunTimeError& error, const QString& place) {
  return " Err =" + platform::withBlankOrMinus(error.number()) + "  : " + error.description() + "   ( " + place +
         " ). ";
}

bool attemptImport(Session& session, const ErrorContext& context, ReportList& list, const std::function<void()>& step) {
  const Texts& texts = session.texts;
  QString reason;
  try {
    step();
    return true;
  } catch (const Refused& refused) {
    reason = texts[refused.reason];
    list.addLines(refused.details);
  } catch (const platform::RunTimeError& error) {
    report(session, context, error);
    reason = texts[words::errorIs] + platform::withBlankOrMinus(error.number()) + " -- " + error.description();
  }
  list.addLines({" ", ' ' + reason, ' ' + texts[words::nothingImported]});
  platform::boxes::critical(reason + '\n' + texts[words::nothingImported]);
  return false;
}

void showNoFileChosen(const Texts& texts) {
  platform::boxes::exclamation(texts[chooseFile], " IMPORT DB PLU BCR");
}

void showFileNotWritten(const Texts& texts, const QString& path) {
  platform::boxes::critical(texts[notWritten] + '\n' + QDir::toNativeSeparators(path));
}

}  // namespace configurator
