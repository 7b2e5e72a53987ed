/*
 * Divides a panel into two panes with a bar between them and works out where each pane stands. A
 * length wished by the server or another caller goes through Wish, which keeps it and lays out;
 * PlacePanes asks FindLeadingLength for the leading pane's length and gives the trailing one the
 * rest. Panes report back: what the server sends them arrives in OnPaneUpdated, and their new
 * sizes lead to NotePaneRects. When the layout has news for the server, it registers the splitter
 * with the controller, and OnCreated reports the lengths. PlacePanes does nothing until the
 * trailing pane has its window.
 */
#include "forms/containers/splitter.h"

#include "forms/element_kinds.h"

#include "comm/commands.h"

#include "platform/system/system_values.h"

#include <cmath>

namespace client {

namespace {

constexpr uint32_t kHoverLengthGroup = 0x10000;
constexpr uint32_t kBarImageGroup = 0x20000;

enum SplitterAttribute : uint32_t {
    // Without this and the next one the leading pane keeps its length on a resize. If both are
    // set, the next one wins, as FindLeadingLength tests it first.
    kProportional = 0x1000,
    kKeepsTrailing = 0x2000, // the trailing pane keeps its length when the splitter is resized
    kSideBySide = 0x4000,
    kTrailingCounts = 0x8000, // SetPaneLengths takes the length of the trailing pane, not of the leading one
};

// The server's number for the whole, so 25000 stands for a share of 0.25.
constexpr double kWholeShare = 100000;

} // namespace

// --- A pane ---------------------------------------------------------------------------------------------------------

C_Fe__SplitterPanel::C_Fe__SplitterPanel(C_Feme_Splitter& splitter, int32_t id, uint32_t attributes)
{
    SetType(FindElementType(COM_CreateSplitterPane));
    mForm = splitter.GetForm();
    mParent = &splitter;
    mAttributeWord = attributes;
    SetId(id);
    GetController()->RegisterElement(this);
    splitter.AddChild(this);
    SetTag(splitter.GetTag() + 1 + GetChildIndex());
}

void C_Fe__SplitterPanel::CreatePane(C_Buffer& reader)
{
    CreateBareWindow();
    ReadShortcuts(reader);
    FinishWindow(m_hWnd);
}

C_Feme_Splitter* C_Fe__SplitterPanel::GetSplitter() const
{
    return dynamic_cast<C_Feme_Splitter*>(GetParentElement());
}

uint32_t C_Fe__SplitterPanel::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = C_Feme_Panel::ApplyServerUpdate(reader);
    // Once set, this stays, so that ColourPanes does not replace the server's colour after a later
    // update without one.
    mbHasOwnColour |= (groups & kColourGroup) != 0;
    if (C_Feme_Splitter* splitter = GetSplitter())
        splitter->OnPaneUpdated(*this, groups);
    return groups;
}

// Sets the length of this pane, whichever of the two it is. INT32_MAX changes nothing.
void C_Fe__SplitterPanel::SetLeadingPaneLength(int32_t length)
{
    C_Feme_Splitter* splitter = length == INT32_MAX ? nullptr : GetSplitter();
    if (splitter)
        splitter->SetPaneLength(splitter->WhichPane(*this), length);
}

// A pane that fills the splitter alone takes over its plain frame; otherwise the pane has none.
// True tells PlacePanes that the pane's frame bits were taken away; a frame just gained gives
// false.
bool C_Fe__SplitterPanel::SetAlone(bool alone)
{
    const C_Client__Element* splitter = GetParentElement();
    const bool isFramed = alone && splitter && splitter->GetStyle(false) & kPlainFrame;
    const uint32_t attributes = (mAttributeWord & ~kAnyFrame) | (isFramed ? kPlainFrame : 0U);
    if (attributes == mAttributeWord)
        return false;
    if (isFramed)
        SetFrameColor(splitter->GetFrameColor());
    mAttributeWord = attributes;
    ApplyWindowStyles();
    return !isFramed;
}

void C_Fe__SplitterPanel::OnSize(UINT type, int cx, int cy)
{
    C_Feme_Panel::OnSize(type, cx, cy);
    if (C_Feme_Splitter* splitter = GetSplitter())
        splitter->NotePaneRects();
}

