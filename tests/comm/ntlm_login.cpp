// Servers that identify users by NTLM challenges, one for each connection.

#include "comm/web_requests.h"
#include "tests/control/web_server.h"

#include "base/text/base64.h"

#include <gmock/gmock.h>

using namespace client;
using ::testing::HasSubstr;

namespace {

// Plays a server and a proxy that ask for an NTLM login, and checks that a request gets through
// both. The handler answers by the state of the login: a request without one gets the offer, the
// first message gets the challenge, and the last one is kept for the test and its request
// answered. The helpers build and read the raw bytes behind the base64 text.
std::string FromList(std::initializer_list<uint8_t> bytes)
{
    return {bytes.begin(), bytes.end()};
}

const std::string kSignature("NTLMSSP\0", 8);

// The server's challenge, with eight bytes that the answer must include.
std::string Challenge()
{
    // Signature 8, type 4, empty name 8, flags 4, challenge 8 and zeros 16 make 48 bytes, so the
    // name's offset of 48 points to the end.
    const std::string message = kSignature + FromList({2, 0, 0, 0}) +
                                FromList({0, 0, 0, 0, 48, 0, 0, 0}) + // no target name
                                FromList({1, 2, 0, 0}) +              // flags: wide texts, NTLM
                                "12345678" + std::string(16, '\0');
    C_StringA text;
    Base64Encode(static_cast<int32_t>(message.size()), message.data(), text);
    return std::string(text.GetView());
}

std::string Login(const std::string& request)
{
    // Authorization and Proxy-Authorization both contain this text, whatever the case of the A.
    // The 19 below is its length.
    const size_t place = request.find("uthorization: NTLM ");
    if (place == request.npos)
        return {};
    const std::string text = request.substr(place + 19, request.find("\r\n", place) - place - 19);
    C_StringA message;
    Base64DecodeLine(text, message);
    return {reinterpret_cast<const char*>(message.GetDataBytes()), static_cast<size_t>(message.GetByteLength())};
}

TEST(NtlmLogin, LogsInToServersAndProxies)
{
    for (const bool isProxy : {false, true}) {
        const std::string status = isProxy ? "407 Who?" : "401 Who?";
        const std::string offer = isProxy ? "Proxy-Authenticate: NTLM" : "WWW-Authenticate: NTLM";
        std::string last;
        WebServer server([&](const std::string& request) {
            const std::string login = Login(request);
            if (!login.starts_with(kSignature))
                return WebServer::Answer(status, "",
                                         offer + "\r\n" + offer.substr(0, offer.find(':')) + ": Basic realm=\"a\"\r\n");
            // The type follows the eight bytes of the signature, lowest byte first. 1 asks for the
            // challenge; what comes after that is the final answer.
            if (login[8] == 1)
                return WebServer::Answer(status, "", offer + " " + Challenge() + "\r\n");
            last = login;
            return WebServer::Answer("200 OK", "in: " + request.substr(request.find("\r\n\r\n") + 4));
        });
        SetWebSettings({.proxy = isProxy ? C_StringA(server.Place().c_str()).ToStringU() : C_StringU(u"DIRECT"),
                        .user = u"anna",
                        .password = u"secret"});
        const C_StringU url =
            isProxy ? C_StringU(u"http://far.example/") : C_StringA(server.Url("/").c_str()).ToStringU();
        EXPECT_TRUE(ExecuteHttpRequest(url, "POST", "note", {}));
        const S_WebResult& result = GetHttpState().result;
        EXPECT_EQ(std::string(result.body.begin(), result.body.end()), "in: note") << result.errorText.GetText();
        // The user name stands in the answer as wide text, two bytes for a letter; the length of 8
        // keeps the zeros in.
        EXPECT_THAT(last, HasSubstr(std::string("a\0n\0n\0a\0", 8)));
        EXPECT_EQ(server.GetHeard().find("Basic"), std::string::npos) << "the password goes nowhere";
    }
    SetWebSettings({});
}

} // namespace
