// A panel that lies in a node of the graph viewer and moves with it.
#pragma once

#include "forms/window_element.h"

namespace client {

class C_Feme_PGV;

class C_Feme_PGVNodeWLPanel : public T_WindowContainer<CWnd>
{
public:
    C_Feme_PGVNodeWLPanel(C_Buffer& reader, C_Client__Form* form);

    void CreateElementWindow() override;
    // A panel stays hidden if its node did not exist when the panel was created.
    bool IsAttached() const { return mbAttached; }
    void Place(const RECT& rect, HWND above, bool shown, bool active);
    void SpareFrame(bool hasFrame); // leaves out the frame of the node, so that nothing in the panel covers it
    void RelayoutTwice(bool includeHidden) override;
    // Returns whether the mouse moves the node at this point although a control lies there.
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
    CSize mInsideFrame;    // the panel's size if its node has a frame, else 0
};

} // namespace client
