// The change of a panel's content as a movement: the new picture slides or swings over the old one, or takes its place
// later. A window over the panel shows the pictures; below it the panel goes on as if there were no effect.
#pragma once

#include "forms/panel_base.h"

#include "graphics/drawing/snapshot.h"

namespace client {

class C_Client__PanelEffect : public CWnd
{
public:
    // Covers the panel with its present picture. Unknown names and hidden panels have no effect.
    static void CreateByStyleName(C_Client__Element& panel, const C_StringA& name);
    // The new content is there: effects that wait for it begin to move.
    static void StartAll();

    enum class Kind { Slide, Swing, Switch };
    struct S_Style
    {
        const char* name;
        Kind kind;
        Axis axis;
        bool fromFarSide;
        int32_t style; // what the two pictures do meanwhile
    };

protected:
    LRESULT OnNcHitTest(CPoint) override { return HTTRANSPARENT; } // the user works in the new content already
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    void OnTimer(UINT_PTR id) override;
    void PostNcDestroy() override;

private:
    C_Client__PanelEffect(const S_Style& style, C_Client__Element& panel);

    void Start();
    int32_t GetLength() const;
    int32_t GetDuration() const;
    void Draw(HDC dc, const C_Gui__Snapshot& picture, int32_t at, int32_t end, int32_t from) const;
    void PaintSlide(HDC dc) const;
    void PaintSwing(HDC dc) const;

    const S_Style& mStyle;
    const HWND mPanel;
    const COLORREF mBehind; // the colour that appears between the pictures while one swings
    const int32_t mDuration;
    C_Gui__Snapshot mBefore;
    std::unique_ptr<C_Gui__Snapshot> mAfter; // null while the content changes
    DWORD mStart = 0;
    int32_t mElapsed = 0;
};

} // namespace client
