// Writes a mail as it is sent: header, text, perhaps the same text as HTML, and files.
#pragma once

#include "services/mail/address.h"

#include "base/text/multi_string.h"

namespace client {

// An attached file, or the mail's text as HTML.
struct CSMTPAttachment
{
    static constexpr char kHtmlName[] = "AlternateAttachment.html";

    // False when the file can't be read completely.
    bool Attach(const C_StringU& path);
    bool IsHtml() const { return title.CompareNoCase(kHtmlName) == 0; }

    C_StringA title; // the file's name with its extension
    C_StringA data;  // already encoded, except for HTML
};

class CSMTPMessage
{
public:
    CSMTPMessage();

    S_MailAddress sender;
    std::vector<S_Recipient> recipients;
    C_StringListA extraHeaderLines;

    void SetSubject(const C_MultiString& subject);
    void SetBody(const C_MultiString& body);
    void AddAttachment(CSMTPAttachment attachment) { mAttachments.push_back(std::move(attachment)); }

    C_StringA GetText() const; // the complete mail with its header

private:
    C_StringA GetHeader() const; // with the empty line at its end
    bool HasFiles() const;
    bool HasHtml() const;
    C_StringA GetCharsetLine() const;
    C_StringA JoinRecipients(E_RecipientKind kind) const;

    C_StringA mSubject; // encoded
    C_StringA mBody;    // lines end in CR LF
    bool mbUtf8 = false;
    const C_StringA mBoundary; // separates the parts
    std::vector<CSMTPAttachment> mAttachments;
};

} // namespace client
