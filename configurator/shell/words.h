#pragma once

#include <array>

#include "common/settings.h"

namespace configurator {

// What the main window says beyond the entries of the language tables.
struct Words {
  const char* notBuilt;  // tool tip of a command
  const char* settings;  // heading of a group of commands
  const char* exportConfiguration;
  const char* importArchived;     // bar-code PLUs of another configuration ...
  const char* importArchivedTip;  // ... and what comes with them
  const char* noPenDrive;         // in place of an empty list
  const char* notConfirmed;       // the end of the work, by the register
};

inline const Words& words(common::Language language) {
  // In the order of common::languages.
  static constexpr std::array<Words, common::languages.size()> texts{{
      {
          .notBuilt = "Non disponibile in questa versione",
          .settings = "Impostazioni",
          .exportConfiguration = "Esporta configurazione",
          .importArchived = "Importa un DB PLU BCR da configurazione in archivio",
          .importArchivedTip = "Importa DB PLU BCR + dati Reparti e IVA da una configurazione in archivio",
          .noPenDrive = "Nessuna PenDrive con i dati di un ECR.\nInserirla, annullare e riprovare.",
          .notConfirmed = "L'ECR non ha confermato la fine del lavoro.\n"
                          "Verificare sull'ECR che i dati inviati siano attivi.",
      },
      {
          .notBuilt = "Not available in this version",
          .settings = "Settings",
          .exportConfiguration = "Export Configuration",
          .importArchived = "Import barcode PLU from an archived configuration",
          .importArchivedTip = "Imports barcode PLU with departments and VAT from an archived configuration",
          .noPenDrive = "No USB drive with data of a register.\nInsert it, cancel and try again.",
          .notConfirmed = "The register did not confirm the end of the work.\n"
                          "Please check on the register that the data sent is in use.",
      },
      {
          .notBuilt = "In dieser Version nicht verfügbar",
          .settings = "Einstellungen",
          .exportConfiguration = "Konfiguration exportieren",
          .importArchived = "Import Barcode-PLU aus archivierter Konfiguration",
          .importArchivedTip = "Übernimmt Barcode-PLU mit Warengruppen und MwSt aus einer archivierten Konfiguration",
          .noPenDrive = "Kein USB-Stick mit Daten einer Kasse.\nStick einstecken, abbrechen und erneut versuchen.",
          .notConfirmed = "Die Kasse hat das Ende der Arbeit nicht bestätigt.\n"
                          "An der Kasse prüfen, ob die gesendeten Daten gelten.",
      },
      {
          .notBuilt = "No disponible en esta versión",
          .settings = "Ajustes",
          .exportConfiguration = "Exportar configuración",
          .importArchived = "Importar PLU con código de barras de una configuración archivada",
          .importArchivedTip =
              "Importa los PLU con código de barras, los departamentos y el IVA de una configuración archivada",
          .noPenDrive = "Ninguna memoria USB con datos de una caja.\nInsertarla, cancelar y volver a intentarlo.",
          .notConfirmed = "La caja no ha confirmado el fin del trabajo.\n"
                          "Compruebe en la caja que los datos enviados estén activos.",
      },
      {
          .notBuilt = "Non disponible dans cette version",
          .settings = "Paramètres",
          .exportConfiguration = "Exporter une configuration",
          .importArchived = "Importer les PLU code-barres d'une configuration archivée",
          .importArchivedTip = "Importe les PLU code-barres avec les rayons et la TVA d'une configuration archivée",
          .noPenDrive = "Aucune clé USB avec les données d'une caisse.\nL'insérer, annuler et réessayer.",
          .notConfirmed = "La caisse n'a pas confirmé la fin du travail.\n"
                          "Vérifiez sur la caisse que les données envoyées sont actives.",
      },
  }};
  return texts[static_cast<std::size_t>(common::languageIndex(language))];
}

}  // namespace configurator
