/*
 * Keeps the last error number of each thread, makes such numbers out of errno values and finds a
 * sentence for them. FailFromErrno serves a file call that failed: it translates errno with the
 * file table, stores the number and returns FALSE in one step. The socket translation only returns
 * its number, so its caller has to store it. SystemErrorText works on the number it is given and
 * does not read the stored one. The tables are constant and the stored number belongs to one
 * thread, so no lock is needed.
 */
#include "platform/system/errors.h"

#include "platform/system/ui_text.h"

#include <algorithm>
#include <cerrno>
#include <iterator>

namespace platform {

namespace {

// Starts at 0 in each thread and is written only by SetLastError and Fail. ErrorFromErrno does not
// clear it on success, so read it only after a call that reported failure. A failure in another
// thread cannot overwrite it.
thread_local DWORD tLastError = 0;

struct Translation
{
    // An errno value, written by name in the tables because the numbers differ between systems. On
    // Linux EWOULDBLOCK equals EAGAIN, so the row for EAGAIN covers both.
    int from;
    DWORD to;
};

// Several errno values fall together here, so there is no way back from the result: EACCES, EPERM,
// EROFS and EISDIR all become 5. ENOENT becomes 2 whether the file or a folder on its way is
// missing; telling these apart takes a look at the path. EEXIST becomes 183, so CreateFile sets 80
// itself instead of coming here. ESTALE and the network values can come from a file on a network
// file system and become 1208.
constexpr Translation kFileErrors[] = {
    {ENOENT, ERROR_FILE_NOT_FOUND},    {ENOTDIR, ERROR_PATH_NOT_FOUND},
    {ELOOP, ERROR_PATH_NOT_FOUND},     {ENAMETOOLONG, ERROR_PATH_NOT_FOUND},
    {EACCES, ERROR_ACCESS_DENIED},     {EPERM, ERROR_ACCESS_DENIED},
    {EROFS, ERROR_ACCESS_DENIED},      {EISDIR, ERROR_ACCESS_DENIED},
    {EBADF, ERROR_INVALID_HANDLE},     {ENOMEM, ERROR_NOT_ENOUGH_MEMORY},
    {EMFILE, ERROR_NOT_ENOUGH_MEMORY}, {ENFILE, ERROR_NOT_ENOUGH_MEMORY},
    {EBUSY, ERROR_SHARING_VIOLATION},  {ETXTBSY, ERROR_SHARING_VIOLATION},
    {EAGAIN, ERROR_SHARING_VIOLATION}, {EINVAL, ERROR_INVALID_PARAMETER},
    {ENOSPC, ERROR_DISK_FULL},         {EDQUOT, ERROR_DISK_FULL},
    {EFBIG, ERROR_DISK_FULL},          {ENOTEMPTY, ERROR_DIR_NOT_EMPTY},
    {EEXIST, ERROR_ALREADY_EXISTS},    {ESTALE, ERROR_EXTENDED_ERROR},
    {ENETDOWN, ERROR_EXTENDED_ERROR},  {ENETUNREACH, ERROR_EXTENDED_ERROR},
    {EHOSTDOWN, ERROR_EXTENDED_ERROR}, {EHOSTUNREACH, ERROR_EXTENDED_ERROR},
    {EREMOTEIO, ERROR_EXTENDED_ERROR},
};

// Plain numbers stand where errors.h has no constant. EAGAIN, EINPROGRESS and EALREADY share
// 10035, so a connect under way on a non-blocking socket looks the same as a read that would have
// to wait. EPIPE joins ECONNRESET: a write after the connection has gone reports 10054, as a reset
// does. Some of these numbers, such as 10048 and 10057, have no row in kSentences.
constexpr Translation kSocketErrors[] = {
    {EACCES, 10013},
    {EINVAL, WSAEINVAL},
    {EMFILE, 10024},
    {EAGAIN, WSAEWOULDBLOCK},
    {EINPROGRESS, WSAEWOULDBLOCK},
    {EALREADY, WSAEWOULDBLOCK},
    {ENOTSOCK, 10038},
    {EPROTONOSUPPORT, WSAEPROTONOSUPPORT},
    {EAFNOSUPPORT, WSAEPROTONOSUPPORT},
    {EADDRINUSE, 10048},
    {EADDRNOTAVAIL, 10049},
    {ENETDOWN, 10050},
    {ENETUNREACH, 10051},
    {ECONNABORTED, 10053},
    {ECONNRESET, WSAECONNRESET},
    {EPIPE, WSAECONNRESET},
    {ENOTCONN, 10057},
    {ETIMEDOUT, WSAETIMEDOUT},
    {ECONNREFUSED, WSAECONNREFUSED},
    {EHOSTDOWN, 10065},
    {EHOSTUNREACH, 10065},
};

// Ties one number to its text in five languages. The rows fill it by position, so the strings have
// to keep the order English, German, French, Italian, Spanish.
struct Sentence
{
    // The search key. It has to hold numbers with the top bit set, such as 0x80004002, besides the
    // small ones.
    DWORD error;
    UiText text;
};

// Searched from the top, so the order of the rows is free, but a second row for the same number
// would never be found. ERROR_NO_MORE_ITEMS and STILL_ACTIVE are both 259 and so get the same
// sentence. EINVAL has two sentences, since the file table makes 87 of it and the socket table
// 10022. Numbers that the tables above can yield may be absent, among them 6 and 8.
constexpr Sentence kSentences[] = {
    {ERROR_FILE_NOT_FOUND,
     {u"The file was not found.", u"Die Datei wurde nicht gefunden.", u"Le fichier est introuvable.",
      u"Il file non è stato trovato.", u"No se encontró el archivo."}},
    {ERROR_PATH_NOT_FOUND,
     {u"The folder was not found.", u"Der Ordner wurde nicht gefunden.", u"Le dossier est introuvable.",
      u"La cartella non è stata trovata.", u"No se encontró la carpeta."}},
    {ERROR_ACCESS_DENIED,
     {u"Access is denied.", u"Der Zugriff wurde verweigert.", u"L'accès est refusé.", u"Accesso negato.",
      u"Acceso denegado."}},
    {ERROR_SHARING_VIOLATION,
     {u"The file is in use by another process.", u"Die Datei wird von einem anderen Programm benutzt.",
      u"Le fichier est utilisé par un autre programme.", u"Il file è in uso da un altro programma.",
      u"Otro programa está usando el archivo."}},
    {ERROR_HANDLE_EOF,
     {u"The end of the file has been reached.", u"Das Ende der Datei ist erreicht.", u"La fin du fichier est atteinte.",
      u"È stata raggiunta la fine del file.", u"Se llegó al final del archivo."}},
    {ERROR_FILE_EXISTS,
     {u"The file exists.", u"Die Datei ist schon vorhanden.", u"Le fichier existe déjà.", u"Il file esiste già.",
      u"El archivo ya existe."}},
    {ERROR_INVALID_PARAMETER,
     {u"A parameter is not valid.", u"Ein Parameter ist ungültig.", u"Un paramètre n'est pas valide.",
      u"Un parametro non è valido.", u"Un parámetro no es válido."}},
    {ERROR_MOD_NOT_FOUND,
     {u"The library was not found.", u"Die Bibliothek wurde nicht gefunden.", u"La bibliothèque est introuvable.",
      u"La libreria non è stata trovata.", u"No se encontró la biblioteca."}},
    {ERROR_PROC_NOT_FOUND,
     {u"The library does not have the function.", u"Die Bibliothek hat diese Funktion nicht.",
      u"La bibliothèque n'a pas cette fonction.", u"La libreria non ha questa funzione.",
      u"La biblioteca no tiene esa función."}},
    {ERROR_DISK_FULL,
     {u"The disk is full.", u"Der Datenträger ist voll.", u"Le disque est plein.", u"Il disco è pieno.",
      u"El disco está lleno."}},
    {123,
     {u"No file can have this name.", u"So kann keine Datei heißen.", u"Aucun fichier ne peut porter ce nom.",
      u"Nessun file può avere questo nome.", u"Ningún archivo puede llamarse así."}},
    {ERROR_DIR_NOT_EMPTY,
     {u"The folder is not empty.", u"Der Ordner ist nicht leer.", u"Le dossier n'est pas vide.",
      u"La cartella non è vuota.", u"La carpeta no está vacía."}},
    {ERROR_ALREADY_EXISTS,
     {u"Something of this name exists already.", u"Dieser Name ist schon vergeben.", u"Ce nom existe déjà.",
      u"Questo nome esiste già.", u"Ese nombre ya existe."}},
    {ERROR_MORE_DATA,
     {u"There is more data than fits.", u"Es sind mehr Daten da, als hineinpassen.",
      u"Il y a plus de données que de place.", u"Ci sono più dati dello spazio disponibile.",
      u"Hay más datos de los que caben."}},
    {ERROR_BAD_EXE_FORMAT,
     {u"The file is not a library of this system.", u"Die Datei ist keine Bibliothek dieses Systems.",
      u"Le fichier n'est pas une bibliothèque de ce système.", u"Il file non è una libreria di questo sistema.",
      u"El archivo no es una biblioteca de este sistema."}},
    {WAIT_TIMEOUT,
     {u"The time for waiting is over.", u"Die Wartezeit ist abgelaufen.", u"Le délai d'attente est écoulé.",
      u"Il tempo di attesa è scaduto.", u"Se agotó el tiempo de espera."}},
    {ERROR_NO_MORE_ITEMS,
     {u"There are no more items.", u"Es gibt keine weiteren Einträge.", u"Il n'y a plus d'éléments.",
      u"Non ci sono altri elementi.", u"No hay más elementos."}},
    {ERROR_IO_PENDING,
     {u"The operation is still in progress.", u"Der Vorgang läuft noch.", u"L'opération est encore en cours.",
      u"L'operazione è ancora in corso.", u"La operación sigue en curso."}},
    {ERROR_EXTENDED_ERROR,
     {u"A network error has occurred.", u"Im Netzwerk ist ein Fehler aufgetreten.",
      u"Une erreur de réseau s'est produite.", u"Si è verificato un errore di rete.", u"Se produjo un error de red."}},
    {WSAEINVAL,
     {u"An argument is not valid.", u"Ein Argument ist ungültig.", u"Un argument n'est pas valide.",
      u"Un argomento non è valido.", u"Un argumento no es válido."}},
    {WSAEWOULDBLOCK,
     {u"The operation cannot be completed at once.", u"Der Vorgang kann nicht sofort abgeschlossen werden.",
      u"L'opération ne peut pas se terminer tout de suite.", u"L'operazione non può essere completata subito.",
      u"La operación no puede completarse enseguida."}},
    {WSAEPROTONOSUPPORT,
     {u"The protocol is not supported.", u"Das Protokoll wird nicht unterstützt.",
      u"Le protocole n'est pas pris en charge.", u"Il protocollo non è supportato.",
      u"El protocolo no es compatible."}},
    {10050,
     {u"There is no network.", u"Es gibt keine Netzwerkverbindung.", u"Il n'y a pas de réseau.", u"La rete non c'è.",
      u"No hay red."}},
    {10051,
     {u"There is no network from here to there.", u"Dorthin führt kein Netzwerk.", u"Aucun réseau ne mène jusque-là.",
      u"Nessuna rete arriva fin lì.", u"Ninguna red llega hasta allí."}},
    {WSAECONNRESET,
     {u"The connection was reset by the other side.", u"Die Gegenseite hat die Verbindung zurückgesetzt.",
      u"L'autre côté a réinitialisé la connexion.", u"L'altra parte ha interrotto la connessione.",
      u"El otro extremo restableció la conexión."}},
    {WSAETIMEDOUT,
     {u"The other side did not answer in time.", u"Die Gegenseite hat nicht rechtzeitig geantwortet.",
      u"L'autre côté n'a pas répondu à temps.", u"L'altra parte non ha risposto in tempo.",
      u"El otro extremo no respondió a tiempo."}},
    {10065,
     {u"The other computer does not answer. It may be switched off.",
      u"Der andere Computer antwortet nicht. Vielleicht ist er ausgeschaltet.",
      u"L'autre ordinateur ne répond pas. Il est peut-être éteint.", u"L'altro computer non risponde. Forse è spento.",
      u"El otro equipo no responde. Quizá esté apagado."}},
    {10068,
     {u"The server is busy with other users and takes no more. Try again later.",
      u"Der Server ist mit anderen Benutzern beschäftigt. Versuchen Sie es später wieder.",
      u"Le serveur est occupé par d'autres utilisateurs. Réessayez plus tard.",
      u"Il server è occupato con altri utenti. Riprovate più tardi.",
      u"El servidor está ocupado con otros usuarios. Inténtelo más tarde."}},
    {WSAECONNREFUSED,
     {u"The connection was refused.", u"Die Verbindung wurde abgelehnt.", u"La connexion a été refusée.",
      u"La connessione è stata rifiutata.", u"Se rechazó la conexión."}},
    {WSAHOST_NOT_FOUND,
     {u"The host is not known.", u"Der Rechner ist unbekannt.", u"L'hôte est inconnu.", u"L'host è sconosciuto.",
      u"El equipo es desconocido."}},
    {ERROR_INTERNET_TIMEOUT,
     {u"The request has timed out.", u"Die Zeit für die Anfrage ist abgelaufen.", u"Le délai de la requête est écoulé.",
      u"Il tempo per la richiesta è scaduto.", u"Se agotó el tiempo de la solicitud."}},
    {ERROR_INTERNET_INVALID_URL,
     {u"The address is not valid.", u"Die Adresse ist ungültig.", u"L'adresse n'est pas valide.",
      u"L'indirizzo non è valido.", u"La dirección no es válida."}},
    {ERROR_INTERNET_UNRECOGNIZED_SCHEME,
     {u"The address names a service that is not supported.",
      u"Die Adresse nennt einen Dienst, der nicht unterstützt wird.",
      u"L'adresse désigne un service qui n'est pas pris en charge.", u"L'indirizzo indica un servizio non supportato.",
      u"La dirección indica un servicio no compatible."}},
    {ERROR_INTERNET_NAME_NOT_RESOLVED,
     {u"The server name could not be resolved.", u"Der Name des Servers konnte nicht aufgelöst werden.",
      u"Le nom du serveur n'a pas pu être résolu.", u"Impossibile risolvere il nome del server.",
      u"No se pudo resolver el nombre del servidor."}},
    {ERROR_INTERNET_OPERATION_CANCELLED,
     {u"The request was given up.", u"Die Anfrage wurde abgebrochen.", u"La requête a été abandonnée.",
      u"La richiesta è stata annullata.", u"Se canceló la solicitud."}},
    {ERROR_INTERNET_CANNOT_CONNECT,
     {u"The attempt to connect to the server failed.", u"Die Verbindung zum Server ist fehlgeschlagen.",
      u"La connexion au serveur a échoué.", u"La connessione al server non è riuscita.",
      u"No se pudo conectar con el servidor."}},
    {ERROR_INTERNET_CONNECTION_ABORTED,
     {u"The connection with the server has been terminated.", u"Die Verbindung mit dem Server wurde beendet.",
      u"La connexion avec le serveur a été interrompue.", u"La connessione con il server è stata terminata.",
      u"Se terminó la conexión con el servidor."}},
    {ERROR_INTERNET_FORCE_RETRY,
     {u"The request has to be sent again.", u"Die Anfrage muss noch einmal gesendet werden.",
      u"La requête doit être renvoyée.", u"La richiesta deve essere inviata di nuovo.",
      u"Hay que enviar de nuevo la solicitud."}},
    {12037,
     {u"The certificate of the server has expired or is not valid yet.",
      u"Das Zertifikat des Servers ist abgelaufen oder noch nicht gültig.",
      u"Le certificat du serveur a expiré ou n'est pas encore valide.",
      u"Il certificato del server è scaduto o non è ancora valido.",
      u"El certificado del servidor caducó o aún no es válido."}},
    {12038,
     {u"The certificate of the server was made for another name.",
      u"Das Zertifikat des Servers gilt für einen anderen Namen.",
      u"Le certificat du serveur est établi pour un autre nom.",
      u"Il certificato del server è stato emesso per un altro nome.",
      u"El certificado del servidor es para otro nombre."}},
    {ERROR_INTERNET_CLIENT_AUTH_CERT_NEEDED,
     {u"The server asks for a client certificate.", u"Der Server verlangt ein Zertifikat des Clients.",
      u"Le serveur demande un certificat client.", u"Il server richiede un certificato del client.",
      u"El servidor pide un certificado de cliente."}},
    {ERROR_INTERNET_INVALID_CA,
     {u"The certificate of the server cannot be trusted.", u"Dem Zertifikat des Servers kann nicht vertraut werden.",
      u"Le certificat du serveur n'est pas fiable.", u"Il certificato del server non è attendibile.",
      u"El certificado del servidor no es de confianza."}},
    {ERROR_HTTP_HEADER_NOT_FOUND,
     {u"The requested header was not found.", u"Die gesuchte Kopfzeile wurde nicht gefunden.",
      u"L'en-tête demandé est introuvable.", u"L'intestazione richiesta non è stata trovata.",
      u"No se encontró el encabezado solicitado."}},
    // Errors of components
    {0x80004002,
     {u"The component lacks an interface.", u"Der Komponente fehlt eine Schnittstelle.",
      u"Il manque une interface au composant.", u"Al componente manca un'interfaccia.",
      u"Al componente le falta una interfaz."}},
    {0x80020009,
     {u"The component has failed.", u"In der Komponente ist ein Fehler aufgetreten.", u"Le composant a échoué.",
      u"Si è verificato un errore nel componente.", u"Se produjo un error en el componente."}},
    {0x80040152,
     {u"The class is not registered.", u"Die Klasse ist nicht registriert.", u"La classe n'est pas enregistrée.",
      u"La classe non è registrata.", u"La clase no está registrada."}},
};

// Takes the array by reference, so that its length is part of the type and std::end works; a
// pointer would lose it. With kFileErrors, EROFS gives 5, while ECONNRESET has no row and gives
// the value of otherwise.
template <size_t N> DWORD Translate(const Translation (&table)[N], int error, DWORD otherwise)
{
    const auto* found = std::ranges::find(table, error, &Translation::from);
    // Without a match, found points past the last row and must not be read.
    return found == std::end(table) ? otherwise : found->to;
}

} // namespace

// Reading does not reset the number, so two calls in a row give the same. Fetch it before other
// calls that may fail, since those can overwrite it.
DWORD GetLastError()
{
    return tLastError;
}

// For functions whose failure value is not FALSE, such as CreateFile with INVALID_HANDLE_VALUE;
// the others can use Fail. Any number is accepted, and 0 clears an earlier error.
void SetLastError(DWORD error)
{
    tLastError = error;
}

// Only translates and leaves the last error as it was; FailFromErrno adds the storing. EDQUOT, for
// example, gives 112, as ENOSPC does.
DWORD ErrorFromErrno(int error)
{
    // The tables have no row for 0, so without this test success would come out as
    // ERROR_GEN_FAILURE, 31.
    return error == 0 ? ERROR_SUCCESS : Translate(kFileErrors, error, ERROR_GEN_FAILURE);
}

// Needs the errno of a socket call, since the same value reads differently for files: EAGAIN is
// 10035 here and 32 there, EMFILE 10024 here and 8 there. A value that only the file table knows,
// such as ENOENT, gives 31.
DWORD SocketErrorFromErrno(int error)
{
    return error == 0 ? ERROR_SUCCESS : Translate(kSocketErrors, error, ERROR_GEN_FAILURE);
}

// The result is FALSE whatever the number, so that a caller can store the error and leave in one
// return statement. MayDelete uses it this way too, where FALSE becomes false.
BOOL Fail(DWORD error)
{
    tLastError = error;
    return FALSE;
}

// errno still has to be that of the failed call, so run this before any clean-up that may change
// it. CreateFile, for one, calls it before close.
BOOL FailFromErrno()
{
    return Fail(ErrorFromErrno(errno));
}

// Searches by number alone. In an English thread 5 gives "Access is denied."; 31 has no row and
// gives an empty string, so a caller that shows the text needs something else to show then.
std::u16string SystemErrorText(DWORD error)
{
    const auto* found = std::ranges::find(kSentences, error, &Sentence::error);
    // The language is chosen at this moment, not when the error was stored.
    return found == std::end(kSentences) ? std::u16string() : found->text.ForThread();
}

} // namespace platform
