// What the server asks of databases: each function reads one request and writes its answer.
#pragma once

#include "base/buffer.h"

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

// What the driver of an open connection can do; empty for any other number.
C_StringU GetDriverInfoXml(int32_t connection);

// At the end of the program, before the libraries of the drivers go: rolls back what is open.
void CloseDatabases();

} // namespace client
