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
constexpr UINT_PTR kScrollTimer = 1;
constexpr UINT kScrollPause = 50;

bool IsDown(int key)
{
    return GetKeyState(key) < 0;
}

UINT RtfFormat()
{
    static const UINT kFormat = RegisterClipboardFormat(u"Rich Text Format");
    return kFormat;
}

std::string BytesOf(HANDLE data)
{
    const auto* bytes = static_cast<const char*>(data ? GlobalLock(data) : nullptr);
    if (!bytes)
        return {};
    std::string text(bytes, GlobalSize(data));
    GlobalUnlock(data);
    return text;
}

} // namespace

CRte::CRte()
{
    mOptions.selectionColour = GetSysColor(COLOR_HIGHLIGHT);
    mOptions.selectedTextColour = GetSysColor(COLOR_HIGHLIGHTTEXT);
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
    bool (*isAvailable)(const CRte&) = nullptr;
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
    FindCommand(command)->run(*this);
    Changed();
}

// --- View -----------------------------------------------------------------------------------------------------------

double CRte::GetDpi() const
{
    return GetScreenDpi() * mZoom / 100.0;
}

int32_t CRte::ToPixels(int32_t twips) const
{
    return static_cast<int32_t>(twips * GetDpi() / 1440);
}

int32_t CRte::ToTwips(int32_t pixels) const
{
    constexpr double kFarthest = 1e9; // servers may name any number
    return static_cast<int32_t>(std::clamp(pixels * 1440.0 / GetDpi(), -kFarthest, kFarthest));
}

void CRte::SetZoom(int32_t percent)
{
    mZoom = std::clamp(percent, 10, 500);
    SetView(GetView());
}

void CRte::SetView(C_DocumentLayout::View view)
{
    const bool isOther = view != GetView();
    const CRect area = ClientRect();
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
    UpdateScrollBars();
    InvalidateChange();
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
    const int32_t moved = GetTopMargin() - mScrollY;
    const auto stripe = mShown.Update(mEngine, ToTwips(-moved), ToTwips(mScrollY + area.bottom), {mScrollX, mScrollY});
    if (!stripe) {
        Invalidate(FALSE);
        return;
    }
    if (stripe->top >= stripe->bottom)
        return;
    area.top = std::max(area.top, ToPixels(stripe->top) + moved - kOverhang);
    if (const int32_t height = area.bottom - moved; ToTwips(height) > stripe->bottom)
        area.bottom = ToPixels(stripe->bottom) + moved + kOverhang;
    InvalidateRect(&area, FALSE);
}

// True if the text only needs the scroll bar because that takes room from its lines.
bool CRte::FitsWithoutBar(int32_t height)
{
    const CRect area = ClientRect();
    if (!(GetStyle() & WS_VSCROLL) || height <= area.Height() || height > 2 * area.Height() ||
        GetView() == C_DocumentLayout::View::Pages)
        return false;
    return MeasureHeight(area.Width() + GetSystemMetrics(SM_CXVSCROLL)) <= area.Height();
}

int32_t CRte::GetTopMargin() const
{
    return GetView() == C_DocumentLayout::View::Pages ? 0 : kTopMargin;
}

int32_t CRte::MeasureHeight(int32_t windowWidth)
{
    C_DocumentLayout& layout = mEngine.GetLayout();
    const bool isLaidOut = windowWidth == ClientRect().Width();
    const int32_t width = ToTwips(std::max(windowWidth - 2 * kMargin, 1));
    return ToPixels(isLaidOut ? layout.GetHeight() : layout.MeasureHeight(width)) + 2 * kTopMargin;
}

int32_t CRte::GetWholeHeight()
{
    return ToPixels(mEngine.GetLayout().GetHeight()) + 2 * GetTopMargin();
}

