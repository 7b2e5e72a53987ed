/*
 * Shows the indents and tab stops of the current paragraph and lets the mouse change them. Update
 * fetches the column of the caret; places are then kept in twips from its left edge, and ToRuler
 * and FromRuler convert them to and from window pixels. GetMarks works the marks out afresh from
 * the paragraph format at each use. During a drag only the copy in mDragged moves; OnLButtonUp
 * writes it to the paragraph, while losing the mouse capture drops it.
 */
#include "editors/engine/rte_ruler.h"

#include "base/process/client_settings.h"
#include "forms/font_cache.h"
#include "graphics/drawing/fonts.h"
#include "platform/draw/scaled.h"
#include "platform/system/text.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace client {

namespace {

// With 1440 twips to the inch this is about 567. It stays a fraction so that the scale does not
// drift over a wide column.
constexpr double kTwipsOfCm = kTwipsOfInch / 2.54;

} // namespace

int32_t C_RteRuler::GetBarHeight()
{
    return Scaled(28);
}

BOOL C_RteRuler::CreateBar(CWnd& parent, int32_t id)
{
    if (!CreateEx(0, nullptr, u"", WS_CHILD | WS_VISIBLE, RECT{0, 0, 0, 0}, &parent, id))
        return FALSE;
    Update();
    return TRUE;
}

void C_RteRuler::Update()
{
    if (!m_hWnd)
        return;
    C_RichTextEngine& engine = mEditor.GetEngine();
    mColumn = engine.GetLayout().GetColumn(engine.GetSelection().begin);
    // Windows answers with WM_CAPTURECHANGED before this call returns, so OnCaptureChanged has
    // already emptied mDragged when the ruler is repainted.
    if (mDragged)
        ReleaseCapture(); // the marks may be those of another paragraph now
    Invalidate(FALSE);
}

int32_t C_RteRuler::ToRuler(int32_t twips) const
{
    return mEditor.GetWindowX(mColumn.first + twips);
}

int32_t C_RteRuler::FromRuler(int32_t x) const
{
    constexpr double kStep = kTwipsOfCm / 4;
    const int32_t twips = mEditor.ToTwips(x - ToRuler(0));
    return static_cast<int32_t>(std::lround(std::lround(twips / kStep) * kStep));
}

std::vector<C_RteRuler::S_Mark> C_RteRuler::GetMarks() const
{
    const S_ParagraphFormat& format = mEditor.GetEngine().GetParagraphFormat();
    // The format stores the first line relative to the left indent and the right indent from the
    // right edge; here both become distances from the left edge. In a column of 9000 with left
    // 567, first -567 and right 1000, the marks stand at 0, 567 and 8000.
    std::vector<S_Mark> marks = {{S_Mark::First, 0, format.left + format.first},
                                 {S_Mark::Left, 0, format.left},
                                 {S_Mark::Right, 0, mColumn.second - mColumn.first - format.right}};
    for (size_t tab = 0; tab < format.tabs.size(); ++tab)
        marks.push_back({S_Mark::Tab, tab, format.tabs[tab].place});
    return marks;
}

// --- Painting -------------------------------------------------------------------------------------------------------

