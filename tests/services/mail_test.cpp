// Mails as mail servers receive them.

#include "services/mail/encoding.h"
#include "services/mail/message.h"
#include "services/mail/sending.h"

#include "tests/free_port.h"
#include "tests/packages.h"
#include "tests/services/mail_server.h"
#include "tests/services/own_folder.h"

#include "base/process/client_settings.h"
#include "platform/net/smtp.h"
#include "platform/system/code_pages.h"
#include "platform/testing/stage.h"

#include <filesystem>
#include <gmock/gmock.h>

using namespace client;
using ::testing::HasSubstr;

namespace {

// Sends mails through SendMailViaSmtp, DeliverMail and SendMailViaProgram, and compares what
// arrives with the text expected. Many tests prepare a list of replies, start a MailServer with
// it, send a mail to its port and then search what it heard; asking for that waits until the
// client has disconnected. The replies are given strictly in order, one per command or mail, so a
// list has to match the dialogue of its test. Time zone, certificate file and timeout belong to
// the whole process, so the tests that change them put them back.
std::vector<std::string> Replies(std::initializer_list<const char*> first, size_t recipients = 1)
{
    std::vector<std::string> replies(first.begin(), first.end());
    // One "250 ok" answers MAIL FROM, and each recipient's RCPT TO takes another: four recipients
    // need five.
    replies.insert(replies.end(), recipients + 1, "250 ok");
    // The 354 also tells MailServer that a whole mail follows, which it then reads up to the line
    // with the single dot.
    replies.insert(replies.end(), {"354 go on", "250 sent", "221 bye"});
    return replies;
}

// The default recipient carries the address of its server in front, so a test can leave the
// server's name out of the access.
S_Mail Mail(const char* recipients = "SMTP:127.0.0.1:a@example.org")
{
    S_Mail mail;
    mail.recipients = recipients;
    mail.sender = "Anna <anna@example.org>";
    mail.subject = "Order";
    mail.body = "Hello";
    return mail;
}

void Attach(S_Mail& mail, const std::string& path)
{
    mail.attachments.Add(C_StringU(std::u16string_view(platform::WideFromUtf8(path))));
}

S_MailAccess Access(const MailServer& server, const char* user = "", const char* password = "")
{
    return {.server = "localhost", .port = server.GetPort(), .userName = user, .password = password};
}

// All that the server received, without the unique part of the mail's boundaries.
std::string HeardBy(MailServer& server)
{
    // Counts the "=_" and the 36 characters behind it.
    constexpr size_t kUnique = 38;
    std::string heard = server.GetHeard();
    // Each pass removes the "=_" that it has found, so the search comes to an end. "ALBOUNDARY=_"
    // is shortened as well, because it contains the shorter name.
    for (size_t place; (place = heard.find("BOUNDARY=_")) != heard.npos;)
        heard.erase(place + 8, kUnique);
    return heard;
}

TEST(Mail, IsDeliveredWithItsFiles)
{
    const TestStage stage;
    // The sign counts westwards, so 10:00 UTC, the time of the stage, becomes 06:30 -0330 in the
    // Date line.
    setenv("TZ", "NST3:30", 1); // west of UTC
    tzset();
    const OwnFolder folder;
    MailServer server(Replies({"220-hello\r\n220 here", "250 ok"}, 4));
    // The first recipient goes into To although it says cc, a later one without a prefix goes into
    // Cc, and the bcc one is missing from the headers between From and Date. RCPT TO follows the
    // order To, Cc, Bcc. Recipients are split at semicolons, so the comma in Bert's name splits
    // nothing.
    S_Mail mail = Mail("SMTP:127.0.0.1:cc: a@example.org;SMTP:bcc:Dora <to:hidden@example.org>;"
                       "\"Wei\xDF, Bert\" <b@example.org>;SMTP:far.example:to:Carl <c@m\xFCller.example>");
    // A line with a single dot would end the mail, so it arrives doubled. The line that looks like
    // a boundary stays as it is, since the real ones have a unique part, which HeardBy removes.
    // Both "\n" and the lone "\r" become "\r\n".
    mail.body = "Dear all,\n.\n--ALBOUNDARY--\nyours = \xE4\r";
    // The line break inside must not start a header of its own: what follows it arrives indented,
    // as a continuation of X-Order.
    mail.extraHeaderLines.Add("X-Order: 5\r\n\r\nBcc: all@example.org");
    Attach(mail, folder.Write("\u00DCber.txt", "y"));
    // 57 bytes make 76 characters of base64, one full line, so the end of the line and the end of
    // the file coincide. The quotes in the name need backslashes.
    Attach(mail, folder.Write("mail \"1\".txt", std::string(57, 'x')));
    EXPECT_TRUE(SendMailViaSmtp(mail, Access(server)).IsSent());
    const std::string heard = HeardBy(server);
    for (const char* part : {
             "EHLO ",
             "MAIL FROM:<anna@example.org>\r\nRCPT TO:<a@example.org>\r\nRCPT TO:<c@xn--mller-kva.example>\r\n"
             "RCPT TO:<b@example.org>\r\nRCPT TO:<hidden@example.org>\r\nDATA\r\n",
             "From: Anna <anna@example.org>\r\nTo: a@example.org,Carl <c@xn--mller-kva.example>\r\n"
             "Cc: =?utf-8?B?V2Vpw58sIEJlcnQ=?= <b@example.org>\r\nSubject: Order\r\nDate: Fri, 15 Mar 2024 06:30:00 "
             "-0330\r\n",
             "X-Mailer: Quarn.XMailer\r\nX-Order: 5\r\n Bcc: all@example.org\r\nMIME-Version: 1.0\r\n"
             "Content-type: multipart/mixed;\r\n        boundary=\"BOUNDARY\"\r\n\r\n",
             "\r\n\r\nDear all,\r\n..\r\n--ALBOUNDARY--\r\nyours =3D =E4\r\n\r\n--ALBOUNDARY--\r\n",
             "filename=\"=?utf-8?B?w5xiZXIudHh0?=\"\r\n\r\neQ==\r\n",
             "filename=\"mail \\\"1\\\".txt\"\r\n\r\neHh4",
             "eHh4\r\n\r\n\r\n--BOUNDARY--\r\n.\r\nQUIT\r\n",
         })
        EXPECT_THAT(heard, HasSubstr(part));
    unsetenv("TZ");
    tzset();
}

// A Python server that accepts one mail, and prints how it parses it. It does not know the usual way to log in.
constexpr char kForeignServer[] = R"(
import sys, threading
from aiosmtpd.controller import Controller
from aiosmtpd.smtp import AuthResult
from email import message_from_bytes, policy
done = threading.Event()
class Reader:
    has_mail = False
    async def handle_DATA(self, server, session, envelope):
        self.has_mail = True
        mail = message_from_bytes(envelope.content, policy=policy.default)
        print(envelope.mail_from, *envelope.rcpt_tos, mail['subject'], mail['to'], mail['cc'], sep='|')
        for part in mail.walk():
            if not part.is_multipart():
                print(part.get_filename() or part.get_content_type(), repr(part.get_content()), sep='|')
        return '250 ok'
    async def handle_QUIT(self, server, session, envelope):
        if self.has_mail:
            done.set()
        return '221 bye'
def know(server, session, envelope, mechanism, data):
    return AuthResult(success=(data.login, data.password) == (b'anna', b'secret'), handled=False)
Controller(Reader(), hostname='127.0.0.1', port=int(sys.argv[1]), authenticator=know, auth_required=True,
           auth_require_tls=False, auth_exclude_mechanism=['LOGIN'], ready_timeout=60).start()
print('ready', flush=True)
done.wait(60)
)";