void CRte::UpdateScrollBars()
{
    if (!m_hWnd)
        return;
    C_DocumentLayout& layout = mEngine.GetLayout();
    const auto Update = [&](int bar, DWORD style, int32_t whole, int32_t shown, int32_t& position) {
        position = std::clamp(position, 0, std::max(whole - shown, 0));
        if (!(mScrollBars & style))
            return;
        SCROLLINFO info;
        info.fMask = SIF_ALL;
        info.nMax = std::max(whole - 1, 0);
        info.nPage = static_cast<UINT>(std::max(shown, 0));
        info.nPos = position;
        SetScrollInfo(bar, &info);
    };
    const CRect area = ClientRect();
    const int32_t height = GetWholeHeight();
    Update(SB_VERT, WS_VSCROLL, FitsWithoutBar(height) ? area.Height() : height, area.Height(), mScrollY);
    const bool fits = layout.GetView() == C_DocumentLayout::View::Window; // only tables may be wider than the window
    const int32_t beside = GetView() == C_DocumentLayout::View::Pages ? 0 : kMargin;
    const int32_t width = fits ? 0 : ToPixels(layout.GetWidth()) + 2 * beside;
    Update(SB_HORZ, WS_HSCROLL, std::max(width, ToPixels(layout.GetTableEdge()) + beside), ClientRect().Width(),
           mScrollX);
}

void CRte::ScrollBy(int32_t dx, int32_t dy)
{
    const int32_t x = mScrollX;
    const int32_t y = mScrollY;
    mScrollX += dx;
    mScrollY += dy;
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
    const int32_t dy = caret.top < near ? caret.top - near : below;
    constexpr WidgetLength kAhead{40};
    int32_t dx = 0;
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
    if (platform::GetFocus() != m_hWnd)
        return;
    const std::optional<TextPlace> target = mGrip ? mGrip->GetTarget() : std::nullopt;
    const RECT caret = GetPlaceRect(target.value_or(mEngine.GetCaret()));
    constexpr WidgetLength kThinnest{1};
    CreateCaret(m_hWnd, 0, std::max<int>(kThinnest, caret.right - caret.left),
                std::max<int>(kThinnest, caret.bottom - caret.top));
    SetCaretPos(caret.left, caret.top);
    if ((target || !mEngine.HasSelection()) && MayType())
        ShowCaret(m_hWnd);
}

void CRte::OnPaint()
{
    CPaintDC dc(this);
    const RECT& clip = dc.m_ps.rcPaint;
    const bool hasPages = GetView() == C_DocumentLayout::View::Pages;
    const COLORREF own = mEngine.GetDocument().pageColour;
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
    mScrollBars |= GetStyle() & (WS_HSCROLL | WS_VSCROLL); // these were given when the window was created
    SetView(GetView());
}

// --- Keys -----------------------------------------------------------------------------------------------------------

void CRte::OnSetFocus(CWnd* former)
{
    CWnd::OnSetFocus(former);
    PlaceCaret();
}

void CRte::OnKillFocus(CWnd* next)
{
    DestroyCaret();
    CWnd::OnKillFocus(next);
}

UINT CRte::OnGetDlgCode()
{
    return DLGC_WANTARROWS | DLGC_WANTCHARS | DLGC_WANTALLKEYS | DLGC_WANTTAB;
}

// Forms send these messages instead of the keys.
LRESULT CRte::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_COPY:
        platform::UseKey();
        RunCommand(kRteCopy);
        return 0;
    case WM_CUT:
    case WM_PASTE:
        if (!mEngine.IsReadOnly())
            platform::UseKey();
        if (MayType())
            RunCommand(message == WM_CUT ? kRteCut : kRtePaste);
        return 0;
    default: return CWnd::WindowProc(message, wParam, lParam);
    }
}

bool CRte::MoveByKey(UINT key, bool isControl, bool isShift)
{
    static constexpr struct
    {
        int key;
        CaretMove plain;
        CaretMove withControl;
    } kMoves[] = {
        {VK_LEFT, CaretMove::Left, CaretMove::WordLeft},   {VK_RIGHT, CaretMove::Right, CaretMove::WordRight},
        {VK_UP, CaretMove::Up, CaretMove::ParagraphUp},    {VK_DOWN, CaretMove::Down, CaretMove::ParagraphDown},
        {VK_HOME, CaretMove::LineStart, CaretMove::Start}, {VK_END, CaretMove::LineEnd, CaretMove::End},
        {VK_PRIOR, CaretMove::PageUp, CaretMove::PageUp},  {VK_NEXT, CaretMove::PageDown, CaretMove::PageDown},
    };
    for (const auto& move : kMoves) {
        if (move.key == static_cast<int>(key)) {
            platform::UseKey();
            const S_TextRange former = mEngine.GetSelection();
            const TextPlace anchor = former.begin + former.end - mEngine.GetCaret();
            mEngine.Move(isControl ? move.withControl : move.plain, isShift,
                         ToTwips(std::max(ClientRect().Height() - 20, 20)));
            if (isShift)
                SelectCellsBetween(anchor, mEngine.GetCaret());
            OfferSelection();
            return true;
        }
    }
    return false;
}