// --- The record -----------------------------------------------------------------------------------------------------

C_Feme_Splitter::C_Feme_Splitter(C_Buffer& reader, C_Client__Form* form)
    : T_WindowContainer(reader, form, COLOR_BTNTEXT, COLOR_BTNFACE, false)
{
    ReadChildAttributes(reader);
    ReadPanelExtras(kAllGroups, reader);
}

void C_Feme_Splitter::Complete(C_Buffer& reader)
{
    CreateElementWindow();
    CreatePanes(reader);
    ReadBar(reader, kAllGroups);
    FinishWindow(m_hWnd);
}

void C_Feme_Splitter::CreatePanes(C_Buffer& reader)
{
    // The record has both ids first, then both attribute words, then the rest of each pane, so
    // these loops cannot be joined.
    int32_t ids[2];
    for (int32_t& id : ids)
        id = reader.ReadInt32Or(-1);
    for (int i = 0; i < 2; ++i)
        mPanes[i] = new C_Fe__SplitterPanel(*this, ids[i], static_cast<uint32_t>(reader.ReadInt32Or(0)));
    for (C_Fe__SplitterPanel* pane : mPanes)
        pane->CreatePane(reader);
    ColourPanes();
}

// Panes to which the server gave no colour of their own have that of the splitter.
void C_Feme_Splitter::ColourPanes()
{
    for (C_Fe__SplitterPanel* pane : mPanes) {
        if (pane && !pane->HasOwnColour())
            pane->SetBackColor(GetBackColor());
    }
}

int32_t C_Feme_Splitter::RemoveChild(C_Client__Element* child)
{
    for (C_Fe__SplitterPanel*& pane : mPanes) {
        if (static_cast<const C_Client__Element*>(pane) == child)
            pane = nullptr;
    }
    return T_WindowContainer::RemoveChild(child);
}

// A server with an older protocol does not send these values; reading them all the same would take
// bytes of what follows.
void C_Feme_Splitter::ReadBar(C_Buffer& reader, uint32_t groups)
{
    const int32_t protocol = GetProtocol();
    if (groups & kHoverLengthGroup && protocol >= since::kHoverLengths)
        reader.ReadInt32(mHoverLength);
    if (groups & kBarImageGroup && protocol >= since::kSplitterPictures)
        reader.ReadInt32(mBarImageId);
}

void C_Feme_Splitter::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    if (groups == kAllGroups) {
        for ([[maybe_unused]] const C_Fe__SplitterPanel* pane : mPanes)
            reader.ReadInt32Or(0); // the panes keep their ids
        return;
    }
    ReadBar(reader, groups);
    LayOut();
}

uint32_t C_Feme_Splitter::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = T_WindowContainer::ApplyServerUpdate(reader);
    if (groups & kColourGroup)
        ColourPanes();
    return groups;
}

// A frame gives the panes edges and the bar another width.
void C_Feme_Splitter::ApplyStyles(uint32_t oldAttributes)
{
    T_WindowContainer::ApplyStyles(oldAttributes);
    const uint32_t changed = oldAttributes ^ mAttributeWord;
    if (!(changed & kAnyFrame) && !(changed & kSideBySide))
        return;
    // mHalf remembers a length that came from halving the room. While mLeading still equals it,
    // the room is halved anew: if it shrinks from 200 to 196, the length goes from 100 to 98.
    if (mLeading != -1 && mLeading == mHalf) // no other length was wanted so far
        SetLeadingLength(mHalf = GetRoom() / 2);
    LayOut();
}

