// Elements in which the user chooses with a click or a letter: menu bars and toolbars, whose value is that of their
// menu, and radio buttons. The server answers each choice with the new check marks.

#include "tests/control/game/hand.h"

#include "sample/commands.h"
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

// kGroup is the id of the submenu Apples. The toolbars name it for their arrow, so it must be the
// same in the menu and there.
constexpr int32_t kItems = 3, kGroup = 10;

// The characters of a value: the item with the check mark, the greyed item, and whether the client must ask for the
// menu before it opens it.
constexpr size_t kMark = 0, kGreyed = 1, kExtent = 2;
// So "20p" means that item 2 has the check mark, nothing is greyed, and the client must ask before
// it opens the menu.
constexpr char kWholly = 'w', kPartly = 'p';

// Builds the complete menu whatever the extent says; callers pass that on themselves. The letters
// after & and the shortcut Ctrl+T are pressed by ActOnMenus, so captions and keys must change
// together.
std::vector<S_MenuItem> MenuOf(const std::string& value)
{
    const auto item = [&](int32_t id, const char* caption) {
        // Taking away '0' turns the digit into an id. No item has id 0, so a '0' marks none, and
        // the '-' from ShownItem gives -3, which matches none either.
        const MenuLook mark = id == value[kMark] - '0' ? MenuLook::Checked : MenuLook::Plain;
        const MenuLook grey = id == value[kGreyed] - '0' ? MenuLook::Greyed : MenuLook::Plain;
        return S_MenuItem(id, caption, MenuLook::WithCaption | mark | grey, id + 1);
    };
    return {{"&Apples", {item(1, "&Tart^Ctrl+T"), item(2, "&Biscuit")}, kGroup}, item(3, "&Yeast")};
}

std::string ChooseItem(Dice& dice, const std::string&)
{
    return std::to_string(1 + dice.UpTo(kItems)) + std::to_string(dice.OneIn(2) ? 0 : 1 + dice.UpTo(kItems)) +
           (dice.OneIn(3) ? kPartly : kWholly);
}

// The closure copies the value, because the fields are written after this function has returned.
S_Change SetItem(const std::string& value)
{
    return {0x4000, [value](C_Buffer& buffer) { WriteMenu(buffer, MenuOf(value), value[kExtent] == kWholly); }};
}

std::string ShownItem(const C_Client__Element& element)
{
    // Without a checked item the mark stays '-', which ChooseItem never gives, so a lost check
    // mark is noticed. The extent is merely filled in here, as WithoutExtent drops it before the
    // comparison.
    std::string value{'-', '0', kWholly};
    for (int32_t item = 1; item <= kItems; ++item) {
        const C_Client__MenuItemV700* const found = element.FindItem(kFirstMenuCommand + item);
        if (found && found->Has(C_Client__MenuItemV700::kChecked))
            value[kMark] = static_cast<char>('0' + item);
        if (found && found->Has(C_Client__MenuItemV700::kDisabled))
            value[kGreyed] = static_cast<char>('0' + item);
    }
    return value;
}

// The greyed item stays as it was. From "13p", choosing item 2 gives "23p", and a request for the
// menu gives "13w"; the board then sends the new value to the client. An empty result means that
// the event does not concern the value.
std::optional<std::string> ToldItem(const S_Event& event, const std::string& known)
{
    std::string value = known;
    if (event.code == COM_MenuItemSelected)
        value[kMark] = static_cast<char>('0' + event.GetNumber());
    else if (event.code == COM_FullEvaluateFormMenu)
        value[kExtent] = kWholly;
    else
        return {};
    return value;
}

// The menu of a form is in the head of the update, which is about the form itself.
void SetFormMenu(int32_t id, const std::string& value, int32_t, Commands& commands)
{
    constexpr int32_t kMenuGroup = 0x8;
    C_Buffer update, fields;
    WriteInt32s(update, {id, kMenuGroup});
    WriteMenu(update, MenuOf(value), value[kExtent] == kWholly);
    WriteInt32s(update, {0, 0, 0, 0}); // no other changes
    fields.WriteBlob(update);
    commands.Raw(COM_UpdateDialog, fields);
}

