/*
 * Turns the items of a native menu into flat entries, places them in rows, and leads mouse, keys
 * and timer ticks into one path: OpenItem may first ask the owner to complete the menu, OpenNow
 * closes what was open, and ShowMenu runs the popup. ShowMenu does not return until its menu has
 * closed, so a change to another entry is posted as a message and comes back through WindowProc.
 * mOpen holds the open entry or, in keyboard mode, the one merely chosen; ResetState clears it and
 * gives the focus back. A listener must be set before a menu opens, since its items are updated
 * through it.
 */
#include "gui/menu_bar.h"

#include "gui/lengths.h"
#include "gui/menu_windows.h"
#include "gui/thread_resources.h"

#include "graphics/drawing/fonts.h"
#include "platform/system/clock.h"
#include "platform/system/letters.h"
#include "platform/system/system_values.h"
#include "platform/window/key_use.h"
#include "platform/window/underlined.h"

namespace client {

namespace {

constexpr UINT_PTR kFollowTimer = 1;
constexpr UINT kFollowPeriod = 100;
constexpr UINT kOpenEntryMessage = WM_USER + 80; // wParam: entry; lParam: step
// Entries start at kFirstLeft or further right, so this point hits none of them; HotTrack then
// clears the highlight.
constexpr CPoint kNowhere{-1, -1};

constexpr WidgetLength kFirstLeft{2};
constexpr WidgetLength kEntryGap{4};
constexpr WidgetLength kCaptionMargin{6};

} // namespace

C_Gui__MenuBar::~C_Gui__MenuBar() = default;

// The bar starts without a size. OnSize lays out the entries whenever the window gets a new one.
BOOL C_Gui__MenuBar::CreateBar(HWND parent, int32_t id)
{
    return CreateEx(0, nullptr, nullptr, WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS, 0, 0, 0, 0, parent, id);
}

void C_Gui__MenuBar::SetMenu(HMENU handle, bool opensLocally, GraphicOfCommand graphics)
{
    // Must come before the entries are cleared, because mOpen is an index into them.
    CloseCurrent();
    mEntries.clear();
    mHot = -1;
    mbOpensLocally = opensLocally;
    mGraphics = std::move(graphics);
    const CMenu menu(handle);
    const C_Gui__BmpMenuBase* drawn = C_Gui__BmpMenuBase::FromHandle(handle);
    for (int i = 0; i < menu.GetMenuItemCount(); ++i) {
        const UINT state = menu.GetMenuState(static_cast<UINT>(i), MF_BYPOSITION);
        C_SAMBButton entry;
        entry.subMenu = menu.GetSubMenu(i);
        // Skipped separators leave no gap in mEntries, so an entry's index can be lower than its
        // position in the menu.
        if (state & MF_SEPARATOR && !entry.subMenu)
            continue;
        const C_Gui__BmpMenuItem* item = drawn ? drawn->GetItemAt(i) : nullptr;
        entry.fullCaption =
            item ? item->caption
                 : C_StringU(std::u16string_view(menu.GetMenuString(static_cast<UINT>(i), MF_BYPOSITION)));
        entry.caption = GetPlainCaption(entry.fullCaption);
        entry.mnemonic = platform::UnderlinedLetter(entry.fullCaption.GetView());
        entry.textWidth = MeasureTextWidth(entry.caption, GetMenuFont());
        // Only meaningful for an entry without a sub-menu; OpenNow sends it for no other.
        entry.command = menu.GetMenuItemID(i);
        entry.isDisabled = state & MF_DISABLED;
        mEntries.push_back(std::move(entry));
    }
    RecalcLayout();
}

// --- Layout ---------------------------------------------------------------------------------------------------------

int32_t C_Gui__MenuBar::GetRowHeight()
{
    return ScaleWidgetSize(20) + 1;
}

void C_Gui__MenuBar::RecalcLayout()
{
    mRowCount = 0;
    if (!m_hWnd || mEntries.empty())
        return;
    // The margin is taken off twice although x already includes it once, so the right margin is at
    // least two of them wide. Unscaled, with a client width of 200, 196 is available. Entries with
    // 50 pixels of text are 62 wide and start at 2, 68 and 134; the third ends at exactly 196 and
    // still fits, the fourth would start at 200 and goes to the next row, at y = 21.
    const int32_t available = ClientRect().Width() - 2 * kFirstLeft;
    int32_t x = kFirstLeft;
    int32_t y = 0;
    mRowCount = 1;
    for (C_SAMBButton& entry : mEntries) {
        const int32_t width = entry.textWidth + 2 * kCaptionMargin;
        // The second condition keeps an entry that is wider than the whole bar in the row it
        // starts; without it, such an entry would leave an empty row above itself.
        if (x + width > available && x > kFirstLeft) {
            ++mRowCount;
            x = kFirstLeft;
            y += GetRowHeight();
        }
        const int32_t bottom = y + ScaleWidgetSize(18);
        const bool isLight = mColours.scheme == S_MenuBarColours::kLight;
        // In the light scheme an entry is one pixel taller at the top and at the bottom: unscaled,
        // 0 to 19 in the first row instead of 1 to 18.
        entry.rect = isLight ? RECT{x, y, x + width, bottom + 1} : RECT{x, y + 1, x + width, bottom};
        x += width + kEntryGap;
    }
    Invalidate();
}

void C_Gui__MenuBar::OnSize(UINT type, int cx, int cy)
{
    CWnd::OnSize(type, cx, cy);
    RecalcLayout();
}

// The gaps between entries belong to none of them and give -1, which IsUsable and OpensMenu accept
// and answer with false.
int32_t C_Gui__MenuBar::HitTest(CPoint point) const
{
    for (int32_t i = GetCount() - 1; i >= 0; --i) {
        if (PtInRect(&At(i).rect, point))
            return i;
    }
    return -1;
}

int32_t C_Gui__MenuBar::FindEntry(const C_StringU& caption) const
{
    const auto found = std::ranges::find_if(
        mEntries, [&](const C_SAMBButton& entry) { return entry.caption.CompareNoCase(caption) == 0; });
    return found == mEntries.end() ? -1 : static_cast<int32_t>(found - mEntries.begin());
}

RECT C_Gui__MenuBar::GetEntryScreenRect(int32_t index) const
{
    RECT rect = At(index).rect;
    ClientToScreen(&rect);
    return rect;
}

// --- Opening and closing --------------------------------------------------------------------------------------------

void C_Gui__MenuBar::OpenItem(int32_t index, bool byUser)
{
    // In keyboard mode an entry is only chosen, which needs no menu.
    if (mbOpensLocally || mbKeyboardMode)
        OpenNow(index, byUser);
    else if (mListener->RequestWholeMenu())
        mWaiting = {index, byUser ? Step::CompletedForUser : Step::Completed};
}

void C_Gui__MenuBar::OpenCompleted()
{
    // The exchange empties mWaiting, so a second call without a new request opens nothing.
    if (const auto waiting = std::exchange(mWaiting, std::nullopt))
        PostMessage(kOpenEntryMessage, static_cast<WPARAM>(waiting->first), static_cast<LPARAM>(waiting->second));
}

// A completed entry opens as it is. After a step, the index is only where the search starts, and
// the entry found goes through OpenItem again, so the owner is asked for its menu as well.
void C_Gui__MenuBar::OnOpenEntry(int32_t index, Step step)
{
    if (step == Step::Completed || step == Step::CompletedForUser)
        OpenNow(index, step == Step::CompletedForUser);
    else if (const int32_t next = FindNext(index, step, &C_Gui__MenuBar::OpensMenu); next >= 0)
        OpenItem(next, false);
}

void C_Gui__MenuBar::OpenNow(int32_t index, bool byUser)
{
    // A second request for the open entry is ignored. In keyboard mode the function goes on, since
    // there it only moves the choice.
    if (index == mOpen && !mbKeyboardMode)
        return;
    if (!mbKeyboardMode)
        CloseCurrent();
    const bool isUsable = IsUsable(index);
    if (!mbKeyboardMode && (!isUsable || !At(index).subMenu)) {
        ResetState(); // gives the keyboard back
        // A command entry runs only on a click or a key. Merely moving on to it closes the old
        // menu and does nothing more.
        if (isUsable && byUser)
            SendMessage(WM_COMMAND, At(index).command);
        return;
    }
    if (!isUsable)
        return;
    // Set before ShowMenu, which blocks: the timer and the arrow keys compare with mOpen while the
    // menu is open.
    mOpen = index;
    mHot = -1;
    Invalidate();
    if (!mbKeyboardMode)
        ShowMenu(index, byUser);
}

void C_Gui__MenuBar::ShowMenu(int32_t index, bool byUser)
{
    // Kept because a command or message handled during the menu may destroy this window; IsWindow
    // checks the copy afterwards.
    const HWND window = m_hWnd;
    const DWORD opened = GetTickCount();
    const RECT place = GetEntryScreenRect(index);
    const HMENU menu = At(index).subMenu;
    SetTimer(kFollowTimer, kFollowPeriod);
    GetCursorPos(&mRestingPointer);
    mPopupDepth = 0; // the count may be wrong after a menu that was cancelled while it opened
    UpdateWindow();
    PrepareMenuWindows(mColours.menus);
    GetMenuWindows().onArrowKey = [this] { FollowArrowKey(); };
    if (std::exchange(mbSelectsFirst, false))
        PostMessage(WM_KEYDOWN, VK_DOWN, 1); // the menu will be open by then, and selects its first item
    UpdateMenuItems(menu);
    if (mGraphics) {
        C_Gui__BmpMenuItemList items;
        C_Gui__BmpMenu converted(items);
        converted.CreatePopupMenu();
        ConvertToBitmapMenu(nullptr, mGraphics, menu, converted);
        converted.TrackPopupMenu(TPM_RIGHTBUTTON | TPM_VERTICAL, place.left, place.bottom, this, &place);
    } else {
        platform::TrackPopupMenu(menu, TPM_LEFTBUTTON | TPM_VERTICAL, place.left, place.bottom, 0, m_hWnd, &place);
    }
    GetMenuWindows().onArrowKey = nullptr;
    // A click on the open entry closes it. The press that ended the menu must not open it again, unless the menu has
    // just opened because the mouse was on its way to this click.
    const bool isOpening = !byUser && GetTickCount() - opened < GetDoubleClickTime();
    MSG press;
    // The press is looked at first and removed only if it lies on the entry, so clicks elsewhere
    // stay in the queue. With a double-click time of 500 ms, a press that ends a menu 200 ms after
    // pointing opened it is kept and reaches OnLButtonDown; after 900 ms it is removed.
    if (!isOpening && IsWindow(window) && PeekMessage(&press, window, WM_LBUTTONDOWN, WM_LBUTTONDOWN, PM_NOREMOVE) &&
        PtInRect(&place, press.pt))
        PeekMessage(&press, window, WM_LBUTTONDOWN, WM_LBUTTONDOWN, PM_REMOVE);
}

// Goes down into sub-menus. The listener gets the items at the ends of the tree, not those that
// open a sub-menu.
void C_Gui__MenuBar::UpdateMenuItems(HMENU handle)
{
    const CMenu menu(handle);
    for (int i = 0; i < menu.GetMenuItemCount(); ++i) {
        if (const HMENU below = menu.GetSubMenu(i))
            UpdateMenuItems(below);
        else
            mListener->UpdateMenuItem(handle, i);
    }
}

void C_Gui__MenuBar::CloseCurrent()
{
    if (mOpen < 0)
        return;
    // Ends the platform's menu loop if one is running; when an entry is only chosen by keyboard,
    // there is none.
    SendMessage(WM_CANCELMODE);
    ResetState();
}

// Leaves mbKeyboardMode as it is; callers that end that mode clear it themselves.
void C_Gui__MenuBar::ResetState()
{
    KillTimer(kFollowTimer);
    mOpen = -1;
    mHot = -1;
    Invalidate();
    platform::GiveFocusBack(m_hWnd);
}

// Closes the open menu, then opens another entry.
void C_Gui__MenuBar::GoOnTo(int32_t index, Step step)
{
    CloseCurrent();
    // Posted, because the callers run inside the loop of the old menu, which has to end first. The
    // index may be one past either end; FindNext wraps it.
    PostMessage(kOpenEntryMessage, static_cast<WPARAM>(index), static_cast<LPARAM>(step));
}

// The entry, or the next one that fits. The search goes on at the other end; -1: none fits.
int32_t C_Gui__MenuBar::FindNext(int32_t index, Step step, Question fits) const
{
    const int32_t count = GetCount();
    for (int32_t tries = 0; tries < count; ++tries) {
        // With three entries, -1 becomes 2 and 3 becomes 0. Without entries the loop does not run,
        // so there is no division by zero.
        index = (index + count) % count;
        if ((this->*fits)(index))
            return index;
        index += step == Step::Back ? -1 : 1;
    }
    return -1;
}

// Sub-menus use the arrow keys themselves.
void C_Gui__MenuBar::FollowArrowKey()
{
    WPARAM& key = GetMenuWindows().arrowKey;
    // Depth 1 means that only the entry's own menu is open.
    if (!key || mPopupDepth != 1)
        return;
    // Reading the key also clears it, so one press moves on by one entry only.
    const bool isBack = std::exchange(key, 0) == VK_LEFT;
    mbSelectsFirst = true;
    GoOnTo(mOpen + (isBack ? -1 : 1), isBack ? Step::Back : Step::Forward);
}

void C_Gui__MenuBar::OnTimer(UINT_PTR id)
{
    if (id != kFollowTimer) {
        CWnd::OnTimer(id);
        return;
    }
    CPoint pointer;
    GetCursorPos(&pointer);
    const bool hasMoved = pointer.x != mRestingPointer.x || pointer.y != mRestingPointer.y;
    // A mouse that has rested since the menu opened must not take over from the keyboard, and a
    // pointer over the popup or another window is not on the bar.
    if (!hasMoved || WindowFromPoint(pointer) != m_hWnd)
        return;
    ScreenToClient(&pointer);
    if (const int32_t hit = HitTest(pointer); hit != mOpen && OpensMenu(hit))
        GoOnTo(hit, Step::Forward);
}

// --- Mouse ----------------------------------------------------------------------------------------------------------

void C_Gui__MenuBar::HotTrack(CPoint point)
{
    const int32_t hit = HitTest(point);
    // In keyboard mode pointing at an entry moves the choice there, without opening its menu.
    if (mbKeyboardMode && hit != mOpen && IsUsable(hit))
        OpenItem(hit, false);
    if (mOpen >= 0 || hit == mHot)
        return;
    mHot = hit;
    Invalidate();
}

void C_Gui__MenuBar::OnMouseMove(UINT flags, CPoint point)
{
    HotTrack(point);
    AwaitMouseLeave(m_hWnd);
    CWnd::OnMouseMove(flags, point);
}

void C_Gui__MenuBar::OnMouseLeave()
{
    HotTrack(kNowhere);
}

void C_Gui__MenuBar::OnLButtonDown(UINT, CPoint point)
{
    // Comes first, since in keyboard mode OpenItem would only choose the entry. It also resets
    // mOpen, so a click on the chosen entry is not taken for a click on an open one.
    LeaveKeyboardMode();
    if (const int32_t hit = HitTest(point); hit >= 0)
        OpenItem(hit, true);
}

// --- Keys -----------------------------------------------------------------------------------------------------------

void C_Gui__MenuBar::EnterKeyboardMode()
{
    const int32_t first = FindUsable(0, Step::Forward);
    if (mbKeyboardMode || first < 0)
        return;
    CloseCurrent();
    // Set before OpenItem, which then chooses the first entry instead of opening its menu.
    mbKeyboardMode = true;
    SetFocus();
    if (platform::GetFocus() == m_hWnd)
        OpenItem(first, false);
    else
        LeaveKeyboardMode(); // a dialog in front of the window keeps the keyboard
}

void C_Gui__MenuBar::LeaveKeyboardMode()
{
    // The flag is cleared before ResetState gives the focus away, so the OnKillFocus that follows
    // finds nothing left to do here.
    if (std::exchange(mbKeyboardMode, false))
        ResetState();
}

void C_Gui__MenuBar::OpenByKey(int32_t index)
{
    // Cleared directly, not with LeaveKeyboardMode, which would give the focus back before the
    // menu opens.
    mbKeyboardMode = false;
    mbSelectsFirst = true;
    // Otherwise OpenNow would take the chosen entry for an open one and return at once.
    mOpen = -1;
    OpenItem(index, true);
}

bool C_Gui__MenuBar::OpenByLetter(char16_t letter)
{
    for (int32_t i = 0; i < GetCount(); ++i) {
        // A zero letter is refused because entries without an underlined letter may hold zero as
        // well. Of several entries with the same letter, the first usable one opens.
        if (letter && At(i).mnemonic == ToUpper(letter) && IsUsable(i)) {
            EnterKeyboardMode(); // so that keys pressed before the menu opens come here, too
            OpenByKey(i);
            return true;
        }
    }
    return false;
}

void C_Gui__MenuBar::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    if (!mbKeyboardMode) {
        CWnd::OnKeyDown(key, repeat, flags);
        return;
    }
    // The codes of the four arrow keys follow each other, from left through up and right to down.
    if ((key >= VK_LEFT && key <= VK_DOWN) || key == VK_ESCAPE)
        platform::KeepKey();
    switch (key) {
    // The search starts beside the chosen entry and wraps: from entry 0 of four, left asks for -1
    // and reaches 3, or the next usable one before it.
    case VK_LEFT: OpenItem(FindUsable(mOpen - 1, Step::Back), false); break;
    case VK_RIGHT: OpenItem(FindUsable(mOpen + 1, Step::Forward), false); break;
    case VK_UP:
    case VK_DOWN: OpenByKey(mOpen); break;
    case VK_ESCAPE: LeaveKeyboardMode(); break;
    default: CWnd::OnKeyDown(key, repeat, flags); break;
    }
}

