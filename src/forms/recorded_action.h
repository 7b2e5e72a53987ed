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
    AnswerDialog = 9,  // a dialog of the server
    ChooseInCell = 11, // an entry of the cell's list
    ChooseCell = 12,
    ChooseInFormMenu = 16,
    UnfoldNode = 17,
    FoldNode = 18,
    ExpireTimer = 25, // a timer of the server
    Press = 27,
    MoveBar = 28,
    ChooseNode = 31,
    Shortcut = 39,
    DoubleClick = 43,
    ToTop = 44,
    DropDown = 51,
    Command = 1000, // belongs to no element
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
    TakeDataShot = 1011, // the server sent the data by itself
    LayOutHeader = 1012,
    LeaveCell = 1013,
    MoveColumn = 1014,
    GoToRecord = 1015, // with a key, wherever the record is
    Rest = 1016,       // the user rests with the mouse, or with typing
    TellMarks = 1017,

    // The server is not told of these, so each is a step of its own.
    LayOutHeaderQuietly = 2001,
    TurnPages = 2002,
    ToggleGroup = 2003,

    // An event that a replay could not repeat, and a click that the server does not want reported.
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
