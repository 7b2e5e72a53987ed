// What chat servers are asked, and whom their messages reach.
#include "comm/web_chat.h"
#include "tests/control/web_server.h"

#include <gmock/gmock.h>

using namespace client;

TEST(WebChats, BringMessagesToTheirOwners)
{
    const int owner = 0, other = 0;
    for (const char* const place : {"/chat", "/chat/"}) {
        std::atomic<bool> hasAnswered{false};
        WebServer server([&](const std::string&) { // the second request waits for a message that never comes
            return hasAnswered.exchange(true) ? "" : WebServer::Answer("200 OK", "hello");
        });
        const S_ChatRegistration chat{server.Url(place).c_str(), "17", "/09:@AZ[`az{-._~", "QW5uYQ=="};
        StartWebChat(chat, &owner, 0);
        StartWebChat(chat, &owner, 0); // is known already
        for (int left = 2000; left > 0 && !HasMessages(&owner); --left)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        EXPECT_FALSE(HasMessages(&other));
        EXPECT_EQ(TakeMessages(&other).GetCount(), 0);
        EndWebChats(&other);
        EXPECT_STREQ(TakeMessages(&owner).JoinA(",").GetText(), "hello");
        EXPECT_FALSE(HasMessages(&owner));
        EndWebChats(&owner);
        EXPECT_THAT(server.GetHeard(),
                    testing::StartsWith("POST /chat/qWCS/LongPoll?WCSID=17&wcpp=%2F09%3A%40AZ%5B%60az%7B-._~&"
                                        "app_username=QW5uYQ%3D%3D HTTP/1.1\r\n"));
    }
}

TEST(WebChats, TheErrorPageOfAServerIsNoMessage)
{
    const int owner = 0;
    WebServer server([](const std::string&) { return WebServer::Answer("503 Closed", "<html>Closed</html>"); });
    StartWebChat({server.Url("/chat").c_str(), "17", "secret", "QW5uYQ=="}, &owner, 0);
    while (server.GetHeard().empty())
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    EXPECT_FALSE(HasMessages(&owner));
    EndWebChats(&owner);
}
