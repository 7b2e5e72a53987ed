// What the header looks like.
#include "table/grid.h"

#include "graphics/drawing/colour_words.h"
#include "graphics/drawing/frames.h"
#include "graphics/values/image_value.h"
#include "gui/lengths.h"
#include "gui/thread_resources.h"

#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

constexpr COLORREF kGrey = 0x808080;
constexpr COLORREF kWhite = 0xFFFFFF;

// Draws the image in the middle of the room's height, and shrinks it if it does not fit.
void DrawFitted(C_ImageValueRepresentation& image, HDC dc, const CRect& room, bool centred)
{
    // An image or a room without any extent would break the divisions below, so nothing is drawn
    // for it.
    if (image.GetWidth() <= 0 || image.GetHeight() <= 0 || room.IsRectEmpty())
        return;
    // The smallest factor keeps the proportions, and the 1.0 prevents enlarging. An image of 32 x
    // 32 in a room of 16 x 20 gets min(1, 0.5, 0.625) = 0.5, so it becomes 16 x 16 and starts 2
    // below the top.
    const double scale =
        std::min({1.0, double(room.Width()) / image.GetWidth(), double(room.Height()) / image.GetHeight()});
    const CSize size(static_cast<int>(image.GetWidth() * scale), static_cast<int>(image.GetHeight() * scale));
    const int x = room.left + (centred ? (room.Width() - size.cx) / 2 : 0);
    const int y = room.top + (room.Height() - size.cy) / 2;
    if (scale < 1)
        image.DrawStretched(dc, x, y, size.cx, size.cy);
    else
        image.Draw(dc, x, y);
}

} // namespace

COLORREF C_Gui_TabHeader::GetFaceColour() const
{
    return faceColour == kUnsetColour ? GetSysColor(COLOR_BTNFACE) : faceColour;
}

// Fills the whole band first, then paints one rectangle for each group of merged entries. The
// entries must have got their paintedX before; those without one are passed over.
void C_Gui_TabHeader::Paint(HDC dc, int32_t right)
{
    if (!mbShown || mHeight == 0)
        return;
    const int32_t top = mTable.GetTopBand();
    FillSolid(dc, 0, top, right, mHeight, GetFaceColour());
    // Fixed entries are painted last, over those that scroll.
    for (const bool scrolling : {true, false}) {
        for (int32_t i = 0; i < GetEntryCount(); ++i) {
            const C_Gui_TabHeaderInfo& entry = *GetEntry(i);
            if (!entry.paintedX || entry.GetWidth() == 0 || entry.isMergedFollower || IsScrollingColumn(i) != scrolling)
                continue;
            // The rectangle reaches to the end of the merged group, with the lines in between.
            // Widths of 50 and 30 with a separator of 1, painted from 10 on, end at 10 + 50 + 30 +
            // 1 = 91.
            int32_t end = *entry.paintedX + entry.GetWidth();
            for (int32_t next = i + 1; next <= GetGroupEnd(i); ++next)
                end += GetEntry(next)->GetWidth() + GetSeparator();
            CRect rect(*entry.paintedX, top, std::min(end, right), top + mHeight);
            SaveDC(dc);
            // Keeps a partly scrolled entry off the fixed ones, while its rectangle stays uncut on
            // the left so that the caption scrolls with it. One separator more is let through on
            // the right, because PaintFrame draws there. RestoreDC also drops the text colour and
            // background mode that PaintLine sets.
            IntersectClipRect(dc, std::max<int>(rect.left, scrolling ? GetFixedWidth() : 0), rect.top,
                              rect.right + GetSeparator(), rect.bottom);
            PaintEntry(dc, i, rect);
            RestoreDC(dc, -1);
        }
    }
}

