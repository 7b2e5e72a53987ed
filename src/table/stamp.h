// A stamp paints, measures and edits the cells of one column. It keeps what holds for the whole column; what differs
// from cell to cell is in the cells.
#pragma once

#include "table/cells.h"

#include "gui/lengths.h"

#include "platform/framework/wnd.h"

namespace client {

class C_Gui_TabHeaderInfo;
class C_Gui_TabStampWithButton;
class C_Gui_TabStampTree;

struct S_CellMargins
{
    int32_t left = 0;
    int32_t top = 0;
    int32_t right = 0;
    int32_t bottom = 0;
};

// What a stamp needs to know to paint a cell.
struct S_CellPaint
{
    HDC dc = 0;
    CRect rect;             // the cell without its lines
    bool alternate = false; // true for every other row
    bool focused = false;   // true if the table has the focus
    // These are set while the cell is painted.
    COLORREF background = 0;
    COLORREF textColour = 0;
    bool selected = false;
    CRect content; // the rectangle without the margins
};

// These widths grow with the scale of the screen, so that the user can hit the buttons.
inline constexpr WidgetLength kTextInset{2}; // between the margins of a cell and its text, at both sides

int32_t GetCellButtonWidth();  // the button at the right end of a cell
int32_t GetGroupMarkerWidth(); // the room at the left end for the button of a group

// Draws the button of a group or a node, also on threads without a connection.
void DrawExpander(HDC dc, int32_t x, int32_t y, bool expanded);

// What the element sets for its column. A typeless column hands all of it on to the stamps of its cells.
struct S_StampSettings
{
    enum MarkFlag : uint32_t {
        kMarkColumn = 0x1, // marks only the remembered column of selected rows
        kMarkRow = 0x2,
        kMarkDotted = 0x4,
        kMarkCurrentLines = 0x8,
        kMarkCurrentFrame = 0x10,
    };
    enum class CheckLook : uint8_t { Automatic = 0, Flat = 2, Sunken = 3, Pictures = 4, OwnPictures = 5 };

    COLORREF textColour = 0;
    COLORREF backColour = 0xFFFFFF;
    COLORREF rowLineColour = kDefaultColour; // -1: the table's colour
    COLORREF columnLineColour = kDefaultColour;
    COLORREF frameColour = 0xFFFFFF; // the frame of framed cells; unset: light and shadow of the system; -1: none
    COLORREF gridColour = 0x808080;  // the lines around check boxes
    uint16_t fontId = kNoTableFont;
    bool isReadOnly = false;
    CheckLook checkLook = CheckLook::Flat;
    uint32_t markFlags = kMarkRow | kMarkCurrentLines;
    int32_t defaultTextMode = DT_SINGLELINE;
    std::optional<S_CellMargins> ownMargins; // set by SetMargins; none: those of the table
};

class C_Gui_TabStamp : public S_StampSettings
{
public:
    enum class SortKind { None, Texts, Numbers, Currencies, Dates, ShownTexts };

    explicit C_Gui_TabStamp(C_Gui_Table& table);
    virtual ~C_Gui_TabStamp();
    C_Gui_TabStamp(const C_Gui_TabStamp&) = delete;
    C_Gui_TabStamp& operator=(const C_Gui_TabStamp&) = delete;

    C_Gui_Table& GetTable() const { return mTable; }
    int32_t GetColumnIndex() const { return mColumn; }
    void SetColumnIndex(int32_t column) { mColumn = column; }
    C_Gui_TabHeaderInfo* GetEntry() const { return mEntry; }
    void SetEntry(C_Gui_TabHeaderInfo* entry) { mEntry = entry; }
    S_CellMargins GetMargins() const; // the column's own margins, or those of the table
    void SetMargins(int32_t left, int32_t top, int32_t right, int32_t bottom);
    uint32_t GetMarkFlags() const; // no flags while the table hides its selection

    // --- What the column is ---

    virtual C_Gui_TabField::Kind GetCellKind() const { return C_Gui_TabField::Kind::Plain; }
    virtual SortKind GetSortKind() const { return SortKind::None; }
    virtual bool IsTypeless() const { return false; } // true: each cell has a type of its own
    virtual bool IsCheckBox() const { return false; } // a click changes the value at once
    virtual bool IsImage() const { return false; }
    virtual bool IsEditable() const { return false; } // true: the Tab key stops in this column
    virtual bool TakesTypeAhead() const { return false; }
    virtual C_Gui_TabStampWithButton* AsButtonStamp() { return nullptr; }
    virtual C_Gui_TabStampTree* AsTreeStamp() { return nullptr; }
    virtual C_Gui_TabStamp& GetStampForField(const C_Gui_TabField* /*cell*/) { return *this; }
    // Copies the settings of a typeless stamp to the stamps inside it.
    virtual void SyncInnerStamps() {}

