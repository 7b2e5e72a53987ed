/*
 * Runs the loop of an open menu: it keeps a stack of popup windows, outermost first, and turns
 * messages into selections, submenus and a chosen command. Run opens the first popup and then
 * calls Pump, which takes one message at a time; when the queue is empty, the hook acts or the
 * loop waits. Keys act on the innermost popup, the mouse on the one under the pointer. Messages
 * sent to the owner run handlers that may end the menu. `current` lets the free functions find the
 * tracker of their thread.
 */
#include "platform/menu/menu_tracker.h"

#include "platform/controls/controls.h"
#include "platform/draw/text.h"
#include "platform/system/clock.h"
#include "platform/system/letters.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"
#include "platform/window/painting.h"
#include "platform/window/presses.h"
#include "platform/window/queue.h"
#include "platform/window/underlined.h"
#include "platform/window/window.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace platform {

namespace {

constexpr ULONG_PTR kOpenTimer = 1;
constexpr UINT kOpenDelay = 300; // in milliseconds; time until an item under the mouse opens its submenu
constexpr ULONG_PTR kScrollTimer = 2;
constexpr UINT kScrollPause = 60;   // in milliseconds; time between two rows while the mouse rests on an arrow
constexpr int32_t kClickTime = 200; // in milliseconds; longest time between press and release of a click

// The constructor and destructor link trackers through this, so they must be destroyed in the
// reverse order of their creation.
thread_local MenuTracker* current = nullptr;

MenuHook& CurrentMenuHook()
{
    static MenuHook hook;
    return hook;
}

bool IsMouse(UINT message)
{
    return (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST) ||
           (message >= WM_NCMOUSEMOVE && message <= WM_NCMBUTTONDBLCLK);
}

} // namespace

// The caller deletes the font.
HFONT CreateMenuFont()
{
    NONCLIENTMETRICS metrics;
    SystemParametersInfo(SPI_GETNONCLIENTMETRICS, 0, &metrics, 0);
    return CreateFontIndirect(&metrics.lfMenuFont);
}

int MenuBarPlace::ItemAt(POINT point) const
{
    for (size_t i = 0; i < items.size(); ++i)
        if (PtInRect(&items[i], point))
            return static_cast<int>(i);
    return -1;
}

// `bar` is not owned: ChangeTo writes the next item to it, and the caller reads it after Run.
MenuTracker::MenuTracker(HWND owner, UINT flags, MenuBarPlace* bar)
    : mOwner(owner)
    , mFlags(flags)
    , mBar(bar)
    , mFont(CreateMenuFont())
    , mOuter(std::exchange(current, this))
{
}

MenuTracker::~MenuTracker()
{
    current = mOuter;
    DeleteObject(mFont);
}

MenuTracker* MenuTracker::Current()
{
    return current;
}

// Handlers run before this returns and may call EndMenu or destroy the owner.
void MenuTracker::NotifyOwner(UINT message, WPARAM wParam, LPARAM lParam) const
{
    if (!(mFlags & TPM_NONOTIFY))
        SendMessage(mOwner, message, wParam, lParam);
}

const MenuTracker::Popup* MenuTracker::Find(HMENU menu) const
{
    for (const auto& popup : mPopups)
        if (popup->menu == menu)
            return popup.get();
    return nullptr;
}

// --- The loop -------------------------------------------------------------------------------------------------------

