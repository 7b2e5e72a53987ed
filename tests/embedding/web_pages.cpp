// Web pages in forms, shown by the helper program. It runs in real time, so the tests wait until the expected result is
// there.
#include "tests/client_run.h"
#include "tests/comm/apache.h"
#include "tests/control/web_server.h"
#include "tests/platform/display_of_test.h"

#include "sample/applications/branches/branches.h"
#include "sample/elements/web_page.h"

#include "base/process/message_box.h"
#include "embedding/web/addresses.h"
#include "embedding/web/script_command.h"
#include "embedding/web/web_browser_control.h"
#include "resources/texts/connection.h"
#include "resources/texts/elements.h"
#include "widgets/graphic.h"

#include "platform/display/x11.h"
#include "platform/system/helper_program.h"
#include "platform/system/system_values.h"
#include "platform/testing/answers.h"
#include "platform/window/thread_queue.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <ranges>

using namespace client;
using ::testing::HasSubstr;

namespace {

enum : int32_t { kForm = 100, kBefore = 201, kPage = 202, kAfter = 203 };

constexpr char kHtml[] = "Content-Type: text/html\r\n";

bool Until(const std::function<bool()>& isTrue)
{
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(100);
    std::string obstacle;
    while (!isTrue()) {
        EXPECT_EQ(obstacle, "");
        if (!obstacle.empty() || std::chrono::steady_clock::now() > end)
            return false;
        obstacle = C_PageLink::GetObstacle();
        Screen().Wait(5); // the time of the client passes, too
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return true;
}

sample::Commands FormWithPage(const std::string& content, const char* user = "", const char* password = "")
{
    using namespace sample;
    return Commands().Show(
        Form(kForm, "Page")
            .Size(400, 300)
            .Shortcut(Ctrl + Key::S)
            .Add(MaskEdit(kBefore, "before").At(10, 10, 200, 24))
            .Add(WebPage(kPage, content).User(user, password).At(10, 40, 380, 200).Reports(WebPage::kOtherPages))
            .Add(MaskEdit(kAfter, "after").At(10, 250, 200, 24)));
}

// The user looks at the new form before he presses anything. On a fast machine, the page is there sooner.
void LookAtForm()
{
    Screen().Wait(300);
}

std::string AskForLogin()
{
    // On a busy machine, WebKit could hear of the login before the page, and would cancel it.
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    return WebServer::Answer("401 Unauthorized", "", "WWW-Authenticate: Basic realm=\"Office\"\r\n");
}

// The server hears what the page sends, which links are clicked, and where the focus goes.
class PageServer : public sample::Server
{
public:
    using Server::Server;

    bool Hears(const std::string& text)
    {
        return Until([&] {
            for (sample::S_Event event; (event = NextEvent()).code != -1;)
                mHeard += (std::ostringstream() << event << '\n').str();
            return mHeard.find(text) != mHeard.npos;
        });
    }
    const std::string& GetHeard() const { return mHeard; }

private:
    std::string mHeard;
};

class WebPages : public ::testing::Test
{
protected:
    // The helper program gets its environment when it starts with the first page.
    static std::string AuthorityFile() { return ::testing::TempDir() + "authorities-" + std::to_string(getpid()); }
    static void SetUpTestSuite()
    {
        setenv("SSL_CERT_FILE", AuthorityFile().c_str(), 1);
        setenv("PAGES_WITHOUT_SANDBOX", "1", 1); // these pages are safe without a sandbox
    }
    static void TearDownTestSuite() { unsetenv("SSL_CERT_FILE"); }

    void SetUp() override
    {
        if (access(PathBesideProgram("deskfront-pages").c_str(), X_OK) != 0)
            GTEST_SKIP() << "built without web pages";
    }

    const TestStage mStage;
};

TEST_F(WebPages, ReportClicksAndRunScriptsOfTheServer)
{
    sample::Branches branches;
    const sample::Server server(branches.Start(), [&](const sample::S_Event& event, sample::Commands& commands) {
        branches.Answer(event, commands);
    });
    ClientRun client(server, 620, 480);
    ASSERT_TRUE(Until([&] { return branches.IsMapShown(); }));
    constexpr POINT kTown{176, 188};
    constexpr COLORREF kPlain = RGB(0x3B, 0x7D, 0xBB);
    constexpr COLORREF kChosen = RGB(0xD9, 0x64, 0x2C);
    ASSERT_TRUE(Until([&] { return Screen().Pixel(kTown) == kPlain; })); // the map is shown in the form
    Screen().Click(kTown);
    EXPECT_TRUE(Until([] { return Screen().Find(u"65 people work here.") != 0; }));
    EXPECT_TRUE(Until([&] { return Screen().Pixel(kTown) == kChosen; })); // changed by a script
}

TEST_F(WebPages, TrustTheServersThatTheirUserTrusts)
{
    Apache apache;
    apache.Write("friends.pem", apache.Read("authority.pem"));
    apache.Write("www/cgi/hello", "#!/bin/sh\necho 'Content-Type: text/html'\necho\n"
                                  "echo \"<script>callHTMLClient('hello from $SERVER_NAME')</script>\"\n");
    std::filesystem::permissions(apache.Path("www/cgi/hello"), std::filesystem::perms(0755));
    ASSERT_TRUE(apache.Start());
    std::filesystem::copy_file(apache.Path("authority.pem"), AuthorityFile());
    PageServer server(FormWithPage("https://localhost:" + std::to_string(apache.secure) + "/cgi/hello"));
    ClientRun client(server);
    EXPECT_TRUE(server.Hears("hello from localhost"));
    std::filesystem::remove(AuthorityFile());
}

TEST_F(WebPages, CannotReachFilesOrOtherWindows)
{
    PageServer server(
        FormWithPage("<script>fetch('file:///etc/passwd').then(r => r.text()).then(t => callHTMLClient('got ' + t), "
                     "() => callHTMLClient('no file'))</script>"));
    ClientRun client(server);
    EXPECT_TRUE(server.Hears("\"no file\""));
    EXPECT_THAT(server.GetHeard(), Not(HasSubstr("root:")));
}

// Where the sandbox does not work, no pages are shown, unless the environment variable allows it.
TEST_F(WebPages, AreNotShownWithoutTheSandbox)
{
    const DisplayOfTest display; // the helper starts again on this display
    ASSERT_TRUE(UseX11Display(display.Name().c_str()));
    const std::string folder = ::testing::TempDir() + "without-sandbox-" + std::to_string(getpid());
    std::filesystem::create_directory(folder);
    std::ofstream(folder + "/bwrap") << "#!/bin/sh\nexit 1\n";
    std::filesystem::permissions(folder + "/bwrap", std::filesystem::perms(0755));
    const std::string path = getenv("PATH");
    setenv("PATH", (folder + ":" + path).c_str(), 1);
    unsetenv("PAGES_WITHOUT_SANDBOX");
    {
        const sample::Server server(FormWithPage("<p>A page"));
        ClientRun client(server);
        EXPECT_TRUE(Until([] { return C_PageLink::GetObstacle().starts_with("The sandbox"); }));
    }
    setenv("PAGES_WITHOUT_SANDBOX", "1", 1);
    setenv("PATH", path.c_str(), 1);
    std::filesystem::remove_all(folder);
    SetDisplay(nullptr);
    ResetSystemValues();
}

// A password is only sent to the server that it belongs to. Scripts can't read it.
TEST_F(WebPages, LogInAndReportWhereLinksLead)
{
    WebServer stranger([](const std::string&) { return AskForLogin(); });
    const WebServer web([&](const std::string& request) {
        constexpr std::string_view kLogin = "uthorization: Basic ";
        const size_t login = request.find(kLogin);
        if (login == request.npos)
            return AskForLogin();
        const size_t start = login + kLogin.size();
        return WebServer::Answer("200 OK",
                                 "<img src=" + stranger.Url("/picture") + "><script>callHTMLClient('" +
                                     request.substr(start, request.find('\r', start) - start) +
                                     " at ' + document.URL); location = location.pathname == '/first' ? '/next' : '" +
                                     stranger.Url("/page") + "'</script>",
                                 kHtml);
    });
    struct
    {
        const char* name;
        const char* password;
        std::string both;
    } const users[] = {{"anna", "p@ss/w:rd", "YW5uYTpwQHNzL3c6cmQ="}, {"bob", "ssh", "Ym9iOnNzaA=="}};
    for (const auto& user : users) {
        bool isUserAsked = false;
        Answers().Dialog([&](HWND) {
            isUserAsked = true;
            Screen().Click("Cancel");
        });
        PageServer server(FormWithPage(web.Url("/first"), user.name, user.password));
        ClientRun client(server);
        EXPECT_TRUE(server.Hears("\"" + user.both + " at " + web.Url("/first") + "\""));
        EXPECT_TRUE(server.Hears("COM_HyperlinkClicked(100, 202, \"" + web.Url("/next") + "\")"));
        EXPECT_THAT(server.GetHeard(), Not(HasSubstr("ss")));
        EXPECT_TRUE(Until([&] { return isUserAsked; })) << "the other server has a page, too";
    }
    EXPECT_THAT(stranger.GetHeard(), AllOf(HasSubstr("/picture"), Not(HasSubstr("uthorization"))));
}

// Questions of a page show the page's address, so that it can't pretend to be the client. After a few, the user can
// stop them.
TEST_F(WebPages, DialogsShowTheAddressOfThePage)
{
    const WebServer web([](const std::string&) {
        return WebServer::Answer(
            "200 OK",
            "<title>Login</title><script>let said = confirm('Stay?'); for (let i = 0; i < 4; ++i) said += "
            "prompt('Password', i); callHTMLClient(said)</script>",
            kHtml);
    });
    PageServer server(FormWithPage(web.Url("/")));
    ClientRun client(server);
    Screen().Click("before");
    const HWND field = GetFocus();
    const C_StringU title =
        C_StringU(client::texts::kWebPage.ForThread()).Concat(u" ").Concat(C_StringA(web.Url("").c_str()).ToStringU());
    const C_StringU noMore = client::texts::kNoMorePageBoxes.ForThread();
    ASSERT_TRUE(Until([&] { return Screen().Find(title.GetView()) != 0; }));
    EXPECT_FALSE(Screen().Find(noMore.GetView()));
    Screen().Click("Cancel");
    ASSERT_TRUE(Until([&] { return Screen().Find(noMore.GetView()) != 0; }));
    Screen().Click(noMore.GetText()).Click("OK");
    EXPECT_TRUE(server.Hears("\"false0nullnullnull\""));
    EXPECT_EQ(GetFocus(), field);
}

// None of what the user types gets into the form, even when the server leads him there. The Tab key leads from the name
// to the password.
TEST_F(WebPages, AskForALoginInABox)
{
    const WebServer web([](const std::string& request) {
        return request.find("uthorization: Basic YW5uYTpzZWNyZXQ=") == request.npos
                   ? AskForLogin()
                   : WebServer::Answer("200 OK", "<script>callHTMLClient('entered')</script>", kHtml);
    });
    PageServer server(FormWithPage(web.Url("/")));
    ClientRun client(server);
    for (const char16_t* const password : {u"wrong", u"secret"})
        Answers().Dialog([&, password](HWND) {
            for (const bool down : {true, false}) // meant for the form
                DisplayInput().OnKey('X', down, down ? u"x" : u"", false);
            Screen().Run().Type(u"anna").Key(VK_TAB);
            server.Send(sample::Commands().Change(sample::Update(kForm).Focus(kAfter)));
            client.Controller().SendHeartbeat(true);
            Screen().Run().Type(password).Key(VK_RETURN);
        });
    EXPECT_TRUE(server.Hears("\"entered\""));
    EXPECT_THAT(server.GetHeard(), Not(HasSubstr("COM_SetFocus(100, 0, 203")));
    EXPECT_THAT(server.GetHeard(), Not(HasSubstr("COM_UpdateElement")));
}

TEST_F(WebPages, DoNotBlockTheirForm)
{
    using namespace sample;
    const Server server(
        Commands()
            .Show(Form(400, "Order"))
            .Show(Form(kForm, "Page").Size(400, 300).Add(WebPage(kPage, "<p>A page").At(10, 10, 380, 200))),
        [](const S_Event& event, Commands& commands) {
            if (event.IsCloseRequest())
                commands.CloseForm(event.form);
        });
    ClientRun client(server);
    // On a busy machine the first page takes a while to start.
    ASSERT_TRUE(Until(
        [&] { return RunJavaScriptCommand(client.Controller(), u"[JAVASCRIPT:202]for (;;) confirm('Again?')"); }));
    ASSERT_TRUE(Until([&] { return Screen().Find(u"Again?") != 0; }));
    const HWND form = Screen().Find(u"Page");
    EXPECT_TRUE(IsWindowEnabled(form));
    PostMessage(form, WM_SYSCOMMAND, SC_CLOSE, 0);
    EXPECT_TRUE(Until([&] { return !IsWindow(form); }));
    EXPECT_FALSE(Screen().Find(u"Again?"));
}

// Windows need a click, and there is one for each click, however often the page tries. Letters and calls are for the
// user's other programs, and need a click as well. No other program gets local files.
TEST_F(WebPages, OpenOtherProgramsOnlyAfterAClick)
{
    const DisplayOfTest display;
    ASSERT_TRUE(UseX11Display(display.Name().c_str()));
    std::vector<std::u16string> opened;
    const auto before = SetProgramStarter([&](const ProgramStart& start) {
        opened.push_back(start.program);
        return true;
    });
    const WebServer web(
        [](const std::string&) { return WebServer::Answer("302 Found", "", "Location: sip:anna@example.org\r\n"); });
    const auto link = [](const std::string& target) {
        return "<a href=" + target +
               " style='display: block; height: 100vh'>Go</a><script>onload = () => { location = 'callto:nobody'; "
               "callHTMLClient('tried') }; onclick = () => setTimeout(() => callHTMLClient('end'), 500)</script>";
    };
    const struct
    {
        std::string content;
        std::vector<std::u16string> opened;
    } cases[] = {
        {"<script>const go = (text) => { for (let i = 0; i < 5; ++i) open('http://elsewhere/'); callHTMLClient(text); "
         "};"
         "onload = () => go('tried'); onclick = () => go('end')</script>",
         {u"http://elsewhere/"}},
        {link("mailto:anna@example.org"), {u"mailto:anna@example.org"}},
        {link("ftp://example.org/a"), {u"ftp://example.org/a"}},
        {link("tel:4711 target=_blank"), {u"tel:4711"}},
        {link(web.Url("/call")), {u"sip:anna@example.org"}},
        {link("file:///etc/passwd target=_blank"), {}},
        {link("smb://elsewhere/share/run.desktop"), {}},
    };
    for (const auto& c : cases) {
        PageServer server(FormWithPage(c.content));
        ClientRun client(server);
        ASSERT_TRUE(server.Hears("\"tried\""));
        EXPECT_TRUE(opened.empty());
        FinishX11Drawing();
        display.Run("xdotool mousemove 200 150 click 1");
        EXPECT_TRUE(server.Hears("\"end\"")) << "the page is still there";
        EXPECT_TRUE(Until([&] { return opened.size() >= c.opened.size(); }));
        EXPECT_EQ(std::exchange(opened, {}), c.opened);
    }
    SetProgramStarter(before);
    SetDisplay(nullptr);
    ResetSystemValues();
}

TEST_F(WebPages, PrintAndSaveFilesByThemselvesUntilTheirFormCloses)
{
    for (const std::string what : {"print()", "location = '/file'", ""}) {
        const DisplayOfTest display;
        ASSERT_TRUE(UseX11Display(display.Name().c_str()));
        {
            const WebServer web([&](const std::string& request) {
                return request.find("/file") != request.npos
                           ? WebServer::Answer("200 OK", "content", "Content-Type: application/x-thing\r\n")
                           : WebServer::Answer("200 OK", "<script>onload = () => { " + what + " }</script>", kHtml);
            });
            PageServer server(FormWithPage(web.Url("/")));
            ClientRun client(server);
            // The server may print the page at any time, and does not wait for the user.
            if (what.empty()) {
                const auto run = [&](const char16_t* script) {
                    return RunJavaScriptCommand(client.Controller(), C_StringU(u"[JAVASCRIPT:202]").Concat(script));
                };
                EXPECT_TRUE(Until([&] { return run(u"0"); })); // on a busy machine the page takes a while to start
                EXPECT_TRUE(run(u"print()"));
            }
            // A window that closes during the search makes xdotool report an error in front of the number.
            const char* const count =
                "xdotool search --onlyvisible --name '^(deskfront-pages|Print)$' 2>/dev/null | wc -l";
            const auto shows = [&](int windows) {
                return Until([&] {
                    FinishX11Drawing();
                    return std::stoi(display.Run(count)) == windows;
                });
            };
            EXPECT_TRUE(shows(2)) << what << ": the page and a dialog";
            server.Send(sample::Commands().CloseForm(kForm));
            EXPECT_TRUE(Until([&] { return !client.Controller().FindForm(kForm); }));
            EXPECT_TRUE(shows(0)) << what << ": the dialog stays without its page";
        }
        SetDisplay(nullptr);
        ResetSystemValues();
    }
}

// The dialog proposes the name of the file, and the user types the folder in front of it.
TEST_F(WebPages, SaveADownloadWhereTheUserWantsIt)
{
    const DisplayOfTest display;
    ASSERT_TRUE(UseX11Display(display.Name().c_str()));
    const std::filesystem::path folder = ::testing::TempDir() + "downloads-" + std::to_string(getpid());
    std::filesystem::create_directory(folder);
    {
        const WebServer web([](const std::string& request) {
            return request.find("/prices.list") != request.npos
                       ? WebServer::Answer("200 OK", "Tea 2", "Content-Type: application/x-thing\r\n")
                       : WebServer::Answer("200 OK", "<script>onload = () => { location = '/prices.list' }</script>",
                                           kHtml);
        });
        PageServer server(FormWithPage(web.Url("/")));
        ClientRun client(server);
        // The window of the page has the same name, and is on the screen until the client has taken it into the form.
        const std::string find = "for window in $(xdotool search --onlyvisible --maxdepth 1 --name '^deskfront-pages$' "
                                 "2>/dev/null); do xprop -id $window _NET_WM_WINDOW_TYPE | grep -q DIALOG && "
                                 "echo $window; done";
        EXPECT_TRUE(Until([&] {
            FinishX11Drawing();
            return !display.Run(find + " | grep .").empty();
        }));
        display.Run("xdotool windowfocus --sync $(" + find + ") key Home type " + folder.string() + "/");
        display.Run("xdotool key Return");
        std::string saved;
        EXPECT_TRUE(
            Until([&] { return std::getline(std::ifstream(folder / "prices.list"), saved) && saved == "Tea 2"; }));
    }
    std::filesystem::remove_all(folder);
    SetDisplay(nullptr);
    ResetSystemValues();
}

// The text of a dragged graphic reaches the page as data, not as a script, and only pages that are viewers get it.
TEST_F(WebPages, ViewersReceiveTheTextOfADraggedGraphic)
{
    constexpr int32_t kGraphic = 204;
    const WebServer web([](const std::string&) {
        return WebServer::Answer("200 OK",
                                 "<script>NKRSetDragStartData = (text) => callHTMLClient('drag ' + text)</script>"
                                 "<body onload=\"callHTMLClient('ready')\">",
                                 kHtml);
    });
    using namespace sample;
    PageServer server(Commands().Show(
        Form(kForm, "Page")
            .Size(400, 300)
            .Add(Graphic(kGraphic, kNone).At(10, 10, 50, 50))
            .Add(WebPage(kBefore, web.Url("/other")).At(70, 10, 100, 100).Reports(WebPage::kOtherPages))
            .Add(WebPage(kPage, web.Url("/nkr/viewer?1")).At(180, 10, 100, 100).Reports(WebPage::kOtherPages))));
    ClientRun client(server);
    auto* const graphic = dynamic_cast<C_Feme_Grafik*>(client.Controller().FindElement(kGraphic));
    ASSERT_TRUE(graphic);
    ASSERT_TRUE(server.Hears("\"HTMLPanel:202\", \"ready\""));
    graphic->SetDragText(C_StringU(u"O'Brien');\n\"\\</script>\u2028"));
    Screen().Click(POINT{35, 35});
    EXPECT_TRUE(server.Hears("\"HTMLPanel:202\", \"drag O'Brien');\n\"\\</script>\u2028\""));
    EXPECT_THAT(server.GetHeard(), Not(HasSubstr("\"HTMLPanel:201\", \"drag")));
}

TEST_F(WebPages, ReportWhatTheirFormsPost)
{
    class Browser : public C_WebBrowserCtrl
    {
    public:
        std::string posted;

    private:
        bool OnBeforeNavigate(const C_StringU& address, const C_StringU&, std::span<const uint8_t> bytes,
                              const C_StringU&) override
        {
            if (!address.StartsWith(u"http://order"))
                return false;
            posted.assign(bytes.begin(), bytes.end());
            return true;
        }
    };
    Browser browser;
    browser.CreateEx(0, nullptr, u"Page", WS_POPUP | WS_VISIBLE, {0, 0, 300, 200}, nullptr, 0);
    browser.OpenBlankDocument();
    browser.WriteDocument(u"<form method=post action=http://order/><input name=what value='2 caf\u00E9s'></form>"
                          u"<script>document.forms[0].submit()</script>");
    EXPECT_TRUE(Until([&] { return browser.posted == "what=2+caf%C3%A9s"; })) << browser.posted;
    browser.DestroyWindow();
}

TEST_F(WebPages, AreReloadedAfterTheirProcessCrashed)
{
    PageServer server(FormWithPage("<script>callHTMLClient('here')</script><body style='background: #00ff00'>"));
    ClientRun client(server);
    ASSERT_TRUE(server.Hears("\"here\""));
    constexpr POINT kInside{300, 200};
    const auto isShown = [&] { return Screen().Pixel(kInside) == RGB(0, 255, 0); };
    ASSERT_TRUE(Until(isShown));
    ASSERT_EQ(system(("kill -KILL $(pgrep -P " + std::to_string(getpid()) + " deskfront-pages)").c_str()), 0);
    EXPECT_TRUE(Until([&] { return !isShown(); }));
    Screen().Click(kInside);
    EXPECT_TRUE(Until(isShown));
}

TEST_F(WebPages, SayWhyAnAddressOfTheServerIsNotShown)
{
    const sample::Server server(FormWithPage("ftp://localhost"));
    ClientRun client(server);
    const auto isInked = [&](int x) {
        return Screen().Pixel(OnScreen(client.WindowOf(kPage), {x, 16})) != RGB(255, 255, 255);
    };
    EXPECT_TRUE(Until([&] { return std::ranges::any_of(std::views::iota(10, 100), isInked); }));
}

TEST_F(WebPages, ArePartOfTheTabOrder)
{
    const DisplayOfTest display;
    ASSERT_TRUE(UseX11Display(display.Name().c_str()));
    {
        PageServer server(
            FormWithPage("<input id=a><input id=b><script>document.querySelectorAll('input').forEach(one => "
                         "one.onfocus = () => callHTMLClient('in ' + one.id));"
                         "onload = () => callHTMLClient('here')</script>"));
        ClientRun client(server);
        ASSERT_TRUE(server.Hears("\"here\""));
        const auto press = [&](const char* keys) {
            FinishX11Drawing();
            display.Run(std::string("xdotool ") + keys);
        };
        LookAtForm();
        press("mousemove 60 22 click 1");
        ASSERT_TRUE(server.Hears("COM_SetFocus(100, 0, 201"));
        press("key Tab");
        ASSERT_TRUE(server.Hears("\"in a\""));
        press("key Tab");
        ASSERT_TRUE(server.Hears("\"in b\""));
        press("key ctrl+s"); // the page does not handle this key
        ASSERT_TRUE(server.Hears("COM_DoShortcut(100"));
        press("key Tab");
        ASSERT_TRUE(server.Hears("COM_SetFocus(100, 0, 203, 202"));
        press("key shift+Tab");
        EXPECT_TRUE(server.Hears("COM_SetFocus(100, 0, 202, 203")) << "one Tab leads one step";
    }
    SetDisplay(nullptr);
    ResetSystemValues();
}

TEST_F(WebPages, KeepTheKeyboardWhenTabClosesTheirCalendar)
{
    const DisplayOfTest display;
    ASSERT_TRUE(UseX11Display(display.Name().c_str()));
    {
        PageServer server(FormWithPage("<input type=date onfocus='callHTMLClient(++times)'><script>let times = 0;"
                                       "onload = () => callHTMLClient('here')</script>"));
        ClientRun client(server);
        ASSERT_TRUE(server.Hears("\"here\""));
        FinishX11Drawing();
        display.Run("xdotool mousemove 40 60 click 1");
        ASSERT_TRUE(server.Hears("\"1\""));
        const char* const countColours = "import -window root -crop 100x100+20+90 -format %k info:";
        ASSERT_TRUE(Until([&] { return std::stoi(display.Run(countColours)) > 1; })) << "the calendar opens";
        display.Run("xdotool key Tab");
        EXPECT_TRUE(server.Hears("\"2\""));
    }
    SetDisplay(nullptr);
    ResetSystemValues();
}

TEST_F(WebPages, AndTheirFormNeverUseTheSameKey)
{
    const DisplayOfTest display;
    ASSERT_TRUE(UseX11Display(display.Name().c_str()));
    {
        using sample::Ctrl, sample::Key;
        sample::Form form(kForm, "Page");
        for (const Key key : {Key::N, Key::Left, Key::Right, Key::Backspace, Key::Delete, Ctrl + Key::A, Ctrl + Key::C,
                              Ctrl + Key::X, Ctrl + Key::V, Ctrl + Key::Z, Key::F5, Ctrl + Key::S})
            form.Shortcut(key);
        PageServer server(sample::Commands().Show(
            form.Size(400, 300).Add(sample::WebPage(kPage, "<input value=tea onfocus=\"callHTMLClient('here')\" "
                                                           "oninput=\"callHTMLClient(value)\"><script>onload = () => "
                                                           "document.querySelector('input').focus()</script>")
                                        .At(10, 40, 380, 200))));
        ClientRun client(server);
        ASSERT_TRUE(server.Hears("\"here\""));
        LookAtForm();
        FinishX11Drawing();
        display.Run("xdotool mousemove 40 60 click 1 key Home n Left Right BackSpace Delete ctrl+c");
        display.Run("xdotool key ctrl+a ctrl+x ctrl+v ctrl+z F5 ctrl+s");
        ASSERT_TRUE(server.Hears("COM_DoShortcut(100, 0, 101, 65619"));
        const std::string& heard = server.GetHeard();
        const size_t first = heard.find("COM_DoShortcut");
        EXPECT_EQ(heard.find("COM_DoShortcut(100, 0, 101, 524404"), first)
            << "F5 is the first one that is for the form";
    }
    SetDisplay(nullptr);
    ResetSystemValues();
}

// The page runs in another process, but must not get keys and clicks that are for the form.
TEST_F(WebPages, GetNoInputOfTheForm)
{
    const DisplayOfTest display;
    ASSERT_TRUE(UseX11Display(display.Name().c_str()));
    {
        constexpr int32_t kMenu = 7;
        PageServer server(FormWithPage("<body style='height:100vh' "
                                       "onclick=\"callHTMLClient(event.clientX < 190 ? 'left' : 'right')\">"
                                       "<script>onload = () => callHTMLClient('here');"
                                       "onkeydown = (event) => callHTMLClient('key ' + event.key)</script>"));
        ClientRun client(server);
        ASSERT_TRUE(server.Hears("\"here\""));
        const auto say = [&](sample::Commands commands) {
            server.Send(std::move(commands));
            client.Controller().SendHeartbeat(true);
        };
        const auto press = [&](const char* keys) {
            Screen().Run();
            FinishX11Drawing();
            display.Run(std::string("xdotool ") + keys);
        };
        using sample::Element;
        say(sample::Commands().Change(sample::Update(kForm).Attributes(kPage, {Element::kVisible.attributes})));
        LookAtForm();
        press("mousemove 100 150 click 1 mousemove 60 22 click 1");
        ASSERT_TRUE(server.Hears("COM_SetFocus(100, 0, 201"));
        say(sample::Commands().Change(
            sample::Update(kForm).Attributes(kPage, {Element::kVisible.attributes | Element::kEnabled.attributes})));
        press("mousemove 300 150 click 1");
        ASSERT_TRUE(server.Hears("\"right\"")); // the page reports in the order of the input
        EXPECT_THAT(server.GetHeard(), Not(HasSubstr("\"left\""))) << "it was disabled then";
        Screen().Later([&] { press("key Down key Return"); });
        say(sample::Commands().Popup(kMenu, {{1, "&Apples"}, {2, "&Beer"}}));
        EXPECT_TRUE(server.Hears("COM_OOB_Returns_int(0, 0, 7, 1"));
        press("key x");
        ASSERT_TRUE(server.Hears("\"key x\""));
        EXPECT_EQ(server.GetHeard().find("\"key "), server.GetHeard().find("\"key x\""))
            << "the others are for the menu";
    }
    SetDisplay(nullptr);
    ResetSystemValues();
}

// The window of the old page goes away with its form, even if the helper program is still using it.
TEST_F(WebPages, AreShownAgainWithANewForm)
{
    const DisplayOfTest display;
    ASSERT_TRUE(UseX11Display(display.Name().c_str()));
    {
        constexpr int kTimes = 3;
        std::atomic<int> count{0};
        const sample::Commands form = FormWithPage("<script>callHTMLClient('here')</script>");
        const sample::Server server(form, [&](const sample::S_Event& event, sample::Commands& commands) {
            if (event.code == COM_ExternalDataReceived && ++count < kTimes)
                commands = form;
        });
        ClientRun client(server);
        EXPECT_TRUE(Until([&] { return count == kTimes; })) << count;
    }
    SetDisplay(nullptr);
    ResetSystemValues();
}

TEST(WebAddresses, IdentifyTheSamePage)
{
    struct
    {
        const char16_t* first;
        const char16_t* second;
        bool isSame;
    } const cases[] = {
        {u"http://Server/Path", u"HTTP://server:80/path", true}, {u"https://a.b", u"https://me:pw@a.b/", true},
        {u"http://server/path", u"https://server/path", false},  {u"http://server:81/", u"http://server/", false},
        {u"http://server/a", u"http://server/b", false},         {u"no address", u"no address", false},
    };
    for (const auto& one : cases)
        EXPECT_EQ(IsSamePage(one.first, one.second), one.isSame) << C_StringU(one.first).ToStringA().GetText();
    EXPECT_EQ(AddUser(u"http://server/a", u"Jörg@x", u"p:1/%"), u"http://J%C3%B6rg%40x:p%3A1%2F%25@server/a");
    EXPECT_TRUE(IsWebAddress(u"FTP://server"));
    EXPECT_FALSE(IsWebAddress(u"<p>http://server"));
}

TEST_F(WebPages, ShowDialogsAgainOnTheNextPage)
{
    const WebServer web([](const std::string& request) {
        return WebServer::Answer(
            "200 OK",
            request.find("/next") != request.npos
                ? "<script>alert('Second'); callHTMLClient('read')</script>"
                : "<a href='/next' style='display: block; height: 100vh'>Go</a><script>for (let i "
                  "= 0; i < 5; ++i) alert('First'); callHTMLClient('done'); if (location.hash) location = "
                  "'/next'</script>",
            kHtml);
    });
    enum class By { User, Server, Page };
    for (const By by : {By::User, By::Server, By::Page}) {
        PageServer server(FormWithPage(web.Url(by == By::Page ? "/#on" : "/")));
        ClientRun client(server);
        const C_StringU noMore = client::texts::kNoMorePageBoxes.ForThread();
        ASSERT_TRUE(Until([&] { return Screen().Find(u"First") != 0; }));
        Screen().Click("OK");
        ASSERT_TRUE(Until([&] { return Screen().Find(noMore.GetView()) != 0; }));
        Screen().Click(noMore.GetText()).Click("OK");
        ASSERT_TRUE(server.Hears("\"done\""));
        if (by == By::Page) {
            EXPECT_TRUE(server.Hears("\"read\"")) << "a page can't make itself heard again";
            continue;
        }
        if (by == By::User)
            Screen().Click(OnScreen(client.WindowOf(kPage), {100, 80}));
        else
            client.Take(sample::Update(kForm).Set(kPage, sample::WebPage::Content(web.Url("/next"))));
        EXPECT_TRUE(Until([&] { return Screen().Find(u"Second") != 0; })) << static_cast<int>(by);
    }
}

} // namespace
