// The debugging entries in the system menu of forms, and their dialogs.
#pragma once

#include "resources/texts/common.h"

namespace client::texts {

// Holds the words for showing a log, recording and saving profiling data, importing dictionaries
// and putting windows back in place. None of the texts contains an &, so none sets a shortcut
// letter. Apart from kNotOnTop, each gives all five languages, in the order English, German,
// French, Italian, Spanish.
inline constexpr UiText kGeneral{u"General", u"Allgemein", u"Général", u"Generale", u"General"};

inline constexpr UiText kShowLog{u"Show mainframe's log", u"Statusfenster anzeigen", u"Afficher la fenêtre d'état",
                                 u"Mostra finestra di stato", u"Mostrar la ventana de estado"};
inline constexpr UiText kRecordProfile{u"Record profiling data", u"Profiling Daten aufzeichnen",
                                       u"Enregistrer les données de profilage", u"Registra dati di profilazione",
                                       u"Registrar datos de rendimiento"};
// Only English says "store"; the other languages, here and in kStoreOnClient, name just the place.
// Something shown with it has to tell what is stored.
inline constexpr UiText kStoreOnServer{u"Store on server", u"Serverseitig", u"Sur le serveur", u"Sul server",
                                       u"En el servidor"};
inline constexpr UiText kStoreOnClient{u"Store on client", u"Clientseitig", u"Sur le client", u"Sul client",
                                       u"En el cliente"};
inline constexpr UiText kImportDictionaries{u"Import dictionaries", u"Wörterbücher importieren",
                                            u"Importer des dictionnaires", u"Importa dizionari",
                                            u"Importar diccionarios"};
// German speaks of forms, as English does, but French, Italian and Spanish of windows.
inline constexpr UiText kOptimizePlaces{u"Optimize initial form position", u"Initiale Maskenposition optimieren",
                                        u"Optimiser la position initiale des fenêtres",
                                        u"Ottimizza posizione iniziale delle finestre",
                                        u"Optimizar la posición inicial de las ventanas"};
inline constexpr UiText kFetchDockedWindows{
    u"Move docking windows to visible screen", u"Dock-Windows in sichtbaren Bereich schieben",
    u"Ramener les fenêtres ancrées à l'écran", u"Riporta le finestre ancorate sullo schermo",
    u"Llevar las ventanas acopladas a la pantalla"};
// The name in the middle is the same in all five texts; only the words around it are translated.
inline constexpr UiText kStopExport{u"Stop Quarn.TrialDepot export", u"Quarn.TrialDepot Export beenden",
                                    u"Arrêter l'export Quarn.TrialDepot", u"Termina esportazione Quarn.TrialDepot",
                                    u"Detener la exportación de Quarn.TrialDepot"};
// Gives the first text only; the other four are left to the defaults of UiText.
inline constexpr UiText kNotOnTop{u"Remove TopMost Poperty"}; // the spelling that users know

inline constexpr UiText kSaveProfile{u"Save recorded profiler data", u"Aufgezeichnete Profilerdaten speichern",
                                     u"Enregistrer les données du profileur", u"Salva i dati del profiler",
                                     u"Guardar los datos de rendimiento"};
// A full sentence with a full stop, unlike the short entries above, because it tells the user what
// the folder is for while they choose it.
inline constexpr UiText kAskForProfileFolder{
    u"Please select folder to store recorded profiling data.",
    u"Bitte geben Sie an, wo die aufgezeichneten Profilerdaten abgelegt werden sollen.",
    u"Choisissez le dossier où enregistrer les données du profileur.",
    u"Scegliete la cartella in cui salvare i dati del profiler.",
    u"Elija la carpeta en la que guardar los datos de rendimiento."};

} // namespace client::texts