TEST(Mail, OtherProgramsReadItCorrectly)
{
    NeedPackage("python3-aiosmtpd");
    const TestStage stage;
    const uint16_t port = FreePort();
    const OwnFolder folder;
    const std::string script = folder.Write("mail-server.py", kForeignServer);
    std::FILE* const server =
        popen(("/usr/bin/python3 '" + script + "' " + std::to_string(port) + " 2>/dev/null").c_str(), "r");
    char line[1000];
    // Waits for "ready", which is printed after the server has started; a mail sent earlier could
    // find nobody there. If the script fails, the pipe ends and fgets gives null.
    ASSERT_TRUE(fgets(line, sizeof line, server)) << "it is not ready";

    // The bcc recipient must appear among the envelope's recipients, but not in To or Cc.
    S_Mail mail = Mail("a@example.org;\"Wei\xDF, Bert\" <b@m\xFCller.example>;bcc:c@example.org");
    mail.subject = C_MultiString(u"Gr\u00FC\u00DFe \u03A9 \U0001F389");
    mail.body = C_MultiString(u".\n--\n..\u03A9 =\n");
    Attach(mail, folder.Write("\u00DCbersicht.csv", "a;b\r\n"));
    // A file of this name becomes the HTML text of the mail, so the server lists it as text/html
    // and not by a file name.
    Attach(mail, folder.Write(CSMTPAttachment::kHtmlName, "<b>Hello</b>\n--BOUNDARY--\n.\n"));
    // The server demands a login but excludes LOGIN, so a sent mail shows that the client knows
    // another way.
    const S_MailErrorState state =
        SendMailViaSmtp(mail, {.server = "127.0.0.1", .port = port, .userName = "anna", .password = "secret"});
    EXPECT_TRUE(state.IsSent()) << state.text.GetText();
    std::string heard;
    // Reading ends when the script does: after the QUIT that follows a mail, or after 60 seconds.
    while (fgets(line, sizeof line, server))
        heard += line;
    pclose(server);
    EXPECT_EQ(heard,
              "anna@example.org|a@example.org|b@xn--mller-kva.example|c@example.org|Gr\u00FC\u00DFe \u03A9 \U0001F389|"
              "a@example.org|\"Wei\u00DF, Bert\" <b@xn--mller-kva.example>\n"
              "text/plain|'.\\r\\n--\\r\\n..\u03A9 =\\r\\n\\r\\n'\n"
              "text/html|'<b>Hello</b>\\r\\n--BOUNDARY--\\r\\n.\\r\\n'\n"
              "\u00DCbersicht.csv|b'a;b\\r\\n'\n");
}