UINT MenuTracker::Run(HMENU menu, POINT point, const RECT* exclude, bool selectFirst)
{
    if (!mBar)
        NotifyOwner(WM_ENTERMENULOOP, TRUE, 0);
    // Kept to tell the click that opens the menu from one that chooses an item; see MeansAnItem.
    GetCursorPos(&mOpenedAt);
    mOpenedTime = GetTickCount();
    // The capture brings in mouse messages from outside of the menu too. When Open fails, the
    // stack is empty and the loop does not run.
    if (Open(menu, mBar ? mBar->current : 0, nullptr, point, exclude))
        SetCapture(mPopups[0]->window);
    if (selectFirst && !mPopups.empty())
        SelectNext(0, 1);
    const HWND active = GetActiveWindow();
    // The menu goes with the window that shows it. Those of tray icons belong to windows that were never seen.
    const bool isSeen = IsWindowVisible(mOwner);
    while (!mbDone && !mPopups.empty() && IsWindow(mOwner) && (!isSeen || IsWindowVisible(mOwner))) {
        if (GetActiveWindow() != active) {
            End(); // the user has switched to another window
            continue;
        }
        if (Pump())
            continue;
        // `known` is false for a new popup, so the hook gets `isNew` once for each popup it is
        // asked about.
        const MenuStep step = CurrentMenuHook() ? CurrentMenuHook()(Innermost()->menu, mOwner,
                                                                    !std::exchange(mPopups.back()->known, true))
                                                : MenuStep();
        switch (step.kind) {
        case MenuStep::Wait: WaitMessage(); break;
        case MenuStep::Choose: Choose(step.value); break;
        case MenuStep::Key: SendMessage(Innermost()->window, WM_KEYDOWN, static_cast<WPARAM>(step.value), 1); break;
        case MenuStep::Close: End(); break;
        }
    }
    if (!mPopups.empty() && GetCapture() == mPopups[0]->window)
        ReleaseCapture();
    // These values tell the owner that the menu is closing, for example to clear a status line.
    NotifyOwner(WM_MENUSELECT, MAKEWPARAM(0, 0xFFFF), 0);
    CloseBelow(0);
    if (!mBar)
        NotifyOwner(WM_EXITMENULOOP, TRUE, 0);
    return mChosen;
}

// Handles one message. False means that the queue is empty or the menu is done, not that a message
// was ignored.
bool MenuTracker::Pump()
{
    MSG message;
    // Only looks at the message, so that a press outside can be left in the queue.
    if (mbDone || !PeekMessage(&message, 0, 0, 0, PM_NOREMOVE))
        return false;
    if (IsPress(message.message) && !PopupAt(message.pt) && !(mBar && mBar->ItemAt(message.pt) >= 0)) {
        End(); // the press stays in the queue for the window under the pointer
        return true;
    }
    if (!PeekMessage(&message, 0, 0, 0, PM_REMOVE))
        return true;
    // The loop that called this one must see WM_QUIT too, so it is posted again.
    if (message.message == WM_QUIT) {
        PostQuitMessage(static_cast<int>(message.wParam));
        End();
    } else if (IsMouse(message.message)) {
        OnMouse(message);
    } else if (message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN) {
        // This bit is set while a key repeats. Alt held since before the menu opened is thus not
        // recorded, and its release does not close the menu; pressed and released inside of the
        // loop, it does.
        constexpr LPARAM kWasDown = 0x40000000;
        if (!(message.lParam & kWasDown))
            mPressedKey = message.wParam;
        // Goes through the window, so that a program's own procedure for the class sees the key
        // first.
        if (const Popup* popup = Innermost())
            SendMessage(popup->window, WM_KEYDOWN, message.wParam, message.lParam);
        if (!mbDone) // a key that closes the menu must not type anything in the window below
            TranslateMessage(&message);
    } else if (message.message == WM_SYSKEYUP && (message.wParam == VK_MENU || message.wParam == VK_F10)) {
        if (mPressedKey == message.wParam) // the keys that open a menu also close it, but not as soon as they come up
            End();
    } else if (message.message == WM_CHAR || message.message == WM_SYSCHAR) {
        if (const Popup* popup = Innermost())
            SendMessage(popup->window, WM_CHAR, message.wParam, message.lParam);
    } else if (message.message == WM_TIMER && (message.wParam == kOpenTimer || message.wParam == kScrollTimer) &&
               std::any_of(mPopups.begin(), mPopups.end(),
                           [&](const auto& popup) { return popup->window == message.hwnd; })) {
        OnTimer(message.hwnd, message.wParam);
    } else if (message.message < WM_KEYFIRST || message.message > WM_KEYLAST) {
        // Other key messages, such as the release of a letter, are dropped, so the window with the
        // focus does not get them.
        DispatchMessage(&message);
    }
    return true;
}

// --- Menus open and close -------------------------------------------------------------------------------------------

