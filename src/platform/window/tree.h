// Internal: the window objects, and the lock that guards the tree and the queues. The lock is only held for single
// operations, never while client code runs. A pointer to a Window is only valid while the lock is held. After a call
// into client code, the window must be looked up again by its handle.
#pragma once

#include "platform/display/display.h"
#include "platform/draw/surface.h"
#include "platform/system/biased_lock.h"
#include "platform/system/handles.h"
#include "platform/window/child_map.h"
#include "platform/window/messages.h"
#include "platform/window/painting.h"
#include "platform/window/scrolling.h"
#include "platform/window/window.h"

#include <algorithm>
#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace platform {

class ThreadQueue;

struct WindowClass
{
    std::u16string name; // in the letter case of its registration
    WORD atom = 0;
    UINT style = CS_DBLCLKS;
    WNDPROC procedure = DefWindowProc;
    HBRUSH background = 0;
    HCURSOR cursor = 0;
    HICON icon = 0;
};

// The data of a top-level window. Contexts keep it alive, so that drawing after the window's destruction does no harm.
class TopLevel : public DamageListener
{
public:
    TopLevel(HWND window, int width, int height)
        : window(window)
        , surface(std::make_shared<Surface>(Side(width), Side(height)))
    {
    }

    void Resize(int width, int height) { surface->Resize(Side(width), Side(height)); }

    void OnDrawn(const RECT& rect) override;
    void AddDamage(const RECT& rect);
    // Must be called before the pixels are moved. Needs the tree lock.
    void AddMove(const RECT& from, POINT by);
    // Lets the display move its pixels before the remaining areas are painted.
    void SendMoves();
    struct Changes
    {
        std::vector<PictureMove> moves; // happen before the damaged area is drawn
        Region damage;
    };
    Changes TakeChanges();
    unsigned CountMoves() const { return mMoveCount; }

    const HWND window;
    const std::shared_ptr<Surface> surface;
    std::atomic<bool> damaged{false};

    // Guarded by the tree lock.
    RECT caret;
    HICON smallIcon = 0;
    HICON bigIcon = 0;
    // Place and state as they were last exchanged with the display. When a window manager changes them, the window must
    // follow.
    RECT shownPlace;
    ShownState shownState = ShownState::Normal;
    bool followsPlace = false;
    bool followsState = false;
    HWND keptWith = 0;     // stands for the owner on the display
    bool hasAlpha = false; // its pixels come from UpdateLayeredWindow
    bool shared = false;   // windows of several threads draw into its surface

private:
    static constexpr size_t kMostRects = 8;
    // When so many rectangles were merged, one rectangle around all of them is faster.
    static constexpr int kMostMerged = 100;
    // Parts of a window beyond this size have no pixels.
    static int Side(int length) { return std::clamp(length, 0, 8192); }

    void Announce();

    BiasedLock mLock;
    std::vector<RECT> mDamage;
    int mMerged = 0;
    std::vector<PictureMove> mMoves;
    std::atomic<unsigned> mMoveCount{0};
};

// The highest and the lowest of several siblings.
struct WindowList
{
    Window* top = nullptr;
    Window* bottom = nullptr;
};

struct Window
{
    HWND handle = 0;
    std::shared_ptr<const WindowClass> windowClass;
    WNDPROC procedure = nullptr;
    void* object = nullptr;  // belongs to the framework
    void* control = nullptr; // belongs to a built-in control
    DWORD style = 0;
    DWORD exStyle = 0;
    LONG_PTR id = 0;
    LONG_PTR userData = 0;
    std::u16string text;
    ThreadQueue* queue = nullptr;

    // `higher` is the sibling above this one, which is drawn later.
    Window* parent = nullptr;
    Window* higher = nullptr;
    Window* lower = nullptr;
    WindowList children;
    int childCount = 0;
    int64_t rank = 0; // increases from the lowest sibling to the highest
    HWND owner = 0;

    RECT rect;   // in the parent's client area, or on the screen for a top-level window; only PlaceWindow may change it
    RECT client; // relative to the window's corner

