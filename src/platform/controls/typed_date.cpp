#include "platform/controls/typed_date.h"

#include "platform/controls/date_picker.h"
#include "platform/system/letters.h"

#include <algorithm>

namespace platform {

namespace {

using View = std::u16string_view;
using Kind = DatePart::Kind;
using Parts = std::vector<const DatePart*>;

bool IsTimePart(const DatePart* part)
{
    return part->kind >= Kind::Hour12;
}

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
};

// The numbers and names of a text.
struct Written
{
    Written(View text, const MonthFinder& findMonth)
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
                numbers.push_back({word, behind, isJoined, isTime});
                isJoined = true;
            } else if (length == 0) {
                isJoined = isJoined && (word != u" " || IsLetter(text[i - 1])); // "14 h 30"
                skipped += i == static_cast<size_t>(skipped) && word != u" ";
            } else if (const int found = findMonth(word)) {
                month = found; // the last one counts: the "mar." in front of "3 juin" is a Tuesday
                isJoined = false;
            } else {
                isJoined = ReadHourWord(word);
            }
            i += word.size();
        }
    }

    // "8.15 pm", "8 Uhr" and "8h15" are times. Returns true when minutes may follow.
    bool ReadHourWord(View word)
    {
        static constexpr View kWords[] = {u"a", u"am", u"p", u"pm", u"h", u"uhr"};
        const auto* found = std::ranges::find_if(kWords, [word](View known) { return EqualNoCase(word, known); });
        if (found == std::end(kWords) || numbers.empty() || View(u".,").find(numbers.back().behind) != View::npos)
            return false;
        auto hour = numbers.end() - 1;
        while (hour->isJoined)
            --hour;
        if (hour->IsYear()) // "24/12/2025 a 8 h"
            return false;
        std::for_each(hour, numbers.end(), [](Number& number) { number.isTime = true; });
        half = found->front() == u'a' || found->front() == u'p' ? found->front() : u'\0';
        return half == 0;
    }

    std::vector<Number> numbers;
    int month = 0;     // that has a name
    char16_t half = 0; // of the day: 'a' or 'p'
    int skipped = 0;   // separators in front
};

size_t LongestOf(Kind kind)
{
    return kind == Kind::Year ? 4 : 2;
}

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
    const int value = kind == Kind::Year && digits.size() == 2 ? FullYear(number) : number;
    const auto [lowest, highest] = LimitsOf(kind == Kind::Hour12 ? Kind::Hour24 : kind, kLongMonth);
    return value >= lowest && value <= highest ? std::optional(value) : std::nullopt;
}

// Gives the numbers of a text to the parts of a date, in this order.
class DateReader
{
public:
    DateReader(const Written& written, Parts parts, const SYSTEMTIME& before)
        : mWritten(written)
        , mParts(std::move(parts))
        , mDate(before)
    {
        mCurrent = mParts.front();
        if (mWritten.month && std::erase_if(mParts, [](const DatePart* part) { return part->kind == Kind::Month; }))
            Set(Kind::Month, mWritten.month);
        mCurrent = mParts.empty() ? mCurrent : mParts.front();
        mTimes = static_cast<size_t>(std::ranges::find_if(mParts, IsTimePart) - mParts.begin());
    }

    bool Read() // false: that makes no date
    {
        // The digits of a date go on into the time only when nothing else shows where that begins.
        const bool isSplit = mWritten.month || std::ranges::any_of(mWritten.numbers, &Number::isTime);
        size_t date = 0, time = mTimes;
        for (const Number& number : mWritten.numbers) {
            const size_t end = isSplit && !number.isTime ? mTimes : mParts.size();
            if (!Place(number, number.isTime ? time : date, end))
                return false;
        }
        if (time > mTimes && mWritten.half)
            mDate.wHour = static_cast<WORD>(mDate.wHour % 12 + (mWritten.half == u'p' ? 12 : 0));
        if (time > mTimes && !IsGiven(Kind::Minute)) // "8 am"
            mDate.wMinute = 0;
        const bool exists = !IsGiven(Kind::Day) || mDate.wDay <= LimitsOf(Kind::Day, mDate).second;
        const bool mayExist = exists || (mDate.wDay == 29 && !IsGiven(Kind::Year)); // the year is not typed yet
        mbComplete &= exists && !mGiven.empty();
        FitDay(mDate);
        return mayExist;
    }

    bool IsWhole() const { return IsGiven(Kind::Day) && IsGiven(Kind::Month) && IsGiven(Kind::Year); }
    bool Fits() const { return mbFits; } // each number has found its place

    TypedDate GetTyped(std::span<const DatePart> parts) const
    {
        const bool isTyped = !mGiven.empty() || !mDigits.empty();
        return {isTyped ? std::optional(mDate) : std::nullopt, mbComplete, static_cast<int>(mCurrent - parts.data()),
                std::u16string(mDigits)};
    }

private:
    bool IsGiven(Kind kind) const { return std::ranges::find(mGiven, kind) != mGiven.end(); }
    void Set(Kind kind, int value)
    {
        SetValue(kind, value, mDate);
        mGiven.push_back(kind);
    }

