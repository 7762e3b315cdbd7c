#include "configurator/workspace/denominationswindow.h"

#include <QGridLayout>
#include <QLabel>

#include "platform/controls.h"

namespace configurator {
namespace {

constexpr auto exitCaption = Text{15};
constexpr auto companyCaption = Text{403};
constexpr auto listCaption = Text{1075};

constexpr int nameColumn = 2;
constexpr int companyColumn = 3;
constexpr int valueColumn = 4;

// Where the payments do not tell them, the tickets do.
int companiesOf(const Session& session, const platform::CellStore& tickets) {
  constexpr int mostBelieved = 999;
  if (session.limits.ticketCompanies > 0)
    return session.limits.ticketCompanies;
  int highest = 1;
  for (int row = 1; row < tickets.rows(); ++row)
    if (const int company = tickets.text(row, companyColumn).toInt(); company <= mostBelieved)
      highest = std::max(highest, company);
  return highest;
}

}  // namespace

DenominationsWindow::DenominationsWindow(const Session& session, const platform::CellStore& ticketRows, QWidget* owner)
    : Window(Border::Dialog, owner),
      Combo2(new QComboBox),
      List2(new QListWidget),
      Command32(new QPushButton(platform::icon("close"), session.texts.trimmed(exitCaption))),
      tickets_(ticketRows) {
  setWindowTitle(session.texts.trimmed(listCaption));
  Combo2->setMinimumWidth(90);
  List2->setFont(platform::fixedPitchFont());
  setCentralWidget(new QWidget);
  auto* layout = new QGridLayout(centralWidget());
  layout->addWidget(new QLabel(session.texts.trimmed(companyCaption)), 0, 0);
  layout->addWidget(Combo2, 0, 1, Qt::AlignLeft);
  layout->addWidget(new QLabel(session.texts.trimmed(listCaption)), 1, 0, 1, 2);
  layout->addWidget(List2, 2, 0, 1, 2);
  layout->addWidget(Command32, 3, 1, Qt::AlignRight);
  layout->setColumnStretch(1, 1);
  setClientTwips(6900, 5100);
  exitOnEscape();

  connect(Command32, &QPushButton::clicked, this, &Window::leave);
  connect(Combo2, &QComboBox::currentTextChanged, this, &DenominationsWindow::listCompany);
  const int companies = companiesOf(session, ticketRows);
  for (int company = 1; company <= companies; ++company)
    Combo2->addItem(QString::number(company));
}

void DenominationsWindow::listCompany(const QString& company) {
  constexpr int nameWidth = 28;
  List2->clear();
  for (int row = 1; row < tickets_.rows(); ++row) {
    if (tickets_.text(row, companyColumn) == company)
      List2->addItem(tickets_.text(row, nameColumn).leftJustified(nameWidth, u' ', true) + "  :  " +
                     tickets_.text(row, valueColumn));
  }
}

}  // namespace configurator
