// A drawing that fits into a window or is zoomed, with one point that the user has selected. Plain geometry.
#pragma once

#include "base/client.h"
#include "base/text/strings.h"

#include "platform/draw/metafile.h"

namespace client {

class C_MetafileView
{
public:
    static constexpr int32_t kNoPoint = INT32_MIN;

    C_MetafileView() = default;
    C_MetafileView(const C_MetafileView&) = delete;
    C_MetafileView& operator=(const C_MetafileView&) = delete;
    ~C_MetafileView() { Clear(); }

    // Replaces the drawing, and keeps the zoom and the selected point. False: the bytes are no metafile.
    bool Load(const C_StringA& bytes);
    void Clear();
    bool IsSet() const { return mFile != 0; }
    HENHMETAFILE GetFile() const { return mFile; }

    // Fits the drawing, or places it by its zoom.
    void LayOut(int32_t width, int32_t height, bool keepAspect);
    void SetDisplayRect(const RECT& rect) { mDisplay = rect; }

    POINT ToDrawing(POINT client) const;
    POINT ToClient(POINT drawing) const;

    void Select(POINT client) { mSelected = ToDrawing(client); }
    void MoveSelection(int32_t dx, int32_t dy) { mSelected = {mSelected.x + dx, mSelected.y + dy}; }
    bool HasSelection() const { return mSelected.x != kNoPoint; }
    POINT GetSelection() const { return mSelected; }

    void ZoomIn();
    void ZoomOut();
    void ResetZoom() { mZoom = kFitted; }
    void CentreOnSelection(int32_t width, int32_t height); // only when zoomed
    bool IsFitted() const { return mZoom == kFitted; }

    void Draw(HDC dc) const;
    void DrawSelection(HDC dc) const;

private:
    static constexpr double kFitted = -1;
    void Free();
    void BeginZoom();

    HENHMETAFILE mFile = 0;
    RECT mBounds{0, 0, 0, 0};
    RECT mDisplay{0, 0, 0, 0};
    double mBaseScale = 1; // units of the drawing for a pixel, when it is fitted
    double mZoom = kFitted;
    POINT mSelected{kNoPoint, kNoPoint};
};

} // namespace client