// When the user opens an incomplete menu, the client gets all of it. So this part of the value is not compared.
std::string WithoutExtent(const std::string& value)
{
    return value.substr(0, kExtent);
}

// The place decides the row and the first value: the buttons stand at y = 2, 20 and 38 within the
// 60 pixels of the group, and the one at place 0 starts as "1", the others as "0". The dice are
// ignored so that the group starts with exactly one button on.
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

constexpr S_Kind kBarKinds[] = {
    {.name = "menu bar",
     .height = 21,
     .make = [](int32_t id, const std::string& value) -> Element { return MenuBar(id).Menu(MenuOf(value)); },
     .choose = ChooseItem,
     .set = SetItem,
     .shown = ShownItem,
     .told = ToldItem,
     .attributes = 0x6000,
     .isAnswered = true,
     .textOf = WithoutExtent},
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
     .remark =
         [](Dice& dice, int32_t, const std::string&) {
             // The rows name ids from MenuOf. The board keeps the latest remark and repeats it
             // when it shows the form afresh.
             static const std::vector<int32_t> kChoices[] = {
                 {1, Toolbar::kGap, Toolbar::Arrow(kGroup), 3}, {3, Toolbar::Arrow(kGroup)}, {2}};
             return Toolbar::Items(dice.Pick(kChoices));
         },
     .isAnswered = true,
     .textOf = WithoutExtent},
    {.name = "radio group",
     .height = 60,
     .make = [](int32_t id, const std::string&) -> Element { return Panel(id).Framed(); },
     .parts = kRadios},
};

// The value belongs to the form itself, so there is no make: a new form gets its menu through
// dress, and answers go out through command under the id of the form.
constexpr S_Kind kFormMenu{
    .name = "menu of a window",
    .choose = ChooseItem,
    .shown = ShownItem,
    .told = ToldItem,
    .isAnswered = true,
    .textOf = WithoutExtent,
    .command = SetFormMenu,
    .dress =
        [](Form& form, const std::string& value) {
            form.Menu(MenuOf(value)).Toolbar({1, Form::kToolbarGap, 3});
            if (value[kExtent] != kWholly)
                form.MenuIsDynamic();
        },
};

std::string ActOnMenus(Dice& dice, std::span<const HWND> windows)
{
    constexpr S_Key kKeys[] = {{"Alt+A", 'A', VK_MENU}, {"Alt+Y", 'Y', VK_MENU}, {"Ctrl+T", 'T', VK_CONTROL},
                               {"F10", VK_F10},         {"Down", VK_DOWN},       {"Enter", VK_RETURN}};
    std::vector<HWND> frames;
    // Keeps top-level windows, which are their own root. The first window is skipped, so the span
    // must hold at least one.
    std::ranges::copy_if(windows.subspan(1), std::back_inserter(frames),
                         [](HWND window) { return platform::GetAncestor(window, platform::GA_ROOT) == window; });
    if (frames.empty() || dice.OneIn(2))
        return PressOneOf(dice, kKeys);
    RECT rect{};
    platform::GetWindowRect(dice.Pick(frames), &rect);
    const POINT point{rect.left + 5 + dice.UpTo(120), rect.top + 25 + dice.UpTo(50)};
    hand::Click(point);
    return "clicks on a menu or beside it, at " + std::to_string(point.x) + ", " + std::to_string(point.y);
}

} // namespace

const S_Cast kBars{kBarKinds};
// Because of ofWindows the board opens two dialogs at the start and gives them this menu, but not
// the main form. hasWindows keeps the dialogs from being modal.
const S_Cast kWindows{.hasWindows = true, .act = ActOnMenus, .ofWindows = &kFormMenu};

const S_Kind kRibbon{
    .name = "ribbon",
    .height = 82,
    .make = [](int32_t id, const std::string& value) -> Element { return Ribbon(id).Menu(MenuOf(value)); },
    .choose = ChooseItem,
    .set = SetItem,
    .shown = ShownItem,
    .told = ToldItem,
    .attributes = 0,
    .isAnswered = true,
    .textOf = WithoutExtent};

} // namespace game
