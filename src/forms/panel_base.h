// An element that holds other elements: their list and order, the way of the Tab key through them, and their layout.
#pragma once

#include "forms/element.h"
#include "forms/layout/snap_points.h"

namespace client {

class I_CellHost;
class I_TableKeys;
class I_TableQueries;

// How layout code reaches the window of a container, which may scroll or be part of something else.
class I_Client__PanelWndAccessor
{
public:
    virtual ~I_Client__PanelWndAccessor() = default;

    virtual HWND GetPanelWindow() const = 0;
    virtual SIZE GetPanelClientSize() const { return {0, 0}; }
    virtual POINT GetPanelScrollPosition() const { return {0, 0}; }
    virtual SIZE GetPanelTotalSize() const { return {0, 0}; }
    virtual void SetPanelTotalSize(const SIZE& /*size*/) {}
    virtual SIZE GetPanelContentSize() const { return {0, 0}; }
    virtual void SetPanelContentSize(const SIZE& /*size*/) {}
};

// Which elements a walk in tab order stops at.
enum class TabFilter {
    All,
    Visible,
    Usable,
    TabStops,
};

class C_Client__PanelBase : public C_Client__Element, public C_Client__SnapPoints
{
public:
    using Children = T_PtrArray<C_Client__Element>;

    C_Client__PanelBase(I_Client__PanelWndAccessor* accessor, C_Buffer& reader, C_Client__Form* form,
                        COLORREF foreIndex, COLORREF backIndex, bool focusable);
    C_Client__PanelBase(I_Client__PanelWndAccessor* accessor, C_Client__Form* form, COLORREF foreIndex,
                        COLORREF backIndex);
    ~C_Client__PanelBase() override;
    C_Client__PanelBase* AsPanel() override { return this; }

    // --- Children, in the order of their creation, which is the tab order ---

    const Children& GetChildren() const { return mChildren; }
    virtual void AddChild(C_Client__Element* child);
    virtual int32_t RemoveChild(C_Client__Element* child); // its former place, or -1
    int32_t IndexOfChild(const C_Client__Element* child) const { return mChildren.IndexOf(child); }
    C_Client__Element* FindChildByWindow(HWND window);
    Children GetChildrenInZOrder() const; // the topmost first, those without a window last
    static void SortElementArrayByZOrder(Children& children);

    // --- Tab order ---

    static C_Client__Element* FindFirst(const C_Client__PanelBase& container, TabFilter filter);
    static C_Client__Element* FindLast(const C_Client__PanelBase& container, TabFilter filter);
    static C_Client__Element* FindNext(C_Client__Element& element, TabFilter filter);
    static C_Client__Element* FindPrevious(C_Client__Element& element, TabFilter filter);
    // Takes steps until an element is wanted; null: there is none. The order in a drop-down list is a circle, which no
    // longer leads back to an element that was hidden or locked.
    template <class Step, class IsWanted>
    static C_Client__Element* FindBySteps(C_Client__Element& from, const Step& step, const IsWanted& isWanted)
    {
        C_Client__Element* const first = step(from);
        C_Client__Element* element = first;
        while (element && !isWanted(*element)) {
            element = step(*element);
            if (element == first)
                return nullptr;
        }
        return element;
    }
    void FocusFirstChild();
    void SetTabWraps(bool wraps) { mbTabWraps = wraps; } // for the panel that a drop-down list shows

    // --- Layout ---

    virtual SIZE GetDesignSize() const;
    int32_t GetSizeMode() const { return mSizeMode; }
    S_PanelLayoutData& GetLayoutData(); // made when there is none, or when it is stale
    void NoteResize()
    {
        if (mLayoutData)
            ++mLayoutData->resizes;
    }
    bool HaveScrollSizesChanged() const { return mLayoutData && mLayoutData->haveScrollSizesChanged; }
    // Lays out this container and everything below it.
    void RecalcFormGeometry();
    // For a width that is given; the height comes from the content. False for a height of 0.
    bool RecalcGeometryForWidth(int32_t width);
    // Lays out the children; drawing is off meanwhile.
    void Relayout(bool includeHidden);

