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

    Command first;
    Command last; // the same as `first` for a single command
    Kind kind;
    uint8_t flags;
    void (*handle)(C_ServerCommand& command);
};

void RegisterCommands(std::span<const S_CommandEntry> entries);
const S_CommandEntry* FindCommand(uint16_t code); // null for an unknown command

// For faults that only a mistake of the server or of this program explains. Writes to the message-flow log and the
// error output.
void LogProtocolFault(const std::string& text);

} // namespace client
