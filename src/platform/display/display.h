// The seam to a screen: a back end shows the pictures of top-level windows and reports what the person does. Two exist:
// `memory` for tests and pictures, `x11` for a real screen. Whoever owns the windows listens.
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
    Popup,  // a menu or drop-down: stands where it is put, never gets the display's focus
    Layered // its picture has an alpha channel, premultiplied
};
enum class MouseButton { Left, Right, Middle, Back, Forward };
enum class ShownState { Normal, Minimised, Maximised };

// How a screen treats a window. All of it may change while the window lives.
struct WindowManners
{
    bool topmost = false; // above all windows that are not
    bool tool = false;    // left out of lists of windows
    bool sizable = false; // by the person
    bool passive = false; // never gets the display's focus
    bool letsMouseThrough = false;

    friend bool operator==(const WindowManners&, const WindowManners&) = default;
};

// Data that travels between programs, by MIME type: plain text, "text/rtf", "image/png", "text/uri-list".
// The bytes are fetched when somebody wants them, on any thread.
inline constexpr char kPlainText[] = "text/plain;charset=utf-8";
// A file that is made only when somebody reads it: its name, a zero, its bytes.
inline constexpr char kNewFile[] = "application/x-new-file";
struct DataOffer
{
    std::vector<std::string> types; // the best first
    std::function<std::string(const std::string& type)> read;
};
enum class DragStep { Enter, Move, Leave, Drop };

// One window as it lies on the screen.
struct ShownWindow
{
    HWND window = 0;
    RECT rect;
    Region shape; // what of it is there, in its own coordinates
    bool hasAlpha = false;
};

// What stood in one part of a window's picture now stands somewhere else. Scrolling does that.
struct PictureMove
{
    RECT from;
    POINT by;
    unsigned number; // of the moves of this window, from 1

    RECT To() const { return Moved(from, by.x, by.y); }
    // Where an area has come to, as far as it was moved.
    Region Carried(Region area) const
    {
        area.Intersect(from);
        area.Offset(by.x, by.y);
        return area;
    }
};

// Called on any thread while the back end holds no lock. All points are on the screen.
class DisplayListener
{
public:
    virtual ~DisplayListener() = default;

    // Which window lies under the pointer, 0 for none: other programs may lie in between, or a manager hides a window.
    // Until the first call the windows' own order decides.
    virtual void OnPointerOver(HWND /*window*/) {}
    virtual void OnMouseMove(POINT point) = 0; // also once when the pointer has left the program's windows
    virtual void OnMouseButton(MouseButton button, bool down, POINT point) = 0;
    virtual void OnMouseWheel(int delta, POINT point) = 0; // 120 a notch, up is positive
    // Text is what the key types; for Enter, Tab, Backspace, Escape and with Ctrl it may be empty. An input method
    // reports text without a key (key 0). A release is "repeated" when the key came up unseen, for another program.
    virtual void OnKey(int virtualKey, bool down, std::u16string_view text, bool repeated) = 0;
    virtual void OnLocks(bool /*capsLock*/, bool /*numLock*/) {
    } // before a key, when they are not what the keys so far make them
    virtual void OnCloseRequest(HWND window) = 0;
    // By the window manager; the program follows. `known` is what the display last heard of the program or told it:
    // when the program has something newer to say, that counts, and the display will hear of it.
    virtual void OnPlaced(HWND window, const RECT& known, const RECT& rect) = 0;
    virtual void OnStateChanged(HWND /*window*/, ShownState /*known*/, ShownState /*state*/) {}
    virtual void OnFocusChanged(HWND window) = 0; // of the display; 0: another program has it
    virtual void OnMonitorsChanged() = 0;         // after SetMonitors
    // Another program drags something over the windows. Answers the effect that a drop would have here: 0 none, 1 copy,
    // 2 move, 4 link.
    virtual DWORD OnDrag(DragStep /*step*/, POINT /*point*/, const DataOffer& /*data*/, DWORD /*allowed*/) { return 0; }

    // --- What a display asks ---

