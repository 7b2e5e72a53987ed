// The colours that a server sets for menus, and how menu items are drawn.

#include "gui/bitmap_menu.h"
#include "gui/menu_windows.h"

#include "graphics/drawing/fonts.h"
#include "graphics/drawing/snapshot.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

#include <climits>

using namespace client;

namespace {

// Checks how a setting text becomes a palette, how an item's text is split and found again, and
// what the menu classes draw. The drawing tests need no open menu: they fill in the structures
// that Windows would send with WM_MEASUREITEM and WM_DRAWITEM, let the menu draw into a snapshot
// and examine its pixels. FindInk reduces such a picture to the bounds of its dark pixels. The
// items are listed in a C_Gui__BmpMenuItemList, which has to exist before the menu that is built
// on it.
TEST(MenuColours, ComeFromTheServersSetting)
{
    using P = S_MenuPalette;
    struct
    {
        const char* setting;
        // A pointer to a member, so that one table can check different colours of the palette.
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
        {";;;;00808080", &P::checkFill, 0x333333}, // the check mark now has a box of its own
        {";;;;;;00ABCDEF", &P::separator, 0xABCDEF},
    };
    // Places in the setting are separated by semicolons, and an empty one is skipped:
    // ";;;;00808080" sets the fifth colour, selectedFill. Of eight digits the last six count, so
    // "00112233" gives 0x112233.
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
        {u"Save && &Close", u"Save && &Close", u"", u'c'},
    };
    for (const auto& [text, caption, accelerator, mnemonic] : cases) {
        // The first ^ ends the caption, and later ones belong to the shortcut: "A^B^C&" gives "A"
        // and "B^C&". The mnemonic is looked for in the caption alone and is given in lower case.
        // A double ampersand is no mnemonic, nor is one at the end.
        const C_Gui__BmpMenuItem item(1, text, nullptr, menu);
        EXPECT_EQ(item.caption, caption);
        EXPECT_EQ(item.accelerator, accelerator);
        EXPECT_EQ(item.GetMnemonic(), mnemonic);
    }
}

TEST(MenuItems, AreFoundByTheirCaptions)
{
    TestStage stage;
    C_Gui__BmpMenuItemList items;
    C_Gui__BmpMenu menu(items);
    auto* file = items.InsertSorted(new C_Gui__BmpMenuItem(1, u"&File", nullptr, menu));
    // The third argument is the item above, which makes this one File > Save.
    auto* save = items.InsertSorted(new C_Gui__BmpMenuItem(2, u"&Save^Ctrl+S", file, menu));
    const auto find = [&](std::vector<C_StringU> path) { return items.FindByPath(path); };
    EXPECT_EQ(find({u"File", u"Save"}), save);
    EXPECT_EQ(find({u"&file", u"&save"}), save);
    EXPECT_EQ(find({u"File"}), file);
    // A path must begin at the top and match at each level. "Save" alone fails because it lies
    // below File, and an empty path finds nothing.
    for (const std::vector<C_StringU>& path :
         {std::vector<C_StringU>{u"File", u"Open"}, {u"Edit", u"Save"}, {u"Save"}, {u"Bar", u"File", u"Save"}, {}})
        EXPECT_EQ(find(path), nullptr) << path.size();
}

// The bounds of the black text.
struct S_Ink
{
    // The start values lose against the first dark pixel. If there is none, bottom stays -1, which
    // the tests read as "nothing drawn".
    int top = INT_MAX, bottom = -1, left = INT_MAX;
};

S_Ink FindInk(HDC dc, const RECT& rect)
{
    const auto isDark = [](COLORREF colour) {
        // All three channels must be below 0x70, so the greys and the strong colours of a menu are
        // not taken for text.
        constexpr int kDark = 0x70;
        return GetRValue(colour) < kDark && GetGValue(colour) < kDark && GetBValue(colour) < kDark;
    };
    S_Ink ink;
    // Rows are read downwards, so the y of the latest dark pixel is already the bottom and needs
    // no std::max.
    for (int y = rect.top; y < rect.bottom; ++y)
        for (int x = rect.left; x < rect.right; ++x)
            if (isDark(GetPixel(dc, x, y)))
                ink = {std::min(ink.top, y), y, std::min(ink.left, x)};
    return ink;
}

