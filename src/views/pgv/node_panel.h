// A panel that lies in a node of the graph viewer and goes with it.
#pragma once

#include "forms/window_element.h"

namespace client {

class C_Feme_PGV;

class C_Feme_PGVNodeWLPanel : public T_WindowContainer<CWnd>
{
public:
    C_Feme_PGVNodeWLPanel(C_Buffer& reader, C_Client__Form* form);

    void CreateElementWindow() override;
    // One whose node was not there when it came is never seen.
    bool IsAttached() const { return mbAttached; }
    void Place(const RECT& rect, HWND above, bool shown, bool active);
    void SpareFrame(bool hasFrame); // that of the node, which nothing in the panel covers
    void RelayoutTwice(bool includeHidden) override;
    // There the mouse takes hold of the node, although a control lies under it.
    bool IsPartOfNode(HWND control, const POINT& point);

protected:
    void ApplyStyles(uint32_t oldAttributes) override;
    BOOL OnEraseBkgnd(CDC* dc) override;
    void OnPaint() override;
    void OnSize(UINT type, int cx, int cy) override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    BOOL PreTranslateMessage(MSG* message) override;

private:
    C_Feme_PGV* FindViewer() const;
    void UpdateState();

    bool mbAttached = false;
    bool mbNodeShown = false;
    bool mbActive = false; // the node is selected
    CSize mInsideFrame;    // 0: there is none
};

} // namespace client
