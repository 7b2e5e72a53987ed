// A server, a line to it and a client that do anything that is possible at random, and write down what they do.
#pragma once

#include "tests/chance.h"
#include "tests/outcomes.h"

#include "comm/commands.h"
#include "comm/testing/frame.h"
#include "sample/packing.h"

#include "platform/testing/screen.h"

#include <sstream>

namespace random_connections {

using namespace client;

// Supplies the random doubles and byte helpers with which the tests of sockets and HTTP build
// their runs. The transport invents packages, repeats and failures; the client reads the number at
// the start of a package and acts on it; the frame notes what the user would read. They write to
// one shared stream, in the order in which things happen, and that text is what gets compared with
// the recorded outcomes. Choices come from a Chance passed by reference, so adding, removing or
// moving a single draw shifts the later ones and changes recorded outcomes.
constexpr char kOutcomes[] = "comm/outcomes.txt";

// The result is a copy, because the view belongs to a local buffer that ends with the function.
inline std::string Narrow(const C_StringU& text)
{
    C_StringA utf8;
    C_StringU::ToUtf8(text, utf8);
    return std::string(utf8.GetView());
}

inline std::string Hex(std::span<const uint8_t> bytes)
{
    // Longer data is told by its size and digest, so that a package of 9000 bytes still takes one
    // short line in the outcomes.
    constexpr size_t kLongest = 200;
    if (bytes.size() > kLongest)
        return std::to_string(bytes.size()) + " bytes " + DigestOf(bytes.data(), bytes.size());
    std::string text;
    // The high half comes first: byte 0x3A becomes "3a".
    for (const uint8_t byte : bytes)
        for (const int digit : {byte >> 4, byte & 15})
            text += "0123456789abcdef"[digit];
    return text;
}

inline std::vector<uint8_t> AnyBytes(Chance& chance, size_t longest)
{
    // The + 1 lets the full length be drawn, too; an empty result is possible.
    std::vector<uint8_t> bytes(static_cast<size_t>(chance.UpTo(longest + 1)));
    // A variety of 1 gives equal bytes and 3 gives many repeats, both of which pack well; 256
    // gives bytes that hardly pack at all.
    const int variety = chance.One({1, 3, 256});
    for (uint8_t& byte : bytes)
        byte = static_cast<uint8_t>(chance.UpTo(static_cast<size_t>(variety)));
    return bytes;
}

// Adds the four bytes as they lie in memory, so 1000 becomes E8 03 00 00 on a little-endian
// machine.
inline void Append(std::vector<uint8_t>& target, int32_t value)
{
    const auto* const first = reinterpret_cast<const uint8_t*>(&value);
    target.insert(target.end(), first, first + sizeof value);
}

// A reply as servers send it over HTTP. Some are spoiled.
inline std::vector<uint8_t> MakeReply(Chance& chance, std::span<const uint8_t> content, bool hasCounter)
{
    // 0 is plain content without a size; 1 and 3 are packed by PackLz, 2 by PackZip, and 4 is
    // plain with a size. The size stands behind the body for 1, but at the end of the body for 2
    // to 4.
    const int kind = chance.One({0, 1, 2, 3, 4});
    std::vector<uint8_t> packed = kind == 1 || kind == 3 ? sample::PackLz(content)
                                  : kind == 2            ? sample::PackZip(content)
                                                         : std::vector<uint8_t>(content.begin(), content.end());
    std::vector<uint8_t> body;
    // The counter stays outside the packed data, yet counts towards the length of the body.
    if (hasCounter)
        Append(body, chance.UpTo(1000));
    body.insert(body.end(), packed.begin(), packed.end());
    // One in ten sizes is shifted by -1, 0 or 1, so some of these are still right. It is drawn for
    // kind 0 as well, which never writes it.
    const auto size = static_cast<int32_t>(content.size()) + (chance.OneIn(10) ? chance.UpTo(3) - 1 : 0);
    if (kind >= 2)
        Append(body, size);
    std::vector<uint8_t> reply{static_cast<uint8_t>(kind | (chance.OneIn(4) ? 0x80 : 0))};
    // The length covers counter, content and a size inside the body. With a counter and 8 packed
    // bytes, kind 2 gives 4 + 8 + 4 = 16; kind 1 gives 12, as its size follows later.
    Append(reply, static_cast<int32_t>(body.size()) + (chance.OneIn(10) ? chance.UpTo(3) - 1 : 0));
    reply.insert(reply.end(), body.begin(), body.end());
    if (kind == 1)
        Append(reply, size);
    // Cuts the reply anywhere, even down to nothing, so that a reader meets an end in the middle
    // of any part.
    if (chance.OneIn(10))
        reply.resize(static_cast<size_t>(chance.UpTo(reply.size() + 1)));
    return reply;
}

// A server and a line to it, both of which do anything that is possible.
class AnyTransport : public I_Transport
{
public:
    AnyTransport(Chance& chance, std::ostringstream& story)
        : mChance(chance)
        , mStory(story)
    {
    }
    bool IsConnected() const override { return true; }
    bool HasCounters() const override { return mbCounts; }
    bool IsHttp() const override { return mbHttp; }
    bool HoldsSession() const override { return mbHttp; }
    // Each call draws anew, so two calls in a row may differ, and an additional call alters the
    // rest of the run.
    bool CanReopen() const override { return !mChance.OneIn(12); }
    bool Reopen() override { return Tell("reopens", !mChance.OneIn(4)); }
    Sent Send(const S_OutgoingPackage& package) override
    {
        // Written before the fate is drawn, so refused packages appear in the story as well. A
        // missing counter shows as -9.
        mStory << "  sends " << package.counter.value_or(-9) << ' ' << package.prefix.GetText() << ' '
               << Hex(package.records) << (package.isHeartbeat ? " heartbeat\n" : "\n");
        const int fate = mChance.UpTo(16);
        return fate == 0 ? Sent::No : fate == 1 ? Sent::TooLarge : Sent::Yes;
    }
    S_Received Receive(bool withCounter) override
    {
        S_Received received;
        // One draw settles everything: 0 is an empty result with the server ended, 1 is empty
        // only, 2 repeats the last counter, and the rest bring a new one.
        const int fate = mChance.UpTo(16);
        received.serverEnded = fate == 0;
        // Stands before the early return, so that failures take time, too.
        Screen().Wait(static_cast<DWORD>(mChance.One({0, 0, 3, 400, 1200})));
        if (fate < 2)
            return received;
        // After counter 4, fate 2 brings 4 again, and any higher fate brings 5.
        if (withCounter)
            received.counter = fate == 2 ? mCounter : ++mCounter;
        C_Buffer task;
        task.WriteInt32(mChance.UpTo(5)); // AnyClient::WaitForAndHandleServerCommand carries it out
        received.package = task;
        received.size = received.package.GetDataLength();
        received.bytesOnWire = received.size + 5;
        return received;
    }

