/*
 * Carries packages between the client and a server object on one thread, without a socket. Send
 * keeps a package as the open question; Receive turns it into events, passes them to the server
 * and returns its commands. The counters separate new packages from repeated ones, so that a
 * repeated one does not reach the server twice. After a fault the connection stays down until
 * Reopen. The reader has to learn the new elements of an answer before it can read their events.
 */
#include "tests/control/game/wire.h"

#include "tests/client_run.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>

namespace game {

using namespace client;
using sample::Commands;
using sample::S_Event;

namespace {

int32_t ReadNumber(std::span<const uint8_t> bytes)
{
    // Stays -1 when fewer than four bytes are left, which Read treats like a size without a
    // package.
    int32_t number = -1;
    if (bytes.size() >= sizeof number)
        std::memcpy(&number, bytes.data(), sizeof number);
    return number;
}

} // namespace

// After a broken connection the client sends the unanswered package again, inside another one.
Wire::S_Package Wire::Read(int32_t counter, std::span<const uint8_t> records) const
{
    constexpr int32_t kReconnect = -1;
    C_Buffer body = C_Buffer::FromBytes(records.data(), static_cast<int32_t>(records.size()));
    if (counter != kReconnect)
        return {counter, body, !sample::EventReader(mReader).Read(body).empty()};
    // Bytes 0 to 10 are the head, 11 to 14 the size, 15 to 18 the inner counter, and the inner
    // records start at 19.
    constexpr int64_t kHead = 11; // marker, form, element, code
    std::vector<uint8_t> kept(static_cast<size_t>(body.GetBytesLeft()));
    body.ReadBytes(kept.data(), static_cast<int64_t>(kept.size()));
    const std::span<const uint8_t> size = std::span(kept).subspan(kHead);
    const std::span<const uint8_t> unanswered = size.subspan(4);
    return ReadNumber(size) < 4 ? S_Package{kReconnect} : Read(ReadNumber(unanswered), unanswered.subspan(4));
}

I_Transport::Sent Wire::Send(const S_OutgoingPackage& package)
{
    if (mbStands)
        mQuestion = Read(package.counter.value_or(0), package.records);
    return mbStands ? Sent::Yes : Sent::No;
}

I_Transport::S_Received Wire::HangUp()
{
    mFault = Fault::None;
    mbStands = false;
    return {};
}

Commands Wire::Answer(const std::vector<S_Event>& events)
{
    bool hasAnswer = false;
    for (const S_Event& event : events) {
        hasAnswer |= event.code >= COM_OOB_Returns_int && event.code <= COM_OOB_Returns_C_Buffer;
        mServer.Hear(event);
    }
    Commands commands;
    // The server goes on with the commands that stood behind the latest question. They come from
    // the end of the list, so nested questions are finished from the inside out.
    if (hasAnswer && !mRests.empty()) {
        commands = std::move(mRests.back());
        mRests.pop_back();
    } else {
        commands = mServer.Say();
    }
    if (auto rest = commands.TakeRest())
        mRests.push_back(std::move(*rest));
    mReader.Learn(commands.GetNews());
    return commands.IsEmpty() ? Commands().Raw(COM_NOTHING__) : commands;
}

I_Transport::S_Received Wire::Receive(bool)
{
    if (!mbStands || (!mQuestion && !mServer.HasClient()))
        return {};
    if (!mQuestion) {
        ADD_FAILURE() << "the client waits for an answer, but has asked nothing";
        return HangUp();
    }
    const S_Package question = *std::exchange(mQuestion, {});
    // A package without events leaves the fault in place for a later one.
    const Fault fault = question.hasEvents ? mFault : Fault::None;
    if (question.hasEvents)
        mServer.KeepWaiting();
    // This stands before the counter is noted, so the repeated question still counts as new and
    // reaches the server.
    if (fault == Fault::LosesQuestion)
        return HangUp();
    const bool isNew = question.counter > mClientCounter;
    mClientCounter = std::max(mClientCounter, question.counter);
    // A repeated question whose answer got lost finds that answer still in mLost.
    if (isNew || !mLost)
        mLost = Answer(isNew ? mReader.Read(question.body) : std::vector<S_Event>()).GetBuffer();
    if (fault == Fault::LosesAnswer)
        return HangUp();
    if (mRests.empty()) // otherwise a part of the server's commands is still to come
        mServer.OnAnswerArrives();
    S_Received received;
    received.package = *std::exchange(mLost, {});
    received.size = received.package.GetDataLength();
    received.counter = mCounter++;
    received.bytesOnWire = received.size;
    return received;
}

} // namespace game
