// links: base
// All readers of external texts get the same input. Where a text can be encoded again, it must be the same.
#include "base/process/arguments.h"
#include "base/text/base64.h"
#include "base/text/hex_dump.h"
#include "base/text/number_texts.h"
#include "base/text/server_texts.h"
#include "base/text/text_sniffing.h"
#include "base/xml/xml_string.h"

#include <cstdlib>

using namespace client;

namespace {

// Ends the process on a broken rule, which the fuzzer reports as a crash. Unlike assert, it also
// works when NDEBUG is defined.
void Check(bool holds)
{
    if (!holds)
        std::abort();
}

void ReadNarrow(const C_StringA& text)
{
    const char* characters = text.GetText();
    LooksLikeHtmlA(characters);
    StartsWithXmlDeclA(characters);
    IsRtfWithoutContent(characters, false);
    ScanRtfForContent(characters, true);
    ParseDoubleA(characters);
    int32_t value = 0;
    ParseIntA(characters, value);
    ParseUnsignedA(characters, value);
    // This holds in one direction only: a number such as 1.5 is no integer.
    if (IsIntegerTextA(characters))
        Check(IsNumberTextA(characters));
    text.IsNumberTextPointOrComma();
    ParseHashColor(characters);
    Base64DecodeToStringU(text);

    C_StringA changed = text;
    changed.StripUtf8Bom();
    changed.ExpandLineBreaks();
    // Once the line breaks are expanded, there must be no lone line feed left to convert.
    Check(changed.LfToCrLf() == changed);
    changed.MakeUpper();
    changed.MakeLower();
    Check(changed.CrToCrLf().CrToCrLf() == changed.CrToCrLf());

    C_StringListA list;
    list.SplitLinesA(text);
    Check(list.JoinA("\n") == text);
    list.SplitTokensA(text, " ;\n");
    list.TrimTrailingBlankEntries();
    list.RemoveBlankEntries();

    C_MultiString path(text);
    ParseSideKeyPrefix(path);
    // U+0100 does not fit into one byte, so the path can no longer be narrow text.
    path.Append(C_MultiString(u"\u0100"));
    C_StringA::Utf8ToMultiString(text, path);
}

void ReadWide(const C_StringU& text)
{
    LooksLikeHtmlW(text.GetText());
    IsNumberTextW(text.GetText());
    ParseDoubleW(text.GetText());
    Check(text.CaretEscape().CaretUnescape() == text);
    // Other characters have no place in the code page and would be lost on the way.
    if (text.IsCp1252())
        Check(text.ToStringA().ToStringU() == text);

    C_StringU changed = text;
    changed.DecodeUtf16Bom();
    changed.ExpandLineBreaks();
    changed.EscapeXmlChars();
    // The result tells whether anything was changed. An escaped & begins with & again, so the
    // second call must recognise the work of the first.
    Check(!changed.EscapeXmlChars());

    C_StringPairList arguments(false, true);
    ParseCommandLineArgs(text, arguments);
    // Names and values lie in turn in one list, so an odd count would mean a name without its
    // value.
    Check(arguments.GetCount() % 2 == 0);
    arguments.ToCommandLine();
    ParseCommandLineArgs(C_StringU(u"-QuarnURLScheme ").Concat(text), arguments);

    C_XmlString xml(0, true);
    xml.WriteStartTagWithAttributes(u"a", arguments);
    xml.WriteElementU(u"b", text);
    // Attribute values stand in quotes, so arguments must leave at least one quote in the output.
    Check(xml.GetString().FindChar(u'"') >= 0 || arguments.GetCount() == 0);
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    const auto length = static_cast<int32_t>(size);
    // Going through c_str() ends the narrow text at the first zero byte. The Base64 check below
    // takes all bytes.
    ReadNarrow(C_StringA(std::string(reinterpret_cast<const char*>(data), size).c_str()));

    std::u16string units(size / 2, u'\0');
    // The units are filled bytewise because data need not be aligned for char16_t. An odd last
    // byte is dropped: 5 bytes give 2 units.
    std::copy_n(data, units.size() * 2, reinterpret_cast<uint8_t*>(units.data()));
    ReadWide(units.c_str());
    C_StringU decoded;
    C_StringU::FromUtf8(data, length, decoded);
    ReadWide(decoded);
    DiffersAsUtf8(data, length);

    C_StringA encoded;
    C_StringA bytes;
    Base64Encode(length, data, encoded);
    // Decoding reports success only if there was something to decode, so empty input must give
    // false.
    Check(Base64DecodeLine(encoded.GetView(), bytes) == (size > 0));
    Check(std::ranges::equal(bytes.GetBytes(), std::span(data, size)));
    HexDump(encoded, data, length, 2);
    return 0;
}
