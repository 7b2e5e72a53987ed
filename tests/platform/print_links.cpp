// Links and bookmarks in printed documents.
#include "tests/pdf_text.h"

#include "platform/draw/gdi.h"
#include "platform/draw/text.h"
#include "platform/print/photo.h"
#include "platform/print/print_document.h"
#include "platform/system/errors.h"
#include "platform/system/paths.h"
#include "platform/system/whole_file.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sys/resource.h>
#include <unistd.h>
#include <zlib.h>

namespace platform {

namespace {

// The file, and behind it what it has packed. Newer libraries pack more of it.
std::string ReadUnpacked(const std::string& file)
{
    // The tail of "endstream\n" matches this as well. What follows there is no zlib data, so
    // uncompress fails and nothing is added.
    constexpr std::string_view kBegin = "stream\n";
    std::ifstream pdf(file, std::ios::binary);
    const std::string raw{std::istreambuf_iterator<char>(pdf), {}};
    std::string all = raw;
    for (size_t place = raw.find(kBegin); place != raw.npos; place = raw.find(kBegin, place)) {
        place += kBegin.size();
        // Holds what one stream unpacks to. With more than 100000 bytes uncompress reports an
        // error and the stream is left out.
        std::string part(100'000, ' ');
        uLongf size = part.size();
        // The length given runs to the end of the file instead of the end of the stream. That is
        // enough, because zlib data marks its own end and uncompress stops there.
        if (uncompress(reinterpret_cast<Bytef*>(part.data()), &size, reinterpret_cast<const Bytef*>(&raw[place]),
                       raw.size() - place) == Z_OK)
            all.append(part, 0, size);
    }
    return all;
}

} // namespace

TEST(PrintDocument, BookmarksLeadToTheirPageAndLinksMayHaveAnySign)
{
    const std::string file = testing::TempDir() + "links" + std::to_string(getpid()) + ".pdf";
    const Printer printer{u"Office", true, 600, {21000, 29700}};
    PrintDocument document(printer, UnmapPath(file));
    ASSERT_TRUE(document.Start(u"Letter"));
    document.TextOut(0, 0, u"more");
    // A backslash and a closing parenthesis have a meaning of their own in the strings of a PDF
    // file, so they are expected back as %5C and %29, while the apostrophe stays as it is.
    document.AddLink({0, 0, 1000, 200}, u"https://example.org/o'neill\\bills:)");
    EXPECT_TRUE(document.EndPage());
    // Added after the first EndPage, so it belongs to page 2. The height of 2000 is in twentieths
    // of a point, thus 100 points. The paper of 297 mm has 16837 whole twentieths, or 841.85
    // points, and 841.85 - 100 gives the 741.85 looked for below.
    document.AddBookmark(u"Second", 0, 2000);
    EXPECT_TRUE(document.EndPage());
    EXPECT_TRUE(document.End());

    const std::string content = OutputOf("pdftohtml -xml -stdout -i '" + file + "'; pdfinfo -url '" + file + "'");
    // The line end after %29 shows that the address stops there.
    for (const char* const part : {"<item page=\"2\">Second</item>", "https://example.org/o'neill%5Cbills:%29\n"})
        EXPECT_NE(content.find(part), std::string::npos) << content;

    // The file has the place in points from the lower edge of the paper.
    EXPECT_NE(ReadUnpacked(file).find("/XYZ 0 741.85 0]"), std::string::npos) << "100 points below the upper edge";
    std::remove(file.c_str());
}

TEST(PrintDocument, TextsOfAllScriptsKeepTheirFont)
{
    const std::string file = testing::TempDir() + "scripts" + std::to_string(getpid()) + ".pdf";
    PrintDocument document({u"Office", true, 600, {21000, 29700}}, UnmapPath(file));
    ASSERT_TRUE(document.Start(u"Letter"));
    document.Paint([](HDC dc, double) {
        const HFONT font = CreateFont(-50, 0, 0, 0, FW_NORMAL, 0, 0, 0, 1, 0, 0, 0, 0, u"Courier New");
        const HGDIOBJ former = SelectObject(dc, font);
        TextOut(dc, 100, 100, u"\u05E9\u05DC\u05D5\u05DD", 4);
        SelectObject(dc, former);
        // The font may go only after the former one is back in the device context.
        DeleteObject(font);
    });
    EXPECT_TRUE(document.EndPage());
    EXPECT_TRUE(document.End());
    const std::string fonts = OutputOf("pdffonts '" + file + "'");
    EXPECT_NE(fonts.find("Mono"), std::string::npos) << fonts;
    std::remove(file.c_str());
}

TEST(PrintDocument, PhotosKeepColouredLinesSharp)
{
    Surface photo(80, 64);
    // Red is at most 79 * 3 = 237 and green at most 63 * 4 = 252, so neither spills into the next
    // colour. Blue is cut to a byte and jumps between neighbours.
    for (int y = 0; y < 64; ++y)
        for (int x = 0; x < 80; ++x)
            photo.Pixels(y)[x] = static_cast<uint32_t>(x * 3 << 16 | y * 4 << 8 | (x * y & 0xFF));
    // The file says that its first of three parts has no more dots than the colours.
    EXPECT_NE(PackPhoto(photo, 0, 64).find("\x03\x01\x11"), std::string::npos);
}

TEST(PrintDocument, AFullDiskIsReportedAndKeepsTheFormerFile)
{
    const std::string file = testing::TempDir() + "full" + std::to_string(getpid()) + ".pdf";
    std::ofstream(file) << "old";
    // By default this signal ends the process. When it is ignored, a write beyond the limit fails
    // with an error instead.
    const auto former = signal(SIGXFSZ, SIG_IGN);
    rlimit room;
    getrlimit(RLIMIT_FSIZE, &room);
    // The hard limit stays as it was, because a process without special rights could not raise it
    // again.
    const rlimit little{10, room.rlim_max};
    setrlimit(RLIMIT_FSIZE, &little);
    PrintDocument document({u"Office", true, 600, {21000, 29700}}, UnmapPath(file));
    ASSERT_TRUE(document.Start(u"Letter"));
    document.EndPage();
    EXPECT_FALSE(document.End());
    EXPECT_EQ(GetLastError(), ERROR_DISK_FULL);
    setrlimit(RLIMIT_FSIZE, &room);
    signal(SIGXFSZ, former);
    EXPECT_EQ(RealFileContent(file), "old");
    std::filesystem::remove(file);
}

} // namespace platform
