// The menu that an element can carry: its context menu, or a form's menu bar.
//
// The items stay as the server sent them. What the platform shows is built from them when it is needed.
#pragma once

#include "forms/menu_item.h"

#include "gui/bitmap_menu.h"

namespace client {

class C_Client__Element;
class C_XmlString;

class C_Client__MenuElement
{
public:
    C_Client__MenuElement();
    virtual ~C_Client__MenuElement();

    // `present`: the record has a menu part for this element.
    void ReadMenu(bool present, C_Buffer& reader, int32_t protocol, bool variant);
    void ReadItemStates(C_Buffer& reader);
    void ReadItems(C_Buffer& reader, int32_t protocol); // without anything around them

    bool HasMenu() const { return mMenu && !mMenu->items.empty(); }
    const C_Client__MenuItemV700::List& GetMenuItems() const;
    C_Client__MenuItemV700* FindItem(int32_t commandId) const;
    // Null: the menu does not have this command.
    const C_StringU* FindItemText(int32_t commandId) const;
    C_StringList GetItemPath(int32_t commandId) const; // the captions from the top level down; empty for an unknown one
    // `path` is that of a recording. A menu that the server completes only when it opens may have any item.
    bool CanHaveItemAt(const C_StringA& path) const;
    bool HasMenuFlag() const { return mMenu && mMenu->flag; }
    void SetMenuVariant(bool variant); // large pictures and descriptions in the popup

    // --- Built menus ---

    // Builds the popup in the look that the server chose. Null: there are no items.
    C_Gui__BmpMenuBase* CreatePopup();
    C_Gui__BmpMenuBase* GetPopup() const { return mMenu ? mMenu->popup.get() : nullptr; }
    // Shows a menu of some of the items below a button of the window. This object may be deleted meanwhile, so callers
    // check afterwards whether they still exist.
    void TrackItems(std::span<const C_Client__MenuItemV700* const> items, const RECT& button, CWnd& window);
    // Builds the platform's menu bar for a window, with menus below it that the client draws; 0 without items.
    HMENU BuildWindowMenu();
    void ReleaseMenus();
    C_Gui__BmpMenuItem* FindBuiltItem(int32_t commandId) const;
    C_Gui__BmpMenuItem* FindBuiltItem(std::span<const C_StringU> captionPath) const;
    void WriteMenuXml(C_XmlString& xml) const; // for tests that look at the form

    // Tells the server which item was chosen, after sending what the user typed before.
    bool SendMenuCommand(int32_t commandId, C_Client__Element& element);

protected:
    virtual void OnMenuChanged() {}
    virtual void OnMenuFlagChanged() {}
    virtual void OnMenuUnchanged() {}

private:
    struct S_Menu
    {
        C_Client__MenuItemV700::List items;
        bool flag = false;
        bool variant = false;

        C_Gui__BmpMenuItemList builtItems; // of the popup or the window's menu
        std::unique_ptr<C_Gui__BmpMenuBase> popup;
        CMenu windowMenu;
    };
    S_Menu& MakeMenu();
    std::unique_ptr<C_Gui__BmpMenuBase> MakePopup() const;
    void BuildMenu(const C_Client__MenuItemV700::List& items, C_Gui__BmpMenuItem* parent, C_Gui__BmpMenuBase& menu);
    void AddItem(const C_Client__MenuItemV700& source, C_Gui__BmpMenuItem* parent, C_Gui__BmpMenuBase& menu);
    C_Gui__BmpMenuItem& AddBuiltItem(const C_Client__MenuItemV700& source, C_Gui__BmpMenuItem* parent,
                                     C_Gui__BmpMenuBase& menu);
    void WriteMenuXml(C_XmlString& xml, const C_Gui__BmpMenuBase& menu) const;

    std::unique_ptr<S_Menu> mMenu; // most elements have none
};

} // namespace client
