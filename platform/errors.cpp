#include "platform/errors.h"

#include <algorithm>
#include <array>

namespace platform {
namespace {

constexpr std::array languages{"ITA", "ENG", "GER", "ESP", "FRA"};
std::size_t languageIndex = 0;

struct Description {
  int number;
  std::array<const char*, languages.size()> texts;
};

constexpr Description descriptions[] = {
    {5,
     {"Chiamata o valore non validi", "Invalid call or value", "Ungültiger Aufruf oder Wert",
      "Llamada o valor no válidos", "Appel ou valeur non valides"}},
    {6, {"Numero troppo grande", "Number too large", "Zahl zu groß", "Número demasiado grande", "Nombre trop grand"}},
    {9,
     {"Indice fuori dai limiti", "Index out of range", "Index außerhalb des Bereichs", "Índice fuera de los límites",
      "Indice hors limites"}},
    {13,
     {"Tipo di dato errato", "Wrong type of data", "Falsche Art von Daten", "Tipo de dato incorrecto",
      "Type de donnée incorrect"}},
    {52,
     {"Nome di file non valido", "Invalid file name", "Ungültiger Dateiname", "Nombre de archivo no válido",
      "Nom de fichier non valide"}},
    {53,
     {"File non trovato", "File not found", "Datei nicht gefunden", "Archivo no encontrado", "Fichier introuvable"}},
    {55,
     {"File già aperto", "File already open", "Datei bereits geöffnet", "Archivo ya abierto", "Fichier déjà ouvert"}},
    {61, {"Disco pieno", "Disk full", "Datenträger voll", "Disco lleno", "Disque plein"}},
    {62,
     {"Lettura oltre la fine del file", "Reading past the end of the file", "Lesen über das Dateiende hinaus",
      "Lectura más allá del final del archivo", "Lecture au-delà de la fin du fichier"}},
    {68,
     {"Dispositivo non disponibile", "Device not available", "Gerät nicht verfügbar", "Dispositivo no disponible",
      "Périphérique non disponible"}},
    {70, {"Permesso negato", "Permission denied", "Zugriff verweigert", "Permiso denegado", "Autorisation refusée"}},
    {75,
     {"Impossibile accedere al percorso o al file", "The path or file cannot be accessed",
      "Kein Zugriff auf Pfad oder Datei", "No se puede acceder a la ruta o al archivo",
      "Impossible d'accéder au chemin ou au fichier"}},
    {76, {"Percorso non trovato", "Path not found", "Pfad nicht gefunden", "Ruta no encontrada", "Chemin introuvable"}},
};

constexpr Description unknownError{
    0, {"Errore imprevisto", "Unexpected error", "Unerwarteter Fehler", "Error inesperado", "Erreur inattendue"}};

}  // namespace

RunTimeError::RunTimeError(ErrorNumber number)
    : number_(number), what_(QString::number(static_cast<int>(number)).toUtf8() + ' ' + description().toUtf8()) {}

QString RunTimeError::description() const {
  return runTimeErrorDescription(number());
}

QString runTimeErrorDescription(int number) {
  const auto* const it = std::find_if(std::begin(descriptions), std::end(descriptions),
                                      [number](const Description& entry) { return entry.number == number; });
  return QString::fromUtf8((it == std::end(descriptions) ? unknownError : *it).texts[languageIndex]);
}

void setErrorLanguage(const QString& code) {
  const auto it = std::find(languages.begin(), languages.end(), code.toStdString());
  if (it != languages.end())
    languageIndex = static_cast<std::size_t>(it - languages.begin());
}

}  // namespace platform
