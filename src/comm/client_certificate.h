// The certificate by which web servers recognise the client. The runtime server names it by its thumbprint or friendly
// name, or has the user choose. The choice holds until the server's settings for it change.
#pragma once

#include "base/text/string_u.h"

#include <string>

namespace client {

struct S_WebResult;

// The file with the certificate and its key; empty when there is none. The reason is then noted in the result, and the
// request goes out without a certificate.
std::string FindClientCertificate(S_WebResult& result);
C_StringU DescribeClientCertificateXml();

} // namespace client
