// The services of the client's machine, used like by the author of a server.

#include "tests/control/talk.h"
#include "tests/control/web_server.h"
#include "tests/odbc/databases.h"
#include "tests/pdf_text.h"
#include "tests/services/mail_server.h"

#include "base/process/client_settings.h"
#include "base/process/message_box.h"
#include "sample/cup_picture.h"
#include "sample/elements/file_button.h"
#include "services/clipboard_data.h"

#include "platform/print/printers.h"
#include "platform/testing/answers.h"

#include <csignal>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <sys/resource.h>

using namespace client;
using sample::Commands;
using sample::S_Event;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::Not;
using ::testing::StartsWith;

namespace services_test {

constexpr int32_t kAsked = 7, kCup = 1001;

class Services : public Talk
{
protected:
    Services()
    {
        char name[] = "/tmp/services-XXXXXX";
        mFolder = mkdtemp(name);
        SetMessageHandler({}); // messages go to the error output, also after a test of the whole program
        Start({sample::Form(100, "Order").Add(sample::FileButton(201).At(10, 10, 90, 26))});
    }
    ~Services() override { std::filesystem::remove_all(mFolder); }

    // Sends the commands, and returns the answer as the application gets it.
    S_Event Ask(Commands commands)
    {
        Say(std::move(commands));
        S_Event event;
        do
            event = mServer->NextEvent(5000);
        while (event.code != -1 && !event.IsAnswerTo(kAsked));
        return event;
    }
    // Returns "done", or the reason for the failure.
    std::string Try(Commands commands)
    {
        const S_Event event = Ask(std::move(commands));
        return event.IsDone(kAsked) ? "done" : event.HasFailed(kAsked) ? event.GetText() : "nothing";
    }
    std::string Path(const std::string& name) { return mFolder + "/" + name; }

