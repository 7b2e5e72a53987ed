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

template <auto handle> void Answer(C_ServerCommand& command)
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

template <auto handle> constexpr S_CommandEntry Request(Command code)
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
    return kCommands;
}

} // namespace client
