// The menus of a window: the menu bar below its caption, and the system menu behind its icon.
#include "platform/controls/controls.h"
#include "platform/draw/scaled.h"
#include "platform/draw/text.h"
#include "platform/menu/menu_tracker.h"
#include "platform/system/letters.h"
#include "platform/system/resources.h"
#include "platform/system/system_values.h"
#include "platform/window/frame.h"
#include "platform/window/look.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"
#include "platform/window/underlined.h"
#include "platform/window/window.h"

#include <algorithm>
#include <map>

namespace platform {

namespace {

constexpr ScreenLength kItemMargin{8};

// Marks for underlined letters take up no width, since DrawText shows "&File" as "File".
std::u16string WithoutMarks(std::u16string text)
{
    std::erase(text, u'&');
    return text;
}

// Returns the rectangles of the items, side by side from the left end of the row.
std::vector<RECT> LayOutRow(HWND window, const std::vector<MenuEntry>& entries, const RECT& row)
{
    const HFONT font = CreateMenuFont();
    std::vector<RECT> rects;
    int x = row.left;
    for (const MenuEntry& entry : entries) {
        int width = 2 * kItemMargin + TextWidth(font, WithoutMarks(entry.text));
        // An owner-drawn item is measured by the window, whose answer replaces the width of the
        // text.
        if (entry.flags & MF_OWNERDRAW) {
            MEASUREITEMSTRUCT item{ODT_MENU, 0, entry.id, 0, static_cast<UINT>(row.bottom - row.top), entry.data};
            SendMessage(window, WM_MEASUREITEM, 0, reinterpret_cast<LPARAM>(&item));
            width = static_cast<int>(item.itemWidth);
        }
        // Each item ends where the next begins: a row at 100 with widths of 50 and 60 gives 100 to
        // 150 and 150 to 210.
        rects.push_back({x, row.top, x + width, row.bottom});
        x += width;
    }
    DeleteObject(font);
    return rects;
}

// Works upwards from the client area, outside of any sunken edge. A client corner at (100, 200), a
// width of 300, an edge of 2 and a row height of 20 give 98 to 402 across and 178 to 198 down.
RECT RowOnScreen(HWND window)
{
    POINT corner;
    RECT client;
    ClientToScreen(window, &corner);
    GetClientRect(window, &client);
    const int edge = GetWindowLong(window, GWL_EXSTYLE) & WS_EX_CLIENTEDGE ? GetSystemMetrics(SM_CXEDGE) : 0;
    const int bottom = corner.y - edge;
    return {corner.x - edge, bottom - GetSystemMetrics(SM_CYMENU), corner.x + client.right + edge, bottom};
}

// `row` must be in the coordinates of `dc`. `open` is the item shown as chosen, or -1 for none.
void DrawRowWith(HWND window, HDC dc, const RECT& row, int open)
{
    const HMENU menu = GetMenu(window);
    const std::vector<MenuEntry> entries = MenuEntries(menu);
    const std::vector<RECT> rects = LayOutRow(window, entries, row);
    look::FillColour(dc, row, GetSysColor(COLOR_MENU));
    const HFONT font = CreateMenuFont();
    const HGDIOBJ former = SelectObject(dc, font);
    SetBkMode(dc, TRANSPARENT);
    for (size_t i = 0; i < entries.size(); ++i) {
        RECT rect = rects[i];
        const bool isOpen = static_cast<int>(i) == open;
        if (entries[i].flags & MF_OWNERDRAW) {
            DRAWITEMSTRUCT item{ODT_MENU, 0,  entries[i].id, ODA_DRAWENTIRE, isOpen ? ODS_SELECTED : 0,
                                menu,     dc, rect,          entries[i].data};
            SendMessage(window, WM_DRAWITEM, 0, reinterpret_cast<LPARAM>(&item));
            continue;
        }
        if (isOpen)
            look::FillColour(dc, rect, look::kChosenEntry);
        SetTextColor(dc, GetSysColor(entries[i].IsEnabled() ? COLOR_MENUTEXT : COLOR_GRAYTEXT));
        DrawText(dc, entries[i].text.c_str(), -1, &rect, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
    }
    // A font must not be deleted while it is selected.
    SelectObject(dc, former);
    DeleteObject(font);
}

void DrawRow(HWND window, HDC dc, const RECT& row)
{
    DrawRowWith(window, dc, row, -1);
}

// The window's device context starts at its corner, so a row at 178 on the screen is drawn at 28
// in a window at 150.
void MarkOpen(HWND window, int open)
{
    RECT place;
    if (!GetWindowRect(window, &place))
        return;
    RECT row = RowOnScreen(window);
    OffsetRect(&row, -place.left, -place.top);
    const HDC dc = GetWindowDC(window);
    DrawRowWith(window, dc, row, open);
    ReleaseDC(window, dc);
}

// Runs one MenuTracker after another until a command is chosen or the bar is left. Items and
// rectangles are taken once, so the indexes stay valid when a handler changes the menu.
void OpenFromRow(HWND window, int item, bool byKey)
{
    const std::vector<MenuEntry> entries = MenuEntries(GetMenu(window));
    MenuBarPlace bar{LayOutRow(window, entries, RowOnScreen(window)), item, -1, byKey};
    UINT chosen = 0;
    // One pair of loop messages covers the whole walk along the bar, so a tracker with a bar sends
    // none.
    SendMessage(window, WM_ENTERMENULOOP, FALSE, 0);
    SendMessage(window, WM_INITMENU, GetMenu(window), 0);
    while (item >= 0 && IsWindow(window)) {
        const MenuEntry& entry = entries[static_cast<size_t>(item)];
        const RECT& place = bar.items[static_cast<size_t>(item)];
        if (!entry.IsEnabled())
            break;
        if (!entry.submenu) {
            chosen = entry.id;
            break;
        }
        bar.current = item;
        // ChangeTo sets this when the user moves to another item; if it stays -1, the loop ends.
        bar.next = -1;
        MarkOpen(window, item);
        chosen =
            MenuTracker(window, TPM_VERTICAL, &bar).Run(entry.submenu, {place.left, place.bottom}, &place, bar.byKey);
        // Skips items without a menu, in the direction in which the user moved.
        const int step = bar.next == bar.current - 1 || (bar.current == 0 && bar.next > 1) ? -1 : 1;
        // Left from item 0 of 4 gives 3, a jump that counts as a step backwards; if 3 has no menu,
        // (3 - 1 + 4) % 4 leads to 2.
        const int count = static_cast<int>(entries.size());
        for (int tries = 0;
             bar.next >= 0 && tries < count &&
             (!entries[static_cast<size_t>(bar.next)].submenu || !entries[static_cast<size_t>(bar.next)].IsEnabled());
             ++tries)
            bar.next = (bar.next + step + count) % count;
        item = bar.next;
    }
    MarkOpen(window, -1);
    SendMessage(window, WM_EXITMENULOOP, FALSE, 0);
    // Posted, so that the command runs after the loop has ended. An id of 0 counts as no choice.
    if (chosen)
        PostMessage(window, WM_COMMAND, MAKEWPARAM(chosen, 0), 0);
}

// --- The system menu ------------------------------------------------------------------------------------------------

constexpr MenuItem kSystemItems[] = {
    {{u"&Restore", u"&Wiederherstellen", u"&Restaurer", u"&Ripristina", u"&Restaurar"}, SC_RESTORE},
    {{u"&Move", u"&Verschieben", u"&D\u00E9placer", u"&Sposta", u"&Mover"}, SC_MOVE},
    {{u"&Size", u"&Gr\u00F6\u00DFe \u00E4ndern", u"&Taille", u"Ri&dimensiona", u"&Tama\u00F1o"}, SC_SIZE},
    {{u"Mi&nimize", u"Mi&nimieren", u"R\u00E9d&uire", u"Rid&uci a icona", u"Mi&nimizar"}, SC_MINIMIZE},
    {{u"Ma&ximize", u"Ma&ximieren", u"&Agrandir", u"I&ngrandisci", u"Ma&ximizar"}, SC_MAXIMIZE},
    {},
    {{u"&Close", u"&Schlie\u00DFen", u"&Fermer", u"&Chiudi", u"&Cerrar"}, SC_CLOSE, u"Alt+F4"},
};

// System menus by window, shared by the threads of the program and therefore guarded by `lock`.
struct SystemMenus
{
    std::mutex lock;
    std::map<HWND, HMENU> menus;
};

SystemMenus& AllSystemMenus()
{
    static SystemMenus all;
    return all;
}

// Sets the states anew each time: a maximized window, for example, gets Restore but neither Move
// nor Size. Close is left as it is.
void OpenSystemMenu(HWND window, POINT point)
{
    const HMENU menu = GetSystemMenu(window, FALSE);
    const auto style = static_cast<DWORD>(GetWindowLong(window, GWL_STYLE));
    const bool normal = !IsZoomed(window) && !IsIconic(window);
    const auto enable = [&](WPARAM command, bool on) {
        EnableMenuItem(menu, static_cast<UINT>(command), on ? MF_ENABLED : MF_GRAYED);
    };
    enable(SC_RESTORE, !normal);
    enable(SC_MOVE, normal);
    enable(SC_SIZE, normal && style & WS_THICKFRAME);
    enable(SC_MINIMIZE, !IsIconic(window) && style & WS_MINIMIZEBOX);
    enable(SC_MAXIMIZE, !IsZoomed(window) && style & WS_MAXIMIZEBOX);
    // TPM_RETURNCMD keeps the choice from being posted as WM_COMMAND; it is a system command.
    const BOOL chosen = TrackPopupMenuEx(menu, TPM_RETURNCMD | TPM_RIGHTBUTTON, point.x, point.y, window, nullptr);
    if (chosen)
        PostMessage(window, WM_SYSCOMMAND, static_cast<WPARAM>(chosen), MAKELPARAM(point.x, point.y));
}

// For SC_MOUSEMENU, the low four bits of `command` say what was hit and `lParam` is a screen
// point; otherwise `lParam` holds up to two letters.
void OpenMenuOf(HWND window, WPARAM command, LPARAM lParam)
{
    if (OpenMenu())
        return;
    const std::vector<MenuEntry> entries = MenuEntries(GetMenu(window));
    const RECT row = RowOnScreen(window);
    if ((command & 0xFFF0) == SC_MOUSEMENU) {
        const POINT point = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
        if ((command & 0xF) == HTCAPTION)
            return OpenSystemMenu(window, point);
        // The menu opens below the caption, which ends at the top of the row, or at its bottom
        // when there are no items.
        if ((command & 0xF) == HTSYSMENU)
            return OpenSystemMenu(window, {row.left, entries.empty() ? row.bottom : row.top});
        const MenuBarPlace bar{LayOutRow(window, entries, row)};
        if (const int item = bar.ItemAt(point); item >= 0)
            OpenFromRow(window, item, false);
        return;
    }
    const auto typed = static_cast<char16_t>(lParam);
    if (typed == u' ')
        return OpenSystemMenu(window, {row.left, entries.empty() ? row.bottom : row.top});
    // Tries the first letter on the items, then the second. Without a first letter, item 0 opens
    // at once.
    for (const char16_t letter : {typed, static_cast<char16_t>(lParam >> 16)}) {
        for (size_t i = 0; i < entries.size(); ++i) {
            if (!typed || (letter && UnderlinedLetter(entries[i].text) == ToUpper(letter)))
                return OpenFromRow(window, static_cast<int>(i), true);
        }
    }
}

bool HasRow(HWND window)
{
    return GetMenu(window) != 0;
}

} // namespace

void RegisterWindowMenus()
{
    SetFrameMenu({HasRow, DrawRow, OpenMenuOf});
}

// The menu handle shares its place with the id of a child window, so children have no menu. A
// handle whose menu has been destroyed counts as none.
HMENU GetMenu(HWND window)
{
    if (GetWindowLong(window, GWL_STYLE) & WS_CHILD)
        return 0;
    const auto menu = static_cast<HMENU>(GetWindowLong(window, GWL_ID));
    return menu && IsMenu(menu) ? menu : 0;
}

// A `menu` of 0 takes the menu away. The former menu is not destroyed here.
BOOL SetMenu(HWND window, HMENU menu)
{
    if (!IsWindow(window) || GetWindowLong(window, GWL_STYLE) & WS_CHILD || (menu && !IsMenu(menu)))
        return FALSE;
    // The tracker needs the class of menu windows, and OpenFromRow does not register it.
    RegisterControls();
    SetWindowLong(window, GWL_ID, menu);
    return DrawMenuBar(window);
}

// SWP_FRAMECHANGED makes the window compute its frame again, so that the client area makes room
// for the row.
BOOL DrawMenuBar(HWND window)
{
    return SetWindowPos(window, 0, 0, 0, 0, 0,
                        SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

HMENU GetSystemMenu(HWND window, BOOL revert)
{
    if (!IsWindow(window))
        return 0;
    SystemMenus& all = AllSystemMenus();
    const std::lock_guard guard(all.lock);
    // Menus of destroyed windows are deleted here.
    std::erase_if(all.menus, [&](const auto& entry) {
        // With `revert`, the window's own menu goes too, and the next call without it builds a new
        // one.
        const bool dead = !IsWindow(entry.first) || (revert && entry.first == window);
        // The comma drops the result of DestroyMenu, so the entry goes even when the menu was
        // already destroyed.
        return dead && (DestroyMenu(entry.second), true);
    });
    if (revert)
        return 0;
    HMENU& menu = all.menus[window];
    if (!menu)
        menu = BuildMenu(kSystemItems);
    return menu;
}

} // namespace platform
