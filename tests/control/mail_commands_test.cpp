// The server sends mails through the client's machine.

#include "tests/control/asking.h"
#include "tests/control/watched_window.h"
#include "tests/services/mail_server.h"

#include "base/process/client_settings.h"
#include "base/process/temporary_files.h"
#include "graphics/values/bitmap_value.h"

#include <filesystem>
#include <gmock/gmock.h>

using namespace client;
using ::testing::HasSubstr;

namespace mail_commands_test {

// Asks the client to send mails and checks what a scripted mail server hears, what the client
// answers and whether a mail program is started. Recipients that begin with "smtp:" name the
// server for a direct transfer, while a plain address opens the user's own program. The port is a
// global setting, so the tests that change it set it back to 25 when the mail is done.
struct MailCommands : Asking
{
    static void WriteMail(C_Buffer& fields, const char* recipients)
    {
        sample::Append(fields, Record(recipients, u"Order", u"Hello", "anna@example.org", "anna", "secret", 0, ""));
    }
    // Folders left by earlier runs are counted too, so only a comparison of before and after means
    // something.
    size_t CountFolders()
    {
        const std::filesystem::directory_iterator folder(MapPath(GetTempDirectory().GetText()));
        return static_cast<size_t>(std::ranges::count_if(
            folder, [](const auto& entry) { return entry.path().filename().string().starts_with("qdfec-"); }));
    }
};

TEST_F(MailCommands, AttachmentsAreSentAndTheirCopiesDeleted)
{
    const size_t folders = CountFolders();
    // The client gets one reply for each step. A "|" cuts a reply into parts that arrive
    // separately, here within a reply of two lines.
    MailServer server({"220 hello", "250-ok|\r\n250 AUTH LOGIN", "334 VXNlcm5hbWU6", "334 UGFzc3dvcmQ6", "235 ok",
                       "250 ok", "250 ok", "354 go on", "250 sent", "221 bye"});
    g_ClientSettings.smtpPort = server.GetPort();
    const sample::Fields fields = [](C_Buffer& buffer) {
        WriteMail(buffer, "smtp:127.0.0.1:a@example.org");
        // Both files are called a.txt, and the content is the first three characters of the given
        // name, so the two can be told apart in what the server hears.
        for (const char* name : {"a.txt", "C:\\folder/a.txt"})
            sample::Append(buffer, Record(2, name, 3, std::string(name, 3)));
        sample::Append(buffer, Record(1, "picture.bmp"));
        C_BitmapValue picture;
        picture.Create(2, 2, 0xFF);
        picture.WriteNested(buffer);
        WriteValue(buffer, 0);
    };
    EXPECT_EQ(Shown(Ask(COM_OOB_SendEmail, fields)), Shown(Record(1, "")));
    g_ClientSettings.smtpPort = 25;
    for (const char* part : {"\r\n\r\nYS50\r\n", "\r\n\r\nQzpc\r\n", "filename=\"picture.bmp\"\r\n\r\nQk1"})
        EXPECT_THAT(server.GetHeard(), HasSubstr(part));
    const sample::Fields withoutFiles = [](C_Buffer& buffer) { WriteMail(buffer, "a@example.org"); };
    Ask(COM_OOB_SendEmail, withoutFiles); // opens the mail in the user's own mail program
    EXPECT_EQ(mStage.Programs().size(), 1u);
    EXPECT_EQ(CountFolders(), folders);
}

TEST_F(MailCommands, WindowsRespondDuringTheTransfer)
{
    WatchedWindow window;
    const std::string slowly(50, '|'); // a reply in 50 parts, which takes about a second
    MailServer server({"220" + slowly + " hello", "250 AUTH LOGIN", "334 VXNlcm5hbWU6", "334 UGFzc3dvcmQ6", "235 ok",
                       "250 ok", "250 ok", "354 go on", "250 sent", "221 bye"});
    g_ClientSettings.smtpPort = server.GetPort();
    std::atomic<bool> isSent = false;
    std::thread passer([&] {
        EXPECT_TRUE(window.IsPaintedAgain(2));
        // isSent is set only after Ask has returned, so the window was painted during the
        // transfer.
        EXPECT_FALSE(isSent);
    });
    const sample::Fields fields = [](C_Buffer& buffer) { WriteMail(buffer, "smtp:127.0.0.1:a@example.org"); };
    EXPECT_EQ(Shown(Ask(COM_OOB_SendEmail, fields)), Shown(Record(1, "")));
    isSent = true;
    passer.join();
    g_ClientSettings.smtpPort = 25;
}

TEST_F(MailCommands, AMissingAttachmentStopsTheMail)
{
    C_Buffer fields;
    WriteMail(fields, "a@example.org");
    sample::Append(fields, Record(3, "../..", "text", 0));
    C_Buffer answer = Ask(COM_OOB_SendEmail, fields);
    // The top byte tells the kind of failure: 0x04000000 >> 24 is 4. An empty answer would give 0.
    EXPECT_EQ(answer.ReadInt32Or(0) >> 24, 4);
    EXPECT_TRUE(mStage.Programs().empty());
}

} // namespace mail_commands_test
