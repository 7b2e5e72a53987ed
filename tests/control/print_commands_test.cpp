// The server prints texts on the client's machine.

#include "tests/control/asking.h"
#include "tests/control/watched_window.h"
#include "tests/pdf_text.h"

#include "base/process/message_box.h"

#include "platform/dialog/message_box.h"
#include "platform/draw/metafile.h"
#include "platform/print/printers.h"
#include "platform/system/paths.h"
#include "platform/testing/answers.h"

#include <filesystem>
#include <fstream>

using namespace client;

namespace print_commands_test {

using PrintCommands = Asking;

TEST_F(PrintCommands, TheAnswerNamesThePrinter)
{
    const std::string file = testing::TempDir() + "print-command.pdf";
    // The last field is the path of the file to print into. A successful answer is a record with
    // just the name of the printer.
    EXPECT_EQ(AskFor(COM_OOB_Print, u"Office", u"Hello", 0, 0, platform::UnmapPath(file).c_str()),
              Shown(Record(u"Office")));
    EXPECT_GT(std::filesystem::file_size(file), 500u);
    std::filesystem::remove(file);
    // Starts as "?", so the empty name expected below must come from the answer and not from an
    // untouched variable.
    C_StringU printer = u"?", failure;
    const MessageHandler former = SetMessageHandler(ShowMessageBox); // as in the whole program
    // Must be set before Ask, because the box comes up while the command is still being carried
    // out.
    Answers().Box(IDOK);                                             // the user hears of it, too
    C_Buffer answer = Ask(COM_OOB_Print, Record(u"No such printer", u"Hello", 0, 0, u""));
    SetMessageHandler(former);
    // The reads advance through the answer, so the name has to be taken before the text of the
    // failure.
    answer.ReadMultiStringU(printer);
    answer.ReadMultiStringU(failure);
    EXPECT_EQ(printer, u"") << "nobody to ask for another one";
    EXPECT_EQ(failure, u"Printing to \"No such printer\" failed.\n\nThere is no printer of this name.");
}

TEST_F(PrintCommands, WindowsLiveWhileAPrintServerThinks)
{
    WatchedWindow window;
    bool isPainted = false;
    platform::PrintSystem system{.printers = {{u"Office", true, 600, {21000, 29700}}}};
    // Runs in the middle of the print command, and so tells whether the window was painted before
    // the command had its answer.
    system.print = [&](const platform::PrintRequest&) {
        isPainted = window.IsPaintedAgain(2);
        return true;
    };
    platform::SetPrintSystem(&system);
    EXPECT_EQ(AskFor(COM_OOB_Print, u"Office", u"Hello", 0, 0, u""), Shown(Record(u"Office")));
    // Reads the flag and clears it, so that the drawing below has to set it anew.
    EXPECT_TRUE(std::exchange(isPainted, false));

    platform::ENHMETAHEADER header;
    header.rclBounds = {0, 0, 420, 100};
    header.rclFrame = {0, 0, 10000, 10000};
    C_StringU printer;
    Ask(COM_OOB_PrintMemory, [&](C_Buffer& fields) {
        WriteValue(fields, u"Office");
        // The view carries the size, since the header contains zero bytes, at which a plain C
        // string would end.
        fields.WriteBlobA(C_StringA(std::string_view(reinterpret_cast<const char*>(&header), sizeof header)));
    }).ReadMultiStringU(printer);
    // The print system is a local variable, so the pointer to it must be withdrawn before the test
    // ends.
    platform::SetPrintSystem(nullptr);
    EXPECT_EQ(printer, u"Office");
    EXPECT_TRUE(isPainted) << "also for drawings";
}

// Pages must not be printed as source text, nor the other way round.
TEST_F(PrintCommands, HtmlAndRichTextAreLaidOut)
{
    const std::string file = testing::TempDir() + "print-command-page.pdf";
    for (const char16_t* page : {u"<html><body><h1>Price: 5 \u20AC</h1></body></html>",
                                 u"{\\rtf1\\ansi Price: 5 \\u8364?\\par}", u"Price: 5 \u20AC\nTea"}) {
        EXPECT_EQ(AskFor(COM_OOB_Print, u"Office", page, 0, 0, platform::UnmapPath(file).c_str()),
                  Shown(Record(u"Office")));
        const std::string text = ReadPdf(file, "");
        // Markup printed as source would put "<html>" or "{\rtf1" at the start of the text.
        EXPECT_TRUE(text.starts_with("Price: 5 \u20AC\n")) << text;
        std::filesystem::remove(file);
    }
}

TEST_F(PrintCommands, DocumentsBecomeFiles)
{
    C_Buffer answer = Ask(COM_OOB_SystemGetMemory, [](C_Buffer& buffer) {
        WriteValue(buffer, "RTF2PDF");
        buffer.WriteBlob(Record(2, u"{\\rtf1 one}", u"three^nfour"));
    });
    C_StringA pdf;
    EXPECT_TRUE(answer.ReadBlobA(pdf));
    EXPECT_TRUE(pdf.GetView().starts_with("%PDF-"));
    const std::string file = testing::TempDir() + "documents-become-files.pdf";
    // The stream is a temporary, so the file is closed and complete before ReadPdf opens it.
    std::ofstream(file, std::ios::binary) << pdf.GetView();
    const std::string text = ReadPdf(file, "");
    std::filesystem::remove(file);
    EXPECT_TRUE(text.starts_with("one")) << text;
    // The second document is no RTF, and its ^n has become a line break.
    EXPECT_NE(text.find("three\nfour"), std::string::npos) << text;
}

} // namespace print_commands_test
