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
#include "platform/doubleclickfilter.h"
#include "platform/files.h"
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

Captions captionsOf(const QString& language) {
  return *std::find_if(std::begin(captionTable), std::end(captionTable) - 1,
                       [&](const Captions& captions) { return captions.language == language; });
}

// Shows only pages on this computer: a link to a web site does nothing.
class HelpBrowser : public QTextBrowser {
 public:
  HelpBrowser() {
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
  explicit HelpWindow(QWidget* parent) : Window(Border::Sizable, parent), browser_(new HelpBrowser) {
    setAttribute(Qt::WA_DeleteOnClose);
    setAttribute(Qt::WA_QuitOnClose, false);  // an open help window does not keep the program running
    setWindowIcon(icon(QStringLiteral("help")));
    setCentralWidget(browser_);
    resize(760, 600);
    requestCloseOnEscape();
    auto* toolBar = addToolBar(QString());
    toolBar->setMovable(false);
    const Captions& captions = captionsOf(boxes::currentLanguage());
    QAction* backAction = toolBar->addAction(icon(QStringLiteral("back")), captions.back.toString());
    QAction* forwardAction = toolBar->addAction(icon(QStringLiteral("forward")), captions.forward.toString());
    QAction* contentsAction = toolBar->addAction(icon(QStringLiteral("contents")), captions.contents.toString());
    backAction->setShortcut(QKeySequence::Back);
    forwardAction->setShortcut(QKeySequence::Forward);
    backAction->setEnabled(false);
    forwardAction->setEnabled(false);
    for (QAction* action : {backAction, forwardAction})
      acceptEveryClick(*toolBar->widgetForAction(action));
    connect(backAction, &QAction::triggered, browser_, &QTextBrowser::backward);
    connect(forwardAction, &QAction::triggered, browser_, &QTextBrowser::forward);
    connect(contentsAction, &QAction::triggered, browser_, &QTextBrowser::home);
    connect(browser_, &QTextBrowser::backwardAvailable, backAction, &QAction::setEnabled);
    connect(browser_, &QTextBrowser::forwardAvailable, forwardAction, &QAction::setEnabled);
    connect(browser_, &QTextBrowser::sourceChanged, this, [this] { setWindowTitle(browser_->documentTitle()); });
    // When the user goes back or forward to a page, the window shows the chapter that he had opened there. Qt alone
    // would scroll to the link that he clicked last on that page.
    connect(browser_, &QTextBrowser::historyChanged, this,
            [this] { browser_->scrollToAnchor(browser_->source().fragment()); });
  }

  void showPage(const QString& path) { browser_->setSource(QUrl::fromLocalFile(path)); }

 private:
  QTextBrowser* browser_;
};

}  // namespace

bool openHelp(const QString& helpFile) {
  static const QRegularExpression extension(QStringLiteral(R"(\.[^./\\]*$)"));
  const QString pagePath = QString(helpFile).remove(extension) + QStringLiteral(".html");
  if (!fileExists(pagePath))
    return false;
  static QPointer<HelpWindow> window;
  QWidget* parent = ModalScope::window();  // a modal window blocks all windows except those that it owns
  if (!parent)
    parent = window && window->isActiveWindow() ? window->parentWidget() : QApplication::activeWindow();
  if (window && window->parentWidget() != parent)
    delete window;
  if (!window)
    window = new HelpWindow(parent);
  window->showPage(pathOnDisk(pagePath));
  window->show();
  window->raise();
  window->activateWindow();
  return true;
}

}  // namespace platform