// The last column of a merged group gives the line colour and the margins. The rectangle is then
// used up from the outside inwards: frame, margins, sort mark, and the caption lines from top to
// bottom.
void C_Gui_TabHeader::PaintEntry(HDC dc, int32_t entry, const CRect& rect)
{
    const C_Gui_TabHeaderInfo& info = *GetEntry(entry);
    const C_Gui_TabColumn* column = mTable.GetColumn(GetGroupEnd(entry));
    COLORREF separator = column ? column->GetStamp().columnLineColour : kDefaultColour;
    if (separator == kDefaultColour)
        separator = mTable.colours.line;
    // A line in the column's own back colour does not show beside its cells, so it is made to
    // vanish in the header as well.
    if (column && separator == column->GetStamp().backColour)
        separator = GetFaceColour();
    FillSolid(dc, rect, GetFaceColour());
    PaintFrame(dc, info, rect, separator);

    CRect inner = rect;
    inner.DeflateRect(kBesideLines, kAboveLines);
    if (column) {
        const S_CellMargins margins = column->GetStamp().GetMargins();
        inner.left += margins.left;
        inner.right -= margins.right;
    }
    const S_SortMark mark = FindSortMark(entry);
    PaintSortMark(dc, entry, inner, mark);
    // The mark stands in the first line only, but all lines give up its room and so end at the
    // same place.
    inner.right -= mark.GetRoom();
    for (int32_t line = 0; line < mLineCount; ++line) {
        inner.bottom = inner.top + info.lines[static_cast<size_t>(line)].height + kBelowLine;
        PaintLine(dc, entry, line, inner);
        inner.top = inner.bottom;
    }
    if (info.editedLine >= 0)
        DrawRectFrameFromRect(dc, GetLineRect(info, info.editedLine), RGB(255, 0, 0));
}

void C_Gui_TabHeader::PaintFrame(HDC dc, const C_Gui_TabHeaderInfo& entry, const CRect& rect, COLORREF separator)
{
    const int32_t bottom = rect.bottom - 1;
    const bool isJoined = entry.joinMode == C_Gui_TabHeaderInfo::Join::WithoutLine;
    // With a border line the entry is flat. Its separator lies at rect.right, just outside the
    // entry, and stops one pixel short so that the border below runs through.
    if (mTable.HasBorderLine()) {
        FillSolid(dc, rect.left, bottom, rect.Width() + GetSeparator(), 1, mTable.colours.border);
        if (!isJoined)
            FillSolid(dc, rect.right, rect.top, 1, rect.Height() - 1, separator);
        return;
    }
    const bool hasOwnLine = hasSecondFrameStyle && hasFrameLines && frameLineColour != kDefaultColour;
    FillSolid(dc, rect.left, rect.top, rect.Width() + GetSeparator(), 1, kWhite);
    // Without the second frame style only the first entry has a left edge. It is recognised by its
    // address, so the caller must pass the header's own entry and not a copy.
    if (hasSecondFrameStyle ? hasFrameLines : &entry == mEntries.front().get())
        FillSolid(dc, rect.left, rect.top, 1, rect.Height() - 1, hasOwnLine ? GetFaceColour() : kWhite);
    FillSolid(dc, rect.left, bottom, rect.Width() + GetSeparator(), 1, kGrey);
    // With a separator of 1 this line stands at rect.right, without one in the last pixel column
    // inside the entry.
    if (!isJoined)
        FillSolid(dc, rect.right - 1 + GetSeparator(), rect.top, 1, rect.Height(),
                  hasOwnLine ? frameLineColour : kGrey);
}

C_Gui_TabHeader::S_SortMark C_Gui_TabHeader::MakeSortMark(bool isMain, bool isUp)
{
    constexpr CSize kUsualSize{9, 7};
    constexpr WidgetPicture kPictures[][2] = {{WidgetPicture::SortedDownSecond, WidgetPicture::SortedUpSecond},
                                              {WidgetPicture::SortedDown, WidgetPicture::SortedUp}};
    S_SortMark mark{.isUp = isUp, .isMain = isMain};
    if (C_Gui__ThreadIcons* icons = C_Gui__ThreadIcons::GetCurrent())
        mark.image = icons->GetPicture(kPictures[isMain][isUp]);
    // Without a picture the usual size reserves the room for the triangle that PaintSortMark draws
    // itself.
    mark.size = mark.image ? CSize(mark.image->GetWidth() + 1, mark.image->GetHeight()) : kUsualSize;
    return mark;
}

// A group shows the mark if the sorted column is anywhere in it. The main sort column goes before
// the previous one, even if its marker is 0 and the group then shows no mark. An image at the
// right of the first line takes the place of the mark.
C_Gui_TabHeader::S_SortMark C_Gui_TabHeader::FindSortMark(int32_t entry) const
{
    const auto spans = [&](int32_t sorted) { return sorted >= entry && sorted <= GetGroupEnd(entry); };
    const bool isMain = spans(sortEntry);
    const C_Gui_TabHeaderInfo* sorted = GetEntry(isMain ? sortEntry : previousSortEntry);
    if (!sorted || sorted->sortMarker == 0 || !(isMain || spans(previousSortEntry)) ||
        GetEntry(entry)->lines.front().rightImage > 0)
        return {};
    return MakeSortMark(isMain, sorted->sortMarker == C_Gui_Table::kAscending);
}

