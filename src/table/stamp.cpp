/*
 * Measures, paints and edits the cells of a table column. PaintCell leads the painting:
 * ChooseColours settles the colours and paint.selected, then layers go on from the background up
 * while paint.content shrinks to what is left for the text. Measuring shares the margins, fonts
 * and text mode with painting, so a change to one side has to be matched on the other. At the end
 * of an edit, ApplyEditorValue takes the value and EndEdit puts the editor away, and both ask
 * CanTakeValue first.
 */
#include "table/stamp.h"

#include "table/display_texts.h"
#include "table/editors.h"

#include "graphics/drawing/frames.h"
#include "graphics/drawing/offscreen.h"
#include "graphics/drawing/shared_objects.h"
#include "gui/thread_resources.h"

#include "platform/controls/edit.h"
#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

// DrawText heeds these bits only for single lines, so PaintText strips them and moves the
// rectangle by VerticalOffset instead.
constexpr UINT kVerticalBits = DT_VCENTER | DT_BOTTOM;

// The text as it stands on a single line: words of different lines stay apart.
C_StringU InOneLine(const C_StringU& text)
{
    // Text without a line break is returned as it is; only the others are rebuilt.
    return text.FindChar(u'\n') < 0 ? text : C_StringU(std::u16string_view(platform::InOneLine(text.GetView())));
}

// A value that is not a plain RGB colour leaves the former one standing, so each layer of colours
// may be left unset.
void Choose(COLORREF& colour, COLORREF better)
{
    if (IsPlainRgb(better))
        colour = better;
}

} // namespace

int32_t GetCellButtonWidth()
{
    return ScaleWidgetSize(16);
}

static constexpr WidgetLength kBeforeExpander{3};

// Must agree with PaintGroupMarker, which draws the box kBeforeExpander from the left edge and
// reserves this width.
int32_t GetGroupMarkerWidth()
{
    constexpr WidgetLength kBehind{2};
    return kBeforeExpander + GetTreeBoxSize() + kBehind;
}

void DrawExpander(HDC dc, int32_t x, int32_t y, bool expanded)
{
    // Without icons for this thread the box is drawn by hand. At a size of 9 the bar is 5 wide and
    // lies 4 below the top; the upright bar that turns minus into plus is added only when
    // collapsed.
    if (C_Gui__ThreadIcons* icons = C_Gui__ThreadIcons::GetCurrent()) {
        icons->GetTreeBox(expanded ? TreeBox::Expanded : TreeBox::Collapsed).Draw(dc, x, y);
        return;
    }
    const int32_t size = GetTreeBoxSize();
    FillSolid(dc, x, y, size, size, 0xFFFFFF);
    DrawRectFrame(dc, x, y, size, size, 0x808080);
    FillSolid(dc, x + 2, y + size / 2, size - 4, 1, 0);
    if (!expanded)
        FillSolid(dc, x + size / 2, y + 2, 1, size - 4, 0);
}

C_Gui_TabStamp::C_Gui_TabStamp(C_Gui_Table& table)
    : mTable(table)
{
}

C_Gui_TabStamp::~C_Gui_TabStamp() = default;

S_CellMargins C_Gui_TabStamp::GetMargins() const
{
    // Own margins replace those of the table as a whole, not side by side.
    return ownMargins.value_or(mTable.options.margins);
}

void C_Gui_TabStamp::SetMargins(int32_t left, int32_t top, int32_t right, int32_t bottom)
{
    ownMargins = S_CellMargins{left, top, right, bottom};
    // The margins are part of the heights of the cells, so the layout has to be made anew.
    mTable.UpdateLayout();
}

// Painting must ask here and not read markFlags, or marks would show in a table that hides its
// selection.
uint32_t C_Gui_TabStamp::GetMarkFlags() const
{
    return mTable.options.hidesSelection ? 0 : markFlags;
}

int32_t C_Gui_TabStamp::GetAlignment() const
{
    // Left alignment is 0 in DrawText, so clearing these two bits aligns to the left.
    constexpr int32_t kHorizontalBits = DT_CENTER | DT_RIGHT;
    if (!mEntry)
        return 0;
    // Cells that stand side by side are as wide as their texts, so they have no horizontal alignment.
    return mEntry->isSizedMember ? mEntry->cellAlignment & ~kHorizontalBits : mEntry->cellAlignment;
}

