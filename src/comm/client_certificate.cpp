/*
 * Picks the client certificate for a web request and remembers it until the settings that led to
 * it change. FindClientCertificate returns a remembered file at once; otherwise it reads the store
 * and either shows the user a dialog or searches by name. DescribeClientCertificateXml reports the
 * remembered certificate, or the name to search for while there is none, and starts no search
 * itself. Both go through S_Held::Current, which first drops an outdated certificate.
 */
#include "comm/client_certificate.h"

#include "comm/web_requests.h"

#include "base/process/client_settings.h"
#include "base/xml/xml_string.h"
#include "gui/dialogs/certificate_dialog.h"

#include "platform/dialog/message_box.h"
#include "platform/net/certificate_store.h"
#include "platform/system/code_pages.h"

#include <algorithm>
#include <ctime>
#include <optional>

namespace client {

namespace {

// A snapshot of the settings that decide which certificate is used. The comparison covers all
// members, so a change in one of them is enough to drop the held certificate.
struct S_Choice
{
    bool byUser = false;
    bool ofMachine = false;
    C_StringU name;
    friend bool operator==(const S_Choice&, const S_Choice&) = default;

    static S_Choice Current()
    {
        const bool byUser = g_ClientSettings.asksForCertificate != 0;
        // Asking the user takes precedence over the machine's store: ofMachine is then false
        // whatever the setting says, and a change of that setting does not discard the user's
        // pick. A changed name does discard it.
        return {byUser, !byUser && g_ClientSettings.certificateOfMachine != 0, g_ClientSettings.certificateName.Get()};
    }
};

struct S_Held
{
    S_Choice choice;
    std::optional<StoredCertificate> certificate;

