// What forms ask of the program that shows their web pages, and what the server hears of it. The test plays this
// program.
#include "tests/client_run.h"

#include "comm/commands.h"
#include "embedding/web/page_link.h"
#include "embedding/web/page_program.h"
#include "embedding/web/script_command.h"

#include "sample/elements/web_page.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

using namespace client;

namespace page_requests_test {

TEST(PagesOfForms, GetAndReportOnlyWhatIsWanted)
{
    // Each page leads to another one at once.
    struct Program : I_PageProgram
    {
        Program(std::string& requests, const std::vector<std::string>& pages, std::string& path, const S_Listener& all)
            : asked(requests)
            , visited(pages)
            , file(path)
            , listener(all)
        {
        }
        void Send(const pages::Message& message) override
        {
            if (message.say == pages::Say::TakeFocus)
                asked += "focus " + std::to_string(message.numbers[0]) + '\n';
            if (message.say == pages::Say::Resize)
                asked += "size " + std::to_string(message.numbers[0]) + ' ' + std::to_string(message.numbers[1]) + '\n';
            if (message.say != pages::Say::Navigate)
                return;
            if (message.Text().starts_with("file://")) {
                file = message.Text().substr(std::string_view("file://").size());
                asked += std::filesystem::exists(file) ? "a file\n" : "no file\n";
            } else {
                asked += message.Text() + '\n';
            }
            // The page before comes late, when nobody wants it any more.
            listener.onMessage({pages::Say::Completed, message.page, message.ticket - 1, {}, {"http://former/"}});
            for (const std::string& address : visited)
                listener.onMessage({pages::Say::Completed, message.page, message.ticket, {}, {address}});
        }
        bool WaitUntil(const std::function<bool()>&, std::chrono::milliseconds) override { return false; }
        std::string& asked;
        const std::vector<std::string>& visited;
        std::string& file;
        const S_Listener listener;
    };

    enum : int32_t { kForm = 100, kBefore = 201, kPage = 202, kAfter = 203 };
    using sample::WebPage;
    const sample::S_Change withoutLogin{0x20000, [](C_Buffer& fields) { fields.WriteBoolByte(false); }};
    const auto nothing = [](ClientRun&) {};
    const struct
    {
        WebPage page;
        std::function<void(ClientRun& run)> act;
        const char* asked;
        int told; // how often the server hears of a page
        std::vector<std::string> visited = {"http://elsewhere/"};
    } cases[] = {
        {WebPage(kPage, "http://desk/"), nothing, "http://desk/\n", 0},
        {WebPage(kPage, "http://desk/").Reports(WebPage::kOtherPages), nothing, "http://desk/\n", 1},
        {WebPage(kPage, "http://desk/").Reports(WebPage::kOtherPages), nothing, "http://desk/\n", 0, {"http://desk/"}},
        {WebPage(kPage, "http://desk/").Reports(WebPage::kOtherPages),
         nothing,
         "http://desk/\n",
         2, // back on its own page, the server knows where the user is
         {"http://elsewhere/", "http://desk/", "http://desk/"}},
        {WebPage(kPage, "http://desk/").User("anna", "tea"),
         [&](ClientRun& run) { run.Take(sample::Update(kForm).Set(kPage, withoutLogin)); },
         "http://anna:tea@desk/\nhttp://desk/\n", 0},
        {WebPage(kPage, "http://desk/"), [](ClientRun&) { Screen().Click("before").Key(VK_TAB); },
         "http://desk/\nfocus 1\n", 0},
        {WebPage(kPage, "http://desk/"), [](ClientRun&) { Screen().Click("after").Key(VK_TAB, {VK_SHIFT}); },
         "http://desk/\nfocus -1\n", 0},
        {WebPage(kPage, "http://desk/"),
         [](ClientRun& run) { run.Take(sample::Update(kForm).Place(kPage, 10, 40, 300, 150)); },
         "http://desk/\nsize 300 150\n", 0},
        {WebPage(kPage, "http://desk/"),
         [](ClientRun& run) { platform::SendMessage(run.WindowOf(kPage), WM_PARENTNOTIFY, WM_RBUTTONDOWN, 0); },
         "http://desk/\nfocus 0\n", 0},
        {WebPage(kPage, "<?xml version='1.0'?><order/>"), nothing, "a file\n", 0},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.asked);
        const TestStage stage;
        std::string asked, file;
        C_PageLink::ForgetProgram();
        SetPageProgramStarter([&](const std::string&, const I_PageProgram::S_Listener& listener) {
            return std::make_unique<Program>(asked, c.visited, file, listener);
        });
        {
            using sample::MaskEdit;
            sample::Server server(sample::Commands().Show(sample::Form(kForm, "Page")
                                                              .Size(400, 300)
                                                              .Add(MaskEdit(kBefore, "before").At(10, 10, 200, 24))
                                                              .Add(WebPage(c.page).At(10, 40, 380, 200))
                                                              .Add(MaskEdit(kAfter, "after").At(10, 250, 200, 24))));
            ClientRun run(server);
            c.act(run);
            Screen().Run();
            int told = 0;
            for (sample::S_Event event; (event = server.NextEvent(300)).code != -1;)
                told += event.code == COM_HyperlinkClicked;
            EXPECT_EQ(told, c.told);
        }
        EXPECT_EQ(asked, c.asked);
        EXPECT_FALSE(std::filesystem::exists(file)) << "the file goes with its page";
        C_PageLink::ForgetProgram();
        SetPageProgramStarter({});
    }
}

// The user could neither answer the question nor close the form.
TEST(PagesOfForms, AreNotWaitedForWhileTheirScriptAsksTheUser)
{
    struct Program : I_PageProgram
    {
        Program(int& waits, const S_Listener& all)
            : inVain(waits)
            , listener(all)
        {
        }
        void Send(const pages::Message& message) override
        {
            if (message.say == pages::Say::RunScript)
                listener.onMessage({pages::Say::Dialog, message.page, 1, {}, {"Stay?"}});
        }
        bool WaitUntil(const std::function<bool()>& hasCome, std::chrono::milliseconds) override
        {
            const bool come = hasCome();
            inVain += !come;
            return come;
        }
        int& inVain;
        const S_Listener listener;
    };
    const TestStage stage;
    int inVain = 0;
    C_PageLink::ForgetProgram();
    SetPageProgramStarter([&](const std::string&, const I_PageProgram::S_Listener& listener) {
        return std::make_unique<Program>(inVain, listener);
    });
    {
        sample::Server server(sample::Commands().Show(
            sample::Form(100, "Page").Size(400, 300).Add(sample::WebPage(202, "http://desk/").At(10, 40, 380, 200))));
        ClientRun run(server);
        EXPECT_TRUE(RunJavaScriptCommand(run.Controller(), u"[JAVASCRIPT:202]confirm('Stay?')"));
        EXPECT_TRUE(Screen().Find(u"Stay?"));
    }
    EXPECT_EQ(inVain, 0);
    C_PageLink::ForgetProgram();
    SetPageProgramStarter({});
}

} // namespace page_requests_test
