// Mails from the client's machine. Without a mail server, the mail opens in the user's own mail program, and the user
// sends it.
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
    std::string to; // several addresses are separated by ";"
    std::string subject{};
    std::string text{};
    std::vector<S_Attachment> files{};
    // A mail server, such as "smtp.example.org:587": the mail is sent at once, with the user name and password below.
    // Without a port, the one that was last named counts, or that of Commands::Setting("SMTP_PORT", ...); at first 25.
    std::string server{};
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
