// Two panels with a bar between them that the user drags. The server says how long the first or the second one is, or
// which part of the whole; the new lengths go back to it.
#pragma once

#include "forms/panel.h"
#include "forms/unsent_choice.h"
#include "forms/window_element.h"

#include <optional>

namespace client {

class C_Feme_Splitter;

// One of the two panels. The server fills it like any panel.
class C_Fe__SplitterPanel : public C_Feme_Panel
{
public:
    C_Fe__SplitterPanel(C_Feme_Splitter& splitter, int32_t id, uint32_t attributes);
    void CreatePane(C_Buffer& reader); // makes the window and reads the keys that concern the pane

    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    void SetLeadingPaneLength(int32_t length); // of this pane, whichever of the two it is
    // A pane that is shown alone has the frame of its splitter; of two panes none has one. True: the frame is gone now.
    bool SetAlone(bool alone);
    bool HasOwnColour() const { return mbHasOwnColour; }

protected:
    void OnSize(UINT type, int cx, int cy) override;

private:
    C_Feme_Splitter* GetSplitter() const;

    bool mbHasOwnColour = false; // the server has coloured it
};

class C_Feme_Splitter : public T_WindowContainer<CWnd>
{
public:
    enum Pane { kLeading, kTrailing }; // left or above; right or below

    C_Feme_Splitter(C_Buffer& reader, C_Client__Form* form);
    ~C_Feme_Splitter() override;
    void Complete(C_Buffer& reader) override;

    void CreateElementWindow() override { CreateWindowOfClass(nullptr, WS_CLIPCHILDREN, GetId()); }
    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    void RecalcLayout(bool adjustScrollSizes, bool includeHidden) override;
    void OnCreated(bool uiChanged) override;

    int32_t RemoveChild(C_Client__Element* child) override;
    Pane WhichPane(const C_Fe__SplitterPanel& pane) const { return &pane == mPanes[kTrailing] ? kTrailing : kLeading; }
    Axis GetAxis() const; // the axis along which the panes stand side by side
    void SetPaneLength(Pane pane, int32_t length);
    void SetPaneLengths(int32_t leading, int32_t trailing); // only the length of one of them counts
    void OnPaneUpdated(C_Fe__SplitterPanel& pane, uint32_t groups);
    void NotePaneRects(); // for the report to the server
    // Makes the first pane longer while the mouse is over it, in splitters that do that.
    static void TrackSplitterHover(const POINT& cursor);

    C_StringA DescribeLengths() const;

protected:
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    void OnSize(UINT type, int cx, int cy) override;
    void ApplyStyles(uint32_t oldAttributes) override;
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message) override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonDblClk(UINT flags, CPoint point) override { OnLButtonDown(flags, point); }
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnKillFocus(CWnd* next) override;
    void OnCaptureChanged(CWnd* next) override;

private:
    void CreatePanes(C_Buffer& reader);
    bool HasPanes() const { return mPanes[kLeading] && mPanes[kTrailing]; } // the server may have moved one elsewhere
    void ReadBar(C_Buffer& reader, uint32_t groups);
    C_GDIImage* GetBarImage() const;

    int32_t GetLength() const; // the length of the whole splitter
    int32_t GetLength(Pane pane) const;
    int32_t GetBarWidth() const;
    int32_t GetEdge() const;                    // the width of the edge around each pane
    int32_t GetRoom() const;                    // the length that both panes share
    C_Fe__SplitterPanel* GetSinglePane() const; // the only one that is shown, or null
    void SetShare(Pane pane, double share);
    void SetLeadingLength(int32_t length);
    int32_t FindLeadingLength(int32_t whole);
    void PlacePanes();
    void LayOut();
    void ColourPanes();
    RECT GetBar() const;
    void PaintBar(HDC dc, const RECT& bar) const;
    COLORREF GetBarColour(COLORREF frame, bool isLit) const;
    void PaintBarEdges(HDC dc, const RECT& bar, COLORREF frame, bool isLit) const;
    void BeginDrag();
    void DragTo(int32_t wanted);
    void EndDrag(bool accept);
    void ReportMove();
    void SetHoverExpanded(bool expanded);

    struct S_Wish // what the server said last
    {
        Pane pane;
        double value; // pixels, or a part of the whole
        bool isShare;
    };
    struct S_Drag
    {
        int32_t offset;   // where the mouse holds the bar
        int32_t leading;  // length of the first pane before
        int32_t sizes[4]; // of both panes before, width then height
        HWND focus;       // which window had it before
    };

    void Wish(const S_Wish& wish);

    C_Fe__SplitterPanel* mPanes[2] = {};
    std::optional<S_Wish> mWish;
    std::optional<S_Drag> mDrag;
    C_UnsentChoice mUnsentDrag{*this};
    int32_t mLeading = -1;     // length wanted for the first pane, which may have less room
    int32_t mHalf = -1;        // half of the room, if no length was given
    int32_t mWhole = 0;        // length of the whole for which mLeading was wanted
    double mShare = 0.5;       // mLeading as a part of mWhole
    int32_t mHoverLength = -1; // of the first pane while the mouse is over it
    int32_t mRestoreLength = -1;
    int32_t mBarImageId = -1;
    int32_t mSinglePane = -1;
};

// Pairs of a pane's id and its length; -1 leaves it as it is.
void SetSplitPositions(C_Client__Controller& controller, C_Buffer pairs);
// Sets all splitters of a form, or of an element, from the outermost one inwards: "100=L:800x200x595;T:...".
void SetSplitterTreeLayout(C_Client__Controller& controller, const C_StringA& text);
// The part behind the "=".
C_StringA GetSplitterTreeLayout(const C_Client__PanelBase& panel);

} // namespace client
