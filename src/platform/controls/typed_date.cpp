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

bool BeginsWithCentury(View digits)
{
    return digits.starts_with(u"19") || digits.starts_with(u"20");
}

struct Number
{
    View digits;
    char16_t behind = 0;   // the next character; 0: the user may go on typing this number
    bool isJoined = false; // to the number before, as in "8.15"
    bool isTime = false;

    // Rather a year than a day with its month.
    bool IsYear() const { return digits.size() == 4 && !isTime && BeginsWithCentury(digits); }
    bool MayBeTime() const { return !IsYear() && behind != u'.' && behind != u','; } // "5.12. am Abend" has none
    bool IsFull() const { return !behind && digits.size() >= (BeginsWithCentury(digits) && !isTime ? 4 : 2); }
};

// The numbers and names of a text.
struct Written
{
    Written(View text, const MonthFinder& findMonth, bool hasFieldTime)
        : mbHasFieldTime(hasFieldTime)
    {
        bool isJoined = false;
        for (size_t i = 0; i < text.size();) {
            const auto belongs = IsLatinDigit(text[i]) ? IsLatinDigit : IsLetter;
            const View rest = text.substr(i);
            const auto length = static_cast<size_t>(std::ranges::find_if_not(rest, belongs) - rest.begin());
            const View word = rest.substr(0, std::max<size_t>(length, 1));
            if (IsLatinDigit(word.front())) {
                const char16_t behind = length < rest.size() ? rest[length] : u'\0';
                const bool isTime = behind == u':' || (isJoined && numbers.back().isTime);
                // "241220259:30": the field has led the user from the year to the hour.
                const size_t date = behind == u':' && length > 4 ? (length - 1) / 2 * 2 : 0;
                if (date > 0)
                    numbers.push_back({word.substr(0, date), u'\0', isJoined});
                numbers.push_back({word.substr(date), behind, isJoined && date == 0, isTime});
                isJoined = true;
            } else if (length == 0) {
                isJoined = isJoined && word != u"," && (word != u" " || IsLetter(text[i - 1])); // "14 h 30"
                skipped += i == static_cast<size_t>(skipped) && word != u" ";
            } else if (const int found = findMonth(word)) {
                month = found; // the last one counts: the "mar." in front of "3 juin" is a Tuesday
                isMonthFirst = numbers.empty();
                isJoined = false;
            } else {
                isJoined = ReadHourWord(word);
            }
            i += word.size();
        }
        const auto count = std::ranges::count(numbers, false, &Number::isTime);
        const bool isPair = count > 1 && numbers.back().isJoined && !numbers[numbers.size() - 2].isJoined;
        if (isPair && count > (month ? 2 : 3)) // "24.12. 8.15"
            MarkTime();
        else if (isMonthFirst && count > 1 && numbers[1].isJoined)
            month = 0; // that of "mar. 02/06" is a Tuesday, too
    }

    void MarkTime() // the last number, with the hour that it is joined to
    {
        for (auto number = numbers.end() - (numbers.back().isJoined ? 2 : 1); number != numbers.end(); ++number)
            number->isTime = true;
    }

    // Three joined numbers are a date, also in front of "a 8h". Where the field has no time, so are the first ones,
    // whatever letter slips in behind them.
    bool EndsWithDate() const
    {
        const auto first = std::ranges::find(numbers.rbegin(), numbers.rend(), false, &Number::isJoined) + 1;
        const auto joined = first - numbers.rbegin();
        const bool isDate = joined > 2 || (first == numbers.rend() && !mbHasFieldTime);
        return !numbers.back().MayBeTime() || (isDate && !numbers.back().isTime);
    }

