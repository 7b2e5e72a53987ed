// The user sees what state a control is in.
#include "draw_canvas.h"

#include "platform/controls/button.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/controls.h"
#include "platform/controls/date_picker.h"
#include "platform/controls/edit.h"
#include "platform/controls/image_list.h"
#include "platform/controls/list_box.h"
#include "platform/controls/scroll_bar.h"
#include "platform/controls/static.h"
#include "platform/controls/tab.h"
#include "platform/controls/toolbar.h"
#include "platform/controls/up_down.h"
#include "platform/draw/icons.h"
#include "platform/testing/screen.h"
#include "platform/window/input.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"
#include "platform/window/scrolling.h"
#include "tests/different_pictures.h"

#include <gtest/gtest.h>

#include <functional>

namespace platform::looks_test {
namespace {

// One row of a table for ExpectDifferentPictures, which creates a control of this kind and style,
// fills it, runs the action and takes its picture. The defaults let a row stop after the kind; a
// row that needs only another text or height passes {} for the action. The "&" in the default text
// marks the access key, so the picture can show that too.
struct Look
{
    const char* what;
    const WCHAR* kind;
    DWORD style = 0;
    std::function<void(HWND)> act = {};
    const char16_t* text = u"One &two";
    int height = 60;
};

void Hover(HWND control)
{
    Screen().Move(control);
}
// The button stays down, because the picture is taken after this returns. ExpectDifferentPictures
// lets it go afterwards.
void Press(HWND control)
{
    Screen().Move(control).Press();
}
void Focus(HWND control)
{
    SetFocus(control);
}
void Disable(HWND control)
{
    EnableWindow(control, FALSE);
}
// Sends nothing yet, but returns an action for a row. The parameters are copied, so anything that
// lParam points to must live until the row is run. Tell(WM_SETTEXT) passes no text at all, which
// empties the control.
std::function<void(HWND)> Tell(UINT message, WPARAM wParam = 0, LPARAM lParam = 0)
{
    return [=](HWND control) { SendMessage(control, message, wParam, lParam); };
}
// Lists, tabs and toolbars get three items, and scroll bars something to scroll.
void Fill(HWND control)
{
    const char16_t* const texts[] = {u"First", u"Second", u"Third"};
    for (const WCHAR* text : texts) {
        // Fill does not ask which kind of control it has. It sends the messages of all kinds and
        // relies on a control to pass over those it does not know.
        for (const UINT message : {LB_ADDSTRING, CB_ADDSTRING})
            SendMessage(control, message, 0, reinterpret_cast<LPARAM>(text));
        TCITEM tab;
        tab.mask = TCIF_TEXT;
        // The structure also serves to fetch texts, so its pointer is not const. Inserting only
        // reads from it.
        tab.pszText = const_cast<WCHAR*>(text);
        // A place beyond the last tab means the end, so the tabs keep the order of the texts.
        SendMessage(control, TCM_INSERTITEM, 9, reinterpret_cast<LPARAM>(&tab));
    }
    // A check button, a gap and a button with a drop-down arrow. The commands 11 and 12 are those
    // that the toolbar rows use to check a button or switch it off.
    const TBBUTTON buttons[] = {{0, 11, TBSTATE_ENABLED, TBSTYLE_CHECK, 0, nullptr},
                                {0, 0, 0, TBSTYLE_SEP, 0, nullptr},
                                {0, 12, TBSTATE_ENABLED, TBSTYLE_DROPDOWN, 0, u"Go"}};
    SendMessage(control, TB_ADDBUTTONS, 3, reinterpret_cast<LPARAM>(buttons));
    SCROLLINFO info;
    // Only the range and the page are taken from the structure; the position is not touched.
    info.fMask = SIF_RANGE | SIF_PAGE;
    info.nMax = 9;
    // A page of 5 in a range that ends at 9 lets the position go up to 9 - 5 + 1 = 5, so the row
    // "moved" can set 3.
    info.nPage = 5;
    SendMessage(control, SBM_SETSCROLLINFO, TRUE, reinterpret_cast<LPARAM>(&info));
    SendMessage(control, UDM_SETRANGE32, 0, 9);
}

// All rows share one stage, one parent and one set of pictures, and each control stands alone at
// the same place with the same width. Only the row itself can thus make a picture differ. The
// pictures of one call are held against each other, not against those of other tests, so labels
// need to be unique only within a table.
void ExpectDifferentPictures(const std::vector<Look>& looks)
{
    // The stage comes before anything that needs a screen and, being declared first, is the last
    // to go.
    const TestStage stage;
    RegisterControls();
    const HWND parent = CreateWindow(u"#32770", u"", WS_POPUP | WS_VISIBLE, 0, 0, 300, 200, 0, 0, 0, nullptr);
    DifferentPictures pictures;
    for (const Look& look : looks) {
        const HWND control = CreateWindow(look.kind, look.text, WS_CHILD | WS_VISIBLE | look.style, 10, 10, 120,
                                          look.height, parent, 5, 0, nullptr);
        Fill(control);
        // Lets the new control settle before the action, so that the mouse and the keys meet a
        // finished window.
        Screen().Run();
        // Rows without an action hold an empty function, and calling that would throw.
        if (look.act)
            look.act(control);
        pictures.Take(look.what, control);
        // Undoes what Press and Hover leave behind. The last pixel of the parent is outside the
        // control, so the next one is not created under the mouse or with the button held.
        Screen().Release().Move(POINT{299, 199});
        DestroyWindow(control);
        Screen().Run();
    }
}

TEST(Looks, ButtonsShowTheirState)
{
    // Push buttons and check boxes go through the same states, since a check box shows them on its
    // box as well as on its text. The three-state style is needed for "perhaps", because only it
    // knows the indeterminate value. The long text is wider than the control, so cutting it and
    // breaking it into lines give different results.
    ExpectDifferentPictures({
        {"a button", WC_BUTTON},
        {"under the mouse", WC_BUTTON, 0, Hover},
        {"pressed", WC_BUTTON, 0, Press},
        {"with the focus", WC_BUTTON, 0, Focus},
        {"disabled", WC_BUTTON, 0, Disable},
        {"the default", WC_BUTTON, BS_DEFPUSHBUTTON},
        {"flat", WC_BUTTON, BS_FLAT},
        {"without a text", WC_BUTTON, 0, Tell(WM_SETTEXT)},
        {"a check box", WC_BUTTON, BS_AUTOCHECKBOX},
        {"its box under the mouse", WC_BUTTON, BS_AUTOCHECKBOX, Hover},
        {"its box pressed", WC_BUTTON, BS_AUTOCHECKBOX, Press},
        {"its box with the focus", WC_BUTTON, BS_AUTOCHECKBOX, Focus},
        {"its box disabled", WC_BUTTON, BS_AUTOCHECKBOX, Disable},
        {"chosen", WC_BUTTON, BS_AUTOCHECKBOX, Tell(BM_SETCHECK, BST_CHECKED)},
        {"perhaps", WC_BUTTON, BS_AUTO3STATE, Tell(BM_SETCHECK, BST_INDETERMINATE)},
        {"a radio button", WC_BUTTON, BS_AUTORADIOBUTTON},
        {"the chosen one", WC_BUTTON, BS_AUTORADIOBUTTON, Tell(BM_SETCHECK, BST_CHECKED)},
        {"text before the box", WC_BUTTON, BS_AUTOCHECKBOX | BS_LEFTTEXT},
        {"at the top", WC_BUTTON, BS_AUTOCHECKBOX | BS_TOP},
        {"at the bottom", WC_BUTTON, BS_AUTOCHECKBOX | BS_BOTTOM},
        {"at the bottom with the focus", WC_BUTTON, BS_AUTOCHECKBOX | BS_BOTTOM, Focus},
        {"at the right", WC_BUTTON, BS_AUTOCHECKBOX | BS_RIGHT},
        {"a long text", WC_BUTTON, BS_AUTOCHECKBOX, {}, u"One two three four five six seven"},
        {"in several lines", WC_BUTTON, BS_AUTOCHECKBOX | BS_MULTILINE, {}, u"One two three four five six seven"},
        {"a group", WC_BUTTON, BS_GROUPBOX},
        {"a group without a name", WC_BUTTON, BS_GROUPBOX, {}, u""},
    });
}

TEST(Looks, ListsShowTheChoice)
{
    // The focus comes first, because keys go to the window that has it. F4 then opens the list.
    const auto open = [](HWND control) {
        SetFocus(control);
        Screen().Key(VK_F4);
    };
    // The same choice is made by a message and by a click, since a click also brings the focus and
    // so looks different. The combo box rows appear in both styles: one has a field to type in,
    // the other is a single area that reacts to the mouse as a whole.
    ExpectDifferentPictures({
        {"a list", WC_LISTBOX},
        {"with the focus", WC_LISTBOX, 0, Focus},
        {"disabled", WC_LISTBOX, 0, Disable},
        {"with a choice", WC_LISTBOX, 0, Tell(LB_SETCURSEL, 1)},
        {"another one", WC_LISTBOX, 0, Tell(LB_SETCURSEL, 2)},
        {"chosen by a click", WC_LISTBOX, 0,
         [](HWND list) {
             Screen().Click(OnScreen(list, {5, 5}));
         }},
        {"one item less", WC_LISTBOX, 0, Tell(LB_DELETESTRING, 1)},
        {"empty", WC_LISTBOX, 0, Tell(LB_RESETCONTENT)},
        {"empty with the focus", WC_LISTBOX, 0,
         [](HWND list) {
             // The focus is given while there are still items. Once they are gone, the list has to
             // show it without an item to draw it on.
             SetFocus(list);
             SendMessage(list, LB_RESETCONTENT, 0, 0);
         }},
        {"several", WC_LISTBOX, LBS_MULTIPLESEL, Tell(LB_SETSEL, TRUE, -1)},
        {"two chosen by clicks", WC_LISTBOX, LBS_EXTENDEDSEL,
         [](HWND list) {
             // The wait keeps the two clicks from becoming a double click. With Control held, the
             // second one adds an item instead of replacing the first choice.
             Screen().Click(OnScreen(list, {5, 5})).Wait(1000).HoldKey(VK_CONTROL);
             // 32 pixels below the first click, so it meets another item. The key is let go at
             // once, or it would still be held for the rows that follow.
             Screen().Click(OnScreen(list, {5, 37})).LetKeyGo(VK_CONTROL);
         }},
        {"higher lines", WC_LISTBOX, 0, Tell(LB_SETITEMHEIGHT, 0, 25)},
        {"a field with a list", WC_COMBOBOX, CBS_DROPDOWN},
        {"with a text", WC_COMBOBOX, CBS_DROPDOWN, Tell(CB_SETCURSEL, 1)},
        {"its arrow under the mouse", WC_COMBOBOX, CBS_DROPDOWN,
         [](HWND field) {
             // The control is 120 pixels wide, so x = 115 is on the arrow at its right end and not
             // on the text.
             Screen().Move(OnScreen(field, {115, 10}));
         }},
        {"the field with the focus", WC_COMBOBOX, CBS_DROPDOWN, Focus},
        {"the field disabled", WC_COMBOBOX, CBS_DROPDOWN, Disable},
        {"a list that drops down", WC_COMBOBOX, CBS_DROPDOWNLIST},
        {"with its choice", WC_COMBOBOX, CBS_DROPDOWNLIST, Tell(CB_SETCURSEL, 1)},
        {"under the mouse", WC_COMBOBOX, CBS_DROPDOWNLIST, Hover},
        {"closed with the focus", WC_COMBOBOX, CBS_DROPDOWNLIST, Focus},
        {"open", WC_COMBOBOX, CBS_DROPDOWNLIST, open},
        {"closed and disabled", WC_COMBOBOX, CBS_DROPDOWNLIST, Disable},
    });
}

TEST(Looks, TabsToolbarsAndArrowsShowWhatCanBePressed)
{
    // (10, 10) meets the first button of a toolbar. In a pair of arrows it meets the upper one, or
    // the left one if they stand side by side.
    const auto under = [](HWND bar) { Screen().Move(OnScreen(bar, {10, 10})); };
    // As with Press, the button stays down until the picture is taken.
    const auto down = [](HWND bar) { Screen().Move(OnScreen(bar, {10, 10})).Press(); };
    // A state of 0 lacks TBSTATE_ENABLED and so switches a button off; this is done to the one
    // without a text and to the one with it. An index of -1 takes the choice away from all tabs.
    // Bars that lie get a height of 17, while the one that stands keeps the default of 60.
    ExpectDifferentPictures({
        {"tabs", WC_TABCONTROL},
        {"another tab", WC_TABCONTROL, 0, Tell(TCM_SETCURSEL, 1)},
        {"no tab chosen", WC_TABCONTROL, 0, Tell(TCM_SETCURSEL, static_cast<WPARAM>(-1))},
        {"a tab under the mouse", WC_TABCONTROL, 0,
         [](HWND tabs) {
             Screen().Move(OnScreen(tabs, {60, 10}));
         }},
        {"tabs with the focus", WC_TABCONTROL, 0, Focus},
        {"tabs disabled", WC_TABCONTROL, 0, Disable},
        {"tabs at the bottom", WC_TABCONTROL, TCS_BOTTOM},
        {"tabs in rows", WC_TABCONTROL, TCS_MULTILINE},
        {"no tabs", WC_TABCONTROL, 0, Tell(TCM_DELETEALLITEMS)},
        {"a toolbar", TOOLBARCLASSNAME},
        {"flat", TOOLBARCLASSNAME, TBSTYLE_FLAT},
        {"texts beside", TOOLBARCLASSNAME, TBSTYLE_LIST},
        {"a button under the mouse", TOOLBARCLASSNAME, 0, under},
        {"pressed", TOOLBARCLASSNAME, 0, down},
        {"checked", TOOLBARCLASSNAME, TBSTYLE_FLAT, Tell(TB_CHECKBUTTON, 11, TRUE)},
        {"switched off", TOOLBARCLASSNAME, 0, Tell(TB_SETSTATE, 11, 0)},
        {"text switched off", TOOLBARCLASSNAME, 0, Tell(TB_SETSTATE, 12, 0)},
        {"with arrows", TOOLBARCLASSNAME, 0, Tell(TB_SETEXTENDEDSTYLE, 0, TBSTYLE_EX_DRAWDDARROWS)},
        {"arrows", UPDOWN_CLASS},
        {"the upper one pressed", UPDOWN_CLASS, 0, down},
        {"the lower one pressed", UPDOWN_CLASS, 0,
         [](HWND arrows) {
             // The control is 60 pixels high, so y = 50 is in the lower half.
             Screen().Move(OnScreen(arrows, {10, 50})).Press();
         }},
        {"arrows disabled", UPDOWN_CLASS, 0, Disable},
        {"arrows side by side", UPDOWN_CLASS, UDS_HORZ},
        {"the left one pressed", UPDOWN_CLASS, UDS_HORZ, down},
        {"a bar", WC_SCROLLBAR, 0, {}, u"", 17},
        {"a bar that stands", WC_SCROLLBAR, SBS_VERT},
        {"a bar with the focus", WC_SCROLLBAR, 0, Focus, u"", 17},
        {"a bar disabled", WC_SCROLLBAR, 0, Disable, u"", 17},
        {"moved", WC_SCROLLBAR, 0, [](HWND bar) { SetScrollPos(bar, SB_CTL, 3, TRUE); }, u"", 17},
    });
}

TEST(Looks, TextsAndDatesShowWhatIsSelected)
{
    // A field hides its selection while it lacks the focus, unless it has ES_NOHIDESEL. So the
    // focus is set here, while the rows with several lines use that style and need none.
    const auto select = [](HWND edit) {
        SetFocus(edit);
        SendMessage(edit, EM_SETSEL, 1, 3);
    };
    // The returned action holds only the pointer, which is enough for literals. The focus has to
    // be set first for the typing to arrive.
    const auto type = [](const char16_t* text) {
        return [=](HWND field) {
            SetFocus(field);
            Screen().Type(text);
        };
    };
    // "One", the tab and "two" take places 0 to 6, and the line end 7 and 8. A selection from 4 to
    // 9 therefore includes the line end, while one from 4 to 7 stops before it, and the two must
    // look different.
    constexpr char16_t kLong[] = u"One\ttwo\r\nthree";
    // The typed dates build on each other: "3" leaves the day unfinished, "3." goes on to the
    // month, and "3.?" adds a character that is no part of a date.
    ExpectDifferentPictures({
        {"a field", WC_EDIT},
        {"with a border", WC_EDIT, WS_BORDER},
        {"a selection", WC_EDIT, 0, select},
        {"read-only", WC_EDIT, ES_READONLY},
        {"disabled", WC_EDIT, 0, Disable},
        {"in the middle", WC_EDIT, ES_CENTER},
        {"at the right", WC_EDIT, ES_RIGHT},
        {"more room at the left", WC_EDIT, 0, Tell(EM_SETMARGINS, EC_LEFTMARGIN, 20)},
        {"secret", WC_EDIT, ES_PASSWORD},
        {"secret with another mark", WC_EDIT, ES_PASSWORD, Tell(EM_SETPASSWORDCHAR, u'#')},
        {"several lines", WC_EDIT, ES_MULTILINE, {}, kLong},
        {"a selected line end", WC_EDIT, ES_MULTILINE | ES_NOHIDESEL, Tell(EM_SETSEL, 4, 9), kLong},
        {"no line end selected", WC_EDIT, ES_MULTILINE | ES_NOHIDESEL, Tell(EM_SETSEL, 4, 7), kLong},
        {"a date", DATETIMEPICK_CLASS},
        {"its day selected", DATETIMEPICK_CLASS, 0, Focus},
        {"a typed digit", DATETIMEPICK_CLASS, 0, type(u"3")},
        {"its month selected", DATETIMEPICK_CLASS, 0, type(u"3.")},
        {"a slip", DATETIMEPICK_CLASS, 0, type(u"3.?")},
        {"a date with arrows", DATETIMEPICK_CLASS, DTS_UPDOWN},
        {"a date disabled", DATETIMEPICK_CLASS, 0, Disable},
        {"no date", DATETIMEPICK_CLASS, 0, Tell(DTM_SETSYSTEMTIME, GDT_NONE)},
        {"no date with the focus", DATETIMEPICK_CLASS, 0,
         [](HWND field) {
             // The date is removed before the focus comes, so the picture shows the focus on a
             // field without a date.
             SendMessage(field, DTM_SETSYSTEMTIME, GDT_NONE, 0);
             SetFocus(field);
         }},
    });
}

TEST(Looks, LabelsAreDrawnAsTheirStyleSays)
{
    // Holds an access key, a tab and more text than fits into 120 pixels, so that the styles for
    // marks, line breaks and dots all have something to act on.
    constexpr char16_t kLong[] = u"One &two\tthree four five six";
    // A vector with a name, because the rows for frames and lines are added below.
    std::vector<Look> looks = {
        {"a label", WC_STATIC, 0, {}, kLong},
        {"in the middle", WC_STATIC, SS_CENTER, {}, kLong},
        {"at the right", WC_STATIC, SS_RIGHT, {}, kLong},
        {"as it is", WC_STATIC, SS_SIMPLE, {}, kLong},
        {"in one line", WC_STATIC, SS_LEFTNOWORDWRAP, {}, kLong},
        {"half way down", WC_STATIC, SS_CENTERIMAGE, {}, kLong},
        {"cut with dots", WC_STATIC, SS_ENDELLIPSIS, {}, kLong},
        {"with its mark", WC_STATIC, SS_NOPREFIX, {}, kLong},
        {"disabled", WC_STATIC, 0, Disable, kLong},
        {"without a text", WC_STATIC, 0, {}, u""},
        {"an icon", WC_STATIC, SS_ICON, Tell(STM_SETICON, static_cast<WPARAM>(LoadIcon(0, IDI_QUESTION)))},
        {"an icon in the middle", WC_STATIC, SS_ICON | SS_CENTERIMAGE,
         Tell(STM_SETICON, static_cast<WPARAM>(LoadIcon(0, IDI_QUESTION)))},
        {"a picture", WC_STATIC, SS_BITMAP,
         [](HWND label) {
             // The picture is handed over with the same message as the icons; the style SS_BITMAP
             // tells the label what the handle stands for.
             SendMessage(label, STM_SETICON, static_cast<WPARAM>(CreateBitmap(20, 20, 1, 32, nullptr)), 0);
         }},
    };
    // Only the first entry names its type, and the others in braces take it over. These styles
    // draw shapes, so their rows need neither an action nor a text of their own.
    for (const auto& [what, style] : {std::pair("a black one", SS_BLACKRECT),
                                      {"a grey one", SS_GRAYRECT},
                                      {"a white one", SS_WHITERECT},
                                      {"a black frame", SS_BLACKFRAME},
                                      {"a grey frame", SS_GRAYFRAME},
                                      {"a white frame", SS_WHITEFRAME},
                                      {"a line across", SS_ETCHEDHORZ},
                                      {"a line down", SS_ETCHEDVERT},
                                      {"a thin frame", SS_ETCHEDFRAME}})
        looks.push_back({what, WC_STATIC, style});
    ExpectDifferentPictures(looks);
}

TEST(Looks, ControlsFillTheirNewSize)
{
    // Goes from 120 by 60 to 150 by 50, so one side grows while the other shrinks. The flags keep
    // the place and the order of the windows. It runs after the control has settled at its first
    // size, so the picture shows whether the parts inside followed the change.
    const auto widen = [](HWND control) { SetWindowPos(control, 0, 0, 0, 150, 50, SWP_NOMOVE | SWP_NOZORDER); };
    // Rows with content at the right or in the middle, such as the centred label and the field
    // with ES_RIGHT, have to move it and not just paint the added area.
    ExpectDifferentPictures({
        {"a button", WC_BUTTON, 0, widen},
        {"a label", WC_STATIC, SS_CENTER, widen},
        {"a field", WC_EDIT, ES_RIGHT | WS_BORDER, widen},
        {"a list", WC_LISTBOX, 0, widen},
        {"a list that drops down", WC_COMBOBOX, CBS_DROPDOWNLIST, widen},
        {"a date", DATETIMEPICK_CLASS, 0, widen},
        {"a date with arrows", DATETIMEPICK_CLASS, DTS_UPDOWN, widen},
        {"tabs", WC_TABCONTROL, 0, widen},
        {"a toolbar", TOOLBARCLASSNAME, 0, widen},
        {"arrows", UPDOWN_CLASS, 0, widen},
        {"a bar", WC_SCROLLBAR, 0, widen},
    });
}

TEST(Looks, PicturesOfAListShowWhatIsBelowThem)
{
    // One row of three pixels is enough: red, green and blue, each of which can be told apart in
    // the result.
    const HBITMAP strip = CreateBitmap(3, 1, 1, 32, nullptr);
    const HDC dc = CreateCompatibleDC(0);
    SelectObject(dc, strip);
    for (const auto& [x, colour] : {std::pair(0, RGB(255, 0, 0)), {1, RGB(0, 255, 0)}, {2, RGB(0, 0, 255)}})
        SetPixelV(dc, x, 0, colour);
    // A bitmap can be selected into only one context at a time, so this one is let go before the
    // image list works with it.
    DeleteDC(dc);
    const HIMAGELIST list = ImageList_Create(3, 1, ILC_COLOR32, 0, 0);
    // The hole is the colour that becomes transparent. CLR_DEFAULT takes that of the first pixel,
    // red, which gives ".GB"; naming green gives "R.B". A dot stands for a pixel where the canvas
    // shows through.
    for (const auto& [hole, row] : {std::pair(CLR_DEFAULT, ".GB"), {RGB(0, 255, 0), "R.B"}}) {
        // A new canvas for each round, so that nothing from the picture before can shine through
        // the hole.
        const Canvas canvas(3, 1);
        // ImageList_AddMasked returns the index of the new picture. The list keeps the one from
        // the first round, so the second round draws index 1.
        ImageList_Draw(list, ImageList_AddMasked(list, strip, hole), canvas.dc, 0, 0, ILD_TRANSPARENT);
        EXPECT_EQ(canvas.Rows(), std::vector<std::string>{row});
    }
    ImageList_Destroy(list);
    DeleteObject(strip);
}

} // namespace
} // namespace platform::looks_test