TEST(Mail, LongLinesPassEveryServer)
{
    constexpr size_t kMany = 50;
    const TestStage stage;
    // One recipient more than the loop adds. Repeated addresses are announced again each time, or
    // DATA would get a "250 ok" in place of the 354.
    MailServer server(Replies({"220 hello", "250 ok"}, kMany + 1));
    std::string recipients = "SMTP:127.0.0.1:a@example.org";
    // 50 addresses of 32 characters come to 1600, too many for one line, so the header has to be
    // folded.
    for (size_t i = 0; i < kMany; ++i)
        recipients += ";" + std::string(20, 'b') + "@example.org";
    S_Mail mail = Mail(recipients.c_str());
    mail.body = C_StringA(std::string(1000, 'a'));
    EXPECT_TRUE(SendMailViaSmtp(mail, Access(server)).IsSent());
    const std::string& heard = server.GetHeard();
    // 75 characters and the "=" that joins them to the next line make a line of 76.
    EXPECT_THAT(heard,
                HasSubstr("Content-Transfer-Encoding: quoted-printable\r\n\r\n" + std::string(75, 'a') + "=\r\naaa"));
    // The distance includes the "\r", so 999 allows the 998 characters of the mail standard.
    for (size_t start = 0, end = 0; (end = heard.find('\n', start)) != heard.npos; start = end + 1)
        EXPECT_LE(end - start, 999u) << heard.substr(start, 50);
}

TEST(Mail, ShowsAPageInsteadOfItsText)
{
    const TestStage stage;
    const OwnFolder folder;
    MailServer server(Replies({"220 hello", "250 ok"}));
    S_Mail mail = Mail();
    // Omega is not in Latin-1, so the text goes out as UTF-8, where it has the bytes CE A9.
    mail.body = u"Hello \u03A9";
    Attach(mail, folder.Write(CSMTPAttachment::kHtmlName, "<b>Hello</b>\n.\n"));
    EXPECT_TRUE(SendMailViaSmtp(mail, Access(server)).IsSent());
    const std::string heard = HeardBy(server);
    for (const char* part :
         {"Content-type: multipart/alternative;\r\n        boundary=\"ALBOUNDARY\"\r\n\r\n",
          "charset=\"utf-8\"\r\nContent-Transfer-Encoding: quoted-printable\r\n\r\nHello =CE=A9\r\n",
          "Content-Transfer-Encoding: 7bit\r\n\r\n<b>Hello</b>\r\n..\r\n\r\n--ALBOUNDARY--\r\n.\r\n"})
        EXPECT_THAT(heard, HasSubstr(part));
}