    // "8.15 pm", "8 Uhr" and "8h15" are times. Returns true when minutes may follow.
    bool ReadHourWord(View word)
    {
        static constexpr struct
        {
            View word;
            char16_t half = 0;
        } kWords[] = {
            {u"a", u'a'}, {u"am", u'a'}, {u"p", u'p'}, {u"pm", u'p'}, {u"\u5348\u524D", u'a'}, {u"\u5348\u5F8C", u'p'},
            {u"h"},       {u"uhr"},      {u"\u6642"}};
        const auto* found =
            std::ranges::find_if(kWords, [=](const auto& known) { return EqualNoCase(word, known.word); });
        const bool isBehind = word.front() != u'\u5348'; // the Japanese words for the half stand in front of the time
        if (found == std::end(kWords) || (isBehind && (numbers.empty() || EndsWithDate())))
            return false;
        half = found->half ? found->half : half;
        if (isBehind)
            MarkTime();
        return !found->half;
    }

    std::vector<Number> numbers;
    int month = 0; // that has a name
    bool isMonthFirst = false;
    char16_t half = 0; // of the day: 'a' or 'p'
    int skipped = 0;   // separators in front

private:
    bool mbHasFieldTime;
};

size_t LongestOf(Kind kind)
{
    return kind == Kind::Year ? 4 : 2;
}

constexpr SYSTEMTIME kLongMonth{.wMonth = 1}; // each month can get 31 days while its year is not known

// No further digit is possible.
bool IsFull(Kind kind, View digits)
{
    return digits.size() >= LongestOf(kind) || ToNumber(digits) * 10 > LimitsOf(kind, kLongMonth).second;
}

std::optional<int> ToValue(Kind kind, View digits)
{
    if (digits.size() > LongestOf(kind) || (kind == Kind::Year && digits.size() % 2 != 0))
        return {};
    const int number = ToNumber(digits);
    const int century = kind != Kind::Year || digits.size() > 2 ? 0 : number < 50 ? 2000 : 1900;
    const auto [lowest, highest] = LimitsOf(kind == Kind::Hour12 ? Kind::Hour24 : kind, kLongMonth);
    const int value = number + century;
    return value >= lowest && value <= highest ? std::optional(value) : std::nullopt;
}

// Gives the numbers of a text to the parts of a date, in this order.
class DateReader
{
public:
    // `fewest`: digits that each part has in a number without separators
    DateReader(const Written& written, Parts parts, const SYSTEMTIME& before, size_t fewest)
        : mFewest(fewest)
        , mParts(std::move(parts))
        , mCurrent(mParts.front())
        , mDate(before)
    {
        if (written.month && std::erase_if(mParts, [](const DatePart* part) { return part->kind == Kind::Month; }))
            Set(Kind::Month, written.month);
        // The digits of a date go on into the time only when nothing else shows where that begins.
        const bool isSplit = written.month || std::ranges::any_of(written.numbers, &Number::isTime);
        const auto times = static_cast<size_t>(std::ranges::find_if(mParts, &DatePart::IsTime) - mParts.begin());
        size_t date = 0, time = times;
        for (const Number& number : written.numbers)
            mbMakesDate &=
                Place(number, number.isTime ? time : date, isSplit && !number.isTime ? times : mParts.size());

        const bool hasHour = IsGiven(Kind::Hour12) || IsGiven(Kind::Hour24);
        if (hasHour && written.half)
            mDate.wHour = static_cast<WORD>(mDate.wHour % 12 + (written.half == u'p' ? 12 : 0));
        if (hasHour && !IsGiven(Kind::Minute))
            Set(Kind::Minute, 0);
        if (IsGiven(Kind::Minute) && !IsGiven(Kind::Second))
            mDate.wSecond = 0;
        const bool exists = !IsGiven(Kind::Day) || mDate.wDay <= LimitsOf(Kind::Day, mDate).second;
        mbMakesDate &= exists || (mDate.wDay == 29 && !IsGiven(Kind::Year)); // the year is not typed yet
        mTyped.isComplete &= exists && !mGiven.empty();
        FitDay(mDate);
    }

