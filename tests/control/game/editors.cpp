// Long texts: plain texts, scripts, and letters, which are sent as documents.

#include "tests/control/game/hand.h"
#include "tests/control/game/kinds.h"
#include "tests/control/game/orders.h"

#include "sample/elements/long_text.h"
#include "sample/elements/rich_text.h"

#include "platform/system/code_pages.h"
#include "rich_text/rtf_reader.h"

namespace game {

using namespace sample;

namespace editors {

// Some editors end lines with two characters; only the line feed is compared.
std::string WithLineFeeds(std::string text)
{
    // Turns "a\r\nb" into "a\nb". A carriage return without a line feed disappears too. The text
    // is passed by value, so the caller's copy stays as it was.
    std::erase(text, '\r');
    return text;
}

// ShownText and ToldText both remove carriage returns, so that what the element shows and what its
// events tell have the same form.
std::string ShownText(const C_Client__Element& element)
{
    return WithLineFeeds(platform::Utf8FromWide(element.GetText().GetView()));
}

std::string ChooseLines(Dice& dice, const std::string&)
{
    // The texts include a line feed at the very end, four empty lines in a row, and "IF a THEN",
    // which contains the two words that the scripts below are given as keywords.
    constexpr const char* kTexts[] = {"", "Anna", "one two", "one\ntwo\n", "IF a THEN", "a\n\n\n\n\nb"};
    return dice.Pick(kTexts);
}

// Texts that are too large for the window, in one or both directions.
std::string ChooseLongLines(Dice& dice, const std::string&)
{
    // The first text is short, so that bars can also become unnecessary. The second is one wide
    // line with nested brackets, the third has six narrow lines, and the last is both wide and
    // high.
    constexpr const char* kTexts[] = {"one", "IF one (two [three] four) THEN five ENDIF; six seven eight",
                                      "1\n2\n3\n4\n5\n6",
                                      "a\n\none two three four five six seven eight nine ten\n\n\nb"};
    return dice.Pick(kTexts);
}

std::optional<std::string> ToldText(const S_Event& event, const std::string&)
{
    return event.code == COM_UpdateElement ? std::optional(WithLineFeeds(event.GetText())) : std::nullopt;
}

// Letters are sent as RTF but shown as plain text, so the expected value must go through the
// reader first.
std::string TextOf(const std::string& rtf)
{
    C_TextDocument document;
    ReadRtf(rtf, document);
    return platform::Utf8FromWide(document.GetText(0, document.GetLength()));
}

constexpr int32_t kQueryText = 29;

S_Change Select(Dice& dice)
{
    // Sends the first and the last position, both included. From 3 with a count of 2 this gives 3
    // and 4; a count of 0 gives 3 and 2, where the end lies before the start and the selection is
    // empty.
    return Order(4, [first = 1 + dice.UpTo(5), count = dice.UpTo(4)](C_Buffer& values) {
        WriteInt32s(values, {first, first + count - 1});
    });
}

S_Change AddText(Dice& dice)
{
    // The last text brings a line break, so that an insertion can also change the number of lines.
    constexpr const char* kTexts[] = {"", "Ben", "three\nfour"};
    return OrderWithText(15, dice.Pick(kTexts));
}

S_Change CheckSpelling(Dice& dice)
{
    // Turned on unless one throw in three says otherwise, so it is on more often than off.
    return Order(57, [isOn = !dice.OneIn(3)](C_Buffer& values) { values.WriteBoolByte(isOn); });
}

S_Change OrderPlainText(Dice& dice)
{
    constexpr S_Change (*kOrders[])(Dice&) = {Select, AddText, CheckSpelling};
    return dice.Pick(kOrders)(dice);
}

S_Change MarkLines(Dice& dice)
{
    // These four commands have the same form, two numbers of which the first is 1, so one function
    // can send them all.
    constexpr int32_t kCodes[] = {6, 7, 174, 175};
    return Order(dice.Pick(kCodes), [line = 1 + dice.UpTo(3)](C_Buffer& values) { WriteInt32s(values, {1, line}); });
}

// Commands for line numbers, comments, completion of the word at the caret, the completion list, and the matching
// brace.
S_Change HelpWriting(Dice& dice)
{
    // The five commands have consecutive numbers from 8 to 12. The added 1 keeps kLast within the
    // draw.
    constexpr int32_t kFirst = 8, kLast = 12;
    return Switch(kFirst + dice.UpTo(kLast - kFirst + 1), !dice.OneIn(3));
}

S_Change OfferWords(Dice&)
{
    // The 2 is the number of words that follow and must change with them. Both words also begin
    // texts in ChooseLines, so the list can fit what is being written. Nothing is random here; the
    // dice are a parameter because the table of orders requires it.
    return Order(138, [](C_Buffer& values) {
        values.WriteInt32(0);
        values.WriteInt32(2);
        values.WriteStringA("Anna");
        values.WriteStringA("one");
    });
}

S_Change OrderScript(Dice& dice)
{
    // HelpWriting covers five commands and therefore has two places in the list. Spelling is left
    // to plain texts.
    constexpr S_Change (*kOrders[])(Dice&) = {Select, AddText, MarkLines, HelpWriting, HelpWriting, OfferWords};
    return dice.Pick(kOrders)(dice);
}

// Scripts contain identifiers of server objects. The editor shows the objects' names, which the server changes.
const std::string kFirst = "\xC2\xA7"
                           "0123456789ABCDEF0123456789ABCDEF";
// An identifier is a section sign, two bytes in UTF-8, and 32 hexadecimal digits. The literal must
// stay in two pieces: in a single one, the digits would be read as part of the escape "\xA7".
const std::string kSecond = "\xC2\xA7"
                            "FFFFFFFF00000000FFFFFFFF00000000";

std::string ChooseNamed(Dice& dice, const std::string&)
{
    // The identifiers stand alone between blanks, directly next to each other, and before dots and
    // brackets, so that finding where one ends is put to the test.
    const std::string texts[] = {"a " + kFirst + " b", kFirst + kSecond,
                                 "# " + kFirst + " x\n" + kSecond + ".y(" + kFirst + ");", "one"};
    return dice.Pick(texts);
}

S_Change NameThings(Dice& dice, int32_t, const std::string&)
{
    // Includes a name with a line break and one with a letter outside ASCII, whose length in bytes
    // differs from its length in characters.
    constexpr const char* kNames[] = {"", "Anna", "two words", "a\nb", "\xC3\xA4"};
    // Each string is an identifier with its name directly behind it, without a separator. Both
    // names are drawn now and captured, so the function writes the same ones whenever it is
    // called.
    return {0x20000, [first = kFirst + dice.Pick(kNames), second = kSecond + dice.Pick(kNames)](C_Buffer& buffer) {
                C_DifferenceMultiStringArray names;
                for (const std::string& name : {first, second})
                    names.SetAt(names.GetCount(), C_StringU(platform::WideFromUtf8(name)));
                names.WriteNested(buffer);
            }};
}

// Used both for the element and for the expected attributes in WithBars, so the two can't diverge.
constexpr sample::Look<LongText> kBars = LongText::kScrollsAcross | LongText::kScrollsDown;

// Whether it is a script is a template parameter, because the lambda in .make has no captures and
// couldn't use a function parameter. The name and the orders are merely stored, so ordinary
// parameters are enough for them.
template <bool kIsScript> constexpr S_Kind WithBars(const char* name, S_Change (*order)(Dice& dice))
{
    return {.name = name,
            .height = 60,
            .make = [](int32_t id, const std::string& value) -> Element {
                return LongText(id, value, kIsScript ? "IF THEN" : "").With(kBars).Reports(Element::kLeaving);
            },
            .choose = ChooseLongLines,
            .set = [](const std::string& value) { return LongText::Value(value); },
            .shown = ShownText,
            .told = ToldText,
            .holdsTyping = true,
            .attributes = (Element::kColouredFrame | kBars).attributes,
            .query = kQueryText,
            .order = order};
}

constexpr S_Kind kKinds[] = {
    {.name = "long text",
     .height = 60,
     .make = [](int32_t id, const std::string& value) -> Element {
         // Framed() is called here, while WithBars sets its looks by With() and states them in
         // .attributes.
         return LongText(id, value).Framed().Reports(Element::kLeaving);
     },
     .choose = ChooseLines,
     .set = [](const std::string& value) { return LongText::Value(value); },
     .shown = ShownText,
     .told = ToldText,
     .holdsTyping = true,
     .query = kQueryText,
     .order = OrderPlainText},
    {.name = "script",
     .height = 60,
     .make = [](int32_t id, const std::string& value) -> Element {
         return LongText(id, value, "IF THEN").Framed().Reports(Element::kLeaving);
     },
     .choose = ChooseLines,
     .set = [](const std::string& value) { return LongText::Value(value); },
     .shown = ShownText,
     .told = ToldText,
     .holdsTyping = true,
     .query = kQueryText,
     .order = OrderScript},
    {.name = "script with names",
     .height = 60,
     .make = [](int32_t id, const std::string& value) -> Element {
         // The values are the texts with identifiers, and NameThings sends the names for them
         // separately, so the value stays the same when a name changes.
         return LongText(id, value, "IF THEN").Reports(Element::kLeaving);
     },
     .choose = ChooseNamed,
     .set = [](const std::string& value) { return LongText::Value(value); },
     .shown = ShownText,
     .told = ToldText,
     .holdsTyping = true,
     .remark = NameThings,
     .query = kQueryText,
     .order = OrderScript},
    WithBars<false>("text with bars", OrderPlainText),
    WithBars<true>("script with bars", OrderScript),
    {.name = "letter",
     .height = 85,
     .make = [](int32_t id, const std::string& value) -> Element {
         return RichText(id, value).Framed().Reports(Element::kLeaving);
     },
     .choose =
         [](Dice& dice, const std::string&) {
             // The explicit std::string below sets the lambda's return type; without it, the type
             // would be that of the picked pointer and not the one that .choose has in the other
             // kinds.
             constexpr const char* kLetters[] = {"{\\rtf1 Anna}", "{\\rtf1 one\\par two}", "{\\rtf1 {\\b bold} b}"};
             return std::string(dice.Pick(kLetters));
         },
     .set = [](const std::string& value) { return RichText::Value(value); },
     .shown = [](const C_Client__Element& element) { return platform::Utf8FromWide(element.GetText().GetView()); },
     .told = [](const S_Event& event, const std::string&) -> std::optional<std::string> {
         // The text isn't passed through WithLineFeeds, as letters are told as documents and
         // .textOf extracts their text.
         return event.code == COM_UpdateElement ? std::optional(event.GetText()) : std::nullopt;
     },
     .holdsTyping = true,
     .attributes = Element::kColouredFrame.attributes | RichText::kScrollsDown.attributes,
     .textOf = TextOf},
};

// Beyond searching, undoing and moving, the list has function keys that the documents' list lacks:
// F2 with and without Ctrl, F7 and F9.
constexpr S_Key kOwnKeys[] = {
    {"Ctrl+F", 'F', VK_CONTROL},
    {"Ctrl+H", 'H', VK_CONTROL},
    {"F3", VK_F3},
    {"F7", VK_F7},
    {"Ctrl+Y", 'Y', VK_CONTROL},
    {"Ctrl+Tab", VK_TAB, VK_CONTROL},
    {"F9", VK_F9},
    {"Ctrl+F2", VK_F2, VK_CONTROL},
    {"F2", VK_F2},
    {"Ctrl+Z", 'Z', VK_CONTROL},
    {"Ctrl+Home", VK_HOME, VK_CONTROL},
    {"Shift+Down", VK_DOWN, VK_SHIFT},
};

std::string Act(Dice& dice, std::span<const HWND> windows)
{
    // Keys from the list make up a third of the actions; the rest are the general ones, so that
    // typing and clicking still happen between them.
    return dice.OneIn(3) ? PressOneOf(dice, kOwnKeys) : ActSomehow(dice, windows);
}

} // namespace editors

const S_Cast kEditors{.kinds = editors::kKinds, .act = editors::Act, .hasSearches = true};

} // namespace game
