// A mail as it travels: header, text, perhaps the same as HTML, files.
#pragma once

#include "services/mail/address.h"

#include "base/text/multi_string.h"

namespace client {

// Of one kind or the other: a file, or the text once more as HTML.
struct CSMTPAttachment
{
    static constexpr char kHtmlName[] = "AlternateAttachment.html";

    // False when the file cannot be read whole.
    bool Attach(const C_StringU& path);
    bool IsHtml() const { return title.CompareNoCase(kHtmlName) == 0; }

    C_StringA title; // name and extension
    C_StringA data;  // encoded already, but for a page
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

    C_StringA GetText() const; // all of it, with its header

private:
    C_StringA GetHeader() const; // with the empty line behind it
    bool HasFiles() const;
    bool HasHtml() const;
    C_StringA GetCharsetLine() const;
    C_StringA JoinRecipients(E_RecipientKind kind) const;

    C_StringA mSubject; // encoded
    C_StringA mBody;    // lines end in CR LF
    bool mbUtf8 = false;
    const C_StringA mBoundary; // between the parts
    std::vector<CSMTPAttachment> mAttachments;
};

} // namespace client
