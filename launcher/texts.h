#pragma once

#include "common/settings.h"

namespace launcher {

struct Texts {
  const char* configuration;
  const char* portSetup;
  const char* machineMenu;
  const char* exit;
  const char* heading;
  const char* connectionPrefix;
  const char* configurator;
  const char* chooseMachine;
  const char* toolRunning;
  const char* notForMachine;
  const char* notInstalled;
  const char* installAgain;
  const char* otherEdition;
};

// Shown until one of the suite's languages is chosen.
inline constexpr Texts defaultTexts{
    .configuration = "&Configurazioni",
    .portSetup = "Porta di Comunicazione",
    .machineMenu = "&Selezione Macchine",
    .exit = "&Uscita",
    .heading = "KRV selezionato",
    .connectionPrefix = "",
    .configurator = "",
    .chooseMachine = "Scegliere una lingua.\nSe non ne appare nessuna, il file TolvLang.ini manca o è vuoto.",
    .toolRunning = "%1 è in esecuzione",
    .notForMachine = "Scegliere prima una lingua",
    .notInstalled = "Programma non installato",
    .installAgain = "Installare di nuovo la Tolv Suite.",
    .otherEdition = "Non in questa edizione della suite",
};

inline constexpr std::array<Texts, common::languages.size()> languageTexts{{
    {
        .configuration = "&Configurazione",
        .portSetup = "Revezuvar porta di comunicazione",
        .machineMenu = "&Selezione Macchina",
        .exit = "&Uscita",
        .heading = "KRV selezionato",
        .connectionPrefix = "Selezionata",
        .configurator = "Zizerivizozir",
        .chooseMachine = "Scegliere una macchina per vedere i suoi strumenti",
        .toolRunning = "%1 è in esecuzione",
        .notForMachine = "Non previsto per questa macchina",
        .notInstalled = "Programma non installato",
        .installAgain = "Installare di nuovo la Tolv Suite.",
        .otherEdition = "Non in questa edizione della suite",
    },
    {
        .configuration = "&Configuration",
        .portSetup = "Comunication port configuration",
        .machineMenu = "&Select Machine",
        .exit = "&Exit",
        .heading = "Selected KRV",
        .connectionPrefix = "Selected",
        .configurator = "Configurator",
        .chooseMachine = "Select a machine to see its tools",
        .toolRunning = "%1 is running",
        .notForMachine = "Not available for this machine",
        .notInstalled = "Program not installed",
        .installAgain = "The program cannot be started. Install the Tolv Suite again.",
        .otherEdition = "Not in this edition of the suite",
    },
    {
        .configuration = "&Konfiguraton",
        .portSetup = "Kommunkationsanschluss konfigurieren",
        .machineMenu = "&Maschine auswählen",
        .exit = "&Beenden",
        .heading = "Ausgewählt. KRV",
        .connectionPrefix = "Ausgewahlte",
        .configurator = "Konfigurator",
        .chooseMachine = "Wählen Sie eine Maschine, um ihre Programme zu sehen",
        .toolRunning = "%1 wird ausgeführt",
        .notForMachine = "Für diese Maschine nicht vorgesehen",
        .notInstalled = "Programm nicht installiert",
        .installAgain = "Das Programm kann nicht gestartet werden. Installieren Sie die Tolv Suite erneut.",
        .otherEdition = "Nicht in dieser Ausgabe der Suite",
    },
    {
        .configuration = "&Configuración",
        .portSetup = "Configuración puerto comunicaciones",
        .machineMenu = "Selecion &máquina",
        .exit = "&Salida",
        .heading = "KRV seleccionado",
        .connectionPrefix = "Seleccionados",
        .configurator = "Configurator",
        .chooseMachine = "Seleccione una máquina para ver sus herramientas",
        .toolRunning = "%1 está en ejecución",
        .notForMachine = "No previsto para esta máquina",
        .notInstalled = "Programa no instalado",
        .installAgain = "No se puede iniciar el programa. Vuelva a instalar la Tolv Suite.",
        .otherEdition = "No incluido en esta edición de la suite",
    },
    {
        .configuration = "&Configuration",
        .portSetup = "Configurer porte de communication",
        .machineMenu = "&Sélection Machine",
        .exit = "&Quitter",
        .heading = "KRV sélectionné",
        .connectionPrefix = "Selectionnee",
        .configurator = "Configurateur",
        .chooseMachine = "Choisissez une machine pour voir ses outils",
        .toolRunning = "%1 est en cours d'exécution",
        .notForMachine = "Non prévu pour cette machine",
        .notInstalled = "Programme non installé",
        .installAgain = "Impossible de lancer le programme. Réinstallez la Tolv Suite.",
        .otherEdition = "Pas dans cette édition de la suite",
    },
}};

}  // namespace launcher
