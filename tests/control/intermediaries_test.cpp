// The client connects to its server through a web server and a proxy, as in real networks. Both require a login.

#include "tests/client_run.h"
#include "tests/free_port.h"
#include "tests/packages.h"

#include "base/process/message_box.h"

#include "platform/testing/answers.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <netinet/in.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace client;
using namespace sample;
using ::testing::Contains;

namespace {

// Runs a program that listens on a port of its own, with a folder of its own.
class WebProgram
{
public:
    // mkdtemp replaces the six X in place and returns the same buffer, so the name must be a
    // writable array and not a literal.
    WebProgram()
    {
        char name[] = "/tmp/program-XXXXXX";
        folder = mkdtemp(name);
        // mkdtemp opens the folder to its owner alone. A program that changes to another account,
        // as nginx does for its workers when root starts it, must still be able to write here.
        std::filesystem::permissions(folder, std::filesystem::perms::all);
    }
    ~WebProgram()
    {
        // The number is -1 before Start and after a failed one, and kill with -1 would signal
        // every process it may reach. Waiting for the end comes before the folder is removed, as
        // the program may still write into it.
        if (mProcess > 0 && kill(mProcess, SIGTERM) == 0)
            waitpid(mProcess, nullptr, 0);
        std::error_code ignored;
        std::filesystem::remove_all(folder, ignored);
    }
    WebProgram(const WebProgram&) = delete;
    WebProgram& operator=(const WebProgram&) = delete;

    void Write(const char* file, const std::string& text) const { std::ofstream(folder + "/" + file) << text; }

