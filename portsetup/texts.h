#pragma once

#include "common/settings.h"

namespace portsetup {

struct Texts {
  const char* title;
  const char* ports;
  const char* serialLine;
  const char* productId;
  std::array<const char*, 4> serialCaptions;  // speed, parity, data bits, stop bits
  const char* productTip;
  const char* confirm;
  const char* confirmTip;
  const char* cancel;
  const char* cancelTip;
  const char* network;
  const char* networkAddress;
  const char* networkPort;
  std::array<const char*, 3> hints;  // below the serial, USB and network settings
  const char* help;
  const char* helpFile;
  const char* helpMissing;
  const char* notSaved;
  const char* notInList;  // %1: what was typed
  const char* noProduct;
};

// In the order of common::languages.
inline constexpr std::array<Texts, common::languages.size()> languageTexts{{
    {
        .title = "Configurazione porta di comunicazione",
        .ports = "Porta",
        .serialLine = "Parametri",
        .productId = "ID prodotto",
        .serialCaptions = {"BAUD RATE", "PARITA'", "BIT / CARATTERE", "BIT DI STOP"},
        .productTip = "  Identifica il prodotto in base al codice Corvanta.  ",
        .confirm = "Conferma",
        .confirmTip = "  I dati introdotti verranno scritti su file.  ",
        .cancel = "Annulla",
        .cancelTip = "  Uscita senza salvare su file i dati modificati.  ",
        .network = "Rete",
        .networkAddress = "INDIRIZZO",
        .networkPort = "PORTA",
        .hints = {"Gli stessi dell'ECR: di solito 9600,N,8,1.", "Il modello dell'ECR collegato con il cavo USB.",
                  "Indirizzo e porta si cambiano nel file TolvIta.ini: vedere la guida."},
        .help = "Guida",
        .helpFile = "confita.chm",
        .helpMissing = "La guida non è installata:",
        .notSaved = "Le modifiche non sono state salvate.\nUscire comunque?",
        .notInList = "\"%1\" non è un valore possibile. Sceglierne uno dall'elenco.",
        .noProduct = "\"%1\" non è un ID prodotto. Ha quattro cifre, come 0025. Scegliere il modello dall'elenco.",
    },
    {
        .title = "Comunication port Configuration",
        .ports = "Port",
        .serialLine = "Parameters",
        .productId = "Product ID",
        .serialCaptions = {"BAUD RATE", "PARITY", "BIT / CHAR", "STOP BIT"},
        .productTip = "  Identifies product on the basis of Corvanta code.  ",
        .confirm = "Confirm",
        .confirmTip = "  The data entered will be written to file.  ",
        .cancel = "Cancel",
        .cancelTip = "  Exit without saving data changes in file.  ",
        .network = "Network",
        .networkAddress = "ADDRESS",
        .networkPort = "PORT",
        .hints = {"The same as in the register: usually 9600,N,8,1.",
                  "The model of the register at the other end of the USB cable.",
                  "Address and port are changed in the file TolvIta.ini: see the help."},
        .help = "Help",
        .helpFile = "confeng.chm",
        .helpMissing = "The help is not installed:",
        .notSaved = "The changes have not been saved.\nExit anyway?",
        .notInList = "\"%1\" is not a possible value. Choose one from the list.",
        .noProduct = "\"%1\" is not a product ID. It has four digits, as 0025. Choose the model from the list.",
    },
    {
        .title = "Konfiguration Kommunikationsanschluss",
        .ports = "Anschluss",
        .serialLine = "Parameter",
        .productId = "ID Produkt",
        .serialCaptions = {"BAUD-SATZ", "GLEICHHEIT", "BIT / BUCHSTABEN", "STOP BIT"},
        .productTip = "  Produkt nach Corvanta-Kode identifizieren.  ",
        .confirm = "Bestätigung",
        .confirmTip = "  Eingegebenen Daten werden in eine Datei geschrieben  ",
        .cancel = "Annulliert",
        .cancelTip = "  Beenden ohne bearbei. Daten in Datei abzuspeich.  ",
        .network = "Netzwerk",
        .networkAddress = "ADRESSE",
        .networkPort = "PORT",
        .hints = {"Wie in der Kasse eingestellt: meist 9600,N,8,1.",
                  "Das Modell der Kasse am anderen Ende des USB-Kabels.",
                  "Adresse und Port werden in der Datei TolvIta.ini geändert: siehe Hilfe."},
        .help = "Hilfe",
        .helpFile = "confger.chm",
        .helpMissing = "Die Hilfe ist nicht installiert:",
        .notSaved = "Die Änderungen wurden nicht gespeichert.\nMöchten Sie das Fenster trotzdem schließen?",
        .notInList = "„%1“ ist kein möglicher Wert. Bitte einen aus der Liste wählen.",
        .noProduct =
            "„%1“ ist keine Produkt-ID. Sie hat vier Stellen, wie 0025. Bitte das Modell aus der Liste wählen.",
    },
    {
        .title = "Configuración puerto comunicaciones",
        .ports = "Puerto",
        .serialLine = "Parámetros",
        .productId = "ID producto",
        .serialCaptions = {"VELOCIDAD EN BAUDIOS", "PARIDAD", "BIT / CARÁCTER", "BITS DE PARADA"},
        .productTip = "  Identifica el producto según el código Corvanta.  ",
        .confirm = "Confirmacion",
        .confirmTip = "  Datos introducido se escribirán en el archivo.  ",
        .cancel = "Salida",
        .cancelTip = "  Salir sin guardar cambio datos en archivo.  ",
        .network = "Red",
        .networkAddress = "DIRECCIÓN",
        .networkPort = "PUERTO",
        .hints = {"Los mismos de la caja: en general 9600,N,8,1.", "El modelo de la caja conectada con el cable USB.",
                  "La dirección y el puerto se cambian en el archivo TolvIta.ini: véase la ayuda."},
        .help = "Ayuda",
        .helpFile = "confspa.chm",
        .helpMissing = "La ayuda no está instalada:",
        .notSaved = "Los cambios no se han guardado.\n¿Desea salir de todos modos?",
        .notInList = "«%1» no es un valor posible. Elija uno de la lista.",
        .noProduct = "«%1» no es un ID de producto. Tiene cuatro cifras, como 0025. Elija el modelo de la lista.",
    },
    {
        .title = "Configuration porte de communication",
        .ports = "Port",
        .serialLine = "Paramètres",
        .productId = "ID produit",
        .serialCaptions = {"DÉBIT BAUDS", "PARITÉ", "BIT / CARACTÈRE", "BIT D'ARRÊT"},
        .productTip = "  Identifie le produit en fonction du code Corvanta.  ",
        .confirm = "Confirmer",
        .confirmTip = "  Les données saisies seront écrites sur le fichier.  ",
        .cancel = "Annuler",
        .cancelTip = "  Quitter sans enregistrer les données modifiées dans le fichier.  ",
        .network = "Réseau",
        .networkAddress = "ADRESSE",
        .networkPort = "PORT",
        .hints = {"Les mêmes que dans la caisse : en général 9600,N,8,1.",
                  "Le modèle de la caisse reliée par le câble USB.",
                  "L'adresse et le port se modifient dans le fichier TolvIta.ini : voir l'aide."},
        .help = "Aide",
        .helpFile = "conffra.chm",
        .helpMissing = "L'aide n'est pas installée :",
        .notSaved = "Les modifications n'ont pas été enregistrées.\nVoulez-vous quitter quand même ?",
        .notInList = "« %1 » n'est pas une valeur possible. Choisissez-en une dans la liste.",
        .noProduct =
            "« %1 » n'est pas un ID produit. Il a quatre chiffres, comme 0025. Choisissez le modèle dans la liste.",
    },
}};

}  // namespace portsetup
