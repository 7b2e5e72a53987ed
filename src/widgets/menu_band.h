// Elements whose buttons are items of their own menu: toolbars and ribbons. A press on one is the choice of its item.
// The server may complete the menus of the buttons right before they open.
#pragma once

#include "forms/window_element.h"
#include "forms/windows/form_base.h"

#include "gui/button_band.h"
#include "gui/tooltip.h"

namespace client {

class C_MenuBand : public T_WindowElement<C_Gui_ButtonBand>, public C_Fe__Hotkey, public I_Gui_TipParts
{
public:
    C_MenuBand(C_Buffer& reader, C_Client__Form* form);

    void CreateElementWindow() override { CreateWindowOfClass(nullptr, 0, GetId()); }
    uint32_t ApplyServerUpdate(C_Buffer& reader) override;

    bool UpdateFont() override;
    C_StringU GetTooltipText() const override;

    char16_t GetKey() const override { return 0; }
    bool TakesKey(char16_t key) override { return FindByLetter(mHotkey = key) != kNoButton; }
    C_Client__Element& GetHotkeyElement() override { return *this; }
    void Execute() override;

    // Where the buttons stand, as XML, for tests that drive the client from outside.
    virtual C_StringU GetWidgetLayoutInfo() const = 0;

protected:
    // The menu item of the button; null for separators and for items that the menu does not have.
    virtual const C_Client__MenuItemV700* GetItem(int32_t index) const = 0;
    // Adds the items of the menu that the button opens.
    virtual void AddMenuItems(int32_t index, std::vector<const C_Client__MenuItemV700*>& items) const = 0;
    virtual void OnItemsChanged() = 0; // the menu has other items now
    virtual bool ShowsCaption(int32_t index) const = 0;

    // The caption without the name of the shortcut.
    static C_StringU GetButtonCaption(const C_Client__MenuItemV700& item);
    // Compares with the caption as it stands in the menu and with the text that the user reads.
    static bool HasCaption(const C_Client__MenuItemV700& item, const C_StringU& caption);
    C_GDIImage* GetItemImage(const C_Client__MenuItemV700& item, bool enabled, SIZE size) const;
    HFONT GetBandFont(int32_t points) const; // the face and style of the element's font
    // A measured size becomes the size that the element would like to have.
    void ToContentSize(int32_t& width, int32_t& height) const;
    void WriteButtonsXml(C_XmlString& xml) const;
    bool IsMenuOfButtonOpen() const { return mbMenuOpen; }

    bool IsUsable(int32_t index) const override;
    int32_t GetButtonId(int32_t index) const override;
    void OnButtonPressed(int32_t index) override;
    void OnMenuWanted(int32_t index) override;
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;

    void OnMenuChanged() override;
    void OnMenuFlagChanged() override { OpenPending(); }
    void OnMenuUnchanged() override { OpenPending(); }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    int32_t FindByLetter(char16_t letter) const; // the underlined one that the user sees, in upper case
    void OpenPending();
    void ShowMenuOf(int32_t index);

    int32_t mPendingButton = kNoButton; // the button whose menu waits for the server
    bool mbMenuOpen = false;            // the menu of a button is open
    char16_t mHotkey = 0;               // the letter of a button that was pressed with Alt
    bool mbSelectsFirst = false;        // a key opens the menu, so its first item will be selected
};

} // namespace client