bool CRte::RunCommandOfKey(UINT key, bool isControl, bool isShift)
{
    static constexpr struct
    {
        int key;
        bool control;
        bool shift;
        uint32_t command;
    } kCommandKeys[] = {
        {'A', true, false, kRteSelectAll},
        {'C', true, false, kRteCopy},
        {'X', true, false, kRteCut},
        {'V', true, false, kRtePaste},
        {'Z', true, false, kRteUndo},
        {'Y', true, false, kRteRedo},
        {'Z', true, true, kRteRedo},
        {VK_INSERT, true, false, kRteCopy},
        {VK_INSERT, false, true, kRtePaste},
        {VK_DELETE, false, true, kRteCut},
        {VK_TAB, true, false, kRteTabCharacter},
    };
    for (const auto& entry : kCommandKeys) {
        if (entry.key == static_cast<int>(key) && entry.control == isControl && entry.shift == isShift) {
            const bool changes = entry.command != kRteCopy && entry.command != kRteSelectAll;
            if (!changes || !mEngine.IsReadOnly())
                platform::UseKey();
            if (!changes || MayType())
                RunCommand(entry.command);
            if (entry.command == kRteSelectAll)
                OfferSelection();
            return true;
        }
    }
    return false;
}

void CRte::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    if (key == VK_ESCAPE && mGrip) {
        platform::KeepKey();
        mGrip->GiveUp();
        mGrip.reset();
        ReleaseCapture();
        return PlaceCaret();
    }
    const bool isControl = IsDown(VK_CONTROL) && !IsDown(VK_MENU);
    const bool isShift = IsDown(VK_SHIFT);
    if (MoveByKey(key, isControl, isShift) || RunCommandOfKey(key, isControl, isShift))
        return;
    if (key == VK_DELETE && MayType()) {
        if (!mEngine.IsReadOnly())
            platform::UseKey();
        if (!mEngine.DeleteForwards(isControl))
            BeepWhenProtected();
        return;
    }
    if (isControl && (key == 'B' || key == 'I' || key == 'U') && !mEngine.IsReadOnly() && MayType()) {
        const uint32_t bit = key == 'B' ? kBold : key == 'I' ? kItalic : kUnderlined;
        const bool isSet = mEngine.GetCharacterFormat().style & bit;
        mEngine.ChangeCharacterFormat(
            [=](S_CharacterFormat& format) { format.style = isSet ? format.style & ~bit : format.style | bit; });
        return;
    }
    CWnd::OnKeyDown(key, repeat, flags);
}

void CRte::BeepWhenProtected()
{
    const TextPlace caret = mEngine.GetCaret();
    if (!mEngine.IsReadOnly() &&
        (mEngine.HasSelection() || mEngine.IsProtected(caret - 1) || mEngine.IsProtected(caret)))
        MessageBeep(static_cast<UINT>(-1));
}

