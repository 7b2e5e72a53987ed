// Calculates the positions in a text field and draws it.
#include "platform/controls/edit_control.h"

#include "platform/draw/scaled.h"
#include "platform/system/system_values.h"
#include "platform/window/scrolling.h"

#include <algorithm>
#include <vector>

namespace platform {

namespace {

// The width of a tab, added behind the text before it; there are no fixed tab stops.
constexpr int kTabCharacters = 8;
constexpr ScreenLength kBesideText{1}, kAboveText{1}, kBesideBorder{2}; // of the text

// True when there is free space between the window's edge and its client area.
bool HasRoomAbove(HWND window)
{
    // The distance between the two tops is what the window has above its client area. It counts as
    // room only when it exceeds the height of one edge; if a call fails, the answer is false.
    RECT frame;
    POINT client = {0, 0};
    return GetWindowRect(window, &frame) && ClientToScreen(window, &client) &&
           client.y - frame.top > GetSystemMetrics(SM_CYEDGE);
}

} // namespace

// --- Geometry -------------------------------------------------------------------------------------------------------

RECT EditControl::TextRect() const
{
    // A given rectangle is used as it is, without margins or distances from the border.
    if (!IsRectEmpty(&mGivenRect))
        return mGivenRect;
    RECT rect = ClientRect();
    // Behind the last character, there is room for the caret.
    rect.left += kBesideText + mLeftMargin;
    rect.right -= kBesideText + mRightMargin;
    // One pixel is left free above the text if there is another one below it, and if the window has no other space
    // above.
    if ((GetWindowLong(mWindow, GWL_EXSTYLE) & WS_EX_CLIENTEDGE || Style() & WS_BORDER) &&
        (IsMultiline() || (rect.bottom - FontMeasure(CurrentFont()).Height() > kAboveText && !HasRoomAbove(mWindow))))
        rect.top += kAboveText;
    // In a field with a border, the text is centred vertically, like the label beside it, and keeps a distance from the
    // border.
    if (Style() & WS_BORDER && !IsMultiline()) {
        // With a bottom of 20 and a font height of 14, the text starts at 3. If the font is higher
        // than the field, the top stays where it was.
        rect.top = std::max<int>(rect.top, (rect.bottom - FontMeasure(CurrentFont()).Height()) / 2);
        rect.left += kBesideBorder;
        rect.right -= kBesideBorder;
    }
    // Margins wider than the field would otherwise give a negative width; ScrollToCaret relies on
    // 0 as the smallest.
    rect.right = std::max(rect.right, rect.left);
    return rect;
}

int EditControl::VisibleLines() const
{
    const RECT rect = TextRect();
    // A line that is cut off at the bottom does not count: 40 pixels with a height of 15 give 2.
    // The minimum of 1 keeps the limits in ScrollToCaret in order.
    return std::max<int>(1, (rect.bottom - rect.top) / FontMeasure(CurrentFont()).Height());
}

// The result has at least one part, even for an empty line, so callers may use the last one
// without a test.
std::vector<EditControl::Part> EditControl::PartsOf(const FontMeasure& font, std::u16string_view line) const
{
    std::vector<Part> parts;
    int left = 0;
    for (size_t begin = 0;;) {
        // In a password field, a tab is shown as the password character like the others and
        // divides nothing.
        const size_t tab = mPassword ? line.npos : line.find(u'\t', begin);
        const std::u16string_view text = line.substr(begin, tab - begin);
        Part part{mPassword ? std::u16string(text.size(), mPassword) : std::u16string(text), static_cast<int>(begin),
                  left, 0};
        // Line ends can remain inside a line, as when the whole text is one line. They are
        // replaced one for one, so that an index in the part plus its beginning is still the index
        // in the line.
        std::ranges::replace_if(
            part.text, [](char16_t letter) { return letter == u'\r' || letter == u'\n'; }, u' ');
        part.width = font.Width(part.text);
        // If "ab" is 10 wide and the average character 5, the part behind "ab\t" has its left at
        // 10 + 40 = 50 and begins at index 3.
        left += part.width + kTabCharacters * font.Average();
        parts.push_back(std::move(part));
        if (tab == line.npos)
            return parts;
        begin = tab + 1;
    }
}

int EditControl::LineWidth(const FontMeasure& font, int line) const
{
    // A tab at the end of the line is included, as an empty part follows it.
    const Part last = PartsOf(font, mText.Line(line)).back();
    return last.left + last.width;
}

int EditControl::CaretInLine(const FontMeasure& font, int line, int position) const
{
    const std::u16string_view text = mText.Line(line);
    // A position between the characters that end the line is treated as the end of its text.
    position = std::clamp(position - mText.LineStart(line), 0, static_cast<int>(text.size()));
    const std::vector<Part> parts = PartsOf(font, text);
    // Searching from the back finds the part that holds the position. The first part begins at 0,
    // so one is always found. A position before a tab belongs to the part on its left, one behind
    // it to the next part.
    const auto part =
        std::find_if(parts.rbegin(), parts.rend(), [&](const Part& one) { return one.begin <= position; });
    return part->left + font.CaretAt(part->text, static_cast<size_t>(position - part->begin));
}

std::vector<std::pair<int, int>> EditControl::MarkedParts(const FontMeasure& font, int line, int from, int to) const
{
    std::vector<std::pair<int, int>> marked;
    const std::u16string_view text = mText.Line(line);
    const int start = mText.LineStart(line);
    // The selection may begin or end in other lines, so it is first limited to this line and then
    // to each part.
    from = std::clamp(from - start, 0, static_cast<int>(text.size()));
    to = std::clamp(to - start, 0, static_cast<int>(text.size()));
    for (const Part& part : PartsOf(font, text)) {
        const int length = static_cast<int>(part.text.size());
        const int first = std::clamp(from - part.begin, 0, length);
        const int last = std::clamp(to - part.begin, 0, length);
        for (const auto& [left, right] : font.Covered(part.text, static_cast<size_t>(first), static_cast<size_t>(last)))
            marked.push_back({part.left + left, part.left + right});
        // The index of the tab behind this part. For the last part it equals the length of the
        // line, which `to` cannot exceed, so no tab is marked there. In "ab\tc", a selection from
        // 1 to 3 covers "b" and the tab at 2.
        const int tab = part.begin + length;
        if (from <= tab && to > tab)
            marked.push_back({part.left + part.width, part.left + part.width + kTabCharacters * font.Average()});
    }
    return marked;
}

int EditControl::LineLeft(const FontMeasure& font, const RECT& rect, int line) const
{
    // Alignment applies only while the line is narrower than the field, and such a line then
    // ignores the scroll position. With 100 pixels for a line of 60, it is moved by 40 at the
    // right and by 20 in the centre. Right wins if both styles are set.
    const int spare = rect.right - rect.left - LineWidth(font, line);
    const DWORD style = Style();
    if (spare <= 0 || !(style & (ES_CENTER | ES_RIGHT)))
        return rect.left - mScrollX;
    return rect.left + (style & ES_RIGHT ? spare : spare / 2);
}

POINT EditControl::PointOf(int position) const
{
    const FontMeasure font(CurrentFont());
    const RECT rect = TextRect();
    const int line = mText.LineOf(position);
    return {LineLeft(font, rect, line) + CaretInLine(font, line, position),
            rect.top + (line - mTopLine) * font.Height()};
}

int EditControl::PositionAt(POINT point) const
{
    const FontMeasure font(CurrentFont());
    const RECT rect = TextRect();
    int line = 0;
    if (IsMultiline()) {
        const int down = point.y - rect.top;
        // Division rounds towards zero, so points above the text are corrected to round down. With
        // a height of 15, -1 and -15 give row -1 and -16 gives row -2; otherwise the pixels just
        // above would count as the top line.
        const int rows = down < 0 ? (down - font.Height() + 1) / font.Height() : down / font.Height();
        line = std::clamp(mTopLine + rows, 0, mText.LineCount() - 1);
    }
    const int x = point.x - LineLeft(font, rect, line);
    const std::vector<Part> parts = PartsOf(font, mText.Line(line));
    const int halfTab = kTabCharacters * font.Average() / 2;
    // The last part is not tested but taken when no other matches. Half a tab is added to each
    // part, so that a point on a tab goes to the nearer side of it.
    const auto part = std::find_if(parts.begin(), parts.end() - 1,
                                   [&](const Part& one) { return x < one.left + one.width + halfTab; });
    return mText.LineStart(line) + part->begin + static_cast<int>(font.PlaceAt(part->text, x - part->left));
}

int EditControl::CharacterAt(POINT point) const
{
    // The nearest position can be behind the character under the mouse. If a character at index 3
    // covers 30 to 40, then 37 gives position 4, and the range of the character before it shows
    // that 3 is meant.
    const int position = PositionAt(point);
    const int line = mText.LineOf(position);
    const int before = mText.Before(position);
    const FontMeasure font(CurrentFont());
    const int x = point.x - LineLeft(font, TextRect(), line);
    const auto covers = [x](const std::pair<int, int>& part) { return x >= part.first && x < part.second; };
    // The character before may be the end of the previous line, which is not in this row.
    const bool isBefore =
        before >= mText.LineStart(line) && std::ranges::any_of(MarkedParts(font, line, before, position), covers);
    return isBefore ? before : position;
}

bool EditControl::Fits(std::u16string_view text) const
{
    const DWORD style = Style();
    const FontMeasure font(CurrentFont());
    if (style & ES_MULTILINE) {
        // Width is not tested in a field of several lines, so text without a line feed is
        // accepted.
        if (style & (ES_AUTOVSCROLL | WS_VSCROLL) || text.find(u'\n') == text.npos)
            return true;
        return mText.LineCount() + std::count(text.begin(), text.end(), u'\n') <= VisibleLines();
    }
    if (style & ES_AUTOHSCROLL)
        return true;
    // The whole future text is measured, so that tabs, password characters and the removed
    // selection are taken into account.
    std::u16string wanted = mText.Text();
    wanted.replace(static_cast<size_t>(mText.Start()), mText.Selected().size(), text);
    const Part last = PartsOf(font, wanted).back();
    const RECT rect = TextRect();
    return last.left + last.width <= rect.right - rect.left;
}

// --- Scrolling ------------------------------------------------------------------------------------------------------

void EditControl::ScrollToCaret()
{
    const RECT rect = TextRect();
    const int view = rect.right - rect.left;
    if (view == 0)
        return; // the window has not got its size yet
    // With everything at the start there is nothing to scroll, which spares measuring the line.
    if (mText.Caret() == 0 && mScrollX == 0 && mTopLine == 0) {
        PlaceCaret();
        return;
    }
    const FontMeasure font(CurrentFont());
    const int line = mText.LineOf(mText.Caret());
    const int x = CaretInLine(font, line, mText.Caret());
    // In a view of 100 that starts at 0, a caret at 120 scrolls to 45 and then stands at 75. In
    // one that starts at 200, a caret at 190 scrolls to 165 and stands at 25. ScrollTo corrects
    // values beyond the text.
    int scroll = mScrollX;
    // The text scrolls by a quarter of the field, so that it does not move with every character.
    if (x < scroll)
        scroll = x - view / 4;
    else if (x > scroll + view)
        scroll = x - view * 3 / 4;
    const int top = IsMultiline() ? std::clamp(mTopLine, line - VisibleLines() + 1, line) : 0;
    const bool staysAtStart = scroll == 0 && top == 0 && mScrollX == 0 && mTopLine == 0;
    if (staysAtStart)
        PlaceCaret();
    else
        ScrollTo(scroll, top);
}

void EditControl::ScrollTo(int x, int line)
{
    const FontMeasure font(CurrentFont());
    const RECT rect = TextRect();
    const int view = rect.right - rect.left;
    // Lines are measured only for a positive target, as any other becomes 0 in any case.
    int widest = 0;
    for (int i = IsMultiline() ? mText.LineCount() - 1 : 0; x > 0 && i >= 0; --i)
        widest = std::max(widest, LineWidth(font, i));
    x = std::clamp(x, 0, std::max(widest - view, 0));
    // The last page stays full: 20 lines with 5 visible allow 15 as the highest top line.
    line = std::clamp(line, 0, IsMultiline() ? std::max(mText.LineCount() - VisibleLines(), 0) : 0);
    if (x != mScrollX || line != mTopLine) {
        mScrollX = x;
        mTopLine = line;
        Invalidate();
    }
    // Done even if the place is the same, because the text or the caret may have changed.
    UpdateBars();
    PlaceCaret();
}

void EditControl::UpdateBars()
{
    const DWORD style = Style();
    SCROLLINFO info;
    // A bar that is not needed is disabled instead of hidden, so the client area keeps its width
    // and height.
    info.fMask = SIF_ALL | SIF_DISABLENOSCROLL;
    if (style & WS_VSCROLL) {
        // The maximum is the last line, not the count. With the page size, 20 lines and 5 visible
        // ones let the bar reach 19 - 5 + 1 = 15, the same limit as in ScrollTo.
        info.nMax = mText.LineCount() - 1;
        info.nPage = static_cast<UINT>(VisibleLines());
        info.nPos = mTopLine;
        SetScrollInfo(mWindow, SB_VERT, &info, TRUE);
    }
    if (style & WS_HSCROLL) {
        const FontMeasure font(CurrentFont());
        const RECT rect = TextRect();
        // The vertical bar may have left its own maximum here, which must not take part in the
        // search for the widest line.
        info.nMax = 0;
        for (int i = 0; i < mText.LineCount(); ++i)
            info.nMax = std::max(info.nMax, LineWidth(font, i));
        info.nPage = static_cast<UINT>(rect.right - rect.left);
        info.nPos = mScrollX;
        SetScrollInfo(mWindow, SB_HORZ, &info, TRUE);
    }
}

void EditControl::OnScroll(bool vertical, int code, int position)
{
    const SCROLLINFO info = GetScrollInfo(mWindow, vertical ? SB_VERT : SB_HORZ);
    const int step = vertical ? 1 : FontMeasure(CurrentFont()).Average();
    // One step of the old view stays visible after paging: 10 lines move by 9. The minimum of one
    // step lets a view of a single line move too.
    const int page = std::max(static_cast<int>(info.nPage) - step, step);
    int target = vertical ? mTopLine : mScrollX;
    switch (code) {
    case SB_LINEUP: target -= step; break;
    case SB_LINEDOWN: target += step; break;
    case SB_PAGEUP: target -= page; break;
    case SB_PAGEDOWN: target += page; break;
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION: target = position; break;
    case SB_TOP: target = 0; break;
    // This is beyond the last possible place; ScrollTo limits it, as it does the targets above.
    case SB_BOTTOM: target = info.nMax; break;
    default: return;
    }
    ScrollTo(vertical ? mScrollX : target, vertical ? target : mTopLine);
}

void EditControl::PlaceCaret() const
{
    // The caret belongs to the window with the focus, so a field without it must not move it.
    if (!HasFocus())
        return;
    const POINT point = PointOf(mText.Caret());
    SetCaretPos(point.x, point.y);
}

// --- Painting -------------------------------------------------------------------------------------------------------

void EditControl::Draw(HDC dc, const RECT& client)
{
    const DWORD style = Style();
    const bool disabled = style & WS_DISABLED;
    // A read-only field asks for its colours like a disabled one, as static text.
    const HBRUSH background = AskColours(dc, disabled || style & ES_READONLY ? WM_CTLCOLORSTATIC : WM_CTLCOLOREDIT);
    FillRect(dc, &client, background);
    UseStateColour(dc);

    const FontMeasure font(CurrentFont());
    // The font must be the one that is measured, or letters and calculated positions would not
    // match.
    const Selected selected(dc, CurrentFont());
    const RECT rect = TextRect();
    IntersectClipRect(dc, rect.left - 1, rect.top, rect.right + 1, rect.bottom);
    RECT clip;
    // The box lets the loop below skip rows that need no painting: those above it are passed over,
    // and the first one below it ends the loop.
    GetClipBox(dc, &clip);
    const bool showSelection = mText.HasSelection() && (HasFocus() || style & ES_NOHIDESEL);
    const int lines = IsMultiline() ? mText.LineCount() : 1;
    for (int line = mTopLine; line < lines; ++line) {
        RECT row = {rect.left, rect.top + (line - mTopLine) * font.Height(), rect.right, 0};
        row.bottom = row.top + font.Height();
        if (row.top >= clip.bottom)
            break;
        if (row.bottom > clip.top)
            DrawLine(dc, font, row, line, showSelection);
    }
}

void EditControl::DrawLine(HDC dc, const FontMeasure& font, const RECT& rect, int line, bool showSelection) const
{
    const int x = LineLeft(font, rect, line);
    const std::vector<Part> parts = PartsOf(font, mText.Line(line));
    // Draws the complete line in the current colours. It runs again for each marked range, with
    // clipping, so that letters keep their places and their shapes at the edge of the selection.
    const auto draw = [&] {
        for (const Part& part : parts)
            TextOut(dc, x + part.left, rect.top, part.text.c_str(), static_cast<int>(part.text.size()));
    };
    draw();
    const int start = mText.LineStart(line);
    // Includes the characters that end the line, so a selection of nothing but the line end is
    // also shown.
    const int end = line + 1 < mText.LineCount() ? mText.LineStart(line + 1) : mText.Length();
    if (!showSelection || mText.Start() >= end || mText.End() <= start)
        return;
    // The selected parts are drawn again in their colours.
    std::vector<std::pair<int, int>> marked = MarkedParts(font, line, mText.Start(), mText.End());
    if (mText.End() > mText.LineEnd(line)) { // the selection includes the line's end
        // A narrow strip behind the text stands for the line end. It is what makes a selected
        // empty line visible.
        const int width = LineWidth(font, line);
        marked.push_back({width, width + font.Average() / 2});
    }
    for (const auto& [from, to] : marked) {
        const RECT area = {x + from, rect.top, x + to, rect.bottom};
        // Clipping can only be narrowed, so without restoring it the next range would be limited
        // to this one. The text colour and background mode are restored with it.
        const int saved = SaveDC(dc);
        IntersectClipRect(dc, area.left, area.top, area.right, area.bottom);
        FillRect(dc, &area, GetSysColorBrush(COLOR_HIGHLIGHT));
        SetTextColor(dc, GetSysColor(COLOR_HIGHLIGHTTEXT));
        // Otherwise the text could paint its own background over the highlight.
        SetBkMode(dc, TRANSPARENT);
        draw();
        RestoreDC(dc, saved);
    }
}

} // namespace platform
