// The graph viewer on a form. It scrolls over the canvas, tells the server which nodes the user selects and moves, and
// holds the panels that lie in nodes.
#pragma once

#include "forms/context_menu.h"
#include "forms/panel.h"
#include "forms/scroll_sync.h"
#include "forms/tab_handling.h"
#include "forms/window_element.h"
#include "services/element_drag.h"
#include "services/element_drop.h"
#include "views/pgv/gesture.h"
#include "views/pgv/node_picture.h"
#include "views/pgv/selection.h"
#include "views/pgv/tracker.h"

#include "gui/tooltip.h"

#include <map>

namespace client {

class C_Feme_PGVNodeWLPanel;

constexpr uint32_t kReportsNodeHover = 0x8000; // a bit of the event mask

class C_Feme_PGV : public T_WindowElement<C_Fe_ScrollView, C_Client__PanelBase>,
                   public C_Client__ContextMenu,
                   public C_Fe_DelayedRenderDrag,
                   public C_Fe_DelayedRenderDrop,
                   public C_Fe__ScrollSlave,
                   public C_Fe__GetHandleTab,
                   public I_Gui_TipParts
{
public:
    C_Feme_PGV(C_Buffer& reader, C_Client__Form* form);
    ~C_Feme_PGV() override;

    void CreateElementWindow() override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    const C_Fe__PGVView& GetView() const { return mView; }
    int32_t GetFocusNode() const { return mSelection.GetFocusNode(); }

    // --- For its selection and its gestures; points are on the canvas ---

    bool IsEditable() const;
    const C_Point3D& GetGrid() const { return mGrid; }
    SIZE GetGraphicSize(int32_t graphicId) const { return mPainter.GetGraphicSize(graphicId); }
    void UpdateLayout();
    void InvalidateCanvas(const RECT& area);
    POINT ToClient(POINT canvas) const;
    HWND FindControlAt(const POINT& point) const;
    void SendSelectPoint(const C_Point3D& point);
    void WriteNodesAt(C_Buffer& buffer, const POINT& point) const;
    // Moves and resizes the node, and tells the server.
    void SendPosSize(C_Fe__PGVGrafikNode& node, const C_Point3D* position, const C_Point3D* size);

    // --- Panels in nodes ---

    // Replaces the former panel of the node by this one. Returns false if the node does not exist.
    bool AttachPanel(C_Feme_PGVNodeWLPanel& panel);
    void PlacePanels();
    C_Feme_PGVNodeWLPanel* FindPanel(int32_t nodeId) const;
    void PaintNodeOf(const C_Feme_PGVNodeWLPanel& panel, HDC dc); // paints the node as the background of its panel
    void FitNodeToPanel(int32_t nodeId, const SIZE& content);
    // Handles a mouse message in a panel that is not for one of its controls.
    void ForwardMouse(HWND from, UINT message, WPARAM wParam, LPARAM lParam);

    // --- For the form ---

    bool LeavesWithTab() const override { return false; } // it goes to the next node first
    // The nodes determine where their panels lie.
    void RecalcLayout(bool, bool includeHidden) override { UpdateChildren(includeHidden); }
    bool LayoutChildren(bool, const S_AskedSize*) override { return true; }
    void UpdateFocusMark() override { RedrawWindow(nullptr, 0, RDW_INVALIDATE | RDW_FRAME); }
    C_StringU GetTooltipText() const override;
    void WriteXmlContent(C_XmlString& xml) const override;
    void ScrollTo(int32_t x, int32_t y) override { SetScrollPosition(x, y); }
    static const S_WidgetCommands kCommands;
    void SetScrollPosition(int32_t x, int32_t y);
    void QueryScrollPosition(C_Buffer& answer) const;
    C_Fe__ScrollSync& GetScrollSync() override { return mScrollSync; }
    void FollowHorzScroll(int32_t line, int32_t extra) override;
    void FollowVertScroll(int32_t line, int32_t extra) override;

    // --- Drags; the server provides the data of the nodes ---

    void DragNodes(); // the selected ones
    bool HasLocalDragData() const override { return false; }
    // Writes the place and the nodes there.
    void WriteDropTarget(C_Buffer& buffer, const POINT& point, S_Place& place) override;

protected:
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    void OnNcPaint() override;
    void OnSize(UINT type, int cx, int cy) override;
    void OnHScroll(UINT code, UINT position, CWnd* bar) override;
    void OnVScroll(UINT code, UINT position, CWnd* bar) override;
    BOOL OnMouseWheel(UINT flags, SHORT delta, CPoint point) override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnLButtonDblClk(UINT flags, CPoint point) override;
    void OnRButtonDown(UINT flags, CPoint point) override;
    void OnContextMenu(CWnd* window, CPoint point) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnMouseLeave() override;
    void OnCaptureChanged(CWnd* next) override;
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnKeyUp(UINT key, UINT repeat, UINT flags) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;
    UINT OnGetDlgCode() override { return DLGC_WANTTAB; }

private:
    bool HasFocusIn(int32_t nodeId) const; // returns whether the focus is in the panel of the node
    using Node = C_Fe__PGVGrafikNode;

    // --- Records and layout ---

    void ReadViewpoint(C_Buffer& reader);
    void ReadNodes(C_Buffer& reader);
    void KeepUnsentPlaces(const std::function<void()>& read);
    void UpdateScrollSizes() override;
    int32_t GetLineSize(const S_AxisMap::S_Axis& axis) const; // 0 if the server has set no line size
    POINT SnapToLines(POINT position) const;
    void FinishScrolling(); // stops at a whole line, and scrolls the elements that follow
    std::vector<C_Feme_PGVNodeWLPanel*> GetPanels() const;
    void RemovePanel(C_Feme_PGVNodeWLPanel& panel);
    Node* FindNode(int32_t id) const { return mView.FindNode(id); }

    // --- Painting, in the coordinates of the canvas ---

    void PaintCanvas(HDC dc, const RECT& area);
    POINT ToCanvas(POINT client) const;
    POINT GetCursorOnCanvas() const;

    // Shows the cursor the server has set for a node; false if the mouse is not over that node.
    bool ShowNodeCursor() const;
    void SendEnterLeave(const Node* node);

    C_Fe__PGVView mView;
    C_NodePainter mPainter;
    C_GraphSelection mSelection{*this, mView};
    C_NodeGesture mGesture{*this, mView, mSelection};
    C_Fe__ScrollSync mScrollSync{*this};
    C_Point3D mGrid;
    C_Point3D mLineSize{-1, -1, -1};
    uint8_t mViewerFlags = 0;
    double mViewpointParam = kNoUpper; // the distance beyond which nodes are cut
    int32_t mBackgroundGraphic = -1;
    int32_t mCursorNode = -1; // the node that has a cursor of its own
    int32_t mLastHoverNode = -1;
    int32_t mWheelRest = 0;                          // the part of a notch not yet used
    std::map<int32_t, C_UnsentChoice> mUnsentPlaces; // by the id of a node that the user has moved
};

} // namespace client
