// links: control applications platform_testing
// Whole packages of a server: unpacked, read command by command, executed and painted.
//
// The first byte chooses the server's version. Then comes [uint16 size][flag and bytes] for each package, as in an
// answer over HTTP but without the length. FUZZ_SEEDS=folder writes valid packages as a start.
#include "control/controller.h"

#include "base/process/message_box.h"
#include "comm/package_decoder.h"
#include "comm/testing/frame.h"
#include "sample/applications/order_desk/order_desk.h"
#include "sample/elements/label.h"
#include "sample/elements/push_button.h"

#include "platform/system/paths.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <unistd.h>

using namespace client;

namespace {

// The first byte picks one by its remainder: 6 leaves 2 and chooses 500. Seeds begin with 0 and so
// use 1021.
constexpr int32_t kProtocols[] = {1021, 900, 500, 219};

class FuzzTransport : public I_Transport
{
public:
    explicit FuzzTransport(std::span<const uint8_t> data)
        : mData(data)
    {
    }
    bool IsConnected() const override { return true; }
    bool HasCounters() const override { return false; }
    bool Reopen() override { return false; }
    Sent Send(const S_OutgoingPackage&) override { return Sent::Yes; }

    // Takes the next package from the input and completes it to a reply as it would come over
    // HTTP, so that the fuzzer need not guess matching lengths. An empty answer is given when
    // fewer than two bytes are left or a package has size zero.
    S_Received Receive(bool withCounter) override
    {
        if (mData.size() < 2)
            return {};
        // The size is little-endian and cut to what is left: with 5 bytes left and a stated size
        // of 10, the package gets 3.
        const size_t size = std::min<size_t>(mData[0] | mData[1] << 8, mData.size() - 2);
        std::vector<uint8_t> reply(mData.begin() + 2, mData.begin() + 2 + static_cast<ptrdiff_t>(size));
        mData = mData.subspan(2 + size);
        if (reply.empty())
            return {};
        // The flag is not counted. A flag and 3 bytes become the flag, 03 00 00 00, the 3 bytes
        // and 03 00 00 00 again.
        const auto length = static_cast<int32_t>(reply.size()) - 1;
        // Points to the local number and not into the reply, so it stays valid when the insertions
        // move the vector's memory.
        const auto* const bytes = reinterpret_cast<const uint8_t*>(&length);
        reply.insert(reply.begin() + 1, bytes, bytes + sizeof length);
        reply.insert(reply.end(), bytes, bytes + sizeof length); // packages of kind 1 end with their size
        return DecodeHttpReply(reply, withCounter, mCipher);
    }

private:
    std::span<const uint8_t> mData;
    // Kept across packages, so every reply is decoded with the same cipher object.
    C_RC4Crypt mCipher;
};

// Writes the format that Receive reads: the version byte, then size, flag and bytes of each
// package. The folder must exist, since opening a file does not create it.
void WriteSeeds(const std::string& folder)
{
    const auto write = [&](const char* name, std::initializer_list<C_Buffer> packages) {
        std::ofstream file(folder + "/" + name, std::ios::binary);
        file.put(0);
        for (const C_Buffer& package : packages) {
            // One more than the data, for the flag. The field has 16 bits, so a package may hold
            // at most 65534 bytes of data.
            const auto size = static_cast<uint16_t>(package.GetDataLength() + 1);
            file.write(reinterpret_cast<const char*>(&size), sizeof size);
            file.put(0);
            file.write(reinterpret_cast<const char*>(package.GetData()), package.GetDataLength());
        }
    };
    using namespace sample;
    const OrderDesk desk;
    write("form", {desk.Start().GetBuffer()});
    const Form form = Form(100, "a").Add(Label(201, "b").At(1, 2, 30, 20)).Add(PushButton(205, "c").At(1, 30, 30, 20));
    write("change",
          {Commands().Show(form).GetBuffer(),
           Commands().Change(Update(100).Caption(201, "d").Attributes(205, Element::kVisible)).Again().GetBuffer(),
           Commands().Ask(COM_OOB_StillAlive, 5).GetBuffer(), Commands().CloseClient().GetBuffer()});
}

} // namespace

extern "C" int LLVMFuzzerInitialize(int* count, char*** arguments)
{
    testing::InitGoogleTest(count, *arguments);
    testing::TestEventListeners& listeners = testing::UnitTest::GetInstance()->listeners();
    delete listeners.Release(listeners.default_result_printer());
    if (const char* const seeds = std::getenv("FUZZ_SEEDS"))
        WriteSeeds(seeds);
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    // The version byte and one size field are the least that Receive can use.
    if (size < 3)
        return 0;
    // Made once per process and named after its id, so fuzzers running side by side do not share
    // files. The folder stays for all inputs of the process, and creating it again does no harm.
    static const std::string playground =
        std::filesystem::temp_directory_path() / ("packages-" + std::to_string(getpid()));
    std::filesystem::create_directory(playground);
    TestStage stage;
    for (char letter = 'A'; letter <= 'Z'; ++letter)
        SetDrive(letter, playground); // files that the server asks for are in this folder
    // Answers each message box at once, so that no input waits for a user.
    SetMessageHandler([](HWND, const C_StringU&, const C_StringU&, UINT) { return 1; });
    RegisterAll();
    try {
        TestFrame frame;
        C_DeskFrontController controller(&frame, frame.m_hWnd);
        frame.SetCommunicator(&controller);
        controller.GetProcessCalls().ListenTo(std::make_shared<C_MPFEventController>(0));
        controller.SetProtocolVersion(kProtocols[data[0] % std::size(kProtocols)]);
        controller.BeginWait();
        // The version byte is already used, so the transport starts after it.
        if (controller.C_Client__Communicator::Connect(std::make_unique<FuzzTransport>(std::span(data + 1, size - 1))))
            controller.RunAnswerLoop();
        Screen().Run();
        // The frame outlives the controller and must not keep a pointer to it.
        frame.SetCommunicator(nullptr);
    } catch (const ProcessEnded&) {
    }
    return 0;
}
