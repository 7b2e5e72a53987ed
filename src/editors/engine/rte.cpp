/*
 * Shows a rich text document in a window and keeps scrolling, caret and painting in step with it.
 * The engine holds the text and its layout in twips, which are turned into pixels by zoom and
 * scroll position. Changes from the engine's listener, from commands and from a new size end in
 * TextChanged, which updates the scroll bars, marks what must be painted, follows the caret and
 * places it. Zoom, view and size go through SetView first, because lines may then break elsewhere.
 */
#include "editors/engine/rte.h"

#include "base/text/text_sniffing.h"
#include "editors/engine/html_clipboard.h"
#include "editors/engine/placeholders.h"
#include "graphics/drawing/fonts.h"
#include "graphics/gdi/snapshot_flag.h"
#include "graphics/values/bitmap_value.h"
#include "gui/lengths.h"
#include "platform/dialog/message_box.h"
#include "platform/draw/metafile.h"
#include "platform/exchange/clipboard.h"
#include "platform/exchange/marked_text.h"
#include "platform/system/clock.h"
#include "platform/system/code_pages.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/window/key_use.h"
#include "rich_text/pictures.h"

#include <algorithm>

namespace client {

namespace {

constexpr WidgetLength kMargin{8};    // left and right of the text, where no pages are shown
constexpr WidgetLength kTopMargin{4}; // above and below it
constexpr WidgetLength kNearEdge{4};  // so close, the caret is not left to the edges of the window

} // namespace

CRte::CRte()
{
    mOptions.selectionColour = GetSysColor(COLOR_HIGHLIGHT);
    mOptions.selectedTextColour = GetSysColor(COLOR_HIGHLIGHTTEXT);
    // The listener keeps the address of this object, so the control must not be moved in memory
    // while the engine is in use.
    mEngine.SetListener([this] { TextChanged(); });
}

BOOL CRte::Create(DWORD style, const RECT& rect, CWnd* parent, int id)
{
    if (style == 0)
        style = WS_CHILD | WS_VISIBLE | WS_BORDER | WS_VSCROLL | WS_HSCROLL;
    return CreateEx(0, nullptr, u"", style, rect, parent, id);
}

// --- Commands -------------------------------------------------------------------------------------------------------

struct CRte::S_Command
{
    uint32_t id;
    bool changes; // the command needs a document that may be changed
    void (*run)(CRte&);
    // Null: available whenever `changes` allows it.
    bool (*isAvailable)(const CRte&) = nullptr;
    // Null: is never checked.
    bool (*isChecked)(const CRte&) = nullptr;
};

const CRte::S_Command* CRte::FindCommand(uint32_t command)
{
    using View = C_DocumentLayout::View;
    static constexpr auto kHasSelection = [](const CRte& rte) { return rte.mEngine.HasSelection(); };
    static constexpr auto kIsInTable = [](const CRte& rte) { return rte.mEngine.GetCell().has_value(); };
    static constexpr S_Command kCommands[] = {
        {kRteDelete, true,
         [](CRte& rte) {
             if (!rte.mEngine.DeleteForwards())
                 rte.BeepWhenProtected();
         }},
        {kRteTabCharacter, true, [](CRte& rte) { rte.mEngine.Type(u"\t"); }},
        {kRteSelectAll, false, [](CRte& rte) { rte.mEngine.SelectAll(); }},
        {kRteClearDocument, false, [](CRte& rte) { rte.mEngine.ClearDocument(); }},
        {kRteCut, true, [](CRte& rte) { rte.Cut(); }, kHasSelection},
        {kRteCopy, false, [](CRte& rte) { rte.Copy(); }, kHasSelection},
        {kRtePaste, true, [](CRte& rte) { rte.Paste(); },
         [](const CRte& rte) { return rte.CanPaste(PasteForm::Best); }},
        {kRteUndo, true, [](CRte& rte) { rte.mEngine.Undo(); }, [](const CRte& rte) { return rte.mEngine.CanUndo(); }},
        {kRteRedo, true, [](CRte& rte) { rte.mEngine.Redo(); }, [](const CRte& rte) { return rte.mEngine.CanRedo(); }},
        {kRteRefresh, false, [](CRte& rte) { rte.mEngine.GetLayout().ChangedAll(); }},
        {kRteShowMarks, false, [](CRte& rte) { rte.mOptions.showsMarks = !rte.mOptions.showsMarks; }, nullptr,
         [](const CRte& rte) { return rte.mOptions.showsMarks; }},
        {kRteShowGrid, false, [](CRte& rte) { rte.mOptions.showsGrid = !rte.mOptions.showsGrid; }, nullptr,
         [](const CRte& rte) { return rte.mOptions.showsGrid; }},
        {kRteRowAbove, true, [](CRte& rte) { rte.mEngine.InsertRow(false); }, kIsInTable},
        {kRteColumnLeft, true, [](CRte& rte) { rte.mEngine.InsertColumn(false); }, kIsInTable},
        {kRteWebLayout, false, [](CRte& rte) { rte.SetView(View::Window); }, nullptr,
         [](const CRte& rte) { return rte.GetView() == View::Window; }},
        {kRtePageLayout, false, [](CRte& rte) { rte.SetView(View::Pages); }, nullptr,
         [](const CRte& rte) { return rte.GetView() == View::Pages; }},
    };
    const auto found = std::ranges::find(kCommands, command, &S_Command::id);
    return found == std::end(kCommands) ? nullptr : &*found;
}

bool CRte::IsCommandAvailable(uint32_t command) const
{
    const S_Command* found = m_hWnd ? FindCommand(command) : nullptr;
    return found && !(found->changes && mEngine.IsReadOnly()) && (!found->isAvailable || found->isAvailable(*this));
}

bool CRte::IsCommandChecked(uint32_t command) const
{
    const S_Command* found = FindCommand(command);
    return found && found->isChecked && found->isChecked(*this);
}

void CRte::RunCommand(uint32_t command)
{
    if (!IsCommandAvailable(command))
        return;
    // IsCommandAvailable has just found the command, so this is not null. Changed then paints
    // everything, as some commands, such as the one for marks, alter only the options for
    // painting.
    FindCommand(command)->run(*this);
    Changed();
}

// --- View -----------------------------------------------------------------------------------------------------------

double CRte::GetDpi() const
{
    // Zoom is treated as a finer screen: 96 dpi at 150 percent counts as 144, so the two
    // conversions below need no zoom of their own.
    return GetScreenDpi() * mZoom / 100.0;
}

int32_t CRte::ToPixels(int32_t twips) const
{
    // An inch has 1440 twips: 720 twips at 96 dpi are 48 pixels. The fraction is cut off.
    return static_cast<int32_t>(twips * GetDpi() / 1440);
}

int32_t CRte::ToTwips(int32_t pixels) const
{
    constexpr double kFarthest = 1e9; // servers may name any number
    // The limit keeps the value within int32_t; converting a larger double would be undefined.
    return static_cast<int32_t>(std::clamp(pixels * 1440.0 / GetDpi(), -kFarthest, kFarthest));
}

void CRte::SetZoom(int32_t percent)
{
    // The lower limit also keeps GetDpi above 0, by which ToTwips divides. Setting the same view
    // again lays out the text anew, since the window now holds another number of twips.
    mZoom = std::clamp(percent, 10, 500);
    SetView(GetView());
}

void CRte::SetView(C_DocumentLayout::View view)
{
    const bool isOther = view != GetView();
    const CRect area = ClientRect();
    // The text gets the window's width less both margins, and at least one pixel, so that a tiny
    // window does not give a negative width.
    mEngine.GetLayout().SetView(view, ToTwips(std::max<int32_t>(area.Width() - 2 * kMargin, 1)),
                                !(mScrollBars & WS_HSCROLL));
    Changed();
    if (isOther) // all text has another place now
        ScrollToCaret();
}

void CRte::SetScrollBars(DWORD bars)
{
    if (std::exchange(mScrollBars, bars) == bars)
        return;
    ModifyStyle(WS_HSCROLL | WS_VSCROLL, bars, SWP_FRAMECHANGED);
    SetView(GetView());
}

void CRte::SetBackground(COLORREF colour)
{
    mBackground = colour;
    if (m_hWnd)
        Invalidate();
}

void CRte::Changed()
{
    if (m_hWnd)
        Invalidate(FALSE);
    TextChanged();
}

void CRte::TextChanged()
{
    if (!m_hWnd)
        return;
    // The bars come first, because they may change the client area and correct the scroll
    // position, on which the next steps build.
    UpdateScrollBars();
    InvalidateChange();
    // Only a caret that has moved is followed; otherwise a user who has scrolled away would be
    // pulled back by each call.
    if (mEngine.GetCaret() != mLastCaret) {
        mLastCaret = mEngine.GetCaret();
        ScrollToCaret();
    }
    PlaceCaret();
    OnShownAnew();
}

// Paints again what looks different since the last time.
void CRte::InvalidateChange()
{
    constexpr WidgetLength kOverhang{3}; // accents and tails may reach so far out of a line
    RECT area = ClientRect();
    // The distance from layout to window in pixels: a height y in the layout is painted at
    // ToPixels(y) + moved.
    const int32_t moved = GetTopMargin() - mScrollY;
    const auto stripe = mShown.Update(mEngine, ToTwips(-moved), ToTwips(mScrollY + area.bottom), {mScrollX, mScrollY});
    if (!stripe) {
        Invalidate(FALSE);
        return;
    }
    if (stripe->top >= stripe->bottom)
        return;
    // At 96 dpi, with moved at 4 and an overhang of 3, a stripe from 1500 to 1800 twips lies at
    // 104 to 124 pixels and is painted from 101 to 127. A stripe that goes on below the window
    // leaves area.bottom as it is.
    area.top = std::max(area.top, ToPixels(stripe->top) + moved - kOverhang);
    if (const int32_t height = area.bottom - moved; ToTwips(height) > stripe->bottom)
        area.bottom = ToPixels(stripe->bottom) + moved + kOverhang;
    InvalidateRect(&area, FALSE);
}

int32_t CRte::GetTopMargin() const
{
    return GetView() == C_DocumentLayout::View::Pages ? 0 : kTopMargin;
}

C_DocumentLayout CRte::LayOutIn(int32_t windowWidth, int32_t enough) const
{
    return mEngine.GetLayout().InWindow(ToTwips(std::max(windowWidth - 2 * kMargin, 1)), enough);
}

int32_t CRte::MeasureWidth(int32_t windowWidth)
{
    const bool hasPages = GetView() == C_DocumentLayout::View::Pages;
    return ToPixels(hasPages ? mEngine.GetLayout().GetWidth() : LayOutIn(windowWidth, 0).GetWidth()) + 2 * kMargin;
}

int32_t CRte::MeasureHeight(int32_t windowWidth)
{
    C_DocumentLayout layout = LayOutIn(windowWidth);
    const bool isShown = layout.HasLinesOf(mEngine.GetLayout());
    return ToPixels((isShown ? mEngine.GetLayout() : layout).GetHeight()) + 2 * kTopMargin;
}

int32_t CRte::GetWholeHeight(C_DocumentLayout& layout) const
{
    return ToPixels(layout.GetHeight()) + 2 * GetTopMargin();
}

int32_t CRte::GetWholeWidth(C_DocumentLayout& layout) const
{
    const bool fits = layout.GetView() == C_DocumentLayout::View::Window; // only tables may be wider than the window
    const int32_t beside = layout.GetView() == C_DocumentLayout::View::Pages ? 0 : kMargin;
    return std::max(fits ? 0 : ToPixels(layout.GetWidth()) + 2 * beside, ToPixels(layout.GetTableEdge()) + beside);
}

SIZE CRte::GetInnerSize() const
{
    // AdjustWindowRectEx leaves scroll bars out of account, so the size is the one without bars,
    // whether or not they are shown now. A frame of one pixel around a window 202 wide leaves 200.
    RECT frame = {0, 0, 0, 0};
    AdjustWindowRectEx(&frame, GetStyle(), FALSE, GetExStyle());
    const CRect window = WindowRect();
    return {std::max<int32_t>(window.Width() - (frame.right - frame.left), 0),
            std::max<int32_t>(window.Height() - (frame.bottom - frame.top), 0)};
}

// The bar stands beside the text exactly if the text does not fit without it. Where lines follow the window, the bar
// breaks them elsewhere, and they may then be lower: whoever asked how high they are beside the bar would have to take
// it away again, and so without end.
bool CRte::NeedsBarBeside()
{
    if (!(mScrollBars & WS_VSCROLL))
        return false;
    const auto [width, height] = GetInnerSize();
    const auto Exceeds = [&, width = width, height = height](C_DocumentLayout& layout) {
        // Text that just fits is still too high if a horizontal bar takes room below it. With a
        // bar 17 high, a window of 300 and a text of 290, missing is -10, but only 283 pixels
        // would be left.
        const int32_t missing = GetWholeHeight(layout) - height;
        return missing > 0 ||
               (missing > -GetSystemMetrics(SM_CYHSCROLL) && mScrollBars & WS_HSCROLL && GetWholeWidth(layout) > width);
    };
    C_DocumentLayout& shown = mEngine.GetLayout();
    C_DocumentLayout whole = LayOutIn(width, ToTwips(height + 1));
    return Exceeds(whole.HasLinesOf(shown) ? shown : whole);
}

void CRte::UpdateScrollBars()
{
    if (!m_hWnd)
        return;
    const bool needsBarBeside = NeedsBarBeside();
    if (mScrollBars & WS_VSCROLL)
        ShowScrollBar(SB_VERT, needsBarBeside); // the lines then follow the window
    const auto Update = [&](int bar, DWORD style, int32_t whole, int32_t shown, int32_t& position, UINT stays) {
        // The position is corrected even where no bar may be shown, as painting relies on it. With
        // 500 in all and 200 shown it ends at 300, which matches nMax 499 and nPage 200.
        position = std::clamp(position, 0, std::max(whole - shown, 0));
        if (!(mScrollBars & style))
            return;
        SCROLLINFO info;
        info.fMask = SIF_ALL | stays;
        info.nMax = std::max(whole - 1, 0);
        info.nPage = static_cast<UINT>(std::max(shown, 0));
        info.nPos = position;
        SetScrollInfo(bar, &info);
    };
    // Showing or hiding the bar may send WM_SIZE, and OnSize then lays out the text anew, so the
    // sizes are read only after that.
    C_DocumentLayout& layout = mEngine.GetLayout();
    Update(SB_HORZ, WS_HSCROLL, GetWholeWidth(layout), ClientRect().Width(), mScrollX, 0);
    // Beside the bar the lines may come out low enough to fit after all. Windows would then hide
    // the bar; with this flag it only disables it.
    Update(SB_VERT, WS_VSCROLL, GetWholeHeight(layout), ClientRect().Height(), mScrollY,
           needsBarBeside ? SIF_DISABLENOSCROLL : 0);
}

void CRte::ScrollBy(int32_t dx, int32_t dy)
{
    const int32_t x = mScrollX;
    const int32_t y = mScrollY;
    mScrollX += dx;
    mScrollY += dy;
    // UpdateScrollBars limits the new position, so the window moves by what is really left: of 100
    // asked for with 60 to go, it scrolls 60.
    UpdateScrollBars();
    if (x == mScrollX && y == mScrollY)
        return;
    ScrollWindow(x - mScrollX, y - mScrollY);
    PlaceCaret();
    OnScrolled();
}

// Returns where the text begins. Pages stand in the middle of a wide window.
int32_t CRte::GetLeftMargin()
{
    if (GetView() != C_DocumentLayout::View::Pages)
        return kMargin;
    // A window 1000 wide leaves 92 on either side of pages 816 wide. Pages wider than the window
    // begin at 0, so that scrolling reaches their left edge.
    return std::max((static_cast<int32_t>(ClientRect().Width()) - ToPixels(mEngine.GetLayout().GetWidth())) / 2, 0);
}

int32_t CRte::GetWindowX(int32_t twips)
{
    return ToPixels(twips) + GetLeftMargin() - mScrollX;
}

RECT CRte::GetPlaceRect(TextPlace place)
{
    const C_DocumentLayout::S_Caret caret = mEngine.GetLayout().GetCaret(place);
    const int32_t x = GetWindowX(caret.x);
    const int32_t y = ToPixels(caret.y) + GetTopMargin() - mScrollY;
    return {x, y, x + std::max(ToPixels(caret.width), 1), y + ToPixels(caret.height)};
}

TextPlace CRte::FindPlaceAt(CPoint point)
{
    const C_MouseGrip::S_Point place = ToDocument(point);
    return mEngine.GetLayout().FindPlace(place.x, place.y);
}

C_MouseGrip::S_Point CRte::ToDocument(CPoint point)
{
    // The reverse of GetWindowX and GetPlaceRect: margin and scroll position are pixels, so they
    // are taken off before the conversion to twips.
    return {ToTwips(point.x - GetLeftMargin() + mScrollX), ToTwips(point.y - GetTopMargin() + mScrollY)};
}

void CRte::ScrollToCaret()
{
    const RECT caret = GetPlaceRect(mEngine.GetCaret());
    const CRect area = ClientRect();
    if (area.Height() <= 0)
        return;
    const int32_t near = kNearEdge;
    const int32_t below = std::max<int32_t>(caret.bottom - area.bottom + near, 0);
    // In a window 300 high with a near edge of 4, a caret from 310 to 326 scrolls down by 30, and
    // one that begins at -10 scrolls up by 14.
    const int32_t dy = caret.top < near ? caret.top - near : below;
    constexpr WidgetLength kAhead{40};
    int32_t dx = 0;
    // Sideways it goes further than needed, so the next letters find room without another scroll.
    if (caret.right > area.right - near)
        dx = caret.right - area.right + kAhead;
    else if (caret.left < near)
        dx = caret.left - kAhead;
    if (dx || dy)
        ScrollBy(dx, dy);
}

void CRte::ScrollToStart()
{
    ScrollBy(-mScrollX, -mScrollY);
}

void CRte::ScrollTo(TextPlace place)
{
    ScrollBy(0, GetPlaceRect(place).top - kNearEdge);
}

void CRte::PlaceCaret()
{
    // Windows has one caret for each message queue, so a window without the focus must not create
    // its own.
    if (platform::GetFocus() != m_hWnd)
        return;
    const std::optional<TextPlace> target = mGrip ? mGrip->GetTarget() : std::nullopt;
    const RECT caret = GetPlaceRect(target.value_or(mEngine.GetCaret()));
    constexpr WidgetLength kThinnest{1};
    CreateCaret(m_hWnd, 0, std::max<int>(kThinnest, caret.right - caret.left),
                std::max<int>(kThinnest, caret.bottom - caret.top));
    SetCaretPos(caret.left, caret.top);
    // A new caret is hidden until ShowCaret. With a selection it stays hidden, unless it marks
    // where dragged text would drop.
    if ((target || !mEngine.HasSelection()) && MayType())
        ShowCaret(m_hWnd);
}

void CRte::OnPaint()
{
    CPaintDC dc(this);
    const RECT& clip = dc.m_ps.rcPaint;
    const bool hasPages = GetView() == C_DocumentLayout::View::Pages;
    const COLORREF own = mEngine.GetDocument().pageColour;
    // The document's own page colour wins over the control's. Where pages are shown, neither fills
    // the window: gapColour does, and the papers are laid on it.
    const COLORREF background = own == kAutomaticColour ? mBackground : own;
    dc.FillSolidRect(&clip, hasPages ? mOptions.gapColour : background);
    if (hasPages) { // the painter writes on these papers
        for (const S_Page& page : mEngine.GetLayout().GetPages()) {
            const int32_t left = GetWindowX(C_DocumentLayout::kPageGap);
            const int32_t top = ToPixels(page.top) - mScrollY;
            const RECT paper = {left, top, left + ToPixels(page.section->pageWidth),
                                top + ToPixels(page.section->pageHeight)};
            if (paper.bottom > clip.top && paper.top < clip.bottom)
                dc.FillSolidRect(&paper, mBackground);
        }
    }
    const S_TextRange selection = mEngine.GetSelection();
    mOptions.selection.clear();
    if (!t_SnapshotRendering && !selection.IsEmpty()) // pictures of the window show no selection
        mOptions.selection = mEngine.GetSelectedParts();
    C_DocumentPainter painter(dc.m_hDC, GetDpi(), mOptions);
    painter.Paint(mEngine.GetLayout(), GetLeftMargin() - mScrollX, GetTopMargin() - mScrollY, clip);
    // The square marks the corner where C_MouseGrip::Find lets a picture or shape be resized. It
    // is drawn last, so that the text painter does not cover it.
    if (selection.end == selection.begin + 1 && mEngine.GetObject(selection.begin) && mEngine.MayChange(selection)) {
        const C_DocumentLayout::S_Caret box = mEngine.GetLayout().GetObjectBox(selection.begin);
        const int32_t x = GetWindowX(box.x + box.width);
        const int32_t y = ToPixels(box.y + box.height) + GetTopMargin() - mScrollY;
        const int32_t half = ScaleWidgetSize(3);
        const RECT corner = {x - half, y - half, x + half + 1, y + half + 1};
        if (box.width > 0 && box.height > 0)
            dc.FillSolidRect(&corner, mOptions.selectionColour);
    }
}

BOOL CRte::OnEraseBkgnd(CDC*)
{
    return TRUE; // painting covers the whole window, so there is nothing to erase
}

void CRte::OnSize(UINT, int, int)
{
    // The bits are added, not replaced, because ShowScrollBar clears WS_VSCROLL in the style while
    // it hides the bar, and the bar must still be allowed to return.
    mScrollBars |= GetStyle() & (WS_HSCROLL | WS_VSCROLL); // these were given when the window was created
    SetView(GetView());
}

} // namespace client