void CRte::OnChar(UINT character, UINT repeat, UINT flags)
{
    // With Ctrl, letters give control characters such as that of Enter.
    const bool isTyped = character >= ' ' || !IsDown(VK_CONTROL);
    const bool isUsed = (isTyped && character != VK_ESCAPE) || character == 0x7F;
    if (isUsed && !mEngine.IsReadOnly())
        platform::UseKey();
    if ((isTyped && character == '\b') || character == 0x7F) {
        if (MayType() && !mEngine.DeleteBackwards(character == 0x7F))
            BeepWhenProtected();
        return;
    }
    if (!isTyped || !MayType())
        return;
    for (UINT count = 0; count < std::max(repeat, 1u); ++count) {
        if (character == '\r') {
            if (IsDown(VK_SHIFT))
                mEngine.Type(std::u16string(1, kLineBreak));
            else
                mEngine.TypeParagraph();
        } else if (character == '\t') {
            if (mEngine.GetCell())
                mEngine.GoToNextCell(IsDown(VK_SHIFT));
            else if (mEngine.GetList() && mEngine.GetParagraphRange(mEngine.GetCaret()).begin == mEngine.GetCaret())
                mEngine.ChangeListLevel(IsDown(VK_SHIFT) ? -1 : 1);
            else if (!IsDown(VK_SHIFT)) // Shift+Tab only goes back in tables and lists
                mEngine.Type(u"\t");
        } else if (character >= ' ') {
            const auto unit = static_cast<char16_t>(character);
            mEngine.Type(std::u16string_view(&unit, 1));
        } else {
            CWnd::OnChar(character, repeat, flags);
        }
    }
}

// --- Mouse ----------------------------------------------------------------------------------------------------------

// Returns the letter under the mouse. The nearest place for the caret may be before or behind it.
TextPlace CRte::FindLetterAt(CPoint point)
{
    const TextPlace place = FindPlaceAt(point);
    return point.x < GetPlaceRect(place).left && place > mEngine.GetParagraphRange(place).begin ? place - 1 : place;
}

std::u16string CRte::FindLink(CPoint point)
{
    const TextPlace letter = FindLetterAt(point);
    const RECT rect = GetPlaceRect(letter);
    const auto field = mEngine.FindField(letter);
    if (!field || point.y < rect.top || point.y >= rect.bottom)
        return {};
    return field->field->GetLinkTarget();
}

void CRte::OnLButtonDown(UINT flags, CPoint point)
{
    SetFocus();
    const TextPlace place = FindPlaceAt(point);
    constexpr DWORD kTripleClick = 500;
    if (GetMessageTime() - mLastDoubleClick < kTripleClick && mFirstWord.begin <= place && place <= mFirstWord.end) {
        const S_TextRange paragraph = mEngine.GetParagraphRange(place);
        mEngine.Select(paragraph.begin, std::min(paragraph.end + 1, mEngine.GetLastPlace()));
        return;
    }
    // In a read-only document a click follows a link, otherwise a click with Ctrl.
    if (const std::u16string link = FindLink(point); !link.empty() && (mEngine.IsReadOnly() || flags & MK_CONTROL)) {
        OnLinkClicked(link);
        return;
    }
    if (!(flags & MK_SHIFT)) {
        const auto object = FindObjectAt(point);
        if (object && mEngine.GetSelection() != S_TextRange{*object, *object + 1})
            mEngine.Select(*object, *object + 1);
        mGrip = MayType() ? FindGrip(point) : nullptr;
        if (mGrip)
            SetCapture();
        if (mGrip || object)
            return;
    }
    mIsSelecting = true;
    mSelectsWords = false;
    SetCapture();
    mEngine.Select(flags & MK_SHIFT ? mEngine.GetSelection().begin + mEngine.GetSelection().end - mEngine.GetCaret()
                                    : place,
                   place);
}

std::unique_ptr<C_MouseGrip> CRte::FindGrip(CPoint point)
{
    constexpr WidgetLength kReach{4};
    return C_MouseGrip::Find(mEngine, ToDocument(point), ToTwips(kReach));
}

std::optional<TextPlace> CRte::FindObjectAt(CPoint point)
{
    const auto [x, y] = ToDocument(point);
    if (const auto object = mEngine.GetLayout().FindPlacedObject(x, y))
        return object;
    const TextPlace place = mEngine.GetLayout().FindPlace(x, y);
    for (const TextPlace candidate : {place, place - 1}) {
        const S_TextObject* object = candidate < 0 ? nullptr : mEngine.GetObject(candidate);
        if (!object || (object->kind != S_TextObject::Picture && object->kind != S_TextObject::Shape))
            continue;
        const C_DocumentLayout::S_Caret box = mEngine.GetLayout().GetObjectBox(candidate);
        if (x >= box.x && x < box.x + box.width && y >= box.y && y < box.y + box.height)
            return candidate;
    }
    return std::nullopt;
}

