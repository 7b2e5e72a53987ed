// The menu that an element can carry: its context menu, or a form's menu bar.
#pragma once

#include "forms/menu_item.h"

namespace client {

class C_Client__Element;

class C_Client__MenuElement
{
public:
    virtual ~C_Client__MenuElement() = default;

    // `present`: the record has a menu part for this element.
    void ReadMenu(bool present, C_Buffer& reader, int32_t protocol, bool variant);
    void ReadItemStates(C_Buffer& reader);

    bool HasMenu() const { return mMenu && !mMenu->items.empty(); }
    const C_Client__MenuItemV700::List& GetMenuItems() const;
    C_Client__MenuItemV700* FindItem(int32_t commandId) const;
    // Null for a command that the menu does not have.
    const C_StringU* FindItemText(int32_t commandId) const;
    bool HasMenuFlag() const { return mMenu && mMenu->flag; }
    bool IsMenuVariant() const { return mMenu && mMenu->variant; }

    // Tells the server which item was chosen; whatever was typed before goes first.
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
    };
    S_Menu& MakeMenu();

    std::unique_ptr<S_Menu> mMenu; // most elements have none
};

} // namespace client
