#include "services/mail/encoding.h"

#include "base/text/base64.h"

#include <algorithm>

namespace client {

namespace {

constexpr char kLatinWord[] = "=?iso-8859-1?Q?";
constexpr char kUtf8Word[] = "=?utf-8?B?";

// Joins encoded pieces into words. A piece is never split.
class C_Words
{
public:
    explicit C_Words(const char* start)
        : mStart(start)
        , mText(start)
    {
    }

    void Add(std::string_view piece)
    {
        constexpr int32_t kLine = 75;
        if (mText.GetLength() >= mLimit - 1) {
            mText.AppendText("?=\r\n\t");
            mText.AppendText(mStart);
            mLimit += kLine;
        }
        mText.AppendView(piece);
    }
    C_StringA Finish() { return mText.ConcatText("?="); }

private:
    const char* const mStart;
    C_StringA mText;
    int32_t mLimit = 75;
};

bool IsPrintable(uint8_t byte)
{
    return byte > ' ' && byte < 0x7F;
}

} // namespace

C_StringA EncodeSubjectQ(const C_StringA& subject)
{
    if (subject.GetView().starts_with(kUtf8Word) || subject.GetView().starts_with(kLatinWord))
        return BlankControls(subject);
    const auto isPlain = [](char c) { return IsPrintable(static_cast<uint8_t>(c)) && c != '=' && c != '_'; };
    if (std::ranges::all_of(subject.GetView(), isPlain))
        return subject;
    C_Words words(kLatinWord);
    for (const char c : subject.GetView()) {
        char escaped[4] = {c};
        if (!isPlain(c) || c == '?')
            snprintf(escaped, sizeof escaped, "=%02X", static_cast<uint8_t>(c));
        words.Add(escaped);
    }
    return words.Finish();
}

C_StringA EncodeSubjectB(const C_StringU& subject)
{
    C_StringA bytes, encoded;
    C_StringU::ToUtf8(subject, bytes);
    Base64Encode(bytes.GetByteLength(), bytes.GetDataBytes(), encoded);
    C_Words words(kUtf8Word);
    for (std::string_view rest = encoded.GetView(); !rest.empty(); rest.remove_prefix(4))
        words.Add(rest.substr(0, 4));
    return words.Finish();
}

C_StringA EncodeBase64Lines(std::span<const uint8_t> bytes)
{
    constexpr size_t kLine = 57; // bytes, which give 76 characters
    C_StringA text;
    const bool endsWithWholeLine = bytes.size() % kLine == 0;
    for (; !bytes.empty(); bytes = bytes.subspan(std::min(kLine, bytes.size()))) {
        Base64Encode(static_cast<int32_t>(std::min(kLine, bytes.size())), bytes.data(), text);
        text.AppendText("\r\n");
    }
    if (endsWithWholeLine)
        text.AppendText("\r\n");
    return text;
}

// Expects CR LF as line ends.
C_StringA EncodeQuotedPrintable(const C_StringA& text)
{
    constexpr size_t kLongest = 75; // the "=" that continues a line is the 76th character
    std::string out;
    size_t lineStart = 0;
    const std::string_view all = text.GetView();
    for (size_t i = 0; i < all.size(); ++i) {
        const char c = all[i];
        if (c == '\r' || c == '\n') {
            out += c;
            lineStart = out.size();
            continue;
        }
        const bool isLast = i + 1 == all.size() || all[i + 1] == '\r';
        const bool isBlank = c == ' ' || c == '\t';
        char piece[4] = {c};
        if ((isBlank && isLast) || (!isBlank && !IsPrintable(static_cast<uint8_t>(c))) || c == '=')
            snprintf(piece, sizeof piece, "=%02X", static_cast<uint8_t>(c));
        if (out.size() - lineStart + strlen(piece) > kLongest) {
            out += "=\r\n";
            lineStart = out.size();
        }
        out += piece;
    }
    return C_StringA(out);
}

bool HasLongLines(const C_StringA& text)
{
    constexpr size_t kLongest = 998;
    for (std::string_view rest = text.GetView(); rest.size() > kLongest;) {
        const size_t end = rest.find('\r');
        if (std::min(end, rest.size()) > kLongest)
            return true;
        rest.remove_prefix(end + 1);
    }
    return false;
}

C_StringA NormaliseLineEnds(const C_StringA& text)
{
    std::string out;
    const std::string_view all = text.GetView();
    out.reserve(all.size() + all.size() / 16);
    for (size_t i = 0; i < all.size(); ++i) {
        if (all[i] == '\r' || all[i] == '\n') {
            out += "\r\n";
            i += all[i] == '\r' && i + 1 < all.size() && all[i + 1] == '\n';
        } else {
            out += all[i];
        }
    }
    return C_StringA(out);
}

C_StringA BlankControls(const C_StringA& text)
{
    std::string blanked(text.GetView());
    std::ranges::replace_if(
        blanked, [](char c) { return static_cast<uint8_t>(c) < ' ' || c == 0x7F; }, ' ');
    return C_StringA(blanked);
}

bool IsLatin1(const C_MultiString& text)
{
    return std::ranges::all_of(text.GetU().GetView(), [](char16_t c) { return c < 0x80 || (c >= 0xA0 && c <= 0xFF); });
}

} // namespace client