void CRte::OnLButtonDblClk(UINT, CPoint point)
{
    SetFocus(); // the window may have lost the focus since the first click
    if (const auto object = FindObjectAt(point)) {
        mEngine.Select(*object, *object + 1);
        OnObjectOpened(*object);
        return;
    }
    if (const auto isFooter = FindPaperAround(point)) {
        OnPaperOpened(*isFooter);
        return;
    }
    const TextPlace letter = FindLetterAt(point);
    mFirstWord = mEngine.FindWord(letter);
    if (mFirstWord.IsEmpty() && letter > mEngine.GetParagraphRange(letter).begin) // the mouse is behind the last letter
        mFirstWord = mEngine.FindWord(letter - 1);
    mLastDoubleClick = GetMessageTime();
    mEngine.Select(mFirstWord.begin, mFirstWord.end);
    mIsSelecting = mSelectsWords = true;
    SetCapture();
}

// Returns whether a point lies in the header (false) or footer (true) of a page; nothing: in neither.
std::optional<bool> CRte::FindPaperAround(CPoint point)
{
    if (GetView() != C_DocumentLayout::View::Pages)
        return std::nullopt;
    const int32_t y = ToTwips(point.y + mScrollY);
    for (const S_Page& page : mEngine.GetLayout().GetPages()) {
        const int32_t bottom = page.top + page.section->pageHeight;
        if (y >= page.top && y < page.top + page.parts.front().top)
            return false;
        if (y >= bottom - page.section->bottom && y < bottom)
            return true;
    }
    return std::nullopt;
}

void CRte::DragSelection(CPoint point)
{
    const TextPlace place = FindPlaceAt(point);
    if (mSelectsWords) {
        const S_TextRange word = mEngine.FindWord(FindLetterAt(point));
        if (place < mFirstWord.begin)
            mEngine.Select(mFirstWord.end, word.begin);
        else
            mEngine.Select(mFirstWord.begin, std::max(word.end, mFirstWord.end));
        return;
    }
    const S_TextRange selection = mEngine.GetSelection();
    const TextPlace anchor = selection.begin + selection.end - mEngine.GetCaret();
    mEngine.Select(anchor, place);
    SelectCellsBetween(anchor, place);
}

// Selects whole cells if the selection reaches from one cell to another.
void CRte::SelectCellsBetween(TextPlace anchor, TextPlace place)
{
    const auto from = mEngine.GetCell(anchor);
    const auto to = mEngine.GetCell(place);
    if (from && to && from->tableBegin == to->tableBegin && (from->row != to->row || from->column != to->column))
        mEngine.SelectCells(CellScope::Cells);
}

void CRte::OnMouseMove(UINT flags, CPoint point)
{
    if (!(flags & MK_LBUTTON)) { // the button was released while another window had the mouse
        mGrip.reset();
        if (std::exchange(mIsSelecting, false))
            KillTimer(kScrollTimer);
    }
    if (mGrip) {
        mGrip->DragTo(ToDocument(point));
        PlaceCaret();
    }
    if (!mIsSelecting)
        return;
    DragSelection(point);
    const CRect area = ClientRect();
    if (point.y < area.top || point.y >= area.bottom)
        SetTimer(kScrollTimer, kScrollPause);
    else
        KillTimer(kScrollTimer);
}

void CRte::OnTimer(UINT_PTR id)
{
    if (id != kScrollTimer) {
        CWnd::OnTimer(id);
        return;
    }
    POINT point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    const CRect area = ClientRect();
    const LONG above = std::min<LONG>(point.y - area.top, 0);
    const LONG below = std::max<LONG>(point.y - area.bottom + 1, 0);
    ScrollBy(0, above + below);
    DragSelection(point);
}

