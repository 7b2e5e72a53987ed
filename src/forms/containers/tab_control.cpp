#include "forms/containers/tab_control.h"

#include "forms/element_description.h"
#include "forms/layout/geometry.h"

#include "base/packing/digests.h"
#include "base/xml/xml_string.h"
#include "comm/commands.h"

#include "platform/controls/image_list.h"
#include "platform/controls/tab.h"
#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

DWORD PlaceStyle(uint32_t attributes)
{
    return (attributes & kTabsAtBottom ? TCS_BOTTOM : 0) | (attributes & kSeveralRows ? TCS_MULTILINE : 0);
}

} // namespace

// --- Creation and records -------------------------------------------------------------------------------------------

C_Feme_Register::C_Feme_Register(C_Buffer& reader, C_Client__Form* form)
    : T_WindowContainer(reader, form, COLOR_BTNTEXT, COLOR_BTNFACE, true)
{
    ReadChildAttributes(reader);
    ReadPanelExtras(kAllGroups, reader);
    GetController()->RegisterNewElement(this); // for good, because pages may change in every exchange
}

C_Feme_Register::~C_Feme_Register() = default;

void C_Feme_Register::CreateElementWindow()
{
    if (mAttributeWord & kMadeOfPictures) {
        CreateWindowOfClass(nullptr, WS_CLIPCHILDREN, GetId());
        mStrip = std::make_unique<C_Gui_TabControl>(*this, *this);
        return;
    }
    constexpr DWORD kStyle = WS_CLIPCHILDREN | TCS_OWNERDRAWFIXED | TCS_FOCUSONBUTTONDOWN;
    CreateWindowOfClass(u"SysTabControl32", kStyle | PlaceStyle(mAttributeWord), GetId());
    // Only keeps room for the icons; each page draws its own.
    static const HIMAGELIST kIconRoom = ImageList_Create(GetMenuIconSize(), GetMenuIconSize(), ILC_COLOR32, 1, 1);
    SetImageList(kIconRoom);
}

void C_Feme_Register::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kPageGroup = 0x10000;
    constexpr uint32_t kStyleSheetGroup = 0x20000;
    constexpr uint32_t kTabWidthGroup = 0x40000;
    const int32_t protocol = GetProtocol();
    if (groups & kPageGroup) {
        const int32_t page = reader.ReadInt32Or(-1);
        const bool isQuiet = protocol >= since::kQuietTabChoices && reader.ReadBoolOr(false);
        // A newer choice of the user, of which the server is still to be told, stays.
        if (groups == kAllGroups || !mUnsentPage.IsThere()) {
            std::erase(mUnreported, std::exchange(mRequestedPage, page)); // a new request replaces the one before
            if (isQuiet)
                mUnreported.push_back(page);
        }
    }
    if (groups & kStyleSheetGroup && protocol >= since::kTabStyleSheets)
        mStyleSheet.ReadNested(reader);
    if (groups & kTabWidthGroup && protocol >= since::kTabWidths) {
        const int32_t widths = reader.ReadInt32Or(-1);
        mMinimumTabWidth = static_cast<int16_t>(widths & 0xFFFF);
        mMaximumTabWidth = static_cast<int16_t>(widths >> 16);
        if (mStrip)
            mStrip->SetTabWidths(mMinimumTabWidth, mMaximumTabWidth);
    }
}

void C_Feme_Register::ApplyStyles(uint32_t oldAttributes)
{
    if (!mStrip)
        mExtraWindowStyle = (mExtraWindowStyle & ~(TCS_BOTTOM | TCS_MULTILINE)) | PlaceStyle(mAttributeWord);
    T_WindowContainer::ApplyStyles(oldAttributes);
    if (!mStrip) {
        if (oldAttributes != 0 && PlaceStyle(oldAttributes) != PlaceStyle(mAttributeWord))
            ShowTabs();
        return;
    }
    mStrip->SetLook({.atBottom = (mAttributeWord & kTabsAtBottom) != 0,
                     .framed = (mAttributeWord & kColouredFrame) != 0,
                     .equalWidths = (mAttributeWord & kEqualWidths) != 0,
                     .hasMenu = (mAttributeWord & kHasMenu) != 0,
                     .hidesFocus = (mAttributeWord & kTabsHideFocus) != 0});
    LayoutPages();
}

bool C_Feme_Register::HasSystemLook() const
{
    return !mStrip && mAttributeWord & kPlainFrame;
}

bool C_Feme_Register::UpdateFont()
{
    ApplyFont(C_Client__Element::GetFont(), nullptr);
    if (mStrip)
        mStrip->Refresh();
    LayoutPages();
    QueueRedraw();
    return false;
}

// --- Pages ----------------------------------------------------------------------------------------------------------

