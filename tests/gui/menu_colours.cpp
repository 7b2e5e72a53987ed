// The colours that a server chooses for menus, and the texts of their items.

#include "gui/bitmap_menu.h"

#include "platform/testing/screen.h"

#include <gtest/gtest.h>

using namespace client;

namespace {

TEST(MenuColours, ComeFromTheServersSetting)
{
    using P = S_MenuPalette;
    struct
    {
        const char* setting;
        COLORREF P::*entry;
        COLORREF colour;
    } cases[] = {
        {"", &P::text, 0x000000},
        {"", &P::separator, 0xB2B2B2}, // darker than the background
        {"00112233", &P::text, 0x112233},
        {"FC000000;00445566;FFFFFFFF;00778899", &P::text, 0x000000},
        {"FC000000;00445566;FFFFFFFF;00778899", &P::disabledText, 0x445566},
        {"FC000000;00445566;FFFFFFFF;00778899", &P::background, 0xFFFFFF},
        {"FC000000;00445566;FFFFFFFF;00778899", &P::checkFrame, 0x778899},
        {";;;;00808080", &P::selectedFill, 0x808080},
        {";;;;00808080", &P::checkFill, 0x333333}, // a box of its own now
        {";;;;;;00ABCDEF", &P::separator, 0xABCDEF},
    };
    for (const auto& [setting, entry, colour] : cases)
        EXPECT_EQ(P::FromSetting(setting).*entry, colour) << setting;
}

TEST(MenuItems, HoldCaptionShortcutAndMnemonic)
{
    TestStage stage;
    C_Gui__BmpMenuItemList items;
    C_Gui__BmpMenu menu(items);
    struct
    {
        const char16_t* text;
        const char16_t* caption;
        const char16_t* accelerator;
        char16_t mnemonic;
    } cases[] = {
        {u"&Save^Ctrl+S", u"&Save", u"Ctrl+S", u's'},
        {u"Plain", u"Plain", u"", 0},
        {u"A^B^C&", u"A", u"B^C&", 0},
        {u"Last&", u"Last&", u"", 0},
    };
    for (const auto& [text, caption, accelerator, mnemonic] : cases) {
        const C_Gui__BmpMenuItem item(1, text, nullptr, menu);
        EXPECT_EQ(item.caption, caption);
        EXPECT_EQ(item.accelerator, accelerator);
        EXPECT_EQ(item.GetMnemonic(), mnemonic);
    }
}

} // namespace
