/*
 * Draws a window and its visible descendants into a bitmap by walking the window tree. RenderTree
 * prepares the thread and finds the starting corner, then RenderSnapshotOf and RenderSelf call
 * each other for each level: frame, content, then children. Each level moves the origin of the
 * same context, so positions are relative to the parent. Selections and unsent input are hidden
 * meanwhile and put back afterwards. Added images come last, and the bitmap is detached only when
 * drawing is finished.
 */
#include "graphics/drawing/snapshot.h"

#include "graphics/drawing/frames.h"

#include "platform/controls/edit.h"
#include "platform/draw/text.h"
#include "platform/framework/wnd.h"

#include <algorithm>
#include <atomic>
#include <optional>

namespace client {

// --- The picture ----------------------------------------------------------------------------------------------------

C_Gui__Snapshot::C_Gui__Snapshot(HWND window, Area area)
    : mArea(area)
{
    RECT rect{};
    area == Area::Window ? GetWindowRect(window, &rect) : GetClientRect(window, &rect);
    CreateDrawingSurface(rect.right - rect.left, rect.bottom - rect.top);
}

C_Gui__Snapshot::C_Gui__Snapshot(int32_t width, int32_t height)
{
    CreateDrawingSurface(width, height);
}

void C_Gui__Snapshot::AddImage(GpBitmapOwner image, int32_t x, int32_t y)
{
    mImages.push_back({std::move(image), x, y});
}

void C_Gui__Snapshot::DrawImages()
{
    GpGraphics* graphics = nullptr;
    if (mImages.empty() || GdipCreateFromHDC(m_hDC, &graphics) != GpStatus::Ok)
        return;
    const GpGraphicsOwner owner(graphics);
    for (const S_ABS& overlay : mImages)
        GdipDrawImageI(graphics, overlay.image.get(), overlay.x, overlay.y);
    // Another rendering into the same snapshot does not draw these images again.
    mImages.clear();
}

HBITMAP C_Gui__Snapshot::DetachBitmap()
{
    DeselectBitmap();
    return GetBitmap();
}

C_BitmapValue C_Gui__Snapshot::ToBitmapValue()
{
    C_BitmapValue value;
    const std::vector<uint8_t> file = PackedDIBToBmpFileImage(BitmapToPackedDIB(DetachBitmap()));
    value.Load(file.data(), file.size());
    return value;
}

// --- Windows --------------------------------------------------------------------------------------------------------

namespace {

// Gives the client area relative to the window's outer corner. If the window is at (100, 50) and
// its client area starts at (108, 80) on the screen, the result starts at (8, 30).
RECT ClientRectInWindow(HWND window)
{
    RECT client{};
    RECT frame{};
    GetClientRect(window, &client);
    GetWindowRect(window, &frame);
    MapWindowPoints(window, 0, &client);
    OffsetRect(&client, -frame.left, -frame.top);
    return client;
}

// Moves the origin of a context to the corner of a rectangle and clips to the rectangle.
class Frame
{
public:
    Frame(HDC dc, const RECT& rect)
        : mDC(dc)
        , mDepth(SaveDC(dc))
    {
        // The offset adds to the present origin and the clip region only shrinks, so nested frames
        // add up and a child cannot draw outside its parent's client area. SaveDC ran before both
        // changes, so the destructor undoes them together.
        OffsetViewportOrgEx(dc, rect.left, rect.top, nullptr);
        IntersectClipRect(dc, 0, 0, rect.right - rect.left, rect.bottom - rect.top);
    }
    ~Frame() { RestoreDC(mDC, mDepth); }
    Frame(const Frame&) = delete;
    Frame& operator=(const Frame&) = delete;

private:
    HDC mDC;
    int mDepth;
};

// Atomic, because any thread that takes a snapshot reads it.
std::atomic<ShowKnownValue> showKnownValue{nullptr};

// Hides the selection of a text field while it exists. Windows without text ignore the messages.
class HiddenSelection
{
public:
    explicit HiddenSelection(HWND window)
        : mWindow(window)
    {
        constexpr WPARAM kNowhere = static_cast<WPARAM>(-1);
        Read(mStart, mEnd);
        if (mStart == mEnd)
            return;
        // A start of -1 removes the selection. The position read afterwards shows at which end the
        // caret was: for a selection from 3 to 7 with the caret at 3, the ends are swapped and
        // later set as 7, 3.
        SendMessage(mWindow, EM_SETSEL, kNowhere, 0);
        DWORD caret = mEnd, same;
        Read(caret, same);
        if (caret == mStart)
            std::swap(mStart, mEnd); // so that the caret returns to the same end of the selection
    }
    ~HiddenSelection()
    {
        if (mStart != mEnd)
            SendMessage(mWindow, EM_SETSEL, mStart, static_cast<LPARAM>(mEnd));
    }
    HiddenSelection(const HiddenSelection&) = delete;
    HiddenSelection& operator=(const HiddenSelection&) = delete;

private:
    void Read(DWORD& start, DWORD& end) const
    {
        // Without a window both values stay as they were, so a null window counts as having no
        // selection.
        if (mWindow)
            SendMessage(mWindow, EM_GETSEL, reinterpret_cast<WPARAM>(&start), reinterpret_cast<LPARAM>(&end));
    }

