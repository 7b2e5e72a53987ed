// What the server has this client do on the web, since the client may reach hosts that the server cannot: read and send
// documents, and any other request. Everything runs on the user-interface thread, which goes on painting meanwhile.
#pragma once

#include "comm/http_header.h"

#include <functional>
#include <string>
#include <vector>

namespace client {

struct S_WebSettings
{
    C_StringU proxy; // host and port; "DIRECT" for none, empty or "PRECONFIG" for that of the system
    C_StringU user;
    C_StringU password;
    bool sendsLogin = false; // without being asked for it
    int32_t timeout = -1;    // ms; the usual ones while negative
    C_HTTP_Header header;    // of every request, where it has no such line of its own
};

// What became of a request.
struct S_WebResult
{
    int32_t status = 0;
    std::string headers; // as they came
    std::vector<uint8_t> body;
    C_StringA errorText; // an entry for each thing that went wrong, with empty lines between them

    void AppendHttpError(const char* message, uint32_t error);
    // UTF-16 when the body looks so, otherwise narrow up to its first zero.
    C_MultiString GetText() const;
};

// The server names settings once and relies on them afterwards, in all processes of its application.
S_WebSettings GetWebSettings();
void SetWebSettings(S_WebSettings settings);

// Each thread has its own.
struct S_HttpState
{
    S_WebResult result; // of the last request
    // Asked again and again while a request runs, with how far it is; false gives it up.
    std::function<bool(const C_StringU& progress)> keepWaiting;
    bool hasUrlSession = false;
    bool hasRequestSession = false;
};
S_HttpState& GetHttpState();

// Any answer counts as success, also a redirection, which is not followed. The header goes before that of the settings.
bool ExecuteHttpRequest(const C_StringU& url, const C_StringA& method, const C_StringA& body,
                        const C_HTTP_Header& header);

// What is wanted of a document. A text that the server packed is unpacked.
enum class DocumentPart { Text, Bytes, Headers };

// These succeed only with status 200; otherwise the server's answer is the error text.
bool ReadUrl(const C_StringU& url, DocumentPart wanted);
// An upload that brings no answer counts as failed.
bool UploadUrlText(const C_StringU& url, const C_StringA& data, bool isPost);
bool UploadUrlBlob(const C_StringU& url, const C_StringA& data, bool isPost);

// For whoever has to find out why a proxy does not work.
C_StringU DescribeProxySettings(const C_StringU& value);

bool IsSystemProxy(const C_StringU& proxy);
bool IsNoProxy(const C_StringU& proxy);

} // namespace client
