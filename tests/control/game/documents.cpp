// Documents: letters with field names that the server fills in, with tables and toolbars, HTML pages, and read-only
// documents.

#include "tests/control/game/hand.h"
#include "tests/control/game/kinds.h"
#include "tests/control/game/orders.h"

#include "sample/elements/html_text.h"

#include "platform/system/code_pages.h"
#include "rich_text/html_reader.h"
#include "rich_text/rtf_reader.h"

namespace game {

using namespace sample;

namespace documents {

constexpr uint32_t kFrame = (RichText::kScrollsDown | RichText::kColouredFrame).attributes;
// The same three bars that the letter with bars passes to With() below; the two lists must agree.
constexpr uint32_t kBars = (RichText::kToolbar | RichText::kRuler | RichText::kMenuBar).attributes;
constexpr int32_t kHeight = 85, kHeightWithBars = 210;
// Used by the kinds that also take orders, not by the finished ones.
constexpr int32_t kQueryText = 29;

// --- Texts ----------------------------------------------------------------------------------------------------------

std::string TextOfLetter(const std::string& rtf)
{
    // Reduces the markup to the plain text that a reader would see, which is the form that
    // ShownDocument gets from the element. Letters that differ in formatting alone give the same
    // text.
    C_TextDocument document;
    ReadRtf(rtf, document);
    return platform::Utf8FromWide(document.GetText(0, document.GetLength()));
}

// Does for HTML what TextOfLetter does for RTF.
std::string TextOfPage(const std::string& html)
{
    C_TextDocument document;
    ReadHtml(html, document);
    return platform::Utf8FromWide(document.GetText(0, document.GetLength()));
}

// Such pages can't be compared with new ones: table columns keep the widths of their first text, and blanks that pages
// would lose are written as "&nbsp;", where no line ends.
bool HasOwnWidths(const std::string& html, bool)
{
    // The tag is searched without its closing bracket, so that "<table border=1>" is found too. A
    // blank can also come into the page later, by an order or by typing, so the current text is
    // examined and not the one that was first chosen.
    return html.find("<table") != html.npos || html.find("&nbsp;") != html.npos;
}

std::string ShownDocument(const C_Client__Element& element)
{
    return platform::Utf8FromWide(element.GetText().GetView());
}

// The value is the text as the event carries it. Other events say nothing about the value and give
// none.
std::optional<std::string> ToldDocument(const S_Event& event, const std::string&)
{
    return event.code == COM_UpdateElement ? std::optional(event.GetText()) : std::nullopt;
}

std::string ChooseLetter(Dice& dice, const std::string&)
{
    // The fields appear in two forms: as MERGEFIELD with a result, and as protected text in
    // braces. The second letter uses one name twice, so that orders for all places differ from
    // those for one. The third has a table of two rows between two paragraphs.
    constexpr const char* kLetters[] = {
        "{\\rtf1 Dear {\\field{\\*\\fldinst MERGEFIELD \"name\"}{\\fldrslt Anna}},\\par you owe "
        "{\\field{\\*\\fldinst MERGEFIELD \"sum\"}{\\fldrslt 12}} pounds.}",
        "{\\rtf1 Dear {\\protect \\{name\\}},\\par\\par yours\\par {\\protect \\{name\\}}}",
        "{\\rtf1 one\\par\\trowd\\cellx1000\\cellx2000\\intbl a\\cell b\\cell\\row\\intbl c\\cell d\\cell\\row\\pard "
        "two}",
        "{\\rtf1 }",
    };
    return dice.Pick(kLetters);
}

std::string ChoosePage(Dice& dice, const std::string&)
{
    // The first page has a field in the form of a link whose text stands in braces; the others
    // bring headings, lists and a table with two rows and two columns.
    constexpr const char* kPages[] = {
        "<p>Dear <b>Anna</b><a href=\"$MIRAV~EFG$\">{Total}</a></p>",
        "<h1>List</h1><ul><li>one</li><li>two</li></ul>",
        "<table border=1><tr><td>a</td><td>b</td></tr><tr><td>c</td><td>d</td></tr></table>",
        "",
    };
    return dice.Pick(kPages);
}

// --- Commands -------------------------------------------------------------------------------------------------------

constexpr const char* kNames[] = {"name", "sum", "other"};
// The last text is RTF by itself, so the orders that use this list insert plain and formatted
// contents.
constexpr const char* kTexts[] = {"", "Ben", "two words", "{\\rtf1 \\b x}"};

// Inserts a text for a field name, at the caret or everywhere.
S_Change FillField(Dice& dice)
{
    // The dice are thrown in the captures, when the order is made. The lambda therefore writes the
    // same values however often it is called, and a run can be repeated from its dice. The text,
    // the name and the flag must be written in this order. The flag is true unless one throw in
    // three says otherwise.
    return Order(53, [text = dice.Pick(kTexts), name = dice.Pick(kNames), all = !dice.OneIn(3)](C_Buffer& values) {
        WriteText(values, text);
        values.WriteStringA(name);
        values.WriteBoolByte(all);
    });
}

// Both names are drawn independently, so a field can be renamed to its own name or to one that the
// letter already uses.
S_Change RenameField(Dice& dice)
{
    return Order(55, [from = dice.Pick(kNames), to = dice.Pick(kNames), all = !dice.OneIn(3)](C_Buffer& values) {
        values.WriteStringA(from);
        values.WriteStringA(to);
        values.WriteBoolByte(all);
    });
}

// Names a field and says whether all its places are meant, but sends no text, unlike FillField.
S_Change EndField(Dice& dice)
{
    return Order(54, [name = dice.Pick(kNames), all = !dice.OneIn(3)](C_Buffer& values) {
        values.WriteStringA(name);
        values.WriteBoolByte(all);
    });
}

// The same text and name as in FillField, but without the flag at the end.
S_Change AddField(Dice& dice)
{
    return Order(51, [text = dice.Pick(kTexts), name = dice.Pick(kNames)](C_Buffer& values) {
        WriteText(values, text);
        values.WriteStringA(name);
    });
}

S_Change NameFields(Dice& dice)
{
    return Order(38, [text = dice.Pick(kTexts)](C_Buffer& values) {
        // The count comes first and must equal the number of texts that follow: the fixed "a" and
        // one from the dice.
        values.WriteInt32(2);
        WriteText(values, "a");
        WriteText(values, text);
    });
}

S_Change AddText(Dice& dice)
{
    return OrderWithText(15, dice.Pick(kTexts));
}

// Takes its text from the field names instead of kTexts, so that places can get names that the
// other orders refer to.
S_Change AddPlace(Dice& dice)
{
    return OrderWithText(43, dice.Pick(kNames));
}

S_Change ChangeView(Dice& dice)
{
    constexpr const char* kViews[] = {"NORMAL", "WEB-LAYOUT", "PRINT-LAYOUT"};
    // The view is sent by its name, not by a number.
    return Order(187, [view = dice.Pick(kViews)](C_Buffer& values) { values.WriteStringA(view); });
}

S_Change ChangeBars(Dice& dice)
{
    // These are the numbers of commands. They have nothing to do with the attribute bits of the
    // same names in RichText, which kBars combines.
    constexpr int32_t kRuler = 1, kToolbar = 2, kMenuBar = 26, kCodes[] = {kRuler, kToolbar, kMenuBar};
    return Switch(dice.Pick(kCodes), dice.OneIn(2));
}

S_Change OrderLetter(Dice& dice)
{
    // FillField stands here twice and so has 2 of the 10 places. The table holds functions, so the
    // dice are thrown once for the order and then again inside it for its details.
    constexpr S_Change (*kOrders[])(Dice&) = {FillField, FillField, RenameField, EndField,   AddField,
                                              AddText,   AddPlace,  NameFields,  ChangeView, ChangeBars};
    return dice.Pick(kOrders)(dice);
}

S_Change OrderPage(Dice& dice)
{
    // Pages share these three orders with letters; those that fill, rename or end fields are left
    // out.
    constexpr S_Change (*kOrders[])(Dice&) = {AddText, AddPlace, ChangeBars};
    return dice.Pick(kOrders)(dice);
}

// --- The table ------------------------------------------------------------------------------------------------------

constexpr S_Kind kKinds[] = {
    {.name = "letter with fields",
     .height = kHeight,
     .make = [](int32_t id, const std::string& value) -> Element {
         // Reports() asks for an event when the user leaves the element; ToldDocument reads the
         // new text from it.
         return RichText(id, value).Reports(Element::kLeaving);
     },
     .choose = ChooseLetter,
     .set = [](const std::string& value) { return RichText::Value(value); },
     .shown = ShownDocument,
     .told = ToldDocument,
     .holdsTyping = true,
     .attributes = kFrame,
     .textOf = TextOfLetter,
     .query = kQueryText,
     .order = OrderLetter},
    {.name = "letter with bars",
     .height = kHeightWithBars,
     .make = [](int32_t id, const std::string& value) -> Element {
         // Differs from the kind above by the three bars, which also need the greater height. The
         // .attributes must name them as well.
         return RichText(id, value)
             .With(RichText::kToolbar | RichText::kRuler | RichText::kMenuBar)
             .Reports(Element::kLeaving);
     },
     .choose = ChooseLetter,
     .set = [](const std::string& value) { return RichText::Value(value); },
     .shown = ShownDocument,
     .told = ToldDocument,
     .holdsTyping = true,
     .attributes = kFrame | kBars,
     .textOf = TextOfLetter,
     .query = kQueryText,
     .order = OrderLetter},
    {.name = "finished letter",
     .height = kHeight,
     .make = [](int32_t id, const std::string& value) -> Element {
         // Finished letters hold no typing and get neither orders nor queries. The read-only look
         // set here appears again in .attributes.
         return RichText(id, value, true).ReadOnly().Reports(Element::kLeaving);
     },
     .choose = ChooseLetter,
     .set = [](const std::string& value) { return RichText::Value(value); },
     .shown = ShownDocument,
     .told = ToldDocument,
     .attributes = kFrame | Element::kReadOnly.attributes,
     .textOf = TextOfLetter},
    {.name = "page",
     .height = kHeight,
     .make = [](int32_t id, const std::string& value) -> Element {
         // Of the kinds in this table, this is the one with .hasHistory, because its text can
         // contain tables and fixed blanks while it is being edited.
         return HtmlText(id, value).Reports(Element::kLeaving);
     },
     .choose = ChoosePage,
     .set = [](const std::string& value) { return HtmlText::Value(value); },
     .shown = ShownDocument,
     .told = ToldDocument,
     .holdsTyping = true,
     .attributes = kFrame,
     .textOf = TextOfPage,
     .query = kQueryText,
     .order = OrderPage,
     .hasHistory = HasOwnWidths},
    {.name = "finished page",
     .height = kHeight,
     .make = [](int32_t id, const std::string& value) -> Element {
         // ReadOnly() isn't called here, unlike for the finished letter, so .attributes is kFrame
         // alone.
         return HtmlText(id, value, true).Reports(Element::kLeaving);
     },
     .choose = ChoosePage,
     .set = [](const std::string& value) { return HtmlText::Value(value); },
     .shown = ShownDocument,
     .told = ToldDocument,
     .attributes = kFrame,
     .textOf = TextOfPage},
};

// Keys that matter to documents: undoing and repeating, bold type, tabs and page breaks, moving
// and selecting, and searching. F3 needs no second key, so its last member is left out.
constexpr S_Key kOwnKeys[] = {
    {"Ctrl+Y", 'Y', VK_CONTROL},       {"Ctrl+B", 'B', VK_CONTROL},
    {"Ctrl+Tab", VK_TAB, VK_CONTROL},  {"Ctrl+Enter", VK_RETURN, VK_CONTROL},
    {"Ctrl+Z", 'Z', VK_CONTROL},       {"Ctrl+Home", VK_HOME, VK_CONTROL},
    {"Shift+Down", VK_DOWN, VK_SHIFT}, {"Ctrl+F", 'F', VK_CONTROL},
    {"Ctrl+H", 'H', VK_CONTROL},       {"F3", VK_F3},
};

std::string Act(Dice& dice, std::span<const HWND> windows)
{
    // One action in three is a key from the list above; otherwise the actions common to the other
    // elements are used, which need the windows.
    return dice.OneIn(3) ? PressOneOf(dice, kOwnKeys) : ActSomehow(dice, windows);
}

} // namespace documents

// The one object that other files need from here: it joins the table of kinds with the function
// that acts as the user.
const S_Cast kDocuments{.kinds = documents::kKinds, .act = documents::Act, .hasSearches = true};

} // namespace game
