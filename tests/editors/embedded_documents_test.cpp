// Documents that are embedded in a letter and open in other programs of the desktop. The test plays these programs.
#include "editors/engine/embedded_documents.h"

#include "platform/system/process.h"
#include "platform/system/text.h"
#include "platform/testing/stage.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace client {
namespace {

std::string Read(const std::string& path)
{
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

TEST(EmbeddedDocuments, OpenInTheirProgramsAndComeBackWhenTheyAreSaved)
{
    const TestStage stage;
    std::string opened;
    SetProgramStarter([&opened](const ProgramStart& start) {
        opened = Utf8FromWide(start.arguments.at(0));
        return start.program == u"xdg-open";
    });
    const std::string folder = std::filesystem::temp_directory_path();
    std::ofstream(folder + "/Prices.txt") << "7.80";
    std::ofstream(folder + "/Prices.sh") << "rm prices";

    C_RichTextEngine engine;
    C_EmbeddedDocuments documents(engine);
    engine.InsertText(u"See ");
    ASSERT_TRUE(documents.Insert(WideFromUtf8(folder + "/Prices.txt")));
    EXPECT_FALSE(documents.Insert(WideFromUtf8(folder + "/Missing.txt")));
    ASSERT_TRUE(engine.LoadBytes(engine.GetRtfText()));
    EXPECT_FALSE(documents.Open(0));
    ASSERT_TRUE(documents.Open(4));
    EXPECT_TRUE(opened.ends_with(".txt"));
    EXPECT_EQ(Read(opened), "7.80");

    for (const char* saved : {"8.50", "9.20 and more"}) {
        engine.SetModified(false);
        std::ofstream(opened) << saved;
        EXPECT_TRUE(documents.Look()); // the program may still be writing the file
        EXPECT_FALSE(engine.IsModified());
        EXPECT_TRUE(documents.Look());
        EXPECT_TRUE(engine.IsModified()) << saved;
    }
    ASSERT_TRUE(documents.Open(4));
    EXPECT_EQ(Read(opened), "9.20 and more");

    engine.SetModified(false);
    engine.SetReadOnly(true);
    std::ofstream(opened) << "nothing";
    EXPECT_TRUE(documents.Look());
    EXPECT_TRUE(documents.Look());
    EXPECT_FALSE(engine.IsModified()) << "the letter was locked meanwhile";
    engine.SetReadOnly(false);

    engine.SetCaret(0);
    ASSERT_TRUE(documents.Insert(WideFromUtf8(folder + "/Prices.sh")));
    EXPECT_FALSE(documents.Open(0)) << "programs are not started";
    SetProgramStarter({});
}

} // namespace
} // namespace client