    bool MakesDate() const { return mbMakesDate; }
    bool IsWhole() const { return mbMakesDate && IsGiven(Kind::Day) && IsGiven(Kind::Month) && IsGiven(Kind::Year); }
    bool Fits() const { return mbMakesDate && mbFits; } // each number has found its place

    TypedDate GetTyped(std::span<const DatePart> parts) const
    {
        TypedDate typed = mTyped;
        typed.isDate = mGiven.size() >= std::min<size_t>(mParts.size(), 2);
        typed.current = static_cast<int>(mCurrent - parts.data());
        if (!mGiven.empty() || !typed.digits.empty())
            typed.date = mDate;
        return typed;
    }

private:
    bool IsGiven(Kind kind) const { return std::ranges::find(mGiven, kind) != mGiven.end(); }
    void Set(Kind kind, int value)
    {
        SetValue(kind, value, mDate);
        mGiven.push_back(kind);
    }

    // Fills the parts from `at` on. Returns false when the number makes no date.
    bool Place(const Number& number, size_t& at, size_t end)
    {
        mbFits &= at < end;
        if (at == end) // a remark, or what the field has no place for
            return true;
        for (View digits = number.digits; !digits.empty();) {
            if (at == end)
                return false;
            const Kind kind = mParts[at]->kind;
            const View own = digits.substr(0, ShareOf(std::span(mParts).subspan(at, end - at), number, digits));
            digits.remove_prefix(own.size());
            const std::optional<int> value = ToValue(kind, own);
            const bool isOpen = digits.empty() && !number.behind && !IsFull(kind, own);
            if (value)
                Set(kind, *value);
            else if (!isOpen)
                return false;
            mTyped.isComplete = value.has_value(); // "0" and "202" need another digit
            mTyped.digits = isOpen ? own : View();
            at += !isOpen;
        }
        mTyped.isOver = at == mParts.size() && number.IsFull();
        mCurrent = mParts[std::min(at, mParts.size() - 1)];
        return true;
    }

    // Returns how many of the digits belong to the first of the parts that are left for them.
    size_t ShareOf(std::span<const DatePart* const> parts, const Number& number, View digits) const
    {
        const Kind kind = parts.front()->kind;
        if (parts.size() == 1 || (number.behind && digits.size() <= LongestOf(kind)))
            return View::npos;
        const bool isOfPairs = digits.size() > 4 && digits.size() == 2 * parts.size() && // "251224", but not "202509"
                               ToValue(parts[1]->kind, digits.substr(2, 2));
        if (kind == Kind::Year)
            return BeginsWithCentury(digits) && !isOfPairs ? 4 : 2;
        // While it is typed, the next part begins as soon as one is full. Later, "4711" is no date.
        const bool isHour = kind == Kind::Hour12 || kind == Kind::Hour24;
        const bool hasOneDigit = isHour && number.behind && digits.size() == 3; // "115 pm"
        return hasOneDigit || ((isHour || !number.behind) && IsFull(kind, digits.substr(0, 1))) ? mFewest : 2;
    }

    size_t mFewest;
    Parts mParts;
    const DatePart* mCurrent; // gets the next digit
    SYSTEMTIME mDate;
    std::vector<Kind> mGiven;
    TypedDate mTyped{.isComplete = true};
    bool mbMakesDate = true;
    bool mbFits = true;
};

