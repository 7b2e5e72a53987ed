// Inside of this folder: one menu that is open, with its submenus, and the loop that serves it.
//
// The mouse belongs to the first menu window meanwhile. Keys go through the procedure of the innermost menu window,
// which a program may have replaced, and come back from there.
#pragma once

#include "platform/menu/menu_table.h"

#include <memory>

namespace platform {

// The row of a window's menu while one of its menus is open: the user may change to another one.
struct MenuBarPlace
{
    std::vector<RECT> items; // on the screen
    int current = 0;
    int next = -1;      // where the user went; -1: nowhere
    bool byKey = false; // then the first item of the next menu is chosen at once

    int ItemAt(POINT point) const;
};

class MenuTracker
{
public:
    MenuTracker(HWND owner, UINT flags, MenuBarPlace* bar = nullptr);
    ~MenuTracker();
    static MenuTracker* Current(); // of this thread

    // Answers the chosen command, 0 for none.
    UINT Run(HMENU menu, POINT point, const RECT* exclude, bool selectFirst = false);
    // Handles one message; false when none is there.
    bool Pump();
    void End() { mbDone = true; }
    HWND Owner() const { return mOwner; }

    // --- For the menu windows ---

    void OnKey(int key);
    void OnCharacter(char16_t character);
    void Paint(HWND window, HDC dc) const;

    struct Popup
    {
        HMENU menu = 0;
        HWND window = 0;
        std::vector<MenuEntry> entries;
        std::vector<RECT> rects; // in the client area
        int selected = -1;
        bool known = false; // to the hook
    };
    const Popup* Innermost() const { return mPopups.empty() ? nullptr : mPopups.back().get(); }
    const Popup* Find(HMENU menu) const;

private:
    bool Open(HMENU menu, int position, const RECT* beside, POINT point, const RECT* exclude);
    SIZE Measure(Popup& popup) const;
    POINT PlaceOf(SIZE size, POINT point, const RECT* exclude) const;
    void CloseBelow(size_t count); // until so many are left
    void OpenSelected(Popup& popup);

    void Select(Popup& popup, int index);
    void SelectNext(int start, int direction);
    void Choose(int index); // in the innermost menu
    void OnMouse(const MSG& message);
    bool MeansAnItem(const MSG& release) const;
    void OnTimer(HWND window);
    void ChangeTo(int barItem, bool byKey);
    size_t PopupAt(POINT point) const; // counted from 1; 0: none
    static int ItemAt(const Popup& popup, POINT point);
    void Tell(UINT message, WPARAM wParam, LPARAM lParam) const;
    void DrawEntry(HDC dc, const Popup& popup, size_t index) const;

    const HWND mOwner;
    const UINT mFlags;
    MenuBarPlace* const mBar;
    HFONT mFont = 0;
    std::vector<std::unique_ptr<Popup>> mPopups;
    MenuTracker* const mOuter;
    bool mbDone = false;
    UINT mChosen = 0;
    POINT mOpenedAt = {};
    DWORD mOpenedTime = 0;
    bool mbPressed = false; // since the menu opened
};

// The class "#32768".
LRESULT MenuWindowProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

void RegisterWindowMenus(); // the row below a caption, and the system menu
void EndMenuOf(HWND owner); // for WM_CANCELMODE

// For test screens: what the loop would do with the next message. False when no menu is open or no message there.
bool PumpMenuMessage();

} // namespace platform
