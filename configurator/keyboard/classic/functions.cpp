#include "configurator/keyboard/classic/functions.h"

#include <algorithm>
#include <array>

#include "configurator/keyboard/classic/keytables.h"
#include "platform/numbers.h"

namespace configurator::classic {
namespace {

constexpr qsizetype codeLength = 3;

struct Function {
  int code;
  std::array<const char*, common::languages.size()> names;
  quint32 requiredTrait = 0;  // only for models with this trait; 0: needs no trait
};

constexpr Function functions[] = {
    {0, {"Nessuna funzione", "No function", "Keine Funktion", "Sin función", "Aucune fonction"}},
    {2,
     {"Shift (secondo livello dei tasti)", "Shift (second function of the keys)", "Shift (Zweitfunktion der Tasten)",
      "Shift (segunda función de las teclas)", "Shift (seconde fonction des touches)"}},
    {3,
     {"Giornale elettronico (DGFE)", "Electronic journal", "Elektronisches Journal", "Diario electrónico",
      "Journal électronique"}},
    {4, {"Promozione NxM", "NxM promotion", "NxM-Aktion", "Promoción NxM", "Promotion NxM"}, common::CustomerDatabases},
    {7, {"Codice numerico", "Numeric code", "Numerischer Code", "Código numérico", "Code numérique"}},
    {8,
     {"Codice alfanumerico", "Alphanumeric code", "Alphanumerischer Code", "Código alfanumérico",
      "Code alphanumérique"}},
    {9,
     {"Programmazione della partita IVA", "Enter VAT number", "USt-IdNr. eingeben", "Introducir NIF/CIF",
      "Saisir le n° de TVA"}},
    {16, {"Bonifico", "Allowance", "Abzug", "Bonificación", "Déduction"}},
    {17,
     {"Descrizione libera dell'articolo", "Free item description", "Freie Artikelbezeichnung",
      "Descripción libre del artículo", "Libellé libre de l'article"}},
    {18,
     {"Codice fiscale del cliente", "Customer's tax code", "Steuernummer des Kunden", "NIF del cliente",
      "SIRET du client"}},
    {20,
     {"Visualizza il totale in cassa", "Show drawer total", "Kassenbestand anzeigen", "Mostrar total en caja",
      "Afficher le total en caisse"}},
    {21, {"Visualizza il prezzo", "Show price", "Preis anzeigen", "Mostrar precio", "Afficher le prix"}},
    {22,
     {"Codice a barre EAN / UPC", "EAN / UPC barcode", "Barcode EAN / UPC", "Código de barras EAN / UPC",
      "Code-barres EAN / UPC"}},
    {23,
     {"Codice a barre Code 39", "Code 39 barcode", "Barcode Code 39", "Código de barras Code 39",
      "Code-barres Code 39"}},
    {24,
     {"Codice farmaceutico", "Pharmacy barcode", "Barcode Apotheke", "Código de barras de farmacia",
      "Code-barres pharmacie"}},
    {25, {"Storno", "Void", "Storno", "Anulación", "Annulation article"}},
    {26, {"Separatore", "Separator", "Trennzeile", "Separador", "Séparateur"}},
    {27, {"Cancella (CL)", "Clear (CL)", "Löschen (CL)", "Borrar (CL)", "Effacer (CL)"}},
    {28, {"Doppio zero", "Double zero", "Doppelnull", "Doble cero", "Double zéro"}},
    {29, {"Prezzo 1", "Price 1", "Preis 1", "Precio 1", "Prix 1"}},
    {30, {"Prezzo 2", "Price 2", "Preis 2", "Precio 2", "Prix 2"}},
    {31, {"Prezzo 3", "Price 3", "Preis 3", "Precio 3", "Prix 3"}},
    {32, {"Prezzo 4", "Price 4", "Preis 4", "Precio 4", "Prix 4"}},
    {33, {"Contributo RAEE", "WEEE recycling fee", "WEEE-Gebühr", "Tasa RAEE", "Éco-participation"}},
    {37, {"Percentuale", "Percentage", "Prozent", "Porcentaje", "Pourcentage"}},
    {44, {"Virgola decimale", "Decimal point", "Komma", "Coma decimal", "Virgule décimale"}},
    {48, {"Cifra 0", "Digit 0", "Ziffer 0", "Cifra 0", "Chiffre 0"}},
    {49, {"Cifra 1", "Digit 1", "Ziffer 1", "Cifra 1", "Chiffre 1"}},
    {50, {"Cifra 2", "Digit 2", "Ziffer 2", "Cifra 2", "Chiffre 2"}},
    {51, {"Cifra 3", "Digit 3", "Ziffer 3", "Cifra 3", "Chiffre 3"}},
    {52, {"Cifra 4", "Digit 4", "Ziffer 4", "Cifra 4", "Chiffre 4"}},
    {53, {"Cifra 5", "Digit 5", "Ziffer 5", "Cifra 5", "Chiffre 5"}},
    {54, {"Cifra 6", "Digit 6", "Ziffer 6", "Cifra 6", "Chiffre 6"}},
    {55, {"Cifra 7", "Digit 7", "Ziffer 7", "Cifra 7", "Chiffre 7"}},
    {56, {"Cifra 8", "Digit 8", "Ziffer 8", "Cifra 8", "Chiffre 8"}},
    {57, {"Cifra 9", "Digit 9", "Ziffer 9", "Cifra 9", "Chiffre 9"}},
    {80, {"Contanti", "Cash", "Bar", "Efectivo", "Espèces"}},
    {81,
     {"Contanti (numero da digitare)", "Cash (type the number)", "Bar (Nummer eingeben)",
      "Efectivo (teclear el número)", "Espèces (numéro à taper)"}},
    {82, {"Assegni", "Cheque", "Scheck", "Cheque", "Chèque"}},
    {83,
     {"Assegni (numero da digitare)", "Cheque (type the number)", "Scheck (Nummer eingeben)",
      "Cheque (teclear el número)", "Chèque (numéro à taper)"}},
    {84, {"Credito", "Credit", "Kredit", "Crédito", "Crédit"}},
    {85,
     {"Credito (numero da digitare)", "Credit (type the number)", "Kredit (Nummer eingeben)",
      "Crédito (teclear el número)", "Crédit (numéro à taper)"}},
    {86, {"Carta di credito", "Credit card", "Kreditkarte", "Tarjeta de crédito", "Carte bancaire"}},
    {87,
     {"Carta di credito (numero da digitare)", "Credit card (type the number)", "Kreditkarte (Nummer eingeben)",
      "Tarjeta de crédito (teclear el número)", "Carte bancaire (numéro à taper)"}},
    {88,
     {"Corrispettivi non riscossi", "Uncollected amounts", "Offene Beträge", "Pendiente de cobro",
      "Montants non encaissés"}},
    {89,
     {"Corrispettivi non riscossi (numero da digitare)", "Uncollected amounts (type the number)",
      "Offene Beträge (Nummer eingeben)", "Pendiente de cobro (teclear el número)",
      "Montants non encaissés (numéro à taper)"}},
    {90, {"Ticket", "Voucher", "Gutschein", "Vale", "Titre-restaurant"}},
    {91,
     {"Ticket (numero da digitare)", "Voucher (type the number)", "Gutschein (Nummer eingeben)",
      "Vale (teclear el número)", "Titre-restaurant (numéro à taper)"}},
    {94, {"Valuta", "Currency", "Fremdwährung", "Divisa", "Devise"}},
    {95,
     {"Valuta (numero da digitare)", "Currency (type the number)", "Fremdwährung (Nummer eingeben)",
      "Divisa (teclear el número)", "Devise (numéro à taper)"}},
    {96, {"Correzione", "Correction", "Korrektur", "Corrección", "Correction"}},
    {97, {"Annulla scontrino", "Cancel receipt", "Bonabbruch", "Anular ticket", "Annuler le ticket"}},
    {98, {"Ripetizione", "Repeat item", "Artikel wiederholen", "Repetir artículo", "Répéter l'article"}},
    {99, {"Versamento", "Paid in", "Einlage", "Entrada de caja", "Entrée de caisse"}},
    {100, {"Prelievo", "Paid out", "Entnahme", "Salida de caja", "Sortie de caisse"}},
    {101,
     {"Visualizza il totale precedente", "Show previous total", "Vorherige Summe anzeigen", "Mostrar total anterior",
      "Afficher le total précédent"}},
    {102, {"Duplicato dello scontrino", "Copy of the receipt", "Bonkopie", "Copia del ticket", "Duplicata du ticket"}},
    {104, {"Unione scontrini", "Merge receipts", "Bons zusammenführen", "Unir tickets", "Regrouper les tickets"}},
    {105, {"Apri cassetto", "Open drawer", "Kassenlade öffnen", "Abrir cajón", "Ouvrir le tiroir"}},
    {112,
     {"Reparto (numero da digitare)", "Department (type the number)", "Warengruppe (Nummer eingeben)",
      "Departamento (teclear el número)", "Rayon (numéro à taper)"}},
    {113, {"Reparto", "Department", "Warengruppe", "Departamento", "Rayon"}},
    {114,
     {"PLU (numero da digitare)", "PLU (type the number)", "PLU (Nummer eingeben)", "PLU (teclear el número)",
      "PLU (numéro à taper)"}},
    {115, {"PLU", "PLU", "PLU", "PLU", "PLU"}},
    {116,
     {"Operatore (numero da digitare)", "Operator (type the number)", "Bediener (Nummer eingeben)",
      "Operador (teclear el número)", "Opérateur (numéro à taper)"},
     common::Operators},
    {117, {"Operatore", "Operator", "Bediener", "Operador", "Opérateur"}, common::Operators},
    {118,
     {"Cliente (numero da digitare)", "Customer (type the number)", "Kunde (Nummer eingeben)",
      "Cliente (teclear el número)", "Client (numéro à taper)"},
     common::CustomerDatabases},
    {119, {"Cliente", "Customer", "Kunde", "Cliente", "Client"}, common::CustomerDatabases},
    {120, {"Chip card", "Chip card", "Chipkarte", "Tarjeta chip", "Carte à puce"}, common::CustomerDatabases},
    {122,
     {"Sconto percentuale", "Discount by percentage", "Rabatt in Prozent", "Descuento en porcentaje",
      "Remise en pourcentage"}},
    {123, {"Sconto a valore", "Discount by amount", "Rabatt als Betrag", "Descuento en importe", "Remise en montant"}},
    {124,
     {"Maggiorazione percentuale", "Surcharge by percentage", "Aufschlag in Prozent", "Recargo en porcentaje",
      "Majoration en pourcentage"}},
    {125,
     {"Maggiorazione a valore", "Surcharge by amount", "Aufschlag als Betrag", "Recargo en importe",
      "Majoration en montant"}},
    {128,
     {"Sconto programmato", "Preset discount", "Programmierter Rabatt", "Descuento programado", "Remise programmée"}},
    {131, {"Sconto indiretto", "Indirect discount", "Indirekter Rabatt", "Descuento indirecto", "Remise indirecte"}},
    {132,
     {"Maggiorazione programmata", "Preset surcharge", "Programmierter Aufschlag", "Recargo programado",
      "Majoration programmée"}},
    {133, {"Listino 1", "Price level 1", "Preisebene 1", "Tarifa 1", "Tarif 1"}},
    {134, {"Listino 2", "Price level 2", "Preisebene 2", "Tarifa 2", "Tarif 2"}},
    {135, {"Listino 3", "Price level 3", "Preisebene 3", "Tarifa 3", "Tarif 3"}},
    {136, {"Listino 4", "Price level 4", "Preisebene 4", "Tarifa 4", "Tarif 4"}},
    {138, {"Recupero credito", "Received on account", "Kreditrückzahlung", "Cobro de crédito", "Règlement de crédit"}},
    {144,
     {"Pagamento di corrispettivi non riscossi", "Payment of uncollected amounts", "Zahlung offener Beträge",
      "Cobro de importes pendientes", "Règlement de montants non encaissés"}},
    {145, {"Reso merce", "Goods return", "Warenrücknahme", "Devolución", "Retour marchandise"}},
    {148, {"Intestazione", "Header lines", "Kopfzeilen", "Cabecera", "En-tête"}},
    {149, {"Subtotale", "Subtotal", "Zwischensumme", "Subtotal", "Sous-total"}},
    {150, {"Avanzamento carta", "Paper feed", "Papiervorschub", "Avance del papel", "Avance du papier"}},
    {154, {"Ricevuta", "Bill", "Quittung", "Recibo", "Note"}},
    {155, {"Fattura", "Invoice", "Rechnung", "Factura", "Facture"}},
    {156, {"Scontrino multiplo", "Multiple receipt", "Mehrfachbon", "Ticket múltiple", "Ticket multiple"}},
    {157,
     {"Subtotale con stampa", "Printed subtotal", "Zwischensumme mit Druck", "Subtotal con impresión",
      "Sous-total imprimé"}},
    {159, {"Fattura ordinaria", "Ordinary invoice", "Gewöhnliche Rechnung", "Factura ordinaria", "Facture ordinaire"}},
    {244,
     {"Moltiplicazione (X)", "Multiplication (X)", "Multiplikation (X)", "Multiplicación (X)", "Multiplication (X)"}},
};

bool needsParameter(int function) {
  using namespace functionCode;
  constexpr std::array functionsWithPrompt{card, ticket, currency, department, plu, clerk, customer};
  return hasFixedParameter(function) || std::ranges::count(functionsWithPrompt, function) != 0;
}

bool supports(const Keyboard& keyboard, const Function& function) {
  const bool supportsParameters = !keyboard.groups.front()->prompts[Shift].empty();
  const bool hasTrait =
      function.requiredTrait == 0 || common::modelHas(QString(keyboard.model), common::Trait(function.requiredTrait));
  return hasTrait && (supportsParameters || !needsParameter(function.code));
}

QString functionLine(int function, const QString& name) {
  return QString::number(function).rightJustified(codeLength, u'0') + ' ' + name;
}

QString functionLine(const Function& function, common::Language language) {
  return functionLine(function.code, function.names.at(std::size_t(common::languageIndex(language))));
}

}  // namespace

bool hasFixedParameter(int function) {
  return function == functionCode::cash || function == functionCode::cheque || function == functionCode::credit ||
         function == functionCode::uncollected;
}

QStringList functionListLines(QStringView fileName) {
  QStringList lines;
  for (int function = 0; function <= maxFunctionOrParameter; ++function)
    lines += functionLine(function, QString(20, u'-'));
  for (const Keyboard& keyboard : keyboards())
    for (const Function& function : functions)
      if (fileName == QLatin1StringView(keyboard.functionListFile) && supports(keyboard, function))
        lines[function.code] = functionLine(function, common::Language::Italian);
  return lines;
}

QString translateLine(const QString& line, common::Language language) {
  const std::optional<int> code = functionCodeOf(line);
  const auto* const function = std::ranges::find(functions, code, &Function::code);
  const bool isUnchanged =
      function != std::end(functions) && line == functionLine(*function, common::Language::Italian);
  return isUnchanged ? functionLine(*function, language) : line;
}

bool isSeparator(const QString& line) {
  return line.contains("-------");
}

std::optional<int> functionCodeOf(const QString& line) {
  // Reads only the first word: leadingInteger() skips blanks, so it would read "012 2nd price" as 122.
  const qint64 code = platform::leadingInteger(line.trimmed().section(u' ', 0, 0));
  if (isSeparator(line) || code < 0 || code > maxFunctionOrParameter)
    return {};
  return int(code);
}

QString functionNameOf(const QString& line) {
  return line.mid(codeLength + 1);
}

}  // namespace configurator::classic
