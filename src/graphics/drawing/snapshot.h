// Pictures of windows as they would look if nothing covered them, hidden ones included.
//
// A window needs no code of its own for that: it is asked to paint its frame, its background and its content, and so is
// all that lies in it. A class that wants to look different in a picture derives from C_Gui__SnapshotEle as well.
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
    enum class Area { Client, Window }; // Window: with the frame

    C_Gui__Snapshot(HWND window, Area area);
    C_Gui__Snapshot(int32_t width, int32_t height); // of whole windows

    // A picture that is laid over all windows at the end.
    void AddImage(GpBitmapOwner image, int32_t x, int32_t y);

    // Only what lies under that window: neither itself nor its siblings above it.
    void StopBelow(HWND window) { mStop = window; }

    // Takes the bitmap out of the context, so that it can be read. It stays the snapshot's, and nothing can be drawn
    // any more.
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

    // Draws a window and all that is in it, whether the window itself is visible or not. t_SnapshotRendering is set
    // meanwhile.
    static void RenderTree(HWND window, C_Gui__Snapshot& snapshot);

    // The picture that is being taken of this window, for AddImage; null at all other times.
    C_Gui__Snapshot* GetCurrentSnapshot() const { return mSnapshot; }

protected:
    // --- What a class does differently. Contexts have their origin at the corner of what is drawn ---

    // Around everything, the children included: hide helper windows, show a formatted text, take a selection away.
    virtual void BeginSnapshotState() {}
    virtual void EndSnapshotState() {}
    // Around the content alone.
    virtual void BeforeSnapshotPaint(HDC) {}
    virtual void AfterSnapshotPaint(HDC) {}
    // False: the window is asked to paint its background and itself.
    virtual bool PaintIntoSnapshot(HDC) { return false; }
    // The frame with the scroll bars in it; the rectangle is the whole window. False: the window paints its own.
    virtual bool DrawSnapshotFrame(HDC, const RECT&) { return false; }
    virtual COLORREF GetSnapshotBackColor() const { return kNoFill; } // under what PaintIntoSnapshot paints
    virtual bool ChildrenTopFirst() const { return false; }
    virtual bool IsChildInSnapshot(HWND) const { return true; }

    bool mbSkipInSnapshot = false; // only what is in the window

private:
    static void RenderSnapshotOf(HWND window, C_Gui__Snapshot& snapshot, POINT corner);
    void RenderSelf(HWND window, C_Gui__Snapshot& snapshot, POINT corner);
    void RenderSnapshotFrame(HWND window, HDC dc, const RECT& rect);
    void RenderSnapshotContent(HWND window, HDC dc);

    C_Gui__Snapshot* mSnapshot = nullptr;
};

// Pictures show what the server knows, not what somebody is typing. Who knows the fields puts that into a window, and
// answers how to take it back; nothing where it stands there already.
using ShowKnownValue = std::function<void()> (*)(HWND window);
void SetSnapshotValues(ShowKnownValue show);

} // namespace client