    HWND mWindow;
    DWORD mStart = 0;
    DWORD mEnd = 0;
};

// Hides a field's selection and unsent input while it exists.
class FieldAtRest
{
public:
    explicit FieldAtRest(HWND window)
        // Setting a new value would also clear the selection of the edit line in it.
        : mSelection(IsChild(window, GetFocus()) ? GetFocus() : window)
    {
        const ShowKnownValue show = showKnownValue;
        // The function is called only for windows of the current thread.
        if (show && GetWindowThreadProcessId(window, nullptr) == GetCurrentThreadId())
            mTakeBack = show(window);
    }
    ~FieldAtRest()
    {
        // Runs before mSelection is destroyed, so the input is back in the field when its
        // selection is set again.
        if (mTakeBack)
            mTakeBack();
    }
    FieldAtRest(const FieldAtRest&) = delete;
    FieldAtRest& operator=(const FieldAtRest&) = delete;

private:
    const HiddenSelection mSelection;
    std::function<void()> mTakeBack;
};

// Checks the style of the child itself, not IsWindowVisible, which would also be false for
// children of a hidden parent. GetWindow goes from the top down, so the list is normally reversed:
// lower siblings are drawn first and upper ones cover them.
std::vector<HWND> ShownChildren(HWND window, bool topFirst)
{
    std::vector<HWND> children;
    for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
        if (GetWindowLong(child, GWL_STYLE) & static_cast<LONG>(WS_VISIBLE))
            children.push_back(child);
    if (!topFirst)
        std::ranges::reverse(children);
    return children;
}

} // namespace

void SetSnapshotValues(ShowKnownValue show)
{
    showKnownValue = show;
}

void C_Gui__SnapshotEle::RenderTree(HWND window, C_Gui__Snapshot& snapshot)
{
    if (!IsWindow(window) || !snapshot.IsCreated())
        return;
    // Painting a window may need the thread's surface, which may already be in use by the window
    // being painted now.
    const OffscreenLevel level;
    const HiddenSelection typed(GetFocus()); // setting a new text in the surrounding field would lose the selection
    const bool wasRendering = std::exchange(t_SnapshotRendering, true);
    POINT corner{0, 0};
    if (snapshot.mArea == C_Gui__Snapshot::Area::Client) {
        const RECT client = ClientRectInWindow(window);
        // Moves the window up and left so that its client area starts at the corner of the bitmap:
        // an area at (8, 30) gives (-8, -30), and the frame falls outside.
        corner = {-client.left, -client.top};
    }
    RenderSnapshotOf(window, snapshot, corner);
    snapshot.DrawImages();
    t_SnapshotRendering = wasRendering;
}

void C_Gui__SnapshotEle::RenderSnapshotOf(HWND window, C_Gui__Snapshot& snapshot, POINT corner)
{
    // Stands in for windows without a class of their own here, and uses the default behaviour
    // throughout.
    C_Gui__SnapshotEle plain;
    // The objects of windows belong to their threads, so the windows of other threads only get messages.
    const bool isOwn = GetWindowThreadProcessId(window, nullptr) == GetCurrentThreadId();
    auto* element = isOwn ? dynamic_cast<C_Gui__SnapshotEle*>(CWnd::FromHandlePermanent(window)) : nullptr;
    (element ? *element : plain).RenderSelf(window, snapshot, corner);
}

void C_Gui__SnapshotEle::RenderSelf(HWND window, C_Gui__Snapshot& snapshot, POINT corner)
{
    // The former value is put back at the end, so a nested snapshot of the same window does not
    // lose the outer one.
    C_Gui__Snapshot* const outer = std::exchange(mSnapshot, &snapshot);
    BeginSnapshotState();
    // Optional, so that it can end before EndSnapshotState; the states are undone in the reverse
    // order of their start.
    std::optional<FieldAtRest> field(window);
    RECT rect;
    GetWindowRect(window, &rect);
    const HDC dc = snapshot;
    {
        const Frame frame(dc,
                          {corner.x, corner.y, corner.x + rect.right - rect.left, corner.y + rect.bottom - rect.top});
        OffsetRect(&rect, -rect.left, -rect.top);
        if (!mbSkipInSnapshot)
            RenderSnapshotFrame(window, dc, rect);
        const RECT client = ClientRectInWindow(window);
        // The origin is now the client corner. Content and children both rely on this.
        const Frame content(dc, client);
        if (!mbSkipInSnapshot)
            RenderSnapshotContent(window, dc);
        for (const HWND child : ShownChildren(window, ChildrenTopFirst())) {
            RECT place;
            // In the usual order from the bottom up, stopping here leaves out this window and the
            // siblings above it.
            if (child == snapshot.mStop)
                break;
            if (!IsChildInSnapshot(child) || !GetWindowRect(child, &place))
                continue;
            // From screen to client coordinates, which are relative to the origin set by
            // `content`.
            MapWindowPoints(0, window, &place);
            RenderSnapshotOf(child, snapshot, {place.left, place.top});
        }
    }
    field.reset();
    EndSnapshotState();
    mSnapshot = outer;
}

void C_Gui__SnapshotEle::RenderSnapshotFrame(HWND window, HDC dc, const RECT& rect)
{
    if (!DrawSnapshotFrame(dc, rect))
        SendMessage(window, WM_PRINT, dc, PRF_NONCLIENT);
}

void C_Gui__SnapshotEle::RenderSnapshotContent(HWND window, HDC dc)
{
    RECT client;
    GetClientRect(window, &client);
    if (const COLORREF background = GetSnapshotBackColor(); background != kNoFill)
        FillSolid(dc, client, background);
    // Whatever the hooks and message handlers change in the context is undone, so the children
    // start from the right origin and clip region.
    const int depth = SaveDC(dc);
    BeforeSnapshotPaint(dc);
    if (!PaintIntoSnapshot(dc)) {
        // Both messages carry the context in wParam, and the background must come first because it
        // would cover the content.
        SendMessage(window, WM_ERASEBKGND, dc, 0);
        SendMessage(window, WM_PAINT, dc, 0);
    }
    AfterSnapshotPaint(dc);
    RestoreDC(dc, depth);
}

} // namespace client