    virtual std::vector<ShownWindow> ShownWindows() = 0; // from the bottom up
    // The pixels of a window: rows of 32 bits, `stride` bytes apart, for an area in the window's own coordinates. What
    // lies outside of the window stays untouched. With overlays (caret, rubber bands) for showing, without them for
    // reading the screen. False for a window that is gone.
    virtual bool ReadPicture(HWND window, const RECT& area, uint32_t* pixels, ptrdiff_t stride, bool withOverlays) = 0;
    virtual POINT CaretIn(HWND /*window*/) { return {}; } // its lower end, in the window's own coordinates
    // How often the picture was moved so far, whether the display knows it already or not.
    virtual unsigned CountMoves(HWND /*window*/) { return 0; }
};

class DisplayBackEnd
{
public:
    virtual ~DisplayBackEnd() = default;

    // Once, before anything else.
    virtual void SetListener(DisplayListener* listener) = 0;

    // Windows have no decoration but their own; the rectangle is all of it.
    virtual void Create(HWND window, DisplayWindowKind kind, HWND owner, const RECT& rect) = 0;
    virtual void Destroy(HWND window) = 0;
    virtual void Place(HWND window, const RECT& rect) = 0;
    virtual void Restack(HWND window, HWND above) = 0; // directly below that window; 0: on top
    virtual void Show(HWND window, bool visible) = 0;
    virtual void Activate(HWND window) = 0; // give it the display's focus
    virtual void SetManners(HWND /*window*/, const WindowManners& /*manners*/) {}
    virtual void SetState(HWND /*window*/, ShownState /*state*/) {} // of a hidden window, too
    virtual void SetTitle(HWND window, std::u16string_view title) = 0;
    virtual void SetIcon(HWND window, HICON icon) = 0;
    virtual void SetShape(HWND window, const Region* shape) = 0; // null: the whole rectangle

    // That area of the window's picture changed; the back end fetches the pixels from its listener.
    virtual void Present(HWND window, const Region& area) = 0;
    // Does the same with the pixels that it has already. False when it cannot: then that area is presented.
    virtual bool Move(HWND /*window*/, const PictureMove& /*move*/) { return false; }

    virtual void SetCursor(HCURSOR cursor) = 0; // 0: none
    // All that the mouse does is reported, also over other programs' windows, until window 0 is named.
    virtual void Capture(HWND /*window*/) {}
    // The person drags the window by its title, and the desktop moves it: its edges catch windows, say. The release of
    // the button is reported when the window has arrived. False: the program moves the window itself.
    virtual bool LetPersonMove(HWND /*window*/, POINT /*pressed*/) { return false; }
    virtual void SetPointer(POINT point) = 0;
    virtual void Beep(int pitch, int milliseconds) = 0; // in hertz; -1: as the user has set it

    // Data exchange with other programs. A back end without one knows no other programs.
    virtual void OwnClipboard(std::shared_ptr<const DataOffer> /*data*/) {}         // null: given up
    virtual std::shared_ptr<const DataOffer> ForeignClipboard() { return nullptr; } // null while this program owns it
    // Modal: answers the effect when the person has dropped the data, 0 when not.
    virtual DWORD Drag(const DataOffer& /*data*/, DWORD /*allowed*/) { return 0; }

    // --- Guests: helper programs that show something inside of a window ---

    // On which display they find their place; empty: there is none for them.
    virtual std::string GuestDisplay() { return {}; }
    // Hears, on any thread, the number of that place. The guest is one of the program's windows, at any depth.
    virtual void WelcomeGuest(HWND /*guest*/, std::function<void(unsigned long place)> /*onReady*/) {}
    // Where it lies in its top-level window, what of it is seen, and whether the mouse is for it.
    virtual void PlaceGuest(HWND /*guest*/, HWND /*top*/, const RECT& /*rect*/, const Region& /*seen*/,
                            bool /*takesMouse*/)
    {
    }
    // It gets the keys while its window is in front and the program does not hold the mouse; 0: none does.
    virtual void FocusGuest(HWND /*guest*/) {}
    virtual void DismissGuest(HWND /*guest*/) {}
};

// Replaces the back end; null, or no call, means `memory`. Only before the first window is made, or between tests.
void SetDisplay(std::shared_ptr<DisplayBackEnd> display);
DisplayBackEnd& GetDisplay();

// Whoever owns the windows registers once. Every back end reports there.
void SetDisplayListener(DisplayListener* listener);

// The screen as it lies there: windows from the bottom up over the desktop's colour. The area's corner comes to (0, 0)
// of the target. Every context of the screen reads this, without overlays.
class Surface;
void ComposeDesktop(Surface& target, const RECT& area, bool withOverlays);

} // namespace platform
