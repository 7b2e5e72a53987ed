// What happens between the client and its server.
#pragma once

#include "resources/texts/common.h"

namespace client::texts {

inline constexpr UiText kServerGone{u"The server can no longer be reached. Quarn.DeskFront is now offline.",
                                    u"Der Server ist nicht mehr erreichbar. Quarn.DeskFront arbeitet jetzt offline.",
                                    u"Le serveur n'est plus accessible. Quarn.DeskFront est maintenant hors ligne.",
                                    u"Il server non è più raggiungibile. Quarn.DeskFront ora è offline.",
                                    u"Ya no se puede acceder al servidor. Quarn.DeskFront está ahora sin conexión."};
inline constexpr UiText kClosedByServer{u"The server closed the connection before any data arrived.",
                                        u"Die Verbindung wurde vom Server geschlossen, bevor Daten empfangen wurden.",
                                        u"Le serveur a fermé la connexion avant l'arrivée des données.",
                                        u"Il server ha chiuso la connessione prima di inviare dati.",
                                        u"El servidor cerró la conexión antes de enviar datos."};
inline constexpr UiText kConnecting{u"Connecting to %s:%d …", u"Verbindung zu %s:%d wird aufgebaut …",
                                    u"Connexion à %s:%d …", u"Connessione a %s:%d …", u"Conectando con %s:%d …"};
inline constexpr UiText kNoAnswerYet{u"The server has not answered yet.", u"Der Server hat noch nicht geantwortet.",
                                     u"Le serveur n'a pas encore répondu.", u"Il server non ha ancora risposto.",
                                     u"El servidor todavía no ha respondido."};
inline constexpr UiText kNoDatabaseAnswerYet{
    u"The database has not answered yet.", u"Die Datenbank hat noch nicht geantwortet.",
    u"La base de données n'a pas encore répondu.", u"Il database non ha ancora risposto.",
    u"La base de datos todavía no ha respondido."};
inline constexpr UiText kNoPrinterAnswerYet{
    u"The print server has not answered yet.", u"Der Druckserver hat noch nicht geantwortet.",
    u"Le serveur d'impression n'a pas encore répondu.", u"Il server di stampa non ha ancora risposto.",
    u"El servidor de impresión todavía no ha respondido."};
inline constexpr UiText kSendingMail{u"Sending a mail …", u"Eine E-Mail wird gesendet …", u"Envoi d'un e-mail …",
                                     u"Invio di un'e-mail …", u"Enviando un correo …"};
inline constexpr UiText kTooLargeForServer{
    u"The server does not take data of this size (%d MB). They were not transferred.",
    u"Der Server nimmt keine Daten dieser Größe an (%d MB). Sie wurden nicht übertragen.",
    u"Le serveur n'accepte pas de données de cette taille (%d Mo). Elles n'ont pas été transférées.",
    u"Il server non accetta dati di queste dimensioni (%d MB). Non sono stati trasferiti.",
    u"El servidor no acepta datos de este tamaño (%d MB). No se han transferido."};
inline constexpr UiText kTransferring{u"Transferring data: %s", u"Daten werden übertragen: %s",
                                      u"Transfert de données : %s", u"Trasferimento dei dati: %s",
                                      u"Transfiriendo datos: %s"};
inline constexpr UiText kEndWithoutServer{
    u"The server does not answer. Exit Quarn.DeskFront?", u"Der Server antwortet nicht. Quarn.DeskFront beenden?",
    u"Le serveur ne répond pas. Quitter Quarn.DeskFront ?", u"Il server non risponde. Chiudere Quarn.DeskFront?",
    u"El servidor no responde. ¿Cerrar Quarn.DeskFront?"};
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

// Who is allowed in
inline constexpr UiText kUserName{u"User name:", u"Benutzername:", u"Utilisateur :", u"Nome utente:", u"Usuario:"};
inline constexpr UiText kPassword{u"Password:", u"Kennwort:", u"Mot de passe :", u"Password:", u"Contraseña:"};
inline constexpr UiText kCertificates{u"Certificates", u"Zertifikate", u"Certificats", u"Certificati", u"Certificados"};
inline constexpr UiText kCertificateForServer{u"Certificate for the server:", u"Zertifikat für den Server:",
                                              u"Certificat pour le serveur :", u"Certificato per il server:",
                                              u"Certificado para el servidor:"};

// The start
inline constexpr UiText kStartFailed{u"Error starting Quarn.DeskFront", u"Fehler beim Start des Quarn.DeskFront",
                                     u"Erreur au démarrage de Quarn.DeskFront", u"Errore all'avvio di Quarn.DeskFront",
                                     u"Error al iniciar Quarn.DeskFront"};
inline constexpr UiText kTargetServer{u"Target destination server:    %s:%d\n\n",
                                      u"Kontaktierter Zielserver:    %s:%d\n\n", u"Serveur contacté :    %s:%d\n\n",
                                      u"Server contattato:    %s:%d\n\n", u"Servidor contactado:    %s:%d\n\n"};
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

// The connection broke
inline constexpr UiText kConnectionFailure{u"Connection failure", u"Verbindungsunterbrechung", u"Connexion interrompue",
                                           u"Connessione interrotta", u"Conexión interrumpida"};
inline constexpr UiText kHowToContinue{
    u"Connection to Quarn.Mendro went down. Please choose how to continue. Possible options are:",
    u"Die Verbindung zu Quarn.Mendro wurde unterbrochen. Bitte wählen Sie, wie es weitergehen soll. Sie können:",
    u"La connexion à Quarn.Mendro a été interrompue. Choisissez comment continuer. Vous pouvez :",
    u"La connessione a Quarn.Mendro si è interrotta. Scegliete come continuare. Potete:",
    u"Se ha interrumpido la conexión con Quarn.Mendro. Elija cómo continuar. Puede:"};
inline constexpr UiText kReconnect{u"Reconnect", u"&Wiederaufsetzen", u"&Reconnecter", u"&Riconnetti", u"&Reconectar"};
inline constexpr UiText kAboutReconnecting{
    u"Quarn.DeskFront will try to reconnect to its original Quarn.Mendro. If it succeeds you can continue your work.",
    u"Quarn.DeskFront versucht, sich wieder mit seinem Quarn.Mendro zu verbinden. Gelingt das, können Sie "
    u"weiterarbeiten.",
    u"Quarn.DeskFront essaie de se reconnecter à son Quarn.Mendro. S'il y parvient, vous pourrez continuer à "
    u"travailler.",
    u"Quarn.DeskFront tenta di riconnettersi al suo Quarn.Mendro. Se ci riesce, potete continuare a lavorare.",
    u"Quarn.DeskFront intentará reconectar con su Quarn.Mendro. Si lo consigue, podrá seguir trabajando."};
inline constexpr UiText kRestart{u"Restart", u"&Neu starten", u"R&edémarrer", u"R&iavvia", u"Re&iniciar"};
inline constexpr UiText kAboutRestarting{
    u"Quarn.DeskFront will restart the application. Your current work will be lost",
    u"Quarn.DeskFront startet die Anwendung neu. Ihre aktuelle Arbeit geht verloren.",
    u"Quarn.DeskFront redémarre l'application. Votre travail en cours sera perdu.",
    u"Quarn.DeskFront riavvia l'applicazione. Il lavoro in corso andrà perso.",
    u"Quarn.DeskFront reiniciará la aplicación. Se perderá su trabajo actual."};
inline constexpr UiText kOffline{u"&Offline", u"&Offline", u"&Hors ligne", u"&Offline", u"&Sin conexión"};
inline constexpr UiText kAboutOffline{
    u"Quarn.DeskFront will continue without connection to a server. This is only useful if you want to copy data "
    u"using the clipboard.",
    u"Quarn.DeskFront läuft ohne Verbindung zu einem Server weiter. Das ist nur sinnvoll, um Daten über die "
    u"Zwischenablage zu kopieren.",
    u"Quarn.DeskFront continue sans connexion. Cela ne sert qu'à copier des données dans le presse-papiers.",
    u"Quarn.DeskFront continua senza connessione. Serve solo per copiare dati negli Appunti.",
    u"Quarn.DeskFront seguirá sin conexión. Solo sirve para copiar datos al portapapeles."};
inline constexpr UiText kExit{u"Exit", u"&Beenden", u"&Quitter", u"&Esci", u"S&alir"};
inline constexpr UiText kAboutExiting{u"Quarn.DeskFront will exit now.", u"Quarn.DeskFront wird jetzt beendet.",
                                      u"Quarn.DeskFront se ferme maintenant.", u"Quarn.DeskFront si chiude ora.",
                                      u"Quarn.DeskFront se cerrará ahora."};

// These read the same everywhere. Support and test scripts look for them, mixed languages and all.
inline constexpr UiText kBadAddress{
    u"The specified address %s is not a valid URL!\nQuarn.DeskFront will be closed now."};
inline constexpr UiText kProxyLoginFailed{u"Sie konnten sich beim Proxy-Server nicht authentifizieren!\n"
                                          u"Quarn.DeskFront will be closed now."};
inline constexpr UiText kHttpFailed{u"While sending HTTP data the following error occured\n\n%s\n"
                                    u"Quarn.DeskFront will be closed now."};
inline constexpr UiText kBadProxy{u"*** The specified proxy %s is invalid ***"};
inline constexpr UiText kCannotConnect{u"Error connecting to host \"%s\" (port %i) \n\nerrocode: %i\n\n%s"};
inline constexpr UiText kFirewallHint{u"\n\nPlease make sure the server is not protected by a firewall."};
inline constexpr UiText kUnknownError{u"An unknown error occured."};
inline constexpr UiText kBytesSent{u"%i Bytes sent"};
inline constexpr UiText kKilobytesSent{u"%i kB sent"};
inline constexpr UiText kBytesPrepared{u"%d Bytes prepared to send"};
inline constexpr UiText kKilobytesPrepared{u"%d kB prepared to send"};
inline constexpr UiText kBytesReceived{u"%d Bytes received  (in %s seconds)"};
inline constexpr UiText kBytesExchanged{u"%d Bytes exchanged in %s seconds"};
inline constexpr UiText kKilobytesExchanged{u"%d kB exchanged in %s seconds"};
inline constexpr UiText kInSeconds{u"  (in %s seconds)"};

} // namespace client::texts
