// The connection to an X server, with simple operations that all parts of the back end use. It is used by one thread at
// a time. Xlib may only be included in this folder, because its macros would break other code.
#pragma once

#include "platform/draw/region.h"
#include "platform/system/types.h"

#include <X11/Xlib.h>
#include <X11/Xutil.h>

#include <initializer_list>
#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

namespace platform::x11 {

// Pixels of 32 bits: red, green and blue from the higher to the lower bits, and above them an alpha channel if there is
// one.
struct PixelFormat
{
    Visual* visual = nullptr; // null: the server does not have this format
    int depth = 0;
    Colormap colours = 0;
    bool hasAlpha = false;
};

class Server
{
public:
    // Null when there is no connection or no format for the pixels.
    static std::unique_ptr<Server> Connect(const char* name);
    ~Server();
    Server(const Server&) = delete;
    Server& operator=(const Server&) = delete;

    Display* display = nullptr;
    int screen = 0;
    Window root = 0;
    Window helper = 0; // never shown; owns selections and receives data
    PixelFormat plain;
    PixelFormat withAlpha;

    Atom Name(const char* name);
    std::string NameOf(Atom atom);

    // --- Properties ---

    struct Property
    {
        Atom type = None;
        int format = 0;
        std::string bytes; // each 32-bit number takes the size of a long
    };
    Property Read(Window window, Atom property, bool remove = false);
    std::vector<unsigned long> ReadNumbers(Window window, const char* property);
    void WriteNumbers(Window window, const char* property, Atom type, std::span<const unsigned long> numbers);
    void WriteNumbers(Window window, const char* property, Atom type, std::initializer_list<unsigned long> numbers)
    {
        WriteNumbers(window, property, type, std::span(numbers.begin(), numbers.size()));
    }
    void WriteText(Window window, const char* property, const char* type, const std::string& text);

    void SendClientMessage(Window window, const char* message, std::initializer_list<long> numbers);

    // The kind is ShapeBounding for the visible part of the window, or ShapeInput for the part that gets the mouse.
    void SetShape(Window window, int kind, const Region* shape); // null: the whole window

    struct Pointer
    {
        POINT point;
        unsigned modifiers = 0; // keys and mouse buttons that are pressed
    };
    Pointer ReadPointer();

    // --- The window manager ---

    bool HasManager() const;
    bool ManagerKnows(const char* feature);
    bool HasCompositor(); // a compositor shows windows with an alpha channel
    // Sends the manager a message about a window, through the root window.
    void Ask(Window window, const char* message, std::initializer_list<long> numbers);

    // Returns true when the manager leads from a window that takes no keyboard to the modal one of its group.
    bool LeadsToModal();
    // The hidden window that stands for a group of windows.
    Window GroupLeader(unsigned group);

    Time Now(); // the current time of the server's clock

private:
    Server() = default;

    std::unordered_map<std::string, Atom> mNames;
    std::unordered_map<unsigned, Window> mGroupLeaders;
};

// Errors of the server do not end the program, because windows of other programs may disappear at any time. This class
// tells whether an error has happened.
class ErrorWatch
{
public:
    explicit ErrorWatch(Display* display);
    bool SawError(); // waits for the server

private:
    Display* mDisplay;
    uint64_t mBefore;
};

} // namespace platform::x11
