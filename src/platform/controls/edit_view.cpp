// Where the text of a field stands, and how it looks.
#include "platform/controls/edit_control.h"

#include "platform/system/system_values.h"
#include "platform/window/scrolling.h"

#include <algorithm>
#include <vector>

namespace platform {

namespace {

constexpr int kTabCharacters = 8;

} // namespace

// --- Geometry -------------------------------------------------------------------------------------------------------

RECT EditControl::TextRect() const
{
    if (!IsRectEmpty(&mGivenRect))
        return mGivenRect;
    RECT rect = ClientRect();
    // The caret needs a pixel behind the last character.
    rect.left += 1 + mLeftMargin;
    rect.right -= 1 + mRightMargin;
    if (GetWindowLong(mWindow, GWL_EXSTYLE) & WS_EX_CLIENTEDGE || Style() & WS_BORDER)
        rect.top += 1;
    rect.right = std::max(rect.right, rect.left);
    return rect;
}

int EditControl::VisibleLines() const
{
    const RECT rect = TextRect();
    return std::max<int>(1, (rect.bottom - rect.top) / FontMeasure(CurrentFont()).Height());
}

int EditControl::WidthOf(const FontMeasure& font, char16_t character) const
{
    if (mPassword)
        return font.Width(mPassword);
    return character == u'\t' ? kTabCharacters * font.Average() : font.Width(character);
}

int EditControl::WidthUpTo(const FontMeasure& font, int line, int position) const
{
    const std::u16string_view text = mText.Line(line);
    const auto count =
        static_cast<size_t>(std::clamp(position - mText.LineStart(line), 0, static_cast<int>(text.size())));
    int width = 0;
    for (const char16_t character : text.substr(0, count))
        width += WidthOf(font, character);
    return width;
}

int EditControl::LineLeft(const FontMeasure& font, const RECT& rect, int line) const
{
    const int spare = rect.right - rect.left - WidthUpTo(font, line, mText.LineEnd(line));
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
    return {LineLeft(font, rect, line) + WidthUpTo(font, line, position), rect.top + (line - mTopLine) * font.Height()};
}

int EditControl::PositionAt(POINT point) const
{
    const FontMeasure font(CurrentFont());
    const RECT rect = TextRect();
    int line = 0;
    if (IsMultiline()) {
        const int down = point.y - rect.top;
        const int rows = down < 0 ? (down - font.Height() + 1) / font.Height() : down / font.Height();
        line = std::clamp(mTopLine + rows, 0, mText.LineCount() - 1);
    }
    int x = LineLeft(font, rect, line);
    int position = mText.LineStart(line);
    for (const char16_t character : mText.Line(line)) {
        const int width = WidthOf(font, character);
        if (point.x < x + (width + 1) / 2)
            break;
        x += width;
        ++position;
    }
    return position;
}

bool EditControl::Fits(std::u16string_view text) const
{
    const DWORD style = Style();
    const FontMeasure font(CurrentFont());
    if (style & ES_MULTILINE) {
        if (style & (ES_AUTOVSCROLL | WS_VSCROLL) || text.find(u'\n') == text.npos)
            return true;
        return mText.LineCount() + std::count(text.begin(), text.end(), u'\n') <= VisibleLines();
    }
    if (style & ES_AUTOHSCROLL)
        return true;
    int width = WidthUpTo(font, 0, mText.Length());
    for (const char16_t character : mText.Selected())
        width -= WidthOf(font, character);
    for (const char16_t character : text)
        width += WidthOf(font, character);
    const RECT rect = TextRect();
    return width <= rect.right - rect.left;
}

// --- Scrolling ------------------------------------------------------------------------------------------------------

void EditControl::ScrollToCaret()
{
    const RECT rect = TextRect();
    const int view = rect.right - rect.left;
    if (view == 0)
        return; // the field gets its size later
    const FontMeasure font(CurrentFont());
    const int line = mText.LineOf(mText.Caret());
    const int x = WidthUpTo(font, line, mText.Caret());
    int scroll = mScrollX;
    // A quarter of the field comes into view at once, so that not every character moves the text.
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
    int widest = 0;
    for (int i = IsMultiline() ? mText.LineCount() - 1 : 0; x > 0 && i >= 0; --i)
        widest = std::max(widest, WidthUpTo(font, i, mText.LineEnd(i)));
    x = std::clamp(x, 0, std::max(widest - view, 0));
    line = std::clamp(line, 0, IsMultiline() ? std::max(mText.LineCount() - VisibleLines(), 0) : 0);
    if (x != mScrollX || line != mTopLine) {
        mScrollX = x;
        mTopLine = line;
        Invalidate();
    }
    UpdateBars();
    PlaceCaret();
}

void EditControl::UpdateBars()
{
    const DWORD style = Style();
    SCROLLINFO info;
    info.fMask = SIF_ALL | SIF_DISABLENOSCROLL;
    if (style & WS_VSCROLL) {
        info.nMax = mText.LineCount() - 1;
        info.nPage = static_cast<UINT>(VisibleLines());
        info.nPos = mTopLine;
        SetScrollInfo(mWindow, SB_VERT, &info, TRUE);
    }
    if (style & WS_HSCROLL) {
        const FontMeasure font(CurrentFont());
        const RECT rect = TextRect();
        info.nMax = 0;
        for (int i = 0; i < mText.LineCount(); ++i)
            info.nMax = std::max(info.nMax, WidthUpTo(font, i, mText.LineEnd(i)));
        info.nPage = static_cast<UINT>(rect.right - rect.left);
        info.nPos = mScrollX;
        SetScrollInfo(mWindow, SB_HORZ, &info, TRUE);
    }
}

void EditControl::OnScroll(bool vertical, int code, int position)
{
    SCROLLINFO info;
    info.fMask = SIF_ALL;
    GetScrollInfo(mWindow, vertical ? SB_VERT : SB_HORZ, &info);
    const int step = vertical ? 1 : FontMeasure(CurrentFont()).Average();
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
    case SB_BOTTOM: target = info.nMax; break;
    default: return;
    }
    ScrollTo(vertical ? mScrollX : target, vertical ? target : mTopLine);
}