// --- Measures -------------------------------------------------------------------------------------------------------

int32_t C_Gui_TabStamp::GetDrawTextMode() const
{
    // Members of a group stay on one line whatever the table's option says. Below, 0 is a mode of
    // its own: lines break at line feeds but not between words.
    if (mEntry && mEntry->IsInGroup())
        return DT_SINGLELINE;
    switch (mTable.options.textMode) {
    case S_GridOptions::kOwnMode: return defaultTextMode;
    case S_GridOptions::kWordWrap: return DT_WORDBREAK;
    default: return 0;
    }
}

bool C_Gui_TabStamp::HasVariableHeight() const
{
    return GetDrawTextMode() != DT_SINGLELINE;
}

// The height of a one-line cell, without looking at any cell: a stamp without a font of its own
// uses the table's default font.
int32_t C_Gui_TabStamp::GetStandardHeight() const
{
    const uint16_t font = fontId != kNoTableFont ? fontId : mTable.GetDefaultStyle().fontId;
    const S_CellMargins margins = GetMargins();
    return margins.top + mTable.GetStandardFontHeight(font) + margins.bottom;
}

int32_t C_Gui_TabStamp::MeasureCell(C_Gui_TabField* cell, int32_t width, bool focused, bool selected)
{
    const S_CellMargins margins = GetMargins();
    if (!cell)
        return margins.top + margins.bottom;
    // A hosted element decides the height by itself, and no margins or extra space are added. The
    // answer -1 leaves the decision to the text.
    if (const int32_t element = cell->GetStateElementId(); element > 0) {
        const int32_t room = std::max(width - GetElementLeft(*cell), 0);
        const int32_t height = mTable.GetHostedElements().MeasureCellWidth(element, room, mColumn);
        if (height != -1)
            return height;
    }
    const int32_t content = MeasureContent(*cell, width - margins.left - margins.right, focused, selected);
    return margins.top + content + margins.bottom + cell->GetExtraBottomSpace();
}

// The width is that between the margins. A single line, like an empty text, takes the standard
// height of the font; an empty cell thus never collapses.
int32_t C_Gui_TabStamp::MeasureContent(C_Gui_TabField& cell, int32_t width, bool focused, bool selected)
{
    const uint16_t font = mTable.GetCellFontId(cell, focused, selected);
    const int32_t mode = GetDrawTextMode();
    if (mode == DT_SINGLELINE || cell.GetText().IsEmpty())
        return mTable.GetStandardFontHeight(font);
    const C_StringU& text = cell.GetText();
    if (mode == 0) {
        const std::u16string_view view = text.GetView();
        // Counts line feeds: "a\nb" has one and gives two lines, and a line feed at the end adds
        // an empty line.
        return mTable.GetLinesHeight(font, static_cast<int32_t>(std::count(view.begin(), view.end(), u'\n')) + 1);
    }
    const HDC dc = GetThreadScreenDC();
    const HGDIOBJ former = SelectObject(dc, mTable.GetFont(font));
    // DT_CALCRECT keeps this width and sets the height, unless a single word is wider. At least 1
    // pixel is left, even if the insets use up the cell.
    CRect rect(0, 0, std::max(width - 2 * kTextInset, 1), 0xFFFF);
    DrawText(dc, text.GetText(), text.GetLength(), &rect,
             static_cast<UINT>(mode) | GetTextDrawingFlags() | DT_CALCRECT);
    // The device context belongs to the whole thread, so its former font is put back.
    SelectObject(dc, former);
    return rect.Height() + C_Gui_Table::kAroundText;
}

