// Random orders of the server: it changes the fonts, formats, countries and pictures that its form already uses, opens
// and closes other forms, and lets the user choose from menus. What he sees and what the server hears must be the same
// as in an earlier run.

#include "tests/control/random_server.h"

#include "sample/menu.h"
#include "sample/node_pictures.h"

using namespace client;

namespace random_orders_test {

// Gives a client random orders that change what its forms use, and random context menus, and
// compares the stories with stored outcomes. The functions named Write fill the fields of one
// command; kOrders and kMenus tie them to command codes, and RandomServer picks a row, sends it
// and notes what the client sends back. Digests of the screen are added between orders and before
// the keys pressed in a menu. Fields, menu items and keys are drawn from the same Chance, so one
// more draw anywhere can shift all that follow in that seed.
constexpr int32_t kMainForm = 100, kOtherForm = 300;

// Form 300 is listed twice to be drawn more often. It is there only after a COM_CreateDialog, and
// no row creates a form 7, so orders for missing forms occur too.
int32_t AnyForm(Chance& chance)
{
    return chance.One({kMainForm, kOtherForm, kOtherForm, 7});
}

// --- What all elements share -----------------------------------------------------------------------------------------

void WriteFonts(Chance& chance, C_Buffer& fields)
{
    // Drawn once and kept, because the count that is sent must match the number of entries that
    // follow. It can be 0, which sends an empty list.
    const int count = chance.UpTo(3);
    fields.WriteInt32(count);
    for (int i = 0; i < count; ++i) {
        fields.WriteInt16(static_cast<int16_t>(chance.UpTo(4)));
        WriteAnyText(chance, fields, chance.Word("Arial 8|Arial 12B|Courier 10IU|Arial 9 A|no font|"));
    }
}

void WriteFormats(Chance& chance, C_Buffer& fields)
{
    const int count = chance.UpTo(3);
    fields.WriteInt32(count);
    for (int i = 0; i < count; ++i) {
        WriteAnyText(chance, fields, chance.Word("1dd.MM.yy|1#,##0.000|1##0 \"pieces\"|2#.0#|"));
        // The number follows its text and has 32 bits; in WriteFonts it goes before the text and
        // has 16.
        fields.WriteInt32(chance.UpTo(5));
    }
}

void WriteSeparators(Chance& chance, C_Buffer& fields)
{
    // At least one entry, unlike the fonts and formats, whose lists can be empty.
    const int count = 1 + chance.UpTo(3);
    fields.WriteInt32(count);
    for (int i = 0; i < count; ++i) {
        fields.WriteStringA(chance.Word("NDS|nts|CDS|CTS|none").c_str());
        fields.WriteInt16(static_cast<int16_t>(chance.One({49, 1, 44, 7})));
        fields.WriteStringU(sample::Text(chance.Word(",|.|'|;|")));
    }
}

void WritePictures(Chance& chance, C_Buffer& fields)
{
    constexpr int32_t kBytes = 2;
    // The second draw is made only when the arrow is chosen, so the two pictures use up a
    // different number of draws.
    const std::vector<uint8_t> png = chance.OneIn(2) ? sample::DrawEmptyBox() : sample::DrawNodeArrow(chance.OneIn(2));
    fields.WriteInt32(1);
    fields.WriteInt32(1001 + chance.UpTo(3));
    fields.WriteStringA("picture");
    fields.WriteInt32(kBytes);
    fields.WriteInt16(1);
    fields.WriteInt32(static_cast<int32_t>(png.size()));
    fields.WriteBytes(png.data(), static_cast<int64_t>(png.size()));
    // The removed ids come from the same range as the picture sent above, so one command can bring
    // picture 1001 and remove it again.
    const int removed = chance.UpTo(2);
    fields.WriteInt32(removed);
    for (int i = 0; i < removed; ++i)
        fields.WriteInt32(1001 + chance.UpTo(3));
}

// --- Forms and what is in view ---------------------------------------------------------------------------------------

void WriteForm(Chance& chance, C_Buffer& fields)
{
    // The id is the same each time, so this order can also come while a form 300 is already open.
    sample::Form form(kOtherForm, "Other");
    form.Size(200 + chance.UpTo(100), 120);
    if (chance.OneIn(3))
        form.Modal();
    form.Add(sample::MaskEdit(310, "Text").At(10, 10, 120, 21).Framed());
    form.Add(sample::PushButton(311, "&Done").At(10, 40, 80, 24));
    fields.WriteBlob(form.Write());
}

void WriteWantedView(Chance& chance, C_Buffer& fields)
{
    // The pairs of id and wish go into a buffer of their own, which is then sent as one blob.
    // There is at least one pair, and its id may belong to no element.
    C_Buffer wishes;
    for (int i = 1 + chance.UpTo(2); i > 0; --i) {
        wishes.WriteInt32(AnyElement(chance));
        wishes.WriteStringA(chance.Word("|HORIZONTAL:NO;BOTTOM:8|VERTICAL:NO|TOP:5;LEFT:3").c_str());
    }
    fields.WriteBlob(wishes);
}

// Rows with false are sent as plain commands, the others as questions. Fonts, formats and pictures
// come both ways with the same fields.
constexpr S_RandomCommand kOrders[] = {
    {COM_UpdateFontCache, WriteFonts, false},
    {COM_OOB_UpdateFontCache, WriteFonts},
    {COM_UpdateFormatCache, WriteFormats, false},
    {COM_OOB_UpdateFormatCache, WriteFormats},
    {COM_ModifyLaenderCache, WriteSeparators, false},
    {COM_UpdateGrafikCache2, WritePictures, false},
    {COM_OOB_UpdateGrafikCache2, WritePictures},
    {COM_ChangeValiditySymbols,
     [](Chance& chance, C_Buffer& fields) {
         fields.WriteInt32(1);
         fields.WriteInt32(1001 + chance.UpTo(3));
         fields.WriteInt32(0);
     },
     false},
    {COM_UpdateDefaultComboboxIcon,
     [](Chance& chance, C_Buffer& fields) {
         fields.WriteInt32(chance.One({1001, 1002, -1}));
     },
     false},
    {COM_CreateDialog, WriteForm, false},
    {COM_OOB_CloseDialog,
     [](Chance& chance, C_Buffer& fields) {
         // The main form isn't among the choices, so that this order doesn't take it away from the
         // orders after it.
         fields.WriteInt32(chance.One({kOtherForm, 7}));
     }},
    {COM_Msk_OOB_FWinToTop, [](Chance& chance, C_Buffer& fields) { fields.WriteInt32(AnyForm(chance)); }},
    {COM_OOB_FormSnapshot, [](Chance& chance, C_Buffer& fields) { fields.WriteInt32(AnyForm(chance)); }},
    {COM_EnsureVisible, WriteWantedView, false},
    {COM_SetSplitterTreeLayout,
     [](Chance& chance, C_Buffer& fields) {
         C_StringListA layouts;
         layouts.Add(chance.Word("100=L:300x100x195;|L:149x100x195;|T:149x50x145;L:-1x-1x-1;|x").c_str());
         fields.WriteStringArrayA(layouts);
     },
     false},
    {COM_DebuggerBreak, [](Chance&, C_Buffer&) {}, false},
    {COM_DebuggerRun, [](Chance&, C_Buffer&) {}, false},
    {COM_OOB_StartDebugger,
     [](Chance& chance, C_Buffer& fields) { fields.WriteStringA(chance.Word("-debug|-a \"b c\"|").c_str()); }},
};

TEST(RandomOrders, ChangeWhatTheUserSees)
{
    for (uint32_t seed = 1; seed <= 40; ++seed) {
        const TestStage stage(true);
        RandomServer server(seed);
        for (int i = 0; i < 15; ++i) {
            server.SayOneOf(kOrders);
            // True for i = 2, 5, 8, 11 and 14: five digests in 15 orders, the last one after the
            // last order.
            if (i % 3 == 2)
                server.TellScreen();
        }
        ExpectOutcome("control/outcomes.txt", "orders " + std::to_string(seed), server.GetStory());
    }
}

// --- Menus at the mouse ----------------------------------------------------------------------------------------------

std::vector<sample::S_MenuItem> AnyItems(Chance& chance, int depth)
{
    using sample::MenuLook;
    std::vector<sample::S_MenuItem> items;
    for (int i = 1 + chance.UpTo(5); i > 0; --i) {
        const std::string text = chance.Word("&Open|&Save^Ctrl+S|&Delete|Several words|&Open");
        // The depth is tested first, so at depth 2 nothing is drawn and no submenu is made.
        // Beginning at 0, a menu has at most three levels.
        if (depth < 2 && chance.OneIn(4))
            items.emplace_back(text, AnyItems(chance, depth + 1));
        else
            items.emplace_back(1 + chance.UpTo(90), text,
                               chance.One({MenuLook::Plain, MenuLook::Plain, MenuLook::Checked, MenuLook::Greyed,
                                           MenuLook::Separator}),
                               chance.One({-1, -1, 1001}));
    }
    // The ids drawn above end at 91 at most, so 99 can't be mistaken for another item. Submenus
    // get this item too.
    items.emplace_back(99, "&Close"); // a menu with only separators doesn't open
    return items;
}

// A table with a single row, so that SayOneOf can send it like the others.
constexpr S_RandomCommand kMenus[] = {{COM_OOB_PopupContextMenu, [](Chance& chance, C_Buffer& fields) {
                                           sample::WriteMenuItems(fields, AnyItems(chance, 0));
                                       }}};

TEST(RandomOrders, LetTheUserChooseFromMenus)
{
    // O, S and D are the letters marked with an ampersand in the texts of AnyItems. Down is listed
    // twice to be drawn more often.
    constexpr int kKeys[] = {VK_DOWN, VK_DOWN, VK_UP, VK_RIGHT, VK_LEFT, VK_RETURN, VK_ESCAPE, 'O', 'S', 'D'};
    for (uint32_t seed = 1; seed <= 40; ++seed) {
        if (seed % 5 == 0) // an older server, whose menus have other fields
            continue;
        const TestStage stage(true);
        RandomServer server(seed);
        for (int menu = 0; menu < 3; ++menu) {
            // Set before the command is sent, because SayOneOf also runs the client, and the keys
            // are needed while the menu is open.
            platform::Answers().MenuPart([&server, &kKeys] {
                for (int i = 0; i < 5; ++i) {
                    // Taken before the key, so the story shows the menu that the key acts on.
                    server.TellScreen();
                    const int key = server.GetChance().One(kKeys);
                    server.Tell("key " + std::to_string(key));
                    Screen().Key(key);
                }
                // One Escape for each of the three levels that can be open, so that no menu stays
                // open after the random keys.
                Screen().Key(VK_ESCAPE).Key(VK_ESCAPE).Key(VK_ESCAPE);
            });
            server.SayOneOf(kMenus);
        }
        ExpectOutcome("control/outcomes.txt", "menus " + std::to_string(seed), server.GetStory());
    }
}

} // namespace random_orders_test