void C_RteRuler::DrawMark(HDC dc, const S_Mark& mark, bool isDragged) const
{
    const int32_t x = ToRuler(mark.place);
    const int32_t size = Scaled(5);
    const int32_t top = Scaled(7);
    const int32_t bottom = Scaled(21);
    SetDCBrushColor(dc, isDragged ? 0xF7C68F : 0x606060);
    SelectObject(dc, GetStockObject(DC_BRUSH));
    SelectObject(dc, GetStockObject(NULL_PEN));
    if (mark.kind != S_Mark::Tab) { // these marks are triangles that point to their place
        // The mark of the first line hangs above the scale and points down; those of the left and
        // right indents stand below it and point up.
        const int32_t base = mark.kind == S_Mark::First ? top - size : bottom + size;
        const int32_t tip = mark.kind == S_Mark::First ? top : bottom;
        const POINT points[] = {{x - size, base}, {x + size, base}, {x, tip}};
        Polygon(dc, points, 3);
        return;
    }
    // The mark holds no kind of its own, so its index must fit the tab stops of the current
    // paragraph. That is one reason why Update ends a drag.
    const S_TabStop::Kind kind = mEditor.GetEngine().GetParagraphFormat().tabs[mark.tab].kind;
    const auto brush = static_cast<HBRUSH>(GetStockObject(DC_BRUSH));
    const int32_t thick = std::max(Scaled(2), 1);
    const RECT stem = {x, bottom - Scaled(7), x + thick, bottom - Scaled(1)};
    // The foot runs to the right for a left tab stop, to the left for a right one and to both
    // sides otherwise; a decimal one also gets a dot beside the stem.
    const RECT foot = {kind == S_TabStop::Left ? x : x - size, bottom - Scaled(1) - thick,
                       kind == S_TabStop::Right ? x + thick : x + size, bottom - Scaled(1)};
    FillRect(dc, &stem, brush);
    FillRect(dc, &foot, brush);
    if (kind == S_TabStop::Decimal) {
        const RECT point = {x + 2 * thick, bottom - Scaled(6), x + 3 * thick, bottom - Scaled(6) + thick};
        FillRect(dc, &point, brush);
    }
}

