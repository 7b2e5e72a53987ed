// The certificates of the user are found and named as the user knows them.
#include "platform/net/certificate_store.h"
#include "platform/system/errors.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <filesystem>
#include <openssl/pem.h>
#include <openssl/x509.h>

namespace platform {
namespace {

using Names = std::vector<std::pair<const char*, const char*>>;

void WriteCertificate(const std::string& path, const Names& names)
{
    EVP_PKEY* const key = EVP_EC_gen("P-256");
    X509* const certificate = X509_new();
    X509_gmtime_adj(X509_getm_notBefore(certificate), -60);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 60);
    X509_set_pubkey(certificate, key);
    for (const auto& [kind, text] : names)
        X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate), kind, MBSTRING_UTF8,
                                   reinterpret_cast<const uint8_t*>(text), -1, -1, 0);
    X509_sign(certificate, key, EVP_sha256());
    std::FILE* const file = fopen(path.c_str(), "w");
    PEM_write_X509(file, certificate);
    fclose(file);
    X509_free(certificate);
    EVP_PKEY_free(key);
}

TEST(Certificates, AreNamedByPersonThenUnitThenFirm)
{
    const std::string folder = testing::TempDir() + "certificates-" + std::to_string(getpid());
    std::filesystem::create_directories(folder);
    const struct
    {
        Names names;
        const char* shown;
    } cases[] = {
        {{{"O", "Bolts"}, {"OU", "Sales"}, {"CN", "J\u00F6rg"}}, "J\u00F6rg"},
        {{{"O", "Bolts"}, {"OU", "Sales"}}, "Sales"},
        {{{"C", "DE"}, {"O", "Bolts"}}, "Bolts"},
        {{{"L", "Ulm"}, {"C", "DE"}}, "Ulm"},
        {{}, ""},
    };
    char letter = 'a';
    for (const auto& row : cases)
        WriteCertificate(folder + "/" + letter++ + ".pem", row.names);
    std::fclose(std::fopen((folder + "/note.txt").c_str(), "w"));
    std::filesystem::create_symlink("gone.pem", folder + "/link.pem");
    const auto found = ReadCertificates(folder);
    std::filesystem::remove_all(folder);
    EXPECT_FALSE(ReadCertificates(folder));
    EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
    ASSERT_TRUE(found && found->size() == std::size(cases));
    for (size_t i = 0; i < found->size(); ++i)
        EXPECT_EQ((*found)[i].subject, cases[i].shown);
}

} // namespace
} // namespace platform
