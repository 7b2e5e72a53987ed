/*
 * Acts as the clipboard manager for a single handover. It claims the manager's selection, tells
 * the caller, and waits for a program's request. It then fetches the clipboard from that program
 * in several formats at once, keeps the UTF-8 text, and answers. Any other target than
 * SAVE_TARGETS is answered too, but yields an empty text.
 */
#include "clipboard_manager.h"

#include <X11/Xatom.h>
#include <X11/Xlib.h>

namespace platform {

namespace {

// Events of other types that arrive before the awaited one are dropped.
XEvent WaitFor(Display* display, int type)
{
    XEvent event;
    do
        XNextEvent(display, &event);
    while (event.type != type);
    return event;
}

} // namespace

std::string TakeClipboardOver(const std::string& server, const std::function<void()>& isReady)
{
    Display* const display = XOpenDisplay(server.c_str());
    const Window window = XCreateSimpleWindow(display, DefaultRootWindow(display), 0, 0, 1, 1, 0, 0, 0);
    const auto name = [=](const char* text) { return XInternAtom(display, text, False); };
    XSetSelectionOwner(display, name("CLIPBOARD_MANAGER"), window, CurrentTime);
    // The server must have handled the claim before isReady runs, or a program started there might
    // find no manager.
    XSync(display, False);
    isReady();

    const XSelectionRequestEvent request = WaitFor(display, SelectionRequest).xselectionrequest;
    std::string text;
    if (request.target == name("SAVE_TARGETS")) {
        // Managers ask for all formats at once.
        const Atom place = name("TAKEN"), list = name("LIST");
        // Each format is followed by the property that receives it. Only the second pair's
        // property is read afterwards.
        const Atom pairs[] = {name("STRING"), name("OLD"), name("UTF8_STRING"), place};
        XChangeProperty(display, window, list, name("ATOM_PAIR"), 32, PropModeReplace,
                        reinterpret_cast<const unsigned char*>(pairs), 4);
        XConvertSelection(display, name("CLIPBOARD"), name("MULTIPLE"), list, window, request.time);
        // The owner sends this after it has written the properties, so they can be read from here
        // on.
        WaitFor(display, SelectionNotify);
        Atom type = None;
        int format = 0;
        unsigned long length = 0, rest = 0;
        unsigned char* bytes = nullptr;
        XGetWindowProperty(display, window, place, 0, 1000, False, AnyPropertyType, &type, &format, &length, &rest,
                           &bytes);
        text.assign(reinterpret_cast<char*>(bytes), length);
        XFree(bytes);
    }
    // The answer comes last, since the program may end once it has it, and its clipboard would be
    // gone.
    XEvent answer{};
    answer.xselection = {
        SelectionNotify,  0,           False, display, request.requestor, request.selection, request.target,
        request.property, request.time};
    XSendEvent(display, request.requestor, False, NoEventMask, &answer);
    XCloseDisplay(display);
    return text;
}

} // namespace platform
