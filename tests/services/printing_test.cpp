// Texts are printed into PDF files, which the tests read.
#include "tests/pdf_text.h"

#include "services/printing/document_printing.h"
#include "services/printing/print_dialog.h"
#include "services/printing/text_printing.h"

#include "base/process/client_settings.h"
#include "base/process/message_box.h"

#include "platform/controls/combo_box.h"
#include "platform/draw/metafile.h"
#include "platform/framework/frame.h"
#include "platform/framework/thread.h"
#include "platform/print/printers.h"
#include "platform/system/whole_file.h"
#include "platform/testing/answers.h"
#include "platform/testing/captions.h"
#include "platform/testing/screen.h"
#include "platform/testing/stage.h"
#include "platform/window/thread_queue.h"

#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <unistd.h>

using namespace client;
using ::testing::AllOf;
using ::testing::ElementsAre;
using ::testing::HasSubstr;

namespace {

// Prints plain texts, rich texts, web pages and drawings without a real printer, and checks the
// PDF files and requests that result. The fixture installs its own PrintSystem with two printers,
// whose callback notes each request as a line of text and keeps the text and title of the latest.
// A job goes to a printer by name or into its outputFile; where a user would choose, the test
// prepares the dialog's answer before the call. Printing is over when the call returns, so the
// results are checked straight after it. Some tests replace the callback or the lists of papers
// and trays.
class Printing : public ::testing::Test
{
protected:
    Printing()
    {
        // Sizes are in hundredths of a millimetre, so 21000 by 29700 is A4. Lab is the one that
        // the dialog offers first when the job names no known printer.
        mSystem.printers = {{u"Office", false, 600, {21000, 29700}}, {u"Lab", true, 300, {21000, 29700}}};
        mSystem.print = [this](const PrintRequest& request) {
            const std::string pages = std::to_string(request.firstPage) + "-" + std::to_string(request.lastPage);
            // Gives lines like "Office 1-2 from 7"; " twice" is added for exactly two copies.
            mPrinted.push_back(
                C_StringU(std::u16string_view(request.printer)).ToStringA().GetText() +
                (" " + pages + " from " + std::to_string(request.source) + (request.copies == 2 ? " twice" : "")));
            // A later request overwrites the text, so a job of several requests leaves that of its
            // last one.
            mText = ReadPdf(request.file);
            mTitle = request.title;
            return true;
        };
        SetPrintSystem(&mSystem);
        mWindow.CreateEx(0, nullptr, u"Desk", WS_POPUP | WS_VISIBLE, 0, 0, 400, 300, 0, 0);
    }
    ~Printing() override
    {
        // The print system was handed over by pointer, so it has to be taken away before mSystem
        // ends.
        SetPrintSystem(nullptr);
        mWindow.DestroyWindow();
        std::filesystem::remove(mFile);
    }

    // Several users may run the tests at the same time.
    const std::string mName = "print test " + std::to_string(getpid()) + ".pdf";
    const std::string mFile = "/tmp/" + mName;
    // Built from mFile, and that from mName, so the three have to stay in this order. Widening
    // byte by byte is enough for a path in ASCII.
    const C_StringU mOutput{std::u16string_view(std::u16string(mFile.begin(), mFile.end()))};
    struct Window : CFrameWnd
    {
        // CFrameWnd deletes itself here by default, but this window is a member of the fixture.
        void PostNcDestroy() override {}
    };

