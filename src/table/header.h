// The header of a table: one entry for each column, with captions of one or more lines. It decides how wide the columns
// are and which of them are seen. It is no window: the table paints it and hands it the mouse.
#pragma once

#include "table/cells.h"

#include "gui/lengths.h"

#include "platform/framework/geometry.h"

#include <optional>
#include <vector>

namespace client {

class C_Gui_TabHeader;
class C_Gui_TabHeaderEditline;
class C_GDIImage;

class C_Gui_TabHeaderInfo
{
public:
    struct C_Gui_TabHeaderLine
    {
        C_StringU caption;
        C_StringU hint; // shown in grey while there is no caption
        int32_t drawFlags = 0;
        int32_t width = -1; // the measured width of the text
        int32_t height = -1;
        bool isEditable = false;
        bool isSunken = false;
        bool wasSet = false;
        int32_t leftImage = -1;
        int32_t centreImage = -1; // an image in place of the caption
        int32_t rightImage = -1;
    };

    enum class Join { None, WithoutLine, WithCaption }; // WithCaption: the caption spans this entry and the next one

    int32_t GetWidth() const { return actualWidth == 0 ? 0 : widthOverride.value_or(actualWidth); }
    bool TakesRoom() const { return !isHidden && !isGroupMember; }
    bool IsInGroup() const { return isGroupStart || isGroupMember; }

    int32_t requestedWidth = 0; // pixels, or the weight of a proportional column; -1: all that the others leave
    int32_t actualWidth = 0;
    std::optional<int32_t> widthOverride;
    int32_t minimumWidth = -1; // the least width with autoSize; 0 and less: none
    int32_t maximumWidth = -1;
    int32_t layoutX = -1;            // counted from the first column
    std::optional<int32_t> paintedX; // the place in the window; empty while the column is out of sight
    int32_t paintedWidth = 0;
    int32_t cellAlignment = 0; // DT_ flags
    int32_t editedLine = -1;
    int32_t sortMarker = 0; // 1 ascending, 2 descending
    Join joinMode = Join::None;
    bool proportional = false;
    bool autoSize = false; // the width follows the content
    bool isFitted = false; // the width was fitted to the content once, and stays when others are fitted
    bool resizable = true;
    bool movable = false;
    bool isHidden = false;
    bool isFixed = false; // the column does not scroll sideways
    bool groupsEqualValues = false;
    bool isGroupStart = false; // the first of several columns whose cells stand below each other in one row
    bool isGroupMember = false;
    bool isSizedStart = false; // the first of several cells of such a group that stand side by side
    bool isSizedMember = false;
    bool isMergedFollower = false; // the caption of an earlier entry spans this one
    std::vector<C_Gui_TabHeaderLine> lines;
};

struct S_HeaderChange
{
    bool areWidthsNew = false;
    bool byUser = false;
    bool wasResizing = false; // the user has dragged an edge
};

class C_Gui_TabHeaderListener
{
public:
    virtual ~C_Gui_TabHeaderListener() = default;
    virtual void OnHeaderChanged(const S_HeaderChange&) {}
};

class C_Gui_TabHeader
{
public:
    explicit C_Gui_TabHeader(C_Gui_Table& table);
    ~C_Gui_TabHeader();
    C_Gui_TabHeader(const C_Gui_TabHeader&) = delete;
    C_Gui_TabHeader& operator=(const C_Gui_TabHeader&) = delete;

    void SetListener(C_Gui_TabHeaderListener* listener) { mListener = listener; }
    void Notify(const S_HeaderChange& change);

    // --- Entries ---

    C_Gui_TabHeaderInfo& AddEntry(const C_StringU& caption, int32_t width, bool fixed, int32_t position = -1);
    void RemoveEntry(int32_t entry);
    void Reorder(const std::vector<C_Gui_TabHeaderInfo*>& order); // `order` must have every entry once
    int32_t GetEntryCount() const { return static_cast<int32_t>(mEntries.size()); }
    C_Gui_TabHeaderInfo* GetEntry(int32_t entry) const
    {
        return entry >= 0 && entry < GetEntryCount() ? mEntries[static_cast<size_t>(entry)].get() : nullptr;
    }

    void SetLineCount(int32_t count);
    int32_t GetLineCount() const { return mLineCount; }
    void SetCaption(int32_t entry, int32_t line, const C_StringU& caption, const C_StringU& hint = {},
                    bool editable = false, bool sunken = false, int32_t drawFlags = -1); // drawFlags -1: unchanged
    void SetRequestedWidth(int32_t entry, int32_t width);
    bool SetColumnHidden(int32_t entry, bool hidden); // returns true if the state has changed
    void SetShown(bool shown);
    bool IsShown() const { return mbShown; }
    // Modes are those of C_Gui_Table::SortMode; for a wrong column, no column has a mark any more.
    void SetSortMarker(int32_t column, int32_t mode);
    void ForceLayout() { mLaidOutWidth = -1; }
    void SetFontId(uint16_t id);
    uint16_t GetFontId() const { return mFontId; }

