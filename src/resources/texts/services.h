// What the library for servers tells in the client's language: why a service has failed, and what its file dialog asks.
#pragma once

#include "resources/texts/common.h"

namespace client::texts {

// Holds the messages for files, copying, printing, documents, programs, mail and downloads that
// fail, and the two button texts for saving and opening a file. Most messages are whole sentences
// that can be shown as they are. Three are format strings with a single placeholder, a string or a
// number, which has to keep its type in all five languages because the caller passes the same
// argument for each.
inline constexpr UiText kFileUnreadable{u"The file cannot be read.", u"Die Datei lässt sich nicht lesen.",
                                        u"Le fichier est illisible.", u"Il file non è leggibile.",
                                        u"No se puede leer el archivo."};
inline constexpr UiText kFileNotDeleted{u"The file cannot be deleted.", u"Die Datei lässt sich nicht löschen.",
                                        u"Le fichier ne peut pas être supprimé.", u"Il file non può essere eliminato.",
                                        u"No se puede borrar el archivo."};
// Only English and Spanish, or English and Italian, tell a folder from a file by more than the
// noun; German uses the same verb as kFileUnreadable, so the noun has to stay.
inline constexpr UiText kFolderNotListed{u"The folder cannot be listed.", u"Der Ordner lässt sich nicht lesen.",
                                         u"Le dossier est illisible.", u"La cartella non è leggibile.",
                                         u"No se puede leer la carpeta."};
// States the result and not the cause, so it fits whatever kept the copy from being made;
// kNothingPrinted does the same for printing.
inline constexpr UiText kNothingCopied{u"Nothing was copied.", u"Es wurde nichts kopiert.", u"Rien n'a été copié.",
                                       u"Non è stato copiato nulla.", u"No se ha copiado nada."};
// Speaks of text only, so it is also true when there is something to paste that is not text, such
// as a picture.
inline constexpr UiText kNothingToPaste{u"There is no text to paste.", u"Es gibt keinen Text zum Einfügen.",
                                        u"Il n'y a pas de texte à coller.", u"Non c'è testo da incollare.",
                                        u"No hay texto que pegar."};
inline constexpr UiText kNothingPrinted{u"Nothing was printed.", u"Es wurde nichts gedruckt.", u"Rien n'a été imprimé.",
                                        u"Non è stato stampato nulla.", u"No se ha impreso nada."};
inline constexpr UiText kDocumentsUnreadable{
    u"The documents cannot be read.", u"Die Dokumente lassen sich nicht lesen.", u"Les documents sont illisibles.",
    u"I documenti non sono leggibili.", u"No se pueden leer los documentos."};
inline constexpr UiText kServiceNotStarted{u"The program cannot be started.", u"Das Programm startet nicht.",
                                           u"Le programme ne démarre pas.", u"Il programma non si avvia.",
                                           u"El programa no se inicia."};
// Names both the user name and the password, so it does not claim to know which of them was
// refused.
inline constexpr UiText kWrongMailPassword{u"The mail server does not accept the user name or the password.",
                                           u"Der Mailserver nimmt den Benutzernamen oder das Kennwort nicht an.",
                                           u"Le serveur de messagerie refuse le nom d'utilisateur ou le mot de passe.",
                                           u"Il server di posta non accetta il nome utente o la password.",
                                           u"El servidor de correo no acepta el nombre de usuario o la contraseña."};
// Takes one string, placed last after a colon. No full stop follows, as it could be read as part
// of the inserted text.
inline constexpr UiText kNotDownloaded{
    u"The web server does not send this document: %s", u"Der Webserver schickt dieses Dokument nicht: %s",
    u"Le serveur web n'envoie pas ce document : %s", u"Il server web non invia questo documento: %s",
    u"El servidor web no envía este documento: %s"};
// Takes one string that lands inside the sentence, before "nicht" in German, so it has to be a
// plain name and not a sentence of its own.
inline constexpr UiText kUnknownPlace{u"The client knows no %s.", u"Der Client kennt %s nicht.",
                                      u"Le client ne connaît pas %s.", u"Il client non conosce %s.",
                                      u"El cliente no conoce %s."};
// Takes one integer: 5 gives "Error 5" in English and "Fehler 5" in German.
inline constexpr UiText kErrorNumber{u"Error %d", u"Fehler %d", u"Erreur %d", u"Errore %d", u"Error %d"};
inline constexpr UiText kSaveFile{u"&Save", u"&Speichern", u"&Enregistrer", u"S&alva", u"&Guardar"};
// The marked letter differs from that of kSaveFile in every language: Italian takes the p because
// "S&alva" already uses the a.
inline constexpr UiText kOpenFile{u"&Open", u"Ö&ffnen", u"&Ouvrir", u"A&pri", u"A&brir"};

} // namespace client::texts
