// Elements that have one value.

#include "tests/control/game/kinds.h"

#include "sample/elements/choices.h"
#include "sample/elements/combo_box.h"
#include "sample/elements/currency_edit.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/list_box.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/number_edit.h"
#include "sample/elements/spin_control.h"

#include "platform/controls/list_box.h"
#include "platform/system/code_pages.h"
#include "widgets/radio_button.h"

#include <algorithm>
#include <cmath>

namespace game {

using namespace sample;

namespace fields {

// The text of the element, or of the edit control in it.
std::string ShownText(const C_Client__Element& element)
{
    // The element's own text comes first. The windows in it are asked in turn while the text is
    // still empty, so the first one with a text wins, and an empty result means that none has any.
    std::u16string text = platform::WindowText(element.GetHwnd());
    for (HWND part = platform::GetWindow(element.GetHwnd(), GW_CHILD); part && text.empty();
         part = platform::GetWindow(part, GW_HWNDNEXT))
        text = platform::WindowText(part);
    return platform::Utf8FromWide(text);
}

// --- Texts ----------------------------------------------------------------------------------------------------------

const std::vector<std::string> kDrinks{"Apple juice", "Beer", "Coffee", "Tea"};

std::string ChooseText(Dice& dice, const std::string&)
{
    // "Tea" is also an entry of kDrinks and the others are not, so a combo that draws from these
    // texts gets both listed and free ones. The empty text is a value like the others.
    constexpr const char* kTexts[] = {"", "Anna", "Ben", "a", "one two", "Tea", "12"};
    return dice.Pick(kTexts);
}

// No value means that the event says nothing about the text, which differs from an empty text that
// the user has left in the field.
std::optional<std::string> ToldText(const S_Event& event, const std::string&)
{
    return event.code == COM_UpdateElement ? std::optional(event.GetText()) : std::nullopt;
}

std::optional<std::string> ToldDrink(const S_Event& event, const std::string&)
{
    // A choice from the list comes as an index and not as a text: 2 means "Coffee". The combo is
    // filled from the same vector, so the order must be the same on both sides. Typed texts take
    // the other way, through ToldText.
    return event.code == COM_SelectTrigger ? std::optional(kDrinks.at(static_cast<size_t>(event.GetNumber(1))))
                                           : ToldText(event, {});
}

// --- Numbers --------------------------------------------------------------------------------------------------------

constexpr double kNumbers[] = {0, 1, 12, 12.5, 1234.25, -3};

// A field without a number has an empty text.
std::string NumberText(double value)
{
    // Values are compared as texts, so each number has to pass through here to get the same form:
    // 12.5 becomes "12.500000".
    return std::isnan(value) ? "" : std::to_string(value);
}

std::string ChooseNumber(Dice& dice, const std::string&)
{
    return NumberText(dice.Pick(kNumbers));
}

double NumberOf(const std::string& value)
{
    // The reverse of NumberText: an empty text becomes NaN. strtod stops at the first character
    // that does not belong to a number, so a currency behind the amount does no harm.
    return value.empty() ? std::nan("") : std::strtod(value.c_str(), nullptr);
}

std::string ShownNumber(const C_Client__Element& element)
{
    std::string text = ShownText(element);
    // The commas between the thousands must go, because strtod would stop at the first one:
    // "1,234.25" would be read as 1. Without them it becomes "1234.250000", the form in which the
    // value was chosen.
    std::erase(text, ',');
    return NumberText(NumberOf(text));
}

// "1234,50 EUR"
std::string ShownAmount(const C_Client__Element& element)
{
    std::string text = ShownText(element);
    // Here the comma is the decimal sign, so it is replaced and not erased. "1234,50 EUR" becomes
    // "1234.50 EUR", and NumberOf reads 1234.5 from it.
    std::ranges::replace(text, ',', '.');
    return NumberText(NumberOf(text));
}

std::optional<std::string> ToldNumber(const S_Event& event, const std::string&)
{
    // The combos are filled from kNumbers in this order, so the index 3 means 12.5. An entry
    // inserted on one side alone would shift all that follow it.
    if (event.code == COM_SelectTrigger)
        return NumberText(kNumbers[event.GetNumber(1)]);
    return event.code == COM_UpdateElement ? std::optional(NumberText(event.GetDouble())) : std::nullopt;
}

S_Change SetNumber(const std::string& value)
{
    // An empty value is sent as NaN, which stands for a field without a number. The combos with
    // numbers and amounts use this change too.
    return NumberEdit::Value(NumberOf(value));
}

// --- Dates ----------------------------------------------------------------------------------------------------------

// The packed date, as it is sent; -1: no date.
std::string DateText(const C_Date& date)
{
    return std::to_string(date.ToPacked());
}

C_DateTime DateOf(const std::string& value)
{
    // The lower 16 bits hold the year and the bits above them the day of the year, counted from 1.
    // For 29 February 2024 that is 60 * 65536 + 2024 = 3934184. Back again, the mask gives 2024
    // and the shift 60, and 59 days after 1 January is 29 February.
    constexpr int kDays = 16;
    const int packed = std::stoi(value);
    // This has to come before the bits are taken apart, since -1 has all of them set and would
    // give the year 65535.
    if (packed == -1)
        return C_DateTime(C_Date::Empty());
    C_Date date = C_Date::FromYmd(packed & ((1 << kDays) - 1), 1, 1);
    date.AddDays((packed >> kDays) - 1);
    return C_DateTime(date);
}

std::string ShownDate(const C_Client__Element& element)
{
    int day = 0, month = 0, year = 0;
    const std::string text = platform::Utf8FromWide(element.GetText().GetView());
    // Day, month and year must all be there. An empty or half-filled field counts as no date and
    // gives "-1", the same text as an empty date elsewhere.
    return std::sscanf(text.c_str(), "%d.%d.%d", &day, &month, &year) == 3 ? DateText(C_Date::FromYmd(year, month, day))
                                                                           : "-1";
}

// --- The table ------------------------------------------------------------------------------------------------------

constexpr S_Kind kKinds[] = {
    {"text field", 20,
     [](int32_t id, const std::string& value) -> Element {
         return MaskEdit(id, value).Framed().Reports(Element::kLeaving);
     },
     ChooseText, [](const std::string& value) { return MaskEdit::Value(value); }, ShownText, ToldText, true},
    {"number", 20,
     [](int32_t id, const std::string& value) -> Element {
         return NumberEdit(id, NumberOf(value), kNumberFormat).Framed().Reports(Element::kLeaving);
     },
     ChooseNumber, SetNumber, ShownNumber, ToldNumber, true},
    {"amount", 20,
     [](int32_t id, const std::string& value) -> Element {
         return CurrencyEdit(id, NumberOf(value), kEuroFormat).Framed();
     },
     ChooseNumber, SetNumber, ShownAmount, ToldNumber, true},
    {"combo", 21,
     [](int32_t id, const std::string& value) -> Element { return TextCombo(id, kDrinks, value).Framed(); }, ChooseText,
     [](const std::string& value) { return TextCombo::Value(value); }, ShownText, ToldDrink, true},
    {"number combo", 21,
     [](int32_t id, const std::string& value) -> Element {
         // The list gets a copy of kNumbers in its order, on which ToldNumber relies when it turns
         // an index into a number.
         return NumberCombo(id, {std::begin(kNumbers), std::end(kNumbers)}, NumberOf(value), kNumberFormat).Framed();
     },
     ChooseNumber, SetNumber, ShownNumber, ToldNumber, true},
    {"date", 21,
     [](int32_t id, const std::string& value) -> Element { return DateEdit(id, DateOf(value), kDateFormat).Framed(); },
     [](Dice& dice, const std::string&) {
         // One of four dates: 27 or 28 February in 2024 or 2025. These days exist in both years.
         return DateText(C_Date::FromYmd(2024 + dice.UpTo(2), 2, 27 + dice.UpTo(2)));
     },
     [](const std::string& value) { return DateEdit::Value(DateOf(value)); }, ShownDate,
     [](const S_Event& event, const std::string&) {
         return event.code == COM_UpdateElement ? std::optional(std::to_string(event.GetNumber())) : std::nullopt;
     },
     true},
    {"check box", 20,
     [](int32_t id, const std::string& value) -> Element { return CheckBox(id, "Choice", value == "1"); },
     [](Dice& dice, const std::string&) { return std::to_string(dice.UpTo(2)); },
     [](const std::string& value) { return CheckBox::Value(value == "1"); },
     [](const C_Client__Element& element) {
         // The result must be "0" or "1", because the make and set functions compare the text with
         // "1".
         return std::to_string(dynamic_cast<const C_Feme_RadioButton&>(element).GetValue());
     },
     [](const S_Event& event, const std::string&) {
         return event.code == COM_RB_Clicked ? std::optional(std::to_string(event.GetNumber(1))) : std::nullopt;
     }},
    {"list", 60,
     [](int32_t id, const std::string& value) -> Element { return ListBox(id, kDrinks, {std::stoi(value)}).Framed(); },
     [](Dice& dice, const std::string&) { return std::to_string(dice.UpTo(kDrinks.size())); },
     [](const std::string& value) { return ListBox::Selected({std::stoi(value)}); },
     [](const C_Client__Element& element) {
         // The question goes to the window itself, so the answer does not depend on what the
         // element remembers. Without a selection, LB_GETCURSEL gives -1, which equals none of the
         // chosen values.
         return std::to_string(platform::SendMessage(element.GetHwnd(), platform::LB_GETCURSEL, 0, 0));
     },
     [](const S_Event& event, const std::string&) {
         return event.code == COM_LB_SelectionChanged ? std::optional(std::to_string(event.GetEntry())) : std::nullopt;
     }},
    {"spin", 20,
     [](int32_t id, const std::string& value) -> Element { return SpinControl(id, 0, 9, std::stoi(value)); },
     [](Dice& dice, const std::string&) { return std::to_string(dice.UpTo(10)); },
     [](const std::string& value) { return SpinControl::Value(std::stoi(value)); }, ShownText,
     [](const S_Event& event, const std::string&) {
         // The event brings a whole number, so its text has no decimals and matches what ShownText
         // reads from the field.
         return event.code == COM_UpdateElement ? std::optional(std::to_string(event.GetNumber())) : std::nullopt;
     },
     true},
};

// A leap day and the last day of a year, which are the days 60 and 365 in the packed form. The
// combo's entries, the chosen values and the indexes in its events all refer to this vector.
const std::vector<C_Date> kDays{C_Date::FromYmd(2024, 2, 29), C_Date::FromYmd(2025, 12, 31)};

// These kinds reuse the functions of the plain fields: a combo of amounts shows the euro format
// and so needs ShownAmount, and a combo of dates uses the packed dates.
constexpr S_Kind kCombos[] = {
    {.name = "amount combo",
     .height = 21,
     .make = [](int32_t id, const std::string& value) -> Element {
         return NumberCombo::OfAmounts(id, {std::begin(kNumbers), std::end(kNumbers)}, NumberOf(value), kEuroFormat)
             .Framed();
     },
     .choose = ChooseNumber,
     .set = SetNumber,
     .shown = ShownAmount,
     .told = ToldNumber,
     .holdsTyping = true},
    {.name = "date combo",
     .height = 21,
     .make = [](int32_t id, const std::string& value) -> Element {
         return NumberCombo::OfDates(id, kDays, DateOf(value), kDateFormat).Framed();
     },
     .choose = [](Dice& dice, const std::string&) { return DateText(dice.Pick(kDays)); },
     .set = [](const std::string& value) { return NumberCombo::Value(DateOf(value)); },
     .shown = ShownDate,
     .told = [](const S_Event& event, const std::string&) -> std::optional<std::string> {
         // The event has the index of the entry, not the date: 1 stands for 31 December 2025,
         // which is 365 * 65536 + 2025 = 23922665 when packed.
         if (event.code == COM_SelectTrigger)
             return DateText(kDays.at(static_cast<size_t>(event.GetNumber(1))));
         if (event.code != COM_UpdateElement)
             return {};
         // A typed date arrives packed, but as a double, and NaN means no date. The cast to int
         // drops the decimals, since "3934184.000000" would not equal the "3934184" that ShownDate
         // gives.
         return std::isnan(event.GetDouble()) ? "-1" : std::to_string(static_cast<int>(event.GetDouble()));
     },
     .holdsTyping = true},
};

} // namespace fields

// The span refers to a constant table that lives as long as the program, so callers may keep
// pointers to its kinds.
std::span<const S_Kind> GetFieldKinds()
{
    return fields::kKinds;
}

std::span<const S_Kind> GetComboKinds()
{
    return fields::kCombos;
}

} // namespace game
