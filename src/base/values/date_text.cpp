// Converts dates to texts and back, by the pattern language.
#include "base/records/buffer.h"
#include "base/text/written_numbers.h"
#include "base/values/country_entry.h"
#include "base/values/date.h"
#include "base/values/date_patterns.h"

#include "platform/system/letters.h"

#include <algorithm>

namespace client {

namespace {

using View = std::u16string_view;

constexpr size_t kLongestField = 4; // a longer run of letters begins with a letter that is copied

// Returns how often the first character is repeated at the start of the pattern.
size_t RunLength(View pattern)
{
    return std::min(pattern.find_first_not_of(pattern.front()), pattern.size());
}

// Quotes enclose literal text. An even number of successive quotes encloses nothing.
View TakeQuoted(View& pattern)
{
    const size_t run = RunLength(pattern);
    pattern.remove_prefix(run);
    if (run % 2 == 0)
        return {};
    const size_t end = std::min(pattern.find(u'\''), pattern.size());
    const View quoted = pattern.substr(0, end);
    pattern.remove_prefix(std::min(end + 1, pattern.size()));
    return quoted;
}

C_MultiString Number(int32_t value, size_t digits)
{
    C_StringA text;
    text.Format("%0*d", static_cast<int>(digits), value);
    return C_MultiString(text);
}

// Maps a pattern letter to its field: d, M, y, H, h, m, s, f or a. German patterns use T for the day and J for the
// year. Returns 0 for any other character.
char16_t FieldOf(char16_t letter)
{
    constexpr View kLetters = u"DdTtMYyJjHhmsFfAa";
    constexpr View kFields = u"ddddMyyyyHhmsffaa";
    const size_t found = kLetters.find(letter);
    return found == View::npos ? u'\0' : kFields[found];
}

// Makes the text of one field. Returns false when the run of letters is no field.
bool FormatField(const C_Date& date, const S_DateParts& parts, const C_LaenderCache_Eintrag& country, char16_t letter,
                 size_t run, C_MultiString& text)
{
    const int32_t hour = date.GetHour();
    const auto number = [&](int32_t value) {
        text = Number(value, std::min<size_t>(run, 2));
        return run <= 2;
    };
    const auto name = [&](const auto& shortNames, const auto& longNames, int32_t which) {
        text = run == 3 ? shortNames[static_cast<size_t>(which - 1)] : longNames[static_cast<size_t>(which - 1)];
        return run <= 4;
    };
    switch (FieldOf(letter)) {
    case u'd': return run <= 2 ? number(parts.day) : name(country.shortWeekdays, country.longWeekdays, parts.weekday);
    case u'M': return run <= 2 ? number(parts.month) : name(country.shortMonths, country.longMonths, parts.month);
    case u'y':
        text = run == 2 ? Number(date.GetYear() % 100, 2) : Number(date.GetYear(), 1);
        return run == 2 || run == 4;
    case u'H': return number(hour);
    case u'h': return number(hour % 12 == 0 ? 12 : hour % 12);
    case u'm': return number(date.GetMinute());
    case u's': return number(date.GetMilliseconds() / 1000);
    case u'f': text = Number(date.GetMilliseconds() % 1000, 3).GetA().Left(static_cast<int32_t>(run)); return run <= 3;
    case u'a': text = C_StringA(hour > 11 ? "PM" : "AM").Left(static_cast<int32_t>(run)); return run <= 2;
    default: return false;
    }
}

} // namespace

C_MultiString C_Date::Format(const C_LaenderCache_Eintrag* country, const C_MultiString& pattern) const
{
    C_MultiString result;
    if (!country)
        return result;
    const C_StringU resolved = country->ResolveDatePattern(pattern.GetU());
    const S_DateParts parts = GetParts();
    View rest = resolved.GetView();
    while (!rest.empty()) {
        const char16_t character = rest.front();
        const size_t run = RunLength(rest.substr(0, kLongestField + 1));
        C_MultiString text;
        if (character == u'\'') {
            for (const char16_t quoted : TakeQuoted(rest))
                result.AppendChar(quoted);
        } else if (FormatField(*this, parts, *country, character, run, text)) {
            result.Append(text);
            rest.remove_prefix(run);
        } else {
            result.AppendChar(character);
            rest.remove_prefix(1);
        }
    }
    return result;
}

bool ParseDateText(const C_MultiString& pattern, const C_MultiString& text, C_DateTime& result)
{
    struct S_Field
    {
        char16_t letter;
        int32_t least, most;
        int32_t value = 0;
    };
    S_Field fields[] = {{u'y', 0, INT16_MAX}, {u'M', 1, 12}, {u'd', 1, 31}, {u'H', 0, 23},
                        {u'm', 0, 59},        {u's', 0, 59}, {u'f', 0, 999}};
    View rest = text.GetU().GetView();
    std::u16string literal;
    const auto skipLiteral = [&] { // from the first difference on the rest of it is ignored; this is no error
        rest.remove_prefix(static_cast<size_t>(std::ranges::mismatch(rest, literal).in1 - rest.begin()));
        rest.remove_prefix(std::min(rest.find_first_not_of(u' '), rest.size()));
        literal.clear();
    };
    for (View format = pattern.GetU().GetView(); !format.empty();) {
        const char16_t letter = FieldOf(format.front()) == u'h' ? u'H' : FieldOf(format.front());
        auto* field = std::ranges::find(fields, letter, &S_Field::letter);
        if (format.front() == u'\'') {
            literal += TakeQuoted(format);
        } else if (field == std::end(fields)) { // "am" and "pm" are not read
            literal += format.front();
            format.remove_prefix(1);
        } else {
            skipLiteral();
            const size_t run = RunLength(format);
            const size_t longest = letter == u'y'   ? std::min<size_t>(run, 9)
                                   : letter == u'f' ? std::min<size_t>(run, 3)
                                                    : 2;
            const View digits = rest.substr(0, std::min(rest.find_first_not_of(kDigits), longest));
            field->value = 0;
            for (const char16_t digit : digits)
                field->value = field->value * 10 + (digit - u'0');
            if (letter == u'y' && digits.size() == 2)
                field->value += field->value < 70 ? 2000 : 1900;
            for (size_t i = digits.size(); letter == u'f' && i < 3; ++i)
                field->value *= 10; // milliseconds
            if (field->value < field->least || field->value > field->most)
                return false;
            format.remove_prefix(run);
            rest.remove_prefix(digits.size());
        }
    }
    skipLiteral();
    if (!rest.empty())
        return false;

    // Values that YmdToDayOfYear has to correct do not exist as a date.
    const auto& [year, month, day, hour, minute, second, fraction] = fields;
    S_DateParts parts;
    parts.year = static_cast<int16_t>(year.value);
    parts.month = month.value;
    parts.day = day.value;
    YmdToDayOfYear(parts);
    if (parts.year != year.value || parts.month != month.value || parts.day != day.value)
        return false;
    result =
        C_DateTime(C_Date(parts.year, parts.dayOfYear), hour.value, minute.value, second.value * 1000 + fraction.value);
    return true;
}

C_StringU WithoutWeekday(const C_StringU& pattern)
{
    std::u16string kept;
    bool isBehindWeekday = false; // what separates the weekday from the next field goes with it
    for (View rest = pattern.GetView(); !rest.empty();) {
        const View from = rest;
        const char16_t field = FieldOf(rest.front());
        const size_t run = RunLength(rest);
        if (rest.front() == u'\'')
            TakeQuoted(rest);
        else
            rest.remove_prefix(run);
        const bool isWeekday = field == u'd' && run > 2;
        isBehindWeekday = isWeekday || (isBehindWeekday && !field);
        if (!isBehindWeekday)
            kept += from.substr(0, from.size() - rest.size());
    }
    kept.resize(kept.find_last_not_of(u" ,") + 1);
    return C_StringU(View(kept));
}

} // namespace client