    // Requested and actual widths, as the server keeps them: "V1:16x16;120x120;100x233;".
    C_StringU GetLayoutString() const;
    void SetLayoutString(const C_StringU& text);

    // --- Layout ---

    void Relayout(int32_t width);
    void LayoutColumns(int32_t width);
    void PlaceColumns();
    void MeasureHeight();
    void ComputePaintPositions(int32_t width);
    int32_t GetHeight() const { return mHeight; }
    int32_t GetTotalWidth() const { return mTotalWidth; }
    int32_t GetFixedWidth() const;
    int32_t GetSeparator() const;
    std::vector<int32_t> GetActualWidths() const;
    int32_t GetColumnWidth(int32_t entry) const { return GetEntry(entry) ? GetEntry(entry)->GetWidth() : 0; }
    int32_t GetColumnX(int32_t entry) const { return GetEntry(entry) ? GetEntry(entry)->layoutX : -1; }
    int32_t GetFirstScrollingEntry() const { return mFirstScrolling; } // -1: all columns are fixed
    int32_t GetLastFixedColumn() const { return (mFirstScrolling < 0 ? GetEntryCount() : mFirstScrolling) - 1; }
    int32_t LastShownEntry() const;
    // The first of several entries that are joined to each other.
    int32_t GroupStart(int32_t entry, bool captionsOnly) const;
    int32_t GetGroupEnd(int32_t entry) const; // the last entry under the caption that begins there
    void MoveEntry(int32_t from, int32_t to); // moves the entry together with its group
    bool IsResizable(int32_t entry) const;
    bool HasLineAlone(int32_t entry) const; // the column has no width, but room for the line behind it
    bool IsScrollingColumn(int32_t entry) const { return mFirstScrolling >= 0 && entry >= mFirstScrolling; }

    // Fits a column to its captions and cells. False for a wrong entry.
    bool AutoSizeColumn(int32_t entry, bool visibleRowsOnly);
    bool AutoSizeColumns(); // fits the columns with autoSize; returns true if one has changed
    bool HasAutoSizeColumn() const;
    int32_t MeasureColumnContentWidth(int32_t entry, bool visibleRowsOnly);

    // --- Scrolling ---

    int32_t GetFirstVisibleEntry() const { return mFirstVisible; }
    int32_t GetLastPaintedEntry() const { return mLastPainted; }
    int32_t GetScrollOffset() const { return mScrollOffset; }
    void SetScrollState(int32_t firstVisible, int32_t offset); // -1: unchanged
    int32_t GetScrollX() const;                                // how many pixels are scrolled out at the left
    bool HasMoreToTheRight() const { return mbMoreToTheRight; }
    bool IsScrolledPastFixed() const { return mFirstScrolling >= 0 && mFirstScrolling < mFirstVisible; }
    void FillRoom(int32_t width); // scrolls back while there is free room at the right
    void ScrollLeftOneColumn();
    void ScrollRightOneColumn();
    void ScrollToX(int32_t x);               // scrolls to the exact pixel
    void ScrollToColumnAtX(int32_t x);       // scrolls to the next border of a column
    bool EnsureColumnVisible(int32_t entry); // returns true if the table has scrolled

    // --- Hit tests, in coordinates of the table ---

    int32_t ColumnFromX(int32_t x, int32_t* percent = nullptr) const;
    int32_t ColumnFromLayoutX(int32_t x) const;
    int32_t LineFromY(int32_t y) const;
    static int32_t GetImageRoom(); // the room for an image beside a caption
    int32_t ResizeGripFromPoint(int32_t x, int32_t y = -1) const;
    int32_t FindResizeCandidate(CPoint point) const; // which column a drag from there makes wider; -1: none

    // --- Painting, mouse, editing of captions ---

    void Paint(HDC dc, int32_t right);
    bool OnMouseMove(UINT flags, CPoint point); // true: the header has used the move
    void OnLButtonDown(UINT flags, CPoint point);
    void BeginPress(const CPoint& point); // a drag may follow, but no click is reported
    void OnLButtonUp(UINT flags, CPoint point);
    void FitColumn(int32_t entry); // called after a double click on the column's border
    void CancelDrag();             // the width to which the user has dragged a border stays
    void GiveUpDrag();             // all is again as before the drag
    void ReportInterruptedDrag();  // called after columns have come or gone
    void OnCaptureLost();
    void CancelColumnMove();
    bool IsActive() const { return mbCaptured || mbResizing || mbMoving; }
    bool IsMoving() const { return mbMoving; }
    int32_t GetDropEntry() const { return mbMoving ? mDropIndex : -1; } // the column goes behind this one
    int32_t GetResizeCandidate() const { return mResizeCandidate; }

