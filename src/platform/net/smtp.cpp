/*
 * Delivers one mail over SMTP through libcurl, which runs the dialogue while this code watches it.
 * DeliverMail makes an SmtpTransfer for each attempt; its Run sets the options, lets libcurl work
 * and turns the outcome into an SmtpResult. Meanwhile libcurl calls OnRead for the mail and
 * OnDebugText for the traffic, from which Note learns whether a login was offered and tried.
 * DeliverMail uses these flags and the error to decide on a further attempt with other logins or
 * without encryption.
 */
#include "platform/net/smtp.h"

#include "platform/net/curl_library.h"
#include "platform/system/errors.h"

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <utility>

namespace platform {

namespace {

struct SmtpManner
{
    const char* logins = "AUTH=LOGIN"; // ways to log in that may be used
    bool mayEncrypt = true;
};

// Good for one Run only, because the flags and mUnsent are not reset. It refers to the delivery
// and its mail, so both must outlive it.
class SmtpTransfer
{
public:
    SmtpTransfer(const SmtpDelivery& delivery, SmtpManner manner)
        : mDelivery(delivery)
        , mManner(manner)
        , mUnsent(delivery.mail)
    {
    }

    SmtpResult Run()
    {
        if (!Curl().IsThere())
            return {SmtpResult::NotConnected, 0, ERROR_FILE_NOT_FOUND, "libcurl is missing"};
        curl_slist* recipients = nullptr;
        for (const std::string& recipient : mDelivery.recipients)
            recipients = Curl().slist_append(recipients, recipient.c_str());
        const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> easy(Curl().easy_init(), Curl().easy_cleanup);
        // SetPatience works on this pointer, also from the callbacks, so it has to be set before
        // Apply.
        mEasy = easy.get();
        Apply(easy.get(), recipients);
        const CURLcode code = Curl().easy_perform(easy.get());
        mbIsDenied = code == CURLE_LOGIN_DENIED;
        const SmtpResult result = Describe(easy.get(), code);
        // libcurl does not copy the list, so it is freed only after the transfer.
        Curl().slist_free_all(recipients);
        return result;
    }

    bool NeedsLogin() const { return !mDelivery.user.empty() || !mDelivery.password.empty(); }
    bool OffersLogins() const { return mbOffersLogins; }
    // The server offers none of the wanted ways to log in. libcurl then gives up, or goes on without a login.
    bool IsLoginMissing() const { return NeedsLogin() && (mbHasBegun || mbIsDenied) && !mbHasLoggedIn; }

private:
    void Apply(CURL* easy, curl_slist* recipients)
    {
        const auto set = [easy](CURLoption option, auto value) { Curl().easy_setopt(easy, option, value); };
        // The colons of a bare IPv6 address would be confused with the one before the port: ::1
        // with port 25 has to become [::1]:25.
        const bool isNumber = mDelivery.server.find(':') != std::string::npos && !mDelivery.server.starts_with('[');
        const std::string host = isNumber ? '[' + mDelivery.server + ']' : mDelivery.server;
        const std::string url = "smtp://" + host + ':' + std::to_string(mDelivery.port) + '/' + mDelivery.clientName;
        set(CURLOPT_URL, url.c_str());
        set(CURLOPT_PROTOCOLS_STR, "smtp");
        set(CURLOPT_NOPROXY, "*");
        set(CURLOPT_NOSIGNAL, 1L);
        set(CURLOPT_ERRORBUFFER, mReason);
        set(CURLOPT_CONNECTTIMEOUT, GetUsualPatience());
        set(CURLOPT_LOW_SPEED_LIMIT, 1L); // holds while the mail is sent
        SetPatience(GetUsualPatience());
        set(CURLOPT_MAIL_FROM, mDelivery.sender.c_str());
        set(CURLOPT_MAIL_RCPT, recipients);
        set(CURLOPT_UPLOAD, 1L);
        set(CURLOPT_READFUNCTION, OnRead);
        set(CURLOPT_READDATA, this);
        set(CURLOPT_VERBOSE, 1L);
        set(CURLOPT_DEBUGFUNCTION, OnDebugText);
        set(CURLOPT_DEBUGDATA, this);
        set(CURLOPT_USE_SSL, static_cast<long>(mManner.mayEncrypt ? CURLUSESSL_TRY : CURLUSESSL_NONE));
        if (!NeedsLogin()) {
            // Even with an unknown server, encryption keeps others from reading along.
            set(CURLOPT_SSL_VERIFYPEER, 0L);
            set(CURLOPT_SSL_VERIFYHOST, 0L);
            return;
        }
        set(CURLOPT_USERNAME, mDelivery.user.c_str());
        set(CURLOPT_PASSWORD, mDelivery.password.c_str());
        set(CURLOPT_LOGIN_OPTIONS, mManner.logins);
        if (const char* const authorities = std::getenv("SSL_CERT_FILE")) // other programs read this variable, too
            set(CURLOPT_CAINFO, authorities);
    }

