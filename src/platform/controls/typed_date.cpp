#include "platform/controls/typed_date.h"

#include "platform/system/letters.h"

#include <algorithm>

namespace platform {

namespace {

using View = std::u16string_view;
using Kind = DatePart::Kind;
using Parts = std::vector<const DatePart*>;

constexpr View kDigits = u"0123456789";

bool IsLatinDigit(char16_t character)
{
    return kDigits.find(character) != View::npos;
}

Parts ChangeableOf(std::span<const DatePart> parts)
{
    Parts changeable;
    for (const DatePart& part : parts) {
        if (part.CanChange())
            changeable.push_back(&part);
    }
    return changeable;
}

size_t WidthOf(const DatePart& part)
{
    return part.kind == Kind::Year && part.text.size() > 2 ? 4 : 2;
}

// A number that its part can't have is taken, too: the user sees it.
void SetNumber(const DatePart& part, bool canBeShort, View digits, SYSTEMTIME& date)
{
    int number = std::stoi(std::string(digits.begin(), digits.end()));
    if (part.kind == Kind::Year && digits.size() == 2 && canBeShort)
        number += number < 50 ? 2000 : 1900;
    SetValue(part.kind, number, date);
}

// Gets its parts one after another.
struct FilledDate
{
    FilledDate(Parts order, size_t begin, View text, const SYSTEMTIME& before)
        : parts(std::move(order))
        , at(begin)
        , date(before)
    {
        while (count < text.size() && Add(text.substr(count), count > 0 ? text[count - 1] : u' '))
            ++count;
        if (!hasDay || date.wDay <= LimitsOf(Kind::Day, date).second)
            FitDay(date);
    }

    bool Add(View keys, char16_t former) // false: the first key has no place
    {
        const DatePart& part = *parts[std::min(at, parts.size() - 1)];
        const char16_t key = keys[0];
        bool isFull = !digits.empty();
        if (IsLatinDigit(key)) {
            if (at == parts.size())
                return false;
            if (!isFull) {
                const size_t run = std::min(keys.find_first_not_of(kDigits), keys.size());
                const bool isShort = run == 6 && at + 1 < parts.size() && parts[at + 1]->IsTime(); // "2412251430"
                const size_t usual = isShort ? 2 : WidthOf(part);
                width = part.kind == Kind::Year && run == 4 ? 4 : usual;
                isJoined = IsLatinDigit(former);
            }
            numbers += !IsLatinDigit(former);
            digits += key;
            // Where the field shows four digits of a year, "24.12.25" is no day in 2024, nor "11/2025" one in November.
            SetNumber(part, WidthOf(part) == 2 || (at > 0 && !(isJoined && numbers > 1)), digits, date);
            hasDay |= part.kind == Kind::Day;
            const bool isHour = part.kind == Kind::Hour12 || part.kind == Kind::Hour24;
            isFull =
                digits.size() == width || (isHour && (key - u'0') * 10 > LimitsOf(part.kind, date).second); // "830"
        } else if (parts[at - (at > 0 && !isFull)]->IsDate() && (key == u':' || IsLetter(key))) {
            return key != u':' && !IsLetter(former); // a single letter is a slip
        } else if (key == u'a' || key == u'p') {
            date.wHour = static_cast<WORD>(date.wHour % 12 + (key == u'p' ? 12 : 0));
        }
        if (isFull) {
            digits.clear();
            ++at;
        }
        return true;
    }

    Parts parts;
    size_t at; // the part that gets the next digit
    SYSTEMTIME date;
    std::u16string digits;
    size_t width = 0; // as many digits fill the part
    size_t count = 0; // of the keys that have a place
    size_t numbers = 0;
    bool isJoined = false; // no separator stands in front of the part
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
    const size_t end = filled.count;
    std::optional<TypedDate> typed;
    if (end == keys.size() && filled.numbers > 0) {
        typed = {filled.date, indexOf(order[std::min(filled.at, order.size() - 1)]), filled.digits};
    } else if (first == 0 && end < keys.size() && IsLatinDigit(keys[end]) && IsLatinDigit(keys[end - 1])) {
        // Behind a full date, the user types another year, or the whole date once more.
        const bool isYear = order.back()->kind == Kind::Year && CanBeMeant(filled.date, before);
        const int next = isYear ? last : static_cast<int>(parts.size());
        typed = ReadTypedDate(parts, keys.substr(end), next, filled.date);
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
    const View number = text.substr(std::min(text.find_first_of(kDigits), text.size()));
    if (number.find_first_not_of(kDigits) == 4) // "2025-12-24"
        std::stable_sort(order.begin(), time, [](const auto* a, const auto* b) { return a->kind < b->kind; });

    const FilledDate filled(order, 0, text, before);
    const bool isOpen = !filled.digits.empty();
    const size_t count = filled.at + isOpen;
    const bool isWhole = count == order.size() || (count > 0 && std::cmp_equal(count, time - order.begin()));
    // Each part has a number of its own, or all are joined, with a year as the field shows it.
    const bool isJoined = filled.numbers == 1 && (!isOpen || filled.digits.size() == WidthOf(*order[filled.at]));
    if (filled.count < text.size() || !isWhole || !(isJoined || filled.numbers == count) ||
        !CanBeMeant(filled.date, before))
        return {};
    return filled.date;
}

} // namespace platform
