#include "platform/display/other_windows.h"

#include <X11/Xatom.h>
#include <X11/Xlib.h>

#include <cstring>
#include <memory>
#include <string>
#include <vector>

namespace platform {

namespace {

struct Closer
{
    void operator()(Display* display) const { XCloseDisplay(display); }
};

// Returns nothing when the window does not have that property.
template <class Item> std::vector<Item> ReadList(Display* display, Window window, const char* name)
{
    constexpr long kLongest = 0x10000;
    Atom type = 0;
    int format = 0;
    unsigned long count = 0, left = 0;
    unsigned char* data = nullptr;
    XGetWindowProperty(display, window, XInternAtom(display, name, False), 0, kLongest, False, AnyPropertyType, &type,
                       &format, &count, &left, &data);
    std::vector<Item> items;
    if (data && format == (sizeof(Item) == 1 ? 8 : 32))
        items.assign(reinterpret_cast<Item*>(data), reinterpret_cast<Item*>(data) + count);
    if (data)
        XFree(data);
    return items;
}

} // namespace

int CloseOtherWindows(std::string_view wordsInTitle)
{
    // It uses a connection of its own, because the other one belongs to the display's thread.
    const std::unique_ptr<Display, Closer> display(XOpenDisplay(nullptr));
    if (!display)
        return 0;
    // Other programs may close their windows at any time, which causes errors that do not matter.
    const XErrorHandler former = XSetErrorHandler([](Display*, XErrorEvent*) { return 0; });
    const Window root = DefaultRootWindow(display.get());
    int found = 0;
    for (const Window window : ReadList<Window>(display.get(), root, "_NET_CLIENT_LIST")) {
        const std::vector<char> title = ReadList<char>(display.get(), window, "_NET_WM_NAME");
        if (std::string_view(title.data(), title.size()).find(wordsInTitle) == std::string_view::npos)
            continue;
        XEvent event{};
        event.xclient.type = ClientMessage;
        event.xclient.window = window;
        event.xclient.message_type = XInternAtom(display.get(), "_NET_CLOSE_WINDOW", False);
        event.xclient.format = 32;
        event.xclient.data.l[1] = 1; // means that an application asks
        XSendEvent(display.get(), root, False, SubstructureRedirectMask | SubstructureNotifyMask, &event);
        ++found;
    }
    XSync(display.get(), False);
    XSetErrorHandler(former);
    return found;
}

} // namespace platform
