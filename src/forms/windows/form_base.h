// The window side that all kinds of forms share: which keys the server wants, hotkeys of buttons, where the focus may
// go, activation, and switching drawing off while an update runs.
#pragma once

#include "forms/form.h"
#include "forms/windows/form_record.h"
#include "forms/windows/form_toolbar.h"
#include "forms/windows/form_tooltip.h"
#include "forms/windows/placement.h"

#include "gui/menu_bar.h"

namespace client {

class C_Feme_Panel;

// Posted to a form's window when a shortcut waits for the window with the focus, which may use the key.
inline constexpr UINT kSendShortcutMessage = WM_USER + 113;

// An element with an underlined letter, such as a button.
class C_Fe__Hotkey
{
public:
    virtual ~C_Fe__Hotkey() = default;
    virtual char16_t GetKey() const = 0; // in upper case; 0 for none
    // For elements with several letters. Called right before Execute.
    virtual bool TakesKey(char16_t /*key*/) { return false; }
    virtual C_Client__Element& GetHotkeyElement() = 0;
    virtual void Execute() = 0;
};

// Every form is one; elements and containers see only C_Client__Form of it.
class C_Fe_FormBase : public C_Client__Form, public C_Client__ShortcutHandler
{
public:
    explicit C_Fe_FormBase(C_Client__Controller& controller)
        : C_Client__Form(controller)
    {
    }

    // --- Keys ---

    // For widgets that look at their keys first.
    bool HandleShortcut(const S_ShortcutKey& key, C_Client__Element& element);
    // Whether the key is a shortcut of the element. `enabled` is false if the element passes the key over.
    bool FindShortcut(const S_ShortcutKey& key, const C_Client__Element& element, bool* enabled) const;
    void SendPendingShortcut() override;
    // Repeats a shortcut of a recorded step, without a key press.
    void RepeatShortcut(C_Client__Element& element, const S_ShortcutEntry& entry);
    void ForgetPendingShortcut() { mPendingShortcut.reset(); }
    static C_Fe__Hotkey* FindHotkey(char16_t key, const C_Client__PanelBase& panel); // null for none
    bool ArmHotkey(char16_t key, C_Client__PanelBase* panel);
    bool ExecutePendingHotkey();
    // Tab leaves the window unless the window uses the key itself.
    bool HandleTabKey(HWND window, bool send);
    // What Tab and the arrow keys do once they reach the form.
    void MoveFocusByTab(bool backwards);
    bool MoveFocusInRadioGroup(UINT key);

    // --- The menu bar that Alt leads to ---

    void SetMenuBarId(int32_t elementId) { mMenuBarId = elementId; }
    int32_t GetMenuBarId() const { return mMenuBarId; }
    virtual C_Gui__MenuBar* GetMenuBar() const; // null without one

    // --- Focus ---

    HWND SetFocus(bool quiet) override;
    bool IsFocusCandidate(C_Client__Element& element) override;
    C_Client__Element* FindCheckedRadio(C_Client__Element& radio) override;
    bool FocusElementById(int32_t id, bool quiet);
    void SetActiveForm();

    // --- Reports ---

    void SendActivation(bool activated);
    void RepeatActivation(bool activated); // of a recorded step
    void SendCloseRequest(int32_t argument);
    void WritePositionSize(C_Buffer& buffer, bool flag);
    // Reports where the user has put the form: now, or with the next package.
    void SendPlace(bool now, bool flag);
    void WriteElementInfo(C_Buffer& buffer) override;
    void ApplyDialogUpdate(C_Buffer& reader) override;

    // --- Drawing ---

    void SuspendRedrawForUpdate(uint32_t formFlags) override;
    bool ResumeRedraw(bool force, bool withChildren) override;
    void RedrawFrame(bool withChildren) override;

    // --- Creation and destruction

    void SetModalRegistration(bool modal, bool activate);
    void SetFormIcon(int32_t graphicId);
    void ClearFormIcon();
    void OnFormWindowGone();
    C_Feme_Panel* GetPanel() const { return mPanel; }
    I_FormToolTip* GetToolTip() override { return &mToolTip; }
    const C_FormToolbar& GetToolbar() const { return mToolbar; }
    // Shows the menu of an item below a button. `button` is on the screen.
    virtual void ShowToolbarMenu(int32_t item, const RECT& button);

protected:
    // --- Records ---