    // Fills the parts from `at` on. A number between separators belongs to one part.
    bool Place(const Number& number, size_t& at, size_t end)
    {
        if (at == end) { // a remark, or what the field has no place for; but a second year makes it no date
            mbFits &= number.isTime && mTimes == mParts.size();
            return !number.IsYear() || !IsGiven(Kind::Year);
        }
        const bool isFirst = (at == 0 && !mWritten.month) || at == mTimes;
        const bool isShared = isFirst && (!number.behind || number.digits.size() > LongestOf(mParts[at]->kind));
        for (View digits = number.digits; !digits.empty();) {
            if (at == end)
                return false;
            const Kind kind = mParts[at]->kind;
            View own = isShared ? digits.substr(0, ShareOf(kind, number, digits, end - at)) : digits;
            digits.remove_prefix(own.size());
            if (at + 1 == end) // when the last part is full, further digits begin it anew
                own.remove_prefix((own.size() - 1) / LongestOf(kind) * LongestOf(kind));
            const std::optional<int> value = ToValue(kind, own);
            const bool isOpen = digits.empty() && !number.behind && !IsFull(kind, own);
            if (value)
                Set(kind, *value);
            else if (!isOpen)
                return false;
            mbComplete = value.has_value(); // "0" and "202" need another digit
            mDigits = isOpen ? own : View();
            at += !isOpen;
        }
        mCurrent = mParts[std::min(at, mParts.size() - 1)];
        return true;
    }

    // Returns how many digits of a number without separators belong to this part; `parts` are left for them.
    static size_t ShareOf(Kind kind, const Number& number, View digits, size_t parts)
    {
        const bool isOfPairs = digits.size() > 4 && digits.size() == 2 * parts; // "251224"
        if (kind == Kind::Year)
            return !BeginsWithCentury(digits) || isOfPairs ? 2 : parts == 1 ? View::npos : 4;
        const bool isHour = kind == Kind::Hour12 || kind == Kind::Hour24;
        const bool hasOneDigit = isHour && number.behind && digits.size() == 3; // "115 pm"
        return hasOneDigit || IsFull(kind, digits.substr(0, 1)) ? 1 : 2;
    }

    const Written& mWritten;
    Parts mParts;
    size_t mTimes;            // where the time begins in them
    const DatePart* mCurrent; // gets the next digit
    View mDigits;             // what it has got
    SYSTEMTIME mDate;
    std::vector<Kind> mGiven;
    bool mbComplete = true;
    bool mbFits = true;
};

} // namespace

TypedDate ReadTypedDate(std::span<const DatePart> parts, View keys, int begin, const SYSTEMTIME& before,
                        const MonthFinder& findMonth)
{
    std::u16string text(keys);
    for (char16_t& character : text) // Japanese keyboards also type wide digits
        character -= character > u'\uFF00' && character < u'\uFF5F' ? 0xFEE0 : 0;
    const Written written(text, findMonth);
    const Number first = written.numbers.empty() ? Number() : written.numbers.front();

    Parts all;
    ptrdiff_t start = written.skipped;
    for (const DatePart& part : parts) {
        start += part.CanChange() && &part - parts.data() < begin;
        if (part.CanChange())
            all.push_back(&part);
    }
    start = std::min(start, std::ssize(all) - 1);

    std::vector<DateReader> readers; // that make a date of it
    const auto read = [&](Parts order) {
        if (!readers.emplace_back(written, std::move(order), before).Read())
            readers.pop_back();
    };
    Parts order = all;
    if (first.digits.size() == 8 ? BeginsWithCentury(first.digits)
                                 : first.IsYear() && (first.behind || written.month)) {
        std::ranges::stable_sort(order, {}, &DatePart::kind); // the year in front
        read(order);
    }
    if (all.front()->kind == Kind::Year && (first.behind == u'.' || written.month) &&
        std::ranges::any_of(written.numbers, &Number::IsYear)) {
        std::reverse(order.begin(), std::ranges::find_if(order, IsTimePart)); // "24.12.2025"
        read(order);
    }
    read(all);
    if (start > 0) { // Behind a click on a later part, the user may type that part or the whole date.
        DateReader rest(written, Parts(all.begin() + start, all.end()), before);
        const auto whole = std::ranges::find_if(readers, &DateReader::IsWhole);
        if (whole != readers.end())
            return whole->GetTyped(parts);
        if (rest.Read() && rest.Fits())
            return rest.GetTyped(parts);
    }
    return readers.empty() ? TypedDate{std::nullopt, false, begin, {}} : readers.front().GetTyped(parts);
}

} // namespace platform
