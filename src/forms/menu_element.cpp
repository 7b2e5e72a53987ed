#include "forms/menu_element.h"

#include "forms/form.h"
#include "forms/windows/form_tooltip.h"

namespace client {

C_Client__MenuElement::C_Client__MenuElement() = default;
C_Client__MenuElement::~C_Client__MenuElement() = default;

C_Client__MenuElement::S_Menu& C_Client__MenuElement::MakeMenu()
{
    if (!mMenu)
        mMenu = std::make_unique<S_Menu>();
    return *mMenu;
}

const C_Client__MenuItemV700::List& C_Client__MenuElement::GetMenuItems() const
{
    static const C_Client__MenuItemV700::List kNone;
    return mMenu ? mMenu->items : kNone;
}

void C_Client__MenuElement::ReadMenu(bool present, C_Buffer& reader, int32_t protocol, bool variant)
{
    if (!present) {
        OnMenuUnchanged();
        return;
    }
    if (protocol < 700) {
        ReadItems(reader, protocol);
        mMenu->flag = true;
        OnMenuChanged();
        return;
    }
    const bool hadFlag = HasMenuFlag();
    const bool flag = reader.ReadBoolOr(false);
    if (flag || mMenu)
        MakeMenu().flag = flag;
    const bool itemsFollow = reader.ReadBoolOr(false);
    if (itemsFollow) {
        ReadItems(reader, protocol);
        mMenu->variant = variant;
    }
    const bool rebuild = reader.ReadBoolOr(false);
    if (itemsFollow || rebuild)
        OnMenuChanged();
    else if (flag != hadFlag)
        OnMenuFlagChanged();
    else
        OnMenuUnchanged();
}

void C_Client__MenuElement::ReadItems(C_Buffer& reader, int32_t protocol)
{
    ReleaseMenus();
    ReadMenuItemList(MakeMenu().items, reader, protocol);
}

void C_Client__MenuElement::SetMenuVariant(bool variant)
{
    if (mMenu)
        mMenu->variant = variant;
}

void C_Client__MenuElement::ReadItemStates(C_Buffer& reader)
{
    int32_t id = -1;
    uint32_t flags = 0;
    bool hasTopChanged = false;
    reader.ReadList(8, [&] {
        reader.ReadInt32(id);
        reader.ReadUInt32(flags);
        C_Client__MenuItemV700* item = FindItem(id + kFirstMenuCommand);
        if (!item || item->GetFlags() == flags)
            return;
        item->SetFlags(flags);
        // Built menus look at their items when they open; the row of a menu bar is always open.
        if (C_Gui__BmpMenuItem* built = mMenu->builtItems.FindById(item->GetId()))
            built->state = item->GetShownFlags();
        hasTopChanged |= std::ranges::any_of(mMenu->items, [item](const auto& top) { return top.get() == item; });
    });
    if (hasTopChanged)
        OnMenuChanged();
}

C_Client__MenuItemV700* C_Client__MenuElement::FindItem(int32_t commandId) const
{
    return const_cast<C_Client__MenuItemV700*>(FindMenuItem(GetMenuItems(), commandId));
}

const C_StringU* C_Client__MenuElement::FindItemText(int32_t commandId) const
{
    const C_Client__MenuItemV700* item = FindItem(commandId);
    return item ? &item->caption : nullptr;
}

static bool FindWithPath(const C_Client__MenuItemV700::List& items, int32_t command, C_StringList& path)
{
    for (const auto& item : items) {
        path.Add(item->caption);
        if (item->GetId() == command || FindWithPath(item->subItems, command, path))
            return true;
        path.RemoveAt(path.GetCount() - 1);
    }
    return false;
}

C_StringList C_Client__MenuElement::GetItemPath(int32_t commandId) const
{
    C_StringList path;
    if (HasMenu())
        FindWithPath(GetMenuItems(), commandId, path);
    return path;
}

bool C_Client__MenuElement::SendMenuCommand(int32_t commandId, C_Client__Element& element)
{
    if (!FindItem(commandId))
        return false;
    C_Buffer* buffer = element.GetController()->GetConnection().GetComBuffer(true, -1);
    if (!buffer)
        return false;
    C_Client__Form& form = *element.GetForm();
    if (I_FormToolTip* tooltip = form.GetToolTip())
        tooltip->Hide();
    form.CommitFocusedValue(false);
    // A form stands for itself as a whole.
    buffer->WriteInt32(form.GetId());
    buffer->WriteInt32(&element == &form ? 0 : element.GetId());
    buffer->WriteInt16(COM_MenuItemSelected);
    buffer->WriteInt32(commandId - kFirstMenuCommand);
    if (C_EventRecorder* recorder = element.GetController()->GetRecorder())
        recorder->RecordElementEvent(*buffer, element.GetId(), EncodeBase64ListU(GetItemPath(commandId)));
    return true;
}

} // namespace client
