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

using E = S_CommandEntry;
constexpr E kSqlCommands[] = {
    {COM_OOB_SQL_CloseCursor, E::kRequest, AnswerSql<HandleSqlCloseCursor>},
    {COM_OOB_SQL_Commit, E::kRequest, AnswerSql<HandleSqlCommit>},
    {COM_OOB_SQL_Connect, E::kRequest, AnswerSql<HandleSqlConnect>},
    {COM_OOB_SQL_Disconnect, E::kRequest, AnswerSql<HandleSqlDisconnect>},
    {COM_OOB_SQL_Exec, E::kRequest, AnswerSql<HandleSqlExec>},
    {COM_OOB_SQL_DBMSName, E::kRequest, AnswerSql<HandleSqlDBMSName>},
    {COM_OOB_SQL_ColumnsA, E::kRequest, AnswerSql<HandleSqlColumnsA>},
    {COM_OOB_SQL_ColumnsB, E::kRequest, AnswerSql<HandleSqlColumnsB>},
    {COM_OOB_SQL_Tables, E::kRequest, AnswerSql<HandleSqlTables>},
    {COM_OOB_SQL_Next, E::kRequest, AnswerSql<HandleSqlNext>},
    {COM_OOB_SQL_ReadBin, E::kRequest, AnswerSql<HandleSqlReadBin>},
    {COM_OOB_SQL_Rollback, E::kRequest, AnswerSql<HandleSqlRollback>},
    {COM_OOB_SQL_WriteBin, E::kRequest, AnswerSql<HandleSqlWriteBin>},
    {COM_OOB_SQL_StatemenColumns, E::kRequest, AnswerSql<HandleSqlStatementColumns>},
    {COM_OOB_SQL_Prepare, E::kRequest, AnswerSql<HandleSqlPrepare>},
    {COM_OOB_SQL_ExecParameter, E::kRequest, AnswerSql<HandleSqlExecParameter>},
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
