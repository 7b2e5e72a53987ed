// A client that shows a form with a table: `table` is that with the number kList, and `server` hears what its user
// does.
#pragma once

#include "sample/elements/table.h"
#include "table_elements/table.h"
#include "tests/client_run.h"

namespace tables_test {

using namespace client;
using sample::Commands;
using sample::Form;
using sample::S_Event;
using sample::Server;
using sample::Update;

enum : int32_t { kForm = 100, kList = 200, kArticle, kPieces, kBox, kHelp, kChosen, kName, kFolders, kNames };

inline S_Event NextOf(Server& server, int32_t code)
{
    Screen().Run(); // handles the posted messages
    S_Event event;
    do
        event = server.NextEvent(1000);
    while (event.code != code && event.code != -1);
    return event;
}

struct S_ServerWithTable
{
    TestStage stage{};
    Server server;
};

class TableRun : public S_ServerWithTable, public ClientRun
{
public:
    explicit TableRun(const Form& form)
        : S_ServerWithTable{.server = Server(Commands().Show(form))}
        , ClientRun(server)
    {
    }

    POINT Cell(int32_t column, int32_t row) const
    {
        return OnScreen(table.m_hWnd, table.GetCellRect(column, row).CenterPoint());
    }
    void Click(int32_t column, int32_t row) const { Screen().Click(Cell(column, row)); }

    C_Feme_Tabelle& table = Find<C_Feme_Tabelle>(kList);
};

} // namespace tables_test
