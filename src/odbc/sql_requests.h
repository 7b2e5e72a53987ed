// What the server asks of databases: each function reads one request and writes its answer.
#pragma once

#include "base/records/buffer.h"

#include <functional>

namespace client {

void HandleSqlCloseCursor(C_Buffer& request, C_Buffer& answer);
void HandleSqlCommit(C_Buffer& request, C_Buffer& answer);
void HandleSqlConnect(C_Buffer& request, C_Buffer& answer);
void HandleSqlDisconnect(C_Buffer& request, C_Buffer& answer);
void HandleSqlExec(C_Buffer& request, C_Buffer& answer, int32_t protocol);
void HandleSqlDBMSName(C_Buffer& request, C_Buffer& answer);
void HandleSqlColumnsA(C_Buffer& request, C_Buffer& answer);
void HandleSqlColumnsB(C_Buffer& request, C_Buffer& answer);
void HandleSqlTables(C_Buffer& request, C_Buffer& answer);
int32_t HandleSqlNext(C_Buffer& request, C_Buffer& answer, int32_t protocol); // the number of rows
void HandleSqlReadBin(C_Buffer& request, C_Buffer& answer);
void HandleSqlRollback(C_Buffer& request, C_Buffer& answer);
void HandleSqlWriteBin(C_Buffer& request, C_Buffer& answer);
void HandleSqlStatementColumns(C_Buffer& request, C_Buffer& answer);
void HandleSqlPrepare(C_Buffer& request, C_Buffer& answer);
void HandleSqlExecParameter(C_Buffer& request, C_Buffer& answer, int32_t protocol);

// What the driver of an open connection can do, as a text; empty for any other number.
void HandleDriverInfo(C_Buffer& request, C_Buffer& answer);

// Carries a request out while the user goes on seeing a living client: keepWaiting is asked again and again, and false
// ends the statement that runs. Everything that a program asks of databases goes this way. The answer is empty when
// nothing could be waited for.
using SqlHandler = std::function<void(C_Buffer& request, C_Buffer& answer)>;
C_Buffer AnswerSqlRequest(SqlHandler handle, C_Buffer request,
                          const std::function<bool(uint32_t milliseconds)>& keepWaiting);

// At the end of the program, before the libraries of the drivers go: rolls back what is open.
void CloseDatabases();

} // namespace client
