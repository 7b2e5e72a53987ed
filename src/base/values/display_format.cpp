/*
 * Turns the short text that names a format into settings or a compiled mask, then uses these to
 * write numbers, read them back and check typed text. With a country, Set tries the number grammar
 * first and falls back to a mask, so "###" becomes a number and "###-##" a mask. A number format
 * has no mask until BuildNumberMask is called, and IsValidText compares against that mask.
 * FormatValue builds its text with '.' and puts in the country's separators afterwards;
 * ParseNumberText takes them and the suffix out again.
 */
#include "base/values/display_format.h"

#include "base/records/buffer.h"
#include "base/text/number_texts.h"
#include "base/values/country_entry.h"

#include "platform/system/text.h"

#include <cmath>
#include <optional>

namespace client {

namespace {

using View = std::u16string_view;

// Lies beyond any possible place, so DropSuppressedZeros removes nothing.
constexpr int32_t kNoSuppressedDecimal = INT32_MAX;
// Places printed when the decimals are -1; FormatDigits then strips the zeros at the end.
constexpr int32_t kUnlimitedPlaces = 8;

bool IsAnyOf(char16_t character, View set)
{
    return set.find(character) != View::npos;
}

// Reads a count and its closing parenthesis; the opening one is already read. Returns nothing when it is no number or
// too large.
std::optional<int32_t> TakeCount(View name, size_t& position)
{
    const size_t end = name.find(u')', position);
    if (end == View::npos)
        return std::nullopt;
    int32_t count = 0;
    for (; position < end; ++position) {
        if (name[position] < u'0' || name[position] > u'9')
            return std::nullopt;
        count = count * 10 + (name[position] - u'0');
        // Testing after each digit keeps the count from overflowing, however long the text is.
        // Empty parentheses give 0.
        if (count > C_Format::kLongestMask)
            return std::nullopt;
    }
    ++position;
    return count;
}

// Compiles the characters of a name into mask codes. Number formats have no escape character "^" and no code for "any
// character".
std::optional<std::u16string> CompileMask(View name, bool isNumber)
{
    std::u16string mask;
    for (size_t i = 0; i < name.size();) {
        const char16_t character = name[i++];
        if (character == u'#') {
            mask.push_back(C_Format::kDigit);
        } else if (character == u'0') {
            mask.push_back(C_Format::kZero);
        } else if (character == u'Z' || character == u'z') {
            mask.push_back(C_Format::kDigitZ);
        } else if (IsAnyOf(character, u"Xx^")) {
            // "^" makes the next character a literal, so "^#" stands for "#" itself; at the end of
            // a name it has nothing to act on.
            if (isNumber || (character == u'^' && i == name.size()))
                return std::nullopt;
            mask.push_back(character == u'^' ? name[i++] : char16_t{C_Format::kAny});
        } else if (character == u'(') {
            // The count replaces the code before it: "#(3)" gives three digit codes, "##(3)" four,
            // and a count of 0 removes the code. Codes are below 9, so a count behind an ordinary
            // literal is refused.
            const std::optional<int32_t> count = TakeCount(name, i);
            if (!count || mask.empty() || mask.back() >= 9)
                return std::nullopt;
            const char16_t code = mask.back();
            mask.pop_back();
            mask.append(static_cast<size_t>(*count), code);
        } else {
            mask.push_back(character);
        }
        if (mask.size() > static_cast<size_t>(C_Format::kLongestMask))
            return std::nullopt;
    }
    return mask;
}

bool IsLetterOfMask(char16_t character, C_MultiString::Kind kind)
{
    if (kind == C_MultiString::kWide)
        return IsLetter(character);
    return (character >= u'A' && character <= u'Z') || (character >= u'a' && character <= u'z') ||
           IsAnyOf(character, u"\u00C4\u00D6\u00DC\u00E4\u00F6\u00FC\u00DF");
}

// A blank passes for a digit or a letter, so positions not yet filled in are accepted. Literals
// must match exactly.
bool Fits(char16_t character, char16_t code, C_MultiString::Kind kind)
{
    switch (code) {
    case C_Format::kDigit:
    case C_Format::kDigitZ: return character == u' ' || (character >= u'0' && character <= u'9');
    case C_Format::kLetter: return character == u' ' || IsLetterOfMask(character, kind);
    case C_Format::kAny: return true;
    default: return character == code;
    }
}

// Parses the name of a number format. Each state is a place between two parts of the name.
class NumberFormatParser
{
public:
    // For ".#(10).##" the first point turns grouping on, "#(10)" gives 1 + 10 - 1 = 10 integer
    // digits, and the last part gives 2 decimals. The limit is tested after each part, before the
    // sums can grow large. On failure the members hold partial results.
    bool Parse(View name)
    {
        for (size_t i = 0; i < name.size();)
            if (!Take(name, i) || std::max(integerDigits, decimals) > C_Format::kLongestMask)
                return false;
        return true;
    }