    // A test may change these before use. mbHttp also decides whether the line holds a session.
    bool mbCounts = true, mbHttp = false;

private:
    bool Tell(const char* what, bool result)
    {
        mStory << "  " << what << ' ' << result << '\n';
        return result;
    }
    Chance& mChance;
    std::ostringstream& mStory;
    // The last counter handed out. A repeat before any new package therefore carries 0.
    int32_t mCounter = 0;
};

class AnyFrame : public TestFrame
{
public:
    explicit AnyFrame(std::ostringstream& story)
        : mStory(story)
    {
    }
    void SetStatusText(const C_StringU& text) override
    {
        // Clearing the status text leaves no trace in the story.
        if (!text.IsEmpty())
            mStory << "  \"" << Narrow(text) << "\"\n";
    }

private:
    std::ostringstream& mStory;
};

// Keeps the communicator's own sending and connecting, but replaces the handling of commands by a
// small random one and turns its hooks into lines of the story.
class AnyClient : public C_Client__Communicator
{
public:
    AnyClient(AnyFrame& frame, Chance& chance, std::ostringstream& story)
        : C_Client__Communicator(&frame)
        , mChance(chance)
        , mStory(story)
    {
        // The frame now points to this client. Whoever owns both must call
        // SetCommunicator(nullptr) before the client ends.
        frame.SetCommunicator(this);
    }