    Region update; // the area that must be painted, in client coordinates
    bool eraseDue = false;
    bool frameDue = false;
    bool internalPaint = false;
    HDC printTarget = 0;     // the target of the window's own contexts while its frame is drawn into a picture
    bool dirtyBelow = false; // a window inside of this one may need painting
    bool redrawOff = false;
    uint8_t changesWhileOff = 0; // number of changes in windows inside of this one; counted up to kManyChanges
    bool isBeingDestroyed = false;
    bool foreignBelow = false;  // has or had a child that belongs to another thread
    bool maximiseAgain = false; // was maximised before it was minimised
    // The lowest and the highest child that may need painting, itself or inside of it. Null: unknown, so all children
    // must be searched.
    Window* lowestDue = nullptr;
    Window* highestDue = nullptr;
    bool transparentBelow = false; // has or had a transparent child

    uint32_t focusedAt = 0; // the number of the change of the focus that came here last
    int paintsWithoutValidation = 0;
    std::shared_ptr<TopLevel> top; // only for top-level windows

    std::unique_ptr<SCROLLINFO[]> bars;         // horizontal and vertical; created on first use
    mutable std::unique_ptr<ChildMap> childMap; // created on first use
    std::unique_ptr<Region> shape;
    std::map<std::u16string, LONG_PTR, std::less<>> properties;
    RECT normalRect; // the rectangle to which a maximised or minimised window returns

    bool IsTopLevel() const { return !parent; }
    bool IsVisible() const { return style & WS_VISIBLE; }
    bool NeedsPaint() const { return !update.IsEmpty() || internalPaint; }
    int Width() const { return rect.right - rect.left; }
    int Height() const { return rect.bottom - rect.top; }
    RECT ClientArea() const { return {0, 0, client.right - client.left, client.bottom - client.top}; }
};

// The lock of the tree and the queues. It is recursive, and fast for the thread that has most of the windows.
class TreeLock
{
public:
    TreeLock() { sLock.lock(); }
    ~TreeLock() { sLock.unlock(); }
    TreeLock(const TreeLock&) = delete;
    TreeLock& operator=(const TreeLock&) = delete;

private:
    static LastingLock sLock;
};

// All of the following functions need the lock.
inline HandleTable<std::unique_ptr<Window>>& WindowTable()
{
    static auto* table = new HandleTable<std::unique_ptr<Window>>; // never deleted, like the lock
    return *table;
}
inline Window* FindWindowObject(HWND handle) // returns null when the window does not exist
{
    std::unique_ptr<Window>* slot = WindowTable().Find(handle);
    return slot ? slot->get() : nullptr;
}
WindowList& TopLevels();
WindowList& SiblingsIn(Window* parent); // the children of the window; null: the top-level windows
std::vector<HWND> TopLevelHandles();    // takes the lock itself; returns the windows from the top down

void LinkWindow(Window* window, Window* parent, Window* below); // puts it directly below that sibling; null: on top
void LinkAtBottom(Window* window, Window* parent);
void LinkOnTop(Window* window); // puts it among the top-level windows, as high as it may be
void UnlinkWindow(Window* window);
void PlaceWindow(Window* window, const RECT& rect);
// Deletes a window and all windows inside of it without sending messages.
void EraseTree(Window* window);

// Calls visit(Window*) for the children that touch an area of the parent's client area, in no particular order.
const ChildMap* MapOfChildren(const Window* parent); // null when there are only a few children
template <class Visit> void ForChildrenIn(const Window* parent, const RECT& area, Visit visit)
{
    if (const ChildMap* map = MapOfChildren(parent)) {
        map->ForEachIn(area, visit);
        return;
    }
    for (Window* child = parent->children.bottom; child; child = child->higher)
        if (!IsRectEmpty(Intersection(child->rect, area)))
            visit(child);
}

