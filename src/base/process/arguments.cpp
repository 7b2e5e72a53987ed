/*
 * Splits a command line into keys and values, looks them up and writes them back as text.
 * ParseCommandLineArgs first reduces a URL to its arguments if the text starts with the scheme
 * marker, then calls TakeArgument until nothing is left and fills the list. NextCommandLineToken
 * uses the same function to take a single argument from the caller's text. The lookups all rest on
 * IndexOfKey, so the list's settings for case and direction apply to them alike.
 */
#include "base/process/arguments.h"

#include <optional>
#include <string>

namespace client {

namespace {

constexpr std::u16string_view kUrlScheme = u"-QuarnURLScheme";

int HexDigit(char16_t character)
{
    if (character >= u'0' && character <= u'9')
        return character - u'0';
    // Setting this bit turns "A" to "F" into "a" to "f"; no other characters land in that range.
    const char16_t letter = static_cast<char16_t>(character | 0x20);
    return letter >= u'a' && letter <= u'f' ? letter - u'a' + 10 : -1;
}

// A "%" without two hexadecimal digits stays as it is; an escaped zero is dropped.
std::u16string DecodeEscapes(std::u16string_view text)
{
    std::u16string result;
    for (size_t i = 0; i < text.size(); ++i) {
        // Both digits must exist before they are read. "%2D" becomes "-", and each escape gives
        // one character from 1 to 255.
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

// Finds the arguments in a URL as the system passes it. It removes quotes and escapes, and what stands before the first
// argument: the scheme, host and query.
C_StringU ArgumentsOfUrl(C_StringU text)
{
    // The caller has checked that the text starts with the marker.
    text.Delete(0, static_cast<int32_t>(kUrlScheme.size()));
    text.Trim();
    const int32_t length = text.GetLength();
    for (const char16_t quote : {u'"', u'\''}) {
        // The length test keeps a lone quote from counting as both the opening and the closing
        // one. At most one pair is removed.
        if (length >= 2 && text[0] == quote && text[length - 1] == quote) {
            text = text.Mid(1, length - 2);
            break;
        }
    }
    // Decoding comes after the quotes are removed, so escaped quotes stay part of the arguments.
    std::u16string decoded = DecodeEscapes(text.GetView());
    // Looks for the first "=" that has a "-" somewhere before it and cuts at the nearest such
    // dash. In "x?v=1&-a=2 -b=3" the first "=" has none, the second gives "-a=2 -b=3". Without a
    // match the whole decoded text is returned.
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

// Both views point into the text that was parsed, which must stay alive and unchanged while they
// are used.
struct S_Argument
{
    std::u16string_view key;
    std::u16string_view value;
};

// Takes one argument from the front of the text.
std::optional<S_Argument> TakeArgument(std::u16string_view& text)
{
    // Text that holds nothing but spaces becomes empty here, which later yields an empty key and
    // thus the end.
    text.remove_prefix(std::min(text.find_first_not_of(u' '), text.size()));
    // The first character always belongs to the key, even if it is "=".
    const size_t keyEnd = std::min(text.find_first_of(u" =", 1), text.size());
    S_Argument argument{text.substr(0, keyEnd), {}};
    text.remove_prefix(keyEnd);
    // A key without "=" is complete with an empty value. For `-name="a b" -x` the code goes on
    // instead: the value is "a b" and " -x" remains for the next call.
    if (text.empty() || text[0] == u' ')
        return argument.key.empty() ? std::nullopt : std::optional(argument);
    text.remove_prefix(1);
    if (text.empty())
        return std::nullopt; // "key=" at the very end is dropped
    char16_t closing = u' ';
    if (text[0] == u'"' || text[0] == u'\'') {
        closing = text[0];
        text.remove_prefix(1);
    }
    // A quote that is never closed takes the rest of the text.
    const size_t end = std::min(text.find(closing), text.size());
    argument.value = text.substr(0, end);
    // Removes the closing character as well, if there is one.
    text.remove_prefix(std::min(end + 1, text.size()));
    return argument;
}

C_StringU TextOf(std::u16string_view view)
{
    // A value that was never set has a null data pointer, so empty views are not passed to the
    // converting constructor.
    return view.empty() ? C_StringU() : C_StringU(view);
}

} // namespace

// Unlike ParseCommandLineArgs, leaves the leading "-" or "/" in the key. When no argument is
// found, key and value are emptied and the result is false.
bool NextCommandLineToken(C_StringU& text, C_StringU& key, C_StringU& value)
{
    // This copy holds the characters that the views point to while the caller's text is
    // overwritten.
    const C_StringU all = text;
    std::u16string_view rest = all.GetView();
    const std::optional<S_Argument> argument = TakeArgument(rest);
    text = TextOf(rest);
    key = argument ? TextOf(argument->key) : C_StringU();
    value = argument ? TextOf(argument->value) : C_StringU();
    return argument.has_value();
}

void ParseCommandLineArgs(const C_StringU& text, C_StringPairList& list)
{
    // Copied before the list is cleared, so the text may come from the list itself.
    C_StringU arguments = text;
    list.RemoveAll();
    arguments.Trim();
    if (arguments.GetView().starts_with(kUrlScheme))
        arguments = ArgumentsOfUrl(arguments);
    std::u16string_view rest = arguments.GetView();
    while (const std::optional<S_Argument> argument = TakeArgument(rest)) {
        // The key has at least one character, as TakeArgument returns no empty keys. Words without
        // a prefix, such as a program path, are skipped.
        if (argument->key[0] != u'-' && argument->key[0] != u'/')
            continue;
        // The prefix character is not stored. A bare "-a" and "-a=" followed by a space both get
        // the switch marker as their value.
        list.AddPair(TextOf(argument->key.substr(1)),
                     argument->value.empty() ? C_StringU(C_StringPairList::kSwitchMarker) : TextOf(argument->value));
    }
}

int32_t C_StringPairList::IndexOfKey(const C_StringU& key, bool caseSensitive) const
{
    const int32_t count = GetPairCount();
    for (int32_t i = 0; i < count; ++i) {
        // The direction decides which of several equal keys wins. The returned index is the real
        // position in the list either way.
        const int32_t pair = mbSearchFromEnd ? count - 1 - i : i;
        if ((caseSensitive ? GetKeyAt(pair).Compare(key) : GetKeyAt(pair).CompareNoCase(key)) == 0)
            return pair;
    }
    return -1;
}

// A missing key and a key with an empty value look the same to the caller.
C_StringU C_StringPairList::GetValue(const C_StringU& key) const
{
    const int32_t pair = IndexOfKey(key, mbCaseSensitive);
    return pair < 0 ? C_StringU() : GetValueAt(pair);
}

bool C_StringPairList::IsSwitchOn(const C_StringU& key) const
{
    const C_StringU value = GetValue(key);
    return value == kSwitchMarker || value == u"1";
}

C_StringU C_StringPairList::FirstValueOf(std::initializer_list<const char16_t*> keys) const
{
    // Earlier keys take precedence, but one with an empty value gives way to the next. Null and
    // empty names are skipped.
    for (const char16_t* key : keys) {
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
        const bool isPlain = value.FindChar(u' ') < 0 && value[0] != u'"' && value[0] != u'\'';
        // A value that contains a double quote is put in single ones, because TakeArgument ends a
        // value at the first quote like the opening one. `say "hi"` becomes `'say "hi"'`.
        const char16_t* const usable = value.FindChar(u'"') >= 0 ? u"'" : u"\"";
        const char16_t* const quote = isPlain ? u"" : usable;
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