// Puts the parts of the date into the order in which the text has them, where that does not follow the format.
Parts FindOrder(const Parts& format, const Written& written)
{
    const std::vector<Number>& numbers = written.numbers;
    if (numbers.empty())
        return format;
    const Number& first = numbers.front();
    const bool beginsWithYear =
        first.digits.size() == 8 ? BeginsWithCentury(first.digits) : first.IsYear() && (first.behind || written.month);
    const bool hasYear = std::ranges::any_of(numbers, &Number::IsYear);
    const bool hasTwo = std::ranges::count(numbers, false, &Number::isTime) == 2; // the month and the day
    if (!beginsWithYear && !written.month && (format.front()->kind != Kind::Year || (!hasYear && !hasTwo)))
        return format;
    Parts order = format;
    const auto time = std::ranges::find_if(order, &DatePart::IsTime);
    std::stable_sort(order.begin(), time, [](const auto* a, const auto* b) { return a->kind < b->kind; });
    if (!beginsWithYear && (written.month || first.behind == u'.'))
        std::reverse(order.begin(), time); // "24.12.2025"
    else if (!beginsWithYear)
        std::rotate(order.begin(), order.begin() + 1, time); // "12/24/2025"
    return order;
}

TypedDate ReadOnce(std::span<const DatePart> parts, View text, int begin, const SYSTEMTIME& before,
                   const MonthFinder& findMonth)
{
    const Written written(text, findMonth, std::ranges::any_of(parts, &DatePart::IsTime));

    Parts format;
    ptrdiff_t start = written.skipped;
    for (const DatePart& part : parts) {
        start += part.CanChange() && &part - parts.data() < begin;
        if (part.CanChange())
            format.push_back(&part);
    }
    start = std::min(start, std::ssize(format) - 1);

    const size_t fewest = start > 0 ? 2 : 1;
    const DateReader asWritten(written, FindOrder(format, written), before, fewest);
    const DateReader asFormat(written, format, before, fewest);
    // Behind a click on a later part, the user may type from that part on, the whole time, or the whole date. Digits
    // that begin with the year go on with the time there.
    const bool isYearFirst =
        start > 0 && format[static_cast<size_t>(start)]->kind == Kind::Year && written.numbers.size() == 1;
    const ptrdiff_t time = std::ranges::find_if(format, &DatePart::IsTime) - format.begin();
    for (const ptrdiff_t from : {start, std::min(start, time)}) {
        const DateReader rest(written, Parts(format.begin() + from, format.end()), before, from == start ? 1 : 2);
        if (from > 0 && !asFormat.IsWhole() && (isYearFirst || !asWritten.IsWhole()) && rest.Fits())
            return rest.GetTyped(parts);
    }
    for (const DateReader& reader : {asWritten, asFormat}) {
        if (reader.MakesDate())
            return reader.GetTyped(parts);
    }
    return {.isOver = written.numbers.size() > 2 && written.numbers.back().IsFull(), .current = begin};
}

} // namespace

TypedDate ReadTypedDate(std::span<const DatePart> parts, View keys, int begin, const SYSTEMTIME& before,
                        const MonthFinder& findMonth)
{
    std::u16string text = WithoutWideForms(std::u16string(keys));
    if (const size_t half = text.find(u'\u534A'); half != text.npos)
        text.replace(half, 1, u"30"); // a Japanese half hour
    const TypedDate typed = ReadOnce(parts, text, begin, before, findMonth);
    const bool hasYear = std::ranges::find(parts, Kind::Year, &DatePart::kind) != parts.end();
    if (typed.date || !hasYear || !std::ranges::all_of(text, IsLatinDigit))
        return typed;
    // The user sees that his digits make no date, and types a whole one behind them.
    size_t longest = 0;
    for (const DatePart& part : parts)
        longest += part.CanChange() ? LongestOf(part.kind) : 0;
    for (const size_t length : {longest, longest - 2}) {
        if (text.size() <= length)
            continue;
        const View refused = View(text).substr(0, text.size() - length), whole = View(text).substr(refused.size());
        if (length < longest && BeginsWithCentury(whole.substr(2)))
            continue; // "13122025" in an American field is not 12/20/25
        const TypedDate last = ReadOnce(parts, whole, 0, before, findMonth);
        const bool isLikely = last.isComplete && last.date->wYear < 2100; // the end of one attempt and half of the next
        if (isLikely && !ReadOnce(parts, refused, begin, before, findMonth).date)
            return last;
    }
    return typed;
}

} // namespace platform