    // --- Text and measures ---

    virtual C_StringU MakeText(C_Gui_TabField& cell) = 0;
    virtual int32_t GetDrawTextMode() const; // DT_SINGLELINE, DT_WORDBREAK, or 0: only line feeds break
    // False: every cell that has nothing special is as high as the font.
    virtual bool HasVariableHeight() const;
    // Returns the height with margins.
    virtual int32_t MeasureCell(C_Gui_TabField* cell, int32_t width, bool focused, bool selected);
    virtual int32_t MeasureTextWidth(const C_StringU& text, const C_Gui_TabField& cell) const;
    virtual int32_t GetContentWidth(C_Gui_TabField& cell) const; // returns the width without margins
    virtual int32_t GetStandardHeight() const;                   // the height of a cell with one line of text

    // --- Painting ---

    virtual void PaintCell(S_CellPaint& paint, C_Gui_TabField* cell);
    void PaintCellBorders(HDC dc, CRect rect, const C_Gui_TabField& cell) const;

    // --- Editing ---

    bool IsCellReadOnly(const C_Gui_TabField* cell) const;
    // `key`: the typed character that began it, 0 for none. Null when no editor opened.
    virtual CWnd* ShowEditor(const CRect& /*rect*/, C_Gui_TabField& /*cell*/, UINT /*key*/, bool /*openList*/)
    {
        return nullptr;
    }
    // Called again and again while the mouse button is down on the cell. True: the cell uses the press, and no edit
    // begins.
    virtual bool OnCellPressed(C_Gui_TabField& /*cell*/, const CRect& /*rect*/, const CPoint& /*point*/)
    {
        return false;
    }
    virtual void OnCellReleased(C_Gui_TabField& /*cell*/) {} // called when the mouse button is released
    virtual void RefreshEditor() {}                          // shows the value of the edited cell
    virtual void RefreshBehindInput() {}                     // the same, but what the user is typing stays
    // A control beside the editor has scrolled. True: the stamp has handled it.
    virtual bool OnEditorScrolled(UINT /*code*/, const CWnd& /*bar*/) { return false; }
    virtual bool ApplyEditorValue(); // false: the value was refused
    virtual void MoveEditor(const CRect& rect);
    virtual void EndEdit(bool applied, HWND focus);
    virtual C_StringU GetEditorText() const { return {}; }
    void MarkEditorInput(bool isThere = true) { mbEditorInput = isThere; }
    bool HasEditorInput() const { return mbEditorInput; }

    void ToggleGroup(C_Gui_TabField& cell); // opens or closes a group of equal values

protected:
    virtual void PaintContent(const S_CellPaint& /*paint*/, C_Gui_TabField& /*cell*/) {}
    virtual void TakeEditorValue(bool& changed) { changed = false; }
    // Takes the value of an editor for texts.
    void TakeEditorText(C_Gui_TabField& cell, bool& changed);
    // The place where an embedded element begins.
    virtual int32_t GetElementLeft(const C_Gui_TabField& /*cell*/) const { return 0; }
    virtual int32_t MeasureContent(C_Gui_TabField& cell, int32_t width, bool focused, bool selected);

    void ChooseColours(S_CellPaint& paint, C_Gui_TabField* cell) const;
    void PaintText(const S_CellPaint& paint, C_Gui_TabField& cell, UINT mode, int32_t inset = kTextInset);
    bool PaintEmbeddedElement(const S_CellPaint& paint, C_Gui_TabField& cell);
    void PaintFocusMark(const S_CellPaint& paint, const C_Gui_TabField& cell) const;
    // Paints a button at the right end, and returns its width.
    virtual int32_t PaintButton(const S_CellPaint&, const C_Gui_TabField&) { return 0; }
    virtual bool IsEditorReadOnly() const { return isReadOnly; }
    // Returns the room that the marker takes.
    int32_t PaintGroupMarker(const S_CellPaint& paint, const C_Gui_TabField& cell) const;
    // Follows the vertical bits of the alignment, or `standard` if there are none.
    static int32_t VerticalOffset(int32_t alignment, int32_t height, int32_t contentHeight, int32_t standard = 0);
    // `margin` is the distance from the left or right end.
    static int32_t HorizontalOffset(int32_t alignment, int32_t room, int32_t margin);
    int32_t GetAlignment() const;
    // True: the edited cell can take a value.
    bool CanTakeValue() const;
    // Empty if the text does not fit the mask.
    C_StringU FindMaskFor(const C_Gui_TabField& cell, const C_StringU& text) const;

    C_Gui_Table& mTable;
    C_Gui_TabHeaderInfo* mEntry = nullptr;
    int32_t mColumn = -1;
    bool mbEditorInput = false; // the user has typed something
};

} // namespace client
