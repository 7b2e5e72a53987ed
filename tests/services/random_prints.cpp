// Random documents are printed, while a random user chooses printers and pages. What the printers get is compared with
// an earlier run.
#include "tests/pdf_text.h"
#include "tests/random_hand.h"

#include "services/printing/document_printing.h"
#include "services/printing/text_printing.h"

#include "platform/framework/frame.h"
#include "platform/framework/thread.h"
#include "platform/print/printers.h"
#include "platform/system/paths.h"
#include "platform/testing/answers.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <unistd.h>

namespace client {
namespace {

// Joins randomly picked pieces, as many as the hand draws first; with none the document is empty.
std::string MakeDocument(RandomHand& hand, const char* pieces)
{
    std::string text;
    for (int count = hand.UpTo(12); count > 0; --count)
        text += hand.Word(pieces);
    return text;
}

// Prints one of the kinds of documents.
bool PrintSomething(RandomHand& hand, S_PrintJob& job, HWND owner)
{
    switch (hand.UpTo(3)) {
    case 0: {
        const std::string text = MakeDocument(hand, "one two |\n|\n\n\n\n\n\n\n\n\n\n|\ttab|Gr\u00FC\u00DFe |  \n|"
                                                    "a very long line that does not fit between the margins of paper |"
                                                    "\f");
        return PrintPlainText(job, C_MultiString(C_StringU(WideFromUtf8(text))), owner);
    }
    case 1: {
        // Each piece closes the braces it opens, so the group around them stays balanced whatever
        // is drawn.
        const std::string text =
            "{\\rtf1 " +
            MakeDocument(hand, "one two |\\par |{\\b fat} |\\page |\\sect |{\\header Head}|\\qc centred |") + "}";
        return PrintRichText(job, C_StringA(text.c_str()), owner, hand.OneIn(2) ? "{\\rtf1 selected}" : "");
    }
    default: {
        const std::string text = MakeDocument(hand, "<p>one two</p>|<h1>Head</h1>|<b>fat</b>|<hr>|<ul><li>item</ul>|"
                                                    "<a href='http://a.example'>link</a>");
        return PrintHtml(job, C_StringA(text.c_str()), owner);
    }
    }
}

// Sets up printers, dialogs and a window for one seed, prints one document and returns the story
// of what was asked, what was printed and what the job looked like afterwards.
std::string PrintOnce(uint32_t seed, const std::string& folder)
{
    const TestStage stage(true);
    Answers().LetBoxesAppear();
    RandomHand hand(seed);
    PrintSystem printers;
    // The sizes are in hundredths of a millimetre: 21000 by 29700 is A4, 210 by 297 mm.
    const SIZE letter{21590, 27940}, large{21000, 29700}, small{14800, 21000};
    // Office comes with two papers and a tray, while Lab has a name, a resolution and a paper size
    // but neither list, so jobs also meet a printer with little to choose from.
    printers.printers = {{u"Office", true, 600, large, {{u"A4", large}, {u"A5", small}}, {{u"Top", 1, "top"}}},
                         {u"Lab", false, 300, letter}};
    // Stands in for the printers: tells each request and the letters of its file, then reports
    // failure for one in eight. That draw comes from the same hand, so a change in the number of
    // requests also shifts later choices.
    printers.print = [&hand](const PrintRequest& request) {
        hand.Tell(Utf8FromWide(request.printer + u": " + request.title) + ' ' + std::to_string(request.firstPage) +
                  '-' + std::to_string(request.lastPage) + " source " + std::to_string(request.source) + request.tray +
                  ' ' + std::to_string(request.copies) + (request.collates ? " collated " : " copies ") +
                  std::to_string(request.paper.cx) + 'x' + std::to_string(request.paper.cy));
        // The letters of each page. How they stand together is another program's guess.
        std::string letters = ReadPdf(request.file, "-raw -f " + std::to_string(request.firstPage));
        // Only blanks and line breaks are removed. Other characters, such as form feeds, stay in
        // the story.
        std::erase_if(letters, [](char c) { return c == ' ' || c == '\n'; });
        hand.Tell(letters);
        return !hand.OneIn(8);
    };
    SetPrintSystem(&printers);
    // The dialogs show paths on T:, so the story does not depend on the folder, whose name changes
    // with the process number.
    SetDrive('T', folder);
    const auto file = [&hand](FileQuestion& question) {
        hand.Tell("  file " + Utf8FromWide(question.path + u' ' + question.filter));
        // The second path lies in a folder that is not created here, so saving to it can fail. A
        // path is set even if the answer is then Cancel.
        question.path = hand.One({u"T:\\printed.pdf", u"T:\\none\\printed.pdf"});
        return hand.OneIn(4) ? Choice::Cancel : Choice::Accept;
    };
    SetChoiceHooks({file, [](auto&) { return Choice::Cancel; }, {}, {}});
    CWinApp application;
    struct Window : CFrameWnd
    {
        // The window lives on the stack, but the frame's own version of this method deletes the
        // object. Without this override, destroying the window would free memory that was never
        // allocated.
        void PostNcDestroy() override {}
    } window;
    window.CreateEx(0, nullptr, u"Desk", WS_POPUP | WS_VISIBLE, 0, 0, 400, 300, 0, 0);
    hand.StayInLoops();
    hand.BeginStep();

    S_PrintJob job;
    // The empty name is listed twice to make it more likely. "lab" differs from the printer's name
    // in case, and "None" is no printer at all.
    job.printer = hand.One({u"", u"", u"Office", u"lab", u"None"});
    job.formerPrinter = hand.One({u"", u"Lab"});
    job.mustFindPrinter = hand.OneIn(4);
    job.title = u"Letter";
    job.firstPageBin = hand.One({0, 1, 7, 15, 16, 256, 0x8000});
    job.otherPagesBin = hand.One({0, 1, 2, 0x8000});
    job.paper = {hand.One({SIZE{}, small}), hand.OneIn(3), hand.One({kAutomaticSource, 1})};
    job.copies = hand.Between(1, 3);
    // The count is three whatever the document holds, so it may disagree with the real number of
    // pages.
    if (hand.OneIn(2))
        job.countPages = [] { return 3; };
    const bool isPrinted = PrintSomething(hand, job, hand.OneIn(5) ? 0 : window.m_hWnd);
    // Printing gets the job by reference, so these values show what it changed. Of the paper size
    // just the width is told: 14800 for the small one.
    hand.Tell((isPrinted ? "printed " : "not printed ") + Utf8FromWide(job.printer.GetView()) + '|' +
              Utf8FromWide(job.failure.GetView()) + ' ' + std::to_string(job.copies) +
              (job.onlySelection ? " selection " : " all ") + std::to_string(job.paper.size.cx) +
              (job.hasChosenPaper ? " chosen" : ""));
    Screen().DropSteps();
    window.DestroyWindow();
    // The print system is a local variable whose callback refers to hand, so the pointer must be
    // withdrawn before both go out of scope.
    SetPrintSystem(nullptr);
    return hand.GetStory();
}

TEST(RandomPrints, GiveThePrintersTheSamePages)
{
    const std::string folder = testing::TempDir() + "random_prints_" + std::to_string(getpid());
    std::filesystem::create_directories(folder);
    // Each seed has an outcome of its own, so a difference names the seed that repeats it.
    for (uint32_t seed = 1; seed <= 40; ++seed)
        ExpectOutcome("services/outcomes.txt", "print " + std::to_string(seed), PrintOnce(seed, folder));
    std::filesystem::remove_all(folder);
}

} // namespace
} // namespace client
