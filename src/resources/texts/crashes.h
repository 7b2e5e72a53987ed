// Texts for the user when the program has failed and can't continue.
#pragma once

#include "resources/texts/common.h"

namespace client::texts {

inline constexpr UiText kReportComes{
    u"This Quarn.Application encountered a critical problem and must be closed immediately. "
    u"An exception report will be generated now.\n\nPress \"OK\" to continue...\n",
    u"In dieser Quarn-Anwendung ist ein schwerer Fehler aufgetreten; sie muss sofort beendet werden. "
    u"Ein Fehlerbericht wird jetzt erstellt.\n\nWeiter mit \"OK\" ...\n",
    u"Cette application Quarn a rencontré un problème critique et doit être fermée immédiatement. "
    u"Un rapport d'erreur va être créé.\n\nAppuyez sur « OK » pour continuer...\n",
    u"Questa applicazione Quarn ha riscontrato un problema critico e deve essere chiusa subito. "
    u"Ora viene creato un rapporto sull'errore.\n\nPremete \"OK\" per continuare...\n",
    u"Esta aplicación Quarn ha encontrado un problema crítico y debe cerrarse de inmediato. "
    u"Ahora se creará un informe del error.\n\nPulse \"OK\" para continuar...\n"};
inline constexpr UiText kApology{u"We apologize for the inconvenience and thank you for your support!\n\n",
                                 u"Wir bitten um Entschuldigung und danken für Ihre Unterstützung!\n\n",
                                 u"Veuillez nous excuser pour ce désagrément. Merci de votre aide !\n\n",
                                 u"Ci scusiamo per l'inconveniente e vi ringraziamo per l'aiuto!\n\n",
                                 u"Disculpe las molestias y gracias por su ayuda.\n\n"};
inline constexpr UiText kOffersReportMail{
    u"By pressing \"OK\" you'll send Quarn. an email containing this information.\n",
    u"Mit \"OK\" senden Sie Quarn. eine E-Mail mit diesen Informationen.\n",
    u"En appuyant sur « OK », vous enverrez ces informations à Quarn. par e-mail.\n",
    u"Premendo \"OK\" inviate a Quarn. un'e-mail con queste informazioni.\n",
    u"Si pulsa \"OK\", enviará a Quarn. un correo con esta información.\n"};
inline constexpr UiText kWhereReportIs{u"\n\n(See %s for information to send to Quarn.)\n",
                                       u"\n\n(Die Informationen für Quarn. stehen in %s.)\n",
                                       u"\n\n(Les informations à envoyer à Quarn. se trouvent dans %s.)\n",
                                       u"\n\n(Le informazioni da inviare a Quarn. si trovano in %s.)\n",
                                       u"\n\n(La información para Quarn. está en %s.)\n"};
inline constexpr UiText kThanks{u"Thank you for your support.\n\n", u"Danke für Ihre Unterstützung.\n\n",
                                u"Merci de votre aide.\n\n", u"Grazie per l'aiuto.\n\n", u"Gracias por su ayuda.\n\n"};
inline constexpr UiText kOffersDump{
    u"This Quarn.Application can create a much more detailed exception protocol.\n"
    u"This file may help Quarn to analyze this exception but it also may contain confidential information. "
    u"In general, this detailed exception protocol is useful only when in contact with Quarn.\n\n"
    u"Do you want create this detailed exception dump now?\n",
    u"Diese Quarn-Anwendung kann ein weit genaueres Fehlerprotokoll erstellen.\n"
    u"Die Datei hilft Quarn, den Fehler zu finden, kann aber auch vertrauliche Informationen enthalten. "
    u"Meist ist sie nur nützlich, wenn Sie mit Quarn in Verbindung stehen.\n\n"
    u"Möchten Sie das genaue Fehlerprotokoll jetzt erstellen?\n",
    u"Cette application Quarn peut créer un protocole d'erreur bien plus détaillé.\n"
    u"Ce fichier peut aider Quarn à analyser l'erreur, mais il peut aussi contenir des informations confidentielles. "
    u"En général, il n'est utile que si vous êtes en contact avec Quarn.\n\n"
    u"Voulez-vous créer ce protocole détaillé maintenant ?\n",
    u"Questa applicazione Quarn può creare un protocollo dell'errore molto più dettagliato.\n"
    u"Il file può aiutare Quarn ad analizzare l'errore, ma può anche contenere informazioni riservate. "
    u"In genere è utile solo se siete in contatto con Quarn.\n\n"
    u"Volete creare ora il protocollo dettagliato?\n",
    u"Esta aplicación Quarn puede crear un protocolo del error mucho más detallado.\n"
    u"El archivo puede ayudar a Quarn a analizar el error, pero también puede contener información confidencial. "
    u"En general solo es útil si está en contacto con Quarn.\n\n"
    u"¿Desea crear ahora este protocolo detallado?\n"};
inline constexpr UiText kThanksAgain{u"Thank you again.\n\n", u"Nochmals vielen Dank.\n\n", u"Merci encore.\n\n",
                                     u"Grazie ancora.\n\n", u"Gracias de nuevo.\n\n"};
inline constexpr UiText kNoDump{u"Unfortunately, the detailed exception protocol could not be generated.\n\n",
                                u"Leider konnte das genaue Fehlerprotokoll nicht erstellt werden.\n\n",
                                u"Malheureusement, le protocole détaillé n'a pas pu être créé.\n\n",
                                u"Purtroppo non è stato possibile creare il protocollo dettagliato.\n\n",
                                u"Lamentablemente no se pudo crear el protocolo detallado.\n\n"};
inline constexpr UiText kWhereDumpIs{
    u"The detailed exception protocol was generated into: \n\n%s", u"Das genaue Fehlerprotokoll steht in: \n\n%s",
    u"Le protocole détaillé se trouve dans : \n\n%s", u"Il protocollo dettagliato si trova in: \n\n%s",
    u"El protocolo detallado está en: \n\n%s"};

// Painted directly on the screen when no window can be created any more. Each entry is one line.
inline constexpr UiText kLastWords[] = {
    {u"This is a message from Quarn.", u"Dies ist eine Meldung von Quarn.", u"Ceci est un message de Quarn.",
     u"Questo è un messaggio di Quarn.", u"Este es un mensaje de Quarn."},
    {u"Creation of last window failed.", u"Das letzte Fenster konnte nicht erzeugt werden.",
     u"La dernière fenêtre n'a pas pu être créée.", u"Impossibile creare l'ultima finestra.",
     u"No se pudo crear la última ventana."},
    {u"Check your resources!", u"Prüfen Sie Ihre Ressourcen!", u"Vérifiez vos ressources !", u"Verificate le risorse!",
     u"¡Compruebe sus recursos!"},
    {u"Application will be terminated now!", u"Die Anwendung wird jetzt beendet!",
     u"L'application va se fermer maintenant !", u"L'applicazione si chiude ora!", u"¡La aplicación se cerrará ahora!"},
};
inline constexpr UiText kNoDrawingSurface{
    u"Can not create drawing surface. (%d x %d)\nLastErrorCode=%d\n\n%s",
    u"Die Zeichenfläche kann nicht erzeugt werden. (%d x %d)\nLastErrorCode=%d\n\n%s",
    u"Impossible de créer la surface de dessin. (%d x %d)\nLastErrorCode=%d\n\n%s",
    u"Impossibile creare la superficie di disegno. (%d x %d)\nLastErrorCode=%d\n\n%s",
    u"No se puede crear la superficie de dibujo. (%d x %d)\nLastErrorCode=%d\n\n%s"};

} // namespace client::texts