int32_t C_Gui_TabStamp::MeasureTextWidth(const C_StringU& text, const C_Gui_TabField& cell) const
{
    const bool selected = mTable.IsRowSelected(cell.GetRow());
    const HFONT font = mTable.GetFont(mTable.GetCellFontId(cell, mTable.HasFocus(), selected));
    if (GetDrawTextMode() == DT_SINGLELINE)
        return TextWidth(font, InOneLine(text).GetView());
    const std::u16string_view view = text.GetView();
    int32_t widest = 0;
    // Runs once more when start equals the size: "ab\n" gives "ab" and then an empty line, and an
    // empty text gives one empty line. Going further would make substr throw.
    for (size_t start = 0; start <= view.size();) {
        const size_t end = std::min(view.find(u'\n', start), view.size());
        widest = std::max(widest, TextWidth(font, view.substr(start, end - start)));
        start = end + 1;
    }
    return widest;
}

int32_t C_Gui_TabStamp::GetContentWidth(C_Gui_TabField& cell) const
{
    return MeasureTextWidth(cell.GetSeenText(), cell);
}

// Gives a reference point, not the left edge of the content, whose width is not known here. With a
// room of 100 and a margin of 4 the results are 50 for the centre, 96 for the right and 4 for the
// left.
int32_t C_Gui_TabStamp::HorizontalOffset(int32_t alignment, int32_t room, int32_t margin)
{
    if (alignment & DT_CENTER)
        return room / 2;
    return alignment & DT_RIGHT ? room - margin : margin;
}

int32_t C_Gui_TabStamp::VerticalOffset(int32_t alignment, int32_t height, int32_t contentHeight, int32_t standard)
{
    // A negative content height means that it is unknown. Then, as without vertical bits, the
    // caller's standard offset applies.
    if (contentHeight < 0 || !(alignment & static_cast<int32_t>(kVerticalBits)))
        return standard;
    const int32_t room = height - contentHeight;
    if (alignment & DT_BOTTOM)
        return room;
    // A height of 20 and a content of 15 leave 5: the bottom offset is 5, the centred one 2. A
    // single spare pixel goes above the content, where halving would give 0. Content that is too
    // tall gets a negative offset and starts above the cell.
    return room == 1 ? 1 : room / 2;
}

// --- Painting -------------------------------------------------------------------------------------------------------

// Each colour covers those before it: that of the cell, of every second row, of the row under the mouse, of the
// selection. The cell that is edited keeps its own, which the editor over it has, too.
void C_Gui_TabStamp::ChooseColours(S_CellPaint& paint, C_Gui_TabField* cell) const
{
    const S_GridColours& colours = mTable.colours;
    const int32_t row = cell ? cell->GetRow() : -1;
    const bool isHot = cell && row == mTable.GetMouse().GetHotCell().row;

    // The base colours must come first, as the later steps only replace them where a colour is
    // set.
    mTable.GetCellColors(this, cell, paint.textColour, paint.background);
    if (paint.alternate)
        Choose(paint.background, colours.alternateBack);
    if (isHot) {
        Choose(paint.background, colours.hotBack);
        Choose(paint.textColour, colours.hotText);
    }

    const uint32_t marks = GetMarkFlags();
    // With kMarkRow the whole selected row is marked, with kMarkColumn only its cell in the
    // remembered column. PaintCell and PaintText read this result for the extra space, the dotted
    // lines and the font.
    paint.selected =
        cell && mTable.IsRowSelected(row) &&
        ((marks & kMarkRow) || ((marks & kMarkColumn) && mColumn == mTable.GetSelection().GetRememberedColumn()));
    if (!paint.selected)
        return;
    // paint.selected stays true here although the colours of the selection are dropped. Passing no
    // stamp to GetCellColors replaces all that was chosen above.
    if (paint.focused && cell == mTable.GetEdit().GetCell() && mTable.GetEdit().GetWindow() && !t_SnapshotRendering) {
        mTable.GetCellColors(nullptr, cell, paint.textColour, paint.background);
        return;
    }
    Choose(paint.textColour, paint.focused ? colours.selectionText : colours.inactiveText);
    Choose(paint.background, paint.focused ? colours.selectionBack : colours.inactiveBack);
}