// Letters open a menu with WM_CHAR, not with WM_KEYDOWN: otherwise the character would choose an item in that menu.
void C_Gui__MenuBar::OnChar(UINT character, UINT, UINT)
{
    if (!mbKeyboardMode)
        return;
    platform::KeepKey();
    if (character == VK_RETURN || character == VK_SPACE)
        OpenByKey(mOpen);
    else
        OpenByLetter(static_cast<char16_t>(character));
}

void C_Gui__MenuBar::OnKillFocus(CWnd* next)
{
    LeaveKeyboardMode();
    platform::GiveFocusBack(m_hWnd); // also after a key opened a menu
    CWnd::OnKillFocus(next);
}

// --- Messages of menus ----------------------------------------------------------------------------------------------

LRESULT C_Gui__MenuBar::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    LRESULT result = 0;
    // Messages for drawn menus are answered first and do not reach the cases below.
    if (HandleBmpMenuMessage(message, wParam, lParam, result))
        return result;
    switch (message) {
    case WM_INITMENUPOPUP: ++mPopupDepth; break;
    case WM_UNINITMENUPOPUP:
        // An arrow key that closed a sub-menu must not lead to another entry.
        if (mPopupDepth-- > 1)
            GetMenuWindows().arrowKey = 0;
        break;
    case WM_EXITMENULOOP: ResetState(); break;
    case kOpenEntryMessage: OnOpenEntry(static_cast<int32_t>(wParam), static_cast<Step>(lParam)); return 1;
    default: break;
    }
    return CWnd::WindowProc(message, wParam, lParam);
}

void C_Gui__MenuBar::OnMenuSelect(UINT id, UINT flags, HMENU handle)
{
    const C_Gui__BmpMenuBase* menu = C_Gui__BmpMenuBase::FromHandle(handle);
    const C_Gui__BmpMenuItem* item = nullptr;
    // For an item that opens a sub-menu, the platform passes its position instead of a command
    // number.
    if (menu)
        item = flags & MF_POPUP ? menu->GetItemAt(static_cast<int>(id))
                                : menu->GetItems().FindById(static_cast<int32_t>(id));
    // Without a drawn menu or a matching item the text is empty, which takes the last tip away.
    mListener->ShowMenuTip(item ? item->description : C_StringU());
}

// Both items chosen in a popup and entries that are commands themselves arrive here. The bar is
// put back to rest before the listener runs the command.
BOOL C_Gui__MenuBar::OnCommand(WPARAM wParam, LPARAM)
{
    LeaveKeyboardMode();
    HotTrack(kNowhere);
    mListener->OnMenuCommand(LOWORD(wParam));
    return TRUE;
}

} // namespace client