bool MenuTracker::Open(HMENU menu, int position, const RECT* beside, POINT point, const RECT* exclude)
{
    // Many programs fill the menu when they get this message.
    NotifyOwner(WM_INITMENUPOPUP, menu, MAKELPARAM(position, 0));
    if (mbDone || !IsWindow(mOwner))
        return false;
    auto popup = std::make_unique<Popup>();
    popup->menu = menu;
    // Copied after the message, so that what the owner has just filled in is included.
    popup->entries = MenuEntries(menu);
    if (popup->entries.empty()) {
        NotifyOwner(WM_UNINITMENUPOPUP, menu, 0);
        return false;
    }
    SIZE size = Measure(*popup);
    MONITORINFO monitor;
    GetMonitorInfo(beside ? MonitorFromRect(beside, MONITOR_DEFAULTTONEAREST)
                          : MonitorFromPoint(point, MONITOR_DEFAULTTONEAREST),
                   &monitor);
    LimitHeight(*popup, size, monitor.rcMonitor.bottom - monitor.rcMonitor.top);
    if (beside) { // places it to the right of its item, or to the left when there is no room
        // With a screen of 0 to 1920 and an item from 1600 to 1800, a submenu 200 wide would end
        // at 2000, so it opens at 1400. When neither side has room, it stays on the right.
        const bool fits =
            beside->right + size.cx <= monitor.rcMonitor.right || beside->left - size.cx < monitor.rcMonitor.left;
        point = {fits ? beside->right : beside->left - size.cx, beside->top};
        point.y = std::max(monitor.rcMonitor.top, std::min(point.y, monitor.rcMonitor.bottom - size.cy));
    } else {
        point = PlaceOf(size, point, exclude);
    }
    mPopups.push_back(std::move(popup));
    const HWND window = CreateWindowEx(WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE, u"#32768", u"", WS_POPUP,
                                       point.x, point.y, size.cx, size.cy, mOwner, 0, 0, nullptr);
    mPopups.back()->window = window;
    // Must not activate the window, because Run ends the menu when the active window changes.
    ShowWindow(window, SW_SHOWNOACTIVATE);
    return true;
}

POINT MenuTracker::PlaceOf(SIZE size, POINT point, const RECT* exclude) const
{
    MONITORINFO monitor;
    GetMonitorInfo(MonitorFromPoint(point, MONITOR_DEFAULTTONEAREST), &monitor);
    const RECT& screen = monitor.rcMonitor;
    // How much of the menu lies before the point: for a width of 200, this is 200, 100 or 0 with
    // right, centred or left alignment.
    const auto before = [this](UINT far, UINT middle, int length) {
        if (mFlags & far)
            return length;
        return mFlags & middle ? length / 2 : 0;
    };
    int x = point.x - before(TPM_RIGHTALIGN, TPM_CENTERALIGN, size.cx);
    int y = point.y - before(TPM_BOTTOMALIGN, TPM_VCENTERALIGN, size.cy);
    // When there is no room on one side of the point, the menu opens on the other side.
    if (x + size.cx > screen.right && point.x - size.cx >= screen.left)
        x = point.x - size.cx;
    if (y + size.cy > screen.bottom && point.y - size.cy >= screen.top)
        y = point.y - size.cy;
    x = std::max<int>(screen.left, std::min<int>(x, screen.right - size.cx));
    y = std::max<int>(screen.top, std::min<int>(y, screen.bottom - size.cy));
    const RECT place = {x, y, x + size.cx, y + size.cy};
    RECT common;
    if (!exclude || !IntersectRect(&common, &place, exclude))
        return {x, y};
    // On a screen 1080 high, a menu of 200 for a bar item at 1020 to 1040 was first put at 840,
    // where it covers the item. It does not fit below, so it moves to 1020 - 200 = 820. If there
    // is no room above either, it goes beside the rectangle.
    const bool fitsBelow = exclude->bottom + size.cy <= screen.bottom;
    if (mFlags & TPM_VERTICAL && (fitsBelow || exclude->top - size.cy >= screen.top))
        y = fitsBelow ? exclude->bottom : exclude->top - size.cy;
    else
        x = exclude->right + size.cx <= screen.right ? exclude->right
                                                     : std::max<int>(screen.left, exclude->left - size.cx);
    return {x, y};
}