void C_Gui_TabStamp::PaintCell(S_CellPaint& paint, C_Gui_TabField* cell)
{
    ChooseColours(paint, cell);
    // Comes before the return for missing cells, so that their area is covered too.
    FillSolid(paint.dc, paint.rect, paint.background);
    // Nodes without a row of the element have nothing in the other columns.
    const bool isTree = AsTreeStamp();
    if (!cell || (!isTree && mTable.DisplayToRow(cell->GetRow()) == -1))
        return;
    const int32_t extraSpace = cell->GetExtraBottomSpace();
    // The extra space below the content is not part of the selection, so it gets the column's own
    // background back.
    if (paint.selected && extraSpace > 0) {
        COLORREF back = backColour;
        if (paint.alternate)
            Choose(back, mTable.colours.alternateBack);
        FillSolid(paint.dc, paint.rect.left, paint.rect.bottom - extraSpace, paint.rect.Width(), extraSpace, back);
    }
    const C_Gui_TabRow* row = mTable.GetRow(cell->GetRow());
    // Tree columns go without the bands and frames of the row. The bands lie under the text, the
    // frames are drawn over it further down.
    const C_Gui_TabObjBoxAppearance* boxes = row && !isTree ? row->GetDecoration() : nullptr;
    if (boxes) {
        for (const auto& band : boxes->bands)
            FillSolid(paint.dc, paint.rect.left, paint.rect.top + band.y, paint.rect.Width(), band.height, band.colour);
    }
    if (cell->Has(C_Gui_TabField::kSunken))
        DrawClientEdge(paint.dc, paint.rect);

    // In a group of equal values only the first cell shows its content; the others keep their
    // background and frames.
    const bool isContinuation = cell->Has(C_Gui_TabField::kGrouped) && !cell->Has(C_Gui_TabField::kGroupStart);
    if (!cell->Has(C_Gui_TabField::kContentHidden) && !isContinuation) {
        const S_CellMargins margins = GetMargins();
        paint.content = paint.rect;
        paint.content.left += PaintGroupMarker(paint, *cell);
        // The extra space is cut off along with the bottom margin, because MeasureCell has added
        // both to the height.
        paint.content.DeflateRect(margins.left, margins.top, margins.right, margins.bottom + extraSpace);
        // Beside an embedded element, a tree column still shows the lines and the button of the node.
        if (isTree || !PaintEmbeddedElement(paint, *cell)) {
            // PaintButton draws at the right edge and returns the width it needs. It has to run
            // before PaintContent, or the text would run under the button.
            paint.content.right -= PaintButton(paint, *cell);
            PaintContent(paint, *cell);
        }
    }
    if (paint.selected && (GetMarkFlags() & kMarkDotted) && (GetMarkFlags() & kMarkRow)) {
        // Two lines of two pixels each, outside the cell by the line height. Black and white
        // alternate by the x of the device context, not of the cell, so the pattern runs on
        // without a break from column to column.
        const int32_t shift = mTable.GetLineHeight();
        for (const int32_t y : {paint.rect.top - shift, paint.rect.bottom - 2 + shift}) {
            for (int32_t x = paint.rect.left + 1; x < paint.rect.right - 2; ++x) {
                SetPixelV(paint.dc, x, y, x & 1 ? 0xFFFFFF : 0);
                SetPixelV(paint.dc, x, y + 1, x & 1 ? 0xFFFFFF : 0);
            }
        }
    }
    if (boxes) {
        for (const auto& frame : boxes->frames)
            FillSolid(paint.dc, paint.rect.left, paint.rect.top + frame.y, paint.rect.Width(), frame.height,
                      frame.colour);
    }
    // The ends sit at the right edge of the row, hence in its last shown column alone. Unlike the
    // bands, they appear in a tree column too.
    if (row && row->GetDecoration() && mColumn == mTable.GetHeader().LastShownEntry()) {
        for (const auto& end : row->GetDecoration()->ends)
            FillSolid(paint.dc, paint.rect.right - end.width, paint.rect.top + end.y, end.width, end.height,
                      end.colour);
    }
    PaintFocusMark(paint, *cell);
    if (cell->Has(C_Gui_TabField::kFramed) && frameColour != kDefaultColour) {
        // kDefaultColour means no frame, kUnsetColour a raised one in system colours, and any
        // other value a frame in that single colour.
        const bool isSystem = frameColour == kUnsetColour;
        const COLORREF light = isSystem ? GetSysColor(COLOR_BTNHIGHLIGHT) : frameColour;
        const COLORREF dark = isSystem ? GetSysColor(COLOR_BTNSHADOW) : frameColour;
        // The dark frame goes all the way round first; the light lines then cover its top and left
        // sides.
        DrawRectFrameFromRect(paint.dc, paint.rect, dark);
        FillSolid(paint.dc, paint.rect.left, paint.rect.top, paint.rect.Width(), 1, light);
        FillSolid(paint.dc, paint.rect.left, paint.rect.top, 1, paint.rect.Height(), light);
    }
}

