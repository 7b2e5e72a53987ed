// Sends packages as the bodies of HTTP requests and receives them as replies, for networks that let no socket through.
// A redirector first tells where the session is; from then on each package of the client is one POST, and its reply is
// the server's next package.
#pragma once

#include "comm/transport.h"

#include "platform/net/http.h"

namespace client {

class C_Client__Communicator;

class C_HttpTransport : public I_Transport
{
public:
    explicit C_HttpTransport(C_Client__Communicator& communicator);

    // Asks the redirector, then that of the backup host. Failures are shown to the user. Those that leave no server to
    // talk to end the process.
    bool Open();

    bool IsConnected() const override { return mbConnected; }
    bool IsHttp() const override { return true; }
    bool HoldsSession() const override { return mSocketVersion == kSessionInQuery; }
    bool Reopen() override;
    Sent Send(const S_OutgoingPackage& package) override;
    S_Received Receive(bool withCounter) override;

    // Where packages are sent, for logs and tests.
    uint16_t GetPackagePort() const { return mPackagePort; }

private:
    static constexpr int32_t kSessionInQuery = 8; // value of the redirector's X-Sock-Ver header

    struct S_Host
    {
        C_StringU name;
        int32_t port;
        C_StringU path;
    };
    enum class Report { Failures, Nothing };

    void ChooseProxy();
    bool OpenEither(Report report);
    bool AskRedirector(const S_Host& host, Report report);
    bool PostToRedirector(HttpRequest& request, HttpAnswer& answer, std::string& line, Report report);
    bool AskForLogin(const HttpAnswer& answer);
    void TakeRedirection(const HttpAddress& redirector, const std::string& where);
    void ReportConnectError(const HttpAddress& redirector, uint32_t error);
    [[noreturn]] void ReportAndEnd(const C_StringU& text, const C_StringU& caption = u"HTTP");
    bool ReportHttpError(uint32_t error, bool retry);
    std::string Url(const C_StringU& host, int32_t port, const std::string& path) const;

    C_Client__Communicator& mCommunicator;
    HttpSession mSession;
    bool mbConnected = false;
    bool mbUsingBackupHost = false;
    int mStatus = 0; // HTTP status of the redirector's answer
    std::string mStatusLine;
    std::string mProxyQuestion; // the header by which the proxy asked for a login
    int32_t mSocketVersion = 0;
    uint16_t mPackagePort = 0;
    std::string mPackagePath;
    int32_t mRetries = 0;
    std::vector<uint8_t> mReply;
};

} // namespace client