C_Feme_Register::Pages C_Feme_Register::GetPages() const
{
    Pages pages;
    for (C_Client__Element* child : GetChildren()) {
        if (auto* page = dynamic_cast<C_Feme_Registerseite*>(child))
            pages.push_back(page);
    }
    return pages;
}

int32_t C_Feme_Register::TabOf(const C_Feme_Registerseite* page) const
{
    const auto found = std::ranges::find(mTabs, page);
    return found == mTabs.end() ? -1 : static_cast<int32_t>(found - mTabs.begin());
}

C_Feme_Registerseite* C_Feme_Register::FindPageByCaption(const C_StringU& caption) const
{
    const Pages pages = GetPages();
    const auto found = std::ranges::find_if(
        pages, [&](const C_Feme_Registerseite* page) { return page->GetCaption().CompareNoCase(caption) == 0; });
    return found == pages.end() ? nullptr : *found;
}

void C_Feme_Register::OnPageCreated(const C_Feme_Registerseite& page)
{
    if (mAttributeWord & kReportsNoNewPages)
        mUnreported.push_back(page.GetId());
    LayoutPages();
}

// Called when a page is deleted or moves into another control.
int32_t C_Feme_Register::RemoveChild(C_Client__Element* child)
{
    const int32_t index = T_WindowContainer::RemoveChild(child);
    const auto isChild = [child](const C_Feme_Registerseite* page) {
        return static_cast<const C_Client__Element*>(page) == child;
    };
    const bool wasCurrent = isChild(mCurrentPage);
    if (wasCurrent)
        mCurrentPage = nullptr;
    if (isChild(mHotPage))
        mHotPage = nullptr;
    const auto found = std::ranges::find_if(mTabs, isChild);
    if (found == mTabs.end() || IsDetached())
        return index;
    mbChoiceIsGone |= mUnsentPage.IsThere() && (wasCurrent || child->GetId() == mRequestedPage);
    const auto tab = static_cast<size_t>(found - mTabs.begin());
    mTabs.erase(found);
    mbTabsChanged = true;
    ShowTabs();
    if (wasCurrent && !mTabs.empty()) {
        SelectPage(mTabs[tab ? tab - 1 : 0]);
        if (platform::GetFocus() == GetHwnd())
            mCurrentPage->OnFocusChange(nullptr); // so that the Tab key goes on from here
    }
    return index;
}

// A page that is shown again gets its tab behind those of the pages that were created before it.
void C_Feme_Register::FindPlaces()
{
    const Pages pages = GetPages();
    for (size_t i = 0; i < pages.size(); ++i) {
        if (!pages[i]->ComesBack())
            continue;
        pages[i]->SetComesBack(false);
        int32_t place = 0;
        for (size_t before = i; before-- > 0 && place == 0;)
            place = pages[before]->GetTabIndex() + 1;
        for (C_Feme_Registerseite* page : pages) {
            if (page->GetTabIndex() >= place)
                page->SetTabIndex(page->GetTabIndex() + 1);
        }
        pages[i]->SetTabIndex(place);
    }
}

// Tabs are in the order of the server's numbers. Pages without a number, or with one that is taken, come last.
void C_Feme_Register::MakeTabs()
{
    FindPlaces();
    Pages unnumbered;
    mTabs.clear();
    for (C_Feme_Registerseite* page : GetPages()) {
        if (!page->IsVisible())
            continue;
        const auto isTaken = [page](const C_Feme_Registerseite* other) {
            return other->GetTabIndex() == page->GetTabIndex();
        };
        const bool hasPlace = page->GetTabIndex() >= 0 && std::ranges::none_of(mTabs, isTaken);
        (hasPlace ? mTabs : unnumbered).push_back(page);
    }
    std::ranges::sort(mTabs, {}, &C_Feme_Registerseite::GetTabIndex);
    mTabs.insert(mTabs.end(), unnumbered.begin(), unnumbered.end());
    for (size_t i = 0; i < mTabs.size(); ++i)
        mTabs[i]->SetTabIndex(static_cast<int32_t>(i));
    ShowTabs();
}

void C_Feme_Register::ShowTabs()
{
    if (mStrip) {
        mStrip->SetPages({mTabs.begin(), mTabs.end()});
        mStrip->SetCurrentTab(TabOf(mCurrentPage));
    } else {
        SetRedraw(FALSE);
        DeleteAllItems();
        for (const C_Feme_Registerseite* page : mTabs) {
            const C_StringU text = page->GetCaption().ConcatText(u" ");
            InsertItem(GetItemCount(), text.GetText(), page->HasTabIcon() ? 0 : -1);
        }
        SetCurSel(TabOf(mCurrentPage));
        SetRedraw(TRUE);
    }
    LayoutPages();
    Invalidate(FALSE);
}