TEST(MenuLooks, DrawTheirEntries)
{
    TestStage stage;
    // The default palette is set first, because the pixels are compared with a default
    // S_MenuPalette below.
    SetMenuPalette({});
    PrepareMenuWindows(GetMenuPalette());
    const S_MenuPalette palette;
    using Make = std::unique_ptr<C_Gui__BmpMenuBase> (*)(C_Gui__BmpMenuItemList&);
    const struct
    {
        const char* look;
        Make make;
        // The least height of an item, then the first x where text may begin, then whether a
        // description is drawn.
        int lowest;
        int column;
        bool describes;
    } cases[] = {
        {"small",
         [](auto& items) -> std::unique_ptr<C_Gui__BmpMenuBase> { return std::make_unique<C_Gui__BmpMenu>(items); }, 18,
         22, false},
        {"large",
         [](auto& items) -> std::unique_ptr<C_Gui__BmpMenuBase> {
             return std::make_unique<C_Gui__BmpMenuC164463>(items);
         },
         48, 48, true},
        {"spacious",
         [](auto& items) -> std::unique_ptr<C_Gui__BmpMenuBase> {
             return std::make_unique<C_Gui__BmpMenuC263391>(items);
         },
         30, 28, false},
    };
    for (const auto& [look, make, lowest, column, describes] : cases) {
        SCOPED_TRACE(look);
        C_Gui__BmpMenuItemList items;
        const std::unique_ptr<C_Gui__BmpMenuBase> menu = make(items);
        menu->CreatePopupMenu();
        auto* item = items.InsertSorted(new C_Gui__BmpMenuItem(1, u"&HHH^Ctrl+H", nullptr, *menu));
        item->description = u"HHH HHH";
        menu->AppendItem(*item, 1);
        MEASUREITEMSTRUCT size{};
        size.CtlType = ODT_MENU;
        // The same number under which the item was appended. It is how the menu is told which item
        // is meant.
        size.itemID = size.itemData = 1;
        menu->MeasureItem(size);
        EXPECT_GE(static_cast<int>(size.itemHeight), lowest);

        C_Gui__Snapshot picture(static_cast<int32_t>(size.itemWidth), static_cast<int32_t>(size.itemHeight));
        const HDC dc = picture;
        DRAWITEMSTRUCT entry{};
        entry.CtlType = ODT_MENU;
        entry.itemID = entry.itemData = 1;
        entry.hDC = dc;
        entry.rcItem = {0, 0, static_cast<LONG>(size.itemWidth), static_cast<LONG>(size.itemHeight)};
        menu->DrawItem(entry);
        // This pixel lies in the column for images, left of the text.
        EXPECT_EQ(GetPixel(dc, 2, 2), palette.imageColumn);
        const S_Ink ink = FindInk(dc, entry.rcItem);
        EXPECT_GE(ink.left, column);
        // One line of text stays within 20 pixels, while a caption with a description below it
        // takes more.
        EXPECT_EQ(ink.bottom - ink.top > 20, describes) << "a text below the caption";
        // Draws over the first picture without clearing it. The selected item must therefore cover
        // its whole area, and a bottom of -1 shows that no black text is left.
        entry.itemState = ODS_SELECTED | ODS_DISABLED;
        menu->DrawItem(entry);
        EXPECT_EQ(GetPixel(dc, 2, 2), palette.selectedFill);
        EXPECT_EQ(FindInk(dc, entry.rcItem).bottom, -1);
    }
}

TEST(MenuLooks, WriteShortcutsInTheFontOfTheMenu)
{
    TestStage stage;
    C_Gui__BmpMenuItemList items;
    C_Gui__BmpMenuC263391 menu(items);
    menu.CreatePopupMenu();
    // The caption is empty and the shortcut is "H", so all ink that is found belongs to the
    // shortcut.
    menu.AppendItem(*items.InsertSorted(new C_Gui__BmpMenuItem(1, u"^H", nullptr, menu)), 1);
    C_Gui__Snapshot picture(200, 60);
    DRAWITEMSTRUCT entry{};
    entry.CtlType = ODT_MENU;
    entry.itemID = entry.itemData = 1;
    entry.hDC = picture;
    entry.rcItem = {0, 0, 200, 60};
    SelectObject(entry.hDC, C_Font("Arial", 24).GetFont()); // captions have a font of their own
    menu.DrawItem(entry);
    const S_Ink ink = FindInk(entry.hDC, entry.rcItem);
    // Only the large font selected above gives an H of this height, so the shortcut must have used
    // the font of the device context.
    EXPECT_GT(ink.bottom - ink.top, 18);
}

} // namespace
