// Texts about the connection between the client and its server.
#pragma once

#include "resources/texts/common.h"

namespace client::texts {

// The order here is English, German, French, Italian, Spanish, unlike kTexts in
// resources/texts.cpp, which begins with German. Many names in this namespace are also enumerators
// of TextId in the namespace client. Code in client that opens this namespace with a using
// directive has to qualify such a name, or it is ambiguous.
inline constexpr UiText kServerGone{u"The server can no longer be reached. Quarn.DeskFront is now offline.",
                                    u"Der Server ist nicht mehr erreichbar. Quarn.DeskFront arbeitet jetzt offline.",
                                    u"Le serveur n'est plus accessible. Quarn.DeskFront est maintenant hors ligne.",
                                    u"Il server non è più raggiungibile. Quarn.DeskFront ora è offline.",
                                    u"Ya no se puede acceder al servidor. Quarn.DeskFront está ahora sin conexión."};
// A whole sentence, while the TextId of the same name stands for its first half and needs
// kBeforeAnyData after it. Adding that second half here would say the end twice.
inline constexpr UiText kClosedByServer{u"The server closed the connection before any data arrived.",
                                        u"Die Verbindung wurde vom Server geschlossen, bevor Daten empfangen wurden.",
                                        u"Le serveur a fermé la connexion avant l'arrivée des données.",
                                        u"Il server ha chiuso la connessione prima di inviare dati.",
                                        u"El servidor cerró la conexión antes de enviar datos."};
// Differs from kClosedByServer in that something did answer on the port. It fits only when data
// came back but no application started, which is why it points to another program.
inline constexpr UiText kNoApplicationStarted{
    u"The server answered, but did not start an application. Another program may be using this port.",
    u"Der Server hat geantwortet, aber keine Anwendung gestartet. Vielleicht nutzt ein anderes Programm diesen Port.",
    u"Le serveur a répondu, mais n'a démarré aucune application. Un autre programme utilise peut-être ce port.",
    u"Il server ha risposto, ma non ha avviato alcuna applicazione. Forse un altro programma usa questa porta.",
    u"El servidor respondió, pero no inició ninguna aplicación. Quizás otro programa use este puerto."};
// Takes the host and then the port as a number. The text brings the colon itself, so a host that
// already contains its port would show two: "server:4711" and 4711 give "server:4711:4711".
inline constexpr UiText kConnecting{u"Connecting to %s:%d …", u"Verbindung zu %s:%d wird aufgebaut …",
                                    u"Connexion à %s:%d …", u"Connessione a %s:%d …", u"Conectando con %s:%d …"};
// This text and the next two differ only in who is being waited for: the server, its database or
// the print server. The caller has to know which one is late.
inline constexpr UiText kNoAnswerYet{u"The server has not answered yet.", u"Der Server hat noch nicht geantwortet.",
                                     u"Le serveur n'a pas encore répondu.", u"Il server non ha ancora risposto.",
                                     u"El servidor todavía no ha respondido."};
// For a wait on the database. The server itself may well have answered, so kNoAnswerYet would
// mislead here.
inline constexpr UiText kNoDatabaseAnswerYet{
    u"The database has not answered yet.", u"Die Datenbank hat noch nicht geantwortet.",
    u"La base de données n'a pas encore répondu.", u"Il database non ha ancora risposto.",
    u"La base de datos todavía no ha respondido."};
// For a wait on the print server, which the user may have to check separately from the
// application's server.
inline constexpr UiText kNoPrinterAnswerYet{
    u"The print server has not answered yet.", u"Der Druckserver hat noch nicht geantwortet.",
    u"Le serveur d'impression n'a pas encore répondu.", u"Il server di stampa non ha ancora risposto.",
    u"El servidor de impresión todavía no ha respondido."};
// Has no placeholder, so it can be shown without formatting and names neither recipient nor size.
inline constexpr UiText kSendingMail{u"Sending a mail …", u"Eine E-Mail wird gesendet …", u"Envoi d'un e-mail …",
                                     u"Invio di un'e-mail …", u"Enviando un correo …"};
// Takes the size as finished text with its unit, such as "20 MB". The entry of the same name in
// resources/texts.cpp takes a whole number and adds the unit itself, so the arguments of one don't
// fit the other: a number passed for %s would be read as a pointer.
inline constexpr UiText kTooLargeForServer{
    u"The server does not take data of this size (%s). They were not transferred.",
    u"Der Server nimmt keine Daten dieser Größe an (%s). Sie wurden nicht übertragen.",
    u"Le serveur n'accepte pas de données de cette taille (%s). Elles n'ont pas été transférées.",
    u"Il server non accetta dati di queste dimensioni (%s). Non sono stati trasferiti.",
    u"El servidor no acepta datos de este tamaño (%s). No se han transferido."};
// The amount is text as well. The sentence adds no unit, so the caller must include one.
inline constexpr UiText kTransferring{u"Transferring data: %s", u"Daten werden übertragen: %s",
                                      u"Transfert de données : %s", u"Trasferimento dei dati: %s",
                                      u"Transfiriendo datos: %s"};
// A question that is answered with yes or no, so it needs a box with those two choices and not a
// plain message.
inline constexpr UiText kEndWithoutServer{
    u"The server does not answer. Exit Quarn.DeskFront?", u"Der Server antwortet nicht. Quarn.DeskFront beenden?",
    u"Le serveur ne répond pas. Quitter Quarn.DeskFront ?", u"Il server non risponde. Chiudere Quarn.DeskFront?",
    u"El servidor no responde. ¿Cerrar Quarn.DeskFront?"};
// Each language consists of two literals that the compiler joins, and the comma comes only after
// the second. A comma after the first would make two texts of one language and move all later
// languages by one place.
inline constexpr UiText kIncompatibleClient{
    u"The Frontend version is not compatible with the Quarn.Mendro application.\n"
    u"Exit Quarn.DeskFront and use a compatible frontend version!",
    u"Die Version des Frontends passt nicht zur Quarn.Mendro-Anwendung.\n"
    u"Beenden Sie Quarn.DeskFront und verwenden Sie eine passende Version!",
    u"La version du frontend n'est pas compatible avec l'application Quarn.Mendro.\n"
    u"Quittez Quarn.DeskFront et utilisez une version compatible !",
    u"La versione del frontend non è compatibile con l'applicazione Quarn.Mendro.\n"
    u"Chiudete Quarn.DeskFront e usate una versione compatibile!",
    u"La versión del frontend no es compatible con la aplicación Quarn.Mendro.\n"
    u"¡Cierre Quarn.DeskFront y use una versión compatible!"};

// Logging in
inline constexpr UiText kUserName{u"User name:", u"Benutzername:", u"Utilisateur :", u"Nome utente:", u"Usuario:"};
// The colon is part of the label, so a form must not add its own. French puts a space before it,
// which is one reason to keep it in the text.
inline constexpr UiText kPassword{u"Password:", u"Kennwort:", u"Mot de passe :", u"Password:", u"Contraseña:"};
// Without a colon, since it names the subject as a whole. The label in front of a choice is the
// next text.
inline constexpr UiText kCertificates{u"Certificates", u"Zertifikate", u"Certificats", u"Certificati", u"Certificados"};
// The label with a colon, for choosing the certificate that belongs to one server.
inline constexpr UiText kCertificateForServer{u"Certificate for the server:", u"Zertifikat für den Server:",
                                              u"Certificat pour le serveur :", u"Certificato per il server:",
                                              u"Certificado para el servidor:"};

// Starting the client
inline constexpr UiText kStartFailed{u"Error starting Quarn.DeskFront", u"Fehler beim Start des Quarn.DeskFront",
                                     u"Erreur au démarrage de Quarn.DeskFront", u"Errore all'avvio di Quarn.DeskFront",
                                     u"Error al iniciar Quarn.DeskFront"};
// Ends with an empty line, so that another message can follow directly as its own paragraph. It
// takes the host and the port in the same order as kConnecting.
inline constexpr UiText kTargetServer{u"Target destination server:    %s:%d\n\n",
                                      u"Kontaktierter Zielserver:    %s:%d\n\n", u"Serveur contacté :    %s:%d\n\n",
                                      u"Server contattato:    %s:%d\n\n", u"Servidor contactado:    %s:%d\n\n"};
// Goes in front of an error message: its last words announce the original message, and the empty
// line after them separates the two. Shown alone, it would end in a colon with nothing behind it.
// The name of the option is typed on the command line and therefore is the same in all languages.
inline constexpr UiText kStartedWithVersion{
    u"Quarn.DeskFront was started using option \"-RSEVersion\".\n\n"
    u"Probably this option is not supported by your destination server.\n"
    u"Original error message:\n\n",
    u"Beim Start des Quarn.DeskFront wurde die Option \"-RSEVersion\" angegeben.\n\n"
    u"Eventuell unterstützt der Server diese Option nicht. "
    u"Ihr Quarn.DeskFront ist nicht in der Lage, dies automatisch zu ermitteln.\n\n"
    u"Die originale Fehlermeldung lautet:\n\n",
    u"Quarn.DeskFront a été démarré avec l'option « -RSEVersion ».\n\n"
    u"Le serveur ne prend peut-être pas en charge cette option.\n"
    u"Message d'erreur d'origine :\n\n",
    u"Quarn.DeskFront è stato avviato con l'opzione \"-RSEVersion\".\n\n"
    u"Il server potrebbe non supportare questa opzione.\n"
    u"Messaggio di errore originale:\n\n",
    u"Quarn.DeskFront se inició con la opción \"-RSEVersion\".\n\n"
    u"Es posible que el servidor no admita esta opción.\n"
    u"Mensaje de error original:\n\n"};

// A broken connection
inline constexpr UiText kConnectionFailure{u"Connection failure", u"Verbindungsunterbrechung", u"Connexion interrompue",
                                           u"Connessione interrotta", u"Conexión interrumpida"};
// Introduces the four choices below and ends with a colon for that reason. Each choice is a pair:
// a short text with the action, and one beginning with kAbout that tells what follows from it.
inline constexpr UiText kHowToContinue{
    u"Connection to Quarn.Mendro went down. Please choose how to continue. Possible options are:",
    u"Die Verbindung zu Quarn.Mendro wurde unterbrochen. Bitte wählen Sie, wie es weitergehen soll. Sie können:",
    u"La connexion à Quarn.Mendro a été interrompue. Choisissez comment continuer. Vous pouvez :",
    u"La connessione a Quarn.Mendro si è interrotta. Scegliete come continuare. Potete:",
    u"Se ha interrumpido la conexión con Quarn.Mendro. Elija cómo continuar. Puede:"};
// The & marks the letter that chooses an action from the keyboard. Letters must differ among the
// four choices within a language; in Italian they are R, I, O and E. Check all four texts before
// changing one.
inline constexpr UiText kReconnect{u"Reconnect", u"&Wiederaufsetzen", u"&Reconnecter", u"&Riconnetti", u"&Reconectar"};
// Promises that work can go on only if reconnecting succeeds. The user decides by this sentence,
// so it has to change together with what reconnecting does.
inline constexpr UiText kAboutReconnecting{
    u"Quarn.DeskFront will try to reconnect to its original Quarn.Mendro. If it succeeds you can continue your work.",
    u"Quarn.DeskFront versucht, sich wieder mit seinem Quarn.Mendro zu verbinden. Gelingt das, können Sie "
    u"weiterarbeiten.",
    u"Quarn.DeskFront essaie de se reconnecter à son Quarn.Mendro. S'il y parvient, vous pourrez continuer à "
    u"travailler.",
    u"Quarn.DeskFront tenta di riconnettersi al suo Quarn.Mendro. Se ci riesce, potete continuare a lavorare.",
    u"Quarn.DeskFront intentará reconectar con su Quarn.Mendro. Si lo consigue, podrá seguir trabajando."};
// The marked letter isn't the first one, because R already belongs to kReconnect in several
// languages: French has R for reconnecting and E for restarting.
inline constexpr UiText kRestart{u"Re&start", u"&Neu starten", u"R&edémarrer", u"R&iavvia", u"Re&iniciar"};
// Warns that current work is lost, the main difference from kReconnect. The warning has to be
// visible before the choice is made.
inline constexpr UiText kAboutRestarting{
    u"Quarn.DeskFront will restart the application. Your current work will be lost",
    u"Quarn.DeskFront startet die Anwendung neu. Ihre aktuelle Arbeit geht verloren.",
    u"Quarn.DeskFront redémarre l'application. Votre travail en cours sera perdu.",
    u"Quarn.DeskFront riavvia l'applicazione. Il lavoro in corso andrà perso.",
    u"Quarn.DeskFront reiniciará la aplicación. Se perderá su trabajo actual."};
// The letter is O in English, German and Italian, but H in French and S in Spanish, so no code may
// rely on a fixed key.
inline constexpr UiText kOffline{u"&Offline", u"&Offline", u"&Hors ligne", u"&Offline", u"&Sin conexión"};
// Tells the user that the program stays open without a server, so that data still on the screen
// can be copied.
inline constexpr UiText kAboutOffline{
    u"Quarn.DeskFront will continue without connection to a server. This is only useful if you want to copy data "
    u"using the clipboard.",
    u"Quarn.DeskFront läuft ohne Verbindung zu einem Server weiter. Das ist nur sinnvoll, um Daten über die "
    u"Zwischenablage zu kopieren.",
    u"Quarn.DeskFront continue sans connexion. Cela ne sert qu'à copier des données dans le presse-papiers.",
    u"Quarn.DeskFront continua senza connessione. Serve solo per copiare dati negli Appunti.",
    u"Quarn.DeskFront seguirá sin conexión. Solo sirve para copiar datos al portapapeles."};
// Spanish marks the A, since S is taken by kOffline. English marks the X, the usual letter for
// leaving a program.
inline constexpr UiText kExit{u"E&xit", u"&Beenden", u"&Quitter", u"&Esci", u"S&alir"};
// Belongs to kExit. Unlike kAboutRestarting it says nothing of a new start.
inline constexpr UiText kAboutExiting{u"Quarn.DeskFront will exit now.", u"Quarn.DeskFront wird jetzt beendet.",
                                      u"Quarn.DeskFront se ferme maintenant.", u"Quarn.DeskFront si chiude ora.",
                                      u"Quarn.DeskFront se cerrará ahora."};

// The server can't be reached or gives a wrong answer. Support staff search for the English texts.
inline constexpr UiText kBadAddress{
    u"The specified address %s is not a valid URL!\nQuarn.DeskFront will be closed now.",
    u"Die Adresse %s ist keine gültige URL!\nQuarn.DeskFront wird jetzt beendet.",
    u"L'adresse %s n'est pas une URL valide !\nQuarn.DeskFront se ferme maintenant.",
    u"L'indirizzo %s non è un URL valido!\nQuarn.DeskFront si chiude ora.",
    u"La dirección %s no es una URL válida.\nQuarn.DeskFront se cerrará ahora."};
// Has no placeholder. The name of the proxy isn't shown, so a caller that wants to tell it has to
// add it.
inline constexpr UiText kProxyLoginFailed{
    u"The proxy server did not accept your login!\nQuarn.DeskFront will be closed now.",
    u"Sie konnten sich beim Proxy-Server nicht authentifizieren!\nQuarn.DeskFront wird jetzt beendet.",
    u"Le serveur proxy a refusé votre identification !\nQuarn.DeskFront se ferme maintenant.",
    u"Il server proxy non ha accettato l'accesso!\nQuarn.DeskFront si chiude ora.",
    u"El servidor proxy no aceptó sus datos de acceso.\nQuarn.DeskFront se cerrará ahora."};
// The description of the error goes in the middle, between an empty line and the closing sentence.
// A line break at the end of the inserted text would show as one more empty line.
inline constexpr UiText kHttpFailed{
    u"While sending HTTP data the following error occurred\n\n%s\nQuarn.DeskFront will be closed now.",
    u"Beim Senden von HTTP-Daten ist ein Fehler aufgetreten:\n\n%s\nQuarn.DeskFront wird jetzt beendet.",
    u"Une erreur s'est produite lors de l'envoi de données HTTP :\n\n%s\nQuarn.DeskFront se ferme maintenant.",
    u"Durante l'invio di dati HTTP si è verificato un errore:\n\n%s\nQuarn.DeskFront si chiude ora.",
    u"Se produjo un error al enviar datos HTTP:\n\n%s\nQuarn.DeskFront se cerrará ahora."};
// A title and therefore a single line without placeholders; the details belong in the message, for
// example in kHttpFailed.
inline constexpr UiText kHttpErrorTitle{u"HTTP error", u"HTTP-Fehler", u"Erreur HTTP", u"Errore HTTP", u"Error HTTP"};
// The answer has to be passed as an argument and not joined to the format, because a percent sign
// in it would otherwise be read as a placeholder.
inline constexpr UiText kBadRedirectorAnswer{
    u"Incorrect answer from redirector: %s", u"Falsche Antwort des Redirectors: %s",
    u"Réponse incorrecte du redirecteur : %s", u"Risposta errata del redirector: %s",
    u"Respuesta incorrecta del redirector: %s"};
// The title for a reply that arrived but can't be used. The texts from kBrokenReply to
// kWhereReplyBroke give the parts of the explanation.
inline constexpr UiText kBrokenReplyTitle{
    u"Error receiving HTTP reply", u"Fehler beim Empfang der HTTP-Antwort", u"Erreur de réception de la réponse HTTP",
    u"Errore nella ricezione della risposta HTTP", u"Error al recibir la respuesta HTTP"};
// The first part of the explanation. It ends with an empty line, after which kEmptyReply or
// kPartOfReply can tell what did arrive.
inline constexpr UiText kBrokenReply{u"Could not receive valid HTTP data from Quarn application server.\n\n",
                                     u"Vom Quarn-Anwendungsserver kamen keine gültigen HTTP-Daten.\n\n",
                                     u"Le serveur d'applications Quarn n'a pas envoyé de données HTTP valides.\n\n",
                                     u"Il server applicativo Quarn non ha inviato dati HTTP validi.\n\n",
                                     u"El servidor de aplicaciones Quarn no envió datos HTTP válidos.\n\n"};
// For a reply with no content at all. It is an alternative to kPartOfReply, which would say "0 out
// of" some number here.
inline constexpr UiText kEmptyReply{
    u"The incoming package did not contain any user data.\n", u"Das empfangene Paket enthielt keine Nutzdaten.\n",
    u"Le paquet reçu ne contenait aucune donnée utile.\n", u"Il pacchetto ricevuto non conteneva dati.\n",
    u"El paquete recibido no contenía datos.\n"};
// Takes the number of bytes received first and the expected number second. With 512 and 2048 it
// reads "contains 512 out of 2048 bytes". All translations keep this order, though French and
// Italian put the unit between the numbers; a new translation must keep it too, as the arguments
// are taken by position.
inline constexpr UiText kPartOfReply{
    u"The incoming package contains %d out of %d bytes.\n", u"Das empfangene Paket enthält %d von %d Bytes.\n",
    u"Le paquet reçu contient %d octets sur %d.\n", u"Il pacchetto ricevuto contiene %d byte su %d.\n",
    u"El paquete recibido contiene %d de %d bytes.\n"};
// True only if the status was 200, the HTTP code for success: the conclusion that the fault lies
// behind the HTTP container rests on it. The text begins with two line breaks, so after
// kPartOfReply, which ends with one, two empty lines appear. The breaks inside the sentences are
// fixed, and a longer translation needs its own.
inline constexpr UiText kWhereReplyBroke{
    u"\n\nThe HTTP container provided status code '200 OK', so the problem\n"
    u"is most likely located either on the Quarn application server itself\n"
    u"or between this server and the Quarn cluster redirector server.\n",
    u"\n\nDer HTTP-Container meldete den Status '200 OK'. Der Fehler liegt daher\n"
    u"wahrscheinlich beim Quarn-Anwendungsserver selbst oder zwischen ihm\n"
    u"und dem Redirector des Quarn-Clusters.\n",
    u"\n\nLe conteneur HTTP a indiqué l'état '200 OK'. Le problème vient donc\n"
    u"sans doute du serveur d'applications Quarn lui-même ou de la liaison\n"
    u"entre ce serveur et le redirecteur du cluster Quarn.\n",
    u"\n\nIl contenitore HTTP ha indicato lo stato '200 OK': il problema è quindi\n"
    u"probabilmente nel server applicativo Quarn o tra questo server\n"
    u"e il redirector del cluster Quarn.\n",
    u"\n\nEl contenedor HTTP indicó el estado '200 OK', por lo que el problema\n"
    u"está probablemente en el propio servidor de aplicaciones Quarn\n"
    u"o entre este servidor y el redirector del clúster Quarn.\n"};
// A title that must be formatted too: it takes the name of the server and the error code, without
// the port.
inline constexpr UiText kCannotConnectTitle{
    u"Cannot connect to \"%s\"  -  errorcode: %i", u"Keine Verbindung zu \"%s\"  -  Fehlercode: %i",
    u"Connexion impossible à \"%s\"  -  code d'erreur : %i", u"Impossibile connettersi a \"%s\"  -  codice errore: %i",
    u"No se puede conectar con \"%s\"  -  código de error: %i"};
// Takes host, port, description and error code, in this order. The entry of the same name in
// resources/texts.cpp wants the code before the description, so a caller that changes from one to
// the other has to swap the last two arguments. Otherwise a number is read as a pointer to text.
inline constexpr UiText kCannotConnect{
    u"No server answers at %s:%i. Is it running? Check address and port.\n\n%s (%i)",
    u"Unter %s:%i antwortet kein Server. Läuft er? Bitte Adresse und Port prüfen.\n\n%s (%i)",
    u"Aucun serveur ne répond à %s:%i. Est-il démarré ? Vérifiez l'adresse et le port.\n\n%s (%i)",
    u"Nessun server risponde a %s:%i. È in funzione? Controllate indirizzo e porta.\n\n%s (%i)",
    u"Ningún servidor responde en %s:%i. ¿Está en marcha? Compruebe la dirección y el puerto.\n\n%s (%i)"};
// Starts with an empty line of its own, so it can be added to a message such as kCannotConnect
// without a separator. Shown alone, it would begin with two empty lines.
inline constexpr UiText kFirewallHint{u"\n\nPlease make sure the server is not protected by a firewall.",
                                      u"\n\nBitte prüfen Sie, ob eine Firewall den Server abschirmt.",
                                      u"\n\nVérifiez que le serveur n'est pas protégé par un pare-feu.",
                                      u"\n\nVerificate che il server non sia protetto da un firewall.",
                                      u"\n\nCompruebe que el servidor no esté protegido por un cortafuegos."};
// A complete sentence without a placeholder. It can stand alone or fill the %s of a text such as
// kHttpFailed when there is no description.
inline constexpr UiText kUnknownError{u"An unknown error occurred.", u"Ein unbekannter Fehler ist aufgetreten.",
                                      u"Une erreur inconnue s'est produite.", u"Si è verificato un errore sconosciuto.",
                                      u"Se produjo un error desconocido."};
// The name of the program comes first in some languages and last in others. With a single
// placeholder this is harmless, but a second one would have to keep the same order everywhere.
inline constexpr UiText kProgramNotStarted{
    u"Can not find or start %s", u"%s wurde nicht gefunden oder startet nicht", u"%s est introuvable ou ne démarre pas",
    u"%s non è stato trovato o non si avvia", u"No se encuentra o no se inicia %s"};
// A title for a failed start of a new process, without the name of a program; kProgramNotStarted
// can name it.
inline constexpr UiText kRestartFailedTitle{
    u"Error creating DeskFront process...", u"Fehler beim Start des DeskFront-Prozesses...",
    u"Erreur au démarrage du processus DeskFront...", u"Errore all'avvio del processo DeskFront...",
    u"Error al iniciar el proceso DeskFront..."};
// The command line is an example to be typed and is the same in all languages. If the options for
// host or port change their names, all five texts have to follow.
inline constexpr UiText kWhichServer{
    u"Which server? Start the program like this:\n\ndeskfront -host=server.example -port=4711",
    u"Welcher Server? Starten Sie das Programm so:\n\ndeskfront -host=server.example -port=4711",
    u"Quel serveur ? Démarrez le programme ainsi :\n\ndeskfront -host=server.example -port=4711",
    u"Quale server? Avviate il programma così:\n\ndeskfront -host=server.example -port=4711",
    u"¿Qué servidor? Inicie el programa así:\n\ndeskfront -host=server.example -port=4711"};

// Texts for logs only. Scripts search for them, so they must not change and have no translation.
inline constexpr UiText kBadProxy{u"*** The specified proxy %s is invalid ***"};
// Counts in bytes; the next text is for kB. In printf formats %i and %d both print an int, yet one
// can't replace the other here, because scripts may search for the format itself.
inline constexpr UiText kBytesSent{u"%i Bytes sent"};
// The caller has to divide first: 2048 passed as it is would be logged as "2048 kB sent".
inline constexpr UiText kKilobytesSent{u"%i kB sent"};
// Tells of data that is ready but not yet sent, so in a log it is a different event from
// kBytesSent.
inline constexpr UiText kBytesPrepared{u"%d Bytes prepared to send"};
// Expects a number already converted to kB, as kKilobytesSent does.
inline constexpr UiText kKilobytesPrepared{u"%d kB prepared to send"};
// The seconds are text, so the caller decides on the decimals. The two spaces before the bracket
// are part of what scripts find.
inline constexpr UiText kBytesReceived{u"%d Bytes received  (in %s seconds)"};
// Contains the time without brackets, so kInSeconds must not be added.
inline constexpr UiText kBytesExchanged{u"%d Bytes exchanged in %s seconds"};
// The number is in kB, while the time is still text in seconds.
inline constexpr UiText kKilobytesExchanged{u"%d kB exchanged in %s seconds"};
inline constexpr UiText kInSeconds{u"  (in %s seconds)"};
// Complete as it stands, with no placeholder to fill.
inline constexpr UiText kWaitingForData{u"waiting for data"};
// A remark to go behind another text. Unlike kInSeconds it has no leading space, so the caller has
// to add one.
inline constexpr UiText kByHeartbeat{u"(transfer initiated by heartbeat)"};
// The limit of 10 seconds is written out and not filled in. If the code that logs this line uses
// another limit, the text becomes false, and changing it affects the scripts that search for it.
inline constexpr UiText kVerySlowReply{u"!!!!!!!!!!!!! Server reply time > 10 seconds !!!!!!!!!!!!!"};

} // namespace client::texts