    // Rounds up to whole seconds, at least 1: 10000 ms give 10, 1500 ms give 2. A 0 would not mean
    // a short wait to libcurl.
    long GetUsualPatience() const { return std::max<long>((static_cast<long>(mDelivery.timeout) + 999) / 1000, 1); }

    // The first limit holds while a reply is awaited, the second while data flow.
    void SetPatience(long seconds) const
    {
        Curl().easy_setopt(mEasy, CURLOPT_SERVER_RESPONSE_TIMEOUT, seconds);
        Curl().easy_setopt(mEasy, CURLOPT_LOW_SPEED_TIME, seconds);
    }

    SmtpResult Describe(CURL* easy, CURLcode code) const
    {
        long reply = 0, systemError = 0;
        curl_off_t connectTime = 0;
        Curl().easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &reply);
        Curl().easy_getinfo(easy, CURLINFO_OS_ERRNO, &systemError);
        Curl().easy_getinfo(easy, CURLINFO_CONNECT_TIME_T, &connectTime);
        SmtpResult result{.reply = static_cast<int>(reply), .dialogue = mCommand + mReply};
        // No command was sent and nothing came, so libcurl's own words are all there is to tell.
        if (result.dialogue.empty())
            result.dialogue = mReason;
        switch (code) {
        case CURLE_OK: return result;
        case CURLE_LOGIN_DENIED: result.outcome = SmtpResult::NotLoggedIn; return result;
        case CURLE_PEER_FAILED_VERIFICATION:
        case CURLE_SSL_CACERT_BADFILE:
        case CURLE_SSL_CONNECT_ERROR:
            return {SmtpResult::NotConnected, result.reply, ERROR_INTERNET_INVALID_CA, mReason};
        default: break;
        }
        constexpr long kFirstRefusal = 400;
        // Without a connect time no connection came about. A send that fails while the last reply
        // was no refusal, such as 354, counts as Broken; after a 550 it counts as Refused.
        if (connectTime == 0)
            result.outcome = SmtpResult::NotConnected;
        else if (code == CURLE_SEND_ERROR && reply < kFirstRefusal)
            result.outcome = SmtpResult::Broken;
        else
            result.outcome = SmtpResult::Refused;
        result.error = code == CURLE_OPERATION_TIMEDOUT     ? WSAETIMEDOUT
                       : code == CURLE_COULDNT_RESOLVE_HOST ? WSAHOST_NOT_FOUND
                                                            : SocketErrorFromErrno(static_cast<int>(systemError));
        return result;
    }

    static size_t OnRead(char* target, size_t, size_t size, void* self)
    {
        auto& transfer = *static_cast<SmtpTransfer*>(self);
        // Stops before the first byte of the mail if libcurl went on without the wanted login.
        if (transfer.IsLoginMissing())
            return CURL_READFUNC_ABORT;
        // The mail server may still receive the last part over a slow line, and examines the mail before it answers. A
        // mail that counts as failed meanwhile arrives all the same, and then a second time.
        constexpr long kPatienceForAnswer = 120; // in s
        // A mail of 100 bytes and room for 64 give 64, 36 and then 0, which tells libcurl that the
        // mail is complete.
        const size_t count = transfer.mUnsent.copy(target, size);
        transfer.mUnsent.remove_prefix(count);
        if (transfer.mUnsent.empty())
            transfer.SetPatience(std::max(kPatienceForAnswer, transfer.GetUsualPatience()));
        return count;
    }

