#include "common/messagetable.h"

#include "platform/ansi.h"
#include "platform/boxes.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/program.h"

namespace common {
namespace {

constexpr qsizetype maxMessageLength = 128;

bool isItalian(const QString& language) {
  return language == u"ITA";
}

}  // namespace

MessageTable::MessageTable(QString language, QString content)
    : language_(std::move(language)), content_(std::move(content)) {}

QString MessageTable::message(int number) const {
  const QString key = QStringLiteral("\r\n%1, ").arg(number, 3, 10, QChar(u'0'));
  const qsizetype index = content_.indexOf(key);
  if (index < 0) {
    return isItalian(language_)
               ? "Codice messaggio " + key + "\r\n{non trovato nel file di localizzazione TOLV" + language_ + ".MES}"
               : "Message id " + key + "\r\n{not found in TOLV localization file" + language_ + ".MES}";
  }
  const QString text = content_.mid(index + key.size(), maxMessageLength);
  const qsizetype end = text.indexOf(u" \r\n");
  return end < 0 ? text : text.first(end + 1);
}

std::optional<MessageTable> readMessageTable(const QString& language, const QString& expectedTitle) {
  const QString content =
      platform::fromAnsi(platform::readFile(platform::programFolder() + "/Tolv" + language + ".mes"));
  if (!content.startsWith(expectedTitle + "\r\n"))
    return {};
  return MessageTable(language, content);
}

MessageTable readMessageTableOrEndProgram(const QString& language, const QString& expectedTitle,
                                          const QString& product) {
  QString reason;
  try {
    if (const std::optional<MessageTable> table = readMessageTable(language, expectedTitle))
      return *table;
  } catch (const platform::RunTimeError& error) {
    reason = error.description();
  }
  platform::boxes::critical(messageTableErrorText(language, reason), setupErrorTitle(product));
  platform::endProgramAtOnce();
}

QString setupErrorTitle(const QString& product) {
  return product + " setup file";
}

QString portSettingsWarningText(const QString& language, const QString& reason) {
  return reason + "\r\n" +
         (isItalian(language) ? "errore file di sistema - default di programma verrano usati\r\n"
                                "(se il problema si ripete, contattare assistenza tecnica)"
                              : "system file error - program defaults will be used\r\n"
                                "(if problem persists, contact customer support)");
}

QString messageTableErrorText(const QString& language, const QString& reason) {
  return reason + "\r\n" +
         (isItalian(language) ? "errore file di localizzazione - contattare assistenza tecnica"
                              : "localization file error - contact customer support");
}

}  // namespace common