int32_t C_Gui_TabStamp::PaintGroupMarker(const S_CellPaint& paint, const C_Gui_TabField& cell) const
{
    if (!mEntry || !mEntry->groupsEqualValues)
        return 0;
    if (cell.Has(C_Gui_TabField::kGroupStart)) {
        const int32_t y = paint.rect.CenterPoint().y - GetTreeBoxSize() / 2;
        DrawExpander(paint.dc, paint.rect.left + kBeforeExpander, y, !cell.Has(C_Gui_TabField::kGroupCollapsed));
    }
    // Cells inside the group reserve the width without drawing a box, so that all contents of the
    // column begin at the same x.
    return GetGroupMarkerWidth();
}

void C_Gui_TabStamp::PaintText(const S_CellPaint& paint, C_Gui_TabField& cell, UINT mode, int32_t inset)
{
    const C_StringU text = mode & DT_SINGLELINE ? InOneLine(cell.GetSeenText()) : cell.GetSeenText();
    if (text.IsEmpty())
        return;
    const int32_t alignment = GetAlignment();
    CRect rect = paint.content;
    if (alignment & static_cast<int32_t>(kVerticalBits)) {
        // Measured before the inset is cut off, since MeasureContent takes the insets from the
        // width itself. Naming the class keeps an override in a derived class from answering.
        const int32_t height = C_Gui_TabStamp::MeasureContent(cell, rect.Width(), paint.focused, paint.selected);
        rect.top += VerticalOffset(alignment, rect.Height(), height - C_Gui_Table::kAroundText);
    }
    rect.DeflateRect(inset, 0);
    if (rect.IsRectEmpty())
        return;
    // A cut number such as "91,50" for 191,50 would look like a whole one, so it ends with an ellipsis.
    const bool isValue =
        cell.GetKind() != C_Gui_TabField::Kind::Text && cell.GetKind() != C_Gui_TabField::Kind::TreeNode;
    // Other text that is aligned to the left is simply cut at the edge.
    if (mode & DT_SINGLELINE && (isValue || alignment & (DT_CENTER | DT_RIGHT)))
        mode |= DT_END_ELLIPSIS;
    const uint16_t font = mTable.GetCellFontId(cell, paint.focused, paint.selected);
    const HGDIOBJ former = SelectObject(paint.dc, mTable.GetFont(font));
    SetTextColor(paint.dc, paint.textColour);
    SetBkMode(paint.dc, TRANSPARENT);
    // rect.top already holds the vertical place, so only the horizontal bits are passed on.
    DrawText(paint.dc, text.GetText(), text.GetLength(), &rect,
             mode | GetTextDrawingFlags() | (static_cast<UINT>(alignment) & ~kVerticalBits));
    SelectObject(paint.dc, former);
}

// The mark stands for the current cell alone; elements in the cell have a focus of their own.
void C_Gui_TabStamp::PaintFocusMark(const S_CellPaint& paint, const C_Gui_TabField& cell) const
{
    const uint32_t marks = GetMarkFlags();
    if (t_SnapshotRendering) // the steps of a recorded test do not say which cell is current
        return;
    if (&cell != mTable.GetSelection().GetCurrent() || cell.Has(C_Gui_TabField::kSunken) ||
        mTable.GetHeader().IsMoving())
        return;
    // A visible element in the cell suppresses the mark; a hidden one does not.
    const HWND element = mTable.GetHostedElements().GetCellWindow(cell.GetStateElementId());
    if (element && IsWindowVisible(element))
        return;
    // Lines win over the frame if both flags are set. They also show without the focus, in
    // auxMarker, while the frame needs the focus.
    if (marks & kMarkCurrentLines) {
        const COLORREF colour = paint.focused ? mTable.colours.dropMarker : mTable.colours.auxMarker;
        if (colour == kUnsetColour)
            return;
        FillSolid(paint.dc, paint.rect.left, paint.rect.top, paint.rect.Width(), 1, colour);
        FillSolid(paint.dc, paint.rect.left, paint.rect.bottom - 1, paint.rect.Width(), 1, colour);
    } else if ((marks & kMarkCurrentFrame) && paint.focused) {
        // DrawFocusRect inverts pixels, so a second call would erase the frame. It relies on
        // PaintCell having just filled the cell.
        DrawFocusRect(paint.dc, &paint.rect);
    }
}