void C_RteRuler::OnPaint()
{
    CPaintDC dc(this);
    const CRect area = ClientRect();
    dc.FillSolidRect(&area, static_cast<COLORREF>(g_ClientSettings.rtfToolbarBackColour));
    const RECT scale = {0, Scaled(7), area.right, Scaled(21)};
    dc.FillSolidRect(&scale, 0xD8D8D8);
    const int32_t width = mColumn.second - mColumn.first;
    const RECT column = {ToRuler(0), scale.top, ToRuler(width), scale.bottom};
    dc.FillSolidRect(&column, 0xFFFFFF);

    const C_Font font(C_MultiString(C_StringA("Arial")), 7, 0);
    SelectObject(dc.m_hDC, font.GetFont());
    SetTextColor(dc.m_hDC, 0x505050);
    SetBkMode(dc.m_hDC, TRANSPARENT);
    // Counts half centimetres from the column edge, negative to the left of it. Rounding up here
    // starts the loop at the first one inside the window.
    const auto First = static_cast<int32_t>(std::ceil(mEditor.ToTwips(-ToRuler(0)) / kTwipsOfCm * 2));
    const auto Last = static_cast<int32_t>(mEditor.ToTwips(area.right - ToRuler(0)) / kTwipsOfCm * 2);
    const int32_t middle = (scale.top + scale.bottom) / 2;
    for (int32_t half = First; half <= Last; ++half) {
        if (half == 0)
            continue;
        const int32_t x = ToRuler(static_cast<int32_t>(half * kTwipsOfCm / 2));
        // Odd halves get a tick and even ones a number without its sign: 3 is the tick at 1.5 cm,
        // and -4 is labelled 2.
        if (half % 2 != 0) {
            const RECT tick = {x, middle - Scaled(2), x + 1, middle + Scaled(2)};
            dc.FillSolidRect(&tick, 0x808080);
            continue;
        }
        const std::string digits = std::to_string(std::abs(half / 2));
        const std::u16string number(digits.begin(), digits.end());
        RECT place = {x - Scaled(10), scale.top, x + Scaled(10), scale.bottom};
        DrawText(dc.m_hDC, number.c_str(), -1, &place, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
    }
    for (const S_Mark& mark : GetMarks()) {
        // The dragged mark is left out at its stored place, as it is drawn below where the mouse
        // holds it, or not at all while a tab stop is outside and about to be removed.
        if (!mDragged || mark.kind != mDragged->kind || mark.tab != mDragged->tab)
            DrawMark(dc.m_hDC, mark, false);
    }
    if (mDragged && !mIsOutside)
        DrawMark(dc.m_hDC, *mDragged, true);
    const RECT line = {0, area.bottom - 1, area.right, area.bottom};
    dc.FillSolidRect(&line, static_cast<COLORREF>(g_ClientSettings.rtfToolbarBorderColour));
}

// --- Dragging -------------------------------------------------------------------------------------------------------

void C_RteRuler::OnLButtonDown(UINT, CPoint point)
{
    C_RichTextEngine& engine = mEditor.GetEngine();
    if (engine.IsReadOnly())
        return;
    const int32_t reach = Scaled(6);
    const bool isAbove = point.y < Scaled(10);
    // The loop runs on after a hit, so the last match wins. Tab stops come last in GetMarks, so
    // one that lies on the left or right indent is the one taken.
    for (const S_Mark& mark : GetMarks()) {
        const bool isLevel = mark.kind == S_Mark::First ? isAbove : !isAbove;
        if (isLevel && std::abs(ToRuler(mark.place) - point.x) <= reach)
            mDragged = mark;
    }
    if (!mDragged) { // a click beside the marks sets a new tab stop
        const int32_t place = FromRuler(point.x);
        // Pages of the web have no tab stops.
        if (place <= 0 || place >= mColumn.second - mColumn.first || mEditor.WritesPages())
            return;
        engine.ChangeParagraphFormat([&](S_ParagraphFormat& format) {
            // Inserting at the lower bound keeps the tab stops sorted by place, and a place that
            // is already taken gets no second one.
            const auto next = std::ranges::lower_bound(format.tabs, place, {}, &S_TabStop::place);
            if (next == format.tabs.end() || next->place != place)
                format.tabs.insert(next, S_TabStop{place});
        });
        mEditor.SetFocus();
        return;
    }
    mIsOutside = false;
    // With the capture, mouse moves still arrive from outside the window, which pulling a tab stop
    // off the ruler depends on.
    SetCapture();
    Invalidate(FALSE);
}

void C_RteRuler::OnMouseMove(UINT, CPoint point)
{
    if (!mDragged)
        return;
    const int32_t width = mColumn.second - mColumn.first;
    // Tab stops stop at 1, because place 0 is not allowed for new ones either; the indents may go
    // down to 0.
    mDragged->place = std::clamp(FromRuler(point.x), mDragged->kind == S_Mark::Tab ? 1 : 0, width);
    mIsOutside = mDragged->kind == S_Mark::Tab && (point.y < -Scaled(10) || point.y > GetBarHeight() + Scaled(10));
    Invalidate(FALSE);
}

// Escape gives up the drag.
void C_RteRuler::OnCaptureChanged(CWnd*)
{
    mDragged.reset();
    Invalidate(FALSE);
}

void C_RteRuler::OnLButtonUp(UINT, CPoint)
{
    if (!mDragged)
        return;
    // The mark must be taken out before ReleaseCapture, which leads to OnCaptureChanged and would
    // otherwise discard it. mIsOutside is not reset there and is still needed below.
    const S_Mark mark = *std::exchange(mDragged, std::nullopt);
    ReleaseCapture();
    const int32_t width = mColumn.second - mColumn.first;
    constexpr int32_t kNarrowest = 284; // of the text between the indents
    mEditor.GetEngine().ChangeParagraphFormat([&](S_ParagraphFormat& format) {
        switch (mark.kind) {
        // The place counts from the column edge but is stored relative to the left indent: with
        // left at 567, a drag to 0 stores -567, a hanging first line. The upper limit keeps 284
        // twips free before the right indent.
        case S_Mark::First: format.first = std::min(mark.place, width - format.right - kNarrowest) - format.left; break;
        // The first line is stored relative to this indent, so its mark moves along.
        case S_Mark::Left: format.left = std::min(mark.place, width - format.right - kNarrowest); break;
        case S_Mark::Right: format.right = width - std::max(mark.place, format.left + kNarrowest); break;
        case S_Mark::Tab:
            if (mark.tab >= format.tabs.size())
                break;
            S_TabStop tab = format.tabs[mark.tab];
            tab.place = mark.place;
            format.tabs.erase(format.tabs.begin() + static_cast<ptrdiff_t>(mark.tab));
            // A tab stop dropped on another replaces it. The dragged one was erased just before,
            // so it goes back in below with its kind kept, or stays away if it was dropped
            // outside.
            std::erase_if(format.tabs, [&](const S_TabStop& other) { return other.place == tab.place; });
            if (!mIsOutside)
                format.tabs.insert(std::ranges::lower_bound(format.tabs, tab.place, {}, &S_TabStop::place), tab);
            break;
        }
    });
    mEditor.SetFocus();
    Update();
}

} // namespace client
