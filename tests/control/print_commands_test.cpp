// The server prints texts.

#include "tests/control/asking.h"

#include <filesystem>

using namespace client;

namespace {

using PrintCommands = Asking;

TEST_F(PrintCommands, TheAnswerNamesThePrinter)
{
    const char* const file = "/tmp/print-command.pdf";
    EXPECT_EQ(AskFor(COM_OOB_Print, u"Office", u"Hello", 0, 0, u"C:\\tmp\\print-command.pdf"),
              Shown(Record(u"Office")));
    EXPECT_GT(std::filesystem::file_size(file), 500u);
    std::filesystem::remove(file);
    C_StringU printer = u"?";
    Ask(COM_OOB_Print, Record(u"No such printer", u"Hello", 0, 0, u"")).ReadMultiStringU(printer);
    EXPECT_EQ(printer, u"") << "nobody to ask for another one";
}

} // namespace
