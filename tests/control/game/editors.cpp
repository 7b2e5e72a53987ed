// Long texts: plain ones, scripts, and letters, which travel as documents.

#include "tests/control/game/kinds.h"

#include "sample/elements/long_text.h"
#include "sample/elements/rich_text.h"

#include "platform/system/code_pages.h"
#include "rich_text/rtf_reader.h"

namespace game {

using namespace sample;

namespace {

// Some end lines with two characters.
std::string WithLineFeeds(std::string text)
{
    std::erase(text, '\r');
    return text;
}

std::string ShownText(const C_Client__Element& element)
{
    return WithLineFeeds(platform::Utf8FromWide(element.GetText().GetView()));
}

std::string ChooseLines(Dice& dice, const std::string&)
{
    constexpr const char* kTexts[] = {"", "Anna", "one two", "one\ntwo\n", "IF a THEN", "a\n\n\n\n\nb"};
    return dice.Pick(kTexts);
}

std::optional<std::string> ToldText(const S_Event& event, const std::string&)
{
    return event.code == COM_UpdateElement ? std::optional(WithLineFeeds(event.GetText())) : std::nullopt;
}

std::string TextOf(const std::string& rtf)
{
    C_TextDocument document;
    ReadRtf(rtf, document);
    return platform::Utf8FromWide(document.GetText(0, document.GetLength()));
}

constexpr S_Kind kKinds[] = {
    {.name = "long text",
     .height = 60,
     .make = [](int32_t id, const std::string& value) -> Element {
         return LongText(id, value).Framed().Reports(Element::kLeaving);
     },
     .choose = ChooseLines,
     .set = [](const std::string& value) { return LongText::Value(value); },
     .shown = ShownText,
     .told = ToldText,
     .holdsTyping = true},
    {.name = "script",
     .height = 60,
     .make = [](int32_t id, const std::string& value) -> Element {
         return LongText(id, value, "IF THEN").Framed().Reports(Element::kLeaving);
     },
     .choose = ChooseLines,
     .set = [](const std::string& value) { return LongText::Value(value); },
     .shown = ShownText,
     .told = ToldText,
     .holdsTyping = true},
    {.name = "letter",
     .height = 85,
     .make = [](int32_t id, const std::string& value) -> Element {
         return RichText(id, value).Framed().Reports(Element::kLeaving);
     },
     .choose =
         [](Dice& dice, const std::string&) {
             constexpr const char* kLetters[] = {"{\\rtf1 Anna}", "{\\rtf1 one\\par two}", "{\\rtf1 {\\b bold} b}"};
             return std::string(dice.Pick(kLetters));
         },
     .set = [](const std::string& value) { return RichText::Value(value); },
     .shown = [](const C_Client__Element& element) { return platform::Utf8FromWide(element.GetText().GetView()); },
     .told = [](const S_Event& event, const std::string&) -> std::optional<std::string> {
         return event.code == COM_UpdateElement ? std::optional(event.GetText()) : std::nullopt;
     },
     .holdsTyping = true,
     .attributes = Element::kColouredFrame.attributes | RichText::kScrollsDown.attributes,
     .textOf = TextOf},
};

} // namespace

const S_Cast kEditors{kKinds};

} // namespace game