    bool AreCaptionsEditable() const { return mbEditableCaptions; }
    // Edits the caption in that line, or the nearest one that can be edited.
    void BeginCaptionEdit(int32_t entry, int32_t line, bool forward);
    bool EditNextCaption(bool forward); // goes on from the caption in the editor; false if there is no other
    void ClearCaptionEditMarks();
    void PlaceCaptionEditor(); // places the editor over its caption, wherever that is now

    // --- Set by the element ---

    COLORREF textColour = 0;
    COLORREF faceColour = kUnsetColour;        // unset: the system's button face
    COLORREF frameLineColour = kDefaultColour; // the lines between entries of the second style
    bool hasSecondFrameStyle = false;
    bool hasFrameLines = true;
    int32_t sortEntry = -1;
    int32_t previousSortEntry = -1; // the column sorted before, which has the smaller marker

private:
    friend class C_Gui_TabHeaderEditline;
    using Line = C_Gui_TabHeaderInfo::C_Gui_TabHeaderLine;

    void FindFirstScrollingEntry();
    int32_t FindRightOf(int32_t entry) const;
    void MarkMergedFollowers();
    void MeasureLines(int32_t index, HDC dc) const;
    bool CountsAsProportional(int32_t entry) const;
    int32_t Clamp(int32_t width) const;

    COLORREF GetFaceColour() const;
    void PaintEntry(HDC dc, int32_t entry, const CRect& rect);
    void PaintFrame(HDC dc, const C_Gui_TabHeaderInfo& entry, const CRect& rect, COLORREF separator);
    void PaintLine(HDC dc, int32_t entry, int32_t line, CRect rect);
    static constexpr WidgetLength kAboveLines{1}, kBelowLine{2}, kBesideLines{3};
    struct S_SortMark
    {
        C_GDIImage* image = nullptr; // null: the marker is drawn
        bool isUp = false;
        bool isMain = false;
        CSize size;
        int32_t GetRoom() const { return size.cx > 0 ? size.cx + ScaleWidgetSize(2) : 0; }
    };
    static S_SortMark MakeSortMark(bool isMain, bool isUp);
    S_SortMark FindSortMark(int32_t entry) const; // a mark without a size means that there is none
    void PaintSortMark(HDC dc, int32_t entry, const CRect& rect, const S_SortMark& mark) const;
    CRect GetLineRect(const C_Gui_TabHeaderInfo& entry, int32_t line) const; // in the coordinates of the table

    bool CanResizeColumns() const;
    void HoldWidths();
    void ResizeTo(int32_t x);
    bool StartsMove(CPoint point) const;
    void TrackMove(CPoint point);
    HCURSOR MakeMoveCursor();
    static HCURSOR MakeOpenCursor();
    int32_t DropIndexAt(int32_t x) const;
    int32_t GetMovedEnd(int32_t entry) const; // the last one under its caption or below its cells, which moves with it
    void FinishMove();
    void ReportClick(CPoint point);
    void ReportLayout(bool wasResizing);
    void KeepWidths();
    void StopDrag();
    void EndPress();
    void FollowEditedCaption();

    C_Gui_Table& mTable;
    std::vector<std::unique_ptr<C_Gui_TabHeaderInfo>> mEntries;
    std::unique_ptr<C_Gui_TabHeaderEditline> mCaptionEditor;
    C_Gui_TabHeaderListener* mListener = nullptr;

    int32_t mHeight = 20;
    int32_t mLineCount = 1;
    int32_t mLaidOutWidth = -1; // -1: the layout is out of date
    int32_t mTotalWidth = 0;
    int32_t mFittedEntry = -1;  // while a column gets the width of its content
    bool mbKeepsFitted = false; // then those that got it earlier may keep theirs
    int32_t mFirstScrolling = -1;
    int32_t mFirstVisible = 0;
    int32_t mLastPainted = -1;
    int32_t mScrollOffset = 0; // pixels of the first visible entry that are scrolled out
    uint16_t mFontId = kNoTableFont;
    bool mbShown = true;
    bool mbEditableCaptions = false;
    bool mbMoreToTheRight = false;
    bool mbUserResized = false;
    bool mbTooNarrow = false;     // too little room, so proportional columns keep their requested widths
    bool mbLiteralWidths = false; // the widths came as a text, and stay until a border is dragged

    // --- The mouse ---

    int32_t mResizeCandidate = -1; // the column whose right border is under the mouse or is dragged
    int32_t mResizeStartWidth = 0;
    int32_t mResizeStartX = -1;
    int32_t mMovedIndex = -1;
    HCURSOR mMoveCursor = 0;
    int32_t mDropIndex = -1;
    CPoint mPressPoint;
    int32_t mPressColumn = -1;
    int32_t mPressLine = -1;
    bool mbCaptured = false;
    bool mbResizing = false;
    bool mbInterrupted = false; // the border stays where the user has dragged it, but the server has not been told yet
    bool mbMoving = false;
};

} // namespace client