TEST(Mail, ThePasswordIsSentOnlyOnRequest)
{
    const TestStage stage;
    const struct
    {
        std::vector<std::string> replies;
        MailErrorKind kind;
        // The server's number for a refused login. The refused greeting of the last case leaves it
        // at 0.
        int32_t code;
        // Empty in the last case, where it fits whatever the server heard.
        const char* heard;
    } cases[] = {
        {Replies({"220 hel|lo", "250-here|\r\n250 AUTH LOGIN", "334 VXNlcm5hbWU6", "334 UGFzc3dvcmQ6", "235 welcome"}),
         MailErrorKind::None, 0, "AUTH LOGIN\r\nYW5uYQ==\r\nc2VjcmV0\r\nMAIL"},
        {{"220 hello", "250 AUTH LOGIN", "334 VXNlcm5hbWU6", "334 UGFzc3dvcmQ6", "535 no", "221 bye"},
         MailErrorKind::WrongPassword,
         535,
         "c2VjcmV0\r\n"},
        {{"220 hello", "250 AUTH LOGIN", "504 what", "221 bye"}, MailErrorKind::NotLoggedIn, 504, "AUTH"},
        {{"554 no"}, MailErrorKind::WrongReply, 0, ""},
    };
    // The bars in the first case make replies arrive in pieces, even between a text and its line
    // break, so the client has to collect whole lines before it goes on.
    for (const auto& [replies, kind, code, heard] : cases) {
        MailServer server(replies);
        const S_MailErrorState state = SendMailViaSmtp(Mail(), Access(server, "anna", "secret"));
        EXPECT_EQ(state.kind, kind) << state.text.GetText();
        EXPECT_EQ(state.code, code);
        EXPECT_THAT(server.GetHeard(), HasSubstr(heard));
    }
}

TEST(Mail, TheLogOfAMailHasNoPassword)
{
    MailServer server(Replies({"220 hello", "250 AUTH LOGIN", "334 VXNlcm5hbWU6", "334 UGFzc3dvcmQ6", "235 welcome"}));
    std::string log;
    const platform::SmtpResult result =
        platform::DeliverMail({.server = "localhost",
                               .port = server.GetPort(),
                               .clientName = "desk",
                               .user = "anna",
                               .password = "secret",
                               .sender = "a@example.org",
                               .recipients = {"b@example.org"},
                               .mail = "Subject: a\r\n\r\nHello\r\n",
                               .log = [&log](bool, std::string_view text) { log += text; }});
    EXPECT_EQ(result.outcome, platform::SmtpResult::Sent);
    // Without this, an empty log would pass the next check.
    EXPECT_THAT(log, HasSubstr("235 welcome"));
    // This is the password in the form in which it is sent.
    EXPECT_EQ(log.find("c2VjcmV0"), std::string::npos);
}

TEST(Mail, ServersAreFoundByNumberWithAndWithoutBrackets)
{
    const auto deliver = [](const char* host) { // nobody listens there
        return platform::DeliverMail(
            {.server = host, .port = 1, .sender = "a@example.org", .recipients = {"b@example.org"}, .mail = "\r\n"});
    };
    EXPECT_EQ(deliver("[::1]").outcome, platform::SmtpResult::NotConnected);
    // The brackets must make no difference: taken as part of a name, they would fail for another
    // reason than the bare address.
    EXPECT_EQ(deliver("[::1]").error, deliver("::1").error);
}

TEST(Mail, APasswordIsEncryptedForAServerThatProvesItsName)
{
    const TestStage stage;
    const OwnFolder folder;
    const std::string certificate = folder.GetPath() + "certificate.pem";
    S_TestIdentity::OfServers().WriteCertificate(certificate);
    const struct
    {
        const char* trusted;
        const char* host;
        bool isSent;
    } cases[] = {{certificate.c_str(), "localhost", true},
                 {certificate.c_str(), "127.0.0.1", false},
                 {"/dev/null", "localhost", false}};
    // The second case fails because the certificate names "localhost" and not the address,
    // although both lead to the same server. The third fails because an empty file vouches for
    // nobody.
    for (const auto& [trusted, host, isSent] : cases) {
        setenv("SSL_CERT_FILE", trusted, 1);
        // "220 TLS" makes MailServer switch to encryption. The login is offered after that, in the
        // answer to the second EHLO.
        MailServer server(Replies({"220 hello", "250-STARTTLS\r\n250 ok", "220 TLS", "250 AUTH LOGIN",
                                   "334 VXNlcm5hbWU6", "334 UGFzc3dvcmQ6", "235 welcome"}));
        S_MailAccess access = Access(server, "anna", "secret");
        access.server = host;
        const S_MailErrorState state = SendMailViaSmtp(Mail("a@example.org"), access);
        EXPECT_EQ(state.IsSent(), isSent) << state.text.GetText();
        // The client has to greet again inside the encryption. In the failing cases it must leave
        // before that, and before AUTH.
        EXPECT_EQ(server.GetHeard().find("(encrypted)\r\nEHLO") != std::string::npos, isSent);
        EXPECT_EQ(server.GetHeard().find("AUTH") != std::string::npos, isSent);
        EXPECT_EQ(state.code, isSent ? 0 : 12045);
    }
    unsetenv("SSL_CERT_FILE");
}

