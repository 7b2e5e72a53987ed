// A table with three columns in which the user works, while changes of the server arrive.
#pragma once

#include "sample/elements/table.h"
#include "table_elements/table.h"
#include "tests/client_run.h"

#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

namespace late_answers_test {

using namespace client;
using sample::Commands;
using sample::Form;
using sample::S_Event;
using sample::Server;
using sample::Update;

// The user clicks while the client waits for the server.
inline void ClickInWait(const POINT& point)
{
    for (const bool isDown : {true, false})
        platform::DisplayInput().OnMouseButton(MouseButton::Left, isDown, point);
}

// kArticle, kPieces and kNote are 201, 202 and 203. Updates name an element by these ids, while
// cells are named by the place of their column, which follows the order of the Add calls: here 1,
// 2 and 3.
enum : int32_t { kForm = 100, kList = 200, kArticle, kPieces, kNote };

class LateAnswers : public testing::Test
{
protected:
    C_Feme_Tabelle& List() { return mRun.Find<C_Feme_Tabelle>(kList); }

    void Arrive(std::initializer_list<Update> updates) // all updates come in one package
    {
        // The loop hands over the records one after the other, and the message pump runs below it,
        // after the last one. Reading goes through a copy, so the record stays as it was written.
        for (const Update& update : updates) {
            const C_Buffer record = update.Write();
            C_Buffer reader = record;
            UpdateDialog(mRun.Controller(), reader);
        }
        mRun.Controller().WaitWithMessagePump(true, false);
        Screen().Run();
    }

    void Click(int32_t column, int32_t row)
    {
        Screen().Wait(300).Click(OnScreen(List().m_hWnd, List().GetCellRect(column, row).CenterPoint()));
    }

    // Members are built from top to bottom: the client needs the finished server, and both come
    // after the stage. They are destroyed the other way round, so the client goes first.
    TestStage mStage;
    Server mServer{Commands().Show(Form(kForm, "Shop")
                                       .Size(400, 300)
                                       .Add(sample::Table(kList, 3).At(0, 0, 400, 300))
                                       .Add(sample::TextColumn(kArticle, "Article", 120, {"Tea", "Coffee", "Milk"})
                                                .In(kList)
                                                .With(sample::TextColumn::kSortable))
                                       .Add(sample::NumberColumn(kPieces, "Pieces", 60, {3, 0, 5}).In(kList))
                                       .Add(sample::EditColumn(kNote, "Note", 120, {"a", "b", "c"}).In(kList)))};
    ClientRun mRun{mServer};
};

} // namespace late_answers_test
