#include "services/mail/message.h"

#include "services/file_helpers.h"
#include "services/mail/encoding.h"

#include "platform/system/clock.h"
#include "platform/system/formatting.h"
#include "platform/system/machine.h"

#include <algorithm>
#include <cstdlib>

namespace client {

namespace {

// Example: "Thu, 05 Mar 2024 16:10:00 +0100"
C_StringA FormatDate()
{
    const std::tm now = LocalCalendar(UnixTime());
    const int east = static_cast<int>(now.tm_gmtoff / 60);
    C_StringA text = C_StringU(std::u16string_view(FormatTime(u"%a, %d %b %Y %H:%M:%S ", now))).ToStringA();
    text.AppendFormat("%c%02d%02d", east < 0 ? '-' : '+', std::abs(east) / 60, std::abs(east) % 60);
    return text;
}

// A line break within the line would begin another header, or the text of the mail.
C_StringA FoldHeaderLine(const C_StringA& line)
{
    C_StringListA pieces;
    pieces.SplitA(line, "\r\n");
    for (int32_t i = 0; i < pieces.GetCount(); ++i)
        pieces[i].Trim();
    pieces.RemoveBlankEntries();
    return pieces.JoinA("\r\n ");
}

// The name for use between quotation marks. Headers may contain only ASCII characters.
C_StringA QuoteFileName(const C_StringA& name)
{
    C_StringA quoted = BlankControls(name);
    if (std::ranges::any_of(quoted.GetView(), [](char c) { return static_cast<uint8_t>(c) >= 0x80; }))
        return EncodeSubjectB(quoted.ToStringU());
    quoted.ReplaceText("\\", "\\\\");
    quoted.ReplaceText("\"", "\\\"");
    return quoted;
}

} // namespace

// The boundary can't occur in encoded parts, since these never contain "=_".
CSMTPMessage::CSMTPMessage()
    : mBoundary([] {
        GUID guid;
        CoCreateGuid(&guid);
        return C_StringA("BOUNDARY=_").Concat(C_StringU(std::u16string_view(GuidText(guid)).substr(1, 36)).ToStringA());
    }())
{
}

bool CSMTPAttachment::Attach(const C_StringU& path)
{
    title = GetPathFileNamePart(path).ToStringA();
    bool isWhole = false;
    const C_StringA bytes = ReadWholeFile(path, &isWhole);
    data = IsHtml() ? NormaliseLineEnds(bytes) : EncodeBase64Lines(bytes.GetBytes());
    return isWhole;
}

void CSMTPMessage::SetSubject(const C_MultiString& subject)
{
    mSubject = IsLatin1(subject) ? EncodeSubjectQ(subject.GetA()) : EncodeSubjectB(subject.GetU());
}

void CSMTPMessage::SetBody(const C_MultiString& body)
{
    mbUtf8 = !IsLatin1(body);
    C_StringA text = body.GetA();
    if (mbUtf8)
        body.ToUtf8(text);
    mBody = NormaliseLineEnds(text);
}

bool CSMTPMessage::HasFiles() const
{
    return !std::ranges::all_of(mAttachments, &CSMTPAttachment::IsHtml);
}

bool CSMTPMessage::HasHtml() const
{
    return std::ranges::any_of(mAttachments, &CSMTPAttachment::IsHtml);
}

C_StringA CSMTPMessage::GetCharsetLine() const
{
    return mbUtf8 ? "        charset=\"utf-8\"\r\n" : "        charset=\"iso-8859-1\"\r\n";
}

C_StringA CSMTPMessage::JoinRecipients(E_RecipientKind kind) const
{
    C_StringListA list;
    for (const S_Recipient& recipient : recipients) {
        if (recipient.kind == kind)
            list.Add(recipient.Format());
    }
    const C_StringA line = list.JoinA(",");
    return HasLongLines(C_StringA("Cc: ").Concat(line)) ? list.JoinA(",\r\n ") : line;
}

// The header does not name the "Bcc" recipients.
C_StringA CSMTPMessage::GetHeader() const
{
    C_StringA header;
    header.Format("From: %s\r\nTo: %s\r\n", sender.Format().GetText(), JoinRecipients(E_RecipientKind::To).GetText());
    if (const C_StringA copies = JoinRecipients(E_RecipientKind::Cc); !copies.IsEmpty())
        header.AppendFormat("Cc: %s\r\n", copies.GetText());
    header.AppendFormat("Subject: %s\r\nDate: %s\r\nX-Mailer: %s\r\n", mSubject.GetText(), FormatDate().GetText(),
                        "Quarn.XMailer");
    for (const C_StringA& line : extraHeaderLines) {
        if (const C_StringA folded = FoldHeaderLine(line); !folded.IsEmpty())
            header += folded.ConcatText("\r\n");
    }
    header += "MIME-Version: 1.0\r\n";
    if (HasFiles())
        header.AppendFormat("Content-type: multipart/mixed;\r\n        boundary=\"%s\"\r\n", mBoundary.GetText());
    else if (HasHtml())
        header.AppendFormat("Content-type: multipart/alternative;\r\n        boundary=\"AL%s\"\r\n",
                            mBoundary.GetText());
    else
        header += C_StringA("Content-type: text/plain;\r\n").Concat(GetCharsetLine());
    if (!HasFiles() && !HasHtml() && HasLongLines(mBody))
        header += "Content-Transfer-Encoding: quoted-printable\r\n";
    return header.ConcatText("\r\n");
}

C_StringA CSMTPMessage::GetText() const
{
    const bool hasFiles = HasFiles();
    C_StringA text = GetHeader();
    if (!hasFiles && !HasHtml())
        return text.Concat(HasLongLines(mBody) ? EncodeQuotedPrintable(mBody) : mBody);

    // Without files the mail itself is the "alternative" part, and readers skip the lines before its first boundary.
    const char* const boundary = mBoundary.GetText();
    text.AppendFormat("This is a multi-part message in MIME format.\r\n\r\n--%s\r\n"
                      "Content-Type: multipart/alternative;\r\n        boundary=\"AL%s\"\r\n\r\n"
                      "--AL%s\r\nContent-type: text/plain;\r\n",
                      boundary, boundary, boundary);
    text += GetCharsetLine().ConcatText("Content-Transfer-Encoding: quoted-printable\r\n\r\n");
    text += EncodeQuotedPrintable(mBody);
    for (const CSMTPAttachment& html : mAttachments) {
        if (!html.IsHtml())
            continue;
        const bool isEncoded = HasLongLines(html.data);
        text.AppendFormat("\r\n\r\n--AL%s\r\nContent-Type: text/html;\r\n        charset=\"iso-8859-1\"\r\n"
                          "Content-Transfer-Encoding: %s\r\n\r\n",
                          boundary, isEncoded ? "quoted-printable" : "7bit");
        text += isEncoded ? EncodeQuotedPrintable(html.data) : html.data;
    }
    text.AppendFormat("\r\n--AL%s--\r\n", boundary);
    for (const CSMTPAttachment& file : mAttachments) {
        if (file.IsHtml())
            continue;
        const C_StringA name = QuoteFileName(file.title);
        text.AppendFormat("\r\n\r\n--%s\r\nContent-Type: application/octet-stream;\r\n         name=\"%s\"\r\n"
                          "Content-Transfer-Encoding: base64\r\nContent-Disposition: attachment;\r\n"
                          "         filename=\"%s\"\r\n\r\n",
                          boundary, name.GetText(), name.GetText());
        text += file.data;
    }
    if (hasFiles)
        text.AppendFormat("\r\n--%s--\r\n", boundary);
    return text;
}

} // namespace client
