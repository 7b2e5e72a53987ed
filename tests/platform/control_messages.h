// What a program can say to each kind of control, as tables of messages and of what their parameters are.
#pragma once

#include "platform/controls/button.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/controls.h"
#include "platform/controls/date_picker.h"
#include "platform/controls/edit.h"
#include "platform/controls/list_box.h"
#include "platform/controls/scroll_bar.h"
#include "platform/controls/static.h"
#include "platform/controls/tab.h"
#include "platform/controls/toolbar.h"
#include "platform/controls/up_down.h"
#include "platform/window/scrolling.h"

#include <span>
#include <vector>

namespace platform::any_controls {

// Describes, as plain data, which messages suit each class of control and what kind of value each
// of their two parameters takes. Every entry pairs a message number with two of these kinds;
// Parameter turns a kind into a value or an address, and Desk picks an entry and sends it. Kinds
// joins each table to a window class and its styles. Entries are picked by dice, so adding,
// removing or moving one changes what a given seed does, and the recorded results with it.
enum class Is {
    Nothing,
    Flag,
    Index,    // also -1 and one behind the last
    Number,   // below 100
    Pair,     // two numbers in the halves
    Text,     // that is given
    Buffer,   // for 60 characters of a text that is asked for
    Size,     // of that buffer
    Numbers,  // a record of numbers, which is given or filled
    Sibling,  // another control
    Font,     //
    Icon,     //
    Pictures, // an image list
    Tab,
    Button,
    ScrollInfo,
    Time,
    WayBack
};

// Parameters left out are Nothing and are sent as zero, so a message without any needs only its
// number.
struct Message
{
    UINT number;
    Is wParam = Is::Nothing;
    Is lParam = Is::Nothing;
};

// Understood by windows of every class, so Desk can send them to any control. The size sent with
// WM_GETTEXT is that of the buffer in the other parameter, and the two must stay together.
inline constexpr Message kForAll[] = {
    {WM_SETTEXT, Is::Nothing, Is::Text},
    {WM_GETTEXT, Is::Size, Is::Buffer},
    {WM_GETTEXTLENGTH},
    {WM_SETFONT, Is::Font, Is::Flag},
    {WM_GETDLGCODE},
    {WM_SETREDRAW, Is::Flag},
    {WM_SYSCOLORCHANGE},
    {WM_CANCELMODE},
};

// The check state ranges from -1 to 6, though only 0, 1 and 2 are states of a button, so values
// outside are tried as well.
inline constexpr Message kForButtons[] = {
    {BM_SETCHECK, Is::Index}, {BM_GETCHECK}, {BM_CLICK}, {BM_SETSTYLE, Is::Number, Is::Flag}};

// The text message is also among those for all, but an icon must come first here, as the first
// entry is the one used to fill a new control.
inline constexpr Message kForLabels[] = {{STM_SETICON, Is::Icon}, {WM_SETTEXT, Is::Nothing, Is::Text}};

// Some messages stand here twice with different ranges: EM_SETSEL with small positions from -1 to
// 6, where -1 has a meaning of its own, and with positions up to 99, often behind the end of the
// text. EM_SETRECT without a rectangle brings the default one back. WM_CHAR below 100 covers
// control characters such as backspace (8), digits and capital letters, and WM_KEYDOWN includes
// the arrow keys (37 to 40).
inline constexpr Message kForEdits[] = {
    {EM_REPLACESEL, Is::Flag, Is::Text},
    {WM_CHAR, Is::Number},
    {WM_KEYDOWN, Is::Number},
    {EM_GETSEL, Is::Numbers, Is::Numbers},
    {EM_SETSEL, Is::Index, Is::Index},
    {EM_SETSEL, Is::Number, Is::Number},
    {EM_GETRECT, Is::Nothing, Is::Numbers},
    {EM_SETRECT, Is::Nothing, Is::Numbers},
    {EM_SETRECT},
    {EM_LINESCROLL, Is::Index, Is::Index},
    {EM_SCROLLCARET},
    {EM_LIMITTEXT, Is::Number},
    {EM_CANUNDO},
    {EM_UNDO},
    {EM_EMPTYUNDOBUFFER},
    {EM_SETPASSWORDCHAR, Is::Number},
    {EM_GETPASSWORDCHAR},
    {EM_GETFIRSTVISIBLELINE},
    {EM_SETREADONLY, Is::Flag},
    {EM_SETMARGINS, Is::Index, Is::Pair},
    {EM_POSFROMCHAR, Is::Index},
    {EM_POSFROMCHAR, Is::Number},
    {EM_CHARFROMPOS, Is::Nothing, Is::Pair},
    {WM_CUT},
    {WM_COPY},
    {WM_PASTE},
    {WM_CLEAR},
    {WM_UNDO},
};

// An index of -1 is often meaningful: it appends with LB_INSERTSTRING and means all items with
// LB_SETSEL, whose index is in the second parameter. LB_GETTEXT is told no size, so every item
// must fit the buffer of 64 characters; the longest text in kTexts has 20. LB_GETSELITEMS gets its
// count from the index, at most 6, while 64 numbers stand ready.
inline constexpr Message kForLists[] = {
    {LB_ADDSTRING, Is::Nothing, Is::Text},
    {LB_INSERTSTRING, Is::Index, Is::Text},
    {LB_DELETESTRING, Is::Index},
    {LB_RESETCONTENT},
    {LB_GETCOUNT},
    {LB_GETTEXT, Is::Index, Is::Buffer},
    {LB_GETTEXTLEN, Is::Index},
    {LB_GETITEMDATA, Is::Index},
    {LB_SETITEMDATA, Is::Index, Is::Number},
    {LB_FINDSTRING, Is::Index, Is::Text},
    {LB_FINDSTRINGEXACT, Is::Index, Is::Text},
    {LB_SELECTSTRING, Is::Index, Is::Text},
    {LB_GETCURSEL},
    {LB_SETCURSEL, Is::Index},
    {LB_GETSEL, Is::Index},
    {LB_SETSEL, Is::Flag, Is::Index},
    {LB_GETSELCOUNT},
    {LB_GETSELITEMS, Is::Index, Is::Numbers},
    {LB_GETCARETINDEX},
    {LB_SETCARETINDEX, Is::Index},
    {LB_GETTOPINDEX},
    {LB_SETTOPINDEX, Is::Index},
    {LB_GETITEMHEIGHT, Is::Index},
    {LB_SETITEMHEIGHT, Is::Index, Is::Number},
    {LB_GETITEMRECT, Is::Index, Is::Numbers},
    {LB_ITEMFROMPOINT, Is::Nothing, Is::Pair},
};

// CB_GETITEMHEIGHT with -1 asks for the field that shows the selection, not for an item.
// CB_SETEDITSEL takes both ends of the selection in one parameter, the start in the low half.
inline constexpr Message kForComboBoxes[] = {
    {CB_ADDSTRING, Is::Nothing, Is::Text},
    {CB_RESETCONTENT},
    {CB_GETCOUNT},
    {CB_GETLBTEXT, Is::Index, Is::Buffer},
    {CB_GETLBTEXTLEN, Is::Index},
    {CB_FINDSTRINGEXACT, Is::Index, Is::Text},
    {CB_GETCURSEL},
    {CB_SETCURSEL, Is::Index},
    {CB_SETEDITSEL, Is::Nothing, Is::Pair},
    {CB_GETDROPPEDSTATE},
    {CB_GETITEMHEIGHT, Is::Index},
};

// Setting comes first, so that a new scroll bar gets a range and a position before anything is
// read.
inline constexpr Message kForScrollBars[] = {
    {SBM_SETSCROLLINFO, Is::Flag, Is::ScrollInfo}, {SBM_GETSCROLLINFO, Is::Nothing, Is::ScrollInfo}, {SBM_GETPOS}};

// The sibling may be the control itself, as Desk lists a control before it sends the first
// message. The lower end of the range lies between -1 and 6 and the upper between 0 and 99, so a
// range can also be reversed, such as 6 to 3.
inline constexpr Message kForUpDowns[] = {{UDM_SETBUDDY, Is::Sibling},
                                          {UDM_SETRANGE32, Is::Index, Is::Number},
                                          {UDM_GETRANGE32, Is::Numbers, Is::Numbers},
                                          {UDM_SETPOS32, Is::Nothing, Is::Number},
                                          {UDM_GETPOS32, Is::Nothing, Is::Numbers}};

// Tabs are inserted at -1 to 6, which is often behind the last one while there are few.
inline constexpr Message kForTabs[] = {
    {TCM_INSERTITEM, Is::Index, Is::Tab},
    {TCM_DELETEALLITEMS},
    {TCM_GETITEMCOUNT},
    {TCM_GETCURSEL},
    {TCM_SETCURSEL, Is::Index},
    {TCM_GETITEMRECT, Is::Index, Is::Numbers},
    {TCM_HITTEST, Is::Nothing, Is::Numbers},
    {TCM_ADJUSTRECT, Is::Flag, Is::Numbers},
    {TCM_SETIMAGELIST, Is::Nothing, Is::Pictures},
    {TCM_SETITEMSIZE, Is::Nothing, Is::Pair},
    {TCM_SETPADDING, Is::Nothing, Is::Pair},
};

// The first parameter of TB_ADDBUTTONS is the number of buttons. It must stay a Flag, that is 0 or
// 1, because the other parameter points to a single button. TB_GETITEMRECT counts positions while
// TB_GETRECT and the state messages name a command; commands are made from 0 to 7, so an Index
// reaches nearly all of them.
inline constexpr Message kForToolbars[] = {
    {TB_ADDBUTTONS, Is::Flag, Is::Button},
    {TB_DELETEBUTTON, Is::Index},
    {TB_BUTTONCOUNT},
    {TB_GETBUTTON, Is::Index, Is::Button},
    {TB_GETITEMRECT, Is::Index, Is::Numbers},
    {TB_GETRECT, Is::Index, Is::Numbers},
    {TB_GETSTATE, Is::Index},
    {TB_SETSTATE, Is::Index, Is::Number},
    {TB_CHECKBUTTON, Is::Index, Is::Flag},
    {TB_SETBUTTONSIZE, Is::Nothing, Is::Pair},
    {TB_SETBITMAPSIZE, Is::Nothing, Is::Pair},
    {TB_SETIMAGELIST, Is::Nothing, Is::Pictures},
    {TB_SETDISABLEDIMAGELIST, Is::Nothing, Is::Pictures},
    {TB_SETEXTENDEDSTYLE, Is::Nothing, Is::Flag},
    {TB_HITTEST, Is::Nothing, Is::Numbers},
    {TB_GETMAXSIZE, Is::Nothing, Is::Numbers},
    {TB_SETBUTTONINFO, Is::Index, Is::Button},
};

// The flag of DTM_SETSYSTEMTIME is 0 for a valid time and 1 for none. DTM_FINDWAYBACK fills a
// function that Send calls later to undo a typed key.
inline constexpr Message kForDates[] = {
    {DTM_SETSYSTEMTIME, Is::Flag, Is::Time}, {DTM_GETSYSTEMTIME, Is::Flag, Is::Time},
    {DTM_SETFORMAT, Is::Nothing, Is::Text},  {DTM_FINDWAYBACK, Is::Nothing, Is::WayBack},
    {DTM_ENTERTEXT, Is::Nothing, Is::Text},  {DTM_TAKEKEYBACK, Is::Flag},
};

// Desk takes one of the kinds and then throws the dice for each flag separately.
struct Kind
{
    const WCHAR* className;
    // Only a view of one of the tables above, which live as long as the program. It must not be
    // empty, since the first message fills every new control.
    std::span<const Message> messages; // the first one adds something
    // Exactly one is taken, so styles that work only together are joined in one entry. 0 stands
    // for the plain control.
    std::vector<DWORD> kinds;
    // May be empty, and then no style is changed later either.
    std::vector<DWORD> flags; // any of them can be set, too
};

// All kinds of controls, with their styles.
inline const std::vector<Kind>& Kinds()
{
    // Built once and never changed, because Desk keeps pointers to the entries. A style listed
    // twice, such as LBS_NOTIFY, has two chances to be set and is picked twice as often when one
    // is switched.
    static const std::vector<Kind> kinds = {
        {WC_BUTTON,
         kForButtons,
         {BS_PUSHBUTTON, BS_DEFPUSHBUTTON, BS_AUTOCHECKBOX, BS_RADIOBUTTON, BS_3STATE, BS_AUTO3STATE, BS_GROUPBOX,
          BS_AUTORADIOBUTTON, BS_AUTORADIOBUTTON, BS_OWNERDRAW},
         {BS_LEFTTEXT, BS_LEFT, BS_RIGHT, BS_TOP, BS_BOTTOM, BS_PUSHLIKE, BS_MULTILINE, BS_NOTIFY, BS_FLAT}},
        {WC_STATIC,
         kForLabels,
         {0, SS_CENTER, SS_RIGHT, SS_ICON, SS_BLACKRECT, SS_GRAYRECT, SS_WHITERECT, SS_BLACKFRAME, SS_GRAYFRAME,
          SS_WHITEFRAME, SS_SIMPLE, SS_LEFTNOWORDWRAP, SS_OWNERDRAW, SS_BITMAP, SS_ETCHEDHORZ, SS_ETCHEDVERT,
          SS_ETCHEDFRAME},
         {SS_NOPREFIX, SS_NOTIFY, SS_CENTERIMAGE, SS_ENDELLIPSIS}},
        {WC_EDIT,
         kForEdits,
         {0, ES_MULTILINE, ES_MULTILINE | WS_VSCROLL, ES_MULTILINE | WS_VSCROLL | WS_HSCROLL | ES_AUTOHSCROLL,
          ES_AUTOHSCROLL, ES_PASSWORD | ES_AUTOHSCROLL},
         {ES_CENTER, ES_RIGHT, ES_UPPERCASE, ES_LOWERCASE, ES_AUTOVSCROLL, ES_AUTOHSCROLL, ES_NOHIDESEL, ES_READONLY,
          ES_WANTRETURN, ES_NUMBER, WS_BORDER}},
        {WC_LISTBOX,
         kForLists,
         {0, LBS_MULTIPLESEL, LBS_EXTENDEDSEL, LBS_OWNERDRAWFIXED | LBS_HASSTRINGS,
          LBS_OWNERDRAWVARIABLE | LBS_HASSTRINGS},
         {LBS_NOTIFY, LBS_NOTIFY, LBS_SORT, LBS_NOINTEGRALHEIGHT, LBS_DISABLENOSCROLL, WS_VSCROLL, WS_VSCROLL}},
        {WC_COMBOBOX,
         kForComboBoxes,
         {CBS_SIMPLE, CBS_DROPDOWN, CBS_DROPDOWNLIST, CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED | CBS_HASSTRINGS,
          CBS_DROPDOWN | CBS_OWNERDRAWVARIABLE | CBS_HASSTRINGS},
         {CBS_AUTOHSCROLL, CBS_SORT, CBS_NOINTEGRALHEIGHT, WS_VSCROLL}},
        {WC_SCROLLBAR, kForScrollBars, {0, SBS_VERT}, {}},
        {UPDOWN_CLASS,
         kForUpDowns,
         {0, UDS_HORZ},
         {UDS_WRAP, UDS_SETBUDDYINT, UDS_ALIGNRIGHT, UDS_ALIGNLEFT, UDS_AUTOBUDDY, UDS_NOTHOUSANDS}},
        {WC_TABCONTROL,
         kForTabs,
         {0, TCS_BOTTOM, TCS_MULTILINE, TCS_OWNERDRAWFIXED},
         {TCS_BOTTOM, TCS_MULTILINE, TCS_FOCUSONBUTTONDOWN, TCS_FOCUSNEVER}},
        {TOOLBARCLASSNAME, kForToolbars, {0, TBSTYLE_FLAT}, {TBSTYLE_WRAPABLE, TBSTYLE_LIST}},
        {DATETIMEPICK_CLASS, kForDates, {0, DTS_UPDOWN}, {}},
    };
    return kinds;
}

} // namespace platform::any_controls
