// Takes pictures of windows as they would look if nothing covered them, even of hidden ones.
//
// A window needs no code for this: it gets messages to paint its frame, background and content, and so do all its child
// windows. A class that should look different in a picture also derives from C_Gui__SnapshotEle.
#pragma once

#include "graphics/drawing/offscreen.h"
#include "graphics/gdi/snapshot_flag.h"
#include "graphics/values/bitmap_value.h"

#include <functional>
#include <vector>

namespace client {

class C_Gui__Snapshot : public C_OffscreenDC
{
public:
    enum class Area { Client, Window }; // Window: including the frame

    C_Gui__Snapshot(HWND window, Area area);
    C_Gui__Snapshot(int32_t width, int32_t height); // for whole windows

    // Adds a picture that is drawn over all windows at the end.
    void AddImage(GpBitmapOwner image, int32_t x, int32_t y);

    // Leaves out this window and the siblings above it.
    void StopBelow(HWND window) { mStop = window; }

    // Takes the bitmap out of the context, so that its pixels can be read. The snapshot still owns it, but nothing more
    // can be drawn.
    HBITMAP DetachBitmap();
    C_BitmapValue ToBitmapValue(); // detaches the bitmap; empty on failure

private:
    friend class C_Gui__SnapshotEle;
    void DrawImages();

    struct S_ABS
    {
        GpBitmapOwner image;
        int32_t x;
        int32_t y;
    };
    std::vector<S_ABS> mImages;
    Area mArea = Area::Window;
    HWND mStop = 0;
};

class C_Gui__SnapshotEle
{
public:
    virtual ~C_Gui__SnapshotEle() = default;

    // Draws a window with all child windows, whether the window itself is visible or not. t_SnapshotRendering is set
    // during the call.
    static void RenderTree(HWND window, C_Gui__Snapshot& snapshot);

    // The snapshot that is being taken of this window, for AddImage; otherwise null.
    C_Gui__Snapshot* GetCurrentSnapshot() const { return mSnapshot; }

protected:
    // --- Functions for classes that look different. The origin of a context is the corner of the drawn part ---

    // Called before and after everything, including the child windows: to hide helper windows or the selection, or to
    // show a formatted text.
    virtual void BeginSnapshotState() {}
    virtual void EndSnapshotState() {}
    // Called before and after the content only.
    virtual void BeforeSnapshotPaint(HDC) {}
    virtual void AfterSnapshotPaint(HDC) {}
    // Draws the content. False: the window gets messages to paint its background and content.
    virtual bool PaintIntoSnapshot(HDC) { return false; }
    // Draws the frame with the scroll bars; the rectangle is the whole window. False: the window paints its own frame.
    virtual bool DrawSnapshotFrame(HDC, const RECT&) { return false; }
    virtual COLORREF GetSnapshotBackColor() const { return kNoFill; } // fills the area before PaintIntoSnapshot
    virtual bool ChildrenTopFirst() const { return false; }
    virtual bool IsChildInSnapshot(HWND) const { return true; }

    bool mbSkipInSnapshot = false; // leaves out the window itself, but not its child windows

private:
    static void RenderSnapshotOf(HWND window, C_Gui__Snapshot& snapshot, POINT corner);
    void RenderSelf(HWND window, C_Gui__Snapshot& snapshot, POINT corner);
    void RenderSnapshotFrame(HWND window, HDC dc, const RECT& rect);
    void RenderSnapshotContent(HWND window, HDC dc);

    C_Gui__Snapshot* mSnapshot = nullptr;
};

// Pictures must show the values that the server knows, not unsent input. `show` puts the known value into a window and
// returns a function that restores the input; it returns nothing when there is no unsent input.
using ShowKnownValue = std::function<void()> (*)(HWND window);
void SetSnapshotValues(ShowKnownValue show);

} // namespace client