void EditControl::PlaceCaret() const
{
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
    const HBRUSH background = AskColours(dc, disabled || style & ES_READONLY ? WM_CTLCOLORSTATIC : WM_CTLCOLOREDIT);
    FillRect(dc, &client, background);
    UseStateColour(dc);

    const FontMeasure font(CurrentFont());
    const Selected selected(dc, CurrentFont());
    const RECT rect = TextRect();
    IntersectClipRect(dc, rect.left - 1, rect.top, rect.right + 1, rect.bottom);
    RECT clip;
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
    std::u16string text(mText.Line(line));
    std::vector<int> widths;
    if (mPassword)
        text.assign(text.size(), mPassword);
    for (char16_t& character : text) {
        widths.push_back(WidthOf(font, character));
        if (character < u' ')
            character = u' ';
    }
    const int x = LineLeft(font, rect, line);
    const auto draw = [&] {
        ExtTextOut(dc, x, rect.top, 0, nullptr, text.c_str(), static_cast<UINT>(text.size()), widths.data());
    };
    draw();
    const int start = mText.LineStart(line);
    const int end = line + 1 < mText.LineCount() ? mText.LineStart(line + 1) : mText.Length();
    if (!showSelection || mText.Start() >= end || mText.End() <= start)
        return;
    // The selected part is drawn again in its colours.
    const int from = WidthUpTo(font, line, std::max(mText.Start(), start));
    int to = WidthUpTo(font, line, mText.End());
    if (mText.End() > mText.LineEnd(line))
        to += font.Average() / 2; // shows that the line's end is selected
    const RECT marked = {x + from, rect.top, x + to, rect.bottom};
    const int saved = SaveDC(dc);
    IntersectClipRect(dc, marked.left, marked.top, marked.right, marked.bottom);
    FillRect(dc, &marked, GetSysColorBrush(COLOR_HIGHLIGHT));
    SetTextColor(dc, GetSysColor(COLOR_HIGHLIGHTTEXT));
    SetBkMode(dc, TRANSPARENT);
    draw();
    RestoreDC(dc, saved);
}

} // namespace platform
