#include "configurator/keyboard/classic/functions.h"

#include <algorithm>

#include "configurator/keyboard/classic/keytables.h"
#include "platform/numbers.h"

namespace configurator::classic {
namespace {

constexpr qsizetype codeDigits = 3;

struct Function {
  int code;
  const char* wording;  // in Italian, like the captions of the keys
  quint32 onlyFor = 0;  // models of this trait; 0: all
};

constexpr Function functions[] = {
    {0, "Nessuna funzione"},
    {2, "Shift (secondo livello dei tasti)"},
    {3, "Giornale elettronico (DGFE)"},
    {4, "Promozione NxM", common::CustomerDatabases},
    {7, "Codice numerico"},
    {8, "Codice alfanumerico"},
    {9, "Programmazione della partita IVA"},
    {16, "Bonifico"},
    {17, "Descrizione libera dell'articolo"},
    {18, "Codice fiscale del cliente"},
    {20, "Visualizza il totale in cassa"},
    {21, "Visualizza il prezzo"},
    {22, "Codice a barre EAN / UPC"},
    {23, "Codice a barre Code 39"},
    {24, "Codice farmaceutico"},
    {25, "Storno"},
    {26, "Separatore"},
    {27, "Cancella (CL)"},
    {28, "Doppio zero"},
    {29, "Prezzo 1"},
    {30, "Prezzo 2"},
    {31, "Prezzo 3"},
    {32, "Prezzo 4"},
    {33, "Contributo RAEE"},
    {37, "Percentuale"},
    {44, "Virgola decimale"},
    {48, "Cifra 0"},
    {49, "Cifra 1"},
    {50, "Cifra 2"},
    {51, "Cifra 3"},
    {52, "Cifra 4"},
    {53, "Cifra 5"},
    {54, "Cifra 6"},
    {55, "Cifra 7"},
    {56, "Cifra 8"},
    {57, "Cifra 9"},
    {80, "Contanti"},
    {81, "Contanti (numero da digitare)"},
    {82, "Assegni"},
    {83, "Assegni (numero da digitare)"},
    {84, "Credito"},
    {85, "Credito (numero da digitare)"},
    {86, "Carta di credito"},
    {87, "Carta di credito (numero da digitare)"},
    {88, "Corrispettivi non riscossi"},
    {89, "Corrispettivi non riscossi (numero da digitare)"},
    {90, "Ticket"},
    {91, "Ticket (numero da digitare)"},
    {94, "Valuta"},
    {95, "Valuta (numero da digitare)"},
    {96, "Correzione"},
    {97, "Annulla scontrino"},
    {98, "Ripetizione"},
    {99, "Versamento"},
    {100, "Prelievo"},
    {101, "Visualizza il totale precedente"},
    {102, "Duplicato dello scontrino"},
    {104, "Unione scontrini"},
    {105, "Apri cassetto"},
    {112, "Reparto (numero da digitare)"},
    {113, "Reparto"},
    {114, "PLU (numero da digitare)"},
    {115, "PLU"},
    {116, "Operatore (numero da digitare)", common::Extended},
    {117, "Operatore", common::Extended},
    {118, "Cliente (numero da digitare)", common::CustomerDatabases},
    {119, "Cliente", common::CustomerDatabases},
    {120, "Chip card", common::CustomerDatabases},
    {122, "Sconto percentuale"},
    {123, "Sconto a valore"},
    {124, "Maggiorazione percentuale"},
    {125, "Maggiorazione a valore"},
    {128, "Sconto programmato"},
    {131, "Sconto indiretto"},
    {132, "Maggiorazione programmata"},
    {133, "Listino 1"},
    {134, "Listino 2"},
    {135, "Listino 3"},
    {136, "Listino 4"},
    {138, "Recupero credito"},
    {144, "Pagamento di corrispettivi non riscossi"},
    {145, "Reso merce"},
    {148, "Intestazione"},
    {149, "Subtotale"},
    {150, "Avanzamento carta"},
    {154, "Ricevuta"},
    {155, "Fattura"},
    {156, "Scontrino multiplo"},
    {157, "Subtotale con stampa"},
    {159, "Fattura ordinaria"},
    {244, "Moltiplicazione (X)"},
};

bool needsParameter(int function) {
  using namespace code;
  constexpr std::array asked{card, ticket, currency, department, plu, clerk, customer};
  return takesFirstEntry(function) || std::ranges::count(asked, function) != 0;
}

bool offers(const Keyboard& keyboard, const Function& function) {
  const bool givesParameters = !keyboard.groups.front()->prompts[Shift].empty();
  const bool hasIt =
      function.onlyFor == 0 || common::modelHas(QString(keyboard.model), common::Trait(function.onlyFor));
  return hasIt && (givesParameters || !needsParameter(function.code));
}

QString lineOf(int function, const QString& wording) {
  return QString::number(function).rightJustified(codeDigits, u'0') + ' ' + wording;
}

}  // namespace

bool takesFirstEntry(int function) {
  return function == code::cash || function == code::cheque || function == code::credit ||
         function == code::uncollected;
}

QStringList functionList(QStringView fileName) {
  QStringList lines;
  for (int function = 0; function <= largestStored; ++function)
    lines += lineOf(function, QString(20, u'-'));
  for (const Keyboard& keyboard : keyboards())
    for (const Function& function : functions)
      if (fileName == QLatin1StringView(keyboard.functionList) && offers(keyboard, function))
        lines[function.code] = lineOf(function.code, function.wording);
  return lines;
}

bool isSeparator(const QString& line) {
  return line.contains("-------");
}

std::optional<int> functionOf(const QString& line) {
  // Not a digit further: the wording may begin with one.
  const qint64 function = platform::leadingInteger(line.trimmed().section(u' ', 0, 0));
  if (isSeparator(line) || function < 0 || function > largestStored)
    return {};
  return int(function);
}

QString wordingOf(const QString& line) {
  return line.mid(codeDigits + 1);
}

}  // namespace configurator::classic
