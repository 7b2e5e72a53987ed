// A file is sent to the server and back in blocks, compared with sending the same bytes over a plain socket.
#include "control/main_frame.h"

#include "sample/server.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <sys/socket.h>
#include <thread>

using namespace client;
using sample::Commands;
using sample::S_Event;
using sample::Server;

namespace {

using RealClock = std::chrono::steady_clock;

// Compares the speed of copying a file through the client's protocol with that of echoing the same
// blocks over a bare socket. In the first case Transfer acts as the server's side: each answer of
// the client makes it ask for the next step, while the benchmark pumps the client's messages until
// the end is reported. In the second case one thread echoes what the other reads from the source
// and writes to the target. Both work on a TwoFiles and report through SetSpeed.
constexpr int32_t kBlock = 1 << 20;
constexpr int64_t kMegabyte = 1 << 20;

struct TwoFiles
{
    TwoFiles()
    {
        const char* const megabytes = getenv("FILE_TRANSFER_MB");
        // Is 256 MB unless the variable says otherwise; FILE_TRANSFER_MB=64 gives a file of 64
        // blocks.
        size = (megabytes ? atoi(megabytes) : 256) * kMegabyte;
        std::ofstream file(source);
        const std::string block(kBlock, 'x');
        // The size is a multiple of the block, so the loop ends exactly on it. The plain transfer
        // relies on this, because it stops at the first block that is not full.
        for (int64_t done = 0; done < size; done += kBlock)
            file << block;
    }
    ~TwoFiles()
    {
        std::filesystem::remove(source);
        std::filesystem::remove(target);
    }
    // Compares the length of the target with the intended size and does not read the contents.
    bool AreEqual() const { return std::filesystem::file_size(target) == static_cast<uintmax_t>(size); }

    const std::string source = std::filesystem::temp_directory_path() / "transfer-source";
    const std::string target = std::filesystem::temp_directory_path() / "transfer-target";
    int64_t size = 0;
};

// A server that reads one of the files and writes the other.
class Transfer
{
public:
    // Keeps only a reference, so the files must outlive the transfer.
    explicit Transfer(const TwoFiles& files)
        : mFiles(files)
    {
    }

    // Takes one step for each event. The timer event opens the source, the first answer opens the
    // target, and the second answer starts the first read. From then on answers to reads and
    // writes alternate, and mbReading tells which of them is due.
    void Answer(const S_Event& event, Commands& commands)
    {
        if (event.code == COM_TimerExpired)
            Open(commands, mFiles.source, "R");
        if (event.code != COM_OOB_Returns_C_Buffer)
            return;
        const std::string& bytes = event.texts[0];
        const C_Buffer received = C_Buffer::FromBytes(bytes.data(), static_cast<int32_t>(bytes.size()));
        C_Buffer answer = received;
        // The declarators are evaluated from left to right, so the status is taken from the buffer
        // before the value.
        const int32_t status = answer.ReadInt32Or(-1), value = answer.ReadInt32Or(0);
        // The answers to the two open requests are only counted. With mOpen at 0 the first one
        // raises it to 1 and opens the target; the next raises it to 2 and reads.
        if (mOpen < 2) {
            ++mOpen == 1 ? Open(commands, mFiles.target, "W") : Read(commands);
        } else if (mbReading && status == 0 && value > 0) {
            C_Buffer fields;
            fields.WriteInt32(2);
            fields.WriteInt32(value);
            // The position is now behind the two integers, where the bytes of the block begin.
            // Reading anything more before this line would shift the data.
            fields.WriteBytes(answer.GetData() + answer.GetPosition(), value);
            commands.Ask(COM_OOB_File_Write, 1, fields);
            mbReading = false;
        } else if (mbReading) {
            // A read that failed or brought no bytes ends the transfer. No further request is
            // made, so no further answer is due.
            mbDone = true;
        } else {
            Read(commands);
        }
    }
    bool IsDone() const { return mbDone; }

private:
    static void Open(Commands& commands, const std::string& path, const char* access)
    {
        C_Buffer fields;
        fields.WriteMultiString(C_MultiString(path.c_str()));
        fields.WriteStringA(access);
        fields.WriteStringA("");
        commands.Ask(COM_OOB_File_64_Open, 1, fields);
    }
    void Read(Commands& commands)
    {
        C_Buffer fields;
        fields.WriteInt32(1);
        fields.WriteInt32(kBlock);
        commands.Ask(COM_OOB_File_Read, 1, fields);
        mbReading = true;
    }

