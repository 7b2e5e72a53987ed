// The strip above a text: its style, font and size, and buttons for what is wanted most.
#pragma once

#include "editors/engine/rte.h"

namespace client {

class C_RteToolbar : public CWnd
{
public:
    explicit C_RteToolbar(CRte& editor)
        : mEditor(editor)
    {
    }

    BOOL CreateBar(CWnd& parent, int32_t id);
    static int32_t GetBarHeight();
    // Shows how the text at the caret looks.
    void Update();

protected:
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnMouseLeave() override;
    void OnLButtonDown(UINT flags, CPoint point) override;

private:
    struct S_Button;
    static std::span<const S_Button> GetButtons();
    RECT GetButtonRect(size_t index) const;
    int32_t FindButton(CPoint point) const; // -1: none
    void DrawSign(HDC dc, const S_Button& button, const RECT& rect, COLORREF colour) const;
    void FillStyles();

    CRte& mEditor;
    HWND mStyle = 0;
    HWND mFace = 0;
    HWND mSize = 0;
    int32_t mButtonsLeft = 0;
    int32_t mHot = -1;
    size_t mKnownStyles = 0;
};

} // namespace client
