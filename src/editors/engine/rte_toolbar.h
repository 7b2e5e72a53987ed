// The strip above a text: its style, font and size, and buttons for the most frequent commands.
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
    int32_t GetBarHeight(int32_t width) const; // the buttons stand below the boxes where there is little room
    // Shows how the text at the caret looks.
    void Update();

protected:
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnMouseLeave() override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    // A quick second click also counts as one.
    void OnLButtonDblClk(UINT flags, CPoint point) override { OnLButtonDown(flags, point); }

private:
    struct S_Button;
    static std::span<const S_Button> GetButtons();
    RECT GetButtonRect(size_t index) const;
    int32_t FindButton(CPoint point) const; // -1: none
    void DrawSign(HDC dc, const S_Button& button, const RECT& rect, COLORREF colour) const;
    void FillStyles();
    void OnSize(UINT type, int cx, int cy) override;

    CRte& mEditor;
    HWND mStyle = 0;
    HWND mFace = 0;
    HWND mSize = 0;
    int32_t mBoxesRight = 0;
    int32_t mRow = 0; // 0: the buttons stand beside the boxes, 1: below them
    int32_t mHot = -1;
    std::vector<std::u16string> mKnownStyles; // those that the box for styles offers
};

} // namespace client
