/*
 * Plays the source of a drag by the XDND protocol, with its extension for direct saving. The
 * file's name goes into a property of a window of its own, and messages then lead the target
 * through entering, moving and dropping. The target replaces the name by the address where it
 * wants the file, and asks for the selection. Only then is the content written and success
 * reported. Messages and answers take turns, so the loop must go on until the target says that it
 * has finished.
 */
#include "attachment_giver.h"

#include <X11/Xatom.h>
#include <X11/Xlib.h>

#include <fstream>
#include <initializer_list>

namespace platform {

namespace {

std::string PathOf(const std::string& address)
{
    std::string path;
    for (size_t i = std::string("file://").size(); i < address.size(); ++i)
        path +=
            address[i] == '%' ? static_cast<char>(std::stoi(address.substr((i += 2) - 1, 2), nullptr, 16)) : address[i];
    return path;
}

} // namespace

std::string DropAttachment(const std::string& server, int x, int y, const std::string& name, const std::string& content)
{
    Display* const display = XOpenDisplay(server.c_str());
    const Window root = DefaultRootWindow(display);
    // This window is never shown. It owns the selection and carries the property through which
    // name and address are exchanged.
    const Window own = XCreateSimpleWindow(display, root, 0, 0, 1, 1, 0, 0, 0);
    const auto atom = [=](const char* text) { return XInternAtom(display, text, False); };
    const Atom saving = atom("XdndDirectSave0");
    const auto write = [=](Window window, Atom property, const std::string& text) {
        XChangeProperty(display, window, property, atom("text/plain"), 8, PropModeReplace,
                        reinterpret_cast<const unsigned char*>(text.data()), static_cast<int>(text.size()));
    };
    // The name must be there before the first message, since the target may read it as soon as the
    // drag enters.
    write(own, saving, name);
    XSetSelectionOwner(display, atom("XdndSelection"), own, CurrentTime);

    Window target = None;
    int ignored = 0;
    // Translating from the root window to itself leaves the point as it is, but also yields the
    // root's child at that point.
    XTranslateCoordinates(display, root, root, x, y, &ignored, &ignored, &target);
    const auto send = [=](const char* what, std::initializer_list<long> numbers) {
        XEvent event{};
        event.xclient.type = ClientMessage;
        event.xclient.window = target;
        event.xclient.message_type = atom(what);
        event.xclient.format = 32;
        std::copy(numbers.begin(), numbers.end(), event.xclient.data.l);
        XSendEvent(display, target, False, NoEventMask, &event);
    };
    const long self = static_cast<long>(own);
    // The highest byte holds the protocol's version, 5. Its lowest bit stays 0, which says that
    // the types offered fit into the three numbers that follow.
    send("XdndEnter", {self, 5L << 24, static_cast<long>(saving), 0, 0});
    // The point is packed into one number: x = 2 and y = 3 give 131075.
    send("XdndPosition", {self, 0, x << 16 | y, CurrentTime, static_cast<long>(atom("XdndActionCopy"))});

    std::string path;
    for (;;) {
        XEvent event;
        XNextEvent(display, &event);
        if (event.type == ClientMessage && event.xclient.message_type == atom("XdndStatus"))
            send("XdndDrop", {self, 0, CurrentTime, 0, 0});
        if (event.type == ClientMessage && event.xclient.message_type == atom("XdndFinished"))
            break;
        if (event.type != SelectionRequest)
            continue;
        Atom type = None;
        int format = 0;
        unsigned long length = 0, rest = 0;
        unsigned char* bytes = nullptr;
        // Read only now, because by its request the target says that the address has replaced the
        // name. The limit counts units of four bytes, so 4000 bytes are read at most.
        XGetWindowProperty(display, own, saving, 0, 1000, False, AnyPropertyType, &type, &format, &length, &rest,
                           &bytes);
        path = PathOf(std::string(reinterpret_cast<char*>(bytes), length));
        XFree(bytes);
        // The temporary stream closes at the end of this statement, so the file is complete before
        // the target hears of it.
        std::ofstream(path) << content;
        const XSelectionRequestEvent& request = event.xselectionrequest;
        write(request.requestor, request.property, "S"); // saved
        XEvent answer{};
        answer.xselection = {
            SelectionNotify,  0,           False, display, request.requestor, request.selection, request.target,
            request.property, request.time};
        XSendEvent(display, request.requestor, False, NoEventMask, &answer);
    }
    XCloseDisplay(display);
    return path;
}

} // namespace platform
