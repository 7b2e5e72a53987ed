// Inside of the net module: OpenSSL, which is loaded with the first connection that is to be encrypted.
#pragma once

#include "platform/system/loaded_library.h"

#include <openssl/err.h>
#include <openssl/ssl.h>

namespace platform {

// Opens libssl at run time and holds typed pointers to OpenSSL functions. The base class is built
// first, with the library's name, so the member initialisers can already look up their symbols
// through Find. Callers reach the pointers through Get, which builds a shared object on its first
// call.
class TlsLibrary : public LoadedLibrary
{
public:
    TlsLibrary()
        : LoadedLibrary("libssl.so.3")
    {
    }
    static const TlsLibrary& Get()
    {
        // Built on the first call; C++ makes other threads that come here meanwhile wait until it
        // is complete.
        static const TlsLibrary library;
        return library;
    }

    // decltype takes the type from OpenSSL's own header, so a call with the wrong arguments does
    // not compile.
    decltype(&SSL_CTX_ctrl) const CTX_ctrl = Find("SSL_CTX_ctrl");
    decltype(&SSL_CTX_free) const CTX_free = Find("SSL_CTX_free");
    decltype(&SSL_CTX_new) const CTX_new = Find("SSL_CTX_new");
    decltype(&SSL_CTX_set_default_verify_paths) const CTX_set_default_verify_paths =
        Find("SSL_CTX_set_default_verify_paths");
    decltype(&SSL_CTX_set_verify) const CTX_set_verify = Find("SSL_CTX_set_verify");
    decltype(&SSL_connect) const connect = Find("SSL_connect");
    decltype(&SSL_ctrl) const ctrl = Find("SSL_ctrl");
    decltype(&SSL_free) const free = Find("SSL_free");
    decltype(&SSL_get0_param) const get0_param = Find("SSL_get0_param");
    decltype(&SSL_get_error) const get_error = Find("SSL_get_error");
    decltype(&SSL_get_verify_result) const get_verify_result = Find("SSL_get_verify_result");
    // The underscore is there because new is a keyword.
    decltype(&SSL_new) const new_ = Find("SSL_new");
    decltype(&SSL_read) const read = Find("SSL_read");
    decltype(&SSL_set1_host) const set1_host = Find("SSL_set1_host");
    decltype(&SSL_set_fd) const set_fd = Find("SSL_set_fd");
    decltype(&SSL_shutdown) const shutdown = Find("SSL_shutdown");
    decltype(&SSL_write) const write = Find("SSL_write");
    // The leading :: reaches OpenSSL's function, since the member itself has the same name.
    decltype(&::TLS_client_method) const TLS_client_method = Find("TLS_client_method");
    // Of libcrypto, which comes with it.
    decltype(&::ERR_clear_error) const ERR_clear_error = Find("ERR_clear_error");
    decltype(&::X509_VERIFY_PARAM_set1_ip_asc) const X509_VERIFY_PARAM_set1_ip_asc =
        Find("X509_VERIFY_PARAM_set1_ip_asc");
    decltype(&::X509_verify_cert_error_string) const X509_verify_cert_error_string =
        Find("X509_verify_cert_error_string");
};

} // namespace platform
