/*
 * Tests what the user meets when something goes wrong: the watchdog, the file with an error of the
 * server, the dialogs after a crash, and the hiding of secrets and the writing of sizes. Message
 * boxes are answered by AnsweredBoxes, which also records their texts, and TestClock,
 * SetProgramStarter and the Mail class stand in for time, other programs and mail. These
 * replacements and the settings hold for the whole process, so tests put the handlers back when
 * they are done.
 */
#include "base/packing/zip_reader.h"
#include "base/process/message_box.h"
#include "base/process/registry_access.h"
#include "base/text/base64.h"
#include "diagnostics/crash_dialogs.h"
#include "diagnostics/error_file.h"
#include "diagnostics/memory_dump.h"
#include "diagnostics/memory_report.h"
#include "diagnostics/secrets.h"
#include "diagnostics/watchdog.h"

#include "platform/dialog/message_box.h"
#include "platform/system/clock.h"
#include "platform/system/code_pages.h"
#include "platform/system/files.h"
#include "platform/system/process.h"

#include <gmock/gmock.h>

#include <fstream>
#include <iostream>
#include <unistd.h>

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// Answers message boxes with the queued buttons, and then with OK.
class AnsweredBoxes
{
public:
    // The handler keeps a pointer to this object, so the object must stay where it is. It is
    // installed while mBefore, the last member, is initialized, when the answers and texts already
    // exist. The first box takes the first answer, and so on.
    explicit AnsweredBoxes(std::vector<int> answers = {})
        : mAnswers(std::move(answers))
        , mBefore(SetMessageHandler([this](HWND, const C_StringU& text, const C_StringU&, UINT) {
            texts.push_back(text.ToStringA().GetText());
            return texts.size() <= mAnswers.size() ? mAnswers[texts.size() - 1] : IDOK;
        }))
    {
    }
    // Puts back the handler found before, so nested objects must end in reverse order, as local
    // ones do.
    ~AnsweredBoxes() { SetMessageHandler(mBefore); }

    std::vector<std::string> texts;

private:
    std::vector<int> mAnswers;
    MessageHandler mBefore;
};