// --- The end of an exchange -----------------------------------------------------------------------------------------

void C_Feme_Register::OnCreated(bool)
{
    auto* const requested =
        dynamic_cast<C_Feme_Registerseite*>(GetController()->FindElement(std::exchange(mRequestedPage, -1)));
    const bool isOwn = requested && requested->GetTabControl() == this;
    const bool isRequested = isOwn && requested->IsVisible();
    const bool isGone = mCurrentPage && !mCurrentPage->IsVisible() && !isRequested;
    // If the current page was hidden, the one beside it comes next, as long as its place is still known.
    if (isGone)
        SelectNextPage(1, true);
    if (std::exchange(mbTabsChanged, false))
        MakeTabs();
    if (isRequested) {
        SelectPage(requested);
        if (mLastReported != requested->GetId() && !GetController()->IsRecorderReplaying())
            SendTabSelect(*requested, Cause::Server);
    }
    if (mCurrentPage && !mCurrentPage->IsVisible())
        ShowPage(nullptr); // no other page can be used
    if (!mCurrentPage && !mTabs.empty())
        SelectNextPage(1, true);
    // The server may have asked for a hidden page, hidden the current one, or removed the one that the user chose. It
    // is told which page is shown now.
    const bool isChoiceGone = std::exchange(mbChoiceIsGone, false);
    if ((isGone || isChoiceGone || (isOwn && !isRequested)) && mCurrentPage && mLastReported != mCurrentPage->GetId())
        SendTabSelect(*mCurrentPage, Cause::Server);
    mLastReported = -1;
    mUnreported.clear();
}

void C_Feme_Register::ShowPage(C_Feme_Registerseite* page)
{
    C_Feme_Registerseite* const former = std::exchange(mCurrentPage, page);
    if (page) {
        page->RecalcFormGeometry();
        page->ShowOrHide();
        page->BringWindowToTop();
    }
    if (former && former != page)
        former->ShowOrHide();
    Invalidate(FALSE);
}

void C_Feme_Register::SelectTabOf(const C_Feme_Registerseite* page)
{
    if (mStrip)
        mStrip->SetCurrentTab(TabOf(page));
    else
        SetCurSel(TabOf(page));
    Invalidate(FALSE);
}

void C_Feme_Register::SelectPage(C_Feme_Registerseite* page)
{
    SelectTabOf(page);
    ShowPage(page);
}

// Selects the nearest page that can be used, and tells the server. If there is none, the first page is shown.
void C_Feme_Register::SelectNextPage(int32_t step, bool wraps)
{
    const auto count = static_cast<int32_t>(mTabs.size());
    const int32_t current = TabOf(mCurrentPage);
    for (int32_t i = 1; i <= count; ++i) {
        int32_t tab = current + i * step;
        if (tab < 0 || tab >= count) {
            if (!wraps)
                return;
            tab = ((tab % count) + count) % count;
        }
        C_Feme_Registerseite* page = mTabs[static_cast<size_t>(tab)];
        if (page == mCurrentPage || !page->IsVisible() || !page->IsInsideEnabled())
            continue;
        SelectPage(page);
        SendTabSelect(*page, wraps ? Cause::Server : Cause::User);
        return;
    }
    if (!mCurrentPage && count)
        SelectPage(mTabs.front());
}

void C_Feme_Register::ChoosePage(C_Feme_Registerseite& page)
{
    const I_MainFrame* frame = GetController()->GetMainFrame();
    const bool isOffline = frame && frame->IsOffline();
    if (!page.IsInsideEnabled())
        return SelectPage(mCurrentPage);
    // An empty page is shown once the server has put something into it.
    if (page.GetChildren().IsEmpty() && !isOffline) {
        mRequestedPage = page.GetId();
        SelectTabOf(&page);
    } else {
        SelectPage(&page);
        UpdateWindow();
    }
    page.OnFocusChange(nullptr);
    if (isOffline)
        return;
    SendTabSelect(page, Cause::User);
}

void C_Feme_Register::TurnTo(C_Feme_Registerseite& page)
{
    SelectPage(&page);
    SendTabSelect(page, Cause::User);
}

void C_Feme_Register::SendTabSelect(const C_Feme_Registerseite& page, Cause cause)
{
    mLastReported = page.GetId();
    if (std::ranges::count(mUnreported, page.GetId()))
        return;
    C_Buffer* event = BeginEvent(COM_Reg_TabSelect);
    if (!event)
        return;
    event->WriteInt32(page.GetId());
    mUnsentPage.Note();
    C_EventRecorder* recorder = GetController()->GetRecorder();
    if (!recorder)
        return;
    recorder->QueueDeferredEvent(page.GetId(), GetFirstTab(), EncodeBase64U(page.GetCaption()));
    if (cause == Cause::User)
        recorder->FlushDeferredEvents(); // belongs to the event that was just written
}

