// The connection to an X server, with the small questions that all parts of the back end ask. Only the display's own
// thread uses it. Of the whole system only this folder knows Xlib, whose macros would damage other code.
#pragma once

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

// Pixels of 32 bits as the windows have them: red, green and blue from the top down, perhaps below an alpha channel.
struct PixelFormat
{
    Visual* visual = nullptr; // null: the server has none
    int depth = 0;
    Colormap colours = 0;
    bool hasAlpha = false;
};

class Server
{
public:
    static std::unique_ptr<Server> Connect(const char* name); // null when nobody answers, or not with such pixels
    ~Server();
    Server(const Server&) = delete;
    Server& operator=(const Server&) = delete;

    Display* display = nullptr;
    int screen = 0;
    Window root = 0;
    Window helper = 0; // never shown: owns selections and receives data
    PixelFormat plain;
    PixelFormat withAlpha;

    Atom Name(const char* name);
    std::string NameOf(Atom atom);

    // --- Properties ---

    struct Property
    {
        Atom type = None;
        int format = 0;
        std::string bytes; // numbers of 32 bits take the size of a long
    };
    Property Read(Window window, Atom property, bool remove = false);
    std::vector<unsigned long> ReadNumbers(Window window, const char* property);
    void WriteNumbers(Window window, const char* property, Atom type, std::span<const unsigned long> numbers);
    void WriteNumbers(Window window, const char* property, Atom type, std::initializer_list<unsigned long> numbers)
    {
        WriteNumbers(window, property, type, std::span(numbers.begin(), numbers.size()));
    }
    void WriteText(Window window, const char* property, const char* type, const std::string& text);

    void Tell(Window window, const char* message, std::initializer_list<long> numbers);

    // --- The window manager ---

    bool HasManager() const;
    bool ManagerKnows(const char* feature);
    bool HasCompositor(); // which mixes windows that have an alpha channel
    // Speaks to the manager about a window, through the root.
    void Ask(Window window, const char* message, std::initializer_list<long> numbers);

    Time Now(); // on the server's clock

private:
    Server() = default;

    std::unordered_map<std::string, Atom> mNames;
};

// What the server refuses is no reason to end: windows of other programs may go at any time. This tells whether it
// happened.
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
