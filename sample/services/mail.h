// Mails from the client's machine. Without a mail server they open in the person's own mail program, who sends them.
//
//     commands.SendMail(kSent, {.to = "anna@example.org", .subject = "Order 17", .files = {{"order.csv", csv}}});
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace sample {

class Commands;

struct S_Attachment
{
    std::string name;
    std::string content;
};

struct S_Mailing
{
    std::string to; // several with ";" between them
    std::string subject{};
    std::string text{};
    std::vector<S_Attachment> files{};
    std::string server{}; // sends it at once, for the person and with the login below
    std::string from{};
    std::string user{};
    std::string password{};
};

class MailService
{
public:
    Commands& SendMail(int32_t requestId, S_Mailing mail);
};

} // namespace sample