    bool plusSign = false;
    bool zeroSign = false;
    bool grouped = false;
    bool leadingZeros = false;
    int32_t integerDigits = -1;
    int32_t decimals = -1;
    int32_t firstSuppressedDecimal = kNoSuppressedDecimal;

private:
    enum State { Start, Grouped, Integer, AfterZero, AfterZ, Point, Decimals, Suppressed, Refused };

    // Takes one character, or a whole count with its parentheses, and moves i behind it.
    bool Take(View name, size_t& i)
    {
        const char16_t c = name[i++];
        const bool isZ = c == u'Z' || c == u'z';
        switch (mState) {
        case Start:
            // Signs leave the state at Start, so the grouping point or a digit can follow. The
            // minus sets nothing, since FormatValue writes it for negative values anyway.
            if (c == u'-')
                return true;
            if (c == u'+')
                return plusSign = true;
            if (c == u'\u00B1')
                return zeroSign = true;
            if (c == u'.') {
                grouped = true;
                decimals = 0;
                return Go(Grouped);
            }
            // A name without a decimal point means whole numbers, so the decimals leave their
            // initial -1 here.
            if (c == u'#' || c == u'0' || isZ)
                decimals = 0;
            [[fallthrough]];
        case Grouped:
            if (c == u'.' && mState == Grouped)
                return Go(Refused);
            if (c != u'#' && c != u'0' && !isZ)
                return false;
            integerDigits = 1;
            // Just a "0" in front asks for padding: "0##" means three digits, and 7 becomes "007".
            leadingZeros = c == u'0';
            if (c == u'#')
                return Go(Integer);
            return Go(c == u'0' ? AfterZero : AfterZ);
        case Integer:
        case AfterZero:
        case AfterZ:
            if (c == u'.') {
                if (mState == Integer) // "#." shows as many decimals as the value has, "0." shows none
                    decimals = -1;
                return Go(Point);
            }
            if (c == u'(' && mState != AfterZero)
                return TakeIntegerCount(name, i);
            // After "#()" the number of digits is open, so a further "#" is refused.
            if (c == u'#' && (mState != Integer || integerDigits >= 0)) {
                ++integerDigits;
                return Go(Integer);
            }
            if (isZ && mState == AfterZ) {
                ++integerDigits;
                return true;
            }
            return false;
        case Point:
            if (c != u'#' && !isZ)
                return false;
            decimals = 1;
            if (isZ)
                firstSuppressedDecimal = 1;
            return Go(isZ ? Suppressed : Decimals);
        case Decimals:
        case Suppressed:
            if (c == u'(') {
                const std::optional<int32_t> count = TakeCount(name, i);
                // The place before the parenthesis is already counted, hence the - 1: "#.#(3)"
                // gives 1 + 3 - 1 = 3 decimals.
                decimals += count.value_or(0) - 1;
                return count.has_value();
            }
            if (c == u'#' && mState == Decimals) {
                ++decimals;
                return true;
            }
            if (!isZ)
                return false;
            ++decimals;
            // Optional places come last. "#.#ZZ" has 3 decimals of which the second is the first
            // optional one, so 2 is shown with one decimal and 2.25 with two.
            if (mState == Decimals)
                firstSuppressedDecimal = decimals;
            return Go(Suppressed);
        default: return false;
        }
    }

    bool TakeIntegerCount(View name, size_t& i)
    {
        // Empty parentheses lift the limit on the digits. They must follow a single place, so
        // "##()" is refused.
        if (i < name.size() && name[i] == u')') {
            ++i;
            if (integerDigits != 1)
                return false;
            integerDigits = -1;
            return true;
        }
        const std::optional<int32_t> count = TakeCount(name, i);
        integerDigits += count.value_or(0) - 1;
        return count.has_value();
    }

    bool Go(State state)
    {
        mState = state;
        return true;
    }