// Takes over what the server says about a pane. The splitter places its panes itself, so only the length counts.
void C_Feme_Splitter::OnPaneUpdated(C_Fe__SplitterPanel& pane, uint32_t groups)
{
    const Pane which = WhichPane(pane);
    const EdgeMode mode = pane.GetEdgeMode(FarEdge(GetAxis()));
    const int32_t length = pane.GetServerRect().Size(GetAxis());
    if (mUnsentDrag.IsThere()) { // the server will hear of newer lengths
        NotePaneRects();
        groups &= ~(kServerRectGroup | kAlternateRectGroup);
    }
    if (groups & kServerRectGroup && length >= 0) {
        // Up to kModeFix, the leading length belongs to the splitter's designed size and is
        // scaled: 100 of 400 becomes 150 when the splitter is 600 long.
        const int32_t designed = GetServerRect().Size(GetAxis());
        if (mode == kModePercental)
            SetShare(which, length / kWholeShare);
        else if (mode > kModeFix)
            SetPaneLength(which, length);
        else if (which == kLeading) // the other pane gets the rest
            SetPaneLength(which, designed > 0 && GetLength() > 0
                                     ? static_cast<int32_t>(int64_t{length} * GetLength() / designed)
                                     : length);
    }
    // Comes last and so replaces a length from the server rectangle above.
    if (const S_ServerRect* given = groups & kAlternateRectGroup ? pane.GetAlternateRect() : nullptr)
        SetPaneLength(which, given->Size(GetAxis()));
    if (groups & kAttributeGroup)
        LayOut();
}

// --- Lengths --------------------------------------------------------------------------------------------------------

Axis C_Feme_Splitter::GetAxis() const
{
    return mAttributeWord & kSideBySide ? kHorizontal : kVertical;
}

int32_t C_Feme_Splitter::GetLength() const
{
    const SIZE size = GetPanelClientSize();
    return GetAxis() == kHorizontal ? size.cx : size.cy;
}

int32_t C_Feme_Splitter::GetLength(Pane pane) const
{
    if (!mPanes[pane])
        return 0;
    const S_Rect4& rect = mPanes[pane]->C_Client__Element::GetWindowRect();
    return GetAxis() == kHorizontal ? rect.right - rect.left : rect.bottom - rect.top;
}

void C_Feme_Splitter::Wish(const S_Wish& wish)
{
    // Replaces an earlier wish. If the splitter has no window or length yet, LayOut returns at
    // once and the wish waits for a later PlacePanes.
    mWish = wish;
    LayOut();
    if (mDrag) // the server knows this length now
        mDrag->leading = GetLength(kLeading);
}

void C_Feme_Splitter::SetShare(Pane pane, double share)
{
    Wish({pane, share, true});
}

void C_Feme_Splitter::SetPaneLength(Pane pane, int32_t length)
{
    Wish({pane, static_cast<double>(length), false});
}

void C_Feme_Splitter::SetPaneLengths(int32_t leading, int32_t trailing)
{
    const Pane counts = mAttributeWord & kTrailingCounts ? kTrailing : kLeading;
    SetPaneLength(counts, counts == kTrailing ? trailing : leading);
}

void C_Feme_Splitter::SetLeadingLength(int32_t length)
{
    // The length is kept with the whole it was set for, so that later sizes are worked out from
    // this pair.
    mLeading = length;
    mWhole = GetLength();
    mShare = mWhole > 0 ? static_cast<double>(length) / mWhole : 0.5;
}

// Lengths that the server sends are taken once; a part of the whole holds until the user drags the bar.
int32_t C_Feme_Splitter::FindLeadingLength(int32_t whole)
{
    // A length is dropped after its first use, while a share stays and is applied again at each
    // layout. For the trailing pane the wish is turned round: with a room of 394, a trailing
    // length of 100 gives a leading one of 294.
    if (mWish) {
        const int32_t wanted = static_cast<int32_t>(std::lround(mWish->isShare ? whole * mWish->value : mWish->value));
        SetLeadingLength(mWish->pane == kLeading ? wanted : GetRoom() - wanted);
        if (!mWish->isShare)
            mWish.reset();
    } else if (mLeading == -1) {
        // The first layout without a wish keeps the designed proportion, or halves the room if
        // there is none.
        const int32_t designed = GetServerRect().Size(GetAxis());
        const int32_t length = mPanes[kLeading]->GetServerRect().Size(GetAxis());
        if (designed > 0 && length > 0)
            SetLeadingLength(static_cast<int32_t>(int64_t{length} * whole / designed));
        else
            SetLeadingLength(mHalf = GetRoom() / 2);
    } else if (mAttributeWord & kKeepsTrailing) {
        // Not stored, so repeated resizing adds up no errors: from 100 of 400, a whole of 460
        // gives 160, and back at 400 it is 100 again.
        return mLeading + whole - mWhole;
    } else if (mAttributeWord & kProportional) {
        return static_cast<int32_t>(std::lround(whole * mShare));
    }
    return mLeading;
}