void CRte::OnLButtonUp(UINT, CPoint point)
{
    if (mGrip) {
        const std::unique_ptr<C_MouseGrip> grip = std::move(mGrip);
        ReleaseCapture();
        if (!grip->IsText() || ClientRect().PtInRect(point))
            grip->Drop(IsDown(VK_CONTROL));
        PlaceCaret();
    }
    if (!mIsSelecting)
        return;
    mIsSelecting = false;
    KillTimer(kScrollTimer);
    ReleaseCapture();
    OfferSelection();
}

void CRte::OnMButtonDown(UINT, CPoint point)
{
    SetFocus();
    const TextPlace place = FindPlaceAt(point);
    mEngine.Select(place, place);
    PasteMarkedText(m_hWnd);
}

// Offers the selected text to the middle mouse button, here and in other programs.
void CRte::OfferSelection()
{
    TakeSelection(
        [](const C_RichTextEngine& engine, S_TextRange range) { OfferMarkedText(engine.GetPlainText(range)); });
}

BOOL CRte::OnMouseWheel(UINT flags, SHORT delta, CPoint point)
{
    constexpr WidgetLength kNotch{54}; // a notch scrolls three lines
    if (flags & MK_CONTROL)
        SetZoom(mZoom + (delta > 0 ? 10 : -10));
    else if (GetWholeHeight() <= ClientRect().Height())
        return CWnd::OnMouseWheel(flags, delta, point); // the form may scroll instead
    else
        ScrollBy(0, -delta * kNotch / WHEEL_DELTA);
    return TRUE;
}

BOOL CRte::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    if (hitTest != HTCLIENT)
        return CWnd::OnSetCursor(window, hitTest, message);
    POINT point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    const bool isLink = !FindLink(point).empty() && (mEngine.IsReadOnly() || IsDown(VK_CONTROL));
    const auto grip = MayType() ? FindGrip(point) : nullptr;
    const uint32_t cursor = grip ? grip->GetCursor() : IDC_IBEAM;
    SetCursor(LoadCursor(0, isLink ? IDC_HAND : cursor));
    return TRUE;
}

namespace {

int32_t ScrollStep(UINT code, int32_t position, int32_t now, int32_t page, int32_t whole)
{
    constexpr WidgetLength kLine{18};
    switch (code) {
    case SB_LINEUP: return -kLine;
    case SB_LINEDOWN: return kLine;
    case SB_PAGEUP: return -page + kLine;
    case SB_PAGEDOWN: return page - kLine;
    case SB_TOP: return -now;
    case SB_BOTTOM: return whole;
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION: return position - now;
    default: return 0;
    }
}

} // namespace

void CRte::OnVScroll(UINT code, UINT, CWnd*)
{
    SCROLLINFO info;
    info.fMask = SIF_ALL;
    GetScrollInfo(SB_VERT, &info);
    ScrollBy(0, ScrollStep(code, info.nTrackPos, mScrollY, ClientRect().Height(), info.nMax));
}

void CRte::OnHScroll(UINT code, UINT, CWnd*)
{
    SCROLLINFO info;
    info.fMask = SIF_ALL;
    GetScrollInfo(SB_HORZ, &info);
    ScrollBy(ScrollStep(code, info.nTrackPos, mScrollX, ClientRect().Width(), info.nMax), 0);
}

// --- Clipboard ------------------------------------------------------------------------------------------------------

// Hands over the selection. Selected cells are a table of their own, and names in braces stay whole.
void CRte::TakeSelection(const std::function<void(const C_RichTextEngine&, S_TextRange)>& take) const
{
    if (!mEngine.HasSelectedCells()) {
        take(mEngine, ExtendOverPlaceholders(mEngine, mEngine.GetSelection()));
        return;
    }
    C_RichTextEngine cells;
    cells.LoadStory(mEngine.GetDocument(), mEngine.CopySelectedCells());
    take(cells, {0, cells.GetLastPlace()});
}