void C_Feme_Register::SendPageClose(const C_Feme_Registerseite& page) const
{
    C_Buffer* event = BeginEvent(COM_RequestCloseDialog);
    if (!event)
        return;
    event->WriteInt32(page.GetId());
    if (C_EventRecorder* recorder = GetController()->GetRecorder())
        recorder->RecordTestEventPlain(*event, page, EncodeBase64U(page.GetCaption()));
}

// --- Layout ---------------------------------------------------------------------------------------------------------

RECT C_Feme_Register::GetPageArea(const RECT& client) const
{
    constexpr int32_t kSmallest = 4;
    constexpr int32_t kMore = 2; // pixels more than the system leaves
    if (mStrip)
        return mStrip->GetPageArea(client);
    if (client.right < kSmallest || client.bottom < kSmallest)
        return {};
    RECT area = client;
    AdjustRect(FALSE, &area);
    if (mAttributeWord & kTabsAtBottom) {
        area.top -= kMore;
        area.bottom -= kMore;
    }
    if (!HasSystemLook()) {
        area.left -= kMore;
        area.right += kMore;
        area.bottom += kMore;
    }
    return {area.left, area.top, std::max(area.left, area.right), std::max(area.top, area.bottom)};
}

void C_Feme_Register::LayoutPages()
{
    if (!m_hWnd)
        return;
    const RECT area = GetPageArea(ClientRect());
    for (C_Feme_Registerseite* page : GetPages())
        page->SetWindowRect({area.left, area.top, area.right, area.bottom}, RectFor::FixedLayout);
}

void C_Feme_Register::OnSize(UINT type, int cx, int cy)
{
    T_WindowContainer::OnSize(type, cx, cy);
    if (mStrip)
        mStrip->Refresh();
    NoteResize();
    LayoutPages();
}

void C_Feme_Register::UpdateChildren(bool all)
{
    if (!mCurrentPage)
        return;
    mCurrentPage->RelayoutTwice(all);
    mCurrentPage->OnResized();
}

// The control needs room for the largest page. Pages are always as large as the control, so their content is measured.
bool C_Feme_Register::MeasureContent(const S_AskedSize& asked, int32_t& width, int32_t& height)
{
    constexpr int32_t kAny = 1000;
    const RECT area = GetPageArea({0, 0, kAny, kAny});
    const int32_t around[] = {kAny - (area.right - area.left), kAny - (area.bottom - area.top)};
    const bool wanted[] = {asked.horizontal, asked.vertical};
    int32_t size[2] = {};
    for (C_Feme_Registerseite* page : GetPages()) {
        int32_t content[2] = {};
        if (!page->IsVisible() ||
            !page->MeasureContent({.horizontal = asked.horizontal, .vertical = asked.vertical}, content[0], content[1]))
            continue;
        for (const Axis axis : {kHorizontal, kVertical})
            size[axis] = std::max(size[axis], content[axis]);
    }
    for (const Axis axis : {kHorizontal, kVertical}) {
        if (!wanted[axis])
            continue;
        size[axis] += around[axis];
        ClampContentSize(*this, axis, size[axis]);
        GetLayout().contentSize[axis] = size[axis];
        GetLayout().isSizeKnown[axis] = true;
    }
    width = asked.horizontal ? size[0] : 0;
    height = asked.vertical ? size[1] : 0;
    return true;
}

// --- What others ask ------------------------------------------------------------------------------------------------

C_Client__Element* C_Feme_Register::ElementFromPoint(const POINT& point)
{
    if (!C_Client__Element::ElementFromPoint(point))
        return nullptr;
    C_Client__Element* const inside = mCurrentPage ? mCurrentPage->ElementFromPoint(point) : nullptr;
    return inside ? inside : this;
}

C_StringU C_Feme_Register::GetTooltipText() const
{
    POINT cursor;
    GetCursorPos(&cursor);
    platform::ScreenToClient(m_hWnd, &cursor);
    const C_Feme_Registerseite* page = PageAtPoint(cursor);
    return page ? page->GetTooltipText() : T_WindowContainer::GetTooltipText();
}

void C_Feme_Register::WriteXmlContent(C_XmlString& xml) const
{
    C_Buffer content; // without the numbers of elements, which may be others in each run
    if (mCurrentPage)
        content.WriteInt32(mCurrentPage->GetChildIndex());
    for (const C_Feme_Registerseite* page : mTabs)
        content.WriteInt32(page->GetChildIndex());
    xml.WriteElementA(u"D", ComputeContentDigest(content));
}

} // namespace client