    // The choice is forgotten when the server's settings ask for another certificate.
    static S_Held& Current()
    {
        // Every thread remembers its own certificate. This needs no lock, but a user who has
        // chosen for one thread is asked again when another thread makes a request.
        thread_local S_Held held;
        const S_Choice choice = S_Choice::Current();
        if (held.choice != choice)
            held = {choice, std::nullopt};
        return held;
    }
};

C_StringU FromUtf8(const std::string& text)
{
    return C_StringU(std::u16string_view(WideFromUtf8(text)));
}

// Searches the whole list by thumbprint before it looks at friendly names, so a thumbprint match
// wins over an earlier entry whose friendly name fits. The result points into the given vector and
// must not outlive it.
const StoredCertificate* FindByName(const std::vector<StoredCertificate>& certificates, const C_StringU& name)
{
    // Only this copy loses its blanks and colons: "AB:CD 12" is searched as "ABCD12". Friendly
    // names are compared with the name as it was given.
    std::u16string digits(name.GetView());
    std::erase_if(digits, [](char16_t letter) { return letter == u' ' || letter == u':'; }); // as tools print them
    const C_StringU thumbprint{std::u16string_view(digits)};
    // A certificate named by its thumbprint is used even when it has expired.
    for (const StoredCertificate& certificate : certificates)
        if (thumbprint.CompareNoCase(FromUtf8(certificate.thumbprint)) == 0)
            return &certificate;
    // Expired certificates are skipped in this second search. When an old certificate and its
    // renewal share a friendly name, the valid one is found.
    const int64_t now = std::time(nullptr);
    for (const StoredCertificate& certificate : certificates)
        if (certificate.IsValidAt(now) && name.CompareNoCase(FromUtf8(certificate.friendlyName)) == 0)
            return &certificate;
    return nullptr;
}

// The order of this table is the order of the elements in the written text, whatever order the
// certificate's own attributes have.
constexpr struct
{
    const char16_t* tag;
    const char* identifier;
} kAttributes[] = {
    {u"OID_COMMON_NAME", "2.5.4.3"},
    {u"OID_SUR_NAME", "2.5.4.4"},
    {u"OID_DEVICE_SERIAL_NUMBER", "2.5.4.5"},
    {u"OID_COUNTRY_NAME", "2.5.4.6"},
    {u"OID_LOCALITY_NAME", "2.5.4.7"},
    {u"OID_STATE_OR_PROVINCE_NAME", "2.5.4.8"},
    {u"OID_STREET_ADDRESS", "2.5.4.9"},
    {u"OID_ORGANIZATION_NAME", "2.5.4.10"},
    {u"OID_ORGANIZATIONAL_UNIT_NAME", "2.5.4.11"},
    {u"OID_TITLE", "2.5.4.12"},
    {u"OID_DESCRIPTION", "2.5.4.13"},
    {u"OID_SEARCH_GUIDE", "2.5.4.14"},
    {u"OID_BUSINESS_CATEGORY", "2.5.4.15"},
    {u"OID_POSTAL_ADDRESS", "2.5.4.16"},
    {u"OID_POSTAL_CODE", "2.5.4.17"},
    {u"OID_POST_OFFICE_BOX", "2.5.4.18"},
    {u"OID_PHYSICAL_DELIVERY_OFFICE_NAME", "2.5.4.19"},
    {u"OID_TELEPHONE_NUMBER", "2.5.4.20"},
    {u"OID_TELEX_NUMBER", "2.5.4.21"},
    {u"OID_TELETEXT_TERMINAL_IDENTIFIER", "2.5.4.22"},
    {u"OID_FACSIMILE_TELEPHONE_NUMBER", "2.5.4.23"},
    {u"OID_X21_ADDRESS", "2.5.4.24"},
    {u"OID_INTERNATIONAL_ISDN_NUMBER", "2.5.4.25"},
    {u"OID_REGISTERED_ADDRESS", "2.5.4.26"},
    {u"OID_DESTINATION_INDICATOR", "2.5.4.27"},
    {u"OID_PREFERRED_DELIVERY_METHOD", "2.5.4.28"},
    {u"OID_PRESENTATION_ADDRESS", "2.5.4.29"},
    {u"OID_SUPPORTED_APPLICATION_CONTEXT", "2.5.4.30"},
    {u"OID_MEMBER", "2.5.4.31"},
    {u"OID_OWNER", "2.5.4.32"},
    {u"OID_ROLE_OCCUPANT", "2.5.4.33"},
    {u"OID_SEE_ALSO", "2.5.4.34"},
    {u"OID_USER_PASSWORD", "2.5.4.35"},
    {u"OID_USER_CERTIFICATE", "2.5.4.36"},
    {u"OID_CA_CERTIFICATE", "2.5.4.37"},
    {u"OID_AUTHORITY_REVOCATION_LIST", "2.5.4.38"},
    {u"OID_CERTIFICATE_REVOCATION_LIST", "2.5.4.39"},
    {u"OID_CROSS_CERTIFICATE_PAIR", "2.5.4.40"},
    {u"OID_GIVEN_NAME", "2.5.4.42"},
    {u"OID_INITIALS", "2.5.4.43"},
    {u"OID_DN_QUALIFIER", "2.5.4.46"},
    {u"OID_DOMAIN_COMPONENT", "0.9.2342.19200300.100.1.25"},
    {u"OID_PKCS_12_FRIENDLY_NAME_ATTR", "1.2.840.113549.1.9.20"},
    {u"OID_PKCS_12_LOCAL_KEY_ID", "1.2.840.113549.1.9.21"},
    {u"OID_PKCS_12_KEY_PROVIDER_NAME_ATTR", "1.3.6.1.4.1.311.17.1"},
    {u"OID_LOCAL_MACHINE_KEYSET", "1.3.6.1.4.1.311.17.2"},
    {u"OID_PKCS_12_EXTENDED_ATTRIBUTES", "1.3.6.1.4.1.311.17.3"},
    {u"OID_KEYID_RDN", "1.3.6.1.4.1.311.10.7.1"},
    {u"OID_EV_RDN_LOCALE", "1.3.6.1.4.1.311.60.2.1.1"},
    {u"OID_EV_RDN_STATE_OR_PROVINCE", "1.3.6.1.4.1.311.60.2.1.2"},
    {u"OID_EV_RDN_COUNTRY", "1.3.6.1.4.1.311.60.2.1.3"},
};

C_StringU TimeText(int64_t time)
{
    const std::time_t seconds = time;
    // The parts are in UTC. Months count from 0 and years from 1900, hence the additions below:
    // time 0 gives "01/01/1970 00:00:00".
    std::tm parts{};
    gmtime_r(&seconds, &parts);
    C_StringU text;
    text.Format(u"%02d/%02d/%04d %02d:%02d:%02d", parts.tm_mon + 1, parts.tm_mday, parts.tm_year + 1900, parts.tm_hour,
                parts.tm_min, parts.tm_sec);
    return text;
}

void WriteCertificate(const StoredCertificate& certificate, C_XmlString& xml)
{
    xml.WriteElementU(u"NotBefore", TimeText(certificate.notBefore), true);
    xml.WriteElementU(u"NotAfter", TimeText(certificate.notAfter), true);
    xml.WriteElementU(u"Subject", FromUtf8(certificate.subject));
    xml.WriteElementU(u"Email", FromUtf8(certificate.email));
    xml.WriteElementU(u"Friendly-Name", FromUtf8(certificate.friendlyName));
    xml.WriteElementU(u"Issuer Friendly-Name", FromUtf8(certificate.issuer));
    xml.WriteElementU(u"Issuer", FromUtf8(certificate.issuerNames));
    for (const auto& attribute : kAttributes) {
        // Finds the first match only. A subject with two organizational units is reported with the
        // first of them.
        const auto found = std::ranges::find(certificate.subjectAttributes, attribute.identifier,
                                             &std::pair<std::string, std::string>::first);
        // An attribute that the subject lacks gets no element at all, not an empty one.
        if (found != certificate.subjectAttributes.end())
            xml.WriteElementU(attribute.tag, FromUtf8(found->second));
    }
}

} // namespace

std::string FindClientCertificate(S_WebResult& result)
{
    S_Held& held = S_Held::Current();
    // A copy, so that the certificate is stored with the choice it was searched for. If the
    // settings change while the dialog is open, the next S_Held::Current sees the difference and
    // drops the result.
    const S_Choice choice = held.choice;
    if (held.certificate)
        return held.certificate->file;
    // Without a name and without a dialog no certificate is wanted, so nothing is noted as an
    // error.
    if (!choice.byUser && choice.name.IsEmpty())
        return {};
    const auto certificates = ReadCertificates(CertificateFolder(choice.ofMachine));
    if (!certificates) {
        result.AppendHttpError("Failed to open certificate store.", GetLastError());
        return {};
    }
    const StoredCertificate* found = nullptr;
    if (choice.byUser) {
        C_CertificateDlg dialog(*certificates);
        // A cancelled dialog leaves no note and is not remembered, so the next request asks again.
        if (dialog.DoModal() == IDOK)
            found = dialog.GetChosen();
    } else {
        found = FindByName(*certificates, choice.name);
        if (!found) {
            C_StringA text;
            text.Format("Failed to find matching certificate with 'Thumbprint' or 'Friendly-Name'  '%s'.",
                        choice.name.ToStringA().GetText());
            result.AppendHttpError(text.GetText(), 0);
        }
    }
    if (!found)
        return {};
    // Copies the certificate out of the list, which ends with this function. Only a success is
    // stored; after a failure the next request reads the store anew.
    held = {choice, *found};
    return found->file;
}

// The text has two elements side by side and a tag name with a blank. It is no proper XML, but its
// readers expect this form.
C_StringU DescribeClientCertificateXml()
{
    const S_Held& held = S_Held::Current();
    C_XmlString xml(1000);
    xml.WriteXmlDeclaration();
    xml.WriteStartTag(u"CLIENT_CERT_CONTEXT");
    if (held.certificate)
        WriteCertificate(*held.certificate, xml);
    else
        xml.WriteElementU(u"CertToSearchInStore", held.choice.name, true);
    xml.WriteEndTag(u"CLIENT_CERT_CONTEXT");
    xml.WriteStartTag(u"CLIENT_CERT_STORE");
    xml.WriteElementTextA(u"Type", held.choice.ofMachine ? "[CERT_SYSTEM_STORE_LOCAL_MACHINE]"
                                                         : "[CERT_SYSTEM_STORE_CURRENT_USER]");
    xml.WriteEndTag(u"CLIENT_CERT_STORE");
    return xml.GetString();
}

} // namespace client
