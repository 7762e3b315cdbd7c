#include "configurator/configurations/archivepanel.h"

#include <QCoreApplication>
#include <QGridLayout>
#include <QKeyEvent>
#include <QPainter>

#include "configurator/configurations/archive.h"
#include "configurator/configurations/datafiles.h"
#include "configurator/configurations/noteswindow.h"
#include "configurator/core/report.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/files.h"

namespace configurator {
namespace {

// One line that others wrote. It never widens the window; what finds no room ends in dots.
class Line : public QLabel {
 public:
  QSize minimumSizeHint() const override { return {0, QLabel::minimumSizeHint().height()}; }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    painter.drawText(rect(), Qt::AlignVCenter, fontMetrics().elidedText(text(), Qt::ElideRight, width()));
  }
};

QLabel* heading(double size) {
  auto* label = new Line;
  platform::makeHeading(*label, size);
  return label;
}

template <typename Label = QLabel>
QLabel* quiet(const QString& text = {}) {
  auto* label = new Label;
  label->setText(text);
  platform::setTextColour(*label, platform::colours::quiet);
  return label;
}

// For reading only: nothing in it can be picked.
QListWidget* readingList() {
  auto* list = new QListWidget;
  list->setSelectionMode(QAbstractItemView::NoSelection);
  list->setFocusPolicy(Qt::NoFocus);
  return list;
}

// Whoever looks for "bar centrale" also means Bar_Centrale.
QString comparable(const QString& name) {
  return name.toCaseFolded().replace(u'_', u' ');
}

QStringList contents(const Session& session, const QString& folder) {
  QStringList names;
  for (const DataFile& file : dataFiles())
    if (platform::fileExists(folder + '/' + file.fileName()))
      names += session.texts.trimmed(file.name);
  return names;
}

}  // namespace

ArchivePanel::ArchivePanel(Session& session, Main& window, ConfigurationServices services)
    : desk_{session, window, std::move(services)} {
  picture = new QLabel;
  Label5 = heading(11);
  auto* title = new QHBoxLayout;
  title->addWidget(picture);
  title->addWidget(Label5, 1);

  auto* layout = new QGridLayout(this);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->addLayout(title, 0, 0, 1, 2);
  layout->addWidget(buildList(), 1, 0);
  layout->addWidget(buildDetails(), 1, 1);
  layout->addLayout(buildButtons(), 2, 0, 1, 2);
  layout->setColumnStretch(0, 2);
  layout->setColumnStretch(1, 5);
  layout->setRowStretch(1, 1);
  AGGIORNAELENCO();
}

QWidget* ArchivePanel::buildList() {
  search = new QLineEdit;
  search->setPlaceholderText(desk_.session.texts.trimmed(Text{193}));
  search->addAction(platform::icon("search"), QLineEdit::LeadingPosition);
  search->setClearButtonEnabled(true);
  search->installEventFilter(this);
  connect(search, &QLineEdit::textChanged, this, &ArchivePanel::narrow);
  List2 = new QListWidget;
  List2->installEventFilter(this);
  connect(List2, &QListWidget::itemSelectionChanged, this, &ArchivePanel::showPicked);
  connect(List2, &QListWidget::itemDoubleClicked, this, &ArchivePanel::activate);

  auto* frame = new QWidget;
  auto* rows = new QVBoxLayout(frame);
  rows->setContentsMargins(0, 0, 0, 0);
  rows->addWidget(search);
  rows->addWidget(List2);
  return frame;
}

QWidget* ArchivePanel::buildDetails() {
  const TestiLingua& texts = desk_.session.texts;
  Text2 = heading(14);
  changed = quiet();
  changed->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
  Command3 = new QPushButton(platform::icon("notes"), {});
  Command3->setToolTip(texts.trimmed(Text{385}));
  connect(Command3, &QPushButton::clicked, this, &ArchivePanel::Command3_Click);
  notes = quiet<Line>();
  File2 = readingList();
  List4 = readingList();

  auto* picked = new QFrame;
  auto* grid = new QGridLayout(picked);
  grid->setContentsMargins(8, 0, 0, 0);
  grid->addWidget(Text2, 0, 0, 1, 2);
  grid->addWidget(changed, 0, 2);
  grid->addWidget(Command3, 1, 0);
  grid->addWidget(notes, 1, 1, 1, 2);
  grid->addWidget(quiet(texts.trimmed(Text{84})), 2, 0, 1, 2);
  grid->addWidget(quiet(texts.trimmed(Text{1049})), 2, 2);
  grid->addWidget(File2, 3, 0, 1, 2);
  grid->addWidget(List4, 3, 2);
  grid->setColumnStretch(1, 1);
  grid->setColumnStretch(2, 2);
  grid->setRowStretch(3, 1);

  auto* nothing = quiet(texts[Text{625}]);
  nothing->setAlignment(Qt::AlignCenter);
  Frame10 = new QStackedWidget;
  Frame10->addWidget(nothing);
  Frame10->addWidget(picked);
  return Frame10;
}

QLayout* ArchivePanel::buildButtons() {
  Command2 = new QPushButton;
  Command26 = new QPushButton(desk_.session.texts.trimmed(Text{34}));
  connect(Command2, &QPushButton::clicked, this, &ArchivePanel::run);
  connect(Command26, &QPushButton::clicked, this, &ArchivePanel::Command26_Click);
  for (QPushButton* button : {Command2, Command3, Command26})
    button->setAutoDefault(true);  // Enter presses the one that has the focus
  auto* buttons = new QHBoxLayout;
  buttons->addStretch();
  buttons->addWidget(Command2);
  buttons->addWidget(Command26);
  return buttons;
}

