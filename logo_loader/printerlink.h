#pragma once

#include <QSize>
#include <functional>
#include <optional>

#include "common/settings.h"
#include "devices/controls.h"

namespace logo_loader {

// The register as the logo loader knows it, from the opening of the link to its end.
class PrinterLink {
 public:
  struct Identification {
    QString reportedName;  // empty when the register gave none
    QString Identity, ElaRelease, FiscalRelease;
  };

  explicit PrinterLink(QString machine);

  bool open(const common::ParametriPorta& port);  // whether the printer is there
  Identification identify();                      // of a register whose printer is there
  void close();

  bool isChosenMachine() const;           // in the free logo mode every register is
  bool hasJournal() const;                // of the connected register
  std::optional<int> widestLogo() const;  // of the chosen machine; none when no logos are made for it

  // Results as the register gives them. The blocks follow a picture's beginning; each tells how much is sent by then.
  int beginPicture(QSize size, bool reset);
  int sendBlocks(const QByteArray& data, const std::function<void(int sent)>& progress);
  int sendQrText(const QString& text);

  const QString ModelloCorrente;
  QString ModelloCollegato;
  bool CollegamentoEsternoNegato = false;
  bool StampanteAperta = false;  // the register may be written
  devices::PRNControl PRNC;

 private:
  void switchExternalLinkOn(bool lan);
  void readPaper();

  devices::BoxC BoxC1;
  devices::TRCControl TRCC;
  bool CollegamentoEsternoAttivato = false;  // by this program, which then has to switch it off
  QString StazioniStampa = QStringLiteral("1");
  bool widePaper_ = false;
  bool silent_ = false;
};

}  // namespace logo_loader
