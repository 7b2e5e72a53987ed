/*
 * Reads the certificates in a folder of PEM files into plain structures, using OpenSSL's
 * libcrypto, which is loaded at run time on first use. ReadCertificates walks the folder and hands
 * each path to ReadCertificate, which parses the file and gathers names, dates, thumbprint and
 * email address through small helpers. All of them call OpenSSL through the single object behind
 * Crypto(), so IsThere() has to be checked before the first of these calls. The results own copies
 * of their strings, so nothing refers to OpenSSL's memory afterwards.
 */
#include "platform/net/certificate_store.h"

#include "platform/system/errors.h"
#include "platform/system/formatting.h"
#include "platform/system/loaded_library.h"
#include "platform/system/paths.h"

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <filesystem>
#include <memory>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

namespace platform {

namespace {

// Each member is a pointer with the type that OpenSSL's header declares, so calls are checked by
// the compiler although nothing is linked. The base class is constructed before the members, so
// the library is loaded before the first Find. The "::" is needed because the member hides the
// function of the same name.
class CryptoLibrary : public LoadedLibrary
{
public:
    CryptoLibrary()
        : LoadedLibrary("libcrypto.so.3")
    {
    }

    decltype(&::ASN1_STRING_to_UTF8) const ASN1_STRING_to_UTF8 = Find("ASN1_STRING_to_UTF8");
    decltype(&::ASN1_TIME_to_tm) const ASN1_TIME_to_tm = Find("ASN1_TIME_to_tm");
    // OPENSSL_free is a macro for this function that adds a file name and a line, so callers here
    // pass both themselves.
    decltype(&::CRYPTO_free) const CRYPTO_free = Find("CRYPTO_free");
    decltype(&::EVP_sha1) const EVP_sha1 = Find("EVP_sha1");
    decltype(&::OBJ_nid2sn) const OBJ_nid2sn = Find("OBJ_nid2sn");
    decltype(&::OBJ_obj2nid) const OBJ_obj2nid = Find("OBJ_obj2nid");
    decltype(&::OBJ_obj2txt) const OBJ_obj2txt = Find("OBJ_obj2txt");
    decltype(&::OPENSSL_sk_num) const sk_num = Find("OPENSSL_sk_num");
    decltype(&::OPENSSL_sk_value) const sk_value = Find("OPENSSL_sk_value");
    decltype(&::PEM_read_X509) const PEM_read_X509 = Find("PEM_read_X509");
    decltype(&::X509_NAME_ENTRY_get_data) const X509_NAME_ENTRY_get_data = Find("X509_NAME_ENTRY_get_data");
    decltype(&::X509_NAME_ENTRY_get_object) const X509_NAME_ENTRY_get_object = Find("X509_NAME_ENTRY_get_object");
    decltype(&::X509_NAME_entry_count) const X509_NAME_entry_count = Find("X509_NAME_entry_count");
    decltype(&::X509_NAME_get_entry) const X509_NAME_get_entry = Find("X509_NAME_get_entry");
    decltype(&::X509_digest) const X509_digest = Find("X509_digest");
    decltype(&::X509_email_free) const X509_email_free = Find("X509_email_free");
    decltype(&::X509_free) const X509_free = Find("X509_free");
    decltype(&::X509_get0_notAfter) const X509_get0_notAfter = Find("X509_get0_notAfter");
    decltype(&::X509_get0_notBefore) const X509_get0_notBefore = Find("X509_get0_notBefore");
    decltype(&::X509_get1_email) const X509_get1_email = Find("X509_get1_email");
    decltype(&::X509_get_issuer_name) const X509_get_issuer_name = Find("X509_get_issuer_name");
    decltype(&::X509_get_subject_name) const X509_get_subject_name = Find("X509_get_subject_name");
};

// Loads the library at the first call; initialisation of a local static is safe when several
// threads arrive at once.
const CryptoLibrary& Crypto()
{
    static const CryptoLibrary library;
    return library;
}

// Certificate times are in UTC, hence timegm and not mktime, which would apply the local time
// zone. A time that cannot be converted becomes 0.
int64_t SecondsOf(const ASN1_TIME* time)
{
    std::tm parts{};
    return Crypto().ASN1_TIME_to_tm(time, &parts) ? timegm(&parts) : 0;
}

struct NamePart
{
    std::string identifier;
    std::string shortName;
    std::string value;
};

std::vector<NamePart> PartsOf(const X509_NAME* name)
{
    std::vector<NamePart> parts;
    for (int i = 0; i < Crypto().X509_NAME_entry_count(name); ++i) {
        const X509_NAME_ENTRY* const entry = Crypto().X509_NAME_get_entry(name, i);
        const ASN1_OBJECT* const object = Crypto().X509_NAME_ENTRY_get_object(entry);
        char identifier[80] = {};
        Crypto().OBJ_obj2txt(identifier, sizeof identifier, object, 1);
        unsigned char* text = nullptr;
        const int length = Crypto().ASN1_STRING_to_UTF8(&text, Crypto().X509_NAME_ENTRY_get_data(entry));
        // On failure no text was allocated, so there is nothing to free, and the part is left out.
        if (length < 0)
            continue;
        // The length is passed because the value may contain null characters. A type unknown to
        // OpenSSL has the short name "UNDEF".
        parts.push_back({identifier, Crypto().OBJ_nid2sn(Crypto().OBJ_obj2nid(object)),
                         std::string(reinterpret_cast<const char*>(text), static_cast<size_t>(length))});
        Crypto().CRYPTO_free(text, "", 0);
    }
    return parts;
}

// The common name, otherwise the name of the unit or of the organisation.
std::string DisplayName(const std::vector<NamePart>& parts)
{
    // The outer loop runs over the wanted names, so their order decides and not that in the
    // certificate: "O=Example, CN=client" gives "client". Of several equal names the first counts,
    // and if none is there, the first part of any kind.
    for (const char* wanted : {"CN", "OU", "O"})
        for (const NamePart& part : parts)
            if (part.shortName == wanted)
                return part.value;
    return parts.empty() ? std::string() : parts.front().value;
}

// SHA-1 has 20 bytes, so the text has 40 digits. "%02X" keeps leading zeros: byte 10 becomes "0A".
std::string ThumbprintOf(const X509* certificate)
{
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    Crypto().X509_digest(certificate, Crypto().EVP_sha1(), digest, &size);
    std::string text;
    for (unsigned i = 0; i < size; ++i)
        text += Format("%02X", digest[i]);
    return text;
}

std::string EmailOf(X509* certificate)
{
    auto* const addresses = Crypto().X509_get1_email(certificate);
    const auto* const list = reinterpret_cast<const OPENSSL_STACK*>(addresses);
    // Without addresses the list is null, for which sk_num returns -1. The first address has to be
    // copied before the list is freed below.
    const std::string first =
        Crypto().sk_num(list) > 0 ? static_cast<const char*>(Crypto().sk_value(list, 0)) : std::string();
    Crypto().X509_email_free(addresses);
    return first;
}

std::optional<StoredCertificate> ReadCertificate(const std::filesystem::path& path)
{
    // The "e" closes the descriptor in programs that are started meanwhile.
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(fopen(path.c_str(), "re"), fclose);
    if (!file)
        return std::nullopt;
    // PEM_read_X509 passes over other blocks, such as a key ahead of the certificate, and takes
    // the first certificate. The names and times fetched below belong to this object and must not
    // be freed separately.
    const std::unique_ptr<X509, void (*)(X509*)> certificate(
        Crypto().PEM_read_X509(file.get(), nullptr, nullptr, nullptr), Crypto().X509_free);
    if (!certificate)
        return std::nullopt;
    StoredCertificate result;
    result.file = path;
    // The name without its last extension: "work.pem" becomes "work".
    result.friendlyName = path.stem();
    result.thumbprint = ThumbprintOf(certificate.get());
    result.notBefore = SecondsOf(Crypto().X509_get0_notBefore(certificate.get()));
    result.notAfter = SecondsOf(Crypto().X509_get0_notAfter(certificate.get()));
    const std::vector<NamePart> subject = PartsOf(Crypto().X509_get_subject_name(certificate.get()));
    const std::vector<NamePart> issuer = PartsOf(Crypto().X509_get_issuer_name(certificate.get()));
    result.subject = DisplayName(subject);
    result.email = EmailOf(certificate.get());
    result.issuer = DisplayName(issuer);
    for (const NamePart& part : issuer)
        result.issuerNames += (result.issuerNames.empty() ? "" : ", ") + part.shortName + "=" + part.value;
    for (const NamePart& part : subject)
        result.subjectAttributes.emplace_back(part.identifier, part.value);
    return result;
}

} // namespace

std::string CertificateFolder(bool ofMachine)
{
    return (ofMachine ? "/etc/platform" : SettingsFolder()) + "/certificates";
}

std::optional<std::vector<StoredCertificate>> ReadCertificates(const std::string& folder)
{
    std::error_code error;
    std::vector<StoredCertificate> certificates;
    std::filesystem::directory_iterator files(folder, error);
    // A missing library counts as an error, because an empty list would look like a folder without
    // certificates. It also keeps the loop from calling functions that were not found.
    if (!error && !Crypto().IsThere())
        error = std::make_error_code(std::errc::no_such_file_or_directory);
    if (error) {
        SetLastError(ErrorFromErrno(error.value()));
        return std::nullopt;
    }
    // Incrementing with an error code avoids the exception that "++" could throw.
    for (; files != std::filesystem::directory_iterator(); files.increment(error))
        if (auto certificate = ReadCertificate(files->path()))
            certificates.push_back(std::move(*certificate));
    // A directory is listed in no particular order; sorting by path makes the result repeatable.
    std::ranges::sort(certificates, {}, &StoredCertificate::file);
    return certificates;
}

} // namespace platform
