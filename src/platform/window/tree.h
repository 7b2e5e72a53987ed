// Inside of the window module: the windows themselves and the lock that guards tree and queues.
//
// The lock is held for a single operation and never while client code runs. A pointer to a Window is good only as long
// as the lock is held; between two calls into client code only the handle counts.
#pragma once

#include "platform/display/display.h"
#include "platform/draw/surface.h"
#include "platform/system/handles.h"
#include "platform/system/host_lock.h"
#include "platform/window/child_map.h"
#include "platform/window/messages.h"
#include "platform/window/painting.h"
#include "platform/window/scrolling.h"
#include "platform/window/window.h"

#include <algorithm>
#include <atomic>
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
    std::u16string name; // as it was registered
    WORD atom = 0;
    UINT style = CS_DBLCLKS;
    WNDPROC procedure = DefWindowProc;
    HBRUSH background = 0;
    HCURSOR cursor = 0;
    HICON icon = 0;
    bool builtin = false;
};

struct Band
{
    HWND window;
    RECT rect; // in the surface
    BandStyle style;
};

// What only a top-level window has. Contexts keep it alive, so drawing after the end of the window does no harm.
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
    // Says that pixels will be moved, before it happens. Needs the tree lock.
    void AddMove(const RECT& from, POINT by);
    // The display moves what it has while the rest is painted.
    void SendMoves();
    struct News
    {
        std::vector<PictureMove> moves; // come first
        Region damage;
    };
    News TakeNews();
    unsigned CountMoves() const { return mMoveCount; }

    const HWND window;
    const std::shared_ptr<Surface> surface;
    std::atomic<bool> damaged{false};

    // Guarded by the tree lock.
    std::vector<Band> bands;
    RECT caret;
    HICON smallIcon = 0;
    HICON bigIcon = 0;
    // Place and state as the display has them. A window manager may have changed them; then the window follows.
    RECT shownPlace;
    ShownState shownState = ShownState::Normal;
    bool followsPlace = false;
    bool followsState = false;
    bool hasAlpha = false; // its pixels came from UpdateLayeredWindow
    bool shared = false;   // windows of several threads draw into it

private:
    static constexpr size_t kMostRects = 8;
    static constexpr int kMostMerged = 100; // beyond that one rectangle around all is quicker
    // What a window is larger than that has no pixels.
    static int Side(int length) { return std::clamp(length, 0, 8192); }

    void Announce();

    HostLock mLock;
    std::vector<RECT> mDamage;
    int mMerged = 0;
    std::vector<PictureMove> mMoves;
    std::atomic<unsigned> mMoveCount{0};
};

struct Window
{
    HWND handle = 0;
    std::shared_ptr<const WindowClass> windowClass;
    WNDPROC procedure = nullptr;
    void* object = nullptr;  // of the framework
    void* control = nullptr; // of a built-in control
    DWORD style = 0;
    DWORD exStyle = 0;
    LONG_PTR id = 0;
    LONG_PTR userData = 0;
    std::u16string text;
    ThreadQueue* queue = nullptr;

    // Siblings from the top down: `higher` is drawn later.
    Window* parent = nullptr;
    Window* higher = nullptr;
    Window* lower = nullptr;
    Window* topChild = nullptr;
    Window* bottomChild = nullptr;
    int childCount = 0;
    int64_t rank = 0; // grows from the lowest sibling to the highest
    HWND owner = 0;

    RECT rect;   // in the parent's client area; on the screen for a top-level window. PlaceWindow changes it.
    RECT client; // relative to the window's own corner

    Region update; // in client coordinates
    bool eraseDue = false;
    bool frameDue = false;
    bool internalPaint = false;
    HDC printTarget = 0;     // stands for the window's own contexts while its frame is drawn into a picture
    bool dirtyBelow = false; // a window below needs painting, as far as is known
    bool redrawOff = false;
    uint8_t changesWhileOff = 0; // of windows in it; counted up to kManyChanges
    bool dying = false;
    bool foreignBelow = false;     // has had a child that belongs to another thread
    bool maximiseAgain = false;    // was maximised when it was minimised
    Window* lowestDue = nullptr;   // of the children, while one of them or of those below needs painting;
    Window* highestDue = nullptr;  // null: who knows
    bool transparentBelow = false; // has had a child that lets its lower siblings through

    uint64_t surprisedAt = 0; // the last input that had come when it came up and nobody had asked for it
    int paintsWithoutValidation = 0;
    std::shared_ptr<TopLevel> top; // only top-level windows

    struct Bar
    {
        int minimum = 0;
        int maximum = 100;
        int page = 0;
        int position = 0;
        int trackPosition = 0;
        bool enabled = true;
    };
    std::unique_ptr<Bar[]> bars;                // horizontal, vertical; made on first use
    mutable std::unique_ptr<ChildMap> childMap; // when somebody has asked for it
    std::unique_ptr<Region> shape;
    std::vector<std::pair<std::u16string, LONG_PTR>> properties;
    RECT normalRect; // while maximised or minimised

    bool IsTopLevel() const { return !parent; }
    bool IsVisible() const { return style & WS_VISIBLE; }
    bool NeedsPaint() const { return !update.IsEmpty() || internalPaint; }
    int Width() const { return rect.right - rect.left; }
    int Height() const { return rect.bottom - rect.top; }
    RECT ClientArea() const { return {0, 0, client.right - client.left, client.bottom - client.top}; }
};

