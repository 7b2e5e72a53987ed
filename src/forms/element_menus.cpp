// The menus that are shown, built from the items of an element.

#include "forms/form.h"
#include "forms/windows/form_tooltip.h"

#include "base/process/client_settings.h"
#include "base/xml/xml_string.h"
#include "graphics/cache/graphic_cache.h"
#include "gui/open_menu.h"
#include "platform/framework/toolbar.h"

namespace client {

// --- Building -------------------------------------------------------------------------------------------------------

std::unique_ptr<C_Gui__BmpMenuBase> C_Client__MenuElement::MakePopup() const
{
    if (g_ClientSettings.contextMenuStyle)
        return std::make_unique<C_Gui__BmpMenuC263391>(mMenu->builtItems);
    if (mMenu->variant)
        return std::make_unique<C_Gui__BmpMenuC164463>(mMenu->builtItems);
    return std::make_unique<C_Gui__BmpMenu>(mMenu->builtItems);
}

C_Gui__BmpMenuBase* C_Client__MenuElement::CreatePopup()
{
    ReleaseMenus();
    if (!HasMenu())
        return nullptr;
    mMenu->popup = MakePopup();
    mMenu->popup->CreatePopupMenu();
    BuildMenu(mMenu->items, nullptr, *mMenu->popup);
    return mMenu->popup.get();
}

C_Gui__BmpMenuItem& C_Client__MenuElement::AddBuiltItem(const C_Client__MenuItemV700& source,
                                                        C_Gui__BmpMenuItem* parent, C_Gui__BmpMenuBase& menu)
{
    // Items that open menus may all have the same id.
    const bool isFree = source.GetId() > 0 && !mMenu->builtItems.FindById(source.GetId());
    auto* item = mMenu->builtItems.InsertSorted(new C_Gui__BmpMenuItem(
        isFree ? source.GetId() : C_Gui__BmpMenuItemList::TakeId(), source.caption, parent, menu));
    item->description = source.tooltip;
    item->graphicId = source.graphicId;
    item->disabledGraphicId = source.disabledGraphicId;
    item->state = source.GetShownFlags();
    if (!source.subItems.empty()) {
        item->subMenu = menu.MakeSubMenu();
        item->subMenu->CreatePopupMenu();
        BuildMenu(source.subItems, item, *item->subMenu);
    }
    return *item;
}

void C_Client__MenuElement::BuildMenu(const C_Client__MenuItemV700::List& items, C_Gui__BmpMenuItem* parent,
                                      C_Gui__BmpMenuBase& menu)
{
    for (const auto& source : items)
        AddItem(*source, parent, menu);
    menu.RefreshStates();
}

void C_Client__MenuElement::AddItem(const C_Client__MenuItemV700& source, C_Gui__BmpMenuItem* parent,
                                    C_Gui__BmpMenuBase& menu)
{
    if (source.Has(C_Client__MenuItemV700::kHidden))
        return;
    if (source.Has(C_Client__MenuItemV700::kSeparator))
        menu.AppendSeparator();
    else
        menu.AppendItem(AddBuiltItem(source, parent, menu), static_cast<UINT>(source.GetId()));
}

void C_Client__MenuElement::TrackItems(std::span<const C_Client__MenuItemV700* const> items, const RECT& button,
                                       CWnd& window)
{
    ReleaseMenus();
    if (items.empty())
        return;
    C_Gui__BmpMenuBase& menu = *(mMenu->popup = MakePopup());
    menu.CreatePopupMenu();
    for (const C_Client__MenuItemV700* source : items)
        AddItem(*source, nullptr, menu);
    menu.RefreshStates();
    menu.Track(TPM_RIGHTALIGN | TPM_VERTICAL, {button.right, button.bottom}, &window, &button);
}

HMENU C_Client__MenuElement::BuildWindowMenu()
{
    ReleaseMenus();
    if (!HasMenu())
        return 0;
    C_Gui__BmpMenu look(mMenu->builtItems); // the menus below the bar have this look
    CMenu& menu = mMenu->windowMenu;
    menu.CreateMenu();
    for (const auto& source : mMenu->items) {
        if (source->Has(C_Client__MenuItemV700::kSeparator)) {
            menu.AppendMenu(MF_SEPARATOR);
            continue;
        }
        const UINT state = (source->IsGreyed() ? MF_GRAYED | MF_DISABLED : 0) |
                           (source->Has(C_Client__MenuItemV700::kChecked) ? MF_CHECKED : 0);
        const C_Gui__BmpMenuItem& item = AddBuiltItem(*source, nullptr, look);
        if (item.subMenu)
            menu.AppendMenu(state | MF_POPUP, item.subMenu->LendHandle(), item.caption.GetText());
        else
            menu.AppendMenu(state | MF_STRING, static_cast<ULONG_PTR>(source->GetId()), item.caption.GetText());
    }
    return menu;
}

void C_Client__MenuElement::ReleaseMenus()
{
    if (!mMenu)
        return;
    // An open menu has to close before its items are deleted.
    if (IsMenuOpen(mMenu->builtItems))
        EndMenu();
    mMenu->popup.reset();
    mMenu->windowMenu.DestroyMenu();
    mMenu->builtItems.DeleteAll();
}

C_Gui__BmpMenuItem* C_Client__MenuElement::FindBuiltItem(int32_t commandId) const
{
    return mMenu ? mMenu->builtItems.FindById(commandId) : nullptr;
}

C_Gui__BmpMenuItem* C_Client__MenuElement::FindBuiltItem(std::span<const C_StringU> captionPath) const
{
    return mMenu ? mMenu->builtItems.FindByPath(captionPath) : nullptr;
}

// --- For tests that look at the form --------------------------------------------------------------------------------

void C_Client__MenuElement::WriteMenuXml(C_XmlString& xml) const
{
    if (const C_Gui__BmpMenuBase* popup = GetPopup())
        WriteMenuXml(xml, *popup);
}

void C_Client__MenuElement::WriteMenuXml(C_XmlString& xml, const C_Gui__BmpMenuBase& menu) const
{
    C_Gui__ThreadIcons* thread = C_Gui__ThreadIcons::GetCurrent();
    xml.WriteStartTag(u"Menu");
    for (int i = 0; i < menu.GetMenuItemCount(); ++i) {
        C_StringList attributes;
        const auto add = [&attributes](const char16_t* name, const C_StringU& value) {
            attributes.Add(name);
            attributes.Add(value);
        };
        const C_Gui__BmpMenuItem* item = menu.GetItemAt(i);
        add(u"L", item ? item->caption : C_StringU());
        if (item) {
            C_StringU number;
            number.Format(u"%d", item->GetId() - kFirstMenuCommand);
            add(u"H", number);
            number.Format(u"%u", item->state);
            if (item->state)
                add(u"S", number);
            const int32_t graphic =
                item->Has(C_Gui__BmpMenuItem::kDisabled) ? item->disabledGraphicId : item->graphicId;
            if (graphic > 0 && thread)
                add(u"I", C_MultiString(thread->GetGraphicTable().GetGraphicName(graphic)).GetU());
        }
        xml.WriteStartTagWithAttributes(u"I", attributes);
        if (item && item->subMenu)
            WriteMenuXml(xml, *item->subMenu);
        xml.WriteEndTag(u"I");
    }
    xml.WriteEndTag(u"Menu");
}

// --- Messages of the window that opened a menu ----------------------------------------------------------------------

bool C_Client__Element::HandleMenuMessage(UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result)
{
    switch (message) {
    case WM_INITMENUPOPUP:
    case WM_MEASUREITEM:
    case WM_DRAWITEM:
    case WM_MENUCHAR:
    case WM_EXITMENULOOP: return HandleBmpMenuMessage(message, wParam, lParam, result);
    case WM_MENUSELECT: {
        const C_Client__MenuItemV700* item = FindItem(static_cast<int32_t>(LOWORD(wParam)));
        if (I_FormToolTip* tooltip = mForm ? mForm->GetToolTip() : nullptr)
            tooltip->ShowMenuTip(item ? item->tooltip : C_StringU());
        return false;
    }
    case WM_COMMAND: {
        const auto command = static_cast<int32_t>(LOWORD(wParam));
        const bool isFromControl = lParam && platform::GetDlgCtrlID(static_cast<HWND>(lParam)) != kToolBarId;
        if (isFromControl || command < kFirstMenuCommand || command > kLastMenuCommand)
            return false;
        result = 0;
        if (!SendMenuCommand(command, *this) && mForm && mForm != this)
            mForm->SendMenuCommand(command, *mForm);
        return true;
    }
    default: return false;
    }
}

} // namespace client
