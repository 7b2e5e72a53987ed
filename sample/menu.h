// Menus of forms and elements.
//
//     {{"&File", {{kOpen, "&Open^Ctrl+O"}, {kSave, "&Save", MenuLook::Greyed}}}, {"&Help", {{kAbout, "&About"}}}}
#pragma once

#include "sample/record.h"

#include <string>

namespace sample {

enum class MenuLook : uint32_t {
    Plain = 0,
    Checked = 0x100000,
    Greyed = 0x200000,
    Separator = 0x400000,
    LargeButton = 0x8000000,  // for ribbons
    WithCaption = 0x10000000, // for ribbons and toolbars
    NewRow = 0x20000000,      // for the small buttons of a ribbon
};
constexpr MenuLook operator|(MenuLook a, MenuLook b)
{
    return static_cast<MenuLook>(static_cast<uint32_t>(a) | static_cast<uint32_t>(b));
}

struct S_MenuItem
{
    // The event of a chosen item has this id.
    S_MenuItem(int32_t itemId, std::string_view text, MenuLook itemLook = MenuLook::Plain, int32_t graphic = kNone)
        : id(itemId)
        , caption(text)
        , look(itemLook)
        , graphicId(graphic)
    {
    }
    // A submenu. Only toolbars need its id.
    S_MenuItem(std::string_view text, std::vector<S_MenuItem> subItems, int32_t itemId = 0,
               MenuLook itemLook = MenuLook::Plain)
        : id(itemId)
        , caption(text)
        , look(itemLook)
        , items(std::move(subItems))
    {
    }
    S_MenuItem(const S_MenuItem&);
    S_MenuItem(S_MenuItem&&) noexcept;
    S_MenuItem& operator=(const S_MenuItem&);
    S_MenuItem& operator=(S_MenuItem&&) noexcept;
    ~S_MenuItem();

    int32_t id = 0;
    std::string caption;
    MenuLook look = MenuLook::Plain;
    int32_t graphicId = kNone;
    std::vector<S_MenuItem> items;
    std::string tip;
};

void WriteMenuItems(C_Buffer& buffer, const std::vector<S_MenuItem>& items);
// Finds an item by the captions from the menu bar down to it, as test tools name it: in Base64, with "|" between them.
// -1: no menu of this program has it. If several items have the same captions, the last one counts.
int32_t FindMenuItem(const std::string& captions);
// If the menu is not complete, the client asks the server each time before it opens it.
void WriteMenu(C_Buffer& buffer, const std::vector<S_MenuItem>& items, bool isComplete = true);

} // namespace sample
