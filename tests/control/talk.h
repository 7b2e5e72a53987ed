// Helpers for tests with a client and its server: what one sends, what the other gets, and what is on the screen.
#pragma once

#include "tests/client_run.h"

#include <gtest/gtest.h>

namespace client {

class Talk : public ::testing::Test
{
protected:
    void Start(std::initializer_list<sample::Form> forms, sample::Server::Answer answer = {})
    {
        mRun.reset();
        sample::Commands commands;
        for (const sample::Form& form : forms)
            commands.Show(form);
        mServer.emplace(std::move(commands), std::move(answer));
        mRun.emplace(*mServer);
        ASSERT_TRUE(mRun->HasStarted());
    }
    // Sends commands at once, also while the user is in the middle of an action.
    void Say(sample::Commands commands)
    {
        mServer->Send(std::move(commands));
        mRun->Controller().SendHeartbeat(true);
        Screen().Run();
    }
    void Say(const sample::Update& update) { Say(sample::Commands().Change(update)); }

    // Waits for the next event with this code. The result has the code -1 if none comes.
    sample::S_Event Hear(int32_t code)
    {
        sample::S_Event event;
        do
            event = mServer->NextEvent(500);
        while (event.code != code && event.code != -1);
        return event;
    }

    C_Client__Element* Find(int32_t id) { return mRun->Controller().FindElement(id); }
    HWND Window(int32_t id) { return Find(id)->GetHwnd(); }
    std::string Text(int32_t id) { return Utf8FromWide(WindowText(Window(id))); }

    TestStage mStage;
    std::optional<sample::Server> mServer;
    std::optional<ClientRun> mRun;
};

} // namespace client
