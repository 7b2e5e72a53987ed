// Handles the server's database requests: each function reads one request and writes its answer.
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
int32_t HandleSqlNext(C_Buffer& request, C_Buffer& answer, int32_t protocol); // returns the number of rows
void HandleSqlReadBin(C_Buffer& request, C_Buffer& answer);
void HandleSqlRollback(C_Buffer& request, C_Buffer& answer);
void HandleSqlWriteBin(C_Buffer& request, C_Buffer& answer);
void HandleSqlStatementColumns(C_Buffer& request, C_Buffer& answer);
void HandleSqlPrepare(C_Buffer& request, C_Buffer& answer);
void HandleSqlExecParameter(C_Buffer& request, C_Buffer& answer, int32_t protocol);

// Describes the driver of an open connection as a text; empty for an unknown id.
void HandleDriverInfo(C_Buffer& request, C_Buffer& answer);

// Carries out a request while the user interface stays alive: keepWaiting is called repeatedly, and when it returns
// false, the running statement is cancelled. Every use of databases must go through this function. The answer is empty
// when the wait was cancelled.
using SqlHandler = std::function<void(C_Buffer& request, C_Buffer& answer)>;
C_Buffer AnswerSqlRequest(SqlHandler handle, C_Buffer request,
                          const std::function<bool(uint32_t milliseconds)>& keepWaiting);

// Called at the end of the program, before the drivers' libraries are unloaded. Rolls back open transactions.
void CloseDatabases();

} // namespace client
