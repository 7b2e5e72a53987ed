// The client connects to its server through a web server and a proxy, as in real networks. Both require a login.

#include "tests/client_run.h"

#include "base/process/voice.h"

#include "platform/net/socket_events.h"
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
class Gate
{
public:
    // Port 0 lets the system pick a free port. The socket is closed again so that the program can
    // listen there.
    Gate()
    {
        const platform::SOCKET socket = platform::ListenSocket(0);
        port = platform::SocketPort(socket);
        platform::CloseSocket(socket);
        // mkdtemp writes the real name over the six X, so this must be an array that can be
        // changed.
        char name[] = "/tmp/gate-XXXXXX";
        folder = mkdtemp(name);
        // mkdtemp opens the folder to its owner alone, but a server started as root may continue
        // as another user.
        std::filesystem::permissions(folder, std::filesystem::perms::all);
    }
    ~Gate()
    {
        // Without a started process the number is -1, and kill would then signal every process it
        // may reach. Waiting makes sure that the program has ended before its folder goes.
        if (mProcess > 0 && kill(mProcess, SIGTERM) == 0)
            waitpid(mProcess, nullptr, 0);
        // With an error code remove_all reports failures there. An exception from a destructor
        // would end the test program.
        std::error_code ignored;
        std::filesystem::remove_all(folder, ignored);
    }
    // A copy would stop the same process and remove the same folder a second time.
    Gate(const Gate&) = delete;
    Gate& operator=(const Gate&) = delete;

    // The temporary stream is closed at the end of the statement, so the file is complete before
    // Start runs.
    void Write(const char* file, const std::string& text) const { std::ofstream(folder + "/" + file) << text; }

    // Returns as soon as the port accepts a connection. After 400 attempts with pauses of 10 ms,
    // about 4 seconds, it fails with the program's own output as the message.
    testing::AssertionResult Start(const char* program, const std::string& options)
    {
        mProcess = fork();
        if (mProcess == 0) {
            // The program also gets SIGTERM if the test dies without running the destructor. The
            // setting survives the exec calls below.
            prctl(PR_SET_PDEATHSIG, SIGTERM);
            // With "exec" the program takes the place of the shell, so mProcess is its own number
            // and the destructor's signal reaches it.
            const std::string command = "exec " + std::string(program) + " " + options + " >" + folder + "/said 2>&1";
            execl("/bin/sh", "sh", "-c", command.c_str(), nullptr);
            // Reached only if the shell can't be started. _exit skips the exit handlers that the
            // child has inherited from the test.
            _exit(1);
        }
        for (int i = 0; i < 400; ++i) {
            if (IsOpen())
                return testing::AssertionSuccess();
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        std::ifstream said(folder + "/said");
        return testing::AssertionFailure() << std::string(std::istreambuf_iterator<char>(said), {});
    }

    int port = 0;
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

// A click can also move the focus, so the focus events that come before it are skipped.
void ExpectClicksArrive(Server& server)
{
    Screen().Click("Send");
    S_Event event;
    do
        event = server.NextEvent(5000);
    while (event.code == COM_SetFocus);
    EXPECT_TRUE(event.IsClick(kButton)) << event;
}

void LogInWithTheSecondTry()
{
    // The pointer is captured by value because the loop variable is gone when the dialog opens.
    // The literals themselves last as long as the program.
    for (const char16_t* password : {u"wrong", u"secret"})
        Answers().Dialog([password](HWND) { Screen().Type(u"anna").Key(VK_TAB).Type(password).Key(VK_RETURN); });
}

S_Manner OverHttp()
{
    S_Manner manner;
    manner.road = Road::Http;
    return manner;
}

} // namespace

TEST(Gates, AWebServerAsksWhoComesAndRefusesWhatIsTooLarge)
{
    TestStage stage;
    Server server(Start(), {}, OverHttp());
    Gate gate;
    gate.Write("users", "anna:{PLAIN}secret\n");
    // "daemon off" keeps nginx in the process that Start has forked, so it can be stopped. The
    // temporary paths lie in the gate's folder, so no system folder has to be writable.
    gate.Write("settings", "daemon off; pid " + gate.folder +
                               "/pid; error_log stderr; events {}\n"
                               "http { access_log off; client_body_temp_path " +
                               gate.folder + "/body; proxy_temp_path " + gate.folder + "/proxy; fastcgi_temp_path " +
                               gate.folder + "/a; uwsgi_temp_path " + gate.folder + "/b; scgi_temp_path " +
                               gate.folder + "/c;\nserver { listen 127.0.0.1:" + std::to_string(gate.port) +
                               "; auth_basic shop; auth_basic_user_file " + gate.folder +
                               "/users; location / { proxy_pass http://127.0.0.1:" + std::to_string(server.GetPort()) +
                               "; } } }\n");
    ASSERT_TRUE(gate.Start("/usr/sbin/nginx", "-c " + gate.folder + "/settings -e stderr"));

    // The answers must be ready before the client starts, because it meets the login while it
    // connects.
    LogInWithTheSecondTry();
    ClientRun run(Wide("-noproxy -host=http://127.0.0.1:" + std::to_string(gate.port) + "/app"));
    ExpectClicksArrive(server);

    std::vector<std::u16string> told;
    // The function holds a reference to told, so the former voice must be back before told goes
    // out of scope.
    const Voice former = SetVoice([&](HWND, const C_StringU& text, const C_StringU&, UINT) {
        told.emplace_back(text.GetView());
        return IDOK;
    });
    C_Buffer wish;
    // More than the one million bytes that the web server accepts by default.
    wish.WriteStringA("NONRANDOMTEXT:2000000");
    server.Send(Commands().Ask(COM_OOB_SystemGetString, 5, wish));
    ExpectClicksArrive(server);
    // The server still gets an answer to question 5, with an empty text in place of the refused
    // data.
    EXPECT_EQ(server.NextEvent(5000), (S_Event{0, 0, COM_OOB_Returns_C_Buffer, {5}, {""}}));
    SetVoice(former);
    EXPECT_THAT(told, Contains(u"The server does not take data of this size (2 MB). They were not transferred."));
    ExpectClicksArrive(server);
}

TEST(Gates, AProxyAsksWhoComes)
{
    TestStage stage;
    Server server(Start(), {}, OverHttp());
    Gate gate;
    gate.Write("settings",
               "Port " + std::to_string(gate.port) +
                   "\nListen 127.0.0.1\nTimeout 60\nMaxClients 20\nLogLevel Error\nBasicAuth anna secret\n");
    ASSERT_TRUE(gate.Start("/usr/bin/tinyproxy", "-d -c " + gate.folder + "/settings"));

    LogInWithTheSecondTry();
    const std::string address = "http://127.0.0.1:" + std::to_string(server.GetPort()) + "/app";
    // Here the host is the sample server itself and the gate is named as proxy. In the test above
    // the gate is the host.
    ClientRun run(Wide("-proxy=127.0.0.1:" + std::to_string(gate.port) + " -host=" + address));
    ExpectClicksArrive(server);
    // Just two dialog answers were prepared, so this click relies on the login that was accepted
    // before.
    ExpectClicksArrive(server);
}
