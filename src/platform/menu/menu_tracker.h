// Internal: an open menu with its submenus, and its message loop. The first menu window captures the mouse. Keys are
// sent to the procedure of the innermost menu window, which a program may have replaced, and are handled when they come
// back from there.
#pragma once

#include "platform/menu/menu_table.h"

#include <memory>

namespace platform {

// The menu bar of a window while one of its menus is open. The user may move on to another one.
struct MenuBarPlace
{
    std::vector<RECT> items; // in screen coordinates
    int current = 0;
    int next = -1;      // the item to which the user has moved; -1: none
    bool byKey = false; // the user moved by key, so the first item of the next menu is selected at once
    bool byMouse = false;

    int ItemAt(POINT point) const;
};

class MenuTracker
{
public:
    MenuTracker(HWND owner, UINT flags, MenuBarPlace* bar = nullptr);
    ~MenuTracker();
    static MenuTracker* Current(); // of this thread

    // Returns the chosen command, or 0.
    UINT Run(HMENU menu, POINT point, const RECT* exclude, bool selectFirst = false);
    // Handles one message. Returns false when there is none.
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
        std::vector<RECT> rects; // in client coordinates
        RECT view;               // where items are seen: less than the client area in a menu taller than the screen
        int selected = -1;
        bool known = false; // whether the hook was already called for this menu
    };
    const Popup* Innermost() const { return mPopups.empty() ? nullptr : mPopups.back().get(); }
    const Popup* Find(HMENU menu) const;

private:
    bool Open(HMENU menu, int position, const RECT* beside, POINT point, const RECT* exclude);
    SIZE Measure(Popup& popup) const;
    static void LimitHeight(Popup& popup, SIZE& size, int tallest);
    POINT PlaceOf(SIZE size, POINT point, const RECT* exclude) const;
    void CloseBelow(size_t count); // until this number of menus is left
    void OpenSelected(Popup& popup);

    void Select(Popup& popup, int index);
    static void Scroll(Popup& popup, int by); // moves the items down by that number of pixels
    static void Reveal(Popup& popup, int index);
    bool ScrollAt(Popup& popup, POINT point); // for a point on an arrow
    void SelectNext(int start, int direction);
    void Choose(int index); // in the innermost menu
    void ChooseByKey(int index);
    void OnMouse(const MSG& message);
    bool MeansAnItem(const MSG& release) const;
    void OnTimer(HWND window, UINT_PTR timer);
    void ChangeTo(int barItem, bool byKey);
    size_t PopupAt(POINT point) const; // counted from 1; 0: there is none
    static int ItemAt(const Popup& popup, POINT point);
    void NotifyOwner(UINT message, WPARAM wParam, LPARAM lParam) const;
    void DrawEntry(HDC dc, const Popup& popup, size_t index) const;
    void LetOwnerDraw(HDC dc, const Popup& popup, size_t index) const;
    static void DrawArrows(HDC dc, const Popup& popup);

    const HWND mOwner;
    const UINT mFlags;
    MenuBarPlace* const mBar;
    const HFONT mFont;
    std::vector<std::unique_ptr<Popup>> mPopups;
    MenuTracker* const mOuter;
    bool mbDone = false;
    WPARAM mPressedKey = 0; // the latest one that went down while the menu was open
    UINT mChosen = 0;
    POINT mOpenedAt = {};
    DWORD mOpenedTime = 0;
    bool mbPressed = false; // a mouse button was pressed since the menu opened
};

HFONT CreateMenuFont(); // the caller deletes it

// The procedure of class "#32768".
LRESULT MenuWindowProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

void RegisterWindowMenus(); // the menu bar and the system menu
void EndMenuOf(HWND owner); // called for WM_CANCELMODE

// Handles the next message as the loop would. Used by tests. Returns false when no menu is open or no message is there.
bool PumpMenuMessage();

} // namespace platform
