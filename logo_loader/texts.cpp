#include "logo_loader/texts.h"

#include <algorithm>
#include <array>

#include "platform/errors.h"
#include "platform/files.h"

namespace logo_loader {
namespace {

using common::Language;

struct Column {
  Language language;
  const char* helpFile;
};

// The languages in the order in which each row of the table has its texts. The enumeration Language has another order.
constexpr std::array columns{
    Column{Language::Italian, "BrevixHita.html"}, Column{Language::English, "BrevixHeng.html"},
    Column{Language::German, "BrevixHger.html"},  Column{Language::French, "BrevixHfra.html"},
    Column{Language::Spanish, "BrevixHSpa.html"},
};

constexpr int lastRow = 300;
constexpr auto registerBusy = Text{254};

struct Row {
  int number;
  std::array<const char*, columns.size()> words;
};

constexpr Row rows[] = {
    {0, {"Caricamento immagine", "Load picture", "Bild laden", "Charger l'image", "Cargar imagen"}},
    {100, {"Caricamento", "Download", "Laden", "Chargement", "Carga"}},
    {101,
     {"Errore in lettura del file di inizializzazione (ini).", "Error reading initilalization (ini) file.",
      "Fehler beim Lesen der Initialisierungsdatei (ini).", "Erreur de lecture du fichier d'initialisation (ini).",
      "Error al leer el archivo de inicialización (ini)."}},
    {102, {"Prova di stampa", "Print verify", "Probedruck", "Test d'impression", "Prueba de impresión"}},
    {103,
     {"Risoluzione in pixel", "Pixel Resolution", "Auflösung in Pixel", "Résolution en pixels",
      "Resolución en píxeles"}},
    {104, {"Reverse immagine", "Picture reverse", "Bild invertieren", "Inverser l'image", "Invertir imagen"}},
    {105, {"Caricamento avvenuto", "Successfully", "Laden erfolgreich", "Chargement effectué", "Carga realizada"}},
    {110, {"Anteprima", "Preview", "Vorschau", "Aperçu", "Vista previa"}},
    {111,
     {"Conversione in corso", "Conversion in progress", "Umwandlung läuft", "Conversion en cours",
      "Conversión en curso"}},
    {112, {"Conversione", "Conversion", "Umwandeln", "Conversion", "Conversión"}},
    {113,
     {"Totale immagini caricate", "Total picture stored", "Gespeicherte Bilder insgesamt", "Total des images chargées",
      "Total de imágenes cargadas"}},
    {114,
     {"Nuovo numero di immagine assegnata", "New picture number assigned", "Nummer des neuen Bildes",
      "Numéro de la nouvelle image", "Número de la nueva imagen"}},
    {115,
     {"Cancella lista immagini", "Reset picture list", "Bilderliste löschen", "Effacer la liste des images",
      "Borrar la lista de imágenes"}},
    {116,
     {"Posizione di stampa", "Picture print position", "Druckposition", "Position d'impression",
      "Posición de impresión"}},
    {117,
     {"Inserire numero immagine.", "Insert the picture number.", "Bildnummer eingeben.", "Saisir le numéro de l'image.",
      "Introduzca el número de imagen."}},
    {118,
     {"Numero di immagine da stampare", "Picture number to print", "Nummer des zu druckenden Bildes",
      "Numéro de l'image à imprimer", "Número de la imagen a imprimir"}},
    {119, {"Stampa a sinistra", "Print left", "Links drucken", "Imprimer à gauche", "Imprimir a la izquierda"}},
    {120, {" Stampa immagine", "Print picture", "Bild drucken", "Imprimer l'image", "Imprimir imagen"}},
    {200,
     {"Stampa la lista immagini", "Print picture list", "Bilderliste drucken", "Imprimer la liste des images",
      "Imprimir la lista de imágenes"}},
    {201, {"Scontrino Fiscale", "Fiscal Ticket", "Fiskalbon", "Ticket fiscal", "Ticket fiscal"}},
    {202,
     {"Stampa su Ricevuta e Giornale", "Print on Receipt and Journal", "Auf Bon und Journal drucken",
      "Imprimer sur ticket et journal", "Imprimir en ticket y diario"}},
    {203, {"Stampa su Ricevuta", "Print on Receipt", "Auf Bon drucken", "Imprimer sur ticket", "Imprimir en ticket"}},
    {204,
     {"Stampa su Giornale", "Print on Journal", "Auf Journal drucken", "Imprimer sur journal", "Imprimir en diario"}},
    {205, {"Stampa", "Print device", "Druck", "Impression", "Impresión"}},
    {220, {"Stampa al centro", "Print center", "Mittig drucken", "Imprimer au centre", "Imprimir en el centro"}},
    {221, {"Stampa a destra", "Print right", "Rechts drucken", "Imprimer à droite", "Imprimir a la derecha"}},
    {222,
     {"Caricamento in corso......", "Download in progress......", "Wird geladen......", "Chargement en cours......",
      "Carga en curso......"}},
    {223, {"Annulla", "Cancel", "Abbrechen", "Annuler", "Cancelar"}},
    {224, {"Caricamento immagine", "Picture loader", "Bild laden", "Chargement de l'image", "Carga de imagen"}},
    {225,
     {"Inserire un valore non superiore a", "The value inserted must not be greather then",
      "Der Wert darf nicht größer sein als", "Saisir une valeur ne dépassant pas",
      "Introduzca un valor no superior a"}},
    {226, {"Attenzione!", "Warning!", "Warnung !", "Attention !", "¡Aviso!  "}},
    {227,
     {"Numero immagine non corretto!", "Incorrect picture number.", "Falsche Bildnummer!", "Numéro d'image incorrect !",
      "¡Número de imagen incorrecto!"}},
    {228,
     {"Sicuro di voler interrompere il caricamento?", "Do you want to exit from download?",
      "Soll das Laden wirklich abgebrochen werden?", "Voulez-vous vraiment interrompre le chargement ?",
      "¿Seguro que desea interrumpir la carga?"}},
    {229,
     {"Errore di caricamento immagine.", "Loading picture error.", "Fehler beim Laden des Bildes.",
      "Erreur de chargement de l'image.", "Error al cargar la imagen."}},
    {230,
     {"Errore di stampa immagine.", "Picture print error.", "Fehler beim Drucken des Bildes.",
      "Erreur d'impression de l'image.", "Error al imprimir la imagen."}},
    {231,
     {"Caricamento completato!", "Download completed!", "Laden abgeschlossen!", "Chargement terminé !",
      "¡Carga completada!"}},
    {232,
     {"Errore d'impostazione!", "Setting error!", "Einstellungsfehler!", "Erreur de paramètre !", "¡Error de ajuste!"}},
    {233,
     {"Errore di trasformazione : Formato errato.", "Conversion error : Wrong format.",
      "Fehler bei der Umwandlung: Falsches Format.", "Erreur de conversion : Format incorrect.",
      "Error de conversión: Formato incorrecto."}},
    {234, {"Apri", "Open", "Öffnen", "Ouvrir", "Abrir"}},
    {235, {"Prova di Stampa", "Print Verify", "Probedruck", "Test d'impression", "Prueba de impresión"}},
    {236, {"File", "File", "Datei", "Fichier", "Archivo"}},
    {237, {"Uscita", "Exit", "Schließen", "Quitter", "Salir"}},
    {238, {"Caricamento", "Download", "Laden", "Chargement", "Carga"}},
    {239,
     {"La lista di immagini contenute dall'ECR sta per essere cancellata!", "The ECR's picture list is being reset!",
      "Die Bilderliste der Kasse wird gelöscht!", "La liste des images de la caisse va être effacée !",
      "¡Se va a borrar la lista de imágenes de la caja!"}},
    {240,
     {"Operazione di download completato senza errori.", "Download operation completed successfully.",
      "Das Laden wurde ohne Fehler abgeschlossen.", "Le chargement s'est terminé sans erreur.",
      "La carga ha terminado sin errores."}},
    {241, {"Uscita", "Exit", "Beenden", "Quitter", "Salir"}},
    {242,
     {"Caricamento incompleto - controllare eventuali incongruenze.",
      "Download not completed - check for incongruencies.", "Laden unvollständig - auf Unstimmigkeiten prüfen.",
      "Chargement incomplet - rechercher les incohérences.", "Carga incompleta - compruebe posibles incoherencias."}},
    {243,
     {"L'ECR non e' connesso! Controllare il cavo, la posizione chiave in COM o i parametri RS232.\r\n"
      "Nessun altro programma deve usare la porta; in Linux l'utente deve essere nel gruppo dialout.",
      "ECR is not connected! Check cable, COM keylock position or RS232 parameters.\r\n"
      "No other program may use the port; on Linux you must belong to the group dialout.",
      "ECR ist nicht angeschlossen! Kabel, Schlüsselstellung auf COM oder Parameter RS232 prüfen.\r\n"
      "Den Port darf nur ein Programm nutzen; unter Linux müssen Sie zur Gruppe dialout gehören.",
      "L'ECR n'est pas branché ! Contrôler le cordon, la position clé dans COM ou les param. RS232.\r\n"
      "Aucun autre programme ne doit utiliser le port ; sous Linux, il faut être dans le groupe dialout.",
      "¡ECR no conectado! Compruebe cable, posic. llave COM o parámetros RS232.        \r\n"
      "Ningún otro programa debe usar el puerto; en Linux, usted debe pertenecer al grupo dialout."}},
    {244,
     {"Nessun Logo puo' essere caricato, l'ECR non e' collegato o la memoria dell'ECR e' esaurita!",
      "No more Logo could be loaded, the ECR is not connected or the ECR's memory is full!",
      "Es kann kein Logo geladen werden: Die Kasse ist nicht angeschlossen oder ihr Speicher ist voll!",
      "Aucun logo ne peut être chargé : la caisse n'est pas branchée ou sa mémoire est pleine !",
      "¡No se puede cargar ningún logotipo: la caja no está conectada o su memoria está llena!"}},
    {245,
     {"Memoria dell'ECR esaurita o Comando illegale", "ECR's memory full or illegal command",
      "Speicher der Kasse voll oder unzulässiger Befehl", "Mémoire de la caisse pleine ou commande illégale",
      "Memoria de la caja llena o comando no válido"}},
    {246,
     {"L'immagine non e' in bianco e nero: salvarla con due soli colori (1 bit per pixel).",
      "The picture is not black and white: save it with two colours only (1 bit per pixel).",
      "Das Bild ist nicht schwarzweiß: Mit nur zwei Farben speichern (1 Bit pro Pixel).",
      "L'image n'est pas en noir et blanc : l'enregistrer en deux couleurs seulement (1 bit par pixel).",
      "La imagen no es en blanco y negro: guárdela con solo dos colores (1 bit por píxel)."}},
    {247,
     {"L'immagine e' danneggiata o incompleta.", "The picture is damaged or incomplete.",
      "Das Bild ist beschädigt oder unvollständig.", "L'image est endommagée ou incomplète.",
      "La imagen está dañada o incompleta."}},
    {248,
     {"Impossibile salvare l'immagine convertita: il disco e' pieno o la cartella e' protetta.",
      "The converted picture cannot be saved: the disk is full or the folder is protected.",
      "Das umgewandelte Bild kann nicht gespeichert werden: Der Datenträger ist voll oder der Ordner geschützt.",
      "Impossible d'enregistrer l'image convertie : le disque est plein ou le dossier est protégé.",
      "No se puede guardar la imagen convertida: el disco está lleno o la carpeta está protegida."}},
    {249,
     {"La memoria del PC non basta per questa immagine.", "The PC has too little memory for this picture.",
      "Der Speicher des PCs reicht für dieses Bild nicht aus.", "La mémoire du PC ne suffit pas pour cette image.",
      "La memoria del PC no basta para esta imagen."}},
    {250,
     {"Manca la libreria di conversione \"logos\": reinstallare il programma.",
      "The conversion library \"logos\" is missing: install the program again.",
      "Die Umwandlungsbibliothek „logos“ fehlt: Das Programm neu installieren.",
      "La bibliothèque de conversion « logos » manque : réinstaller le programme.",
      "Falta la biblioteca de conversión «logos»: vuelva a instalar el programa."}},
    {251,
     {"L'immagine non puo' avere queste dimensioni.", "The picture cannot have this size.",
      "Das Bild kann diese Größe nicht haben.", "L'image ne peut pas avoir cette taille.",
      "La imagen no puede tener este tamaño."}},
    {252,
     {"Terminare le operazioni in corso sull'ECR e riprovare.",
      "The register does not allow the connection now. Finish what is in progress on it, then try again.",
      "Die Kasse lässt die Verbindung jetzt nicht zu. Schließen Sie laufende Vorgänge an der Kasse ab und versuchen "
      "Sie es erneut.",
      "La caisse n'autorise pas la connexion pour le moment. Terminez les opérations en cours sur la caisse, puis "
      "réessayez.",
      "La caja no permite la conexión en este momento. Termine las operaciones en curso en la caja y vuelva a "
      "intentarlo."}},
    {253,
     {"Carica nell'ECR", "Loads it into the register", "In die Kasse laden", "Envoyer à la caisse",
      "Cargar en la caja"}},
    {254,
     {"L'ECR e' occupato: terminare le operazioni in corso e riprovare.",
      "The register is busy: finish what is in progress on it, then try again.",
      "Die Kasse ist beschäftigt: Schließen Sie laufende Vorgänge an der Kasse ab und versuchen Sie es erneut.",
      "La caisse est occupée : terminez les opérations en cours, puis réessayez.",
      "La caja está ocupada: termine las operaciones en curso y vuelva a intentarlo."}},
    {255,
     {"L'ECR non contiene ancora immagini da stampare.", "The register holds no pictures to print yet.",
      "In der Kasse ist noch kein Bild zum Drucken gespeichert.",
      "La caisse ne contient encore aucune image à imprimer.", "La caja todavía no contiene imágenes para imprimir."}},
    {256,
     {"I dati inseriti non sono ancora stati usati:\r\n%1\r\n\r\nUscire comunque?",
      "What you typed has not been used yet:\r\n%1\r\n\r\nExit anyway?",
      "Ihre Eingaben wurden noch nicht verwendet:\r\n%1\r\n\r\nMöchten Sie das Fenster trotzdem schließen?",
      "Les données saisies n'ont pas encore été utilisées :\r\n%1\r\n\r\nVoulez-vous quitter quand même ?",
      "Los datos introducidos aún no se han utilizado:\r\n%1\r\n\r\n¿Desea salir de todos modos?"}},
    {257,
     {"Inserire un numero intero.", "Enter a whole number.", "Eine ganze Zahl eingeben.", "Saisir un nombre entier.",
      "Introduzca un número entero."}},
    {258,
     {"Il testo e' troppo lungo: al massimo %1 caratteri.", "The text is too long: at most %1 characters.",
      "Der Text ist zu lang: höchstens %1 Zeichen.", "Le texte est trop long : au plus %1 caractères.",
      "El texto es demasiado largo: como máximo %1 caracteres."}},
    {259,
     {"Il testo contiene caratteri che l'ECR non conosce.",
      "The text contains characters that the register does not know.",
      "Der Text enthält Zeichen, die die Kasse nicht kennt.",
      "Le texte contient des caractères que la caisse ne connaît pas.",
      "El texto contiene caracteres que la caja no conoce."}},
    {260,
     {"Ricerca dell'ECR in corso......", "Looking for the register......", "Kasse wird gesucht......",
      "Recherche de la caisse......", "Buscando la caja......"}},
    {263,
     {"Record errato nel file di setup.", "Invalid record in configuration file.",
      "Fehlerhafter Datensatz in der Setup-Datei.", "Enregistrement erroné dans le fichier de configuration.",
      "Registro erróneo en el archivo de configuración."}},
    {264,
     {"Dati di setup incompleti.", "Missing setup data.", "Setup-Daten unvollständig.",
      "Données de configuration incomplètes.", "Datos de configuración incompletos."}},
    {265,
     {"Nessun dato di setup trovato nel file.", "No setup data found in file.",
      "Keine Setup-Daten in der Datei gefunden.", "Aucune donnée de configuration dans le fichier.",
      "No hay datos de configuración en el archivo."}},
    {280, {"record", "record", "Datensatz", "enregistrement", "registro"}},
    {281,
     {"Mantieni proporzione rispetto valore in X", "Keep ratio respect X value",
      "Seitenverhältnis nach X-Wert beibehalten", "Garder les proportions selon la valeur X",
      "Mantener la proporción según el valor X"}},
    {282,
     {"Dimensioni in PIXEL (BMP):  X= ", "Size in pixels (BMP):  X= ", "Größe in Pixel (BMP):  X= ",
      "Taille en PIXELS (BMP) :  X= ", "Tamaño en PÍXELES (BMP):  X= "}},
    {283,
     {"Conversione immagine", "Image convertion", "Bildumwandlung", "Conversion de l'image", "Conversión de imagen"}},
    {284, {"Selezionato : ", "Selected : ", "Ausgewählt: ", "Sélectionné : ", "Seleccionado: "}},
    {285,
     {"                         L' ECR connesso non e' quello selezionato.     ",
      "                            The ECR connected is not that selected.         ",
      "                 Angeschlossenes ECR ist nicht das ausgewählte    ",
      "                        L'ECR branché n'est pas celui sélectionné    ",
      "                  El ECR conectado no es el seleccionado      "}},
    {286,
     {"     Verranno abilitate solo le funzioni che non necessitano della connessione !  ",
      "               Only functions that not require a connection will be enabled !   ",
      "     Nur Funktionen, die keine Verbindung brauchen, werden freigegeben !  ",
      "     Seules les fonctions qui ne nécessitent pas de connexion seront activées !  ",
      "     ¡Solo se habilitarán las funciones que no necesitan conexión!  "}},
    {287, {"About...", "About...", "Info...", "À propos...", "Acerca de..."}},
    {288, {"Aiuto", "Help", "Hilfe", "Aide", "Ayuda"}},
    {289, {"Conn", "Conn", "Ang.", "Bran", "Conn"}},
    {290, {"Testo", "Text", "Text", "Texte", "Texto"}},
    {291, {"Conferma", "Confirm", "Bestätigen", "Valider", "Aceptar"}},
};

}  // namespace

Texts::Texts(Language language) : column_(std::ranges::find(columns, language, &Column::language) - columns.begin()) {}

QString Texts::textAt(int row) const {
  if (row < 0 || row > lastRow)
    throw platform::RunTimeError(platform::ErrorNumber::OutOfRange);
  const Row* const it = std::ranges::find(rows, row, &Row::number);
  return it == std::end(rows) ? QString() : QString::fromUtf8(it->words[column_]);
}

QString Texts::failureText(devices::ResultCode result, Text text) const {
  return (*this)[result == devices::Answer::Busy ? registerBusy : text];
}

QString Texts::withResult(Text text, devices::ResultCode result) const {
  const QString message = (*this)[text] + QStringLiteral("  (res=%1 )").arg(result);
  return result == devices::Answer::Busy ? message + "\r\n" + (*this)[registerBusy] : message;
}

QString Texts::helpFilePath() const {
  return platform::programFolder() + u'/' + columns[column_].helpFile;
}

}  // namespace logo_loader