    virtual void RecalcLayout(bool adjustScrollSizes, bool includeHidden);
    // With `asked`, only to measure them. False while they are being laid out.
    virtual bool LayoutChildren(bool includeHidden, const S_AskedSize* asked = nullptr);
    virtual void RelayoutTwice(bool includeHidden);
    virtual void LayoutGridCells(bool /*withScrollBars*/, bool /*force*/) {}
    virtual void MoveChildren() {}
    virtual void ResizeToContent() {}
    virtual void UpdateScrollSizes() {}
    virtual void OnResized() {}
    virtual void OnLayoutInvalidated() {}
    virtual void UpdateChildren(bool all);
    virtual void ScrollTo(int32_t /*x*/, int32_t /*y*/) {}
    // The extent of the children.
    virtual bool MeasureContent(const S_AskedSize& asked, int32_t& width, int32_t& height);
    // The room of a frame that the container paints itself; false: it has none.
    virtual bool GetFrameMargins(S_Rect4& /*margins*/) const { return false; }
    virtual bool QueryReadOnly() const { return false; } // whatever its own attributes say
    void ReleaseLayoutData(bool keepSize = false);

    // --- Tables ---

    virtual I_CellHost* GetCellHost() { return nullptr; } // for tables that show elements in their cells
    virtual I_TableKeys* GetTableKeys() { return nullptr; }
    virtual const I_TableQueries* GetTableQueries() const { return nullptr; }
    I_CellHost* GetTableAround() const { return mParent ? mParent->GetCellHost() : nullptr; }

    // --- What all elements do ---

    void QueueRedraw() override;
    void Redraw() override;
    C_Client__Element* ElementFromPoint(const POINT& point) override;
    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    C_StringA GetScrollStateString() const override;
    void RestoreScrollState(std::span<const int32_t> state) override { ScrollTo(state[0], state[1]); }
    I_Client__PanelWndAccessor* GetAccessor() const { return mAccessor; }

protected:
    void AdjustScrollSizes(const SIZE& extent);
    void ApplyStyles(uint32_t oldAttributes) override;
    void ReadChildAttributes(C_Buffer& reader);
    void ReadPanelExtras(uint32_t groups, C_Buffer& reader);

private:
    friend void CalcContentSize(C_Client__PanelBase& container, C_Client__Element& element);
    friend bool AlignReferenceLine(C_Client__PanelBase& container, C_Client__Element& line);

    void CreateLayoutData(int32_t width, int32_t height);
    void RenewLayoutData();
    void CreateLayoutDataFor(const S_AskedSize& asked);
    void FitChildrenTo(int32_t width, int32_t height);
    bool MeasureFixedExtent(const bool (&wanted)[2], int32_t (&size)[2]);
    bool MayLayOut(bool includeHidden) const;
    Children CalcChildren(bool includeHidden); // returns the children that have to be moved
    void MoveChildWindows(const Children& children, const POINT& scroll);
    SIZE MeasureExtent(const Children& children, const POINT& scroll, bool includeHidden) const;
    void FitFormToContent(const C_Client__MskAlignment& anchoring);
    static C_Client__Element* FindBeside(C_Client__Element& element, int32_t step, TabFilter filter);

    I_Client__PanelWndAccessor* mAccessor;
    Children mChildren;
    std::unique_ptr<S_PanelLayoutData> mLayoutData;
    int32_t mDesignSize[2] = {-1, -1};
    int32_t mbSizeFromChildren = 0;
    int16_t mSizeMode = -1;
    bool mbAllowScrollSizes = true;
    bool mbTabWraps = false;
    bool mbInLayout = false;
    int8_t mContentSizeDepth = 0;    // nested measurements of the content
    int16_t mReferenceLineDepth = 0; // nested alignments
    int32_t mReferenceLinePasses = 0;
};

} // namespace client
