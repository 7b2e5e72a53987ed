// The certificates with which this client can identify itself to servers. They are PEM files in a folder, each with a
// certificate and its key. The name of the file is the friendly name.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace platform {

struct StoredCertificate
{
    std::string file;
    std::string friendlyName;
    std::string thumbprint; // SHA-1, as hexadecimal capitals
    int64_t notBefore = 0;  // Unix time
    int64_t notAfter = 0;
    // UTF-8; empty where there is none
    std::string subject;
    std::string email;
    std::string issuer;
    std::string issuerNames;                                            // "CN=..., O=..."
    std::vector<std::pair<std::string, std::string>> subjectAttributes; // by object identifier

    bool IsValidAt(int64_t time) const { return notBefore <= time && time <= notAfter; }
};

// The folder with the user's certificates, or with those of the machine.
std::string CertificateFolder(bool ofMachine);
// Returns nothing, with the last error set, for a folder that cannot be read. Files without a certificate are
// skipped.
std::optional<std::vector<StoredCertificate>> ReadCertificates(const std::string& folder);

} // namespace platform
