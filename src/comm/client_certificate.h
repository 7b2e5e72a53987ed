// With which certificate the client shows web servers who it is. The server names it by its thumbprint or friendly
// name, or has the user choose. It is kept until the server wants another one.
#pragma once

#include "base/text/string_u.h"

#include <string>

namespace client {

struct S_WebResult;

// The file with the certificate and its key; empty without one. Why there is none goes into the result; the request
// goes out all the same.
std::string FindClientCertificate(S_WebResult& result);
C_StringU DescribeClientCertificateXml();

} // namespace client
