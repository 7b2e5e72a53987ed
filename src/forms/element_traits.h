// What a kind of element is to the rest of the client: to layouts, the Tab key, the keyboard. Each kind says it once,
// in the row with which its folder registers it, so that no other code has to list type codes.
#pragma once

#include "base/client.h"

namespace client {

class C_Buffer;
class C_Client__Element;
class C_Client__Form;
enum Command : uint16_t;
struct S_WidgetCommands;

// How a container places what it holds, for layouts.
enum class ContainerKind : uint8_t {
    None, // holds nothing
    Panel,
    TabControl,
    Splitter,
    GridPanel,
    HoverForm,
    SubFormCombo,
    Graphic,
    Table,
    Column,
    WindowlessPanel,
    Other,
};

enum ElementTrait : uint32_t {
    kNeverFocused = 0x1,      // forms never lead the focus there
    kOneTabStop = 0x2,        // for the Tab key, whatever is in it
    kNoStopReadOnly = 0x4,    // the Tab key passes it by while it cannot be changed
    kEditsLine = 0x8,         // editing keys belong to it
    kEditsText = 0x10,        // the same with several lines: Enter belongs to it, too
    kTakesText = 0x20,        // the server's timers wait while the user is typing in it
    kRadioButton = 0x40,      // of a group, or a switch: arrow keys move between them
    kColumn = 0x80,           // its table places it and reports for it
    kGroupFrame = 0x100,      // only a frame around others
    kReferenceLine = 0x200,   // others line up at it, so it is placed first
    kFixedPlaces = 0x400,     // a container whose children mostly stay where the server puts them
    kTabPage = 0x800,         // only the current one has a window that is seen
    kLiesOnPictures = 0x1000, // painted as a part of the picture below it
    kGroupBoxPanel = 0x2000,  // its group frames stand where the server puts them
    kStaysWithPanel = 0x4000, // the server can't remove it without the panel around it
    kComesAlone = 0x8000,     // the server may also add it to an existing form
};

// What goes around the window of an element that has a frame.
enum class WindowFrame : uint8_t {
    Untouched, // the element must not change its window's frame
    None,      // the element paints it
    Border,
    ClientEdge,
};

struct S_ElementType
{
    Command typeCode{};    // the command that creates it
    const char* name = ""; // in descriptions of forms
    C_Client__Element* (*create)(C_Buffer& reader, C_Client__Form* form) = nullptr;
    ContainerKind container = ContainerKind::None;
    uint32_t traits = 0; // of ElementTrait
    WindowFrame frame = WindowFrame::None;
    const S_WidgetCommands* commands = nullptr; // of the server to one element
    bool measuresContent = false;               // MeasureContentSize knows how large it wants to be
};
inline constexpr S_ElementType kNoElementType{.frame = WindowFrame::Untouched}; // while an element is being made

} // namespace client
