// Commands by which the server uses the databases of this machine. The answers contain the errors. Running statements
// are cancelled when the client or the server that sent them ends.

#include "control/client_work.h"
#include "control/command_tables.h"

#include "comm/commands.h"
#include "odbc/sql_requests.h"
#include "resources/texts/connection.h"

namespace client {

namespace {

C_Buffer AnswerFor(C_DeskFrontController& controller, SqlHandler handle, C_Buffer request)
{
    C_ClientWork work(controller);
    return AnswerSqlRequest(std::move(handle), std::move(request),
                            [&work](uint32_t) { return work.Continue(texts::kNoDatabaseAnswerYet.ForThread()); });
}

template <auto handle> void AnswerSql(C_ServerCommand& command)
{
    SqlHandler work;
    if constexpr (std::is_invocable_v<decltype(handle), C_Buffer&, C_Buffer&, int32_t>)
        work = [protocol = command.GetProtocol()](C_Buffer& request, C_Buffer& answer) {
            handle(request, answer, protocol); // the format of the request depends on the protocol version
        };
    else
        work = handle;
    // The handler gets the rest of the package, of which it reads only its request.
    command.Answer(AnswerFor(ControllerOf(command), std::move(work), std::move(command.reader)));
}

template <auto handle> constexpr S_CommandEntry SqlRequest(Command code)
{
    return {code, code, S_CommandEntry::kRequest, S_CommandEntry::kNone, AnswerSql<handle>};
}

constexpr S_CommandEntry kSqlCommands[] = {
    SqlRequest<HandleSqlCloseCursor>(COM_OOB_SQL_CloseCursor),
    SqlRequest<HandleSqlCommit>(COM_OOB_SQL_Commit),
    SqlRequest<HandleSqlConnect>(COM_OOB_SQL_Connect),
    SqlRequest<HandleSqlDisconnect>(COM_OOB_SQL_Disconnect),
    SqlRequest<HandleSqlExec>(COM_OOB_SQL_Exec),
    SqlRequest<HandleSqlDBMSName>(COM_OOB_SQL_DBMSName),
    SqlRequest<HandleSqlColumnsA>(COM_OOB_SQL_ColumnsA),
    SqlRequest<HandleSqlColumnsB>(COM_OOB_SQL_ColumnsB),
    SqlRequest<HandleSqlTables>(COM_OOB_SQL_Tables),
    SqlRequest<HandleSqlNext>(COM_OOB_SQL_Next),
    SqlRequest<HandleSqlReadBin>(COM_OOB_SQL_ReadBin),
    SqlRequest<HandleSqlRollback>(COM_OOB_SQL_Rollback),
    SqlRequest<HandleSqlWriteBin>(COM_OOB_SQL_WriteBin),
    SqlRequest<HandleSqlStatementColumns>(COM_OOB_SQL_StatemenColumns),
    SqlRequest<HandleSqlPrepare>(COM_OOB_SQL_Prepare),
    SqlRequest<HandleSqlExecParameter>(COM_OOB_SQL_ExecParameter),
};

} // namespace

C_StringU GetDriverInfoXml(C_DeskFrontController& controller, int32_t connection)
{
    C_Buffer request;
    request.WriteInt32(connection);
    const C_Buffer answer = AnswerFor(controller, HandleDriverInfo, request);
    C_StringU text;
    C_Buffer(answer).ReadStringU(text);
    return text;
}

std::span<const S_CommandEntry> GetSqlCommands()
{
    return kSqlCommands;
}

} // namespace client