C_Fe__SplitterPanel* C_Feme_Splitter::GetSinglePane() const
{
    const bool showsLeading = mPanes[kLeading]->IsShown();
    if (showsLeading == mPanes[kTrailing]->IsShown())
        return nullptr;
    return mPanes[showsLeading ? kLeading : kTrailing];
}

void C_Feme_Splitter::PlacePanes()
{
    const SIZE size = GetPanelClientSize();
    const int32_t whole = GetLength();
    if (size.cx <= 0 || size.cy <= 0 || !HasPanes() || !mPanes[kTrailing]->m_hWnd)
        return;
    C_Fe__SplitterPanel* const single = GetSinglePane();
    bool isNews = false;
    // SetAlone must run for both panes, and |= does not cut the calls short as || would.
    for (C_Fe__SplitterPanel* pane : mPanes)
        isNews |= pane->SetAlone(pane == single);
    if (single) {
        single->SetWindowRect({0, 0, size.cx, size.cy}, RectFor::Layout);
    } else {
        const int32_t edge = GetEdge();
        // The clamped value is not stored, so the wanted length returns when there is room again.
        // With an edge of 1, a bar of 4, a leading length of 40 and a whole of 100, the panes get
        // 1 to 41 and 45 to 99.
        const int32_t leading = std::clamp(FindLeadingLength(whole), 0, GetRoom());
        const int32_t start = std::min(edge + leading + GetBarWidth(), whole);
        const auto place = [&](Pane pane, int32_t from, int32_t to) {
            // The lower bounds keep a rectangle from turning negative when the splitter is smaller
            // than its edges and bar.
            const S_Rect4 row{from, edge, std::max(from, to), std::max(edge, size.cy - edge)};
            const S_Rect4 column{edge, from, std::max(edge, size.cx - edge), std::max(from, to)};
            mPanes[pane]->SetWindowRect(GetAxis() == kHorizontal ? row : column, RectFor::Layout);
        };
        place(kLeading, edge, edge + leading);
        place(kTrailing, start, whole - edge);
    }
    // The server is told when the number of shown panes changes.
    const int32_t singleId = single ? single->GetId() : -1;
    isNews |= std::exchange(mSinglePane, singleId) != singleId;
    if (isNews)
        GetController()->RegisterNewElement(this);
}

// Reports the lengths that the panes have at the end of the exchange.
void C_Feme_Splitter::OnCreated(bool)
{
    // Taken off first; the next layout with news registers the splitter again.
    GetController()->UnregisterNewElement(this);
    ReportMove();
}

void C_Feme_Splitter::RecalcLayout(bool, bool includeHidden)
{
    PlacePanes();
    for (C_Fe__SplitterPanel* pane : mPanes) {
        if (pane && pane->IsShown())
            pane->RelayoutTwice(includeHidden);
    }
}

void C_Feme_Splitter::LayOut()
{
    if (!m_hWnd || GetLength() <= 0)
        return;
    RecalcLayout(true, false);
    Invalidate(FALSE);
}

void C_Feme_Splitter::OnSize(UINT type, int cx, int cy)
{
    T_WindowContainer::OnSize(type, cx, cy);
    NoteResize();
    PlacePanes();
    Invalidate(FALSE);
}

void C_Feme_Splitter::NotePaneRects()
{
    for (C_Fe__SplitterPanel* pane : mPanes) {
        // While the panes are being created, a size may arrive before the second one has a window.
        if (!pane || !pane->m_hWnd)
            return;
        const S_Rect4& rect = pane->C_Client__Element::GetWindowRect();
        // Left, top, width and height, not the right and bottom edges.
        pane->SetServerRect({{rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top}},
                            ReportPlace::IfChanged);
    }
}

} // namespace client
