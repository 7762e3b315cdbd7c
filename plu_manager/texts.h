#pragma once

#include "companion/words.h"
#include "devices/channel.h"

namespace plu_manager {

using companion::Words;

class Texts {
 public:
  // Returns the texts in Italian if this language is chosen in the launcher, otherwise in English. The descriptions of
  // errors get the same language.
  static Texts loadChosenLanguage();

  QString operator[](Words words) const { return isEnglish ? words.english : words.italian; }
  QString withTranslation(Words words) const;
  // Returns the result code, with the reason if the register is busy, does not answer or is disconnected.
  QString codeWithReason(devices::ResultCode code) const;
  QString helpFilePath() const;

  bool isEnglish = false;
};

// clang-format off
namespace messages {
inline constexpr Words wrongChecksum{"       CRC errato  :  file corrotto !      ",
                                     "       Wrong CRC  :  corruptef file !      "};
inline constexpr Words formatFailed{"Formattazione NON completata : ", "    Format NON completed  :  "};
inline constexpr Words wrongParameter{"Parametro Errato : Correggerlo !", "Wrong parameter : Modify it !"};
inline constexpr Words programName{"   Nome programma : Dabrino.exe", "   Program name : Dabrino.exe"};
inline constexpr Words version{"   Versione : ", "   Version : "};
inline constexpr Words noAnswer{
    "    Errore in fase colloquio con l' ECR !\r\n    Verificare :\r\n    1) il cavo seriale\r\n    2) ECR acceso\r\n"
    "    3) chiave in posizione COM\r\n    4) nessun altro programma sulla porta; in Linux, utente nel gruppo dialout",
    "    Comunication with ECR FAILED !   \r\n    Verify :\r\n    1) serial cable\r\n    2) ECR turn on\r\n"
    "    3) key in COM position\r\n    4) no other program on the port; on Linux, user in the group dialout"};
inline constexpr Words commandFailed{"    Errore in fase EXECUTECOMMAND", "    Error during EXECUTECOMMAND"};
inline constexpr Words invalidValues{"      I valori di alcuni campi (sfondo ROSSO)sono errati o mancanti !      \r\n\r\n",
                                "      The value in some fields ( in RED ) are wrong or missing !      \r\n\r\n"};
inline constexpr Words willNotFormat{"                La FORMATTAZIONE non verra' effettuata !   ",
                                    "                The FORMAT command will be not executed !   "};
inline constexpr Words willNotConvert{"                La CONVERSIONE non verra' effettuata !   ",
                                    "                The CONVERSION command will be not executed !   "};
inline constexpr Words noStructure{
    "     Lunghezza = 0 : DataBase NON inizializzato !   \r\n     Impossibilile avere informazioni sul formato !",
    "     Lenght = 0 : DataBase NON initialized !   \r\n     Impossible have information on PLU format !"};
inline constexpr Words formatErasesData{
    "   Database gia'  INIZIALIZZATO  : la formattazione cancellera' TUTTI i dati !!!  \r\n\r\n"
    "                                    Vuoi  CONTINUARE  ? \r\n",
    "   Database already  INITIALIZED  : the format command will delete ALL the data !!!  \r\n\r\n"
    "                                  Do you want to continue? \r\n"};
inline constexpr Words nothingToSave{
    "     DataBase  NON  inizializzato !     \r\n     Non ci sono PLU da esportare!     ",
    "     DataBase  NON  initialized !     \r\n     No PLU to export!     "};
inline constexpr Words notCompleted{"     Operazione  NON  completata !    ", "     Operation  NON  completed !    "};
inline constexpr Words completed{"Operazione completata con successo !", " OK : Operation completed !"};
inline constexpr Words restoreNeedsFile{
    "     DataBase  NON  inizializzato !     \r\n    Selezionare il file da cui scaricare i dati.     ",
    "     DataBase  NON  initialized !     \r\n    Select the file with the DATA.     "};
inline constexpr Words noFileChosen{"     File non selezionato : operazione abortita !    ",
                                    "     File not selected : operation aborted !    "};
inline constexpr Words restoreErasesData{
    "                          DataBase  inizializzato !     \r\n"
    "                 I DATI presenti verranno cancellati !     \r\n"
    "     Selezionare il file con i DATI e procedere con il caricamento ?     ",
    "                          DataBase  inizialized !     \r\n"
    "                 The actual DATA will be deleted  !     \r\n"
    "     Select the file with the DATA and  start the operation ?     "};
inline constexpr Words emptyDatabase{"    Non ci sono PLU da salvare : database VUOTO !!    ",
                                     "    There are no PLU to save : database EMPTY !!    "};
inline constexpr Words noFloppy{"Non e' possibile salvare i file su floppy  !!",
                                "It is not possible to save the file on floppy  !!"};
inline constexpr Words overwrite{"Il file esiste gia' : lo SOVRASCRIVO ? ",
                                 "The file is already present : Do you want OVERWRITE it ? "};
inline constexpr Words wrongName{"Nome file non corretto ! : solo estensione PLU !!",
                                 "Wrong file name ! : only with PLU estension!!"};
inline constexpr Words pluFileNeeded{"     E' necessario selezionare un file PLU !   ",
                                     "     It is necessary to select a file with PLU estension !   "};
inline constexpr Words wrongFormat{"   Formato file errato ! : operazione ABORTITA !    ",
                                   "   Wrong file format ! : operation ABORTED !    "};
inline constexpr Words wrongOrEmpty{"   Formato file errato o file vuoto : operazione ABORTITA !    ",
                                    "   Wrong file format or empty file  : operation ABORTED !    "};
inline constexpr Words noFormatInFile{
    "  Il file selezionato NON contiene informazioni per \r\n  permettere la FORMATTAZIONE del database dei PLU !  ",
    "   In the selected file are NOT present \r\n infomation to FORMAT the PLu database!  "};
inline constexpr Words busy{"     L' ECR e' occupato !\r\n     Terminare le operazioni in corso e riprovare.",
                            "     The ECR is busy !\r\n     Finish what is in progress on it, then try again."};
inline constexpr Words otherRegister{"     L'Ecr connesso non e' quello selezionato  !    ",
                                     "     The connected ECR is not the selected one !    "};
inline constexpr Words discardPlu{
    "     I PLU letti dall' ECR non sono ancora in un file !     \r\n     Vuoi abbandonarli ?",
    "     The PLU read from the ECR are not in a file yet !     \r\n     Give them up ?"};
inline constexpr Words discardEntries{
    "     I valori introdotti andranno persi !     \r\n     Vuoi  CONTINUARE  ?",
    "     The values that you have entered will be lost !     \r\n     Do you want to continue ?"};
inline constexpr Words usedControls{"   Elenco Ocx usati ", "   List used Ocx "};
}  // namespace messages
// clang-format on

// Captions of more than one window or panel.
inline constexpr Words exitCaption{"Uscita", "Exit"};
inline constexpr Words identifierCaption{"Identificativo della formattazione attuale", "Actual format ID."};
inline constexpr Words operationCompleted{"Operazione COMPLETATA", "Operation COMPLETED"};

}  // namespace plu_manager
