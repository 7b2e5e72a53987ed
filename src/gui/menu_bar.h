// A menu bar inside a form: flat buttons in one or more rows, each with a menu that drops down.
//
// While a menu is open, the platform's menu loop takes mouse and keys. A timer looks whether the user went on to
// another entry; then the open menu closes, and a posted message opens the next one.
#pragma once

#include "gui/bitmap_menu.h"

#include <optional>
#include <vector>

namespace client {

// The owner of a menu bar.
class I_Gui_StandaloneMenuListener
{
public:
    virtual ~I_Gui_StandaloneMenuListener() = default;
    virtual void OnMenuCommand(int32_t command) = 0;
    // Called before an entry is shown, so that its state and text can be brought up to date.
    virtual void UpdateMenuItem(HMENU /*menu*/, int /*position*/) {}
    // Called in place of opening a menu when the bar does not open menus itself. True: the owner completes the menu,
    // then calls OpenCompleted.
    virtual bool RequestWholeMenu() { return false; }
    virtual void ShowMenuTip(const C_StringU& /*text*/) {} // of the selected item; empty: none
};

struct S_MenuBarColours
{
    enum Scheme { kDefault, kFlat, kLight };

    S_MenuBarColours(); // the system's

    Scheme scheme = kDefault;
    COLORREF text;
    COLORREF disabledText = 0x8D8D8D;
    COLORREF background;
    COLORREF lowerBackground; // of the lower half of a flat row
    COLORREF hot = 0xD2BDB6;
    COLORREF lowerHot = 0xD2BDB6;
    COLORREF frame = 0x6A240A; // of an entry
    COLORREF open = 0xCACACA;
    COLORREF rowLine = 0xCCBCB6;
    S_MenuPalette menus;

    static S_MenuBarColours Light(COLORREF text, COLORREF background);
    static S_MenuBarColours Flat(COLORREF text, COLORREF background);
    // In this order: lower background, disabled text, menu background, picture column, selection, its frame,
    // separators. -1 and 0xFC000000 change nothing.
    void Change(std::span<const COLORREF, 7> colours);
};

class C_Gui__MenuBar : public CWnd
{
public:
    explicit C_Gui__MenuBar(I_Gui_StandaloneMenuListener* listener = nullptr)
        : mListener(listener)
    {
    }
    ~C_Gui__MenuBar() override;

    BOOL CreateBar(HWND parent, int32_t id);
    // The caller keeps the menu. With `opensLocally` the bar opens menus itself, otherwise it asks its listener first.
    void SetMenu(HMENU menu, bool opensLocally, GraphicOfCommand graphics = {});
    void SetOpensLocally(bool opensLocally) { mbOpensLocally = opensLocally; }
    void SetColours(const S_MenuBarColours& colours);

    void OpenItem(int32_t index, bool byUser);
    // The owner has completed the menu. If an entry waits for that, a posted message opens it, after the caller is
    // done.
    void OpenCompleted();
    void CloseCurrent();
    // The bar takes the keyboard, and gives it back to the window that had it. Meanwhile the arrow keys choose an
    // entry, until one opens its menu.
    virtual void EnterKeyboardMode();
    void LeaveKeyboardMode();
    bool IsInKeyboardMode() const { return mbKeyboardMode; }
    bool OpenByLetter(char16_t letter); // an underlined one; false: no entry has it

    static int32_t GetRowHeight();
    int32_t GetRowCount() const { return mRowCount; }
    int32_t FindEntry(const C_StringU& caption) const; // without "&", in upper or lower case; -1: none
    RECT GetEntryScreenRect(int32_t index) const;

protected:
    void SetListener(I_Gui_StandaloneMenuListener* listener) { mListener = listener; }
    void HotTrack(CPoint point);

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    void OnSize(UINT type, int cx, int cy) override;
    void OnTimer(UINT_PTR id) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnMouseLeave() override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;
    void OnKillFocus(CWnd* next) override;
    void OnMenuSelect(UINT id, UINT flags, HMENU menu) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;

private:
    // One entry of the bar.
    struct C_SAMBButton
    {
        C_StringU fullCaption; // with the "&"
        C_StringU caption;
        char16_t mnemonic = 0; // in upper case
        HMENU subMenu = 0;
        UINT command = 0;
        bool isDisabled = false;
        int32_t textWidth = 0;
        RECT rect;
    };
    enum class Step { Back, Forward, Completed, CompletedForUser };

    int32_t GetCount() const { return static_cast<int32_t>(mEntries.size()); }
    const C_SAMBButton& At(int32_t index) const { return mEntries[static_cast<size_t>(index)]; }
    bool IsUsable(int32_t index) const { return index >= 0 && index < GetCount() && !At(index).isDisabled; }
    // An open menu closes for an entry that has a menu, too, but not for a command.
    bool OpensMenu(int32_t index) const { return IsUsable(index) && (At(index).subMenu || !mbOpensLocally); }
    using Question = bool (C_Gui__MenuBar::*)(int32_t index) const;
    int32_t FindNext(int32_t index, Step step, Question fits) const;
    int32_t FindUsable(int32_t index, Step step) const { return FindNext(index, step, &C_Gui__MenuBar::IsUsable); }
    int32_t HitTest(CPoint point) const;
    void OpenNow(int32_t index, bool byUser);
    void OnOpenEntry(int32_t index, Step step);
    void OpenByKey(int32_t index);
    void FollowArrowKey();
    void GoOnTo(int32_t index, Step step);
    void ShowMenu(int32_t index, bool byUser);
    void UpdateMenuItems(HMENU menu);
    void ResetState();
    void RecalcLayout();
    void DrawEntry(HDC dc, int32_t index) const;
    void DrawFace(HDC dc, const RECT& rect, bool isOpen) const;

    I_Gui_StandaloneMenuListener* mListener;
    S_MenuBarColours mColours;
    std::vector<C_SAMBButton> mEntries;
    GraphicOfCommand mGraphics;
    POINT mRestingPointer; // where the mouse was when the menu opened
    int32_t mRowCount = 0;
    int32_t mHot = -1;
    int32_t mOpen = -1; // the open entry, or the one chosen with the keyboard
    int32_t mPopupDepth = 0;
    std::optional<std::pair<int32_t, Step>> mWaiting; // the entry that opens once the menu is complete
    bool mbOpensLocally = true;
    bool mbKeyboardMode = false;
    bool mbSelectsFirst = false; // the next menu selects its first item, since a key opens it
};

} // namespace client