    // Succeeds as soon as the port takes a connection. If the program ends before that, the
    // failure carries what it has printed. There is no time limit of its own.
    testing::AssertionResult Start(const char* path, const std::string& options)
    {
        mProcess = fork();
        if (mProcess == 0) {
            // The setting survives exec, so the program ends with the test even if the destructor
            // never runs.
            prctl(PR_SET_PDEATHSIG, SIGTERM);
            // With "exec" the shell turns into the program, and mProcess is the program's own
            // number. This needs options that keep it in the foreground, otherwise it would seem
            // to have ended.
            const std::string command = "exec " + std::string(path) + " " + options + " >" + folder + "/said 2>&1";
            execl("/bin/sh", "sh", "-c", command.c_str(), nullptr);
            // Reached only if the shell cannot be started. The copy of the test must leave without
            // running the handlers and destructors of its parent.
            _exit(1);
        }
        while (waitpid(mProcess, nullptr, WNOHANG) == 0) { // on a busy machine it takes many seconds to start
            if (IsOpen())
                return testing::AssertionSuccess();
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        // The loop has already collected the ended process, so its number may be given to another
        // one and must not be signalled later.
        mProcess = -1;
        std::ifstream said(folder + "/said");
        return testing::AssertionFailure() << std::string(std::istreambuf_iterator<char>(said), {});
    }

    const int port = FreePort();
    std::string folder;

private:
    bool IsOpen() const
    {
        const sockaddr_in address{.sin_family = AF_INET,
                                  .sin_port = htons(static_cast<uint16_t>(port)),
                                  .sin_addr = {htonl(INADDR_LOOPBACK)}};
        const int caller = socket(AF_INET, SOCK_STREAM, 0);
        const bool isOpen = connect(caller, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
        close(caller);
        return isOpen;
    }

    pid_t mProcess = -1;
};

constexpr int32_t kForm = 100, kButton = 201;

Commands Start()
{
    return Commands().Show(Form(kForm, "Order").Add(PushButton(kButton, "Send").At(10, 10, 80, 24)));
}

C_StringU Wide(const std::string& text)
{
    return C_StringA(text.c_str()).ToStringU();
}

void ExpectClicksArrive(Server& server)
{
    Screen().Click("Send");
    S_Event event;
    // A click may first move the focus, and those events are passed over.
    do
        event = server.NextEvent(5000);
    while (event.code == COM_SetFocus);
    EXPECT_TRUE(event.IsClick(kButton)) << event;
}

void LogInWithTheSecondTry()
{
    // The answers are laid out before the client starts, because it asks during its start. The
    // first is refused, so a second dialog must follow.
    for (const char16_t* password : {u"wrong", u"secret"})
        Answers().Dialog([password](HWND) { Screen().Type(u"anna").Key(VK_TAB).Type(password).Key(VK_RETURN); });
}

S_ServerOptions OverHttp()
{
    S_ServerOptions serverOptions;
    serverOptions.transport = Transport::Http;
    return serverOptions;
}

} // namespace

TEST(Intermediaries, AWebServerRequiresALoginAndLimitsRequests)
{
    NeedPackage("nginx-light");
    TestStage stage;
    // The server comes first, since its port goes into the settings of the web server.
    Server server(Start(), {}, OverHttp());
    WebProgram program;
    program.Write("users", "anna:{PLAIN}secret\n");
    program.Write("settings",
                  "daemon off; pid " + program.folder +
                      "/pid; error_log stderr; events {}\n"
                      "http { access_log off; client_body_temp_path " +
                      program.folder + "/body; proxy_temp_path " + program.folder + "/proxy; fastcgi_temp_path " +
                      program.folder + "/a; uwsgi_temp_path " + program.folder + "/b; scgi_temp_path " +
                      program.folder + "/c;\nserver { listen 127.0.0.1:" + std::to_string(program.port) +
                      "; auth_basic shop; auth_basic_user_file " + program.folder +
                      "/users; location / { proxy_pass http://127.0.0.1:" + std::to_string(server.GetPort()) +
                      "; } } }\n");
    ASSERT_TRUE(program.Start("/usr/sbin/nginx", "-c " + program.folder + "/settings -e stderr"));

    LogInWithTheSecondTry();
    ClientRun run(Wide("-noproxy -host=http://127.0.0.1:" + std::to_string(program.port) + "/app"));
    ExpectClicksArrive(server);

    std::vector<std::u16string> told;
    const MessageHandler former = SetMessageHandler([&](HWND, const C_StringU& text, const C_StringU&, UINT) {
        told.emplace_back(text.GetView());
        return IDOK;
    });
    C_Buffer wish;
    // More than the one million bytes that the web server accepts by default.
    wish.WriteStringA("NONRANDOMTEXT:2000000");
    server.Send(Commands().Ask(COM_OOB_SystemGetString, 5, wish));
    // The refused transfer must not end the session: this click arrives first, then the answer to
    // the request, which is empty.
    ExpectClicksArrive(server);
    EXPECT_EQ(server.NextEvent(5000), (S_Event{0, 0, COM_OOB_Returns_C_Buffer, {5}, {""}}));
    SetMessageHandler(former);
    EXPECT_THAT(told, Contains(u"The server does not take data of this size (2 MB). They were not transferred."));
    ExpectClicksArrive(server);
}

TEST(Intermediaries, AProxyRequiresALogin)
{
    NeedPackage("tinyproxy-bin");
    TestStage stage;
    Server server(Start(), {}, OverHttp());
    WebProgram program;
    program.Write("settings",
                  "Port " + std::to_string(program.port) +
                      "\nListen 127.0.0.1\nTimeout 60\nMaxClients 20\nLogLevel Error\nBasicAuth anna secret\n");
    ASSERT_TRUE(program.Start("/usr/bin/tinyproxy", "-d -c " + program.folder + "/settings"));

    LogInWithTheSecondTry();
    const std::string address = "http://127.0.0.1:" + std::to_string(server.GetPort()) + "/app";
    ClientRun run(Wide("-proxy=127.0.0.1:" + std::to_string(program.port) + " -host=" + address));
    ExpectClicksArrive(server);
    // Both answers are used up by now, so this click has to pass the proxy without a further
    // login.
    ExpectClicksArrive(server);
}
