#include "configurator/workspace/denominationswindow.h"

#include <QGridLayout>
#include <QLabel>

#include "configurator/core/commandwords.h"
#include "platform/controls.h"

namespace configurator {
namespace {

constexpr auto companyCaption = Text{403};
constexpr auto listCaption = Text{1075};

constexpr int nameColumn = 2;
constexpr int companyColumn = 3;
constexpr int valueColumn = 4;

// Returns how many companies issue tickets. If session.limits does not have the number, it is the highest company
// number among the tickets. Company numbers above 999 are ignored.
int companyCount(const Session& session, const platform::CellStore& tickets) {
  constexpr int maxCompany = 999;
  if (session.limits.ticketCompanyCount > 0)
    return session.limits.ticketCompanyCount;
  int highestCompany = 1;
  for (int row = 1; row < tickets.rowCountWithHeading(); ++row)
    if (const int company = tickets.text(row, companyColumn).toInt(); company <= maxCompany)
      highestCompany = std::max(highestCompany, company);
  return highestCompany;
}

}  // namespace

DenominationsWindow::DenominationsWindow(const Session& session, const platform::CellStore& ticketRows, QWidget* owner)
    : Window(Border::Dialog, owner),
      companyBox(new QComboBox),
      denominationList(new QListWidget),
      exitButton(new QPushButton(platform::icon("close"), session.texts.trimmed(words::exit))),
      tickets_(ticketRows) {
  setWindowTitle(session.texts.trimmed(listCaption));
  companyBox->setMinimumWidth(90);
  denominationList->setFont(platform::fixedPitchFont());
  setCentralWidget(new QWidget);
  auto* layout = new QGridLayout(centralWidget());
  layout->addWidget(new QLabel(session.texts.trimmed(companyCaption)), 0, 0);
  layout->addWidget(companyBox, 0, 1, Qt::AlignLeft);
  layout->addWidget(new QLabel(session.texts.trimmed(listCaption)), 1, 0, 1, 2);
  layout->addWidget(denominationList, 2, 0, 1, 2);
  layout->addWidget(exitButton, 3, 1, Qt::AlignRight);
  layout->setColumnStretch(1, 1);
  setContentSizeTwips(6900, 5100);
  requestCloseOnEscape();

  connect(exitButton, &QPushButton::clicked, this, &Window::closeWithoutAsking);
  connect(companyBox, &QComboBox::currentTextChanged, this, &DenominationsWindow::listDenominations);
  const int lastCompany = companyCount(session, ticketRows);
  for (int company = 1; company <= lastCompany; ++company)
    companyBox->addItem(QString::number(company));
}

void DenominationsWindow::listDenominations(const QString& companyNumber) {
  constexpr int nameWidth = 28;
  denominationList->clear();
  for (int row = 1; row < tickets_.rowCountWithHeading(); ++row) {
    if (tickets_.text(row, companyColumn) == companyNumber)
      denominationList->addItem(tickets_.text(row, nameColumn).leftJustified(nameWidth, u' ', true) + "  :  " +
                                tickets_.text(row, valueColumn));
  }
}

}  // namespace configurator
