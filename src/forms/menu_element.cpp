#include "forms/menu_element.h"

#include "forms/form.h"
#include "forms/windows/form_tooltip.h"
#include "gui/open_menu.h"

#include <functional>

#include "base/records/buffer.h"
#include "base/text/base64.h"
#include "comm/commands.h"

namespace client {

namespace {

// Changes of a menu that is open wait until the user has chosen.
struct S_LaterChange
{
    const C_Client__MenuElement* menu;
    std::function<void()> run;
};
thread_local std::vector<S_LaterChange> laterChanges;

bool HasLaterChange(const C_Client__MenuElement& menu)
{
    return std::ranges::count(laterChanges, &menu, &S_LaterChange::menu) > 0;
}

// Carries out the waiting changes of one menu; null: of all menus.
void RunLaterChanges(const C_Client__MenuElement* menu)
{
    const auto isMeant = [menu](const S_LaterChange& change) { return !menu || change.menu == menu; };
    while (true) {
        const auto next = std::ranges::find_if(laterChanges, isMeant);
        if (next == laterChanges.end())
            return;
        const S_LaterChange change = std::move(*next);
        laterChanges.erase(next);
        change.run();
    }
}

// The timer lets the user's choice be handled first.
void OnMenuClosed()
{
    if (laterChanges.empty())
        return;
    SetTimer(0, 0, 0, [](HWND, UINT, UINT_PTR id, DWORD) {
        KillTimer(0, id);
        if (!OpenMenu())
            RunLaterChanges(nullptr);
    });
}

void Change(const C_Client__MenuElement& menu, bool isOpen, std::function<void()> change)
{
    laterChanges.push_back({&menu, std::move(change)});
    g_OnMenuClosed = OnMenuClosed;
    if (!isOpen)
        RunLaterChanges(&menu);
}

using List = C_Client__MenuItemV700::List;

// Compares all but the states, which can change without a new menu.
bool IsSame(const List& first, const List& second)
{
    constexpr uint32_t kStates = C_Client__MenuItemV700::kChecked | C_Client__MenuItemV700::kDisabled;
    return std::ranges::equal(first, second, [](const auto& a, const auto& b) {
        return a->GetId() == b->GetId() && a->caption == b->caption && a->tooltip == b->tooltip &&
               a->graphicId == b->graphicId && a->disabledGraphicId == b->disabledGraphicId &&
               ((a->GetFlags() ^ b->GetFlags()) & ~kStates) == 0 && IsSame(a->subItems, b->subItems);
    });
}

// Built menus read the states of their items when they open.
bool SetFlags(C_Client__MenuItemV700& item, uint32_t flags, const C_Gui__BmpMenuItemList& builtItems)
{
    if (item.GetFlags() == flags)
        return false;
    item.SetFlags(flags);
    if (C_Gui__BmpMenuItem* built = builtItems.FindById(item.GetId()))
        built->state = item.GetShownFlags();
    return true;
}

// True: an item of the top level has changed, which a menu bar always shows.
bool TakeStates(const List& items, const List& sent, const C_Gui__BmpMenuItemList& builtItems)
{
    bool hasChanged = false;
    for (size_t i = 0; i < items.size(); ++i) {
        hasChanged |= SetFlags(*items[i], sent[i]->GetFlags(), builtItems);
        TakeStates(items[i]->subItems, sent[i]->subItems, builtItems);
    }
    return hasChanged;
}

} // namespace

C_Client__MenuElement::C_Client__MenuElement() = default;

C_Client__MenuElement::~C_Client__MenuElement()
{
    std::erase_if(laterChanges, [this](const S_LaterChange& change) { return change.menu == this; });
}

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
    const bool hasFlags = protocol >= since::kElementMenus;
    const bool hadFlag = HasMenuFlag();
    const bool flag = !hasFlags || reader.ReadBoolOr(false);
    const bool itemsFollow = !hasFlags || reader.ReadBoolOr(false);
    const auto items = std::make_shared<List>();
    if (itemsFollow)
        ReadMenuItemList(*items, reader, protocol);
    const bool rebuilds = hasFlags && reader.ReadBoolOr(false);
    if (flag || itemsFollow || mMenu)
        MakeMenu().flag = flag;

    // Check marks also change in an open menu, while other changes wait until it has closed.
    const bool isSame = itemsFollow && IsSame(*items, GetMenuItems());
    const bool hasTopChanged = isSame && mMenu && TakeStates(mMenu->items, *items, mMenu->builtItems);
    const bool isNew = itemsFollow && (!isSame || HasLaterChange(*this));
    if (isNew || rebuilds || hasTopChanged) {
        Change(*this, mMenu && IsMenuOpen(mMenu->builtItems), [=, this] {
            if (isNew) {
                ReleaseMenus();
                MakeMenu().items = std::move(*items);
                mMenu->variant = hasFlags && variant;
            }
            OnMenuChanged();
        });
    } else if (flag != hadFlag) {
        OnMenuFlagChanged();
    } else {
        OnMenuUnchanged();
    }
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
    uint32_t id = UINT32_MAX;
    uint32_t flags = 0;
    std::vector<std::pair<uint32_t, uint32_t>> states;
    reader.ReadList(8, [&] {
        reader.ReadUInt32(id);
        reader.ReadUInt32(flags);
        states.emplace_back(id, flags);
    });
    if (states.empty() || !mMenu)
        return;
    Change(*this, IsMenuOpen(mMenu->builtItems), [this, states = std::move(states)] {
        bool hasTopChanged = false;
        for (const auto& [itemId, itemFlags] : states) {
            C_Client__MenuItemV700* item = FindItem(static_cast<int32_t>(itemId + kFirstMenuCommand));
            if (item && SetFlags(*item, itemFlags, mMenu->builtItems))
                hasTopChanged |= std::ranges::any_of(mMenu->items, [=](const auto& top) { return top.get() == item; });
        }
        if (hasTopChanged)
            OnMenuChanged();
    });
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

static bool HasItemAt(const C_Client__MenuItemV700::List& items, std::span<const C_StringU> path)
{
    return std::ranges::any_of(items, [&](const auto& item) {
        return item->caption == path[0] && (path.size() == 1 || HasItemAt(item->subItems, path.subspan(1)));
    });
}

bool C_Client__MenuElement::CanHaveItemAt(const C_StringA& path) const
{
    C_StringListA pieces;
    pieces.SplitTokensA(path, "|");
    std::vector<C_StringU> captions;
    for (const C_StringA& piece : pieces)
        captions.push_back(Base64DecodeToStringU(piece));
    return !HasMenu() || !HasMenuFlag() || (!captions.empty() && HasItemAt(GetMenuItems(), captions));
}

bool C_Client__MenuElement::SendMenuCommand(int32_t commandId, C_Client__Element& element)
{
    if (!FindItem(commandId))
        return false;
    C_Buffer* buffer = element.GetController()->GetConnection().GetComBuffer();
    if (!buffer)
        return false;
    C_Client__Form& form = *element.GetForm();
    if (I_FormToolTip* tooltip = form.GetToolTip())
        tooltip->Hide();
    form.CommitFocusedValue(ValueTime::NowWithBlanks);
    element.WriteEventHead(*buffer, COM_MenuItemSelected);
    buffer->WriteInt32(commandId - kFirstMenuCommand);
    if (C_EventRecorder* recorder = element.GetController()->GetRecorder())
        recorder->RecordElementEvent(*buffer, element.GetId(), EncodeBase64ListU(GetItemPath(commandId)));
    return true;
}

} // namespace client
