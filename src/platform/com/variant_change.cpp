// Converts values from one type to another. Every number goes through one form that is as exact as its source.
#include "platform/com/dispatch.h"
#include "platform/com/variant.h"

#include <charconv>
#include <chrono>
#include <cmath>
#include <limits>
#include <string>

namespace platform {

namespace {

using Digits = __int128;

// An exact number is digits / 10^scale.
struct ExactNumber
{
    // Chooses the fields that count: digits and scale when true, only real when false.
    bool exact = true;
    Digits digits = 0;
    int scale = 0;
    double real = 0;

    double AsDouble() const
    {
        return exact ? static_cast<double>(static_cast<long double>(digits) / std::pow(10.0L, scale)) : real;
    }
};

ExactNumber Whole(Digits value)
{
    return {.digits = value};
}

ExactNumber Real(double value)
{
    return {.exact = false, .real = value};
}

// The divisor must be positive. Division cuts towards zero, so the quotient moves one step away
// from zero when the rest is more than half, or exactly half with an odd quotient: 25 / 10 gives
// 2, 35 / 10 gives 4 and -35 / 10 gives -4.
Digits DivideHalfToEven(Digits value, Digits divisor)
{
    Digits quotient = value / divisor;
    const Digits rest = value % divisor;
    const Digits twice = (rest < 0 ? -rest : rest) * 2;
    if (twice > divisor || (twice == divisor && quotient % 2 != 0))
        quotient += value < 0 ? -1 : 1;
    return quotient;
}

// The number times 10^scale as an integer; false when it is too large for any type.
bool ScaledDigits(const ExactNumber& number, int scale, Digits& value)
{
    if (!number.exact) {
        const double scaled = number.real * std::pow(10.0, scale);
        // The limit keeps the cast within the range of Digits. The negated comparison also refuses
        // NaN, for which every comparison is false.
        if (!(std::fabs(scaled) < 1e30))
            return false;
        // In the default rounding mode this rounds half to even, like DivideHalfToEven.
        value = static_cast<Digits>(std::nearbyint(scaled));
        return true;
    }
    value = number.digits;
    // Raises the scale: 0.5, held as 5 with scale 1, becomes 5000 for scale 4. A value outside 64
    // bits would not fit the target after another factor of ten, and the test also keeps the
    // product within Digits.
    for (int i = number.scale; i < scale; ++i) {
        if (value > std::numeric_limits<int64_t>::max() || value < std::numeric_limits<int64_t>::min())
            return false;
        value *= 10;
    }
    // Lowers the scale: 12345 with scale 2 is divided by 100 and gives 123 for scale 0. If the
    // scale was not lowered, the divisor stays 1 and changes nothing.
    Digits divisor = 1;
    for (int i = scale; i < number.scale; ++i)
        divisor *= 10;
    value = DivideHalfToEven(value, divisor);
    return true;
}

// The range is checked after rounding: 255.4 fits a BYTE as 255, but 255.5 becomes 256 and
// overflows. The target is written only on success.
template <class T> HRESULT Fit(const ExactNumber& number, T& target, int scale = 0)
{
    Digits value;
    if (!ScaledDigits(number, scale, value) || value < std::numeric_limits<T>::min() ||
        value > std::numeric_limits<T>::max())
        return DISP_E_OVERFLOW;
    target = static_cast<T>(value);
    return S_OK;
}

// --- Texts ----------------------------------------------------------------------------------------------------------

std::string ExactText(Digits digits, int scale)
{
    const bool negative = digits < 0;
    if (negative)
        digits = -digits;
    // Drops zeros at the end of the fraction, so the amount 15000 with scale 4 is written as 1.5.
    // Zeros before the point stay, because the loop stops at scale 0.
    for (; scale > 0 && digits % 10 == 0; --scale)
        digits /= 10;
    std::string text;
    for (; digits > 0; digits /= 10)
        text.insert(text.begin(), static_cast<char>('0' + static_cast<int>(digits % 10)));
    const auto point = static_cast<size_t>(scale);
    // Makes sure that a digit stands before the point: 5 with scale 2 is padded to 005 and becomes
    // 0.05. Zero, which produced no digits above, becomes 0.
    if (text.size() <= point)
        text.insert(0, point + 1 - text.size(), '0');
    if (point)
        text.insert(text.size() - point, 1, '.');
    return negative ? '-' + text : text;
}

std::string RealText(double value, int precision)
{
    char buffer[40];
    // The general format changes to an exponent for very large or small numbers, so 1e20 comes out
    // as 1e+20 and then gets its capital E.
    const auto end = std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::general, precision).ptr;
    std::string text(buffer, end);
    if (const size_t exponent = text.find('e'); exponent != std::string::npos)
        text[exponent] = 'E';
    return text;
}

// Removes spaces at both ends. Characters outside ASCII become question marks, which no number or
// date contains, so such a text is refused later instead of being misread.
std::string Narrow(std::u16string_view text)
{
    while (!text.empty() && text.front() == ' ')
        text.remove_prefix(1);
    while (!text.empty() && text.back() == ' ')
        text.remove_suffix(1);
    std::string narrow;
    for (const WCHAR c : text)
        narrow += c < 0x80 ? static_cast<char>(c) : '?';
    return narrow;
}

// Tries the exact form first: -12.50 becomes the digits -1250 with scale 2. Only what that loop
// cannot take to its end is read as a double.
bool ParseNumber(const std::string& text, ExactNumber& number)
{
    size_t at = text.starts_with('-') || text.starts_with('+') ? 1 : 0;
    const size_t start = at;
    int digits = 0;
    for (bool fraction = false; at < text.size(); ++at) {
        if (text[at] == '.' && !fraction) {
            fraction = true;
        } else if (text[at] >= '0' && text[at] <= '9' && digits < 28) {
            number.digits = number.digits * 10 + (text[at] - '0');
            number.scale += fraction;
            // Zeros at the front do not use up the 28 digits. The limit keeps the digits below
            // 10^28, which fits the 96 bits of a DECIMAL.
            digits += number.digits != 0;
        } else {
            break;
        }
    }
    // The loop must have used the whole text and found more than a sign or a lone point. Both .5
    // and 5. are accepted.
    if (at == text.size() && at > start && text != "." && text != "-." && text != "+.") {
        if (text[0] == '-')
            number.digits = -number.digits;
        return true;
    }
    // The text has an exponent, or more digits than an exact number can hold.
    number = Real(0);
    // from_chars accepts a minus but not a plus, so the plus is skipped.
    const char* first = text.data() + (text.starts_with('+') ? 1 : 0);
    const auto [end, error] = std::from_chars(first, text.data() + text.size(), number.real);
    // from_chars also reads inf and nan, which are not numbers here.
    return error == std::errc() && end == text.data() + text.size() && std::isfinite(number.real);
}

// --- Dates ----------------------------------------------------------------------------------------------------------

constexpr auto kFirstDay = std::chrono::sys_days{std::chrono::year{1899} / 12 / 30};

bool IsDate(double date)
{
    return date > -657435 && date < 2958466; // the years 100 to 9999
}

// Before the first day the time still counts forwards within its day: -1.25 is six in the morning of the day before.
std::string DateText(double date)
{
    double day = std::trunc(date);
    auto seconds = std::llround(std::fabs(date - day) * 86400);
    // Rounding can fill the day: 0.999999 of a day is 86399.9 seconds, which rounds to 86400. That
    // is written as midnight of the next day, not as 24:00:00.
    if (seconds == 86400) {
        seconds = 0;
        day += 1;
    }
    const std::chrono::year_month_day ymd(kFirstDay + std::chrono::days(static_cast<int>(day)));
    char text[80];
    std::snprintf(text, sizeof text, "%04d-%02u-%02u %02d:%02d:%02d", static_cast<int>(ymd.year()),
                  static_cast<unsigned>(ymd.month()), static_cast<unsigned>(ymd.day()),
                  static_cast<int>(seconds / 3600), static_cast<int>(seconds / 60 % 60),
                  static_cast<int>(seconds % 60));
    return text;
}

bool ReadDate(const std::string& text, double& date)
{
    int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0, end = 0;
    // Each %n stores how far the text has matched and does not count as a field. A date alone
    // gives 3 fields, with hours and minutes 5, and with seconds 6.
    const int fields = std::sscanf(text.c_str(), "%4d-%2d-%2d%n %2d:%2d%n:%2d%n", &year, &month, &day, &end, &hour,
                                   &minute, &end, &second, &end);
    const std::chrono::year_month_day ymd{std::chrono::year{year}, std::chrono::month(static_cast<unsigned>(month)),
                                          std::chrono::day(static_cast<unsigned>(day))};
    // Four fields mean an hour without minutes. Comparing end with the size refuses anything left
    // over after the last part that matched.
    if (fields < 3 || fields == 4 || end != static_cast<int>(text.size()) || !ymd.ok() || hour < 0 || hour > 23 ||
        minute < 0 || minute > 59 || second < 0 || second > 59)
        return false;
    const double days = static_cast<double>((std::chrono::sys_days(ymd) - kFirstDay).count());
    const double time = (hour * 3600 + minute * 60 + second) / 86400.0;
    // The reverse of DateText: before the first day the time is subtracted, so six in the morning
    // of day -1 is -1.25.
    date = days < 0 ? days - time : days + time;
    return true;
}

// --- Sources and targets --------------------------------------------------------------------------------------------

HRESULT NumberOf(const VARIANT& value, VARTYPE wanted, ExactNumber& number)
{
    switch (value.vt) {
    case VT_EMPTY: number = Whole(0); return S_OK;
    case VT_I1: number = Whole(static_cast<int8_t>(value.cVal)); return S_OK;
    case VT_UI1: number = Whole(value.bVal); return S_OK;
    case VT_I2: number = Whole(value.iVal); return S_OK;
    case VT_BOOL: number = Whole(value.boolVal ? -1 : 0); return S_OK;
    case VT_UI2: number = Whole(value.uiVal); return S_OK;
    case VT_I4:
    case VT_INT:
    case VT_ERROR:
    case VT_HRESULT: number = Whole(value.lVal); return S_OK;
    case VT_UI4:
    case VT_UINT: number = Whole(value.ulVal); return S_OK;
    case VT_I8: number = Whole(value.llVal); return S_OK;
    case VT_UI8: number = Whole(value.ullVal); return S_OK;
    // Currency is stored in ten-thousandths, so 15000 with scale 4 means 1.5.
    case VT_CY: number = {.digits = value.cyVal.int64, .scale = 4}; return S_OK;
    case VT_DECIMAL: {
        // The sign is kept apart from the 96 bits, so the digits are put together first and then
        // negated.
        const Digits digits = (Digits{value.decVal.Hi32} << 64) | Digits{value.decVal.Lo64};
        number = {.digits = value.decVal.sign & 0x80 ? -digits : digits, .scale = value.decVal.scale};
        return value.decVal.scale <= 28 ? S_OK : E_INVALIDARG;
    }
    case VT_R4: number = Real(value.fltVal); return S_OK;
    case VT_R8:
    case VT_DATE: number = Real(value.dblVal); return S_OK;
    case VT_BSTR: {
        const std::string text = Narrow(BstrView(value.bstrVal));
        // Only this spelling counts; "true" goes on to ParseNumber and is refused. True is -1, as
        // in VARIANT_TRUE.
        if (text == "True" || text == "False") {
            number = Whole(text == "True" ? -1 : 0);
            return S_OK;
        }
        double date;
        // A date is read only when a date is wanted, so 2024-12-31 does not turn into an integer.
        // A text that is no date may still be a number of days.
        if (wanted == VT_DATE && ReadDate(text, date)) {
            number = Real(date);
            return S_OK;
        }
        return ParseNumber(text, number) ? S_OK : DISP_E_TYPEMISMATCH;
    }
    default: return DISP_E_TYPEMISMATCH;
    }
}

// The value itself is consulted only where its type decides the text; the rest is written from the
// number that NumberOf made of it. Without VARIANT_ALPHABOOL a truth value is written as -1 or 0.
std::string VariantText(const VARIANT& value, const ExactNumber& number, WORD flags)
{
    switch (value.vt) {
    case VT_EMPTY: return "";
    case VT_BOOL:
        if (flags & VARIANT_ALPHABOOL)
            return value.boolVal ? "True" : "False";
        break;
    // A float holds about seven digits. With fifteen, 0.1 would be written as 0.100000001490116.
    case VT_R4: return RealText(value.fltVal, 7);
    case VT_DATE: return DateText(value.date);
    default: break;
    }
    return number.exact ? ExactText(number.digits, number.scale) : RealText(number.real, 15);
}

HRESULT ToDecimal(ExactNumber number, DECIMAL& target)
{
    if (!number.exact) {
        // Only fifteen digits of a double are reliable.
        const double real = number.real;
        // Just below 2^96, the most that a DECIMAL holds. NaN is refused here too.
        if (!(std::fabs(real) < 7.9e28))
            return DISP_E_OVERFLOW;
        // Counts the digits before the point, and the scale gets what remains of fifteen. For
        // 123.456 that is 3 and a scale of 12; the loop below then cuts 123456000000000 to 123456
        // with scale 3. Zero has no logarithm and is handled apart.
        const int whole = real == 0 ? 1 : static_cast<int>(std::floor(std::log10(std::fabs(real)))) + 1;
        number = {.scale = std::min(28, std::max(0, 15 - whole))};
        if (!ScaledDigits(Real(real), number.scale, number.digits))
            return DISP_E_OVERFLOW;
        while (number.scale > 0 && number.digits % 10 == 0)
            number.digits /= 10, --number.scale;
    }
    const Digits size = number.digits < 0 ? -number.digits : number.digits;
    if (size >> 96)
        return DISP_E_OVERFLOW;
    target = {.scale = static_cast<BYTE>(number.scale),
              .sign = static_cast<BYTE>(number.digits < 0 ? 0x80 : 0),
              .Hi32 = static_cast<ULONG>(size >> 64),
              .Lo64 = static_cast<ULONGLONG>(size)};
    return S_OK;
}

HRESULT ChangeType(const VARIANT& source, WORD flags, VARTYPE type, VARIANT& target)
{
    ExactNumber number;
    if (const HRESULT result = NumberOf(source, type, number); FAILED(result))
        return result;
    // Set before the conversion, which can still fail. The target owns nothing then, so the caller
    // may simply drop it.
    target.vt = type;
    switch (type) {
    case VT_I1: return Fit(number, reinterpret_cast<int8_t&>(target.cVal));
    case VT_UI1: return Fit(number, target.bVal);
    case VT_I2: return Fit(number, target.iVal);
    case VT_UI2: return Fit(number, target.uiVal);
    case VT_I4:
    case VT_INT:
    case VT_ERROR:
    case VT_HRESULT: return Fit(number, target.lVal);
    case VT_UI4:
    case VT_UINT: return Fit(number, target.ulVal);
    case VT_I8: return Fit(number, target.llVal);
    case VT_UI8: return Fit(number, target.ullVal);
    case VT_CY: return Fit(number, target.cyVal.int64, 4);
    // Any number but zero is true, even 0.1, because nothing is rounded first.
    case VT_BOOL: target.boolVal = number.AsDouble() != 0 ? VARIANT_TRUE : VARIANT_FALSE; return S_OK;
    case VT_R4:
        target.fltVal = static_cast<float>(number.AsDouble());
        // Only a finite number that became infinite as a float is an overflow; an infinite source
        // stays infinite.
        return std::isinf(target.fltVal) && !std::isinf(number.AsDouble()) ? DISP_E_OVERFLOW : S_OK;
    case VT_R8: target.dblVal = number.AsDouble(); return S_OK;
    case VT_DATE: target.date = number.AsDouble(); return IsDate(target.date) ? S_OK : DISP_E_OVERFLOW;
    case VT_DECIMAL: return ToDecimal(number, target.decVal);
    case VT_BSTR: {
        // DateText turns the day into an int and writes the year with four digits, so a date
        // outside the range must be stopped before it.
        if (source.vt == VT_DATE && !IsDate(source.date))
            return DISP_E_OVERFLOW;
        const std::string text = VariantText(source, number, flags);
        target.bstrVal = MakeBstr(std::u16string(text.begin(), text.end()));
        return S_OK;
    }
    default: return DISP_E_TYPEMISMATCH;
    }
}

HRESULT ChangeObject(const VARIANT& source, WORD flags, VARTYPE type, VARIANT& target)
{
    if (!source.punkVal)
        return DISP_E_TYPEMISMATCH;
    if (type == VT_UNKNOWN || type == VT_DISPATCH) {
        IUnknown* object = source.vt == VT_DISPATCH ? source.pdispVal : source.punkVal;
        target.vt = type;
        void* found = nullptr;
        // QueryInterface has already added a user for the target, so no AddRef follows.
        if (FAILED(object->QueryInterface(type == VT_DISPATCH ? IID_IDispatch : IID_IUnknown, &found)))
            return DISP_E_TYPEMISMATCH;
        if (type == VT_DISPATCH)
            target.pdispVal = static_cast<IDispatch*>(found);
        else
            target.punkVal = static_cast<IUnknown*>(found);
        return S_OK;
    }
    // An object is converted by its value, the member DISPID_VALUE.
    Variant value;
    // Only IDispatch has a member to ask for. A value that is again such an object is refused, so
    // the call below cannot go from object to object without end.
    if (source.vt != VT_DISPATCH || flags & VARIANT_NOVALUEPROP ||
        FAILED(InvokeMember(source.pdispVal, DISPID_VALUE, DISPATCH_PROPERTYGET, {}, &value)) ||
        value.vt == VT_DISPATCH)
        return DISP_E_TYPEMISMATCH;
    return VariantChangeType(&target, &value, flags, type);
}

} // namespace

HRESULT VariantChangeType(VARIANT* target, const VARIANT* source, WORD flags, VARTYPE type)
{
    if (!target || !source)
        return E_INVALIDARG;
    // All work is done on a copy with its references resolved. This is why source and target may
    // be the same and why the target stays as it is after a failure.
    Variant value;
    if (const HRESULT result = VariantCopyInd(&value, source); FAILED(result))
        return result;
    if (value.vt != type) {
        VARIANT changed;
        const HRESULT result = value.vt == VT_DISPATCH || value.vt == VT_UNKNOWN
                                   ? ChangeObject(value, flags, type, changed)
                                   : ChangeType(value, flags, type, changed);
        if (FAILED(result))
            return result;
        VariantClear(&value);
        // Moves the bits, and with them the ownership, into value, which must be cleared first. A
        // plain assignment would go through the copying constructor of Variant, and what changed
        // owns would never be freed.
        static_cast<VARIANT&>(value) = changed;
    }
    // Clears the target only now, and leaves value empty so that its destructor does not free what
    // the target has received.
    value.MoveTo(target);
    return S_OK;
}

} // namespace platform
