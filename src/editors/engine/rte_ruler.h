// The ruler above a text: centimetres from the left edge of the column with the caret. Its marks are the indents and
// the tab stops of the paragraph; they are dragged, a click sets a tab stop, and one that is dragged away is gone.
#pragma once

#include "editors/engine/rte.h"

#include <optional>

namespace client {

class C_RteRuler : public CWnd
{
public:
    explicit C_RteRuler(CRte& editor)
        : mEditor(editor)
    {
    }

    BOOL CreateBar(CWnd& parent, int32_t id);
    static int32_t GetBarHeight();
    void Update(); // to be called after every change of the text, the caret or the view

protected:
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    void OnLButtonDown(UINT flags, CPoint point) override;
    // A quick second click also counts as one.
    void OnLButtonDblClk(UINT flags, CPoint point) override { OnLButtonDown(flags, point); }
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnCaptureChanged(CWnd* next) override;

private:
    struct S_Mark
    {
        enum Kind { First, Left, Right, Tab } kind = Tab;
        size_t tab = 0;
        int32_t place = 0; // measured from the left edge of the column
    };

    std::vector<S_Mark> GetMarks() const;
    int32_t ToRuler(int32_t twips) const;
    int32_t FromRuler(int32_t x) const; // rounded to whole steps
    void DrawMark(HDC dc, const S_Mark& mark, bool isDragged) const;

    CRte& mEditor;
    std::pair<int32_t, int32_t> mColumn; // its left and right edge in the document
    std::optional<S_Mark> mDragged;
    bool mIsOutside = false; // the mouse has left the ruler
};

} // namespace client
