#pragma once

#include <array>

#include "common/settings.h"

namespace configurator {

// What the main window says beyond the entries of the language tables.
struct Words {
  const char* notBuilt;      // tool tip of a command
  const char* settings;      // heading of a group of commands
  const char* noPenDrive;    // in place of an empty list
  const char* notConfirmed;  // the end of the work, by the register
};

inline const Words& words(common::Language language) {
  // In the order of common::languages.
  static constexpr std::array<Words, common::languages.size()> texts{{
      {
          .notBuilt = "Non disponibile in questa versione",
          .settings = "Impostazioni",
          .noPenDrive = "Nessuna PenDrive con i dati di un ECR.\nInserirla, annullare e riprovare.",
          .notConfirmed = "L'ECR non ha confermato la fine del lavoro.\n"
                          "Verificare sull'ECR che i dati inviati siano attivi.",
      },
      {
          .notBuilt = "Not available in this version",
          .settings = "Settings",
          .noPenDrive = "No USB drive with data of a register.\nInsert it, cancel and try again.",
          .notConfirmed = "The register did not confirm the end of the work.\n"
                          "Please check on the register that the data sent is in use.",
      },
      {
          .notBuilt = "In dieser Version nicht verfügbar",
          .settings = "Einstellungen",
          .noPenDrive = "Kein USB-Stick mit Daten einer Kasse.\nStick einstecken, abbrechen und erneut versuchen.",
          .notConfirmed = "Die Kasse hat das Ende der Arbeit nicht bestätigt.\n"
                          "An der Kasse prüfen, ob die gesendeten Daten gelten.",
      },
      {
          .notBuilt = "No disponible en esta versión",
          .settings = "Ajustes",
          .noPenDrive = "Ninguna memoria USB con datos de una caja.\nInsertarla, cancelar y volver a intentarlo.",
          .notConfirmed = "La caja no ha confirmado el fin del trabajo.\n"
                          "Compruebe en la caja que los datos enviados estén activos.",
      },
      {
          .notBuilt = "Non disponible dans cette version",
          .settings = "Paramètres",
          .noPenDrive = "Aucune clé USB avec les données d'une caisse.\nL'insérer, annuler et réessayer.",
          .notConfirmed = "La caisse n'a pas confirmé la fin du travail.\n"
                          "Vérifiez sur la caisse que les données envoyées sont actives.",
      },
  }};
  return texts[static_cast<std::size_t>(common::languageIndex(language))];
}

}  // namespace configurator