Window* RootOf(Window* window);
bool IsInside(const Window* window, const Window* ancestor); // also true for the same window
bool IsVisibleInTree(const Window* window);                  // the window and all its ancestors have WS_VISIBLE
bool IsDrawable(const Window* window);                       // visible, and no ancestor has its drawing switched off
bool LetsMouseThrough(const Window* window);                 // a top-level window that never gets the mouse
bool IsPassive(const Window* window);                        // a top-level window that is never activated
bool CanHaveFocus(const Window* window);                     // it and its ancestors are enabled, and not minimised
POINT ClientOrigin(const Window* window);                    // in screen coordinates
POINT OriginInSurface(const Window* window);                 // the origin of the client area
RECT PlaceFromSize(int x, int y, int width, int height);

// --- Painting marks ---

enum class MarkDepth {
    WindowOnly,
    NotBelowClipping, // also marks the windows inside, but none below a window with WS_CLIPCHILDREN
    Everything
};
void MarkArea(Window* window, const Region& area, bool erase, MarkDepth depth);
void MarkFrame(Window* window);
void MarkWhole(Window* window);                         // the window with its frame and all windows inside
void MarkUncovered(Window* parent, const Region& area); // for an area of the parent that a window has left
void MarkChildren(Window* parent, const Region& area);  // marks the children in the area, but not the parent
void MarkNeedsPaint(Window* window);
// True when an ancestor has its drawing switched off and will be marked completely once it is on again.
inline constexpr uint8_t kManyChanges = 32;
bool IsMarkedAtEndOfPause(const Window* window);
Window* FindPaint(ThreadQueue* queue, Window* within); // returns the next window of the thread that must be painted
// Returns the area in which the window may draw, in the coordinates of the surface. `within` limits it; it is in client
// coordinates, or relative to the window's corner if the frame is included.
Region VisibleRegion(const Window* window, bool withFrame, const Region* within = nullptr);

// --- Without the lock: these call client code ---

// Like SendMessage, but returns 0 without an error when the window does not exist.
LRESULT CallWindow(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
// For notifications without pointers to data of the caller. A busy window of another thread may handle them later.
void NotifyWindow(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
// Returns the parent only if it belongs to the same thread, because other threads have their own cursors and
// activations.
HWND ParentOfThread(HWND window);
void PresentDamage(ThreadQueue& queue);
void PlaceGuests(const ThreadQueue& queue); // tells the display where the guests' windows are now
// Called when the display has closed that top-level window, because the places of its guests are lost then.
void ForgetGuestPlaces(HWND top);
void NotifyGuestsOfFocus(HWND losing, HWND gaining);
void DropWindowFromInput(HWND window);
void ActivateWindow(HWND window, int how); // how: WA_ACTIVE or WA_CLICKACTIVE; window 0: no window becomes active
void ActivateOnDisplay(HWND window);       // into the window that the program activates
// Gives the focus to an active window that could not take it when it was activated.
void CompleteActivation(HWND window);
void CompleteDeactivation(HWND minimised); // tells a window why it is not active any more
void ActivateNext(HWND leaving);           // activates the owner of the window, or else the next top-level window
// Sets a function that is also called for WM_CANCELMODE, for other modules that run message loops.
using CancelModeHook = void (*)(HWND window);
void SetCancelModeHook(CancelModeHook hook);
void CalculateClient(HWND window); // asks the window for its client area
void ReportPosition(HWND window, const WINDOWPOS& position);
void FollowDisplay(HWND window); // takes over the place and state that the window manager has set
void SwitchRedraw(HWND window, bool on);
void PrintTree(HWND window, HDC dc, POINT corner, LPARAM flags);
bool ReadWindowPicture(HWND window, const RECT& area, uint32_t* pixels, ptrdiff_t stride, bool withCaret);
void PlaceCaret(ThreadQueue& queue); // updates the caret on the top-level window after its own window has changed

// --- These inform the display about a top-level window --------------------------------------------------------------

void CreateOnDisplay(HWND window); // sends all its properties
void UpdateTraits(HWND window);
void ReportPlace(HWND window);
void ReportState(HWND window);
ShownState StateOf(const Window* window);

std::shared_ptr<const WindowClass> FindWindowClass(const WCHAR* name); // needs the lock

} // namespace platform
