#include "platform/controls/typed_date.h"

#include "platform/system/letters.h"

#include <algorithm>

namespace platform {

namespace {

using View = std::u16string_view;
using Kind = DatePart::Kind;
using Parts = std::vector<const DatePart*>;

bool IsLatinDigit(char16_t character)
{
    return character >= u'0' && character <= u'9';
}

int ToNumber(View digits)
{
    int number = 0;
    for (const char16_t digit : digits)
        number = number * 10 + (digit - u'0');
    return number;
}

constexpr SYSTEMTIME kLongMonth{.wMonth = 1}; // each month can get 31 days while its year is not known

std::optional<int> ToValue(Kind kind, View digits)
{
    const int number = ToNumber(digits);
    const int century = kind != Kind::Year || digits.size() != 2 ? 0 : number < 50 ? 2000 : 1900;
    const auto [lowest, highest] = LimitsOf(kind == Kind::Hour12 ? Kind::Hour24 : kind, kLongMonth);
    const int value = number + century;
    const bool isLikely = value < 2200 || value % 100 == 99; // 9999 stands for ever, but 2514 is 2025 with an hour
    return value >= lowest && value <= highest && isLikely ? std::optional(value) : std::nullopt;
}

// Fills one part after another.
struct FilledDate
{
    // `isExact`: "830" is no time, as "08:30" and "0830" are.
    FilledDate(Parts order, size_t begin, View keys, const SYSTEMTIME& before, bool isExact)
        : typed{.date = before}
        , parts(std::move(order))
        , at(begin)
    {
        for (size_t i = 0; i < keys.size() && typed.fits; ++i) {
            if (IsLatinDigit(keys[i]))
                AddDigit(keys[i], isExact);
            else
                AddOther(keys[i]);
        }
        const bool exists = typed.date.wDay <= LimitsOf(Kind::Day, typed.date).second;
        typed.isComplete &= exists || !hasDay;
        FitDay(typed.date);
    }

    void AddDigit(char16_t digit, bool isExact)
    {
        if (at == parts.size()) {
            typed.fits = false;
            return;
        }
        const Kind kind = parts[at]->kind;
        typed.digits += digit;
        const std::optional<int> value = ToValue(kind, typed.digits);
        typed.isComplete = value.has_value(); // "0" and "202" need another digit
        if (value)
            SetValue(kind, *value, typed.date);
        hasDay |= kind == Kind::Day;
        const bool leadsOn = !isExact && parts[at]->IsTime() && at + 1 < parts.size(); // "830"
        if (typed.digits.size() == (kind == Kind::Year ? 4 : 2) ||
            (leadsOn && ToNumber(typed.digits) * 10 > LimitsOf(kind, kLongMonth).second)) {
            EndPart();
            isJoined = true;
        }
    }

    void AddOther(char16_t key)
    {
        isWritten &= !IsShort();
        const bool isHour =
            key == u':' && !typed.digits.empty() && parts[at]->IsDate(); // "24.12. 14:30" lacks its year
        if (!typed.digits.empty())
            EndPart();
        isJoined = false;
        const bool hasHalf = std::ranges::find(parts, Kind::Hour12, &DatePart::kind) != parts.end();
        const bool isHalf = hasHalf && View(u"ap").find(key) != View::npos;
        if (isHalf)
            typed.date.wHour = static_cast<WORD>(typed.date.wHour % 12 + (key == u'p' ? 12 : 0));
        const bool isWord = IsLetter(key) && !isHalf && !(hasHalf && key == u'm');
        isWritten &= !isWord;
        if ((isWord && at < parts.size() && parts[at]->IsDate()) || isHour)
            typed.fits = typed.isComplete = false;
    }

    void EndPart()
    {
        // A year in front has four digits, else "24.12.2025" would be the 20th in 2024.
        typed.isComplete &= at > 0 || parts[at]->kind != Kind::Year || typed.digits.size() > 2;
        typed.fits = typed.isComplete;
        if (!typed.fits)
            return;
        typed.digits.clear();
        ++at;
    }

    // No part of the date, or of the time, is missing.
    bool IsWhole() const
    {
        const size_t count = at + !typed.digits.empty();
        const bool isDate = count > 0 && std::cmp_equal(count, std::ranges::count_if(parts, &DatePart::IsDate));
        return typed.fits && typed.isComplete && isWritten && !IsShort() && (count == parts.size() || isDate);
    }
    bool IsShort() const { return isJoined && typed.digits.size() == 1; } // "230" is not 23:00

    TypedDate typed;
    Parts parts;
    size_t at;             // the part that gets the next digit
    bool isJoined = false; // no separator stands in front of the part
    bool hasDay = false;
    bool isWritten = true; // as other programs write dates
};

Parts ChangeableOf(std::span<const DatePart> parts)
{
    Parts changeable;
    for (const DatePart& part : parts) {
        if (part.CanChange())
            changeable.push_back(&part);
    }
    return changeable;
}

FilledDate ReadExactly(Parts order, size_t begin, View keys, const SYSTEMTIME& before)
{
    if (keys.find_first_not_of(u"0123456789") == 4) // the year stands in front
        std::stable_sort(order.begin(), std::ranges::find_if(order, &DatePart::IsTime),
                         [](const auto* a, const auto* b) { return a->kind < b->kind; });
    return FilledDate(std::move(order), begin, keys, before, true);
}

} // namespace

TypedDate ReadTypedDate(std::span<const DatePart> parts, View keys, int begin, const SYSTEMTIME& before)
{
    const Parts order = ChangeableOf(parts);
    const auto start = std::ranges::find(order, &parts[static_cast<size_t>(begin)]) - order.begin();
    const auto time = std::ranges::find_if(order, &DatePart::IsTime) - order.begin();
    FilledDate filled(order, static_cast<size_t>(start), keys, before, false);
    for (const ptrdiff_t first : {start < time ? 0 : time, ptrdiff_t{0}}) {
        const FilledDate whole = ReadExactly(order, static_cast<size_t>(first), keys, before);
        if (whole.IsWhole() || (!filled.typed.fits && whole.typed.fits))
            filled = whole;
    }
    TypedDate typed = filled.typed;
    typed.current = static_cast<int>(filled.parts[std::min(filled.at, order.size() - 1)] - parts.data());
    return typed;
}

std::optional<SYSTEMTIME> ReadWholeDate(std::span<const DatePart> parts, View text, const SYSTEMTIME& before)
{
    const FilledDate filled = ReadExactly(ChangeableOf(parts), 0, text, before);
    return filled.IsWhole() ? std::optional(filled.typed.date) : std::nullopt;
}

} // namespace platform
