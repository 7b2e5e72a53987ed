// The interface to a screen. A back end shows the pictures of top-level windows and reports the user's input. There are
// two: `memory` for tests and pictures, and `x11` for a real screen. The code that owns the windows is the listener.
#pragma once

#include "platform/draw/region.h"
#include "platform/system/types.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

enum class DisplayWindowKind {
    Normal,
    Popup,  // a menu or drop-down, which is never moved by the window manager and never gets the display's focus
    Layered // its picture has an alpha channel, premultiplied
};
enum class MouseButton { Left, Right, Middle, Back, Forward };
enum class ShownState { Normal, Minimised, Maximised };

// How a screen treats a window. All of it may change while the window exists.
struct WindowTraits
{
    bool topmost = false;       // above all windows without this flag
    bool tool = false;          // left out of lists of windows
    bool sizable = false;       // the user can change its size
    bool passive = false;       // it never gets the display's focus
    bool modal = false;         // the user can't work in its owner before he has answered it
    bool modalForGroup = false; // nor in any other window of its group
    DWORD group = 0;            // its thread, or 0 above a modal window
    bool letsMouseThrough = false;

    friend bool operator==(const WindowTraits&, const WindowTraits&) = default;
};

// Data for other programs, by MIME type: plain text, "text/rtf", "image/png", "text/uri-list". The bytes are only
// fetched when they are needed, on any thread.
inline constexpr char kPlainText[] = "text/plain;charset=utf-8";
// A file that its source only creates when it is read. The data is its name, a zero and its content.
inline constexpr char kNewFile[] = "application/x-new-file";
struct DataOffer
{
    std::vector<std::string> types; // the best type comes first
    std::function<std::string(const std::string& type)> read;
};
enum class DragStep { Enter, Move, Leave, Drop };

// An icon in the desktop's notification area.
struct TrayIcon
{
    HICON icon = 0;
    std::u16string tip;
    std::function<void(MouseButton button, bool down)> onButton; // called on any thread
};

// A message that the desktop shows beside the user's work for a while.
enum class BalloonEnd { Closed, Expired, Clicked };
struct Balloon
{
    std::u16string title;
    std::u16string text;
    HICON icon = 0;
    int milliseconds = 0;
    std::function<void(BalloonEnd end)> onEnd; // called on any thread
};

// A window with its current place on the screen.
struct ShownWindow
{
    HWND window = 0;
    RECT rect;
    Region shape; // the visible part of the rectangle, in the window's coordinates
    bool hasAlpha = false;
};

// A part of a window's picture was moved, for example by scrolling.
struct PictureMove
{
    RECT from;
    POINT by;
    unsigned number; // counts the moves of this window, from 1

    RECT To() const { return Moved(from, by.x, by.y); }
    // Returns where the moved part of an area is now.
    Region Carried(Region area) const
    {
        area.Intersect(from);
        area.Offset(by.x, by.y);
        return area;
    }
};

// These are called on any thread, while the back end holds no lock. All points are screen coordinates.
class DisplayListener
{
public:
    virtual ~DisplayListener() = default;

    // Reports the window under the pointer; 0: none, because a window of another program covers it, or the manager
    // hides it. Until the first call, the order of the windows decides.
    virtual void OnPointerOver(HWND /*window*/) {}
    virtual void OnMouseMove(POINT point) = 0; // also called once when the pointer has left the program's windows
    virtual void OnMouseButton(MouseButton button, bool down, POINT point) = 0;
    virtual void OnMouseWheel(int delta, POINT point) = 0; // 120 for each notch; up is positive
    // `text` is what the key types. It may be empty for Enter, Tab, Backspace and Escape, and with Ctrl. An input
    // method reports text without a key (key 0). A release is "repeated" when the key was released while another
    // program had the keyboard.
    virtual void OnKey(int virtualKey, bool down, std::u16string_view text, bool repeated) = 0;
    // Called before a key when the locks differ from what the earlier keys have set.
    virtual void OnLocks(bool /*capsLock*/, bool /*numLock*/) {}
    virtual void OnCloseRequest(HWND window) = 0;
    // The window manager has moved the window, and the program must follow. `known` is the last place that the program
    // and the display agreed on. When the program has set a newer place since, it ignores this call, because the
    // display will get that place.
    virtual void OnPlaced(HWND window, const RECT& known, const RECT& rect) = 0;
    virtual void OnStateChanged(HWND /*window*/, ShownState /*known*/, ShownState /*state*/) {}
    virtual void OnFocusChanged(HWND window) = 0; // the display's focus; 0: another program has it
    virtual void OnMonitorsChanged() = 0;         // called after SetMonitors
    // Another program drags data over the windows. Returns the effect that dropping it here would have: 0 none, 1 copy,
    // 2 move, 4 link.
    virtual DWORD OnDrag(DragStep /*step*/, POINT /*point*/, const DataOffer& /*data*/, DWORD /*allowed*/) { return 0; }

    // --- Questions of the display ---