    // Carries out what AnyTransport::Receive has written.
    bool WaitForAndHandleServerCommand(bool waitForNotOOB, bool& uiChanged, bool& recordStep, bool) override
    {
        // The order matters: these are the numbers 0 to 4 that AnyTransport::Receive draws.
        enum { kNothing, kQuestion, kChange, kAgain, kStep };
        uiChanged = false;
        // A call from within the handling of another command returns here, with uiChanged already
        // set to a defined value.
        if (GetFeState() == kBroken || GetRules().mPhase == SendPhase::Handling)
            return false;
        const SendPhase around = std::exchange(GetRules().mPhase, SendPhase::Handling);
        int32_t task = kQuestion;
        // Starting as a question makes the loop run at least once. It goes on while questions
        // come, and ends with another task, a dropped package or a broken connection.
        for (bool isDropped = false; task == kQuestion && !isDropped;) {
            C_Buffer package;
            const int32_t size = ReceivePackage(package, &isDropped);
            mStory << "  gets " << size << (isDropped ? " again\n" : "\n");
            if (size == 0) {
                SetFeState(kBroken);
                break;
            }
            // A package too short for a number counts as nothing to do.
            task = package.ReadInt32Or(kNothing);
            ReportTransferTime(size);
            if (task == kQuestion) {
                MarkCommTime();
                // Counted before the answer goes out, so the question is already open while it is
                // being answered.
                ++GetRules().mOpenQuestions;
                if (mChance.OneIn(12))
                    SetFeState(kBroken); // the answer waits for the next connection
                if (mChance.OneIn(2))
                    SendOOBReturnInt(5, 7);
                else
                    SendOOBReturnBuffer(C_Buffer(), 8);
                if (GetFeState() == kBroken)
                    break;
            }
        }
        // Held is restored, because whoever held the sending still has to release it; any other
        // earlier phase becomes Free.
        GetRules().mPhase = around == SendPhase::Held ? around : SendPhase::Free;
        uiChanged = task == kChange;
        // Only adds to what the caller has noted, whereas uiChanged is overwritten.
        recordStep |= task == kStep;
        if (waitForNotOOB)
            ArmCommTimes();
        return task == kAgain;
    }
    void WaitWithMessagePump(bool uiChanged, bool recordStep) override
    {
        mStory << "  adapts " << uiChanged << recordStep << '\n';
        // Now and then something new is waiting to be sent after the pump has run.
        if (mChance.OneIn(6))
            Write(GetComBuffer(), 99);
    }
    void WriteFPCCacheData(C_Buffer& buffer) override
    {
        if (mChance.OneIn(5))
            buffer.WriteInt32(44);
    }
    void WriteGeometryReports(C_Buffer& buffer) override
    {
        if (mChance.OneIn(5))
            buffer.WriteInt32(55);
    }
    void OnServerTimer(int32_t id, const C_StringU& name, const S_TimerMemory& memory) override
    {
        mStory << "  timer " << id << Narrow(name) << memory.retries << memory.repeats << '\n';
    }
    bool IsRecorderBusy() const override { return mbRecorderBusy; }
    bool IsReplaying() const override { return mbReplays; }
    bool RecordStartFailure(const C_StringU& text) override
    {
        if (mbRecordsFailures)
            mStory << "  records " << Narrow(text) << '\n';
        // Tells the caller whether the failure was recorded; the story has a line only if it was.
        return mbRecordsFailures;
    }
    void ReportStartFailures() override { mStory << "  reports failures\n"; }
    void RedrawAllForms() override { mStory << "  redraws\n"; }
    void StartDelayedDrag() override { mStory << "  may drag\n"; }

    void Write(C_Buffer* buffer, int32_t code)
    {
        // A missing buffer is noted instead of written to, so the caller may pass on what
        // GetComBuffer returns.
        if (!buffer)
            return void(mStory << "  no buffer\n");
        buffer->WriteInt32(0);
        buffer->WriteInt32(0);
        buffer->WriteInt16(code);
    }

    bool mbRecorderBusy = false, mbReplays = false, mbRecordsFailures = false;

private:
    Chance& mChance;
    std::ostringstream& mStory;
};

} // namespace random_connections