// Closes popups from the innermost outwards until `count` are left.
void MenuTracker::CloseBelow(size_t count)
{
    while (mPopups.size() > count) {
        // Taken off the stack first, so that handlers which run during the closing no longer find
        // it.
        const std::unique_ptr<Popup> popup = std::move(mPopups.back());
        mPopups.pop_back();
        DestroyWindow(popup->window);
        NotifyOwner(WM_UNINITMENUPOPUP, popup->menu, 0);
    }
}

void MenuTracker::OpenSelected(Popup& popup)
{
    // The number of popups up to and including this one; its submenu, if open, is mPopups[depth].
    const size_t depth = static_cast<size_t>(std::find_if(mPopups.begin(), mPopups.end(),
                                                          [&](const auto& entry) { return entry.get() == &popup; }) -
                                             mPopups.begin()) +
                         1;
    const int index = popup.selected;
    const HMENU submenu = index < 0 ? 0 : popup.entries[static_cast<size_t>(index)].submenu;
    if (mPopups.size() > depth && mPopups[depth]->menu == submenu)
        return;
    // Also runs without a new submenu, so that resting on a plain item closes the submenu of
    // another.
    CloseBelow(depth);
    if (!submenu || !popup.entries[static_cast<size_t>(index)].IsEnabled())
        return;
    RECT beside = popup.rects[static_cast<size_t>(index)];
    MapWindowPoints(popup.window, 0, &beside);
    beside.top -= 3; // puts the first item of the submenu beside this one
    Open(submenu, index, &beside, {}, nullptr);
}

// --- Choosing -------------------------------------------------------------------------------------------------------

void MenuTracker::Select(Popup& popup, int index)
{
    if (popup.selected == index)
        return;
    for (const int changed : {popup.selected, index})
        if (changed >= 0)
            InvalidateRect(popup.window, &popup.rects[static_cast<size_t>(changed)], FALSE);
    popup.selected = index;
    if (index < 0) {
        NotifyOwner(WM_MENUSELECT, 0, popup.menu);
        return;
    }
    const MenuEntry& entry = popup.entries[static_cast<size_t>(index)];
    // A submenu is reported by its position, a command by its id.
    const UINT number = entry.submenu ? static_cast<UINT>(index) : entry.id;
    NotifyOwner(WM_MENUSELECT, MAKEWPARAM(number, entry.flags | MF_HILITE | MF_MOUSESELECT), popup.menu);
}

void MenuTracker::SelectNext(int start, int direction)
{
    Popup& popup = *mPopups.back();
    const int count = static_cast<int>(popup.entries.size());
    for (int step = 0; step < count; ++step) {
        // Wraps at both ends, also for negative numbers: of 5 items, -1 becomes (-1 + 5) % 5 = 4,
        // and 5 becomes 0. Disabled items are selected too, separators are not.
        const int index = ((start + direction * step) % count + count) % count;
        if (!popup.entries[static_cast<size_t>(index)].IsSeparator()) {
            Reveal(popup, index);
            return Select(popup, index);
        }
    }
}

// A positive `by` moves the rows down. With a view of 20 to 420 and rows from 20 to 620, the
// limits are -200 and 0, so -300 becomes -200. Needs at least one row, and rows that fill the
// view, or the limits would be reversed.
void MenuTracker::Scroll(Popup& popup, int by)
{
    by = std::clamp<int>(by, popup.view.bottom - popup.rects.back().bottom, popup.view.top - popup.rects.front().top);
    if (by == 0)
        return;
    for (RECT& rect : popup.rects)
        OffsetRect(&rect, 0, by);
    InvalidateRect(popup.window, nullptr, FALSE);
}

// Scrolls as little as needed: a row ending at 450 in a view ending at 420 moves up by 30.
void MenuTracker::Reveal(Popup& popup, int index)
{
    const RECT& rect = popup.rects[static_cast<size_t>(index)];
    if (rect.top < popup.view.top)
        Scroll(popup, popup.view.top - rect.top);
    else if (rect.bottom > popup.view.bottom)
        Scroll(popup, popup.view.bottom - rect.bottom);
}

