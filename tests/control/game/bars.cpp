// What people choose with a click or a letter: menu bars and toolbars, whose value is the item with a mark, and radio
// buttons. The server answers each choice with the marks.

#include "tests/control/game/kinds.h"

#include "sample/elements/choices.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/menu_bar.h"
#include "sample/elements/panel.h"
#include "sample/elements/ribbon.h"
#include "sample/elements/toolbar.h"

#include "forms/radio_state.h"
#include "platform/system/code_pages.h"

namespace game {

using namespace sample;

namespace {

constexpr int32_t kItems = 3, kGroup = 10;

std::vector<S_MenuItem> MenuOf(const std::string& value)
{
    const auto item = [marked = std::stoi(value)](int32_t id, const char* caption) {
        const MenuLook mark = id == marked ? MenuLook::Checked : MenuLook::Plain;
        return S_MenuItem(id, caption, MenuLook::WithCaption | mark, id + 1);
    };
    return {{"&Apples", {item(1, "&Tart^Ctrl+T"), item(2, "&Biscuit")}, kGroup}, item(3, "&Yeast")};
}

std::string ChooseItem(Dice& dice, const std::string&)
{
    return std::to_string(1 + dice.UpTo(kItems));
}

S_Change SetItem(const std::string& value)
{
    return {0x4000, [value](C_Buffer& buffer) { WriteMenu(buffer, MenuOf(value)); }};
}

std::string ShownItem(const C_Client__Element& element)
{
    for (int32_t item = 1; item <= kItems; ++item) {
        const C_Client__MenuItemV700* const found = element.FindItem(kFirstMenuCommand + item);
        if (found && found->Has(C_Client__MenuItemV700::kChecked))
            return std::to_string(item);
    }
    return "nothing";
}

std::optional<std::string> ToldItem(const S_Event& event, const std::string&)
{
    return event.code == COM_MenuItemSelected ? std::optional(std::to_string(event.GetNumber())) : std::nullopt;
}

template <int kPlace>
constexpr S_Kind kRadio{
    .name = "radio button",
    .make = [](int32_t id, const std::string& value) -> Element {
        constexpr int32_t kHeight = 18, kWidth = 100;
        return RadioButton(id, "Choice", value == "1").At(5, 2 + kPlace * kHeight, kWidth, kHeight);
    },
    .choose = [](Dice&, const std::string&) { return std::to_string(kPlace == 0); },
    .set = [](const std::string& value) { return RadioButton::Value(value == "1"); },
    .shown =
        [](const C_Client__Element& element) {
            return std::to_string(dynamic_cast<const I_RadioState&>(element).IsChecked());
        },
    .told = [](const S_Event& event, const std::string&) -> std::optional<std::string> {
        return event.code == COM_RB_Clicked ? std::optional(std::to_string(event.GetNumber(1))) : std::nullopt;
    },
    .attributes = 0x1000,
    .isAnswered = true,
    .isOneOfAll = true,
};

constexpr S_Kind kRadios[] = {kRadio<0>, kRadio<1>, kRadio<2>};

constexpr S_Kind kKinds[] = {
    {.name = "menu bar",
     .height = 21,
     .make = [](int32_t id, const std::string& value) -> Element { return MenuBar(id).Menu(MenuOf(value)); },
     .choose = ChooseItem,
     .set = SetItem,
     .shown = ShownItem,
     .told = ToldItem,
     .attributes = 0x6000,
     .isAnswered = true},
    {.name = "toolbar",
     .height = 22,
     .make = [](int32_t id, const std::string& value) -> Element {
         return Toolbar(id, {1, Toolbar::kGap, Toolbar::Arrow(kGroup), 3}).Menu(MenuOf(value));
     },
     .choose = ChooseItem,
     .set = SetItem,
     .shown = ShownItem,
     .told = ToldItem,
     .attributes = 0,
     .isAnswered = true},
    {.name = "radio group",
     .height = 60,
     .make = [](int32_t id, const std::string&) -> Element { return Panel(id).Framed(); },
     .parts = kRadios},
};

} // namespace

const S_Cast kBars{kKinds};

const S_Kind kRibbon{
    .name = "ribbon",
    .height = 82,
    .make = [](int32_t id, const std::string& value) -> Element { return Ribbon(id).Menu(MenuOf(value)); },
    .choose = ChooseItem,
    .set = SetItem,
    .shown = ShownItem,
    .told = ToldItem,
    .attributes = 0,
    .isAnswered = true};

} // namespace game
