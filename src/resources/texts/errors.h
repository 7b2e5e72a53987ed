// The dialog for errors of the server, which can be saved and sent by mail.
#pragma once

#include "resources/texts/common.h"

namespace client::texts {

// Texts that take the user from the notice of an error, through an optional comment, to saving or
// mailing the report. The report is put together from parts: kErrorHead and kCommentHead each
// stand before their own body, and kMadeAutomatically tells the recipient how the mail came about.
// Several texts are printf-style patterns, so a translation must keep the number and the order of
// its %s. In kErrorFileFilter the bars are syntax: name and pattern alternate, and a double bar
// ends the list, so only the names may be translated.
inline constexpr UiText kRuntimeError{u"runtime error", u"Laufzeitfehler", u"Erreur d'exécution", u"Errore di runtime",
                                      u"Error de ejecución"};
inline constexpr UiText kDescribeError{
    u"Please add a short description here :", u"Bitte beschreiben Sie Ihre Aktionen, die zu diesem Fehler führten!",
    u"Décrivez brièvement ce que vous faisiez :", u"Descrivete brevemente che cosa stavate facendo:",
    u"Describa brevemente lo que estaba haciendo:"};
// Line breaks here are \r\n, the pair a Windows multi-line edit control needs in order to start a
// new line; a bare \n would not break there. The text also opens with such a pair, which leaves an
// empty first line above the message.
inline constexpr UiText kErrorNotice{
    u"\r\nQuarn.Mendro detected an error.\r\nThe application will be terminated now.\r\nYou may save the error report "
    u"to disc or send it to an appropriate email recipient automatically.",
    u"\r\nIn Quarn.Mendro ist ein Fehler aufgetreten.\r\nDie Anwendung wird jetzt beendet.\r\nSie können einen "
    u"Fehlerbericht speichern oder per email automatisch versenden.",
    u"\r\nQuarn.Mendro a détecté une erreur.\r\nL'application va se fermer.\r\nVous pouvez enregistrer le rapport "
    u"d'erreur ou l'envoyer automatiquement par e-mail.",
    u"\r\nQuarn.Mendro ha rilevato un errore.\r\nL'applicazione verrà chiusa.\r\nPotete salvare la segnalazione "
    u"dell'errore o inviarla automaticamente per e-mail.",
    u"\r\nQuarn.Mendro ha detectado un error.\r\nLa aplicación se cerrará ahora.\r\nPuede guardar el informe de error "
    u"o enviarlo automáticamente por correo."};
// Takes for granted that a comment was entered, so it fits only where one would be lost; with an
// empty comment the question would make no sense. The breaks are plain \n, which a message box
// accepts, unlike the \r\n of the report texts.
inline constexpr UiText kAskToDropComment{
    u"You've just entered a comment to this error.\n\nDo you really want to discard this comment?",
    u"Sie haben einen Kommentar zu diesem Fehler verfaßt.\n\nMöchten Sie diesen Kommentar wirklich verwerfen?",
    u"Vous avez saisi un commentaire sur cette erreur.\n\nVoulez-vous vraiment l'abandonner ?",
    u"Avete scritto un commento su questo errore.\n\nVolete davvero eliminarlo?",
    u"Ha escrito un comentario sobre este error.\n\n¿Desea realmente descartarlo?"};
// The closing \r\n is part of the heading, so the user's words can be appended directly and begin
// on the next line. Code that adds its own break would leave a blank line between the two. The
// same holds for kErrorHead.
inline constexpr UiText kCommentHead{u"User-Comment :\r\n", u"Anwender-Kommentar :\r\n",
                                     u"Commentaire de l'utilisateur :\r\n", u"Commento dell'utente:\r\n",
                                     u"Comentario del usuario:\r\n"};
inline constexpr UiText kErrorHead{u"Error-Text :\r\n", u"Fehler-Text :\r\n", u"Texte de l'erreur :\r\n",
                                   u"Testo dell'errore:\r\n", u"Texto del error:\r\n"};
// Needs two string arguments, in the same order for the five languages. With "Monday" and "10:30",
// for example, the English line reads "created automatically on Monday, 10:30." Passing fewer
// arguments than there are %s is undefined behavior in printf-style formatting.
inline constexpr UiText kMadeAutomatically{
    u"This message was created automatically on %s, %s.\r\nPlease do not reply to this email!",
    u"Diese Nachricht wurde am %s, %s automatisch erstellt.\r\nBitte senden Sie auf diese Email keine Antwort!\r\n",
    u"Ce message a été créé automatiquement le %s, %s.\r\nMerci de ne pas répondre à cet e-mail !\r\n",
    u"Questo messaggio è stato creato automaticamente il %s, %s.\r\nSi prega di non rispondere a questa e-mail!\r\n",
    u"Este mensaje se creó automáticamente el %s, %s.\r\n¡No responda a este correo!\r\n"};
inline constexpr UiText kMailNotSent{u"The mail could not be sent.", u"Die Mail konnte nicht gesendet werden.",
                                     u"L'e-mail n'a pas pu être envoyé.", u"Non è stato possibile inviare l'e-mail.",
                                     u"No se pudo enviar el correo."};

// Buttons, with the names that their tooltips show
inline constexpr UiText kCloseErrorTip{u"close errordialog", u"Fehlerfenster schließen", u"fermer la fenêtre d'erreur",
                                       u"chiudi la finestra dell'errore", u"cerrar la ventana de error"};
inline constexpr UiText kEndApplicationTip{u"terminate application immediately", u"Anwendung sofort abbrechen",
                                           u"arrêter l'application immédiatement", u"termina subito l'applicazione",
                                           u"terminar la aplicación de inmediato"};
inline constexpr UiText kSaveErrorTip{u"save to disc", u"Fehlertext abspeichern", u"enregistrer sur le disque",
                                      u"salva su disco", u"guardar en disco"};
// The single %s takes the recipient, and the quotation marks around it already belong to the text.
inline constexpr UiText kMailErrorTip{u"send as email to  '%s' ", u"Fehlertext als Email an '%s' versenden",
                                      u"envoyer par e-mail à « %s »", u"invia per e-mail a '%s'",
                                      u"enviar por correo a «%s»"};
// Stands in for kMailErrorTip when there is no recipient, which would otherwise show a pair of
// empty quotes. It has no %s and can be used as it is, without formatting.
inline constexpr UiText kNoRecipientTip{
    u"send as email: no recipient is set up", u"Fehlertext als Email versenden: Es ist kein Empfänger eingestellt",
    u"envoyer par e-mail : aucun destinataire n'est défini", u"invia per e-mail: nessun destinatario impostato",
    u"enviar por correo: no hay destinatario configurado"};

// Saving the error to a file
inline constexpr UiText kErrorFileFilter{u"cie Error File (*.cie)|*.cie|All Files (*.*)|*.*||",
                                         u"cie Fehlerdatei (*.cie)|*.cie|Alle Dateien (*.*)|*.*||",
                                         u"Fichier d'erreur cie (*.cie)|*.cie|Tous les fichiers (*.*)|*.*||",
                                         u"File di errore cie (*.cie)|*.cie|Tutti i file (*.*)|*.*||",
                                         u"Archivo de error cie (*.cie)|*.cie|Todos los archivos (*.*)|*.*||"};
// Expects the bare file name, since each language brings its own quotation marks: the name
// report.cie gives The file "report.cie" could not be written. The closing question only suggests
// one possible cause; the text does not say why writing failed.
inline constexpr UiText kErrorFileNotWritten{u"The file \"%s\" could not be written. Does it exist already?",
                                             u"Die Datei \"%s\" konnte nicht geschrieben werden. Gibt es sie schon?",
                                             u"Le fichier « %s » n'a pas pu être écrit. Existe-t-il déjà ?",
                                             u"Non è stato possibile scrivere il file \"%s\". Esiste già?",
                                             u"No se pudo escribir el archivo «%s». ¿Ya existe?"};

} // namespace client::texts