    State mState = Start;
};

} // namespace

// In formats made by Set, the digits and flags follow from the name. The separators come from the
// country, so they need a comparison of their own.
bool C_Format::operator==(const C_Format& other) const
{
    return mName == other.mName && mSuffix.GetU() == other.mSuffix.GetU() && mKind == other.mKind &&
           mDecimalCharacter == other.mDecimalCharacter && mGroupCharacter == other.mGroupCharacter;
}

bool C_Format::Set(const C_StringU& name, const C_MultiString& suffix, const C_LaenderCache_Eintrag* country)
{
    // The arguments may be references to this object's own name and suffix, as GetName and
    // GetSuffix return them; Clear would empty them before they are used.
    const C_StringU keepName = name;
    const C_MultiString keepSuffix = suffix;
    Clear();
    mName = keepName;
    mSuffix = keepSuffix;
    if (mName.IsEmpty())
        return true;
    if (mName == u"*") {
        mKind = kFreeText;
        return true;
    }
    if (country && ParseNumberFormat(mName, country)) {
        mKind = kNumber;
        return true;
    }
    return ParseMaskFormat();
}

// Leaves the kind to the caller, and changes nothing when the name is refused.
bool C_Format::ParseNumberFormat(const C_StringU& name, const C_LaenderCache_Eintrag* country)
{
    const uint8_t group = country ? country->groupSeparator : ',';
    NumberFormatParser parser;
    // Keeps the initial -1, so ".." shows groups and the decimals the value has; Parse would set
    // the decimals to 0.
    if (name == u"..")
        parser.grouped = true;
    else if (!parser.Parse(name.GetView()))
        return false;
    mDecimalCharacter = country ? country->decimalSeparator : '.';
    mGroupCharacter = parser.grouped ? group : uint8_t{0};
    mbPlusSign = parser.plusSign;
    mbZeroSign = parser.zeroSign;
    mbLeadingZeros = parser.leadingZeros;
    mIntegerDigits = parser.integerDigits;
    mDecimals = parser.decimals;
    mFirstSuppressedDecimal = parser.firstSuppressedDecimal;
    return true;
}

bool C_Format::ParseMaskFormat()
{
    const std::optional<std::u16string> mask = CompileMask(mName.GetView(), false);
    // A mask has no use for "0", so such a name is refused. Clear also drops the name and suffix
    // that Set has stored.
    if (!mask || mask->find(kZero) != mask->npos) {
        Clear();
        return false;
    }
    mKind = kMask;
    mMask = C_MultiString(C_StringU(View(*mask)));
    return true;
}

bool C_Format::BuildNumberMask()
{
    if (mKind != kNumber)
        return false;
    View name = mName.GetView();
    mMask.Clear();
    // With a point at the end the mask stays empty, and IsValidText then accepts empty text only.
    if (name.ends_with(u'.'))
        return true;
    // The leading point just turns grouping on and is no character of the entry.
    if (name.starts_with(u'.'))
        name.remove_prefix(1);
    const std::optional<std::u16string> mask = CompileMask(name, true);
    if (mask)
        mMask = C_MultiString(C_StringU(View(*mask)));
    return mask.has_value();
}

void C_Format::FormatValue(double value, C_MultiString& text) const
{
    text.Clear();
    if (std::isnan(value))
        return;
    // The sign stays out until the groups are made: "-100" has four characters, so a separator
    // would land behind the minus.
    std::u16string number = FormatDigits(std::abs(value));
    // Judged by the rounded digits: -0.001 with two decimals reads "0.00" and gets no minus.
    const bool showsZero = number.find_first_not_of(u"0.") == number.npos;
    InsertSeparators(number);
    DropSuppressedZeros(number);
    if (value < 0 && !showsZero)
        number.insert(0, 1, u'-');
    else if (value == 0 && mbZeroSign)
        number.insert(0, 1, u'\u00B1');
    else if (value > 0 && mbPlusSign)
        number.insert(0, 1, u'+');
    if (!mSuffix.IsEmpty()) {
        number.push_back(u' ');
        number.append(mSuffix.GetU().GetView());
    }
    if (!number.empty())
        text.SetU(C_StringU(View(number)));
}

std::u16string C_Format::FormatDigits(double value) const
{
    // Read stores the counts unchecked, so they are capped here.
    const int32_t places = mDecimals < 0 ? kUnlimitedPlaces : std::min(mDecimals, kLongestMask);
    const bool isPadded = mbLeadingZeros && mIntegerDigits >= 0 && std::isfinite(value);
    // The width covers the point and the decimals too: "0###.##" needs 4 + 2 + 1 = 7, which turns
    // 3.5 into "0003.50".
    const int32_t width = isPadded ? std::min(mIntegerDigits, kLongestMask) + places + (places > 0) : 0;
    std::u16string number = platform::Format(u"%0*.*f", width, places, value);
    // Zeros before the point survive because the places are printed first: 100 goes from
    // "100.00000000" to "100." and then "100".
    if (mDecimals < 0) {
        number.erase(number.find_last_not_of(u'0') + 1);
        if (number.ends_with(u'.'))
            number.pop_back();
    }
    return number;
}

void C_Format::InsertSeparators(std::u16string& number) const
{
    const size_t point = std::min(number.find(u'.'), number.size());
    if (point < number.size())
        number[point] = GetDecimalCharacter();
    // Going left from the point keeps the remaining positions valid. 1234567 gets separators at 4
    // and 1; the loop ends at 3 or less, so none is put in front.
    if (mGroupCharacter)
        for (size_t at = point; at > 3;) {
            at -= 3;
            number.insert(at, 1, GetGroupCharacter());
        }
}

// Removes trailing zeros from the decimals that the format marks as optional, and the decimal character when no digit
// is left behind it.
void C_Format::DropSuppressedZeros(std::u16string& number) const
{
    // The count of places ends at the point, so 100 in the format "#.ZZ" loses two zeros and the
    // decimal character, but keeps its own zeros.
    for (int32_t place = mDecimals; place > 0 && place >= mFirstSuppressedDecimal && number.ends_with(u'0'); --place)
        number.pop_back();
    if (mDecimals > 0 && mFirstSuppressedDecimal == 1 && !number.empty() && !IsDigit(number.back()))
        number.pop_back();
}

double C_Format::ParseNumberText(const C_StringU& text) const
{
    if (text.IsEmpty())
        return 0;
    C_StringU number = text;
    const C_StringU& suffix = mSuffix.GetU();
    // One more character goes because FormatValue puts a space before the suffix.
    if (!suffix.IsEmpty() && number.EndsWith(suffix))
        number.SetLength(std::max(number.GetLength() - suffix.GetLength() - 1, 0), 0);
    // Groups must go before the decimal character changes. "1.234,50" becomes "1234,50" and then
    // "1234.50"; in the other order both points would be removed.
    if (mGroupCharacter) {
        const char16_t group[] = {GetGroupCharacter(), 0};
        number.ReplaceText(group, u"");
    }
    if (mDecimalCharacter)
        number.ReplaceChar(GetDecimalCharacter(), u'.');
    return ParseDoubleW(number.GetText());
}

bool C_Format::IsValidText(const C_MultiString& text) const
{
    if (mKind != kNumber && mKind != kMask)
        return true;
    const View mask = mMask.GetU().GetView();
    const View value = text.GetU().GetView();
    // Shorter text passes, so an unfinished entry is valid: "123-4" fits "###-##", but "1234" does
    // not.
    if (value.size() > mask.size())
        return false;
    for (size_t i = 0; i < value.size(); ++i)
        if (!Fits(value[i], mask[i], text.GetKind()))
            return false;
    return true;
}

// The kind comes first because it decides which fields follow. A number format is stored without
// its name, mask and sign flags.
bool C_Format::Write(C_Buffer& buffer)
{
    buffer.WriteInt16(mKind);
    if (mKind == kNumber) {
        buffer.WriteMultiString(mSuffix);
        buffer.WriteInt32(mDecimals);
        buffer.WriteInt32(mIntegerDigits);
        buffer.WriteInt32(mFirstSuppressedDecimal);
        buffer.WriteBoolByte(mbLeadingZeros);
        buffer.WriteInt8(mDecimalCharacter);
        buffer.WriteInt8(mGroupCharacter);
    } else {
        buffer.WriteStringAutoU(mName, false);
        buffer.WriteMultiString(mMask);
    }
    buffer.EndRecord();
    return true;
}

bool C_Format::Read(C_Buffer& buffer)
{
    // The record holds just part of the members; without this the others would keep values of the
    // former format.
    Clear();
    mKind = static_cast<Kind>(buffer.ReadInt16Or(kNone));
    if (mKind == kNumber) {
        buffer.ReadMultiString(mSuffix);
        buffer.ReadInt32(mDecimals);
        buffer.ReadInt32(mIntegerDigits);
        buffer.ReadInt32(mFirstSuppressedDecimal);
        buffer.ReadBool(mbLeadingZeros);
        buffer.ReadUInt8(mDecimalCharacter);
        buffer.ReadUInt8(mGroupCharacter);
    } else {
        buffer.ReadMultiStringU(mName);
        buffer.ReadMultiString(mMask);
    }
    return buffer.NextRecord();
}

} // namespace client
