#include "configurator/core/fatal.h"

#include <QFileInfo>

#include "configurator/core/link.h"
#include "configurator/core/report.h"
#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/program.h"

namespace configurator {
namespace {

// Only what the download itself made, and only where configurations lie.
bool removeCreatedFolder(Session& session) {
  const QFileInfo folder(platform::locate(session.createdFolder));
  const QFileInfo archive(platform::locate(platform::programFolder() + "/Clienti"));
  if (session.createdFolder.isEmpty() || folder.absolutePath() != archive.absoluteFilePath())
    return false;
  const Trap trap{.name = "ERRORECOLLEGAMENTO", .module = "Routine_G", .box = Trap::Box::None};
  return trapped(session, trap, false, [&] {
    platform::deleteFiles(folder.filePath(), "*");
    platform::removeFolder(folder.filePath());
    return true;
  });
}

// What became of the transfer that was running; empty when none was.
QString interruption(Session& session, Text uploaded) {
  const TestiLingua& texts = session.texts;
  if (!session.TrasferimentoInCorso)
    return {};
  switch (session.modoTrasferimento) {
    case ModoTrasferimento::TRASFERIMENTO_ECR_FILE:
      return removeCreatedFolder(session) ? texts.lines({Text{655}, Text{656}, Text{657}})
                                          : texts.lines({Text{655}, Text{657}});
    case ModoTrasferimento::TRASFERIMENTO_FILE_ECR:
      return texts.lines({Text{658}, uploaded, Text{657}});
    case ModoTrasferimento::EDITOR_IMPOSTAZIONI:
      return texts.lines({Text{660}, Text{661}, Text{657}});
    default:
      return {};
  }
}

[[noreturn]] void end(Session& session, Text uploaded, const QString& title) {
  if (const QString text = interruption(session, uploaded); !text.isEmpty())
    platform::boxes::critical(text, title);
  platform::endProgram();
}

}  // namespace

void ERRORECOLLEGAMENTO(Session& session) {
  const QString title = "999";
  platform::boxes::critical(session.texts.lines({Text{654}, Text{653}}), title);
  session.link().drop();
  end(session, Text{661}, title);
}

void ENDVTAP_GIROCHIAVE(Session& session, int position) {
  constexpr int on = 1;
  constexpr int offLine = 99;
  const bool off =
      position == 2 || position == offLine || (session.has(common::Touch) && (position == 100 || position == 10035));
  const TestiLingua& texts = session.texts;
  if (position == on) {
    session.log.progress(" *KEY - " + texts.trimmed(Text{1046}));
  } else if (off) {
    session.log.progress(" *KEY - " + texts.trimmed(Text{1047}) + (position == offLine ? " 99)" : ")"));
    session.link().BoxC1.disconnect();  // the register may say it again while the user reads
    platform::boxes::critical(texts.lines({position == offLine ? Text{652} : Text{654}, Text{653}}));
    session.link().close();
    end(session, Text{659}, {});
  } else {
    session.log.progress(" *KEY - " + texts.trimmed(Text{1048}));
    platform::boxes::critical(texts[Text{662}]);
  }
}

}  // namespace configurator