void C_Gui_TabStamp::PaintCellBorders(HDC dc, CRect rect, const C_Gui_TabField& cell) const
{
    const S_TabCellStyle* style = cell.GetStyle();
    if (!style || !style->borders)
        return;
    // With both kinds of grid lines the rectangle grows by one pixel on every side, so that the
    // borders cover those lines. Top and left stop at 0.
    if (mTable.options.hasRowLines) {
        ++rect.right;
        rect.top = std::max(rect.top - 1, 0);
    }
    if (mTable.options.hasColumnLines) {
        rect.left = std::max(rect.left - 1, 0);
        ++rect.bottom;
    }
    const auto& [top, left, right, bottom] = *style->borders;
    // Borders without a width or colour are left out. A top byte of 0xFD marks a system colour
    // whose index is in the lowest byte: 0xFD000005 becomes GetSysColor(5).
    const auto fill = [&](int32_t x, int32_t y, int32_t width, int32_t height, COLORREF colour) {
        if (width > 0 && height > 0 && colour != kUnsetColour)
            FillSolid(dc, x, y, width, height, colour >> 24 == 0xFD ? GetSysColor(colour & 0xFF) : colour);
    };
    // Each border is centred on the edge pixel of the cell. For a width of 3 and a cell from 10 to
    // 50, the left one covers 9 to 11 and the right one 48 to 50. The top is drawn last and wins
    // at the corners.
    fill(rect.left - left.width / 2, rect.top, left.width, rect.Height(), left.colour);
    fill(rect.right + right.width / 2 - right.width, rect.top, right.width, rect.Height(), right.colour);
    fill(rect.left, rect.bottom + bottom.width / 2 - bottom.width, rect.Width(), bottom.width, bottom.colour);
    fill(rect.left, rect.top - top.width / 2, rect.Width(), top.width, top.colour);
}

bool C_Gui_TabStamp::PaintEmbeddedElement(const S_CellPaint& paint, C_Gui_TabField& cell)
{
    // False, here or for want of a window, makes PaintCell draw the button and the text instead.
    if (!cell.HasEmbeddedElements())
        return false;
    const int32_t id = cell.GetStateElementId();
    const HWND window = mTable.GetHostedElements().GetCellWindow(id);
    if (!window)
        return false;
    const int32_t first = cell.GetEmbeddedElementId(true);
    // A cell may hold two elements. With 7 and 8, of which 8 is in use, the other is 7; if both
    // ids are the same there is no other, and -1 is passed.
    const int32_t other = id == first ? cell.GetEmbeddedElementId(false) : first;
    mTable.GetHostedElements().OnHeaderCommand(cell, id, other == id ? -1 : other);
    cell.RememberElementWindow(window);
    CRect place = paint.rect;
    // An element that would begin beyond the right edge gets an empty place, not a reversed one.
    place.left = std::min<int>(place.left + GetElementLeft(cell), place.right);
    mTable.GetPainter().ShowEmbeddedWindow(window, id, mColumn, place);
    return true;
}

void C_Gui_TabStamp::ToggleGroup(C_Gui_TabField& cell)
{
    const bool wasCollapsed = cell.Has(C_Gui_TabField::kGroupCollapsed);
    cell.SetFlag(C_Gui_TabField::kGroupCollapsed, !wasCollapsed);
    // Told after the flag has changed, but with the former state: true means that the group has
    // just been opened.
    mTable.OnMergedGroupToggled(mColumn, cell.GetRow(), wasCollapsed);
    mTable.UpdateLayout();
}