// True when the point is above or below the view, even if nothing is left to scroll. Only the
// height is compared, so callers first check that the point is inside of a menu.
bool MenuTracker::ScrollAt(Popup& popup, POINT point)
{
    ScreenToClient(popup.window, &point);
    if (point.y >= popup.view.top && point.y < popup.view.bottom)
        return false;
    const int row = GetSystemMetrics(SM_CYMENU);
    Scroll(popup, point.y < popup.view.top ? row : -row);
    return true;
}

void MenuTracker::Choose(int index)
{
    Popup& popup = *mPopups.back();
    if (index < 0 || index >= static_cast<int>(popup.entries.size()))
        return;
    Reveal(popup, index);
    Select(popup, index);
    // Select has told the owner, who may have ended the menu, so mbDone is checked before anything
    // is chosen.
    const MenuEntry entry = popup.entries[static_cast<size_t>(index)];
    if (mbDone || entry.IsSeparator() || !entry.IsEnabled())
        return;
    if (entry.submenu) {
        OpenSelected(popup);
        return;
    }
    mChosen = entry.id;
    End();
}

// With keys, the first item of a submenu is selected at once.
void MenuTracker::ChooseByKey(int index)
{
    const size_t depth = mPopups.size();
    Choose(index);
    if (mPopups.size() > depth)
        SelectNext(0, 1);
}

void MenuTracker::OnKey(int key)
{
    Popup& popup = *mPopups.back();
    switch (key) {
    // With nothing selected, Up starts at the last item and Down at the first.
    case VK_UP: return SelectNext(popup.selected < 0 ? -1 : popup.selected - 1, -1);
    case VK_DOWN: return SelectNext(popup.selected + 1, 1);
    case VK_HOME: return SelectNext(0, 1);
    case VK_END: return SelectNext(-1, -1);
    case VK_RETURN: return ChooseByKey(popup.selected);
    case VK_RIGHT:
        if (popup.selected >= 0 && popup.entries[static_cast<size_t>(popup.selected)].submenu)
            ChooseByKey(popup.selected);
        else if (mBar)
            ChangeTo(mBar->current + 1, true);
        return;
    case VK_LEFT:
        // From the first popup of a bar, Left goes to the previous menu; from a submenu, it closes
        // just that one. A lone popup without a bar ignores it, while Escape ends the menu.
        if (mBar && mPopups.size() == 1)
            return ChangeTo(mBar->current - 1, true);
        [[fallthrough]];
    case VK_ESCAPE:
        if (mPopups.size() > 1)
            CloseBelow(mPopups.size() - 1);
        else if (key == VK_ESCAPE)
            End();
        return;
    default: return;
    }
}

void MenuTracker::OnCharacter(char16_t character)
{
    if (character < u' ')
        return;
    const Popup& popup = *mPopups.back();
    for (size_t i = 0; i < popup.entries.size(); ++i)
        if (!(popup.entries[i].flags & MF_OWNERDRAW) && UnderlinedLetter(popup.entries[i].text) == ToUpper(character))
            return ChooseByKey(static_cast<int>(i));
    // Sent even with TPM_NONOTIFY, since the answer is needed: 0x00020003, for example, executes
    // the item at position 3.
    const auto answer =
        static_cast<uint64_t>(SendMessage(mOwner, WM_MENUCHAR, MAKEWPARAM(character, MF_POPUP), popup.menu));
    const int position = LOWORD(answer);
    switch (HIWORD(answer)) {
    case MNC_CLOSE: End(); return;
    case MNC_EXECUTE: return ChooseByKey(position);
    case MNC_SELECT:
        if (position < static_cast<int>(popup.entries.size())) {
            Reveal(*mPopups.back(), position);
            Select(*mPopups.back(), position);
        }
        return;
    default: return;
    }
}

// --- Mouse ----------------------------------------------------------------------------------------------------------

