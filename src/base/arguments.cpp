/*
 * Splits a command line into pairs of key and value, looks pairs up, and joins them to a command
 * line again. ParseCommandLineArgs first unwraps a text that came through the URL scheme, then
 * takes token after token off the front with NextCommandLineToken. Lookups go through IndexOfKey,
 * whose direction and case rule are settings of the list. ToCommandLine chooses its quotes so that
 * NextCommandLineToken can read them.
 */
#include "base/arguments.h"

#include <string>

namespace client {

namespace {

constexpr std::u16string_view kUrlScheme = u"-QuarnURLScheme";

int HexDigit(char16_t character)
{
    if (character >= u'0' && character <= u'9')
        return character - u'0';
    // Setting this bit turns A to F into small letters and leaves a to f as they are, so one range
    // check is enough: 'C' becomes 'c' and gives 12.
    const char16_t letter = static_cast<char16_t>(character | 0x20);
    return letter >= u'a' && letter <= u'f' ? letter - u'a' + 10 : -1;
}

// A "%" without two hexadecimal digits stays as it is; an escaped zero is dropped.
std::u16string DecodeEscapes(std::u16string_view text)
{
    std::u16string result;
    for (size_t i = 0; i < text.size(); ++i) {
        // Both digits must lie within the text. "%41" gives 4 and 1, so 65, the letter A.
        const int high = text[i] == u'%' && i + 2 < text.size() ? HexDigit(text[i + 1]) : -1;
        const int low = high >= 0 ? HexDigit(text[i + 2]) : -1;
        if (low < 0) {
            result.push_back(text[i]);
            continue;
        }
        if (high * 16 + low)
            result.push_back(static_cast<char16_t>(high * 16 + low));
        i += 2;
    }
    return result;
}

// What the system hands over: quotes, escapes, and scheme, host and query before the first argument.
C_StringU ArgumentsOfUrl(C_StringU text)
{
    // Relies on the caller having checked that the text starts with the scheme.
    text.Delete(0, static_cast<int32_t>(kUrlScheme.size()));
    text.Trim();
    const int32_t length = text.GetLength();
    for (const char16_t quote : {u'"', u'\''}) {
        if (length >= 2 && text[0] == quote && text[length - 1] == quote) {
            text = text.Mid(1, length - 2);
            // One pair of quotes is removed at most. The length was taken before the cut and no
            // longer fits the text.
            break;
        }
    }
    std::u16string decoded = DecodeEscapes(text.GetView());
    for (size_t equals = decoded.find(u'='); equals != decoded.npos; equals = decoded.find(u'=', equals + 1)) {
        const size_t dash = decoded.rfind(u'-', equals);
        if (dash == decoded.npos)
            continue;
        C_StringU arguments(std::u16string_view(decoded).substr(dash));
        arguments.Trim();
        if (arguments.GetView().ends_with(u'/'))
            arguments.SetLength(arguments.GetLength() - 1, 0);
        return arguments;
    }
    return C_StringU(std::u16string_view(decoded));
}

} // namespace

// Takes one token off the front of the text and returns false when there is none. From -a="b c" -d
// it takes the key "-a" and the value "b c" and leaves " -d". Dashes stay in the key.
bool NextCommandLineToken(C_StringU& text, C_StringU& key, C_StringU& value)
{
    key.Clear();
    value.Clear();
    const std::u16string_view all = text.GetView();
    const size_t start = std::min(all.find_first_not_of(u' '), all.size());
    const size_t keyEnd = std::min(all.find_first_of(u" =", start), all.size());
    const auto take = [&](size_t from, size_t end, C_StringU& target) {
        if (end > from)
            target = C_StringU(all.substr(from, end - from));
    };
    size_t rest = keyEnd;
    bool found = keyEnd > start;
    C_StringU foundKey;
    C_StringU foundValue;
    take(start, keyEnd, foundKey);
    if (keyEnd < all.size() && all[keyEnd] == u'=') {
        size_t from = keyEnd + 1;
        found = from < all.size(); // "key=" at the very end is dropped
        char16_t closing = u' ';
        if (found && (all[from] == u'"' || all[from] == u'\''))
            closing = all[from++];
        const size_t end = std::min(all.find(closing, from), all.size());
        take(from, end, foundValue);
        rest = std::min(end + 1, all.size());
    }
    // The view points into this text, so the key and value must be copied out before the text is
    // replaced.
    text = C_StringU(all.substr(rest));
    if (found) {
        key = foundKey;
        value = foundValue;
    }
    return found;
}

void ParseCommandLineArgs(const C_StringU& text, C_StringPairList& list)
{
    list.RemoveAll();
    C_StringU rest = text;
    rest.Trim();
    if (rest.GetView().starts_with(kUrlScheme))
        rest = ArgumentsOfUrl(rest);
    C_StringU key;
    C_StringU value;
    while (NextCommandLineToken(rest, key, value)) {
        // A token such as "=x" has an empty key, which must be ruled out before its first
        // character is read. Words without a dash or slash are skipped, but parsing goes on.
        if (key.IsEmpty() || (key[0] != u'-' && key[0] != u'/'))
            continue;
        // The marker keeps a key without a value apart from a missing key, for which GetValue
        // returns an empty text. An empty quoted value gets the marker too.
        list.AddPair(key.Mid(1), value.IsEmpty() ? C_StringU(C_StringPairList::kSwitchMarker) : value);
    }
}

int32_t C_StringPairList::IndexOfKey(const C_StringU& key, bool caseSensitive) const
{
    const int32_t count = GetPairCount();
    for (int32_t i = 0; i < count; ++i) {
        // With three pairs and a search from the end, the order is 2, 1, 0, so the last of several
        // equal keys wins.
        const int32_t pair = mbSearchFromEnd ? count - 1 - i : i;
        if ((caseSensitive ? GetKeyAt(pair).Compare(key) : GetKeyAt(pair).CompareNoCase(key)) == 0)
            return pair;
    }
    return -1;
}

C_StringU C_StringPairList::GetValue(const C_StringU& key) const
{
    const int32_t pair = IndexOfKey(key, mbCaseSensitive);
    return pair < 0 ? C_StringU() : GetValueAt(pair);
}

bool C_StringPairList::IsSwitchOn(const C_StringU& key) const
{
    const C_StringU value = GetValue(key);
    // A missing key gives an empty value and so counts as off, as does "-key=0".
    return value == kSwitchMarker || value == u"1";
}

C_StringU C_StringPairList::FirstValueOf(std::initializer_list<const char16_t*> keys) const
{
    for (const char16_t* key : keys) {
        // Null and empty keys are passed over, and a key whose value is empty gives way to the
        // next one.
        const C_StringU value = key && *key ? GetValue(key) : C_StringU();
        if (!value.IsEmpty())
            return value;
    }
    return {};
}

C_StringU C_StringPairList::ToCommandLine() const
{
    C_StringU result;
    for (int32_t pair = 0; pair < GetPairCount(); ++pair) {
        const C_StringU& value = GetValueAt(pair);
        // A value without spaces needs no quotes. One with spaces gets double quotes, or single
        // ones if it contains a double quote itself, as the reader stops at the next quote of the
        // opening kind.
        const char16_t* quote = value.FindChar(u' ') < 0 ? u"" : value.FindChar(u'"') >= 0 ? u"'" : u"\"";
        result.AppendText(pair > 0 ? u" -" : u"-");
        result.Append(GetKeyAt(pair));
        result.AppendText(u"=");
        result.AppendText(quote);
        result.AppendView(value.GetView());
        result.AppendText(quote);
    }
    return result;
}

} // namespace client
