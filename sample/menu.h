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
    LargeButton = 0x8000000,  // in ribbons
    WithCaption = 0x10000000, // in ribbons and toolbars
    NewRow = 0x20000000,      // between the small buttons of a ribbon
};
constexpr MenuLook operator|(MenuLook a, MenuLook b)
{
    return static_cast<MenuLook>(static_cast<uint32_t>(a) | static_cast<uint32_t>(b));
}

struct S_MenuItem
{
    // An event brings the id.
    S_MenuItem(int32_t itemId, std::string_view text, MenuLook itemLook = MenuLook::Plain, int32_t graphic = kNone)
        : id(itemId)
        , caption(text)
        , look(itemLook)
        , graphicId(graphic)
    {
    }
    // A menu in the menu. Its id is for toolbars.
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
// A test tool names an item by the captions down to it, in Base64 with "|" between them. -1 for one that no menu of
// this program has; of several with the same captions the last one is meant.
int32_t FindMenuItem(const std::string& captions);
// Of a menu that is not complete the client asks the server before it opens it.
void WriteMenu(C_Buffer& buffer, const std::vector<S_MenuItem>& items, bool isComplete = true);

} // namespace sample