size_t MenuTracker::PopupAt(POINT point) const
{
    // The innermost popup comes first, as it may cover its parents. The result counts from 1, so
    // the popup is mPopups[result - 1], and 0 means none.
    for (size_t i = mPopups.size(); i > 0; --i) {
        RECT rect;
        if (GetWindowRect(mPopups[i - 1]->window, &rect) && PtInRect(&rect, point))
            return i;
    }
    return 0;
}

int MenuTracker::ItemAt(const Popup& popup, POINT point)
{
    ScreenToClient(popup.window, &point);
    for (size_t i = 0; i < popup.rects.size() && PtInRect(&popup.view, point); ++i)
        if (PtInRect(&popup.rects[i], point))
            return static_cast<int>(i);
    return -1;
}

// The click that opens the menu may end over an item that has appeared under the pointer. An item is only chosen when
// the user has pressed the button inside of the menu, or has moved there with the button held.
bool MenuTracker::MeansAnItem(const MSG& release) const
{
    // Moving by exactly the drag distance is not enough. Without a press in the menu, a release
    // 150 ms after opening chooses nothing; after 250 ms it does if the mouse has moved. The
    // signed difference stays right when the clock wraps around.
    const bool hasMoved = std::abs(release.pt.x - mOpenedAt.x) > GetSystemMetrics(SM_CXDRAG) ||
                          std::abs(release.pt.y - mOpenedAt.y) > GetSystemMetrics(SM_CYDRAG);
    return mbPressed || (hasMoved && static_cast<int32_t>(release.time - mOpenedTime) >= kClickTime);
}

void MenuTracker::OnMouse(const MSG& message)
{
    mbPressed |= IsPress(message.message);
    const size_t depth = PopupAt(message.pt);
    if (!depth) {
        if (const int item = mBar ? mBar->ItemAt(message.pt) : -1; item >= 0) {
            // The mouse may have opened this menu on its way to the click that should open it.
            const auto since = static_cast<int32_t>(message.time - mOpenedTime); // the click may have been quicker
            // With a double-click time of 500, a press 200 ms after the mouse has opened this menu
            // leaves it open, and one after 600 ms closes it.
            const bool isOpening = mBar->byMouse && since < static_cast<int32_t>(GetDoubleClickTime());
            if (item != mBar->current)
                ChangeTo(item, false);
            else if (IsPress(message.message) && !isOpening)
                End();
            return;
        }
        // Outside of the menus, only items with an open submenu stay selected.
        if (!mPopups.empty())
            Select(*mPopups.back(), -1);
        return;
    }
    Popup& popup = *mPopups[depth - 1];
    // One notch of 120 moves three rows. Multiplying before dividing keeps the smaller steps of
    // fine wheels: 40 moves one row.
    if (message.message == WM_MOUSEWHEEL)
        Scroll(popup, static_cast<int16_t>(HIWORD(message.wParam)) * 3 * GetSystemMetrics(SM_CYMENU) / WHEEL_DELTA);
    else if (ScrollAt(popup, message.pt))
        SetTimer(popup.window, kScrollTimer, kScrollPause, nullptr);
    const int index = ItemAt(popup, message.pt);
    const bool separator = index >= 0 && popup.entries[static_cast<size_t>(index)].IsSeparator();
    if (message.message == WM_MOUSEMOVE || IsPress(message.message)) {
        if (index == popup.selected)
            return;
        // On its way into an open submenu, the pointer may have touched other items, so the item of the submenu is
        // selected again.
        for (size_t i = 0; i + 1 < depth; ++i) {
            // A timer still running there could close the submenu that the pointer has reached.
            KillTimer(mPopups[i]->window, kOpenTimer);
            const auto& entries = mPopups[i]->entries;
            const auto opener = std::find_if(entries.begin(), entries.end(), [&](const MenuEntry& entry) {
                return entry.submenu == mPopups[i + 1]->menu;
            });
            if (opener != entries.end())
                Select(*mPopups[i], static_cast<int>(opener - entries.begin()));
        }
        Select(popup, separator ? -1 : index);
        // Set again on each change, so items that the pointer merely crosses do not open. Without
        // a selection, the timer closes the open submenu.
        SetTimer(popup.window, kOpenTimer, kOpenDelay, nullptr);
    }
    if (index < 0 || separator)
        return;
    if ((message.message == WM_LBUTTONUP || (message.message == WM_RBUTTONUP && mFlags & TPM_RIGHTBUTTON)) &&
        MeansAnItem(message)) {
        // Choose acts on the innermost popup, so submenus below this one are closed first. A
        // release on the item of an open submenu leaves that open.
        if (!popup.entries[static_cast<size_t>(index)].submenu)
            CloseBelow(depth);
        if (depth == mPopups.size())
            Choose(index);
    }
}

