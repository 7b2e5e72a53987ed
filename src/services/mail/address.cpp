#include "services/mail/address.h"

#include "services/mail/encoding.h"

#include "platform/net/http.h"

#include <algorithm>

namespace client {

namespace {

// A name with special characters is quoted, because otherwise it would be read as several addresses.
C_StringA FormatName(const C_StringA& name)
{
    const C_StringA line = BlankControls(name);
    const std::string_view text = line.GetView();
    const bool isQuoted = text.size() >= 2 && text.front() == '"' && text.back() == '"' &&
                          text.substr(1, text.size() - 2).find_first_of("\"\\") == text.npos;
    if (std::ranges::any_of(text, [](char c) { return static_cast<uint8_t>(c) >= 0x7F; })) {
        // Quotation marks inside an encoded name would be shown as a part of it.
        const std::string_view plain = isQuoted ? text.substr(1, text.size() - 2) : text;
        return EncodeSubjectB(C_StringA(plain).ToStringU());
    }
    if (isQuoted || text.find_first_of("()<>[]:;@\\,.\"") == text.npos)
        return line;
    C_StringA quoted = line;
    quoted.ReplaceText("\\", "\\\\");
    quoted.ReplaceText("\"", "\\\"");
    return C_StringA("\"").Concat(quoted).ConcatText("\"");
}

// Host names are sent in their ASCII form.
C_StringA EncodeHost(const C_StringA& address)
{
    const size_t at = address.GetView().rfind('@');
    if (at == std::string_view::npos || std::ranges::all_of(address.GetView(), [](char c) { return (c & 0x80) == 0; }))
        return address;
    C_StringA host;
    C_StringU::ToUtf8(C_StringA(address.GetView().substr(at + 1)).ToStringU(), host);
    return C_StringA(address.GetView().substr(0, at + 1)).Concat(AsciiHostName(host.GetText()).c_str());
}

// Removes "bcc:", "to:" or "cc:" before the name or the address. Bcc takes precedence.
void TakeRecipientKindPrefixes(S_Recipient& recipient)
{
    recipient.kind = E_RecipientKind::Cc;
    constexpr struct
    {
        const char* prefix;
        E_RecipientKind kind;
    } kPrefixes[] = {{"bcc:", E_RecipientKind::Bcc}, {"to:", E_RecipientKind::To}, {"cc:", E_RecipientKind::Cc}};
    for (C_StringA* text : {&recipient.name, &recipient.address}) {
        for (const auto& [prefix, kind] : kPrefixes) {
            if (!text->StartsWith(prefix))
                continue;
            *text = text->Mid(static_cast<int32_t>(std::string_view(prefix).size()));
            text->Trim();
            if (recipient.kind != E_RecipientKind::Bcc && kind != E_RecipientKind::Cc)
                recipient.kind = kind;
        }
    }
}

} // namespace

C_StringA S_MailAddress::Format() const
{
    return name.IsEmpty() ? address : FormatName(name).ConcatText(" <").Concat(address).ConcatText(">");
}

bool S_MailAddress::IsValid() const
{
    return !address.IsEmpty() && std::ranges::none_of(address.GetView(), [](char c) {
        return static_cast<uint8_t>(c) < ' ' || c == 0x7F || c == '<' || c == '>';
    });
}

S_MailAddress ParseMailAddress(const C_StringA& entry)
{
    constexpr size_t kShortest = 7; // the length of "<a@b.c>"
    C_StringA trimmed = entry;
    trimmed.Trim();
    const std::string_view text = trimmed.GetView();
    const size_t open = text.rfind('<');
    if (!text.ends_with('>') || open == text.npos || text.size() - open < kShortest)
        return {{}, EncodeHost(trimmed)};
    C_StringA name(text.substr(0, open));
    name.Trim();
    return {name, EncodeHost(C_StringA(text.substr(open + 1, text.size() - open - 2)))};
}

std::vector<S_Recipient> ParseRecipients(const C_StringListA& entries)
{
    std::vector<S_Recipient> recipients;
    for (const C_StringA& entry : entries) {
        S_Recipient recipient{ParseMailAddress(entry)};
        TakeRecipientKindPrefixes(recipient);
        if (recipients.empty())
            recipient.kind = E_RecipientKind::To;
        recipients.push_back(std::move(recipient));
    }
    return recipients;
}

} // namespace client
