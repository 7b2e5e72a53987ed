// Dates as texts by the pattern language, both ways.
#include "base/country_entry.h"
#include "base/date.h"

namespace client {

namespace {

using View = std::u16string_view;

// The run of equal characters that the rest of a pattern begins with.
size_t RunLength(View pattern)
{
    // The pattern must not be empty, as its first character is read. If all characters are equal,
    // the search finds nothing and the size of the pattern is the result.
    return std::min(pattern.find_first_not_of(pattern.front()), pattern.size());
}

// Quotes frame literal text; an even run of them frames nothing.
View TakeQuoted(View& pattern, size_t run)
{
    // Removes the quotes and the literal from the pattern, so the caller goes on behind them. From
    // 'at' HH it returns "at" and leaves " HH". Without a closing quote, the literal reaches to
    // the end of the pattern.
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
    // Two digits are a minimum: 7 becomes "07" for a run of 2 and "7" for a run of 1.
    text.Format(digits == 2 ? "%02d" : "%d", value);
    return C_MultiString(text);
}

// The text of a field; false when the run is none.
bool FormatField(const C_Date& date, const S_DateParts& parts, const C_LaenderCache_Eintrag& country, char16_t field,
                 size_t run, C_MultiString& text)
{
    const int32_t hour = date.GetHour();
    const auto number = [&](int32_t value) {
        text = Number(value, run);
        return run <= 2;
    };
    switch (field) {
    case u'D': case u'd': case u'T': case u't': {
        // Weekdays count from 1, the table of names from 0. The months below are shifted in the
        // same way.
        const auto weekday = static_cast<size_t>(parts.weekday - 1);
        if (run <= 2)
            return number(parts.day);
        text = run == 3 ? country.shortWeekdays[weekday] : country.longWeekdays[weekday];
        return run <= 4;
    }
    case u'M': {
        const auto month = static_cast<size_t>(parts.month - 1);
        if (run <= 2)
            return number(parts.month);
        text = run == 3 ? country.shortMonths[month] : country.longMonths[month];
        return run <= 4;
    }
    case u'Y': case u'y': case u'J': case u'j':
        // For 2024, a run of 2 gives "24" and a run of 4 gives "2024". Other lengths are refused
        // by the result, and the caller then ignores the text.
        text = run == 2 ? Number(date.GetYear() % 100, 2) : Number(date.GetYear(), 1);
        return run == 2 || run == 4;
    case u'H': return number(hour);
    // On the clock with twelve hours, 0 and 12 both show as 12, and 13 shows as 1.
    case u'h': return number(hour % 12 == 0 ? 12 : hour % 12);
    case u'm': return number(date.GetMinute());
    // The milliseconds count from the start of the minute: 34567 gives second 34 here and the
    // fraction 567 below.
    case u's': return number(date.GetMilliseconds() / 1000);
    case u'F': case u'f': {
        C_StringA digits;
        digits.Format("%03d", date.GetMilliseconds() % 1000);
        // The fraction is cut off, not rounded: 567 gives "5" for a run of 1.
        text = digits.Left(static_cast<int32_t>(run));
        return run <= 3;
    }
    case u'A': case u'a':
        text = run == 1 ? (hour > 11 ? "P" : "A") : (hour > 11 ? "PM" : "AM");
        return run <= 2;
    default: return false;
    }
}

bool IsDigit(char16_t character)
{
    return character >= u'0' && character <= u'9';
}

class DateTextReader
{
public:
    explicit DateTextReader(View text) : mText(text) {}

    void AddLiteral(View literal) { mLiteral.append(literal); }

    // Passes what the pattern wrote out. The first difference drops the rest of it without failing.
    void ConsumeDateLiteral()
    {
        for (const char16_t character : mLiteral) {
            if (mText.empty() || mText.front() != character)
                break;
            mText.remove_prefix(1);
        }
        // Emptied even after a difference, so that the next field starts with a new literal.
        mLiteral.clear();
        // Spaces before a field are skipped, also those that the pattern does not have, which lets
        // padded numbers such as " 5" pass.
        mText.remove_prefix(std::min(mText.find_first_not_of(u' '), mText.size()));
    }

    bool IsAtEnd() const { return mText.empty(); }