void C_Gui_TabHeader::PaintSortMark(HDC dc, int32_t entry, const CRect& rect, const S_SortMark& mark) const
{
    if (mark.size.cx == 0)
        return;
    const int32_t height = GetEntry(entry)->lines.front().height + kBelowLine;
    const CPoint place(rect.right - mark.size.cx, rect.top + (height - mark.size.cy) / 2);
    if (mark.image) {
        mark.image->Draw(dc, place.x, place.y);
        return;
    }
    const COLORREF colour = mark.isMain ? textColour : kGrey;
    // Four rows, 7, 5, 3 and 1 pixels wide, make the triangle. For an upward mark the widest row
    // is the lowest (y = 4), for a downward one the highest (y = 1).
    for (int32_t i = 0; i < 4; ++i) {
        const int32_t y = mark.isUp ? 4 - i : i + 1;
        FillSolid(dc, place.x + i, place.y + y, 7 - 2 * i, 1, colour);
    }
}

void C_Gui_TabHeader::PaintLine(HDC dc, int32_t entry, int32_t index, CRect rect)
{
    const int32_t side = ScaleWidgetSize(16);
    constexpr WidgetLength kEnoughForImages{25}, kEnoughToAlign{6};
    const Line& line = GetEntry(entry)->lines[static_cast<size_t>(index)];
    // Grey all round, then white over the bottom and right edges, makes the line look pressed in.
    // The white must come second, as the grey frame covers all four edges.
    if (line.isSunken) {
        DrawRectFrameFromRect(dc, rect, kGrey);
        FillSolid(dc, rect.left, rect.bottom - 1, rect.Width(), 1, kWhite);
        FillSolid(dc, rect.right - 1, rect.top, 1, rect.Height(), kWhite);
        rect.DeflateRect(ScaleWidgetSize(2), 1);
    }
    // In a narrow line the side images are left out, so that the text keeps what room there is.
    if (rect.Width() > kEnoughForImages) {
        if (C_ImageValueRepresentation* image = mTable.GetImage(line.leftImage)) {
            DrawFitted(*image, dc, CRect(rect.left, rect.top, rect.left + side, rect.bottom), false);
            rect.left += GetImageRoom();
        }
        if (C_ImageValueRepresentation* image = mTable.GetImage(line.rightImage)) {
            DrawFitted(*image, dc, CRect(rect.right - side, rect.top, rect.right, rect.bottom), false);
            rect.right -= GetImageRoom();
        }
    }
    if (rect.IsRectEmpty())
        return;
    if (C_ImageValueRepresentation* image = mTable.GetImage(line.centreImage)) {
        DrawFitted(*image, dc, rect, true);
        return;
    }
    // The hint stands in for an empty caption and gets a colour of its own below.
    const C_StringU& text = line.caption.IsEmpty() ? line.hint : line.caption;
    if (text.IsEmpty())
        return;
    const HGDIOBJ former = SelectObject(dc, mTable.GetFont(mFontId));
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, line.caption.IsEmpty() ? ContrastColor(mTable.GetFrameColor()) : textColour);
    const UINT format = (mTable.options.hasMultiLineCaptions ? DT_WORDBREAK : DT_SINGLELINE) | DT_NOPREFIX |
                        // A text that nearly fills its room begins at the left, so that its beginning can be read.
                        (rect.Width() - line.width < kEnoughToAlign ? 0 : static_cast<UINT>(line.drawFlags));
    // DT_CALCRECT only measures, and the text is then centred by moving its top: 14 high in a room
    // of 20 gives 6, so it starts 3 lower. A text higher than the room keeps the top edge, so that
    // its first line stays visible.
    CRect needed(0, 0, rect.Width(), 0xFFFF);
    DrawText(dc, text.GetText(), text.GetLength(), &needed, format | DT_CALCRECT);
    if (const int32_t room = rect.Height() - needed.Height(); room > 1)
        rect.top += room / 2;
    DrawText(dc, text.GetText(), text.GetLength(), &rect, format);
    SelectObject(dc, former);
}

} // namespace client
