// Texts for choosing dictionaries, importing them and checking words.
#pragma once

#include "resources/texts/common.h"

namespace client::texts {

inline constexpr UiText kChooseSource{u"Choose source", u"Quelle wählen", u"Choisir la source", u"Scegliere l'origine",
                                      u"Elegir el origen"};
inline constexpr UiText kAskForSource{u"Please choose a folder for importing dictionaries.",
                                      u"Bitte wählen Sie den Ordner, aus dem Wörterbücher importiert werden.",
                                      u"Veuillez choisir le dossier des dictionnaires à importer.",
                                      u"Scegliere la cartella da cui importare i dizionari.",
                                      u"Elija la carpeta de la que se importan los diccionarios."};
inline constexpr UiText kChooseTarget{u"Choose target", u"Ziel wählen", u"Choisir la destination",
                                      u"Scegliere la destinazione", u"Elegir el destino"};
inline constexpr UiText kAskForTarget{
    u"Please choose a folder for storing dictionaries to be used in Quarn.Kelvane.",
    u"Bitte wählen Sie den Ordner, in dem die Wörterbücher für Quarn.Kelvane liegen sollen.",
    u"Veuillez choisir le dossier où conserver les dictionnaires de Quarn.Kelvane.",
    u"Scegliere la cartella in cui conservare i dizionari per Quarn.Kelvane.",
    u"Elija la carpeta en la que se guardan los diccionarios de Quarn.Kelvane."};
inline constexpr UiText kNothingToImport{u"The specified folder doesn't contain dictionaries to be imported. ",
                                         u"Der Ordner enthält keine Wörterbücher, die importiert werden können.",
                                         u"Le dossier ne contient aucun dictionnaire à importer.",
                                         u"La cartella non contiene dizionari da importare.",
                                         u"La carpeta no contiene diccionarios que importar."};
inline constexpr UiText kAskToReplaceDictionary{
    u"A dictionary with this name already exists. Do you want to overwrite it.",
    u"Es gibt schon ein Wörterbuch mit diesem Namen. Möchten Sie es überschreiben?",
    u"Un dictionnaire de ce nom existe déjà. Voulez-vous le remplacer ?",
    u"Esiste già un dizionario con questo nome. Sovrascriverlo?",
    u"Ya existe un diccionario con este nombre. ¿Desea sobrescribirlo?"};
inline constexpr UiText kAskForDefaultDictionary{
    u"Do you want you use this dictionary as the default dictionary?",
    u"Möchten Sie dieses Wörterbuch als Standard verwenden?", u"Voulez-vous utiliser ce dictionnaire par défaut ?",
    u"Usare questo dizionario come predefinito?", u"¿Desea usar este diccionario como predeterminado?"};
inline constexpr UiText kAskForDictionaryName{
    u"Please specify a name for the dictionary %s. This name will be used to identify it in the list of available "
    u"dictionaries.",
    u"Bitte geben Sie dem Wörterbuch %s einen Namen. Unter ihm steht es in der Liste der Wörterbücher.",
    u"Veuillez nommer le dictionnaire %s. Ce nom le désignera dans la liste des dictionnaires.",
    u"Assegnare un nome al dizionario %s. Con questo nome apparirà nell'elenco dei dizionari.",
    u"Dé un nombre al diccionario %s. Con él aparecerá en la lista de diccionarios."};
inline constexpr UiText kDictionaryTitle{u"Dictionary %s :", u"Wörterbuch %s :", u"Dictionnaire %s :",
                                         u"Dizionario %s :", u"Diccionario %s :"};
inline constexpr UiText kDictionaryOfLanguageTitle{u"Dictionary %s (%s) :", u"Wörterbuch %s (%s) :",
                                                   u"Dictionnaire %s (%s) :", u"Dizionario %s (%s) :",
                                                   u"Diccionario %s (%s) :"};

inline constexpr UiText kNoDictionaries{u"No dictionaries installed.", u"Es sind keine Wörterbücher installiert.",
                                        u"Aucun dictionnaire n'est installé.", u"Nessun dizionario installato.",
                                        u"No hay diccionarios instalados."};

// The context menu of a misspelt word
inline constexpr UiText kAddToDictionary{u"Add to Dictionary", u"Hinzufügen zum Wörterbuch", u"Ajouter au dictionnaire",
                                         u"Aggiungi al dizionario", u"Agregar al diccionario"};
inline constexpr UiText kChangeLanguage{u"Change language", u"Sprache wechseln", u"Changer de langue", u"Cambia lingua",
                                        u"Cambiar idioma"};
inline constexpr UiText kSpellingOff{u"Spellcheck off", u"Rechtschreibung aus", u"Désactiver l'orthographe",
                                     u"Disattiva ortografia", u"Desactivar ortografía"};

} // namespace client::texts
