#include "platform/controls/typed_date.h"

#include "platform/system/letters.h"

#include <algorithm>
#include <ranges>

namespace platform {

namespace {

using View = std::u16string_view;
using Kind = DatePart::Kind;
using Parts = std::vector<const DatePart*>;

constexpr View kDigits = u"0123456789";
constexpr View kSeparators = u" .,:/-\t\r\n\u00A0\u202F";

bool IsLatinDigit(char16_t character)
{
    return kDigits.find(character) != View::npos;
}

Parts ChangeableOf(std::span<const DatePart> parts)
{
    auto changeable = parts | std::views::filter(&DatePart::CanChange) |
                      std::views::transform([](const DatePart& part) { return &part; });
    return {changeable.begin(), changeable.end()};
}

// There is no colon inside a date and no dash inside a time. Between the two stands a blank or a comma.
bool CanSeparate(char16_t mark, const DatePart& former, const DatePart& next)
{
    const View inside = next.IsTime() ? u"-" : u":";
    const View others = former.IsTime() == next.IsTime() ? inside : u".:-/";
    return others.find(mark) == View::npos;
}

// Gets its parts one after another.
struct FilledDate
{
    // `joinedYear`: digits of a year that goes on with other parts; 0: as many as the field shows
    FilledDate(Parts order, size_t begin, View text, const SYSTEMTIME& before, size_t joinedYear = 0)
        : parts(std::move(order))
        , at(begin)
        , date(before)
        , rest(text)
    {
        while (!rest.empty() && (IsLatinDigit(rest[0]) ? AddDigit(joinedYear) : AddOther(rest[0])))
            rest.remove_prefix(1);
        if (!hasDay || date.wDay <= LimitsOf(Kind::Day, date).second)
            FitDay(date);
    }

    bool AddDigit(size_t joinedYear) // false: it has no place
    {
        const bool isFirst = digits.empty();
        if (at == parts.size() || (isFirst && at > 0 && !CanSeparate(mark, *parts[at - 1], *parts[at])))
            return false;
        const DatePart& part = *parts[at];
        const bool isHour = part.kind == Kind::Hour12 || part.kind == Kind::Hour24;
        if (isFirst) {
            const size_t run = std::min(rest.find_first_not_of(kDigits), rest.size());
            const size_t year = run == 4 ? 4 : joinedYear;
            width = part.kind == Kind::Year && run >= 4 && year ? year : part.CountDigits();
            // Where the field shows four digits of a year, "24.12.25" is no day in 2024, nor "11/2025" one in November.
            canBeShort = width == 2 || (at > 0 && (mark || numbers < 2));
            if (isHour && run % 2 && rest.find_first_of(u"ap", run) != View::npos)
                width = 1; // in "230pm", the last two digits are the minutes
        }
        numbers += numbers == 0 || mark;
        mark = 0;
        digits += rest[0];
        int number = std::stoi(std::string(digits.begin(), digits.end()));
        if (part.kind == Kind::Year && digits.size() == 2 && canBeShort)
            number += number < 50 ? 2000 : 1900;
        SetValue(part.kind, number, date); // also one that the part can't have: the user sees it
        hasDay |= part.kind == Kind::Day;
        if (digits.size() == width || (isHour && (rest[0] - u'0') * 10 > LimitsOf(part.kind, date).second)) // "830"
            EndPart();
        return true;
    }

    bool AddOther(char16_t key) // false: it has no place
    {
        const bool isTime = parts[at - (at > 0 && digits.empty())]->IsTime();
        if (IsLetter(key) ? IsLetter(mark) && !(isTime && key == u'm') : kSeparators.find(key) == View::npos)
            return false;
        if (isTime && (key == u'a' || key == u'p'))
            date.wHour = static_cast<WORD>(date.wHour % 12 + (key == u'p' ? 12 : 0));
        const bool isFirst = numbers == 0 && !mark && key != u' ' && !IsLetter(key) && at + 1 < parts.size();
        if (isFirst || (!digits.empty() && (isTime || !IsLetter(key)))) // in a date, a single letter is a slip
            EndPart();
        if (key != u' ' || !mark || mark == u'.') // of " - ", the dash counts
            mark = key;
        return true;
    }

    void EndPart()
    {
        digits.clear();
        ++at;
    }

    Parts parts;
    size_t at; // the part that gets the next digit
    SYSTEMTIME date;
    View rest; // begins with the first key that has no place
    std::u16string digits;
    size_t width = 0;  // as many digits fill the part
    char16_t mark = 0; // stands behind the last digit
    size_t numbers = 0;
    bool canBeShort = false; // two digits are a year
    bool hasDay = false;
};

} // namespace

bool CanBeMeant(const SYSTEMTIME& date, const SYSTEMTIME& former)
{
    return IsDateAndTime(date) && (date.wYear >= LimitsOf(Kind::Year, date).first || date.wYear == former.wYear);
}

std::optional<TypedDate> ReadTypedDate(std::span<const DatePart> parts, View keys, int begin, const SYSTEMTIME& before)
{
    const Parts order = ChangeableOf(parts);
    const auto indexOf = [parts](const DatePart* part) { return static_cast<int>(part - parts.data()); };
    const int last = indexOf(order.back());
    const auto first = std::ranges::find(order, begin, indexOf) - order.begin();
    const FilledDate filled(order, static_cast<size_t>(first), keys, before);
    std::optional<TypedDate> typed;
    if (filled.rest.empty() && (filled.numbers > 0 || std::cmp_greater(filled.at, first))) {
        typed = {filled.date, indexOf(order[std::min(filled.at, order.size() - 1)]), filled.digits};
    } else if (first == 0 && !filled.mark && !filled.rest.empty() && IsLatinDigit(filled.rest[0])) {
        // Behind a full date, the user types another year, or the whole date once more.
        const bool isYear = order.back()->kind == Kind::Year && CanBeMeant(filled.date, before);
        typed = ReadTypedDate(parts, filled.rest, isYear ? last : static_cast<int>(parts.size()), filled.date);
    }
    const auto time = std::ranges::find_if(parts, &DatePart::IsTime) - parts.begin();
    for (const ptrdiff_t from : {ptrdiff_t{0}, begin > time ? time : 0}) {
        const auto whole = ReadWholeDate(parts.subspan(static_cast<size_t>(from)), keys, before);
        if (whole && !(typed && typed->date == *whole))
            return TypedDate{.date = *whole, .current = last};
    }
    return typed;
}

std::optional<SYSTEMTIME> ReadWholeDate(std::span<const DatePart> parts, View text, const SYSTEMTIME& before)
{
    Parts order = ChangeableOf(parts);
    const auto time = std::ranges::find_if(order, &DatePart::IsTime);
    text.remove_prefix(std::min(text.find_first_not_of(kSeparators), text.size()));
    if (text.find_first_not_of(kDigits) == 4) // "2025-12-24"
        std::stable_sort(order.begin(), time, [](const auto* a, const auto* b) { return a->kind < b->kind; });

    for (const size_t year : {4, 2}) { // "2412261430"
        const FilledDate filled(order, 0, text, before, year);
        const size_t count = filled.at + !filled.digits.empty();
        // Each part has a number of its own, or all are joined.
        const bool isJoined = filled.numbers == 1 && filled.digits.size() % 2 == 0;
        const bool isWhole = count == order.size() || std::cmp_equal(count, time - order.begin());
        if (count > 0 && isWhole && (isJoined || filled.numbers == count) && filled.rest.empty() &&
            CanBeMeant(filled.date, before))
            return filled.date;
    }
    return {};
}

} // namespace platform