TEST(Mail, IsEncryptedWithoutAPasswordToo)
{
    const TestStage stage;
    // The certificate is not made known here, unlike in the test before. Without a password the
    // client goes on nevertheless.
    MailServer server(Replies({"220 hello", "250-STARTTLS\r\n250 ok", "220 TLS", "250 ok"}));
    EXPECT_TRUE(SendMailViaSmtp(Mail(), Access(server)).IsSent()) << "whoever the server is";
    EXPECT_THAT(server.GetHeard(), HasSubstr("(encrypted)\r\nEHLO"));
}

TEST(Mail, IsNotSentWithoutTheLogin)
{
    const TestStage stage;
    MailServer server(Replies({"220 hello", "250 ok"}));
    const S_MailErrorState state = SendMailViaSmtp(Mail(), Access(server, "anna", "secret"));
    EXPECT_EQ(state.kind, MailErrorKind::NotLoggedIn);
    // No reply of the server refused a login, so there is no number to report.
    EXPECT_EQ(state.code, 0);
    EXPECT_EQ(state.text, "The mail server offers no usable login.");
    EXPECT_EQ(server.GetHeard().find("Subject"), std::string::npos);
}

// Who was told of a failure would send the mail again.
TEST(Mail, ServersMayExamineItForLongerThanTheyMayBeSilentOtherwise)
{
    const TestStage stage;
    g_ClientSettings.smtpTimeout = 1000;
    std::vector<std::string> replies = Replies({"220 hello", "250 ok"});
    // The second from the end is the answer to the mail itself. Each bar ends an empty part and
    // costs a pause of 20 ms, so 125 of them last two and a half times the timeout.
    replies[replies.size() - 2].insert(0, 125, '|'); // 2.5 s
    MailServer server(replies);
    EXPECT_TRUE(SendMailViaSmtp(Mail(), Access(server)).IsSent());
    g_ClientSettings.smtpTimeout = 10000;
}

TEST(Mail, AFailureIsReported)
{
    const TestStage stage;
    g_ClientSettings.smtpTimeout = 300;
    const struct
    {
        const char* recipients;
        // Where it is empty, no server is started and the access names port 1. Such a recipient
        // must be refused before any connection, or the kind would be NotConnected.
        std::vector<std::string> replies;
        MailErrorKind kind;
        const char* text = "";
    } cases[] = {
        {"", {}, MailErrorKind::NoRecipient},
        {"a@example.org\r\nDATA", {}, MailErrorKind::RecipientNotSent},
        {"a@example.org> <b@example.org", {}, MailErrorKind::RecipientNotSent},
        {"a@example.org",
         {"220 hello", "250 ok", "250 ok", "550 unknown", "221 bye"},
         MailErrorKind::WrongReply,
         "550 unknown"},
        {"a@example.org",
         {"220 hello", "250 ok", "250 ok", "250 ok", "354 ok", "552 full", "221"},
         MailErrorKind::WrongReply,
         "552 full"},
    };
    for (const auto& [recipients, replies, kind, text] : cases) {
        std::unique_ptr<MailServer> server;
        if (!replies.empty())
            server = std::make_unique<MailServer>(replies);
        S_MailAccess access{.server = "localhost", .port = server ? server->GetPort() : uint16_t{1}};
        const S_MailErrorState state = SendMailViaSmtp(Mail(recipients), access);
        EXPECT_EQ(state.kind, kind) << recipients;
        EXPECT_NE(state.text.GetView().find(text), std::string_view::npos) << state.text.GetText();
        EXPECT_EQ(state.text.GetView().find("bye"), std::string_view::npos) << "this says nothing about the mail";
    }
    S_Mail mail = Mail();
    EXPECT_EQ(SendMailViaSmtp(mail, {.port = 1}).kind, MailErrorKind::NotConnected);
    // 0x10000 + 25 would become port 25 if it were cut to 16 bits, so the full number has to be
    // checked.
    for (const int32_t port : {0, 0x10000 + 25}) // a server's "abc" is 0
        EXPECT_EQ(SendMailViaSmtp(mail, {.port = port}).text,
                  C_StringA("This is no port of a mail server: ").Concat(std::to_string(port).c_str()));
    mail.attachments.Add(u"/tmp/no such file");
    // Nobody listens at port 1 either, so the 2 for the missing file shows that attachments are
    // read before the client connects.
    EXPECT_EQ(SendMailViaSmtp(mail, {.port = 1}).code, 2);
    g_ClientSettings.smtpTimeout = 10000;
}