    std::string mFolder;
};

TEST_F(Services, FilesAreWrittenReadAndMoved)
{
    std::string content("Müller;\0\r\n", 11);
    for (const size_t size : {size_t{11}, size_t{0}, size_t{5'000'000}}) {
        content.resize(size, 'x');
        EXPECT_EQ(Try(Commands().SaveFile(kAsked, Path("a.csv"), content)), "done");
        const S_Event read = Ask(Commands().ReadFile(kAsked, Path("a.csv")));
        EXPECT_TRUE(read.IsDone(kAsked));
        EXPECT_TRUE(read.GetText() == content) << size;
    }
    const S_Event found = Ask(Commands().FindFile(kAsked, Path("a.csv")));
    EXPECT_THAT(found.GetText(), StartsWith("20"));
    EXPECT_EQ(Try(Commands().CopyFile(kAsked, Path("a.csv"), Path("b.csv"))), "done");
    EXPECT_EQ(Try(Commands().RenameFile(kAsked, Path("a.csv"), Path("b.csv"))),
              "Something of this name exists already.");
    EXPECT_EQ(Try(Commands().DeleteFile(kAsked, Path("b.csv"))), "done");
    EXPECT_EQ(Try(Commands().DeleteFile(kAsked, Path("b.csv"))), "The file cannot be deleted.");
    EXPECT_EQ(Try(Commands().FindFile(kAsked, Path("b.csv"))), "The file was not found.");
    EXPECT_EQ(Try(Commands().ReadFile(kAsked, Path("b.csv"))), "The file was not found.");
    EXPECT_EQ(Try(Commands().SaveFile(kAsked, Path("none/b.csv"), "x")), "The folder was not found.");

    std::ofstream(Path("private")) << "old";
    std::filesystem::permissions(Path("private"), std::filesystem::perms{0600});
    std::filesystem::create_symlink("private", Path("link"));
    EXPECT_EQ(Try(Commands().SaveFile(kAsked, Path("link"), "new")), "done");
    EXPECT_TRUE(std::filesystem::is_symlink(Path("link")));
    EXPECT_EQ(Ask(Commands().ReadFile(kAsked, Path("private"))).GetText(), "new");
    EXPECT_EQ(std::filesystem::status(Path("private")).permissions(), std::filesystem::perms{0600});
}

TEST_F(Services, AFileSurvivesAFullDisk)
{
    EXPECT_EQ(Try(Commands().SaveFile(kAsked, Path("a"), "old")), "done");
    const auto former = signal(SIGXFSZ, SIG_IGN);
    rlimit room;
    getrlimit(RLIMIT_FSIZE, &room);
    const rlimit little{1000, room.rlim_max};
    setrlimit(RLIMIT_FSIZE, &little);
    EXPECT_EQ(Try(Commands().SaveFile(kAsked, Path("a"), std::string(5000, 'x'))), "The disk is full.");
    setrlimit(RLIMIT_FSIZE, &room);
    signal(SIGXFSZ, former);
    EXPECT_EQ(Ask(Commands().ReadFile(kAsked, Path("a"))).GetText(), "old");
    EXPECT_THAT(Ask(Commands().ListFolder(kAsked, mFolder)).texts, ElementsAre("a"));
}

// A service may need several requests. The commands after it in the same package must wait until it has finished.
TEST_F(Services, CommandsAfterAServiceWaitForItsEnd)
{
    Say(Commands()
            .SaveFile(1, Path("a"), "one")
            .ReadFile(2, Path("a"))
            .Change(sample::Update(100).Add(sample::Label(202, "Saved").At(10, 50, 90, 16)))
            .DeleteFile(3, Path("a")));
    for (const int32_t request : {1, 2, 3})
        EXPECT_TRUE(Hear(COM_OOB_Returns_int).IsDone(request)) << request;
    EXPECT_TRUE(Screen().Find(u"Saved"));
}

TEST_F(Services, FoldersAreMadeAndListed)
{
    EXPECT_EQ(Try(Commands().MakeFolder(kAsked, Path("letters"))), "done");
    EXPECT_EQ(Try(Commands().MakeFolder(kAsked, Path("letters"))), "Something of this name exists already.");
    for (const char* name : {"b.txt", "a.txt", "c.jpg"})
        std::ofstream(Path(name)) << "x";
    EXPECT_THAT(Ask(Commands().ListFolder(kAsked, mFolder)).texts, ElementsAre("a.txt", "b.txt", "c.jpg"));
    EXPECT_THAT(Ask(Commands().ListFolder(kAsked, mFolder, "txt")).texts, ElementsAre("a.txt", "b.txt"));
    EXPECT_THAT(Ask(Commands().ListFolder(kAsked, mFolder, {}, Commands::Listed::Folders)).texts,
                ElementsAre("letters"));
    EXPECT_EQ(Try(Commands().ListFolder(kAsked, Path("letters"))), "done");
    EXPECT_EQ(Try(Commands().ListFolder(kAsked, Path("none"))), "The folder was not found.");
    EXPECT_EQ(Try(Commands().DeleteFolder(kAsked, mFolder)), "The folder is not empty.");
    EXPECT_EQ(Try(Commands().DeleteFolder(kAsked, Path("letters"))), "done");
}

TEST_F(Services, TheUserSendsAFile)
{
    std::ofstream(Path("notes.txt")) << "Buy \xFFmilk";
    Answers().File(WideFromUtf8(Path("notes.txt")));
    Screen().Click(Window(201));
    const S_Event event = Hear(COM_FileUploadTrigger);
    EXPECT_TRUE(event.IsFileOf(201));
    EXPECT_EQ(event.GetText(), Path("notes.txt"));
    EXPECT_EQ(event.GetBytes(), "Buy \xFFmilk");
    EXPECT_THAT((std::ostringstream() << event).str(), HasSubstr("notes.txt\", 9 bytes"));
}

TEST_F(Services, AReadOnlyFormSendsNoFile)
{
    constexpr int32_t kPanelOfForm = 101;
    std::ofstream(Path("notes.txt")) << "Buy milk";
    Answers().File(WideFromUtf8(Path("notes.txt")));
    constexpr auto kUsable = sample::Element::kVisible | sample::Element::kEnabled;
    for (const bool isReadOnly : {true, false}) {
        Say(sample::Update(100).Attributes(kPanelOfForm, isReadOnly ? kUsable | sample::Element::kReadOnly : kUsable));
        Screen().Click(Window(201));
        EXPECT_EQ(Hear(COM_FileUploadTrigger).code == -1, isReadOnly);
        Screen().Wait(1000); // so that the next click is no double click
    }
}

TEST_F(Services, AFileThatIsTooLargeStaysHere)
{
    std::ofstream(Path("film.mp4")) << "x";
    std::filesystem::resize_file(Path("film.mp4"), 300 << 20);
    std::ofstream(Path("notes.txt")) << "Buy milk";
    Answers().File(WideFromUtf8(Path("film.mp4"))).File(WideFromUtf8(Path("notes.txt")));
    C_StringU told;
    const MessageHandler former = SetMessageHandler([&](HWND, const C_StringU& text, const C_StringU&, UINT) {
        told = text;
        return IDOK;
    });
    Screen().Click(Window(201));
    SetMessageHandler(former);
    EXPECT_EQ(told, u"The server does not take data of this size (300 MB). They were not transferred.");
    Screen().Click(Window(201));
    EXPECT_EQ(Hear(COM_FileUploadTrigger).GetBytes(), "Buy milk");
}

TEST_F(Services, TheClipboardIsFilledAndReadRepeatedly)
{
    EXPECT_EQ(Try(Commands().PasteText(kAsked)), "There is no text to paste.");
    for (const char* text : {"Anna", "Anna", "Müller 北京", "Müller 北京", "Anna", ""}) {
        EXPECT_EQ(Try(Commands().CopyText(kAsked, text)), "done");
        EXPECT_EQ(Ask(Commands().PasteText(kAsked)).GetText(), text);
        EXPECT_EQ(Ask(Commands().PasteText(kAsked)).GetText(), text);
    }
    EXPECT_EQ(Try(Commands().CopyPicture(kAsked, kCup)), "Nothing was copied.");
    const std::vector<uint8_t> cup = sample::DrawCup(0x4A2A18);
    std::ofstream(Path("cup.png"), std::ios::binary)
        .write(reinterpret_cast<const char*>(cup.data()), static_cast<std::streamsize>(cup.size()));
    EXPECT_EQ(Try(Commands().PictureFile(kCup, Path("cup.png")).CopyPicture(kAsked, kCup)), "done");
    EXPECT_THROW(Commands().PictureFile(kCup + 1, Path("none.png")), std::system_error);
}

// The server asks again and again, and remembers one text.
TEST_F(Services, TheClipboardTellsWhetherItsTextIsTheLastOne)
{
    enum Status { kValue = 1, kAsBefore = 2, kNarrowInstead = 5, kWideInstead = 6 };
    constexpr int32_t kNarrow = COM_OOB_QKC_XCV_ReadStringA, kWide = COM_OOB_QKC_XCV_ReadStringU;
    const struct
    {
        int32_t copied; // 0: nothing new
        int32_t asked;
        int status;
    } steps[] = {
        {kNarrow, kNarrow, kValue},     {0, kNarrow, kAsBefore}, {0, kWide, kNarrowInstead},
        {0, kNarrow, kAsBefore},        {kWide, kWide, kValue},  {kNarrow, kNarrow, kValue},
        {kWide, kNarrow, kWideInstead}, {0, kWide, kAsBefore},   {kNarrow, kNarrow, kValue},
    };
    for (const auto& step : steps) {
        C_QuarnKelvaneClipboardData data;
        if (step.copied == kWide)
            data.content.wideText = u"\u5317\u4EAC";
        else
            data.content.text = "Anna";
        C_Buffer copied, fields;
        copied.WriteInt8(0);
        data.WriteNested(copied);
        fields.WriteInt8(0);
        if (step.copied)
            Ask(Commands().Ask(COM_OOB_QKC_FlushClipboard, kAsked, copied));
        const S_Event answer = Ask(Commands().Ask(step.asked, kAsked, fields));
        EXPECT_EQ(int{answer.GetAnswerRecord().ReadInt8Or(0)}, step.status) << &step - steps;
    }
}

// A server that sends both replaces what the narrow text can't hold.
TEST_F(Services, EachKindOfTextIsEnoughForTheClipboardAndTheWideOneCounts)
{
    const struct
    {
        const char* text;
        const char16_t* wideText;
        const char* pasted;
    } cases[] = {
        {"Anna", nullptr, "Anna"}, {nullptr, u"\u5317\u4EAC", "\u5317\u4EAC"}, {"??", u"\u5317\u4EAC", "\u5317\u4EAC"}};
    for (const auto& [text, wideText, pasted] : cases) {
        C_QuarnKelvaneClipboardData data;
        if (text)
            data.content.text = text;
        if (wideText)
            data.content.wideText = wideText;
        C_Buffer fields;
        fields.WriteInt8(0);
        data.WriteNested(fields);
        EXPECT_TRUE(Ask(Commands().Ask(COM_OOB_QKC_FlushClipboard, kAsked, fields)).IsAnswerTo(kAsked));
        EXPECT_EQ(Ask(Commands().PasteText(kAsked)).GetText(), pasted);
    }
}

TEST_F(Services, TextsAreForPaperOrAFile)
{
    std::vector<std::string> printed;
    platform::PrintSystem system{.printers = {{u"Office", true, 600, {21000, 29700}}}};
    bool isRefusing = false;
    system.print = [&](const platform::PrintRequest& request) {
        printed.push_back(Utf8FromWide(request.printer));
        return !isRefusing;
    };
    platform::SetPrintSystem(&system);
    EXPECT_EQ(Ask(Commands().Print(kAsked, "Hello", {.printer = "Office"})).GetText(), "Office");
    EXPECT_THAT(printed, ElementsAre("Office"));
    setenv("LETTERS", mFolder.c_str(), 1);
    for (const char* page : {"<h1>Hello</h1>", "<!DOCTYPE html><title>Letter</title><h1>Hello</h1>"}) {
        EXPECT_EQ(Try(Commands().Print(kAsked, page, {.printer = "Office", .file = "%LETTERS%/a.pdf"})), "done");
        EXPECT_THAT(ReadPdf(Path("a.pdf"), ""), StartsWith("Hello\n")) << page;
    }
    EXPECT_THAT(Try(Commands().Print(kAsked, "Hello", {.file = "%LETTERS%/none/a.pdf"})), Not("done"));
    Answers().Dialog(IDCANCEL);
    const S_Event cancelled = Ask(Commands().Print(kAsked, "Hello"));
    EXPECT_TRUE(!cancelled.IsDone(kAsked) && !cancelled.HasFailed(kAsked));
    isRefusing = true;
    Answers().Dialog(IDOK);
    EXPECT_THAT(Try(Commands().Print(kAsked, "Hello")), StartsWith("Printing to \"Office\" failed."));
    EXPECT_GT(std::filesystem::file_size(Path("a.pdf")), 500u);
    EXPECT_THAT(Ask(Commands().MakePdf(kAsked, {"{\\rtf1 one}", "two"})).GetText(), StartsWith("%PDF-"));
    platform::SetPrintSystem(nullptr);
}

TEST_F(Services, MailsTakeFilesAlong)
{
    MailServer mails({"220 hello", "250 AUTH LOGIN", "334 VXNlcm5hbWU6", "334 UGFzc3dvcmQ6", "235 ok", "250 ok",
                      "250 ok", "354 go on", "250 sent", "221 bye"});
    EXPECT_EQ(Try(Commands().SendMail(kAsked, {.to = "\"Łaska, Anna\" <anna@example.org>",
                                               .subject = "Order 17",
                                               .text = "It is on its way.",
                                               .files = {{"order.csv", "Tea;3"}, {"Łódź.csv", "Tea;3"}},
                                               .server = "127.0.0.1:" + std::to_string(mails.GetPort()),
                                               .from = "Łukas Müller <shop@example.org>",
                                               .user = "shop",
                                               .password = "secret"})),
              "done");
    for (const char* part :
         {"RCPT TO:<anna@example.org>", "To: =?utf-8?B?xYFhc2thLCBBbm5h?= <anna@example.org>",
          "From: =?utf-8?B?xYF1a2FzIE3DvGxsZXI=?= <shop@example.org>", "Order=2017",
          "filename=\"order.csv\"\r\n\r\nVGVhOzM=", "filename=\"=?utf-8?Q?=C5=81=C3=B3d=C5=BA.csv?=\"\r\n\r\nVGVhOzM="})
        EXPECT_THAT(mails.GetHeard(), HasSubstr(part));

    MailServer strict({"220 hello", "250 AUTH LOGIN", "334 VXNlcm5hbWU6", "334 UGFzc3dvcmQ6", "535 Ask for a new one"});
    Say(Commands().Setting("SMTP_PORT", std::to_string(strict.GetPort())));
    EXPECT_EQ(Try(Commands().SendMail(kAsked, {.to = "anna@example.org",
                                               .server = "127.0.0.1", // the port of the setting counts
                                               .from = "shop@example.org",
                                               .user = "shop",
                                               .password = "old"})),
              "The mail could not be sent.\nThe mail server does not accept the user name or the password.\n"
              "535 Ask for a new one");

    // Without a mail server, the mail opens in the user's own mail program.
    EXPECT_EQ(Try(Commands().SendMail(kAsked, {.to = "anna@example.org", .subject = "Order 18"})), "done");
    EXPECT_EQ(mStage.Programs().size(), 1u);
    EXPECT_EQ(Try(Commands().SendMail(kAsked, {.to = ""})), "The mail could not be sent.\nThere is no recipient");
}

TEST_F(Services, TheWebIsReadThroughTheClient)
{
    WebServer web([](const std::string& request) {
        return request.starts_with("GET /rates") ? WebServer::Answer("200 OK", std::string("a\0b", 3))
                                                 : WebServer::Answer("404 Not Found", "");
    });
    const S_Event rates = Ask(Commands().Download(kAsked, web.Url("/rates.csv")));
    EXPECT_TRUE(rates.IsDone(kAsked));
    EXPECT_EQ(rates.GetText(), std::string("a\0b", 3));
    EXPECT_EQ(Try(Commands().Download(kAsked, web.Url("/none"))),
              "The web server does not send this document: 404 Not Found");
    const S_Event missing = Ask(Commands().Download(kAsked, "http://localhost:1/"));
    EXPECT_TRUE(missing.HasFailed(kAsked));
    EXPECT_NE(missing.GetText(), "");
    Say(Commands().OpenDocument("https://example.org"));
    EXPECT_EQ(mStage.Programs().size(), 1u);
}

TEST_F(Services, DatabasesAreAsked)
{
    NeedPackage("libsqliteodbc");
    setenv("STOCK", mFolder.c_str(), 1);
    constexpr char kStock[] = "Driver=SQLite3;Database=%STOCK%/stock.db";
    const auto query = [&](const char* statement, std::vector<sample::Value> values = {}) {
        return Ask(Commands().Query(kAsked, kStock, statement, std::move(values)));
    };
    EXPECT_TRUE(query("create table people (name text, height double, born date)").IsDone(kAsked));
    EXPECT_TRUE(query("insert into people values (?, ?, '2020-02-01')", {"O'Neill; ž", 1.85}).IsDone(kAsked));
    EXPECT_TRUE(query("insert into people (name) values (?)", {""}).IsDone(kAsked));
    const sample::S_Found found = sample::GetFound(query("select * from people where height > ?", {1.5}));
    EXPECT_THAT(found.columns, ElementsAre("name", "height", "born"));
    EXPECT_THAT(found.rows, ElementsAre(ElementsAre("O'Neill; ž", "1.85", "2020-02-01")));
    EXPECT_THAT(sample::GetFound(query("select * from people where height is null")).rows,
                ElementsAre(ElementsAre("", "", "")));
    EXPECT_TRUE(query("create table pictures (code text, picture blob)").IsDone(kAsked));
    const std::string photo("\xFF\xD8\0\x80 photo", 10);
    EXPECT_TRUE(query("insert into pictures values (?, ?)", {17, photo}).IsDone(kAsked));
    EXPECT_TRUE(query("insert into pictures values (?, ?)", {18, sample::Bytes{"ASCII"}}).IsDone(kAsked));
    EXPECT_THAT(sample::GetFound(query("select code, picture, typeof(picture) from pictures where code = '17'")).rows,
                ElementsAre(ElementsAre("17", photo, "blob")));
    EXPECT_THAT(sample::GetFound(query("select picture, typeof(picture) from pictures where code > ?", {17})).rows,
                ElementsAre(ElementsAre("ASCII", "blob")));
    const char* const many = "with recursive k(i) as (select 1 union all select i + 1 from k where i < 1200) "
                             "select i from k";
    EXPECT_EQ(sample::GetFound(query(many)).rows.size(), 1200U);
    const int32_t packages = mServer->GetPackageCount();
    const std::string all = std::string(many).replace(std::string(many).rfind("select i"), std::string::npos,
                                                      "select picture from k, pictures");
    EXPECT_EQ(sample::GetFound(query(all.c_str())).rows.size(), 2400U);
    EXPECT_LT(mServer->GetPackageCount() - packages, 25) << "pictures come in blocks";
    EXPECT_THAT(query("select * from nobody").GetText(), HasSubstr("nobody"));
}

// Some drivers commit after each prepared statement, even after "begin".
TEST_F(Services, WhatATransactionChangedIsTakenBack)
{
    const PostgresServer postgres;
    const MariaServer maria;
    for (const std::string& database :
         {"Driver=SQLite3;Database=" + Path("club.db"), postgres.GetConnection(), maria.GetConnection()}) {
        const auto query = [&](const char* statement, std::vector<sample::Value> values = {}) {
            const S_Event answer = Ask(Commands().Query(kAsked, database, statement, std::move(values)));
            EXPECT_TRUE(answer.IsDone(kAsked)) << statement << ": " << answer.GetText();
            return sample::GetFound(answer).rows;
        };
        query("create table people (name varchar(20))");
        query("insert into people values ('Anna')");
        query("begin");
        query("insert into people values (?)", {"Bert"});
        query("delete from people where name = 'Anna'");
        query("rollback");
        EXPECT_THAT(query("select name from people"), ElementsAre(ElementsAre("Anna"))) << database;
        query("begin");
        for (const char* statement : {"selec 1", "rollback"}) // PostgreSQL's driver takes all back after the first one
            Ask(Commands().Query(kAsked, database, statement));
        for (const char* name : {"Carl", "Dora", "Emil"})
            query("insert into people values (?)", {name});
        EXPECT_EQ(query("select name from people").size(), 4u) << database;
    }
}

TEST_F(Services, ProgramsAreStarted)
{
    platform::SetProgramStarter({}); // from here on, programs are really started
    EXPECT_EQ(Try(Commands().RunProgram(kAsked, "touch " + Path("touched"))), "done");
    EXPECT_TRUE(std::filesystem::exists(Path("touched")));
    EXPECT_EQ(Try(Commands().StartProgram(kAsked, "no-such-program")), "The program cannot be started.");
}

} // namespace services_test
