#include "platform/help.h"

#include <QAction>
#include <QApplication>
#include <QPointer>
#include <QRegularExpression>
#include <QTextBrowser>
#include <QToolBar>
#include <QUrl>
#include <algorithm>

#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/files.h"
#include "platform/quickpresses.h"
#include "platform/window.h"

namespace platform {

namespace {

struct Captions {
  QStringView language, back, forward, contents;
};

constexpr Captions captionTable[] = {
    {u"ITA", u"Indietro", u"Avanti", u"Sommario"}, {u"ENG", u"Back", u"Forward", u"Contents"},
    {u"GER", u"Zurück", u"Vorwärts", u"Inhalt"},   {u"FRA", u"Précédent", u"Suivant", u"Sommaire"},
    {u"ESP", u"Atrás", u"Adelante", u"Contenido"},
};

const Captions& captionsOf(const QString& language) {
  return *std::find_if(std::begin(captionTable), std::end(captionTable) - 1,
                       [&](const Captions& captions) { return captions.language == language; });
}

// Shows only pages on this computer: a link to a web site does nothing.
class LocalHelpPageBrowser : public QTextBrowser {
 public:
  LocalHelpPageBrowser() {
    setFrameShape(QFrame::NoFrame);
    document()->setDocumentMargin(20);
  }

 protected:
  void doSetSource(const QUrl& url, QTextDocument::ResourceType type) override {
    if (url.isRelative() || url.isLocalFile())
      QTextBrowser::doSetSource(url, type);
  }
};

class HelpWindow : public Window {
 public:
  explicit HelpWindow(QWidget* parent) : Window(Border::Sizable, parent), pages_(new LocalHelpPageBrowser) {
    setAttribute(Qt::WA_DeleteOnClose);
    setAttribute(Qt::WA_QuitOnClose, false);  // an open help window does not keep the program running
    setWindowIcon(icon(QStringLiteral("help")));
    setCentralWidget(pages_);
    resize(760, 600);
    requestCloseOnEscape();
    auto* bar = addToolBar(QString());
    bar->setMovable(false);
    const Captions& captions = captionsOf(boxes::currentLanguage());
    QAction* back = bar->addAction(icon(QStringLiteral("back")), captions.back.toString());
    QAction* forward = bar->addAction(icon(QStringLiteral("forward")), captions.forward.toString());
    QAction* contents = bar->addAction(icon(QStringLiteral("contents")), captions.contents.toString());
    back->setShortcut(QKeySequence::Back);
    forward->setShortcut(QKeySequence::Forward);
    back->setEnabled(false);
    forward->setEnabled(false);
    for (QAction* step : {back, forward})
      acceptEveryClick(*bar->widgetForAction(step));
    connect(back, &QAction::triggered, pages_, &QTextBrowser::backward);
    connect(forward, &QAction::triggered, pages_, &QTextBrowser::forward);
    connect(contents, &QAction::triggered, pages_, &QTextBrowser::home);
    connect(pages_, &QTextBrowser::backwardAvailable, back, &QAction::setEnabled);
    connect(pages_, &QTextBrowser::forwardAvailable, forward, &QAction::setEnabled);
    connect(pages_, &QTextBrowser::sourceChanged, this, [this] { setWindowTitle(pages_->documentTitle()); });
    // When the user goes back or forward to a page, the window shows the chapter that he had opened there. Qt alone
    // would scroll to the link that he clicked last on that page.
    connect(pages_, &QTextBrowser::historyChanged, this,
            [this] { pages_->scrollToAnchor(pages_->source().fragment()); });
  }

  void showPage(const QString& page) { pages_->setSource(QUrl::fromLocalFile(page)); }

 private:
  QTextBrowser* pages_;
};

}  // namespace

bool openHelp(const QString& helpFile) {
  static const QRegularExpression extension(QStringLiteral(R"(\.[^./\\]*$)"));
  const QString page = QString(helpFile).remove(extension) + QStringLiteral(".html");
  if (!fileExists(page))
    return false;
  static QPointer<HelpWindow> window;
  QWidget* owner = QApplication::activeModalWidget();  // a modal window blocks all windows except those that it owns
  if (!owner)
    owner = window && window->isActiveWindow() ? window->parentWidget() : QApplication::activeWindow();
  if (window && window->parentWidget() != owner)
    delete window;
  if (!window)
    window = new HelpWindow(owner);
  window->showPage(pathWithExistingSpelling(page));
  window->show();
  window->raise();
  window->activateWindow();
  return true;
}

}  // namespace platform