// The lock of tree and queues. Recursive, and cheap for the thread that has most of the windows.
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

// All of these need the lock.
inline HandleTable<std::unique_ptr<Window>>& WindowTable()
{
    static auto* table = new HandleTable<std::unique_ptr<Window>>; // as the lock
    return *table;
}
inline Window* FindWindowObject(HWND handle) // null for a dead one
{
    std::unique_ptr<Window>* slot = WindowTable().Find(handle);
    return slot ? slot->get() : nullptr;
}
struct TopLevelList
{
    Window* top = nullptr;
    Window* bottom = nullptr;
};
TopLevelList& TopLevels();
std::vector<HWND> TopLevelHandles(); // takes the lock itself; from the top down

void LinkWindow(Window* window, Window* parent, Window* below); // directly below that sibling; null: on top
void LinkAtBottom(Window* window, Window* parent);
void LinkOnTop(Window* window); // among the top-level windows, as far up as it may stand
void UnlinkWindow(Window* window);
void PlaceWindow(Window* window, const RECT& rect);
// Takes a window and all below it out of the world, without a word to anybody.
void EraseTree(Window* window);

// Calls visit(Window*) for the children that touch an area of the parent's client, in no order.
const ChildMap* MapOfChildren(const Window* parent); // null when there are only a few
template <class Visit> void ForChildrenIn(const Window* parent, const RECT& area, Visit visit)
{
    if (const ChildMap* map = MapOfChildren(parent)) {
        map->ForEachIn(area, visit);
        return;
    }
    for (Window* child = parent->bottomChild; child; child = child->higher)
        if (!IsRectEmpty(Intersection(child->rect, area)))
            visit(child);
}

Window* RootOf(Window* window);
bool IsInside(const Window* window, const Window* ancestor); // or the same
bool IsVisibleInTree(const Window* window);                  // visible bits up to the top
bool IsDrawable(const Window* window);                       // visible, and nothing above has its redraw switched off
bool LetsMouseThrough(const Window* window);                 // a top-level window that only shows something
bool IsPassive(const Window* window);                        // a top-level window that is never activated
POINT ClientOrigin(const Window* window);                    // on the screen
POINT OriginInSurface(const Window* window);                 // of the client area
RECT PlaceFromSize(int x, int y, int width, int height);

// --- Painting marks ---

enum class MarkDepth {
    WindowOnly,
    NotBelowClipping, // down to windows that cut their children out themselves
    Everything
};
void MarkArea(Window* window, const Region& area, bool erase, MarkDepth depth);
void MarkFrame(Window* window);
void MarkWhole(Window* window);                         // the window with its frame and all in it
void MarkUncovered(Window* parent, const Region& area); // where something in the parent has gone
void MarkChildren(Window* parent, const Region& area);  // all that lie there, but not the parent
void MarkNeedsPaint(Window* window);
// True when all of a window above, whose drawing is off, will be marked as soon as it is on again.
inline constexpr uint8_t kManyChanges = 32;
bool IsMarkedAtEndOfPause(const Window* window);
Window* FindPaint(ThreadQueue* queue, Window* within); // the next window of the thread that must be painted
// In the surface. `within` is the part that somebody asks for, in coordinates of the client area, or with the frame in
// those of the window.
Region VisibleRegion(const Window* window, bool withFrame, const Region* within = nullptr);

// --- Without the lock: these call client code ---

// As SendMessage, but a dead window is no error.
LRESULT CallWindow(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
// News without anything that the caller owns. A window of another thread that is busy hears them later.
void TellWindow(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
// Not beyond the windows of the own thread: others have their own cursors and activations.
HWND ParentOfThread(HWND window);
void PresentDamage(ThreadQueue& queue);
void PlaceGuests(const ThreadQueue& queue); // where their windows are now
void ForgetGuestPlaces(HWND top);           // the display has let that window go, and with it where its guests were
void TellGuestsOfFocus(HWND losing, HWND gaining);
void DropWindowFromInput(HWND window);
void ActivateWindow(HWND window, int how); // WA_ACTIVE or WA_CLICKACTIVE; window 0: nobody
void CompleteActivation(HWND window);      // which could not take the focus when it became active, and now can
void ActivateNext(HWND leaving);           // its owner, else the next top-level window
// What else ends with WM_CANCELMODE: the modules above that run loops set it.
using CancelModeHook = void (*)(HWND window);
void SetCancelModeHook(CancelModeHook hook);
void CalculateClient(HWND window); // asks the window for its client area
void ReportPosition(HWND window, const WINDOWPOS& position);
void FollowDisplay(HWND window); // where the window manager has put it, and minimised or maximised
void SwitchRedraw(HWND window, bool on);
void PrintTree(HWND window, HDC dc, POINT corner, LPARAM flags);
bool ReadWindowPicture(HWND window, const RECT& area, uint32_t* pixels, ptrdiff_t stride, bool withOverlays);
void PlaceCaret(ThreadQueue& queue); // follows its window, on whose top-level window it is drawn

// --- What the display hears of a top-level window ---

void IntroduceToDisplay(HWND window); // all that is known of it
void TellManners(HWND window);
void TellPlace(HWND window);
void TellState(HWND window);
ShownState StateOf(const Window* window);

std::shared_ptr<const WindowClass> FindWindowClass(const WCHAR* name); // needs the lock

} // namespace platform
