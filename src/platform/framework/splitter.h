// A window divided into panes by bars that can be dragged.
#pragma once

#include "platform/framework/view.h"

#include <vector>

namespace platform {

class CSplitterWnd : public CWnd
{
public:
    // The number of rows and columns stays as it is. Takes the sunken edge off the parent.
    BOOL CreateStatic(CWnd* parent, int rows, int columns, DWORD style = WS_CHILD | WS_VISIBLE, int id = kFirstPane);
    // Gives a new view its window in a pane. The first one decides the size of its row and column.
    virtual BOOL CreateView(int row, int column, CView* view, CSize size);

    int GetRowCount() const { return static_cast<int>(mRows.size()); }
    int GetColumnCount() const { return static_cast<int>(mColumns.size()); }
    CWnd* GetPane(int row, int column) const; // null: nothing there yet
    int IdFromRowCol(int row, int column) const { return kFirstPane + row * 16 + column; }
    BOOL IsChildPane(const CWnd* window, int* row, int* column) const;

    // Sizes in pixels: what is wanted, what is there now, and below what a pane vanishes.
    void GetRowInfo(int row, int& current, int& minimum) const;
    void GetColumnInfo(int column, int& current, int& minimum) const;
    void SetRowInfo(int row, int ideal, int minimum);
    void SetColumnInfo(int column, int ideal, int minimum);
    virtual void RecalcLayout();

    virtual CWnd* GetActivePane(int* row = nullptr, int* column = nullptr);
    virtual void SetActivePane(int row, int column, CWnd* window = nullptr);

protected:
    enum ESplitType { splitBox, splitBar, splitIntersection, splitBorder };
    virtual void OnDrawSplitter(CDC* dc, ESplitType type, const CRect& rect); // without a context: only marks it
    virtual void OnShowTracker(const CRect* rect); // the bar where it would go; null takes it away

    // Which bar a point hits: 0 none, from kVerticalBar and kHorizontalBar on the bars in order.
    static constexpr int kVerticalBar = 101;
    static constexpr int kHorizontalBar = 201;
    virtual int HitTest(CPoint point) const;
    virtual void StartTracking(int hit);
    virtual void StopTracking(BOOL accept);
    BOOL IsTracking() const { return mTracking != 0; }

    void DrawAllSplitBars(CDC* dc, int width, int height);

    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC* dc) override;
    void OnSize(UINT type, int cx, int cy) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonDblClk(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnCancelMode() override;
    void OnCaptureChanged(CWnd* next) override;
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message) override;

    // Thickness of a bar with its edges, of the gap between panes, of the frame around all.
    int m_cxSplitter = 7, m_cySplitter = 7;
    int m_cxSplitterGap = 7, m_cySplitterGap = 7;
    int m_cxBorder = 2, m_cyBorder = 2;

private:
    struct Part
    {
        int ideal = 0;
        int minimum = 0;
        int current = 0;
    };
    static void Divide(std::vector<Part>& parts, int length, int gap);
    CRect BarRect(int hit) const;
    CRect PaneRect(int row, int column) const;

    std::vector<Part> mRows;
    std::vector<Part> mColumns;
    int mTracking = 0; // what HitTest gave for the bar that is dragged
    CPoint mTaken;     // where
    CPoint mPointer;
};

} // namespace platform
