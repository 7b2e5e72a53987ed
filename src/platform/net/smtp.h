// Sends a mail to a mail server. Returns when the server has accepted it or has not responded in time.
#pragma once

#include "platform/system/types.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

struct SmtpDelivery
{
    std::string server;
    uint16_t port = 25;
    std::string clientName; // the name that this machine gives for itself
    // Both empty: no login; otherwise the mail is sent only after a login.
    std::string user;
    // The connection is encrypted when the server offers that. With a password, the server must then prove its name.
    std::string password;
    DWORD timeout = 10000; // ms, for each reply
    std::string sender;
    std::vector<std::string> recipients;
    std::string_view mail; // header, empty line and text; lines end in CR LF
    // Gets all that is sent and received, except for names and passwords.
    std::function<void(bool isSent, std::string_view text)> log;
};

struct SmtpResult
{
    enum Outcome { Sent, NotConnected, NotLoggedIn, Refused, Broken } outcome = Sent;
    int reply = 0;        // the server's last reply code
    DWORD error = 0;      // of the system; 12045 for a server that did not prove its name
    std::string dialogue; // the last command and what the server said to it, or libcurl's reason
};

SmtpResult DeliverMail(const SmtpDelivery& delivery);

} // namespace platform