    const TwoFiles& mFiles;
    int mOpen = 0;
    bool mbReading = false;
    // Is set in Answer and polled by the message loop of the benchmark. Being atomic, it may be
    // shared between threads.
    std::atomic<bool> mbDone{false};
};

void SetSpeed(benchmark::State& state, const TwoFiles& files, double seconds)
{
    // Every byte travels in both directions, hence the factor 2: 256 MB in 4 s count as 128 MB/s.
    state.counters["value"] = 2.0 * static_cast<double>(files.size / kMegabyte) / seconds;
    state.SetLabel("MB/s");
    if (!files.AreEqual())
        state.SkipWithError("the file did not come back whole");
}

void file_transfer(benchmark::State& state)
{
    const TwoFiles files;
    double seconds = 0;
    for (auto _ : state) {
        Transfer transfer(files);
        // The handler needs the server, which does not exist yet while the handler is being
        // created. The pointer is set before the client starts, and so before the client can send
        // an event.
        Server* itself = nullptr;
        Server server({}, [&](const S_Event& event, Commands& commands) {
            transfer.Answer(event, commands);
            while (itself->NextEvent().code != -1) { // removes old events, which the server would keep otherwise
            }
        });
        itself = &server;
        C_OCXMainFrame frame;
        frame.CreateFrame();
        frame.SetStartText(C_StringA(server.GetStartText().c_str()).ToStringU());
        frame.StartByText();
        const auto start = RealClock::now();
        // Writes a timer event by hand, as the signal on which Transfer opens the first file. The
        // clock already runs, so opening both files is part of the time.
        C_Buffer* const buffer = frame.GetController()->GetComBufferWhenFree();
        buffer->WriteInt32(0);
        buffer->WriteInt32(0);
        buffer->WriteInt16(COM_TimerExpired);
        buffer->WriteInt32(1);
        MSG message;
        while (!transfer.IsDone()) {
            // Sleeps until a message arrives instead of spinning. The inner loop then empties the
            // queue before the end is checked again.
            WaitMessage();
            while (PeekMessage(&message, 0, 0, 0, PM_REMOVE))
                DispatchMessage(&message);
        }
        seconds = std::chrono::duration<double>(RealClock::now() - start).count();
        frame.Close();
    }
    SetSpeed(state, files, seconds);
}
BENCHMARK(file_transfer)->Iterations(1)->Unit(benchmark::kMillisecond);

// Each block is sent to another thread and back before the next one.
void file_transfer_plain(benchmark::State& state)
{
    const TwoFiles files;
    double seconds = 0;
    for (auto _ : state) {
        const SOCKET listener = ListenSocket(0), client = ConnectSocket("127.0.0.1", SocketPort(listener));
        WaitSocket(client, FD_CONNECT, 1000);
        const SOCKET server = AcceptSocket(listener);
        // Both ends must block, because MSG_WAITALL gathers a whole block only on a blocking
        // socket.
        for (const SOCKET socket : {client, server})
            fcntl(socket, F_SETFL, fcntl(socket, F_GETFL) & ~O_NONBLOCK);
        std::thread echo([server] {
            std::string block(kBlock, 0);
            // Takes in the whole block before it sends anything back, so the two sides never both
            // wait in send. The loop ends when the client closes its socket and recv returns less
            // than a block.
            while (recv(server, block.data(), kBlock, MSG_WAITALL) == kBlock)
                send(server, block.data(), kBlock, MSG_NOSIGNAL);
        });
        const auto start = RealClock::now();
        std::FILE* const source = fopen(files.source.c_str(), "r");
        std::FILE* const target = fopen(files.target.c_str(), "w");
        std::string block(kBlock, 0);
        while (fread(block.data(), 1, kBlock, source) == kBlock) {
            send(client, block.data(), kBlock, MSG_NOSIGNAL);
            recv(client, block.data(), kBlock, MSG_WAITALL);
            fwrite(block.data(), 1, kBlock, target);
        }
        fclose(source);
        fclose(target);
        // Is read after both files are closed, so that writing out the buffered rest of the target
        // counts too.
        seconds = std::chrono::duration<double>(RealClock::now() - start).count();
        // Must come before the join: the echo thread waits in recv until this end is closed.
        CloseSocket(client);
        echo.join();
        CloseSocket(server);
        CloseSocket(listener);
    }
    SetSpeed(state, files, seconds);
}
BENCHMARK(file_transfer_plain)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
