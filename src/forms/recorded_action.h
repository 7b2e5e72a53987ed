// What a recorded step makes an element do again. The numbers stand in recordings, which outlive the client that made
// them; each means the same for all kinds of elements.
#pragma once

#include <cstdint>

namespace client {

enum class ShortcutAction : int32_t {
    SetValue = 0,
    LeaveToTarget = 1,
    ChooseInMenu = 4,
    Click = 5,
    ChooseEntry = 6,
    Close = 8,
    AnswerDialog = 9,  // of the server
    ChooseInCell = 11, // an entry of its list
    ChooseCell = 12,
    ChooseInFormMenu = 16,
    UnfoldNode = 17,
    FoldNode = 18,
    ExpireTimer = 25, // of the server
    Press = 27,
    MoveBar = 28,
    ChooseNode = 31,
    Shortcut = 39,
    DoubleClick = 43,
    ToTop = 44,
    DropDown = 51,
    Command = 1000, // of no element
    MoveAndSize = 1001,
    FetchRecords = 1002,
    ChooseDate = 1003,
    ChooseRange = 1004,
    DoubleClickDate = 1005,
    ChooseInGraph = 1006,
    ClickInGraph = 1007,
    MoveInGraph = 1008,
    UnfoldBranch = 1009, // with all nodes below
    Focus = 1010,
    TakeDataShot = 1011, // which the server sent by itself
    LayOutHeader = 1012,
    LeaveCell = 1013,
    MoveColumn = 1014,
    GoToRecord = 1015, // by a key, wherever it is
    Rest = 1016,       // with the mouse, or with typing
    TellMarks = 1017,

    // The server hears nothing of these, so that they are steps of their own.
    LayOutHeaderQuietly = 2001,
    TurnPages = 2002,
    ToggleGroup = 2003,

    // What came of an event that a replay could not do, and clicks that the server does not want to hear of.
    MissElement = 3002,
    IdleClick = 3003,
};

constexpr bool IsStepOfItsOwn(ShortcutAction action)
{
    return static_cast<int32_t>(action) > 2000 && static_cast<int32_t>(action) < 2999;
}
constexpr bool IsWithoutEvent(ShortcutAction action)
{
    return static_cast<int32_t>(action) > 3000 && static_cast<int32_t>(action) < 3999;
}

} // namespace client