// --- Editing --------------------------------------------------------------------------------------------------------

bool C_Gui_TabStamp::IsCellReadOnly(const C_Gui_TabField* cell) const
{
    if (!mTable.options.isInteractive)
        return true;
    // Without a cell the answer holds for the column as a whole.
    if (!cell)
        return isReadOnly;
    if (cell->Has(C_Gui_TabField::kDisabled) || cell->Has(C_Gui_TabField::kReadOnly) || isReadOnly ||
        mTable.IsColumnReadOnly(mColumn) || mTable.IsElementReadOnly())
        return true;
    const C_Gui_TabRow* row = mTable.GetRow(cell->GetRow());
    // A cell whose row does not exist counts as read-only.
    return !row || row->Has(C_Gui_TabRow::kReadOnly);
}

// Gives the mask for editing, or an empty string if the present text does not fit it, so that such
// a text can be edited without a mask. An empty text fits every mask.
C_StringU C_Gui_TabStamp::FindMaskFor(const C_Gui_TabField& cell, const C_StringU& text) const
{
    const C_StringU name = mTable.MakeDateFormat(cell.GetFormatRef(), cell.GetFormatId());
    C_Format mask;
    const bool fits = name.IsEmpty() || text.IsEmpty() ||
                      (mask.Set(name, C_MultiString(), nullptr) && mask.IsValidText(C_MultiString(text)));
    return fits ? name : C_StringU();
}

// Asks less than IsCellReadOnly: only the stamp and the edited cell count, not the row, the table
// or a disabled cell. EndEdit relies on it to rule out a missing cell.
bool C_Gui_TabStamp::CanTakeValue() const
{
    const C_Gui_TabField* cell = mTable.GetEdit().GetCell();
    return !isReadOnly && cell && !cell->Has(C_Gui_TabField::kReadOnly);
}

bool C_Gui_TabStamp::ApplyEditorValue()
{
    bool changed = false;
    if (CanTakeValue())
        TakeEditorValue(changed);
    // True even when nothing was taken, so the result does not tell whether the value has changed.
    return true;
}

void C_Gui_TabStamp::TakeEditorText(C_Gui_TabField& cell, bool& changed)
{
    const C_StringU text = GetEditorText();
    const bool required = cell.Has(C_Gui_TabField::kRequired);
    C_Gui_TabWgtMaskEditline& editor = mTable.GetEdit().GetMaskEditor();
    // An emptied editor of a required cell is ignored: the cell keeps its former text and the
    // table gets no notice.
    if (editor.IsUntouched() || text == cell.GetText() || (text.IsEmpty() && required))
        return;
    changed = true;
    editor.NoteKnown();
    const int32_t row = cell.GetRow();
    // The first notice has to come while the cell still holds the old text, the second once it has
    // the new one.
    mTable.OnCellValueChanging(mColumn, row);
    cell.SetText(text, required);
    mTable.OnCellValueChanged(mColumn, row);
}

void C_Gui_TabStamp::MoveEditor(const CRect& rect)
{
    if (CWnd* editor = mTable.GetEdit().GetWindow())
        editor->MoveWindow(rect); // also paints what was under the editor
}

void C_Gui_TabStamp::EndEdit(bool applied, HWND focus)
{
    if (CWnd* editor = mTable.GetEdit().GetWindow(); editor && editor->m_hWnd) {
        // Cleared before the window is hidden, because ShowWindow sends messages at once, and code
        // that they run must not find an editor any more.
        mTable.GetEdit().SetWindow(nullptr);
        editor->ShowWindow(SW_HIDE);
        // The window is hidden and shrunk, not destroyed here. FALSE spares a repaint.
        editor->MoveWindow(0, 0, 0, 0, FALSE);
    }
    // Runs even if there was no editor window. The table learns of the end only for cells that
    // could take a value.
    if (CanTakeValue()) {
        const C_Gui_TabField& cell = *mTable.GetEdit().GetCell();
        mTable.OnCellEditEnded(cell.GetColumn(), cell.GetRow(), applied, focus);
    }
    mbEditorInput = false;
}

} // namespace client
