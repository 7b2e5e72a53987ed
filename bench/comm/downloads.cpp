// Downloads a large document from a web server on this machine, with the client and with curl. The result is the ratio
// of the times.
#include "comm/web_requests.h"

#include "platform/net/socket_events.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <poll.h>
#include <sys/socket.h>
#include <thread>

using namespace client;

namespace {

// Serves a document of this size from a thread on this machine and times ReadUrl and a curl
// process fetching it one after the other. The value is the client's time divided by curl's, so
// below 1 the client was faster; curl's time includes starting its process.
constexpr size_t kSize = 200'000'000; // below what a package can hold

// Answers every request with the same document.
class Server
{
public:
    Server()
        : mListener(ListenSocket(0))
        , mThread([this] { Run(); })
    {
    }
    ~Server()
    {
        // The thread has to end before its listening socket is closed. When idle it sees the flag
        // within about 20 ms; an answer under way is completed first.
        mbStops = true;
        mThread.join();
        CloseSocket(mListener);
    }
    std::string GetUrl() const { return "http://127.0.0.1:" + std::to_string(SocketPort(mListener)) + "/"; }

private:
    void Run()
    {
        // One block is sent over and over instead of holding the whole document. As all its bytes
        // are equal, a partial send can simply go on from the block's start.
        const std::string block(1 << 20, 'x');
        while (!mbStops) {
            pollfd waiting{mListener, POLLIN, 0};
            if (poll(&waiting, 1, 20) <= 0)
                continue;
            const SOCKET socket = AcceptSocket(mListener);
            pollfd entry{socket, POLLIN, 0};
            char request[4096];
            poll(&entry, 1, 1000);
            // The request is read but not examined.
            recv(socket, request, sizeof request, 0);
            std::string head =
                "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: " + std::to_string(kSize) + "\r\n\r\n";
            send(socket, head.data(), head.size(), MSG_NOSIGNAL);
            entry.events = POLLOUT;
            for (size_t left = kSize; left > 0 && poll(&entry, 1, 10000) > 0;) {
                // MSG_NOSIGNAL turns a closed connection into an error; otherwise SIGPIPE would
                // end the program.
                const ssize_t count = send(socket, block.data(), std::min(left, block.size()), MSG_NOSIGNAL);
                if (count < 0 && errno != EAGAIN)
                    break;
                // With EAGAIN count is -1, which must not be subtracted; the loop waits again for
                // up to 10 seconds.
                left -= static_cast<size_t>(std::max<ssize_t>(count, 0));
            }
            CloseSocket(socket);
        }
    }

    const SOCKET mListener;
    std::atomic<bool> mbStops{false};
    // Declared last, so that the socket and the flag exist when Run starts.
    std::thread mThread;
};

template <class Work> double Measure(Work work)
{
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void download_vs_curl(benchmark::State& state)
{
    const Server server;
    // Like --noproxy for curl, this keeps proxies out of the way.
    SetWebSettings({.proxy = u"DIRECT"});
    const C_StringU url = C_StringA(std::string_view(server.GetUrl())).ToStringU();
    const std::string file = std::filesystem::temp_directory_path() / "download"; // both write the document into a file
    const std::string command = "curl --noproxy '*' -s -o " + file + " " + server.GetUrl();
    for (auto _ : state) {
        bool isWhole = false;
        const double own =
            Measure([&] { isWhole = ReadUrl(url, DocumentPart::Bytes) && GetHttpState().result.body.size() == kSize; });
        // Lets go of the 200 MB before curl is measured.
        GetHttpState().result = {};
        // Keeps an earlier failure, so both downloads must succeed.
        const double other = Measure([&] { isWhole &= std::system(command.c_str()) == 0; });
        std::filesystem::remove(file);
        if (!isWhole)
            state.SkipWithError("the document did not come whole");
        state.counters["value"] = own / other;
        state.SetLabel("times");
    }
}
BENCHMARK(download_vs_curl)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