TEST(Mail, SubjectsAreReadableEverywhere)
{
    const struct
    {
        const char* subject;
        const char* encoded;
    } cases[] = {
        {"Order", "Order"},
        {"Ready?", "Ready?"},
        {"Ready? Go", "=?iso-8859-1?Q?Ready=3F=20Go?="},
        {"=?utf-8?B?QQ==?=\r\nBcc: x", "=?utf-8?B?QQ==?=  Bcc: x"},
    };
    // A text that is already encoded stays so, but its "\r" and "\n" become blanks, or the rest
    // would be a header of its own. A question mark at the end needs no encoding, the one before a
    // blank gets it.
    for (const auto& [subject, encoded] : cases)
        EXPECT_EQ(EncodeSubjectQ(subject), encoded) << subject;
    // The first word has 15 characters in front, 59 letters and "?=", together 76. The other 41
    // letters and the encoded one follow after a tab.
    const C_StringA folded = EncodeSubjectQ(C_StringA(std::string(100, 'a') + "\xC4"));
    EXPECT_EQ(folded, C_StringA(("=?iso-8859-1?Q?" + std::string(59, 'a') + "?=\r\n\t=?iso-8859-1?Q?" +
                                 std::string(41, 'a') + "=C4?=")));
    EXPECT_EQ(EncodeSubjectB(u"\u20AC5"), "=?utf-8?B?4oKsNQ==?=");
}

TEST(Mail, BlanksAtTheEndOfLinesArrive)
{
    // A blank or tab is encoded where it ends a line or the text, and stays as it is within a
    // line.
    for (const auto& [body, encoded] :
         {std::pair{"a b\tc", "a b\tc"}, {"a \r\nb\t\r\n", "a=20\r\nb=09\r\n"}, {"a\t", "a=09"}})
        EXPECT_EQ(EncodeQuotedPrintable(body), encoded) << body;
}

TEST(Mail, TheMailProgramGetsTheWholeMail)
{
    const TestStage stage;
    S_Mail mail = Mail(":a@example.org;bcc:SMTP:b@example.org;c@example.org"); // as older address books have them
    EXPECT_TRUE(SendMailViaProgram(mail).IsSent());
    ASSERT_EQ(stage.Programs().size(), 1u);
    EXPECT_EQ(stage.Programs()[0].program, u"xdg-email");
    // The first recipient becomes the address of the link; the others are parameters, with bcc
    // ahead of cc.
    EXPECT_EQ(stage.Programs()[0].arguments,
              (std::vector<std::u16string>{
                  u"mailto:a@example.org?bcc=b@example.org&cc=c@example.org&subject=Order&body=Hello"}));
    mail.body = C_MultiString(u"Ölpreis\r\nC:\\temp\nEnde");
    EXPECT_TRUE(SendMailViaProgram(mail).IsSent());
    EXPECT_TRUE(stage.Programs()[1].arguments[0].ends_with(u"&body=%C3%96lpreis%0D%0AC%3A%5Ctemp%0D%0AEnde"));
    // This text is too long for the link, so it goes into a file and the link has no body.
    mail.body = C_MultiString(C_StringU(std::u16string(200000, u'x').c_str()));
    EXPECT_TRUE(SendMailViaProgram(mail).IsSent());
    ASSERT_EQ(stage.Programs()[2].arguments.size(), 3u);
    const std::u16string& file = stage.Programs()[2].arguments[1];
    EXPECT_EQ(std::filesystem::file_size(file), 200003u);
    EXPECT_EQ(stage.Programs()[2].arguments[2],
              u"mailto:a@example.org?bcc=b@example.org&cc=c@example.org&subject=Order");
    // The file is still there after the call, for the program to read, so the test removes it.
    std::filesystem::remove(file);
    // A "?" would begin the parameters of the link and could attach a file; a leading "--" would
    // look like an option of the program. Both are refused.
    EXPECT_FALSE(SendMailViaProgram(Mail("a@example.org?attach=/etc/passwd")).IsSent());
    EXPECT_FALSE(SendMailViaProgram(Mail("--attach")).IsSent());
}

} // namespace