    // Reads up to the given number of digits and stops at the first other character. No digit
    // gives 0, and the count tells this apart from a "0" that was read.
    int32_t ReadDigits(size_t most, size_t* count = nullptr)
    {
        int32_t value = 0;
        size_t read = 0;
        for (; read < most && !mText.empty() && IsDigit(mText.front()); ++read) {
            // A long run in the pattern allows many digits. Capping the value before the
            // multiplication keeps it at 1000009 or below, so it cannot overflow.
            value = std::min(value, 100000) * 10 + (mText.front() - u'0');
            mText.remove_prefix(1);
        }
        if (count)
            *count = read;
        return value;
    }

private:
    View mText;
    std::u16string mLiteral;
};

} // namespace

C_MultiString C_Date::Format(const C_LaenderCache_Eintrag* country, const C_MultiString& pattern) const
{
    C_MultiString result;
    if (!country)
        return result;
    // The two names of standard formats, in German or English, stand for the patterns of the
    // country. Any other text is itself the pattern.
    C_StringU named = pattern.GetU();
    if (named == u"Kurzformat" || named == u"Short format")
        named = country->shortDatePattern.GetU();
    else if (named == u"Langformat" || named == u"Long format")
        named = country->longDatePattern.GetU();

    const S_DateParts parts = GetParts();
    View rest = named.GetView();
    while (!rest.empty()) {
        const char16_t character = rest.front();
        const size_t run = RunLength(rest);
        C_MultiString text;
        if (character == u'\'') {
            for (const char16_t quoted : TakeQuoted(rest, run))
                result.AppendChar(quoted);
        } else if (FormatField(*this, parts, *country, character, run, text)) {
            result.Append(text);
            rest.remove_prefix(run);
        } else {
            // A character that is no field is copied, and so is the first letter of a run with an
            // unsupported length. The rest is then tried again: "yyy" gives "y" and after it the
            // year with two digits, such as "y24".
            result.AppendChar(character);
            rest.remove_prefix(1);
        }
    }
    return result;
}

// Goes through the pattern and takes the matching parts off the front of the text. The result is
// written on success alone, so the caller's value survives a failure.
bool ParseDateText(const C_MultiString& pattern, const C_MultiString& text, C_DateTime& result)
{
    const C_StringU patternText = pattern.GetU();
    const C_StringU valueText = text.GetU();
    View rest = patternText.GetView();
    DateTextReader reader(valueText.GetView());
    int32_t year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0, fraction = 0;

    while (!rest.empty()) {
        const char16_t field = rest.front();
        const size_t run = RunLength(rest);
        if (field == u'\'') {
            // Literals are collected until the next field and compared there in one go; those
            // after the last field are compared behind the loop.
            reader.AddLiteral(TakeQuoted(rest, run));
            continue;
        }
        if (View(u"DdTtMYyJjHhmsFf").find(field) == View::npos) {
            reader.AddLiteral(rest.substr(0, 1));
            rest.remove_prefix(1);
            continue;
        }
        rest.remove_prefix(run);
        reader.ConsumeDateLiteral();
        switch (field) {
        case u'D': case u'd': case u'T': case u't':
            // Up to two digits are read whatever the length of the run, so "d" also accepts "15".
            // Unlike the time fields, the day and the month must be present.
            if (reader.IsAtEnd() || (day = reader.ReadDigits(2)) < 1 || day > 31)
                return false;
            break;
        case u'M':
            if (reader.IsAtEnd() || (month = reader.ReadDigits(2)) < 1 || month > 12)
                return false;
            break;
        case u'Y': case u'y': case u'J': case u'j': {
            size_t digits;
            year = reader.ReadDigits(run, &digits);
            // The number of digits in the text decides, not the pattern: with "yyyy", "69" becomes
            // 2069 and "70" becomes 1970.
            if (digits == 2)
                year += year < 70 ? 2000 : 1900;
            break;
        }
        case u'H': case u'h':
            // If the text has already ended, this reads 0 and passes. A date without a time
            // therefore fits a pattern with one and means midnight.
            if ((hour = reader.ReadDigits(2)) > 23)
                return false;
            break;
        case u'm':
            if ((minute = reader.ReadDigits(2)) > 59)
                return false;
            break;
        case u's':
            if ((second = reader.ReadDigits(2)) > 59)
                return false;
            break;
        default: {
            size_t digits;
            fraction = reader.ReadDigits(std::min<size_t>(run, 3), &digits);
            // The digits stand behind the decimal point, so "5" means 500 milliseconds and "56"
            // means 560.
            fraction *= digits == 1 ? 100 : digits == 2 ? 10 : 1;
            break;
        }
        }
    }
    reader.ConsumeDateLiteral();
    // Text that the pattern does not cover makes the whole input invalid.
    if (!reader.IsAtEnd())
        return false;

    // The date must exist as it was read.
    S_DateParts parts;
    parts.year = static_cast<int16_t>(year);
    parts.month = month;
    parts.day = day;
    YmdToDayOfYear(parts);
    // The comparison uses the numbers as read, which also catches a year too large for 16 bits:
    // 70000 is stored as 4464 and differs.
    if (parts.year != year || parts.month != month || parts.day != day)
        return false;
    // Seconds and fraction are joined to milliseconds within the minute, the form that FormatField
    // takes apart: 34 and 567 give 34567.
    result = C_DateTime(C_Date::FromYmd(year, month, day), hour, minute, second * 1000 + fraction);
    return true;
}

} // namespace client
