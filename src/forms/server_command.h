// What the server orders and asks. Each folder hands over its commands in one table; the command loop finds them by
// code.
#pragma once

#include "forms/form.h"

#include <span>

namespace client {

// One command while it is carried out. Its fields stand in the package, behind the code.
class C_ServerCommand
{
public:
    C_ServerCommand(C_Client__Controller& owner, C_Buffer& package, uint16_t commandCode, int32_t id)
        : controller(owner)
        , reader(package)
        , code(commandCode)
        , answerId(id)
    {
    }

    C_Client__Controller& controller;
    C_Buffer& reader;
    const uint16_t code;
    const int32_t answerId;

    int32_t GetProtocol() const { return controller.GetConnection().GetProtocolVersion(); }

    // A request is answered once, now or later. Later means: a window that opens now will give the answer.
    void Answer(int32_t value);
    void AnswerLong(int32_t value);
    void Answer(const C_Buffer& value);
    void AnswerLater() { mbLater = true; }
    bool IsLater() const { return mbLater; }

    // For the few commands that steer the loop itself.
    bool mbSendsAgain = false; // the server wants the next package at once
    bool mbNothingReceived = false;
    C_Client__Form* mNewForm = nullptr;

private:
    bool mbLater = false;
};

struct S_CommandEntry
{
    enum Kind : uint8_t {
        kOrder,   // changes the user interface and ends a wait
        kRequest, // begins with an answer id and is answered
        kSide,    // neither
    };
    enum Flag : uint8_t {
        kNone = 0,
        kChangesUi = 1,
        kCompletesStep = 2, // of a recorded test
        kNested = 4,        // leaves the sending rules of the exchange around it alone
    };

    using Handler = void (*)(C_ServerCommand& command);

    constexpr S_CommandEntry() = default;
    constexpr S_CommandEntry(Command code, Kind entryKind, Handler handler, int entryFlags = kNone)
        : S_CommandEntry(code, code, entryKind, handler, entryFlags)
    {
    }
    constexpr S_CommandEntry(Command firstCode, Command lastCode, Kind entryKind, Handler handler,
                             int entryFlags = kNone)
        : first(firstCode)
        , last(lastCode)
        , kind(entryKind)
        , flags(static_cast<uint8_t>(entryFlags))
        , handle(handler)
    {
    }

    Command first{};
    Command last{};
    Kind kind = kOrder;
    uint8_t flags = kNone;
    Handler handle = nullptr;
};

void RegisterCommands(std::span<const S_CommandEntry> entries);
const S_CommandEntry* FindCommand(uint16_t code); // null for an unknown command
// Returns a substitute for an unknown code and logs it: a request then gets an empty answer, an order is skipped.
const S_CommandEntry& FindCommandOrSubstitute(uint16_t code);
// Carries out a request and makes sure that the server gets an answer.
void RunQuestion(const S_CommandEntry& entry, C_ServerCommand& command);

// For faults that only a mistake of the server or of this program explains. Writes to the message-flow log and the
// error output.
void LogProtocolFault(const std::string& text);

} // namespace client
