// Web requests that the server has the client make, since the client may reach hosts that the server cannot: reading
// and sending documents, and other requests. They run on the user-interface thread, which goes on painting meanwhile.
#pragma once

#include "comm/http_header.h"

#include <functional>
#include <string>
#include <vector>

namespace client {

struct S_WebSettings
{
    C_StringU proxy; // host and port; "DIRECT": none; empty or "PRECONFIG": the system's proxy
    C_StringU user;
    C_StringU password;
    bool sendsLogin = false; // sends the login before the web server asks for it
    int32_t timeout = -1;    // in ms; negative: the defaults
    C_HTTP_Header header;    // added to every request, except for lines that the request has itself
};

// The result of a request.
struct S_WebResult
{
    int32_t status = 0;
    std::string headers; // as received
    std::vector<uint8_t> body;
    C_StringA errorText; // one entry for each error, with empty lines between them

    void AppendHttpError(const char* message, uint32_t error);
    // Read as UTF-16 when the body looks like it, otherwise as narrow text up to its first zero.
    C_MultiString GetText() const;
};

// The server sets these once and relies on them afterwards, in all processes of its application.
S_WebSettings GetWebSettings();
void SetWebSettings(S_WebSettings settings);

// The state of web requests; each thread has its own.
struct S_HttpState
{
    S_WebResult result; // of the last request
    // Called repeatedly while a request runs, with its progress as text; false cancels it.
    std::function<bool(const C_StringU& progress)> keepWaiting;
    bool hasUrlSession = false;
    bool hasRequestSession = false;
};
S_HttpState& GetHttpState();

// Any answer counts as success, even a redirection, which is not followed. `header` takes precedence over that of the
// settings.
bool ExecuteHttpRequest(const C_StringU& url, const C_StringA& method, const C_StringA& body,
                        const C_HTTP_Header& header);

// The part of a document that is wanted. A compressed text is unpacked.
enum class DocumentPart { Text, Bytes, Headers };

// Succeeds only with status 200; otherwise the headers of the answer become the error text.
bool ReadUrl(const C_StringU& url, DocumentPart wanted);
// An upload whose answer has no body counts as failed.
bool UploadUrlText(const C_StringU& url, const C_StringA& data, bool isPost);
bool UploadUrlBlob(const C_StringU& url, const C_StringA& data, bool isPost);

// Explains the proxy settings, for administrators who look for a fault in them.
C_StringU DescribeProxySettings(const C_StringU& value);

bool IsSystemProxy(const C_StringU& proxy);
bool IsNoProxy(const C_StringU& proxy);

} // namespace client