    static int OnDebugText(CURL*, curl_infotype type, char* data, size_t size, void* self)
    {
        static_cast<SmtpTransfer*>(self)->Note(type, {data, size});
        return 0;
    }

    void Note(curl_infotype type, std::string_view text)
    {
        if (type == CURLINFO_HEADER_IN) {
            if (!mbEnds) // the answer to QUIT says nothing about the mail
                mReply += text;
            // The first eight characters hold the code, a separator and the start of the keyword:
            // 250-AUTH LOGIN counts, 250-SIZE does not.
            mbOffersLogins |= mCommand.starts_with("EHLO") && text.substr(0, 8).ends_with("AUTH");
            mbSecretFollows = text.starts_with("334"); // the server asks for the name or the password
        } else if (type == CURLINFO_HEADER_OUT) {
            // This line is the answer to a 334. Returning here keeps it out of mCommand and the
            // log, and the flag is used up, so the line after it is noted again.
            if (std::exchange(mbSecretFollows, false))
                return;
            mbEnds = text.starts_with("QUIT");
            if (mbEnds)
                SetPatience(GetUsualPatience());
            mbHasLoggedIn = mbHasLoggedIn || text.starts_with("AUTH");
            mbHasBegun = mbHasBegun || text.starts_with("MAIL");
            mbOffersLogins &= !text.starts_with("EHLO"); // it is said again on an encrypted connection
            // Keeps only the latest command with its replies for the result. QUIT would otherwise
            // push out the exchange that decided about the mail.
            if (!mbEnds) {
                mCommand = text;
                mReply.clear();
            }
        } else if (type != CURLINFO_DATA_OUT) {
            return;
        }
        if (mDelivery.log)
            mDelivery.log(type != CURLINFO_HEADER_IN, text);
    }

    const SmtpDelivery& mDelivery;
    const SmtpManner mManner;
    CURL* mEasy = nullptr;
    std::string_view mUnsent;
    std::string mCommand, mReply;
    bool mbSecretFollows = false;
    bool mbOffersLogins = false;
    bool mbIsDenied = false;
    bool mbHasLoggedIn = false; // or tried to
    bool mbHasBegun = false;    // to hand over the mail
    bool mbEnds = false;
    // libcurl may write here as long as the handle lives. The handle belongs to Run, so it is gone
    // before this buffer.
    char mReason[CURL_ERROR_SIZE] = {};
};

} // namespace

SmtpResult DeliverMail(const SmtpDelivery& delivery)
{
    SmtpTransfer transfer(delivery, {});
    const SmtpResult result = transfer.Run();
    // A rejected password does not lead here, since AUTH was sent then. The second attempt allows
    // all ways to log in that libcurl knows, but is made only if the server listed some.
    if (transfer.IsLoginMissing()) {
        SmtpTransfer other(delivery, {.logins = "AUTH=*"});
        if (transfer.OffersLogins())
            if (const SmtpResult last = other.Run(); !other.IsLoginMissing())
                return last;
        return {.outcome = SmtpResult::NotLoggedIn, .dialogue = "The mail server offers no usable login."};
    }
    // Some servers offer an encryption that is too old to be used. Their mails were never encrypted.
    const bool isTooOld = result.error == ERROR_INTERNET_INVALID_CA && !transfer.NeedsLogin();
    // Without a login the certificate is not checked, so this error points to encryption that
    // could not be set up. A delivery with a login is not repeated in plain text.
    return isTooOld ? SmtpTransfer(delivery, {.mayEncrypt = false}).Run() : result;
}

} // namespace platform