    virtual std::vector<ShownWindow> ShownWindows() = 0; // from the bottom up
    // Copies the pixels of an area, which is given in the window's coordinates: rows of 32 bits, `stride` bytes apart.
    // Pixels outside of the window are not changed. The caret belongs on the screen, but not into pictures that
    // programs read from it. Returns false when the window no longer exists.
    virtual bool ReadPicture(HWND window, const RECT& area, uint32_t* pixels, ptrdiff_t stride, bool withCaret) = 0;
    virtual POINT CaretIn(HWND /*window*/) { return {}; } // the lower end of the caret, in the window's coordinates
    // Returns how many PictureMoves the window had so far, including those that the display does not know yet.
    virtual unsigned CountMoves(HWND /*window*/) { return 0; }
};

class DisplayBackEnd
{
public:
    virtual ~DisplayBackEnd() = default;

    // Called once, before anything else.
    virtual void SetListener(DisplayListener* listener) = 0;

    // The rectangle is that of the whole window, because windows draw their own frames.
    virtual void Create(HWND window, DisplayWindowKind kind, HWND owner, const RECT& rect) = 0;
    virtual void Destroy(HWND window) = 0;
    virtual void Place(HWND window, const RECT& rect) = 0;
    virtual void Restack(HWND window, HWND above) = 0; // puts it directly below `above`; 0: on top
    virtual void Show(HWND window, bool visible) = 0;
    // Gives it the display's focus. While the user works in another program, the window only shows that it wants
    // attention.
    virtual void Activate(HWND window) = 0;
    // The manager keeps a window above its owner, and on the same workspace. 0: it has none.
    virtual void SetOwner(HWND /*window*/, HWND /*owner*/) {}
    virtual void SetTraits(HWND /*window*/, const WindowTraits& /*traits*/) {}
    virtual void SetState(HWND /*window*/, ShownState /*state*/) {} // also works for hidden windows
    virtual void SetTitle(HWND window, std::u16string_view title) = 0;
    virtual void SetIcon(HWND window, HICON icon) = 0;
    virtual void SetShape(HWND window, const Region* shape) = 0; // null: the whole rectangle

    // The window's picture has changed in that area. The back end gets the pixels from its listener.
    virtual void Present(HWND window, const Region& area) = 0;
    // Moves the pixels that the back end already has. Returns false when it cannot; the caller then presents the area.
    virtual bool Move(HWND /*window*/, const PictureMove& /*move*/) { return false; }

    virtual void SetCursor(HCURSOR cursor) = 0; // 0: none
    // From now on all mouse events are reported, also those over other programs' windows. Window 0 ends this.
    virtual void Capture(HWND /*window*/) {}
    // The user has begun to drag the window by its title. The window manager moves it, so that it can snap the window
    // to edges, for example. The release of the button is reported when the window has its final place. Returns false
    // when the program must move the window itself.
    virtual bool LetUserMove(HWND /*window*/, POINT /*pressed*/) { return false; }
    virtual void Beep(int pitch, int milliseconds) = 0; // pitch in hertz; -1: as set by the user

    // Icons are named by a window and a number. Without a notification area, they wait for one. Null: removes the icon.
    virtual void ShowTrayIcon(HWND /*window*/, UINT /*number*/, const TrayIcon* /*icon*/) {}
    virtual void ShowBalloon(HWND /*window*/, UINT /*number*/, const Balloon& /*balloon*/) {}

    // Data exchange with other programs. Back ends without it keep these defaults.
    // Null: this program no longer has data.
    virtual void OwnClipboard(std::shared_ptr<const DataOffer> /*data*/) {}
    virtual std::shared_ptr<const DataOffer> ForeignClipboard() { return nullptr; } // null while this program owns it
    // Returns when the drag has ended: the effect of the drop, or 0 when nothing was dropped.
    virtual DWORD Drag(const DataOffer& /*data*/, DWORD /*allowed*/) { return 0; }

    // --- Guests: helper programs that show their content inside of a window ---

    // The name of the display on which guests find their place; empty: the display supports none.
    virtual std::string GuestDisplay() { return {}; }
    // Makes a place for a guest and passes its number to onReady, on any thread. `guest` is one of the program's
    // windows, at any depth.
    virtual void AddGuest(HWND /*guest*/, std::function<void(unsigned long place)> /*onReady*/) {}
    // Sets the guest's rectangle in its top-level window, the visible part of it, and whether the mouse is for the
    // guest.
    virtual void PlaceGuest(HWND /*guest*/, HWND /*top*/, const RECT& /*rect*/, const Region& /*seen*/,
                            bool /*takesMouse*/)
    {
    }
    // This guest gets the keys while its top-level window has the focus and the program has not captured the mouse. 0:
    // no guest gets them.
    virtual void FocusGuest(HWND /*guest*/) {}
    virtual void RemoveGuest(HWND /*guest*/) {}
};

// Replaces the back end; null, and the default, is `memory`. Allowed only before the first window is created, or
// between tests.
void SetDisplay(std::shared_ptr<DisplayBackEnd> display);
DisplayBackEnd& GetDisplay();

// The code that owns the windows registers here once. All back ends report to it.
void SetDisplayListener(DisplayListener* listener);

// Draws the screen as it is now: the desktop's colour, and the windows from the bottom up. The upper left corner of
// `area` becomes (0, 0) in the target. Drawing contexts of the screen read this, without the caret.
class Surface;
void ComposeDesktop(Surface& target, const RECT& area, bool withCaret);

} // namespace platform
