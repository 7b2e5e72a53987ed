/*
 * Opens the connection to the X server and wraps the requests that the back end shares. Connect
 * installs the error handlers, fetches the common atoms, chooses the pixel formats and creates the
 * hidden helper window; the other methods rely on that state. Name keeps each atom after its first
 * use, and properties, messages and selections are all addressed through it. Errors arrive later
 * than the requests that cause them and are merely counted, so ErrorWatch synchronizes with the
 * server before it compares the count.
 */
#include "platform/display/x11/server.h"

#include "platform/system/process.h"

#include <X11/Xatom.h>
#include <X11/extensions/shape.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>

namespace platform::x11 {

namespace {

// Xlib has one error handler for the whole process, so this counts the errors of all connections.
std::atomic<uint64_t> errorCount{0};

// Replaces Xlib's own handler, which would end the program. It must not send requests to the
// server; XGetErrorText does not need any. The environment variable is looked up at the first
// error only, and even an empty value turns the messages on.
int OnError(Display* display, XErrorEvent* error)
{
    ++errorCount;
    static const bool isShown = getenv("PLATFORM_X11_ERRORS") != nullptr;
    if (isShown) {
        char text[200];
        XGetErrorText(display, error->error_code, text, sizeof text);
        fprintf(stderr, "X server: %s, request %d.%d, resource %lx\n", text, error->request_code, error->minor_code,
                error->resourceid);
    }
    return 0;
}

// Names that every program needs before its first window appears. Asking for all of them at once needs only one answer
// of the server.
constexpr const char* kFirstNames[] = {
    "CLIPBOARD",
    "UTF8_STRING",
    "WM_DELETE_WINDOW",
    "WM_PROTOCOLS",
    "WM_STATE",
    "XdndAware",
    "XdndSelection",
    "_MOTIF_WM_HINTS",
    "_NET_ACTIVE_WINDOW",
    "_NET_CURRENT_DESKTOP",
    "_NET_SUPPORTED",
    "_NET_WM_ICON",
    "_NET_WM_MOVERESIZE",
    "_NET_WM_NAME",
    "_NET_WM_PID",
    "_NET_WM_PING",
    "_NET_WM_STATE",
    "_NET_WM_STATE_HIDDEN",
    "_NET_WM_STATE_MAXIMIZED_HORZ",
    "_NET_WM_STATE_MAXIMIZED_VERT",
    "_NET_WM_WINDOW_TYPE",
    "_NET_WM_WINDOW_TYPE_NORMAL",
    "_NET_WORKAREA",
    "_PLATFORM_TIME",
};

// The program cannot continue without a screen. Xlib itself would call exit, which destroys static objects while other
// threads use them.
int OnConnectionLost(Display*)
{
    fprintf(stderr, "The connection to the X server is lost.\n");
    EndProcess(1);
    return 0;
}

// Returns a format without a visual when the screen has no true colour visual with this depth and
// these masks.
PixelFormat FindFormat(Display* display, int screen, int depth)
{
    XVisualInfo wanted{};
    wanted.screen = screen;
    wanted.depth = depth;
    wanted.c_class = TrueColor;
    wanted.red_mask = 0xFF0000;
    wanted.green_mask = 0xFF00;
    wanted.blue_mask = 0xFF;
    constexpr long kAll = VisualScreenMask | VisualDepthMask | VisualClassMask | VisualRedMaskMask |
                          VisualGreenMaskMask | VisualBlueMaskMask;
    int count = 0;
    XVisualInfo* const found = XGetVisualInfo(display, kAll, &wanted, &count);
    if (!found)
        return {};
    // The default format shares the default colour map.
    const XVisualInfo* const usual = std::find_if(
        found, found + count, [&](const XVisualInfo& info) { return info.visual == DefaultVisual(display, screen); });
    // Without the default visual, the first match is taken. It needs a colour map of its own,
    // since a colour map belongs to one visual.
    PixelFormat format{usual != found + count ? usual->visual : found->visual, depth, 0, depth == 32};
    format.colours = usual != found + count
                         ? DefaultColormap(display, screen)
                         : XCreateColormap(display, RootWindow(display, screen), format.visual, AllocNone);
    // Frees only the list; the visual that the format points to belongs to the display.
    XFree(found);
    return format;
}

// XIfEvent calls this for queued events, and Xlib must not be called from here. Name only looks
// into its map, because Connect has already fetched this atom; the name must therefore stay in
// kFirstNames.
Bool IsTimeStamp(Display*, XEvent* event, XPointer server)
{
    Server& self = *reinterpret_cast<Server*>(server);
    return event->type == PropertyNotify && event->xproperty.window == self.helper &&
           event->xproperty.atom == self.Name("_PLATFORM_TIME");
}

} // namespace

// A null name makes Xlib use the DISPLAY variable. The display is stored in the object at once, so
// that the later return of null closes the connection through the destructor.
std::unique_ptr<Server> Server::Connect(const char* name)
{
    Display* const display = XOpenDisplay(name);
    if (!display)
        return nullptr;
    XSetErrorHandler(OnError);
    XSetIOErrorHandler(OnConnectionLost);
    std::unique_ptr<Server> server(new Server);
    server->display = display;
    server->screen = DefaultScreen(display);
    server->root = RootWindow(display, server->screen);
    Atom atoms[std::size(kFirstNames)];
    // With False, the server creates the names that it does not have yet, so each one gets an
    // atom.
    XInternAtoms(display, const_cast<char**>(kFirstNames), std::size(kFirstNames), False, atoms);
    for (size_t i = 0; i < std::size(kFirstNames); ++i)
        server->mNames[kFirstNames[i]] = atoms[i];
    server->plain = FindFormat(display, server->screen, 24);
    if (!server->plain.visual)
        return nullptr;
    // May lack a visual, which is no reason to fail; users of this format must check for that.
    server->withAlpha = FindFormat(display, server->screen, 32);
    server->helper = XCreateSimpleWindow(display, server->root, -10, -10, 1, 1, 0, 0, 0);
    // Now and the receiver's transfers in pieces depend on these events of the helper.
    XSelectInput(display, server->helper, PropertyChangeMask);
    XSelectInput(display, server->root, PropertyChangeMask | StructureNotifyMask);
    return server;
}

// The server then destroys what this connection created, such as the helper, the group leaders and
// the colour maps.
Server::~Server()
{
    XCloseDisplay(display);
}

// A new entry in the map starts as 0, which is no valid atom, so the server is asked once for each
// name.
Atom Server::Name(const char* name)
{
    Atom& atom = mNames[name];
    if (!atom)
        atom = XInternAtom(display, name, False);
    return atom;
}

// Returns an empty text for atom 0 and for an atom that the server does not know.
std::string Server::NameOf(Atom atom)
{
    char* const name = atom ? XGetAtomName(display, atom) : nullptr;
    const std::string copy = name ? name : "";
    if (name)
        XFree(name);
    return copy;
}

// --- Properties -----------------------------------------------------------------------------------------------------

Server::Property Server::Read(Window window, Atom property, bool remove)
{
    // Length and offset count units of 4 bytes, whatever the format: 0x40000 * 4 is 1 MiB. A
    // property of 2.5 MiB thus takes three rounds.
    constexpr long kWords = 0x40000; // a megabyte at a time
    Property result;
    long offset = 0;
    unsigned long rest = 0;
    do {
        unsigned long items = 0;
        unsigned char* data = nullptr;
        // The server removes the property when its last part is read.
        if (XGetWindowProperty(display, window, property, offset, kWords, remove, AnyPropertyType, &result.type,
                               &result.format, &items, &rest, &data) != Success)
            return {};
        // Xlib stores each item of format 32 as a long, so where a long has 8 bytes, 3 items take
        // 24. A missing property has format 0 and adds nothing.
        const size_t size = result.format == 32 ? sizeof(long) : static_cast<size_t>(result.format) / 8;
        result.bytes.append(reinterpret_cast<const char*>(data), items * size);
        XFree(data);
        offset += kWords;
    } while (rest > 0);
    return result;
}

// Gives an empty list when the property is missing or does not hold 32-bit items, so callers need
// not tell these cases apart.
std::vector<unsigned long> Server::ReadNumbers(Window window, const char* property)
{
    const Property found = Read(window, Name(property));
    if (found.format != 32)
        return {};
    const auto* numbers = reinterpret_cast<const unsigned long*>(found.bytes.data());
    return {numbers, numbers + found.bytes.size() / sizeof(long)};
}

// Xlib expects items of format 32 as longs, even where a long has 64 bits. The size is the number
// of items, not of bytes.
void Server::WriteNumbers(Window window, const char* property, Atom type, std::span<const unsigned long> numbers)
{
    XChangeProperty(display, window, Name(property), type, 32, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(numbers.data()), static_cast<int>(numbers.size()));
}

// The length is passed along, so zeros inside the text are kept and none is added at its end.
void Server::WriteText(Window window, const char* property, const char* type, const std::string& text)
{
    XChangeProperty(display, window, Name(property), Name(type), 8, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(text.data()), static_cast<int>(text.size()));
}

// A null shape removes the shape, while an empty region leaves nothing of the window for this
// kind. Coordinates must fit into the 16 bits of an XRectangle. YXBanded promises the server
// rectangles sorted in bands from top to bottom and from left to right, so the region must list
// them in that order.
void Server::SetShape(Window window, int kind, const Region* shape)
{
    if (!shape) {
        XShapeCombineMask(display, window, kind, 0, 0, None, ShapeSet);
        return;
    }
    std::vector<XRectangle> rects;
    for (const RECT rect : *shape)
        rects.push_back({static_cast<short>(rect.left), static_cast<short>(rect.top),
                         static_cast<unsigned short>(rect.right - rect.left),
                         static_cast<unsigned short>(rect.bottom - rect.top)});
    XShapeCombineRectangles(display, window, kind, 0, 0, rects.data(), static_cast<int>(rects.size()), ShapeSet,
                            YXBanded);
}

// Waits for the server's answer; the point is relative to the root window.
Server::Pointer Server::ReadPointer()
{
    Pointer result;
    Window unused = None;
    int unusedNumber = 0;
    XQueryPointer(display, root, &unused, &unused, &result.point.x, &result.point.y, &unusedNumber, &unusedNumber,
                  &result.modifiers);
    return result;
}

// --- The window manager ---------------------------------------------------------------------------------------------

bool Server::HasManager() const
{
    // The server lets only one program at a time select SubstructureRedirectMask on the root
    // window, and that is the window manager.
    XWindowAttributes attributes;
    return XGetWindowAttributes(display, root, &attributes) && attributes.all_event_masks & SubstructureRedirectMask;
}

// Reads the list anew each time, so a change of manager is noticed at the cost of a wait for the
// server. Without the list, the answer is false.
bool Server::ManagerKnows(const char* feature)
{
    const std::vector<unsigned long> known = ReadNumbers(root, "_NET_SUPPORTED");
    return std::find(known.begin(), known.end(), Name(feature)) != known.end();
}

bool Server::HasCompositor()
{
    // A compositor owns the selection named after its screen, for example _NET_WM_CM_S0 for screen
    // 0.
    const std::string selection = "_NET_WM_CM_S" + std::to_string(screen);
    return XGetSelectionOwner(display, Name(selection.c_str())) != None;
}

namespace {

// Takes at most five numbers, the room in data.l; those left out stay 0.
XEvent MessageAbout(Window window, Atom message, std::initializer_list<long> numbers)
{
    XEvent event{};
    event.xclient.type = ClientMessage;
    event.xclient.window = window;
    event.xclient.message_type = message;
    event.xclient.format = 32;
    std::copy(numbers.begin(), numbers.end(), event.xclient.data.l);
    return event;
}

} // namespace

// With an empty event mask, the server delivers the message to the program that created the
// window.
void Server::SendClientMessage(Window window, const char* message, std::initializer_list<long> numbers)
{
    XEvent event = MessageAbout(window, Name(message), numbers);
    XSendEvent(display, window, False, NoEventMask, &event);
}

// The event names the window but goes to the root, where the mask reaches the manager.
void Server::Ask(Window window, const char* message, std::initializer_list<long> numbers)
{
    XEvent event = MessageAbout(window, Name(message), numbers);
    XSendEvent(display, root, False, SubstructureRedirectMask | SubstructureNotifyMask, &event);
}

// With other managers, nothing would happen when the user clicks the button of such a window in the list of windows.
bool Server::LeadsToModal()
{
    // This property holds a window of the manager that carries its name. Without it, the name
    // stays empty and the answer is false.
    const std::vector<unsigned long> manager = ReadNumbers(root, "_NET_SUPPORTING_WM_CHECK");
    const std::string name = manager.empty() ? "" : Read(manager[0], Name("_NET_WM_NAME")).bytes;
    return name == "Openbox" || name == "Xfwm4";
}

// Created at the first request for a group and kept until the connection closes, so the same
// number gives the same window.
Window Server::GroupLeader(unsigned group)
{
    Window& leader = mGroupLeaders[group];
    if (!leader)
        leader = XCreateSimpleWindow(display, root, -10, -10, 1, 1, 0, 0, 0);
    return leader;
}

// Waits for the server. Even a write of no items creates the event, provided that the helper still
// selects PropertyChangeMask; without it, this would wait forever.
Time Server::Now()
{
    // Changing a property creates an event with the current time.
    XChangeProperty(display, helper, Name("_PLATFORM_TIME"), XA_INTEGER, 32, PropModeReplace, nullptr, 0);
    XEvent event;
    // Takes only the matching event out of the queue; the others stay there in their order.
    XIfEvent(display, &event, IsTimeStamp, reinterpret_cast<XPointer>(this));
    return event.xproperty.time;
}

// --- Errors ---------------------------------------------------------------------------------------------------------

ErrorWatch::ErrorWatch(Display* display)
    : mDisplay(display)
{
    // Errors of earlier requests must arrive before the count is taken, or they would be blamed on
    // the watched ones.
    XSync(display, False);
    mBefore = errorCount;
}

// Tells of errors since the constructor, on any connection of the process. After the
// synchronization, the errors of all requests sent so far have been counted.
bool ErrorWatch::SawError()
{
    XSync(mDisplay, False);
    return errorCount != mBefore;
}

} // namespace platform::x11