// Does not open the next menu itself: OpenFromRow does so when Run has returned. The count is
// added for wrapping, so with 3 items -1 becomes 2 and 3 becomes 0.
void MenuTracker::ChangeTo(int barItem, bool byKey)
{
    mBar->byKey = byKey;
    mBar->byMouse = !byKey;
    const int count = static_cast<int>(mBar->items.size());
    mBar->next = (barItem + count) % count;
    End();
}

void MenuTracker::OnTimer(HWND window, UINT_PTR timer)
{
    // Pump has checked that the window is one of the popups, so the search succeeds.
    const auto popup = std::ranges::find(mPopups, window, [](const auto& one) { return one->window; });
    POINT mouse;
    GetCursorPos(&mouse);
    if (timer == kScrollTimer && PopupAt(mouse) && ScrollAt(**popup, mouse))
        return;
    // Timers repeat until they are killed; the one for scrolling goes on while the pointer rests
    // on an arrow.
    KillTimer(window, timer);
    if (timer == kOpenTimer)
        OpenSelected(**popup);
}

// --- Operations -----------------------------------------------------------------------------------------------------

bool PumpMenuMessage()
{
    return current && current->Pump();
}

BOOL TrackPopupMenuEx(HMENU menu, UINT flags, int x, int y, HWND owner, const TPMPARAMS* exclude)
{
    if (!IsMenu(menu) || !IsWindow(owner) || current)
        return FALSE;
    RegisterControls(); // also registers the class of menu windows
    UINT chosen = 0;
    {
        // The block ends the tracker before the command goes out, so that `current` is free again
        // for a new menu.
        MenuTracker tracker(owner, flags);
        chosen = tracker.Run(menu, {x, y}, exclude ? &exclude->rcExclude : nullptr);
    }
    if (flags & TPM_RETURNCMD)
        return static_cast<BOOL>(chosen);
    if (chosen && !(flags & TPM_NONOTIFY))
        PostMessage(owner, WM_COMMAND, MAKEWPARAM(chosen, 0), 0);
    // Without TPM_RETURNCMD, the result is TRUE even when nothing was chosen.
    return TRUE;
}

BOOL TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int, HWND owner, const RECT* exclude)
{
    TPMPARAMS parameters;
    if (exclude)
        parameters.rcExclude = *exclude;
    return TrackPopupMenuEx(menu, flags, x, y, owner, exclude ? &parameters : nullptr);
}

BOOL EndMenu()
{
    if (!current)
        return FALSE;
    // The popups are still open when this returns; Run closes them on leaving its loop.
    current->End();
    PostMessage(current->Owner(), WM_NULL, 0, 0); // ends the loop's waiting
    return TRUE;
}

void EndMenuOf(HWND owner)
{
    if (current && current->Owner() == owner)
        EndMenu();
}

HMENU OpenMenu()
{
    const MenuTracker::Popup* popup = current ? current->Innermost() : nullptr;
    return popup ? popup->menu : 0;
}

// The rectangles move with scrolling, so that of a hidden row may lie outside of the menu. The
// window is ignored, as the menu handle is enough to find the popup.
BOOL GetMenuItemRect(HWND, HMENU menu, UINT position, RECT* rect)
{
    const MenuTracker::Popup* popup = current ? current->Find(menu) : nullptr;
    if (!popup || !rect || position >= popup->rects.size())
        return FALSE;
    *rect = popup->rects[position];
    MapWindowPoints(popup->window, 0, rect);
    return TRUE;
}

// Passing the returned hook to this function again restores it.
MenuHook SetMenuHook(MenuHook hook)
{
    return std::exchange(CurrentMenuHook(), std::move(hook));
}

} // namespace platform