void CRte::Copy()
{
    if (!mEngine.HasSelection())
        return;
    TakeSelection([](const C_RichTextEngine& engine, S_TextRange range) {
        const std::string rtf = engine.GetRtfText(range);
        const std::string html = MakeHtmlClipping(engine, range);
        std::vector<ClipboardEntry> entries = {
            {RtfFormat(), GlobalFromBytes(std::as_bytes(std::span(rtf.c_str(), rtf.size() + 1))), {}},
            {HtmlClipboardFormat(), GlobalFromBytes(std::as_bytes(std::span(html.c_str(), html.size() + 1))), {}},
            {CF_UNICODETEXT, GlobalFromText(engine.GetPlainText(range)), {}}};
        const S_TextObject* const object = range.end == range.begin + 1 ? engine.GetObject(range.begin) : nullptr;
        if (object && object->kind == S_TextObject::Picture) {
            if (const std::string bitmap = MakeBitmapOfPicture(*object); !bitmap.empty())
                entries.push_back({CF_DIB, GlobalFromBytes(std::as_bytes(std::span(bitmap))), {}});
        }
        SetClipboard(std::move(entries));
    });
}

void CRte::Cut()
{
    if (!mEngine.MayChange(mEngine.GetSelection())) {
        BeepWhenProtected();
        return;
    }
    Copy();
    mEngine.DeleteSelection();
}

bool CRte::CanPaste(PasteForm form) const
{
    const bool isAny = form == PasteForm::Best;
    return ((isAny || form == PasteForm::RichText) &&
            (IsClipboardFormatAvailable(RtfFormat()) || IsClipboardFormatAvailable(HtmlClipboardFormat()))) ||
           ((isAny || form == PasteForm::PlainText) && IsClipboardFormatAvailable(CF_UNICODETEXT)) ||
           ((isAny || form == PasteForm::Picture) && TakesPictures() &&
            (IsClipboardFormatAvailable(CF_DIB) || IsClipboardFormatAvailable(CF_ENHMETAFILE)));
}

namespace {

// The clipboard must be open. Drawings come first, since they stay sharp at any size.
std::string PictureInClipboard()
{
    if (const auto drawing = static_cast<HENHMETAFILE>(GetClipboardData(CF_ENHMETAFILE))) {
        std::string file(GetEnhMetaFileBits(drawing, 0, nullptr), '\0');
        GetEnhMetaFileBits(drawing, static_cast<UINT>(file.size()), reinterpret_cast<BYTE*>(file.data()));
        if (!file.empty())
            return file;
    }
    const std::string bitmap = BytesOf(GetClipboardData(CF_DIB));
    const std::vector<uint8_t> file = PackedDIBToBmpFileImage({bitmap.begin(), bitmap.end()});
    return {file.begin(), file.end()};
}

} // namespace

void CRte::Paste(PasteForm form)
{
    if (!mEngine.MayChange(mEngine.GetSelection()) || !CanPaste(form))
        return;
    const bool isBest = form == PasteForm::Best;
    for (const PasteForm better : {PasteForm::RichText, PasteForm::PlainText, PasteForm::Picture}) {
        if (form == PasteForm::Best && CanPaste(better))
            form = better;
    }
    if (form == PasteForm::PlainText) {
        std::u16string text;
        if (GetClipboardText(text)) {
            // In editors for pages, copied HTML source is inserted as the page that it describes.
            if (!isBest || !WritesPages() || !LooksLikeHtmlW(text.c_str()) || !mEngine.PasteHtml(Utf8FromWide(text)))
                mEngine.Type(text);
        }
        return;
    }
    if (!OpenClipboard(m_hWnd))
        return;
    const std::string picture = form == PasteForm::Picture ? PictureInClipboard() : std::string();
    const std::string rtf = BytesOf(GetClipboardData(RtfFormat()));
    const std::string clipping = BytesOf(GetClipboardData(HtmlClipboardFormat()));
    CloseClipboard();
    if (form == PasteForm::Picture) {
        if (!picture.empty())
            mEngine.InsertPicture(picture);
        return;
    }
    const std::string_view page = TakeHtmlClipping(clipping); // browsers offer no other kind of formatted text
    const bool isPage = !page.empty() && (rtf.empty() || WritesPages());
    if (!(isPage ? mEngine.PasteHtml(page) : mEngine.PasteRtf(std::string_view(rtf.c_str()))) &&
        CanPaste(PasteForm::PlainText))
        Paste(PasteForm::PlainText);
}

} // namespace client
