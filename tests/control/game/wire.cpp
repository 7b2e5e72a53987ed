#include "tests/control/game/wire.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>

namespace game {

using namespace client;
using sample::Commands;
using sample::S_Event;

namespace {

int32_t ReadCounter(std::span<const uint8_t> bytes)
{
    int32_t counter = -1;
    if (bytes.size() >= sizeof counter)
        std::memcpy(&counter, bytes.data(), sizeof counter);
    return counter;
}

C_Buffer BodyOf(std::span<const uint8_t> bytes)
{
    constexpr size_t kCounter = 4;
    return bytes.size() > kCounter
               ? C_Buffer::FromBytes(bytes.data() + kCounter, static_cast<int32_t>(bytes.size() - kCounter))
               : C_Buffer();
}

} // namespace

// Whoever comes back after a break brings the package that got no answer.
Wire::S_Package Wire::Read(std::span<const uint8_t> bytes) const
{
    constexpr int32_t kReconnect = -1;
    const int32_t counter = ReadCounter(bytes);
    C_Buffer body = BodyOf(bytes);
    if (counter != kReconnect)
        return {counter, sample::ReadEvents(body, mElementEvents)};
    constexpr int64_t kHead = 11; // marker, form, element, code
    std::vector<uint8_t> kept(static_cast<size_t>(body.GetBytesLeft()));
    body.ReadBytes(kept.data(), static_cast<int64_t>(kept.size()));
    const std::span<const uint8_t> size = std::span(kept).subspan(kHead);
    return ReadCounter(size) < 4 ? S_Package{kReconnect, {}} : Read(size.subspan(4));
}

bool Wire::Send(std::span<const uint8_t> bytes, const C_StringA&, bool)
{
    if (mbStands)
        mQuestion = Read(bytes);
    return mbStands;
}

I_Transport::S_Received Wire::HangUp()
{
    mMishap = Mishap::None;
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
    if (hasAnswer && !mRests.empty()) {
        commands = std::move(mRests.back());
        mRests.pop_back();
    } else {
        commands = mServer.Say();
    }
    if (const Commands* rest = commands.GetRest())
        mRests.push_back(*rest);
    for (const auto& [id, fields] : commands.GetElementEvents())
        mElementEvents[id] = fields;
    return commands.IsEmpty() ? Commands().Raw(COM_NOTHING__) : commands;
}

I_Transport::S_Received Wire::Receive(bool)
{
    if (!mbStands)
        return {};
    if (!mQuestion) {
        ADD_FAILURE() << "the client waits for an answer, but has asked nothing";
        return HangUp();
    }
    const S_Package question = *std::exchange(mQuestion, {});
    const Mishap mishap = question.events.empty() ? Mishap::None : mMishap;
    if (!question.events.empty())
        mServer.KeepWaiting();
    if (mishap == Mishap::LosesQuestion)
        return HangUp();
    const bool isNew = question.counter > mClientCounter;
    mClientCounter = std::max(mClientCounter, question.counter);
    if (isNew || !mLost)
        mLost = Answer(isNew ? question.events : std::vector<S_Event>()).GetBuffer();
    if (mishap == Mishap::LosesAnswer)
        return HangUp();
    S_Received received;
    received.package = *std::exchange(mLost, {});
    received.size = received.package.GetDataLength();
    received.counter = mCounter++;
    received.bytesOnWire = received.size;
    return received;
}

} // namespace game