    // Reads ids, event mask and flags, and makes the form known to the connection. Returns the id of its owner form,
    // which counts for forms that dock.
    int32_t ReadHead(C_Buffer& reader);
    void ReadPlacement(C_Buffer& reader);
    void ReadMenuAndToolbar(C_Buffer& reader);
    // Reads from behind the modal flag to the end. Returns the behaviour byte.
    uint8_t ReadTail(C_Buffer& reader);
    // Called when an update has brought something new.
    virtual void FollowModality(bool modal) { SetModalRegistration(modal, true); }
    virtual void FollowPlacement() = 0;
    virtual void FollowCaption() = 0;
    virtual void FollowIcon() { SetFormIcon(mIconId); }
    virtual void FollowFlags() {}
    virtual void LayoutBars() = 0; // the menu bar and the toolbar stand above the content

    // Looks at a message before it reaches its window. True: it ends here.
    bool FilterInput(const MSG& message);
    KeyAnswer DispatchKey(const S_ShortcutKey& key, HWND window) override;
    KeyAnswer ProcessKey(const S_ShortcutKey& key, HWND window);
    void RestoreFocus();       // when the window gets the focus
    bool FocusWantedElement(); // false: the server wants none
    void CreateRootPanel(int32_t width, int32_t height);
    // What the server may say about the place of a form in a window of its own.
    bool OpensAtCursor() const;
    S_PlacementWish GetPlacementWish() const;
    // The window whose place the server is told, and the point from which that place counts.
    virtual const CWnd* GetOuterWindow() const { return GetFormWindow(); }
    virtual POINT GetOrigin() const { return {0, 0}; }
    // Called when the window is destroyed, which deletes its panel, too.
    void ForgetRootPanel();
    // To be called after the menu or the list of buttons has changed.
    void UpdateToolbar();

    C_FLib__FormSize mPlacement;
    C_Rect mContentRect;
    C_StringU mCaption;
    C_IntDifferenceArray mToolbarItems;
    C_FormToolbar mToolbar{*this};
    int32_t mPendingOperation = -1; // a window operation, carried out when the form is complete
    int32_t mIconId = -1;
    int32_t mWantedFocusId = -1; // the element to which the server moves the focus when all elements are there
    bool mbCorrects = false;     // it does so because of a value, which the user is to correct there
    uint8_t mBehaviour = 0;      // FormBehaviour
    bool mbActivating = false;

private:
    // `groups` says which parts an update has.
    void ReadMenuUpdate(uint32_t groups, C_Buffer& reader);
    void ReadFocusUpdate(uint32_t groups, C_Buffer& reader);
    bool HasWindowMenu() const;
    bool HandleMenuKey(const MSG& message);
    std::vector<C_Gui__MenuBar*> FindMenuBars() const; // that of the editor with the focus, and the form's
    bool IsDroppedForDialog(const MSG& message);
    void FollowMouse(const MSG& message);
    bool HandleContextHelp(const MSG& message);
    bool HandleHotkey(const MSG& message);
    bool ArmBand(char16_t key);
    bool FollowLabel(char16_t key);

    struct S_PendingShortcut
    {
        int32_t elementId = -1;
        int32_t matchedKey = 0;
        int32_t keyCode = 0;
        char16_t character = 0;
        int32_t inputState = 0;
        bool isHeard = false; // also if the window has used the key
    };

    struct S_MatchingShortcuts
    {
        const C__ShortcutList* own = nullptr; // the shortcuts for just this key
        const C__ShortcutList* any = nullptr; // those for any key or character
    };

    S_ShortcutKey WithoutUnknownFlags(const S_ShortcutKey& key) const;
    void WriteShortcut(C_Buffer& buffer, const S_PendingShortcut& shortcut) const;
    S_MatchingShortcuts FindShortcuts(const S_ShortcutKey& key) const;
    HWND GetShortcutWindow(HWND focus) const;
    C_Client__Element* FindShortcutElement(HWND window, const S_MatchingShortcuts& shortcuts) const;
    void SendSoon(const S_ShortcutKey& key, bool isHeard);
    void TellShortcut(const S_PendingShortcut& shortcut);

    C_Feme_Panel* mPanel = nullptr;
    C_FormToolTip mToolTip{*this};
    std::unique_ptr<S_PendingShortcut> mPendingShortcut;
    int32_t mPendingHotkeyId = -1; // of the element; fires when the key is released
    int32_t mMenuBarId = -1;
    bool mbHelpMode = false; // the next click asks for help
    bool mbRedrawSuspended = false;
    bool mbModal = false;
    bool mbWindowGone = false;
};

} // namespace client
