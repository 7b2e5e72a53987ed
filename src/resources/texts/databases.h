// Errors of databases. They are also sent to the server, in Windows-1252.
#pragma once

#include "resources/texts/common.h"

namespace client::texts {

inline constexpr UiText kDatabaseError{u"ODBC-Error", u"ODBC-Fehler", u"Erreur ODBC", u"Errore ODBC", u"Error de ODBC"};
inline constexpr UiText kDatabaseStatus{
    u"ODBC Status %s at %s:\n%s\nNative Error Code: %d", u"ODBC Status %s in %s:\n%s\nNative Error Code: %d",
    u"État ODBC %s dans %s :\n%s\nCode d'erreur natif : %d", u"Stato ODBC %s in %s:\n%s\nCodice di errore nativo: %d",
    u"Estado ODBC %s en %s:\n%s\nCódigo de error nativo: %d"};
inline constexpr UiText kInvalidHandle{u"ODBC: Invalid handle %d", u"ODBC: ungültiger Handle %d",
                                       u"ODBC : handle %d non valide", u"ODBC: handle %d non valido",
                                       u"ODBC: identificador %d no válido"};
inline constexpr UiText kDatabaseTooSlow{
    u"ODBC: The database did not answer in time.", u"ODBC: Die Datenbank hat nicht rechtzeitig geantwortet.",
    u"ODBC : la base de données n'a pas répondu à temps.", u"ODBC: il database non ha risposto in tempo.",
    u"ODBC: la base de datos no ha respondido a tiempo."};
inline constexpr UiText kNotAConnectHandle{
    u"Handle is not a connect handle", u"Handle ist kein Connect Handle", u"Le handle n'est pas un handle de connexion",
    u"L'handle non è un handle di connessione", u"El identificador no es de conexión"};
inline constexpr UiText kNotAConnection{u"Handle is not a connection", u"Handle ist keine Connection",
                                        u"Le handle n'est pas une connexion", u"L'handle non è una connessione",
                                        u"El identificador no es una conexión"};
inline constexpr UiText kNotAStatement{u"Handle is not a SQL-statement handle", u"Handle ist kein SQL-Statementhandle",
                                       u"Le handle n'est pas celui d'une instruction SQL",
                                       u"L'handle non è di un'istruzione SQL",
                                       u"El identificador no es de una instrucción SQL"};
inline constexpr UiText kNotUpdateable{u"Handle is not updateable", u"Handle kann nicht zum Schreiben verwendet werden",
                                       u"Le handle ne permet pas l'écriture", u"L'handle non consente la scrittura",
                                       u"El identificador no permite escribir"};
inline constexpr UiText kNoRollback{u"SQL_Rollback is not possible because you use autocommit.",
                                    u"SQL_Rollback nicht möglich da Autocommit an ist.",
                                    u"SQL_Rollback est impossible, car la validation automatique est active.",
                                    u"SQL_Rollback non è possibile perché è attivo l'autocommit.",
                                    u"SQL_Rollback no es posible porque la confirmación automática está activada."};
inline constexpr UiText kNoTransactions{u"ODBC: There is no transaction support in the driver or data source.",
                                        u"ODBC: Der Treiber oder die Datenquelle unterstützt keine Transaktionen.",
                                        u"ODBC : le pilote ou la source de données ne gère pas les transactions.",
                                        u"ODBC: il driver o l'origine dati non supporta le transazioni.",
                                        u"ODBC: el controlador o el origen de datos no admite transacciones."};
inline constexpr UiText kNoColumn{u"ODBC: Column not found.", u"ODBC: Spalte nicht vorhanden.",
                                  u"ODBC : colonne introuvable.", u"ODBC: colonna non trovata.",
                                  u"ODBC: no se encuentra la columna."};
inline constexpr UiText kLiteralTooLong{
    u"Character literal is too long", u"Eine Zeichenkette ist für das Datenbankstatement zu lang",
    u"Une chaîne de caractères est trop longue pour l'instruction", u"Una stringa è troppo lunga per l'istruzione",
    u"Una cadena es demasiado larga para la instrucción"};

} // namespace client::texts