    TestStage mStage;
    CWinApp mApplication;
    Window mWindow;
    PrintSystem mSystem;
    std::vector<std::string> mPrinted;
    std::string mText;
    std::u16string mTitle;
};

TEST_F(Printing, EverybodyCanReadTheChoiceOfAPrinter)
{
    ExpectReadableInAllLanguages("print", [this] {
        S_PrintChoice choice;
        ChoosePrinter(mWindow.m_hWnd, choice);
    });
}

TEST_F(Printing, LinesAreWrappedAtBlanksAndContinueOnTheNextPage)
{
    std::u16string text = u"a\tb \r\n\u20AC \u03A9 \u201Equoted\u201C\n";
    // A line holds 82 characters: 16 words take 79, and a seventeenth would need 84.
    for (int i = 0; i < 30; ++i)
        text += u"word ";
    text += u'\n';
    // Without a blank there is nowhere to wrap, so the line is cut after 82 characters.
    text.append(100, u'x');
    // Pushes the last line onto the second page.
    for (int i = 0; i < 60; ++i)
        text += u"\n";
    S_PrintJob job{.outputFile = mOutput};
    EXPECT_TRUE(PrintPlainText(job, C_StringU(std::u16string_view(text + u"last\n \t\n")), 0));
    // A job with an output file gets this name in place of a printer's.
    EXPECT_EQ(job.printer, u"PDF");
    const std::string pages = ReadPdf(mFile, "-nopgbrk -layout -x 0 -y 0 -W 600 -H 850");
    // The tab leads to column 8, which leaves seven blanks behind the "a".
    EXPECT_THAT(pages, ::testing::HasSubstr("a       b\n"));
    EXPECT_THAT(pages, ::testing::HasSubstr("€ Ω „quoted“\n"));
    const std::string words = "word word word word word word word word word word word word word word word word";
    EXPECT_THAT(pages, ::testing::HasSubstr(words + "\n"));
    EXPECT_THAT(pages, ::testing::HasSubstr(std::string(82, 'x') + "\n"));
    EXPECT_EQ(ReadPdf(mFile, "-f 2 -l 2"), "last\n\n\f");
}

TEST_F(Printing, DocumentsKeepTheirLookAndTheirTexts)
{
    S_PrintJob job{.outputFile = mOutput};
    EXPECT_TRUE(
        PrintRichText(job,
                      "{\\rtf1\\ansi{\\fonttbl{\\f0 Arial;}}\\paperw8391\\paperh11906\\margl500\\margt500\\fs24 "
                      "Dear \\b Anna\\b0 , \\u8364? 5\\par\\ul under\\ulnone\\page second}",
                      0));
    EXPECT_EQ(ReadPdf(mFile, "-f 1 -l 1"), "Dear Anna, € 5\nunder\n\n\f");
    EXPECT_EQ(ReadPdf(mFile, "-f 2 -l 2"), "second\n\n\f");
}

// Drawings stay as sharp as they are.
TEST_F(Printing, PhotosArePackedAsSuch)
{
    constexpr char kHex[] = "0123456789abcdef";
    for (const bool isPhoto : {true, false}) {
        std::string letter = "{\\rtf1{\\pict\\dibitmap0\\picw100\\pich100\\picwgoal3000\\pichgoal3000 "
                             "28000000640000006400000001001800" +
                             std::string(48, '0');
        // 100 by 100 dots of three bytes make the 30000 bytes, written as two hex digits each.
        for (uint32_t byte = 0, dice = 1; byte < 30000; ++byte) {
            // Pseudo-random numbers with a fixed start, so the noise is the same in each run.
            dice = dice * 1103515245 + 12345;
            // Noise stands for a photo. The drawing has bands of 3000 bytes, ten rows each,
            // alternately 0 and 255.
            const uint32_t value = isPhoto ? dice >> 24 : byte / 3000 % 2 * 255;
            letter += {kHex[value >> 4], kHex[value & 15]};
        }
        S_PrintJob job{.outputFile = mOutput};
        EXPECT_TRUE(PrintRichText(job, C_StringA(letter + "}\\par}"), 0));
        const std::string pictures = OutputOf("pdfimages -list '" + mFile + "'");
        EXPECT_EQ(pictures.find("jpeg") != std::string::npos, isPhoto) << pictures;
    }
}

TEST_F(Printing, DrawingsGoOnOnFurtherPages)
{
    ENHMETAHEADER header;
    header.rclBounds = {0, 0, 420, 100};
    // 420 mm is twice the 210 mm of the printer's paper.
    header.rclFrame = {0, 0, 42000, 10000}; // two sheets side by side
    std::string bytes(reinterpret_cast<const char*>(&header), sizeof header);
    // The second number of a record is its length in bytes: 24 for six numbers, 20 for five.
    for (const int32_t word : {43, 24, 10, 10, 400, 90, 14, 20, 0, 0, 20}) // a rectangle, and the end of the file
        bytes.append(reinterpret_cast<const char*>(&word), 4);
    // The view carries the length, which matters because the bytes contain zeros.
    const C_StringA drawing{std::string_view(bytes)};
    S_PrintJob job{.printer = u"Office"};
    EXPECT_TRUE(PrintMetafile(job, drawing, 0));
    EXPECT_THAT(mPrinted, ElementsAre("Office 1-2 from 7"));
    // Row 1 of 1 and column 2 of 2.
    EXPECT_THAT(mText, ::testing::HasSubstr("1/1 : 2/2"));
    EXPECT_EQ(mTitle, u"Quarn.Kelvane EMF printout");

    // Without a frame the bounds decide. The same two pages mean that they come to more than 210
    // mm.
    header.rclFrame = {};
    header.rclBounds = {0, 0, 1000, 100}; // in dots of the screen
    std::string frameless = bytes;
    frameless.replace(0, sizeof header, reinterpret_cast<const char*>(&header), sizeof header);
    EXPECT_TRUE(PrintMetafile(job, C_StringA(std::string_view(frameless)), 0));
    EXPECT_EQ(mPrinted.back(), "Office 1-2 from 7") << "some programs write only the size on the screen";

    // Writes a header with another frame over a copy of the bytes, so the drawing itself stays the
    // same.
    const auto print = [&](LONG width, LONG height) {
        header.rclFrame = {0, 0, width, height};
        std::string other = bytes;
        other.replace(0, sizeof header, reinterpret_cast<const char*>(&header), sizeof header);
        EXPECT_TRUE(PrintMetafile(job, C_StringA(std::string_view(other)), 0));
    };
    // 420 by 590 mm need two by two sheets of A4.
    print(42000, 59000);
    const size_t places[] = {mText.find("1/2 : 1/2"), mText.find("1/2 : 2/2"), mText.find("2/2 : 1/2")};
    EXPECT_TRUE(std::ranges::is_sorted(places)) << "row by row: " << mText;
    print(10000, 10000);
    EXPECT_EQ(mText.find("1/1"), std::string::npos) << "a single sheet needs no number";

    EXPECT_FALSE(PrintMetafile(job, "no drawing", 0));
    // Unlike a plain text, a drawing opens no dialog for an unknown printer, even if there is a
    // window.
    job.printer = u"Unknown";
    EXPECT_FALSE(PrintMetafile(job, drawing, mWindow.m_hWnd)) << "nobody is asked";
    EXPECT_FALSE(job.failure.IsEmpty()) << "but the server hears of it";
}

TEST_F(Printing, PagesComeFromTheTraysThatTheServerNames)
{
    std::u16string text;
    for (int i = 0; i < 150; ++i)
        text += u"line\n";
    // The name is found in any case and replaced by the printer's own spelling. Page 1 wants
    // another tray than the rest, so the three pages go out as two requests.
    S_PrintJob job{.printer = u"OFFICE", .firstPageBin = 3, .otherPagesBin = 0};
    EXPECT_TRUE(PrintPlainText(job, C_StringU(std::u16string_view(text)), 0));
    EXPECT_EQ(job.printer, u"Office");
    EXPECT_THAT(mPrinted, ElementsAre("Office 1-1 from 3", "Office 2-3 from 7"));
    // 0, 16 and the negative number lead to 7, while 15 and 260 pass unchanged. 0x18000 gives the
    // second argument.
    const int32_t sources[][2] = {{0, 7}, {16, 7}, {-5, 7}, {15, 15}, {260, 260}, {0x18000, 99}};
    for (const auto& [bin, source] : sources)
        EXPECT_EQ(GetPaperSource(bin, 99), source) << bin;
}

TEST_F(Printing, DocumentsComeOnTheirPaperAndFromTheirTrays)
{
    std::vector<std::string> sheets;
    mSystem.printers[1].papers = {{u"A4", {21000, 29700}}, {u"A5", {14800, 21000}}};
    // A document names a tray by its number, the request by its keyword: 260 becomes "tray-9".
    mSystem.printers[1].trays = {{u"Upper", 1, "top"}, {u"Paper with a head", 260, "tray-9"}};
    mSystem.print = [&](const PrintRequest& request) {
        sheets.push_back(std::to_string(request.paper.cx) + " " + request.tray);
        return true;
    };
    // Sizes are in twentieths of a point: 8391 of them are 14800 hundredths of a millimetre, the
    // width of A5. \binfsxn is the tray of the first page, \binsxn that of the others.
    constexpr char kLetter[] = "{\\rtf1\\sectd\\pgwsxn8391\\pghsxn11906\\binfsxn260\\binsxn1 a\\page b\\par}";
    S_PrintJob job{.printer = u"Lab"};
    EXPECT_TRUE(PrintRichText(job, kLetter, 0));
    EXPECT_THAT(sheets, ElementsAre("14800 tray-9", "14800 top"));

    sheets.clear();
    job = {};
    Answers().Dialog([](HWND dialog) {
        EXPECT_EQ(SendDlgItemMessage(dialog, kPaperList, CB_GETCURSEL, 0, 0), 1) << "that of the document";
        // Another entry stands before the trays, so 2 is the second tray, the one that the
        // document wants for its first page.
        EXPECT_EQ(SendDlgItemMessage(dialog, kTrayList, CB_GETCURSEL, 0, 0), 2);
        SendDlgItemMessage(dialog, kPaperList, CB_SETCURSEL, 0, 0);
        SendDlgItemMessage(dialog, kTrayList, CB_SETCURSEL, 1, 0);
        SendMessage(GetDlgItem(dialog, kAcross), BM_CLICK, 0, 0);
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    EXPECT_TRUE(PrintRichText(job, kLetter, mWindow.m_hWnd));
    // The user's tray holds for both pages, so they go out as one request.
    EXPECT_THAT(sheets, ElementsAre("21000 top"));
    EXPECT_TRUE(job.paper.isLandscape);
    EXPECT_EQ(job.paper.tray, 1) << "to be offered the next time";

    sheets.clear();
    job = {};
    Answers().Dialog([](HWND dialog) {
        SendDlgItemMessage(dialog, kPaperList, CB_SETCURSEL, 1, 0);
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    EXPECT_TRUE(PrintHtml(job, "<p>a page of the web</p>", mWindow.m_hWnd));
    // A web page brings no tray of its own, and none was chosen, so the request has none.
    EXPECT_THAT(sheets, ElementsAre("14800 "));

    sheets.clear();
    // This is a place in the dialog's list, like the job.paper.tray that the choice above left
    // behind.
    job = {.formerTray = 1};
    Answers().Dialog(IDOK);
    EXPECT_TRUE(PrintHtml(job, "<p>the next page</p>", mWindow.m_hWnd));
    EXPECT_THAT(sheets, ElementsAre("21000 top")) << "the tray of the last time";

    sheets.clear();
    job = {};
    // The printer no longer lists the A5 of the document, which the dialog then offers as an extra
    // entry.
    mSystem.printers[1].papers = {{u"A4", {21000, 29700}}};
    Answers().Dialog([](HWND dialog) {
        EXPECT_EQ(SendDlgItemMessage(dialog, kPaperList, CB_GETCURSEL, 0, 0), 1) << "behind those of the printer";
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    EXPECT_TRUE(PrintRichText(job, kLetter, mWindow.m_hWnd));
    sheets.clear();
    job = {.printer = u"Lab"};
    // Text that is not RTF fails without a request, instead of being printed as it stands.
    EXPECT_FALSE(PrintRichText(job, "<p>a page of the web</p>", 0));
    EXPECT_TRUE(sheets.empty());
}

TEST_F(Printing, PagesLieAsTheirSectionsDo)
{
    mSystem.printers[1].papers = {{u"A4", {21000, 29700}}, {u"A5", {14800, 21000}}};
    std::string sizes;
    mSystem.print = [&](const PrintRequest& request) {
        // Gives one line per page, in points with the decimals cut off: an upright A5 is 419x595.
        sizes += OutputOf("pdfinfo -l 9 '" + request.file +
                          "' | sed -nE 's/^Page.* size: *([0-9]+)[0-9.]* x ([0-9]+).*/\\1x\\2/p'");
        return true;
    };
    constexpr char kA5[] = "{\\rtf1\\sectd\\pgwsxn8391\\pghsxn11906 upright\\sect"
                           "\\sectd\\lndscpsxn\\pgwsxn11906\\pghsxn8391 across\\par}";
    S_PrintJob job{.printer = u"Lab"};
    EXPECT_TRUE(PrintRichText(job, kA5, 0));
    EXPECT_EQ(sizes, "419x595\n595x419\n");

    const auto choose = [](WPARAM paper) {
        // The number is copied into the answer, which runs after this function has returned.
        return [paper](HWND dialog) {
            SendDlgItemMessage(dialog, kPaperList, CB_SETCURSEL, paper, 0);
            SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
        };
    };
    sizes.clear();
    job = {};
    Answers().Dialog(choose(0));
    // Both sections have the same paper, once upright and once across, so the chosen A4 replaces
    // it in both and their directions stay.
    EXPECT_TRUE(PrintRichText(job, kA5, mWindow.m_hWnd));
    EXPECT_EQ(sizes, "595x841\n841x595\n") << "also on the paper that the user chose";

    sizes.clear();
    job = {};
    Answers().Dialog(choose(0));
    // These sections differ in size, so the one paper that was chosen is not applied to them.
    EXPECT_TRUE(PrintRichText(job,
                              "{\\rtf1\\sectd\\pgwsxn8391\\pghsxn11906 small\\sect"
                              "\\sectd\\pgwsxn11906\\pghsxn16838 large\\par}",
                              mWindow.m_hWnd));
    EXPECT_TRUE(sizes.starts_with("419x595\n595x841\n")) << "sizes that differ stay, but not in " << sizes;

    sizes.clear();
    job = {};
    Answers().Dialog(choose(1));
    EXPECT_TRUE(PrintPlainText(job, "Hello", mWindow.m_hWnd));
    EXPECT_EQ(sizes, "419x595\n") << "plain texts are laid out for it, too";
}

TEST_F(Printing, AFailureIsToldAndACancelledPrintIsNot)
{
    std::vector<std::u16string> told;
    // The handler refers to the local list, so the former one has to be put back at the end.
    const MessageHandler former = SetMessageHandler([&](HWND, const C_StringU& text, const C_StringU&, UINT) {
        told.emplace_back(text.GetView());
        return IDOK;
    });
    mSystem.print = [this](const PrintRequest&) {
        EXPECT_FALSE(IsWindowEnabled(mWindow.m_hWnd)) << "the document must not change meanwhile";
        // This is how a print system reports a failure.
        return false;
    };
    S_PrintJob job{.printer = u"Office"};
    EXPECT_FALSE(PrintPlainText(job, "Hello", mWindow.m_hWnd));
    // Stops the test if nothing was told, as the next line reads the first entry.
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(told[0], u"Printing to \"Office\" failed.");
    EXPECT_EQ(job.failure, told[0].c_str());

    // Neither print has a window, but both failures reach the handler all the same.
    S_PrintJob unwritable{.outputFile = u"/no such folder/a.pdf"}, gone{.printer = u"Attic"};
    EXPECT_FALSE(PrintPlainText(unwritable, "Hello", 0));
    EXPECT_FALSE(PrintPlainText(gone, "Hello", 0)) << "there is no window in which to choose another printer";
    EXPECT_EQ(told.size(), 3u);

    job = {};
    Answers().Dialog(IDCANCEL);
    EXPECT_FALSE(PrintPlainText(job, "Hello", mWindow.m_hWnd));
    // Both a cancelled and a failed print return false; the empty text tells a caller which of
    // them it was.
    EXPECT_TRUE(job.failure.IsEmpty());
    EXPECT_EQ(told.size(), 3u);
    SetMessageHandler(former);
}

// The dialog that shows the pages can open while the user is writing.
TEST_F(Printing, OnlyEscapeEndsItAndThenNothingIsPrintedOrReplaced)
{
    std::string text;
    for (int line = 0; line < 200; ++line)
        text += "line\n";
    for (const WORD key : {VK_SPACE, VK_RETURN, VK_ESCAPE})
        for (S_PrintJob job : {S_PrintJob{.printer = u"Office"}, S_PrintJob{.outputFile = mOutput}}) {
            const bool isEnded = key == VK_ESCAPE;
            mPrinted.clear();
            // Something to lose: "old" stays unless the job writes its file.
            std::ofstream(mFile) << "old";
            // The key waits in the queue before printing starts, as if it were typed just when the
            // dialog opens.
            for (const bool down : {true, false})
                platform::DisplayInput().OnKey(key, down, {}, false);
            EXPECT_EQ(PrintPlainText(job, text.c_str(), mWindow.m_hWnd), !isEnded) << key;
            // A job into a file makes no request, so the list is empty there even after a success.
            // The next check is the reverse: a job for the printer leaves the old file alone.
            EXPECT_EQ(mPrinted.empty(), isEnded || !job.outputFile.IsEmpty()) << key;
            EXPECT_EQ(platform::RealFileContent(mFile) == "old", isEnded || job.outputFile.IsEmpty()) << key;
        }
}

TEST_F(Printing, PapersHaveTheNamesThatTheUserKnows)
{
    const struct
    {
        const char* keyword;
        SIZE size;
        const char16_t* name;
    } papers[] = {
        {"iso_a4_210x297mm", {21000, 29700}, u"A4"},
        {"na_number-10_4.125x9.5in", {10478, 24130}, u"Number 10"},
        {"jis_b5_182x257mm", {18200, 25700}, u"JIS B5"},
        {"custom_68.79x95.25mm_68.79x95.25mm", {6879, 9525}, u"69 x 95 mm"},
        {"", {20990, 29704}, u"210 x 297 mm"},
    };
    // An inch has 2540 units, so 4.125 inches are 10477.5, rounded to 10478. Without a keyword the
    // name is the size in whole millimetres, even where it is as close to A4 as in the last case.
    for (const auto& paper : papers)
        EXPECT_EQ(NameOfPaper(paper.keyword, paper.size), paper.name);
}

TEST_F(Printing, TheUserChoosesPrinterPagesOrAFile)
{
    std::u16string text;
    for (int i = 1; i <= 150; ++i)
        text += u"line\n";
    const C_MultiString lines = C_StringU(std::u16string_view(text + u"end"));
    // Win2PDF is neither of the two printers, so somebody has to choose. The second job is a copy,
    // because a call can change its job.
    S_PrintJob job{.printer = u"Win2PDF"}, document = job;
    EXPECT_FALSE(PrintPlainText(job, lines, 0)) << "nobody to ask";
    EXPECT_FALSE(PrintRichText(document, "{\\rtf1 line}", mWindow.m_hWnd)) << "nobody is asked about documents";

    Answers().Dialog([](HWND dialog) {
        // CheckDlgButton changes one button and not the others of its group, so the former choice
        // has to be cleared as well.
        CheckDlgButton(dialog, kAllPages, FALSE);
        CheckDlgButton(dialog, kSomePages, TRUE);
        SetDlgItemText(dialog, kFromPage, u"3");
        SetDlgItemText(dialog, kCopies, u"2");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    EXPECT_TRUE(PrintPlainText(job, lines, mWindow.m_hWnd));
    EXPECT_EQ(job.printer, u"Lab");
    // The file holds just the chosen page, so page 3 of the text counts as 1-1.
    EXPECT_THAT(mPrinted, ElementsAre("Lab 1-1 from 7 twice"));
    EXPECT_EQ(job.copies, 2);
    EXPECT_TRUE(mText.ends_with("end\n\f"));

    job = {.firstPageBin = 3};
    Answers().Dialog([](HWND dialog) {
        CheckDlgButton(dialog, kAllPages, FALSE);
        CheckDlgButton(dialog, kSomePages, TRUE);
        SetDlgItemText(dialog, kFromPage, u"3");
        SetDlgItemText(dialog, kToPage, u"2");
        SetDlgItemText(dialog, kCopies, u"5000");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    EXPECT_TRUE(PrintPlainText(job, lines, mWindow.m_hWnd));
    EXPECT_EQ(job.copies, 999) << "a limit for slips of the finger";
    EXPECT_EQ(mPrinted.back(), "Lab 1-2 from 7") << "from 3 to 2 means from 2 to 3, without the first page's paper";

    job = {};
    // The file dialog is answered with a path in the Windows manner, which leads to mFile under
    // /tmp.
    Answers().File(u"C:\\tmp\\" + std::u16string(mName.begin(), mName.end())).Dialog([](HWND dialog) {
        CheckDlgButton(dialog, kIntoFile, TRUE);
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    EXPECT_TRUE(PrintPlainText(job, "Hello", mWindow.m_hWnd));
    EXPECT_EQ(ReadPdf(mFile), "Hello\n\f");
    ASSERT_EQ(Answers().Files().size(), 1u);
    EXPECT_TRUE(Answers().Files()[0].flags & OFN_OVERWRITEPROMPT);
    // The window is disabled during a print and has to be usable again afterwards.
    EXPECT_TRUE(IsWindowEnabled(mWindow.m_hWnd));

    job = {};
    Answers().Dialog(IDCANCEL);
    EXPECT_FALSE(PrintPlainText(job, lines, mWindow.m_hWnd));
}

TEST_F(Printing, AnotherPrinterGetsThePaperThatWasChosenBefore)
{
    S_PrintChoice choice{.printers = mSystem.printers};
    // Changes the copy in the choice, not the printers of mSystem.
    choice.printers[1].trays = {{u"Upper", 7}, {u"Lower", 8}};
    Answers().Dialog([](HWND dialog) {
        const auto choose = [dialog](int list, const char16_t* entry) {
            // The -1 makes the search begin at the top of the list.
            const LRESULT index =
                SendDlgItemMessage(dialog, list, CB_FINDSTRINGEXACT, WPARAM(-1), reinterpret_cast<LPARAM>(entry));
            SendDlgItemMessage(dialog, list, CB_SETCURSEL, static_cast<WPARAM>(index), 0);
            // CB_SETCURSEL sends no notification, so without this the dialog would not learn of
            // the change.
            SendMessage(dialog, WM_COMMAND, MAKEWPARAM(static_cast<unsigned>(list), CBN_SELCHANGE),
                        GetDlgItem(dialog, list));
        };
        choose(kPaperList, u"A5");
        choose(kTrayList, u"Lower");
        choose(kPrinterList, u"Office");
        // Back at Lab, its tray must be chosen again, although Office was selected in between.
        choose(kPrinterList, u"Lab");
        EXPECT_EQ(SendDlgItemMessage(dialog, kTrayList, CB_GETCURSEL, 0, 0), 2) << "the other one has no trays";
        choose(kPrinterList, u"Office");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    EXPECT_TRUE(ChoosePrinter(mWindow.m_hWnd, choice));
    EXPECT_EQ(choice.printer, u"Office");
    // The A5 chosen while Lab was selected is kept through the three changes of the printer.
    EXPECT_EQ(choice.paper.size.cx, 14800);
}

// The tests read the properties with `pdfinfo`.
TEST_F(Printing, FilesForArchivesSayWhatTheyAre)
{
    constexpr char kLetter[] = "{\\rtf1{\\fonttbl{\\f0 Arial;}}\\f0\\outlinelevel0 Offer\\par\\pard "
                               "{\\field{\\*\\fldinst HYPERLINK \"https://example.com\"}{\\fldrslt more}}}";
    const struct
    {
        // A pointer to the member lets the loop switch on a different setting in each case.
        S_ClientSettings::Number S_ClientSettings::*setting;
        const char* part; // the part of the PDF/A standard
        const char* tagged;
    } cases[] = {
        {&S_ClientSettings::pdfA1b, "<pdfaid:part>1<", "Tagged:          no"},
        {&S_ClientSettings::pdfA3a, "<pdfaid:part>3<", "Tagged:          yes"},
    };
    for (const auto& c : cases) {
        g_ClientSettings.*c.setting = 1;
        C_MultiStringList documents;
        // One document of each kind, rich text, plain text and a web page, to be joined into one
        // file.
        documents.Add(C_MultiString(C_StringA(kLetter)));
        documents.Add(C_MultiString(C_StringU(u"plain \u03A9")));
        documents.Add(C_MultiString(C_StringA("<html><h1>Terms</h1>")));
        const C_StringA file = RtfListToPdf(documents);
        // Switched off at once, so that neither the next case nor a later test inherits it.
        g_ClientSettings.*c.setting = 0;
        std::ofstream(mFile, std::ios::binary) << file.GetView();
        EXPECT_THAT(ReadPdf(mFile), AllOf(HasSubstr("Offer"), HasSubstr("more"), HasSubstr("plain \xCE\xA9"),
                                          HasSubstr("Terms"), Not(HasSubstr("<h1>"))));
        const std::string path = " '" + mFile + "'";
        // Three views of the file: its properties with the tags, its metadata with the part of the
        // standard, and its links.
        const std::string info =
            OutputOf("pdfinfo" + path) + OutputOf("pdfinfo -meta" + path) + OutputOf("pdfinfo -url" + path);
        EXPECT_THAT(info, AllOf(HasSubstr(c.part), HasSubstr(c.tagged), HasSubstr("https://example.com"))) << info;
    }
}

} // namespace