// The watchdog ends the process, so the test runs in a child, which prints what the user saw.
TEST(Watchdog, WarnsAndEndsAHangingProcess)
{
    // The child starts the program again: after a fork alone, the threads of other tests would be missing.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto hang = [] {
        TestClock clock;
        AnsweredBoxes boxes;
        // The texts exist only in the child, so they are printed when the process ends, where the
        // test can compare them.
        SetProcessEndHook([&](DWORD code) {
            for (const std::string& text : boxes.texts)
                std::cerr << text << "\n";
            std::cerr << "code " << code << std::endl;
        });
        StartAXWatchdog(u"DoVerb"); // 0 switches the watchdog off
        StartSWWatchdog();
        // The first call ends after 500 s, below the limit of 600, and the two hours without a
        // call must not count. The second runs 300 s, then holds an inner call of 100 s. The end
        // of the inner call must leave the outer one watched, so the last sleep brings the warning
        // at 600 s and the end at 660.
        Sleep(500'000);
        g_SWWatchdog.End();
        Sleep(7'200'000);
        StartSWWatchdog();
        Sleep(300'000);
        g_SWWatchdog.Start(u"a call inside of it");
        Sleep(100'000);
        g_SWWatchdog.End();
        Sleep(7'200'000);
        // Reached only when the watchdog did not end the process; the code 99 then fails the test.
        _exit(99);
    };
    EXPECT_EXIT(hang(), testing::ExitedWithCode(0),
                "^SWWatchdog noticed call running for 600s -> nearing timeout of 600s\n"
                "SWWatchdog noticed call running for 660s -> exceeding timeout of 600s => EXIT\ncode 0\n");
}

TEST(ErrorFile, HoldsWhatTheServerSaidAndTheUserAdded)
{
    // Up to version 603 the data in Base64 and the user's text are simply joined. With 604 both
    // become Base64 inside of XML.
    S_ErrorReport report{603, "data", "{\\rtf1 text}", {}};
    EXPECT_EQ(BuildErrorText(report), "ZGF0YQ=={\\rtf1 text}");
    report.protocolVersion = 604;
    EXPECT_EQ(BuildErrorText(report), "<?xml version=\"1.0\"?><QuarnInterpreterError Version=\"2\"><cie>ZGF0YQ==</cie>"
                                      "<cmt>e1xydGYxIHRleHR9</cmt></QuarnInterpreterError>");
    // Lists without texts are written too, and so is the empty data, while the user's empty
    // comment leaves out its element.
    report = {604, {}, {}, S_ErrorReport::RecorderLists()};
    (*report.recorderLists)[1].Add(u"a");
    // A record has its length, its level, the number of texts, and the texts.
    EXPECT_EQ(BuildErrorText(report),
              "<?xml version=\"1.0\"?><QuarnInterpreterError Version=\"2\"><qtdVS>DAAAAAAAAAAAAAAA</qtdVS>"
              "<qtdDS>EAAAAAAAAAABAAAAYQAAAA==</qtdDS><qtdES>DAAAAAAAAAAAAAAA</qtdES><cie></cie>"
              "</QuarnInterpreterError>");
}

TEST(ErrorFile, IsSavedOnceAndNeverOverAnother)
{
    SetRegistryFile("");
    // Static, so that the chooser can use them without a capture and sees each later change.
    static C_StringU chosen, begin;
    // Borrows a path that can be written to, and deletes the file to make the path free for the
    // first save.
    chosen = WriteErrorFileForMail({604, "data", {}, {}});
    ASSERT_FALSE(chosen.IsEmpty());
    DeleteFile(chosen.GetText());
    begin.Clear(); // ordinary users cannot write to the program's folder
    const FileChooser choose = [](const C_StringU& folder, const C_StringU& name, const char16_t*, const char16_t*) {
        EXPECT_EQ(folder, begin);
        EXPECT_TRUE(name.HasPrefix(u"Lager  "));
        return std::optional(chosen);
    };
    AnsweredBoxes boxes;
    EXPECT_TRUE(SaveErrorFile({604, "data", {}, {}}, u"Lager", choose));
    EXPECT_TRUE(boxes.texts.empty());
    // The first save stores its folder, and the chooser must be offered it the second time. The
    // second save gets the same path, fails with a message because the file exists, and the
    // archive read below must still hold the first data.
    begin = RegReadStringValue(kUserSettings, u"FeErrPath");
    EXPECT_FALSE(begin.IsEmpty());
    EXPECT_FALSE(SaveErrorFile({604, "other", {}, {}}, u"Lager", choose));
    RegWriteStringValue(u"FeErrPath", kUserSettings, u"");
    EXPECT_THAT(boxes.texts, ElementsAre(HasSubstr("could not be written")));

    std::ifstream file(MapPath(chosen.GetView()), std::ios::binary);
    const std::string archive(std::istreambuf_iterator<char>(file), {});
    C_ZipReader reader;
    EXPECT_TRUE(reader.Open({reinterpret_cast<const uint8_t*>(archive.data()), archive.size()}));
    EXPECT_EQ(reader.name, "a.txt");
    EXPECT_EQ(reader.data, BuildErrorText({604, "data", {}, {}}));
    DeleteFile(chosen.GetText());
}

TEST(CrashDialogs, SendAReportOnlyWhenTheUserAgrees)
{
    struct Mail : I_ReportMail
    {
        void SendMailViaMapi(const C_StringU& recipients, const C_StringU& subject, const C_StringU&) override
        {
            // Recipients and subject are joined, so the expected text is "me@home 0x1". The other
            // way of sending gives the server and then the recipients.
            sent.push_back((recipients + subject).ToStringA().GetText());
        }
        void SendMailViaSmtp(const C_StringU& server, const C_StringList& recipients, const C_StringU&,
                             const C_StringU&) override
        {
            sent.push_back((server + recipients.JoinU(u",")).ToStringA().GetText());
        }
        std::vector<std::string> sent;
    };
    SetRegistryFile("");
    RegWriteStringValue(u"2\\SMTP-Server", kMachineSettings, u"mail:");
    // Both separators are accepted and empty entries dropped, so this gives a@b and c@d.
    RegWriteStringValue(u"2\\SMTP-ExceptionRecipients", kMachineSettings, u"a@b;,c@d");
    const ProgramStarter before = SetProgramStarter([](const ProgramStart&) { return true; });
    // The arguments are the report, the text for the subject, the recipient and the mode. The
    // second box asks whether to send: OK sends and brings a third box, Cancel sends nothing.
    // Without a recipient the box comes but nothing is sent. Unattended reports go to the
    // recipients of the setting without a question, though the one with "SE" still shows a box.
    const struct
    {
        std::vector<const char*> arguments;
        std::vector<int> answers;
        size_t boxes;
        std::vector<std::string> sent;
    } cases[] = {
        {{"/none", " 0x1", "me@home", "interactive"}, {IDOK, IDOK}, 3, {"me@home 0x1"}},
        {{"/none", " 0x1", "me@home", "interactive"}, {IDOK, IDCANCEL}, 2, {}},
        {{"/none", " 0x1", "", "interactive"}, {}, 2, {}},
        {{"/none", " 0x1", "me@home", "unattended"}, {}, 0, {"mail:a@b,c@d"}},
        {{"/none", "SE 0x1", "", "unattended"}, {}, 1, {"mail:a@b,c@d"}},
    };
    for (const auto& c : cases) {
        TestClock clock;
        AnsweredBoxes boxes(c.answers);
        Mail mail;
        ShowCrashReport(c.arguments, &mail);
        ASSERT_EQ(boxes.texts.size(), c.boxes);
        if (c.boxes > 1) {
            EXPECT_THAT(boxes.texts[1], HasSubstr("/none")) << "where the report is";
        }
        EXPECT_EQ(mail.sent, c.sent);
    }
    // The same unattended case as before, which sent a mail while the setting had recipients.
    RegWriteStringValue(u"2\\SMTP-ExceptionRecipients", kMachineSettings, u"");
    Mail mail;
    ShowCrashReport(cases[3].arguments, &mail);
    EXPECT_TRUE(mail.sent.empty()) << "to nobody";
    SetProgramStarter(before);
}

// The process that failed has left a copy of itself, from which a dump can still be written.
TEST(CrashDialogs, OfferADumpOfTheFailedProcess)
{
    std::vector<std::string> opened;
    const ProgramStarter before = SetProgramStarter([&](const ProgramStart& start) {
        opened.push_back(Utf8FromWide(start.program));
        return true;
    });
    // Answering No to the third box leaves it at one started program. Yes writes the dump, starts
    // a second program and shows a fourth box that tells where it is.
    const struct
    {
        int answer;
        size_t boxes, opened;
    } cases[] = {{IDNO, 3, 1}, {IDYES, 4, 2}};
    for (const auto& c : cases) {
        TestClock clock;
        AnsweredBoxes boxes({IDOK, IDOK, c.answer});
        opened.clear();
        // Each case needs a copy of its own, as a copy writes one dump at most. Its number is
        // handed over as text, like a command line argument.
        const std::string copy = std::to_string(LeaveFrozenCopy(nullptr));
        ShowCrashReport(std::vector<const char*>{"/none", " 0x1", "", "interactive", copy.c_str()}, nullptr);
        EXPECT_EQ(opened.size(), c.opened);
        ASSERT_EQ(boxes.texts.size(), c.boxes);
        if (c.answer != IDYES)
            continue;
        // The last line of the box is the path of the report for the dump. Without ".txt" it is
        // the dump itself, and deleting both proves that they exist.
        const std::string& told = boxes.texts.back();
        const std::string report = told.substr(told.rfind("\n") + 1), end = ".txt";
        EXPECT_THAT(report, testing::EndsWith(std::to_string(getpid()) + ".dmp" + end));
        EXPECT_EQ(unlink(report.c_str()), 0);
        EXPECT_EQ(unlink(report.substr(0, report.size() - end.size()).c_str()), 0);
    }
    SetProgramStarter(before);
}

// Each secret is hidden in both forms of texts. The memory for them has room for 32.
TEST(Secrets, TheLatestAreHidden)
{
    const auto name = [](int number) { return "secret" + std::to_string(100 + number); };
    const auto hide = [](std::string text) {
        HideSecrets({reinterpret_cast<uint8_t*>(text.data()), text.size()});
        return text;
    };
    // Puts a zero after each letter, which is UTF-16 with the low byte first for these plain
    // letters.
    const auto wide = [](const std::string& text) {
        std::string bytes;
        for (const char letter : text)
            bytes += {letter, '\0'};
        return bytes;
    };
    KeepOutOfLogs(u"");
    // Each secret is given twice, and the repetition must not use up room. Of 40 secrets the last
    // 32 remain, so numbers 0 to 7 are visible again.
    for (int number = 0; number < 40; ++number)
        for (int again = 0; again < 2; ++again)
            KeepOutOfLogs(C_StringA(name(number).c_str()).ToStringU());
    for (int number = 0; number < 40; ++number) {
        // The secret stands twice without a gap, so the search must go on right behind a match.
        // The text has 20 letters, of which 18 become stars; in the wide form that is 36 of 40
        // bytes, zeros included.
        const std::string text = "<" + name(number) + name(number) + ">";
        const std::string hidden = "<" + std::string(text.size() - 2, '*') + ">";
        EXPECT_EQ(hide(text), number < 8 ? text : hidden);
        const std::string wideHidden = wide("<") + std::string(2 * text.size() - 4, '*') + wide(">");
        EXPECT_EQ(hide(wide(text)), number < 8 ? wide(text) : wideHidden);
    }
}

TEST(MemoryReport, WritesSizesWithAComma)
{
    // The next unit begins above 1000, not at 1024, and decimals are cut, not rounded: 1001 / 1024
    // is 0.977 and gives "0,97". TB is the largest unit, so 2^50 bytes stay "1024,00 TB". Negative
    // sizes are written in bytes here.
    const std::pair<int64_t, const char*> cases[] = {
        {1000, "1000 bytes"},   {1001, "0,97 KB"},         {1536, "1,50 KB"}, {123456789, "117,73 MB"},
        {5LL << 30, "5,00 GB"}, {1LL << 50, "1024,00 TB"}, {-5, "-5 bytes"}};
    for (const auto& [bytes, text] : cases)
        EXPECT_STREQ(FormatByteSize(bytes).text, text);
}

} // namespace
} // namespace client
