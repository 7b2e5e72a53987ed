// The server works on the databases of this machine. What went wrong stands in the answers.

#include "control/command_tables.h"

#include "odbc/sql_requests.h"

namespace client {

namespace {

template <auto handle> void Answer(C_ServerCommand& command)
{
    C_Buffer answer;
    if constexpr (std::is_invocable_v<decltype(handle), C_Buffer&, C_Buffer&, int32_t>)
        handle(command.reader, answer, command.GetProtocol()); // what it reads depends on the server's age
    else
        handle(command.reader, answer);
    command.Answer(answer);
}

template <auto handle> constexpr S_CommandEntry Request(uint16_t code)
{
    return {code, code, S_CommandEntry::kRequest, S_CommandEntry::kNone, Answer<handle>};
}

constexpr S_CommandEntry kCommands[] = {
    Request<HandleSqlCloseCursor>(COM_OOB_SQL_CloseCursor),
    Request<HandleSqlCommit>(COM_OOB_SQL_Commit),
    Request<HandleSqlConnect>(COM_OOB_SQL_Connect),
    Request<HandleSqlDisconnect>(COM_OOB_SQL_Disconnect),
    Request<HandleSqlExec>(COM_OOB_SQL_Exec),
    Request<HandleSqlDBMSName>(COM_OOB_SQL_DBMSName),
    Request<HandleSqlColumnsA>(COM_OOB_SQL_ColumnsA),
    Request<HandleSqlColumnsB>(COM_OOB_SQL_ColumnsB),
    Request<HandleSqlTables>(COM_OOB_SQL_Tables),
    Request<HandleSqlNext>(COM_OOB_SQL_Next),
    Request<HandleSqlReadBin>(COM_OOB_SQL_ReadBin),
    Request<HandleSqlRollback>(COM_OOB_SQL_Rollback),
    Request<HandleSqlWriteBin>(COM_OOB_SQL_WriteBin),
    Request<HandleSqlStatementColumns>(COM_OOB_SQL_StatemenColumns),
    Request<HandleSqlPrepare>(COM_OOB_SQL_Prepare),
    Request<HandleSqlExecParameter>(COM_OOB_SQL_ExecParameter),
};

} // namespace

std::span<const S_CommandEntry> GetSqlCommands()
{
    return kCommands;
}

} // namespace client
