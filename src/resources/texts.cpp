/*
 * Holds client texts in two tables and registers them as string resources, so that they can be
 * found by number and language. The first table has one row for each text with its translations
 * side by side, while RegisterStrings is called for one language at a time. RegisterTexts
 * therefore goes through the table column by column and builds a list of number and text for each
 * language. The second table needs no such step and is registered once as neutral. The numbers
 * come from TextId, and the texts can be loaded only after RegisterTexts has run.
 */
#include "resources/texts.h"

#include "platform/system/resources.h"

#include <algorithm>

namespace client {

namespace {

// The order sets the meaning of the columns in kTexts: column 0 is German, column 1 English, and
// so on. Moving a language here without moving its text in each row registers sentences under the
// wrong language. The texts in resources/texts/connection.h begin with English, so a row can't be
// copied from there unchanged.
constexpr LANGID kLanguages[] = {LANG_GERMAN, LANG_ENGLISH, LANG_FRENCH, LANG_ITALIAN, LANG_SPANISH};
// Follows the list above. After a sixth language is added, rows with five texts still compile, but
// their last pointer is null.
constexpr size_t kCount = std::size(kLanguages);

// One row: a number and its translations, with texts[i] belonging to kLanguages[i].
struct S_Text
{
    TextId id;
    const char16_t* texts[kCount];
};

// Commas separate languages, and literals without a comma between them become one text, as in
// kIncompatibleClient. A forgotten comma thus joins two languages, moves the later ones up by one
// column and leaves a null at the end, all without an error. Placeholders must have the same types
// and order in each column, because the caller passes the same arguments whatever the language.
constexpr S_Text kTexts[] = {
    {kServerGone,
     {u"Der Server ist nicht mehr erreichbar. Quarn.DeskFront arbeitet jetzt offline.",
      u"The server can no longer be reached. Quarn.DeskFront is now offline.",
      u"Le serveur n'est plus accessible. Quarn.DeskFront est maintenant hors ligne.",
      u"Il server non è più raggiungibile. Quarn.DeskFront ora è offline.",
      u"Ya no se puede acceder al servidor. Quarn.DeskFront está ahora sin conexión."}},
    {kClosedByServer,
     {u"Die Verbindung wurde vom Server geschlossen, ", u"The server closed the connection ",
      u"Le serveur a fermé la connexion ", u"Il server ha chiuso la connessione ", u"El servidor cerró la conexión "}},
    {kBeforeAnyData,
     {u"bevor Daten empfangen wurden.", u"before any data arrived.", u"avant l'arrivée des données.",
      u"prima di inviare dati.", u"antes de enviar datos."}},
    {kConnecting,
     {u"Verbindung zu %s:%d wird aufgebaut …", u"Connecting to %s:%d …", u"Connexion à %s:%d …",
      u"Connessione a %s:%d …", u"Conectando con %s:%d …"}},
    {kNoAnswerYet,
     {u"Der Server hat noch nicht geantwortet.", u"The server has not answered yet.",
      u"Le serveur n'a pas encore répondu.", u"Il server non ha ancora risposto.",
      u"El servidor todavía no ha respondido."}},
    {kNoDatabaseAnswerYet,
     {u"Die Datenbank hat noch nicht geantwortet.", u"The database has not answered yet.",
      u"La base de données n'a pas encore répondu.", u"Il database non ha ancora risposto.",
      u"La base de datos todavía no ha respondido."}},
    {kNoPrinterAnswerYet,
     {u"Der Druckserver hat noch nicht geantwortet.", u"The print server has not answered yet.",
      u"Le serveur d'impression n'a pas encore répondu.", u"Il server di stampa non ha ancora risposto.",
      u"El servidor de impresión todavía no ha respondido."}},
    {kSendingMail,
     {u"Eine E-Mail wird gesendet …", u"Sending a mail …", u"Envoi d'un e-mail …", u"Invio di un'e-mail …",
      u"Enviando un correo …"}},
    {kTransferring,
     {u"Daten werden übertragen: %s", u"Transferring data: %s", u"Transfert de données : %s",
      u"Trasferimento dei dati: %s", u"Transfiriendo datos: %s"}},
    {kTooLargeForServer,
     {u"Der Server nimmt keine Daten dieser Größe an (%d MB). Sie wurden nicht übertragen.",
      u"The server does not take data of this size (%d MB). They were not transferred.",
      u"Le serveur n'accepte pas de données de cette taille (%d Mo). Elles n'ont pas été transférées.",
      u"Il server non accetta dati di queste dimensioni (%d MB). Non sono stati trasferiti.",
      u"El servidor no acepta datos de este tamaño (%d MB). No se han transferido."}},
    {kEndWithoutServer,
     {u"Der Server antwortet nicht. Quarn.DeskFront beenden?", u"The server does not answer. Exit Quarn.DeskFront?",
      u"Le serveur ne répond pas. Quitter Quarn.DeskFront ?", u"Il server non risponde. Chiudere Quarn.DeskFront?",
      u"El servidor no responde. ¿Cerrar Quarn.DeskFront?"}},
    {kIncompatibleClient,
     {u"Die Version des Frontends passt nicht zur Quarn.Mendro-Anwendung.\n"
      u"Beenden Sie Quarn.DeskFront und verwenden Sie eine passende Version!",
      u"The Frontend version is not compatible with the Quarn.Mendro application.\n"
      u"Exit Quarn.DeskFront and use a compatible frontend version!",
      u"La version du frontend n'est pas compatible avec l'application Quarn.Mendro.\n"
      u"Quittez Quarn.DeskFront et utilisez une version compatible !",
      u"La versione del frontend non è compatibile con l'applicazione Quarn.Mendro.\n"
      u"Chiudete Quarn.DeskFront e usate una versione compatibile!",
      u"La versión del frontend no es compatible con la aplicación Quarn.Mendro.\n"
      u"¡Cierre Quarn.DeskFront y use una versión compatible!"}},
    {kWebPage, {u"Webseite", u"Web page", u"Page web", u"Pagina web", u"Página web"}},
    {kNoMorePageBoxes,
     {u"Keine weiteren Meldungen dieser Seite anzeigen", u"Show no more messages of this page",
      u"Ne plus afficher de messages de cette page", u"Non mostrare altri messaggi di questa pagina",
      u"No mostrar más mensajes de esta página"}},
    {kYesButton, {u"&Ja", u"&Yes", u"&Oui", u"&Sì", u"&Sí"}},
    {kNoButton, {u"&Nein", u"&No", u"&Non", u"&No", u"&No"}},
    {kCancelButton, {u"Abbrechen", u"Cancel", u"Annuler", u"Annulla", u"Cancelar"}},
};

// What reads the same everywhere. Support and test scripts look for these sentences, mixed languages and all.
constexpr StringResource kFixedTexts[] = {
    {kBadAddress, u"The specified address %s is not a valid URL!\nQuarn.DeskFront will be closed now."},
    {kProxyLoginFailed, u"Sie konnten sich beim Proxy-Server nicht authentifizieren!\n"
                        u"Quarn.DeskFront will be closed now."},
    {kHttpFailed, u"While sending HTTP data the following error occured\n\n%s\n"
                  u"Quarn.DeskFront will be closed now."},
    {kBadProxy, u"*** The specified proxy %s is invalid ***"},
    {kBytesSent, u"%i Bytes sent"},
    {kKilobytesSent, u"%i kB sent"},
    {kCannotConnect, u"Error connecting to host \"%s\" (port %i) \n\nerrocode: %i\n\n%s"},
    {kFirewallHint, u"\n\nPlease make sure the server is not protected by a firewall."},
    {kUnknownError, u"An unknown error occured."},
    {kBytesReceived, u"%d Bytes received  (in %s seconds)"},
    {kBytesPrepared, u"%d Bytes prepared to send"},
    {kKilobytesPrepared, u"%d kB prepared to send"},
    {kInSeconds, u"  (in %s seconds)"},
    {kBytesExchanged, u"%d Bytes exchanged in %s seconds"},
    {kKilobytesExchanged, u"%d kB exchanged in %s seconds"},
    {kProgramName, u"Quarn.DeskFront"},
};

} // namespace

void RegisterTexts()
{
    // Each pass registers one column. With i = 1 the language is LANG_ENGLISH, and the row of
    // kYesButton gives the number 32865 with "&Yes".
    for (size_t i = 0; i < kCount; ++i) {
        // Sized by the table, so a new row in kTexts needs no change here and transform can't
        // write past the end.
        StringResource texts[std::size(kTexts)];
        std::ranges::transform(kTexts, texts, [i](const S_Text& text) { return StringResource{text.id, text.texts[i]}; });
        RegisterStrings(kLanguages[i], texts);
    }
    // These sentences are the same for all languages, so one neutral list is enough. Programs
    // search for them as they are written, so even a change of spelling or spacing can break a
    // search.
    RegisterStrings(LANG_NEUTRAL, kFixedTexts);
}

} // namespace client