void ArchivePanel::AGGIORNAELENCO() {
  Session& session = desk_.session;
  if (!desk_.window.isEnabled())  // the transfer window may be filling a configuration; its end comes here again
    return;
  dropUnfilled(session);
  const QString before = picked();
  List2->clear();
  trapped(session, {.name = "AGGIORNAELENCO", .module = "Routine_G"},
          [&] { List2->addItems(configurations(session)); });
  narrow();
  if (const QList<QListWidgetItem*> same = List2->findItems(before, Qt::MatchFixedString); !same.isEmpty())
    List2->setCurrentItem(same.front());
}

bool ArchivePanel::isBuilt(AzioneRichiesta number) const {
  const Action* const action = findAction(number);
  return action != nullptr && action->isBuilt(desk_.services);
}

void ArchivePanel::choose(AzioneRichiesta number) {
  const Action* const action = findAction(number);
  if (action == nullptr)
    return;
  const TestiLingua& texts = desk_.session.texts;
  desk_.session.azione = number;
  picture->setPixmap(platform::icon(action->icon).pixmap(24, 24));
  // The brackets of the entries are too much for a heading.
  QString title = texts[action->title] + texts[action->titleEnd];
  Label5->setText(title.remove(u'(').remove(u')').trimmed());
  Command2->setDefault(!action->destructive);  // Enter runs it from anywhere
  platform::setTextColour(*Command2, action->destructive ? QColor(0xb9, 0x1c, 0x1c) : QColor());
  search->clear();
  List2->setCurrentItem(nullptr);
  AGGIORNAELENCO();
  showPicked();
}

void ArchivePanel::AggancioNuovoCliente() {
  configurator::AggancioNuovoCliente(desk_);
  AGGIORNAELENCO();
}

void ArchivePanel::ScaricaConfigurazioneDaECR() {
  configurator::ScaricaConfigurazioneDaECR(desk_);
  AGGIORNAELENCO();
}

QString ArchivePanel::picked() const {
  const QList<QListWidgetItem*> items = List2->selectedItems();
  return items.isEmpty() ? QString() : items.front()->text();
}

// A typed text picks the first name that holds it, so that Enter can follow at once.
void ArchivePanel::narrow() {
  const QString typed = comparable(search->text());
  QListWidgetItem* first = nullptr;
  for (int row = 0; row < List2->count(); ++row) {
    QListWidgetItem* const item = List2->item(row);
    const bool fits = comparable(item->text()).contains(typed);
    item->setHidden(!fits);
    if (fits && first == nullptr)
      first = item;
  }
  if (!typed.isEmpty())
    List2->setCurrentItem(first);
}

void ArchivePanel::showPicked() {
  const QString name = picked();
  showCommand(name);
  Frame10->setCurrentIndex(name.isEmpty() ? 0 : 1);
  Text2->setText(name);
  notes->clear();
  changed->clear();
  File2->clear();
  List4->clear();
  if (name.isEmpty())
    return;
  const Trap trap{.name = "List2_Click", .module = "Main", .box = Trap::Box::None, .where = " in "};
  trapped(desk_.session, trap, [this, folder = configurationFolder(name)] {
    const QString text = readNotes(folder).trimmed();
    notes->setText(text.isEmpty() ? Command3->toolTip() : text.section(u'\n', 0, 0));
    changed->setText(lastChange(folder).toString("dd-MM-yyyy hh:mm"));  // as in the history
    File2->addItems(contents(desk_.session, folder));
    List4->addItems(readHistory(folder));
    List4->scrollToBottom();
  });
}

void ArchivePanel::showCommand(const QString& name) {
  const Action* const action = findAction(desk_.session.azione);
  if (action == nullptr)
    return;
  constexpr int widest = 360;
  const QString caption =
      desk_.session.texts.trimmed(action->command) + (action->destructive ? ": " + name : QString());
  Command2->setText(Command2->fontMetrics().elidedText(caption, Qt::ElideMiddle, widest));
}

// What cannot be taken back waits for the button that names it.
void ArchivePanel::activate() {
  const Action* const action = findAction(desk_.session.azione);
  if (action != nullptr && action->destructive && !picked().isEmpty())
    Command2->setFocus();
  else
    run();
}

void ArchivePanel::run() {
  COMMAND2_CLICK(desk_, picked());
  AGGIORNAELENCO();
  desk_.window.refresh();
}

void ArchivePanel::Command3_Click() {
  Note(desk_.session, configurationFolder(picked()), &desk_.window).showModal();
  showPicked();
}

void ArchivePanel::Command26_Click() {
  endAction(desk_);
}

void ArchivePanel::showEvent(QShowEvent* event) {
  ConfigurationPanel::showEvent(event);
  search->setFocus();
}

void ArchivePanel::keyPressEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_Escape)
    Command26_Click();
  else
    ConfigurationPanel::keyPressEvent(event);
}

// Text and list work as one: letters go to the text, arrows to the list, from wherever the user is.
bool ArchivePanel::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() != QEvent::KeyPress)
    return false;
  const auto* const key = static_cast<QKeyEvent*>(event);
  switch (key->key()) {
    case Qt::Key_Return:
    case Qt::Key_Enter:
      activate();
      return true;
    case Qt::Key_Up:
    case Qt::Key_Down:
    case Qt::Key_PageUp:
    case Qt::Key_PageDown:
      return watched == search && QCoreApplication::sendEvent(List2, event);
    default:
      if (watched != List2 || key->text().isEmpty() || !key->text().front().isPrint())
        return false;
      search->setFocus();
      return QCoreApplication::sendEvent(search, event);
  }
}

}  // namespace configurator
