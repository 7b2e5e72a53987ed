// Keys with self-signed certificates: only clients that know the file trust them.
#pragma once

#include <cstdio>
#include <memory>
#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include <string>

namespace client {

struct S_TestIdentity
{
    std::shared_ptr<EVP_PKEY> key;
    std::shared_ptr<X509> certificate;

    // The certificate is valid for the given time, from an hour ago on.
    static S_TestIdentity Make(const char* commonName, long seconds = 7200)
    {
        EVP_PKEY* const key = EVP_EC_gen("P-256");
        X509* const certificate = X509_new();
        X509_set_version(certificate, X509_VERSION_3);
        ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
        X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
        X509_gmtime_adj(X509_getm_notAfter(certificate), seconds - 3600);
        X509_set_pubkey(certificate, key);
        X509_NAME* const name = X509_get_subject_name(certificate);
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const uint8_t*>(commonName), -1, -1, 0);
        X509_set_issuer_name(certificate, name);
        X509_EXTENSION* const names = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "DNS:localhost");
        X509_add_ext(certificate, names, -1);
        X509_EXTENSION_free(names);
        X509_sign(certificate, key, EVP_sha256());
        return {{key, EVP_PKEY_free}, {certificate, X509_free}};
    }
    // The identity that all servers of this test run share.
    static const S_TestIdentity& OfServers()
    {
        static const S_TestIdentity identity = Make("Server");
        return identity;
    }

    void WriteCertificate(const std::string& path, bool withKey = false) const
    {
        std::FILE* const file = fopen(path.c_str(), "w");
        PEM_write_X509(file, certificate.get());
        if (withKey)
            PEM_write_PrivateKey(file, key.get(), nullptr, nullptr, 0, nullptr, nullptr);
        fclose(file);
    }
};

} // namespace client
