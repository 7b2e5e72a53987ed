// Documents that are embedded in a letter and open in other programs of the desktop. The test plays these programs.
#include "editors/engine/embedded_documents.h"

#include "platform/system/process.h"
#include "platform/system/text.h"
#include "platform/testing/stage.h"
#include "rich_text/embedded_object.h"
#include "rich_text/engine.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

namespace client {
namespace {

// Gives back the whole content. A file that can't be opened gives an empty string, because its
// stream iterator equals the end at once.
std::string Read(const std::string& path)
{
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

TEST(EmbeddedDocuments, OpenInTheirProgramsAndComeBackWhenTheyAreSaved)
{
    const TestStage stage;
    std::string opened;
    // The starter notes which file the program would get and refuses all programs but xdg-open. It
    // holds a reference to opened, so it is taken back at the end of the test.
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
    // The text is written and read again first, so the object that opens below is the one that
    // came out of the RTF. "See " takes places 0 to 3, which puts the object at place 4 and a
    // plain letter at place 0.
    ASSERT_TRUE(engine.LoadBytes(engine.GetRtfText()));
    EXPECT_FALSE(documents.Open(0));
    ASSERT_TRUE(documents.Open(4));
    EXPECT_TRUE(opened.ends_with(".txt"));
    EXPECT_EQ(Read(opened), "7.80");

    // "8.50" is as long as the "7.80" before it, so a save has to be noticed even when the size of
    // the file stays the same. The second text is longer.
    for (const char* saved : {"8.50", "9.20 and more"}) {
        engine.SetModified(false);
        // The stream is a temporary and closes at the end of the statement, so the new content is
        // in the file before the first look.
        std::ofstream(opened) << saved;
        EXPECT_TRUE(documents.Look()); // the program may still be writing the file
        EXPECT_FALSE(engine.IsModified());
        EXPECT_TRUE(documents.Look());
        EXPECT_TRUE(engine.IsModified()) << saved;
    }
    // Opening again calls the starter anew. The file must hold what was saved last and not what
    // was once inserted.
    ASSERT_TRUE(documents.Open(4));
    EXPECT_EQ(Read(opened), "9.20 and more");

    engine.SetModified(false);
    engine.SetReadOnly(true);
    std::ofstream(opened) << "nothing";
    EXPECT_TRUE(documents.Look());
    EXPECT_TRUE(documents.Look());
    EXPECT_FALSE(engine.IsModified()) << "the letter was locked meanwhile";
    engine.SetReadOnly(false);

    // With the caret at 0, the script becomes the object at place 0. Inserting it is allowed, only
    // opening it is refused.
    engine.SetCaret(0);
    ASSERT_TRUE(documents.Insert(WideFromUtf8(folder + "/Prices.sh")));
    EXPECT_FALSE(documents.Open(0)) << "programs are not started";
    SetProgramStarter({});
}

// A document as older office programs write it. This one is empty.
std::string MakeOldDocument()
{
    using namespace std::string_literals;
    constexpr size_t kSector = 512;
    std::string file = "\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1"s;
    file += std::string(16, '\0') + "\x3E\0\x03\0\xFE\xFF\x09\0\x06\0"s + std::string(10, '\0');
    // The 44 bytes so far and these nine numbers of four bytes make 80. The resize then fills the
    // first 512 bytes with 0xFF, since each part must begin at a multiple of kSector.
    for (const uint32_t number : {1, 1, 0, 0x1000, -2, 0, -2, 0, 0}) // where its parts are
        file.append(reinterpret_cast<const char*>(&number), sizeof number);
    file.resize(kSector, '\xFF');
    file += "\xFD\xFF\xFF\xFF\xFE"s;
    file.resize(2 * kSector, '\xFF');
    file += "R\0o\0o\0t\0 \0E\0n\0t\0r\0y\0"s;
    file.resize(2 * kSector + 64);
    file += "\x16\0\x05\x01"s + std::string(12, '\xFF');
    file.resize(2 * kSector + 116);
    file += "\xFE\xFF\xFF\xFF"s;
    file.resize(3 * kSector);
    return file;
}

TEST(EmbeddedDocuments, OpenAgainWhenTheirProgramHasSavedThemInAnotherFormat)
{
    const TestStage stage;
    std::string opened;
    SetProgramStarter([&opened](const ProgramStart& start) {
        opened = Utf8FromWide(start.arguments.at(0));
        return true;
    });
    C_RichTextEngine engine;
    C_EmbeddedDocuments documents(engine);
    const S_EmbeddedObject offer{"Word.Document.8", "", MakeOldDocument()};
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1 " + WriteEmbeddedObject(offer, 300, 200) + "{\\result Offer}}}"));
    ASSERT_TRUE(documents.Open(0));
    EXPECT_TRUE(opened.ends_with(".doc"));
    EXPECT_EQ(Read(opened), offer.data);
    // This content begins otherwise than the old document, and the name of the next opened file
    // has to follow it: .docx instead of .doc.
    const std::string saved = "PK\x03\x04 a new document";
    std::ofstream(opened) << saved;
    for (int look = 0; look < 2; ++look) // the program may still be writing the file
        documents.Look();
    ASSERT_TRUE(documents.Open(0));
    EXPECT_TRUE(opened.ends_with(".docx"));
    EXPECT_EQ(Read(opened), saved);
    SetProgramStarter({});
}

} // namespace
} // namespace client
