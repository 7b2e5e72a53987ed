// What the mouse does in a text: places the caret, selects, follows links, and moves and resizes what it grips.

#include "editors/engine/rte.h"

#include "base/process/input_state.h"
#include "gui/lengths.h"
#include "platform/exchange/marked_text.h"

#include <algorithm>

namespace client {

namespace {

constexpr UINT_PTR kScrollTimer = 1;
// Milliseconds between two scroll steps while the mouse rests outside the window during a drag.
constexpr UINT kScrollPause = 50;

} // namespace

// Returns the letter under the mouse. The nearest place for the caret may be before or behind it.
TextPlace CRte::FindLetterAt(CPoint point)
{
    const TextPlace place = FindPlaceAt(point);
    // Over the right half of letter 4 the nearest place is 5, whose left edge lies right of the
    // mouse, so the result is 4. At the start of a paragraph it does not step back, as that would
    // lead into the paragraph before.
    return point.x < GetPlaceRect(place).left && place > mEngine.GetParagraphRange(place).begin ? place - 1 : place;
}

std::u16string CRte::FindLink(CPoint point)
{
    const TextPlace letter = FindLetterAt(point);
    const RECT rect = GetPlaceRect(letter);
    const auto field = mEngine.FindField(letter);
    // The nearest place is also found for points above or below the line, so the height is
    // checked; otherwise empty space under a link would count as the link.
    if (!field || point.y < rect.top || point.y >= rect.bottom)
        return {};
    return field->field->GetLinkTarget();
}

void CRte::OnLButtonDown(UINT flags, CPoint point)
{
    SetFocus();
    const TextPlace place = FindPlaceAt(point);
    constexpr DWORD kTripleClick = 500;
    // A press soon after a double click and still within its word, both ends included, is the
    // third click and selects the paragraph.
    if (GetMessageTime() - mLastDoubleClick < kTripleClick && mFirstWord.begin <= place && place <= mFirstWord.end) {
        const S_TextRange paragraph = mEngine.GetParagraphRange(place);
        // Reaches one place past the paragraph's end to take in its break, but not past the last
        // place: a paragraph from 10 to 20 selects 10 to 21.
        mEngine.Select(paragraph.begin, std::min(paragraph.end + 1, mEngine.GetLastPlace()));
        return;
    }
    // In a read-only document a click follows a link, otherwise a click with Ctrl.
    if (const std::u16string link = FindLink(point); !link.empty() && (mEngine.IsReadOnly() || flags & MK_CONTROL)) {
        OnLinkClicked(link);
        return;
    }
    // With Shift the click only extends the selection, so objects and grips are passed over.
    if (!(flags & MK_SHIFT)) {
        const auto object = FindObjectAt(point);
        // The object is selected before the search for a grip, so that the search sees the new
        // selection. One that is already selected alone is left as it is.
        if (object && mEngine.GetSelection() != S_TextRange{*object, *object + 1})
            mEngine.Select(*object, *object + 1);
        mGrip = MayType() ? FindGrip(point) : nullptr;
        if (mGrip)
            SetCapture();
        // Either a grip or an object ends the click here, so no text selection starts. If typing
        // is not allowed the object is still selected but cannot be dragged.
        if (mGrip || object)
            return;
    }
    // From here moves extend the selection until the button is released. The capture brings these
    // moves in even from outside the window, and clearing mSelectsWords ends the word mode of an
    // earlier double click.
    mIsSelecting = true;
    mSelectsWords = false;
    SetCapture();
    // With Shift the end opposite the caret stays fixed: 5 to 9 with the caret at 9 and a click at
    // 12 gives 5 to 12. Without Shift both ends are the clicked place, so nothing is selected yet.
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
    // Objects that the layout has placed by itself are tried first, then those that stand in the
    // text like a letter.
    const auto [x, y] = ToDocument(point);
    if (const auto object = mEngine.GetLayout().FindPlacedObject(x, y))
        return object;
    const TextPlace place = mEngine.GetLayout().FindPlace(x, y);
    // An object in the text at place 8 has the caret places 8 and 9 at its sides. Over its right
    // half the nearest is 9, so the place before is tried as well; at the start of the text that
    // is -1 and is skipped.
    for (const TextPlace candidate : {place, place - 1}) {
        const S_TextObject* object = candidate < 0 ? nullptr : mEngine.GetObject(candidate);
        if (!object || (object->kind != S_TextObject::Picture && object->kind != S_TextObject::Shape))
            continue;
        // The nearest place is found for points beside the object too, so only a point inside its
        // box counts. The right and lower edges are outside.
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
    // The test asks whether there is an answer at all; the answer itself, false for a header, is
    // read inside.
    if (const auto isFooter = FindPaperAround(point)) {
        OnPaperOpened(*isFooter);
        return;
    }
    const TextPlace letter = FindLetterAt(point);
    mFirstWord = mEngine.FindWord(letter);
    if (mFirstWord.IsEmpty() && letter > mEngine.GetParagraphRange(letter).begin) // the mouse is behind the last letter
        mFirstWord = mEngine.FindWord(letter - 1);
    // Together with mFirstWord this lets OnLButtonDown recognize a third click.
    mLastDoubleClick = GetMessageTime();
    mEngine.Select(mFirstWord.begin, mFirstWord.end);
    // If the button stays down, the drag goes on by whole words.
    mIsSelecting = mSelectsWords = true;
    SetCapture();
}

// Returns whether a point lies in the header (false) or footer (true) of a page; nothing: in neither.
std::optional<bool> CRte::FindPaperAround(CPoint point)
{
    if (GetView() != C_DocumentLayout::View::Pages)
        return std::nullopt;
    // Pages are measured from the top of the document, so the scroll position is added before the
    // comparison.
    const int32_t y = ToTwips(point.y + mScrollY);
    for (const S_Page& page : mEngine.GetLayout().GetPages()) {
        // The header reaches from the page's top to its first part, the footer fills the lower
        // margin. With a page from 0 to 16838 and a margin of 1134, the footer starts at 15704.
        // Gaps between pages belong to neither.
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
    // The word of the double click stays selected in both directions. If it is 10 to 15, dragging
    // back to a word at 3 to 6 selects from 15 to 3, and dragging on to one at 20 to 24 selects 10
    // to 24.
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
    // Only two different cells of the same table count; within one cell the text selection stays.
    // SelectCells is given no places, so callers must set the selection before they come here.
    if (from && to && from->tableBegin == to->tableBegin && (from->row != to->row || from->column != to->column))
        mEngine.SelectCells(CellScope::Cells);
}

void CRte::OnMouseMove(UINT flags, CPoint point)
{
    if (!(flags & MK_LBUTTON)) { // the button was released while another window had the mouse
        mGrip.reset();
        // The timer is stopped only if a selection was under way, and the function then ends at
        // the check below.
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
    // A mouse that rests outside sends no moves, so the timer keeps the text scrolling. Back
    // inside, it is stopped.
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
    // A timer message brings no mouse position, so it is asked for and turned into the window's
    // coordinates.
    GetCursorPos(&point);
    ScreenToClient(&point);
    const CRect area = ClientRect();
    // The further outside the mouse is, the faster the text scrolls. With the lower edge at 300, a
    // mouse at 309 scrolls by 10 each time; 12 above the top scrolls by -12. Inside both values
    // are 0.
    const LONG above = std::min<LONG>(point.y - area.top, 0);
    const LONG below = std::max<LONG>(point.y - area.bottom + 1, 0);
    ScrollBy(0, above + below);
    // Comes after the scrolling, so the selection reaches the text that is now under the mouse.
    DragSelection(point);
}

void CRte::OnLButtonUp(UINT, CPoint point)
{
    if (mGrip) {
        // The grip leaves the member before the capture is released, so whatever that sets off
        // finds no drag in progress.
        const std::unique_ptr<C_MouseGrip> grip = std::move(mGrip);
        ReleaseCapture();
        // Text let go outside the window is not dropped, while other grips, which may well be
        // pulled past the edge, are.
        if (!grip->IsText() || ClientRect().PtInRect(point))
            grip->Drop(IsCtrlDown());
        PlaceCaret();
    }
    if (!mIsSelecting)
        return;
    mIsSelecting = false;
    KillTimer(kScrollTimer);
    ReleaseCapture();
    // Offered once at the end of the drag, not at every move.
    OfferSelection();
}

void CRte::OnMButtonDown(UINT, CPoint point)
{
    SetFocus();
    const TextPlace place = FindPlaceAt(point);
    // Sets an empty selection at the mouse, so the marked text goes in there and replaces nothing.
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
    // With Ctrl each message changes the zoom by 10. Otherwise a delta of 120 scrolls up by kNotch
    // and finer wheels by their share: 40 gives a third of it.
    if (flags & MK_CONTROL)
        SetZoom(mZoom + (delta > 0 ? 10 : -10));
    else if (GetWholeHeight(mEngine.GetLayout()) <= ClientRect().Height())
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
    // The same rule as in OnLButtonDown, so the hand appears where a click would follow the link.
    // It also wins over a grip, as the click does.
    const bool isLink = !FindLink(point).empty() && (mEngine.IsReadOnly() || IsCtrlDown());
    const auto grip = MayType() ? FindGrip(point) : nullptr;
    const uint32_t cursor = grip ? grip->GetCursor() : IDC_IBEAM;
    SetCursor(LoadCursor(0, isLink ? IDC_HAND : cursor));
    return TRUE;
}

namespace {

// Returns how far to scroll, not where to. Both directions share it, since Windows gives the codes
// for left and right the same values as those for up and down.
int32_t ScrollStep(UINT code, int32_t position, int32_t now, int32_t page, int32_t whole)
{
    constexpr WidgetLength kLine{18};
    switch (code) {
    case SB_LINEUP: return -kLine;
    case SB_LINEDOWN: return kLine;
    // A page step keeps one line of the former view.
    case SB_PAGEUP: return -page + kLine;
    case SB_PAGEDOWN: return page - kLine;
    case SB_TOP: return -now;
    // More than is left to scroll unless the view is at the top, so the end has to be enforced by
    // ScrollBy.
    case SB_BOTTOM: return whole;
    case SB_THUMBTRACK:
    // With the thumb at 500 and the view at 320 the step is 180.
    case SB_THUMBPOSITION: return position - now;
    default: return 0;
    }
}

} // namespace

void CRte::OnVScroll(UINT code, UINT, CWnd*)
{
    SCROLLINFO info;
    info.fMask = SIF_ALL;
    // The thumb's position is read from here because the scroll message itself carries only 16
    // bits of it, too few for long texts.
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

} // namespace client
