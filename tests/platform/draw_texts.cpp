/*
 * Checks how text is measured, broken into lines, shortened, shaped, ordered and drawn. Many tests
 * switch to a test font in which a character is a cell of 8 by 16 pixels, so widths are multiples
 * of 8 and ink can be given as columns of cells. The others use real faces and compare
 * measurements with each other or with fixed numbers. Measuring and drawing are checked against
 * each other, because a room that was measured must hold the same text when it is drawn.
 */
#include "tests/platform/draw_canvas.h"

#include "platform/draw/characters.h"
#include "platform/draw/font_files.h"
#include "platform/draw/paper.h"
#include "platform/draw/shaped_text.h"
#include "platform/draw/text_order.h"
#include "platform/system/code_pages.h"

#include <gtest/gtest.h>

#include <unistd.h>

namespace platform {

namespace {

// Switches the test font on for one scope. The destructor switches it off again even if an
// assertion leaves the test early, so it must live as long as anything is measured in cells.
struct Cells
{
    Cells() { UseTestFont(true); }
    ~Cells() { UseTestFont(false); }
};

// The first and the last column with ink, for each text line.
std::vector<std::pair<int, int>> InkedCells(const Canvas& canvas)
{
    std::vector<std::pair<int, int>> lines;
    // One band of 16 rows is one text line. A band without ink adds nothing, so blank lines are
    // missing from the result.
    for (int top = 0; top < canvas.surface->Height(); top += 16) {
        RECT inked;
        for (int y = top; y < std::min(top + 16, canvas.surface->Height()); ++y)
            for (int x = 0; x < canvas.surface->Width(); ++x)
                if ((canvas.surface->Pixels(y)[x] & 0xFFFFFF) != 0xFFFFFF)
                    inked = Bounds(inked, {x, y, x + 1, y + 1});
        if (!IsRectEmpty(inked))
            lines.push_back({inked.left / 8, (inked.right - 1) / 8});
    }
    return lines;
}

} // namespace

TEST(DrawText, FitsIntoTheRoomThatWasMeasured)
{
    Canvas canvas(10, 10);
    // Texts with letters of several scripts must be measured as they are drawn.
    for (const char16_t* const text : {u"\u0578 7 \u0573\u057D 4\u0573\u057A\u057C 4 \u057E\u0572\u056B\nlast",
                                       u"a \u0567d\u056Ft\u057Bv \u056E mq m\u0561\nlast"})
        for (int size = 8; size < 32; ++size) {
            const HFONT font = CreateFont(-size, 0, 0, 0, FW_NORMAL, 0, 0, 0, DEFAULT_CHARSET, 0, 0, 0, 0, u"Arial");
            const HGDIOBJ former = SelectObject(canvas.dc, font);
            RECT room;
            // Without DT_WORDBREAK the width becomes that of the longest line. If drawing were
            // even slightly wider than measuring, the next call would break that line and return a
            // greater height.
            DrawText(canvas.dc, text, -1, &room, DT_CALCRECT);
            EXPECT_EQ(DrawText(canvas.dc, text, -1, &room, DT_WORDBREAK), room.bottom) << size;
            SelectObject(canvas.dc, former);
            DeleteObject(font);
        }
}

TEST(DrawText, MeasuresAndBreaksInCells)
{
    const Cells cells;
    Canvas canvas(200, 80);
    // With prefixes, "Save &as &&" shows nine characters, or 72 pixels. A word wider than the room
    // widens it when measured: nine letters make 72, and in that width "a b" fits on one line,
    // while drawing at 20 needs three. Blanks at the end do not count. A comma must not begin a
    // line and an opening bracket must not end one, so a neighbour joins them on the second line.
    // A tab leads to the next multiple of eight cells, so the last letter is in column 16.
    struct
    {
        const char16_t* text;
        UINT format;
        int width;
        SIZE measured;
        std::vector<std::pair<int, int>> drawn; // the first and last column of each line
    } cases[] = {
        {u"Save &as &&", DT_SINGLELINE, 0, {72, 16}, {}},
        {u"Save &as &&", DT_SINGLELINE | DT_NOPREFIX, 0, {88, 16}, {}},
        {u"aa bbbbbbb cc", DT_WORDBREAK, 40, {56, 48}, {{0, 1}, {0, 6}, {0, 1}}},
        {u"a b ccccccccc", DT_WORDBREAK, 20, {72, 32}, {{0, 0}, {0, 0}, {0, 8}}},
        {u"one two  ", DT_WORDBREAK, 24, {24, 32}, {{0, 2}, {0, 2}}},
        {u"\u4E00\u4E00\u3001\u4E00", DT_WORDBREAK, 16, {16, 48}, {{0, 0}, {0, 1}, {0, 0}}}, // a comma
        {u"\u4E00\u300C\u4E00\u4E00", DT_WORDBREAK, 16, {16, 48}, {{0, 0}, {0, 1}, {0, 0}}}, // a bracket
        {u"a\r\nbb\nc\n", 0, 160, {16, 48}, {{0, 0}, {0, 1}, {0, 0}}},
        {u"a\nb", DT_SINGLELINE, 160, {16, 16}, {{0, 1}}},
        {u"a\tb\tc", DT_EXPANDTABS, 160, {136, 16}, {{0, 16}}},
        {u"aaaa", DT_RIGHT | DT_SINGLELINE, 160, {32, 16}, {{16, 19}}},
        {u"aaaa", DT_CENTER | DT_SINGLELINE, 160, {32, 16}, {{8, 11}}},
        {u"", 0, 100, {0, 0}, {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << std::string(c.text, c.text + std::char_traits<char16_t>::length(c.text)));
        // Starts away from 0, since measuring must keep the left and top edges and return a
        // height, not the bottom edge.
        RECT rect = {3, 2, 3 + c.width, 2};
        EXPECT_EQ(DrawText(canvas.dc, c.text, -1, &rect, c.format | DT_CALCRECT), c.measured.cy);
        EXPECT_EQ(rect, (RECT{3, 2, 3 + c.measured.cx, 2 + c.measured.cy}));
        // Cases without columns are only measured.
        if (c.drawn.empty())
            continue;
        canvas.Fill(canvas.surface->Rect(), 0xFFFFFF);
        rect = {0, 0, c.width, 80};
        // Words may be wider than the room, and without DT_NOCLIP their last columns would be cut
        // off.
        DrawText(canvas.dc, c.text, -1, &rect, c.format | DT_NOCLIP);
        EXPECT_EQ(InkedCells(canvas), c.drawn);
    }
}

TEST(DrawText, ShortensTextsWithDotsAndReturnsThem)
{
    const Cells cells;
    Canvas canvas(100, 20);
    char16_t buffer[16] = u"&Save && close";
    // Nine cells wide. The text needs twelve, so six characters and three dots remain. The
    // returned string keeps its ampersands, which take no room on the screen but do take places in
    // the buffer.
    RECT rect = {0, 0, 72, 16};
    DrawText(canvas.dc, buffer, -1, &rect, DT_SINGLELINE | DT_END_ELLIPSIS | DT_MODIFYSTRING);
    EXPECT_EQ(std::u16string(buffer), u"&Save &&...");
    // Exactly nine cells, which still fit, so nothing may be shortened.
    char16_t fits[16] = u"123456789";
    DrawText(canvas.dc, fits, -1, &rect, DT_SINGLELINE | DT_END_ELLIPSIS | DT_MODIFYSTRING);
    EXPECT_EQ(std::u16string(fits), u"123456789");
    char16_t tabbed[16] = u"a\tbbbbbb";
    // Thirteen cells. The letters begin at cell 8 after the tab, so two of them and the dots fit.
    rect.right = 104;
    DrawText(canvas.dc, tabbed, -1, &rect, DT_SINGLELINE | DT_EXPANDTABS | DT_END_ELLIPSIS | DT_MODIFYSTRING);
    EXPECT_EQ(std::u16string(tabbed), u"a\tbb...");
}

TEST(DrawText, IsClippedUnlessForbidden)
{
    const Cells cells;
    Canvas canvas(80, 32);
    // Only 12 pixels high, less than a line, so the centred text sticks out above and below as
    // well as to the right.
    RECT rect = {8, 8, 24, 20};
    DrawText(canvas.dc, u"MMMMMM", -1, &rect, DT_SINGLELINE | DT_VCENTER);
    const RECT inked = canvas.Inked();
    EXPECT_EQ(Intersection(inked, rect), inked);
    DrawText(canvas.dc, u"MMMMMM", -1, &rect, DT_SINGLELINE | DT_NOCLIP);
    // Six cells from 8 end at 56, so the last letter has its ink beyond 48.
    EXPECT_GT(canvas.Inked().right, 48);
}

// The system's fonts are made once, so the test runs in a process that has none yet.
TEST(Font, ThoseOfTheSystemGrowWithTheDotsOfTheScreen)
{
    // This style starts the program anew for the child. A plain fork would inherit fonts that
    // earlier tests have made, with the old resolution.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto measure = [] {
        SetScreenDpi({192, 192});
        LOGFONT font;
        GetObject(GetStockObject(DEFAULT_GUI_FONT), sizeof font, &font);
        // The exit code carries the height out of the child. The height is negative because it
        // measures the letters and not the line, so the sign is turned.
        _exit(-font.lfHeight);
    };
    EXPECT_EXIT(measure(), testing::ExitedWithCode(22), "");
}

TEST(Font, TextsAreAsWideAsTheirCharactersOnEveryMachine)
{
    // A negative height is that of the letters and a positive one that of the line: -12 gives 14
    // for Tahoma, while 16 gives 16 for Verdana. Height 0 stands for a default, here the same as
    // -12. An unknown face gets the measures of Tahoma. In Courier New, 18 characters of 8 pixels
    // make 144.
    struct
    {
        const char16_t* face;
        int height;
        int weight;
        int textHeight;
        int ascent;
        int width; // the width of "Wave fjord 12,50 €"
    } cases[] = {
        {u"Tahoma", -12, 400, 14, 11, 102},      {u"Nobody's Sans", -12, 550, 14, 11, 102},
        {u"Arial", -12, 700, 14, 11, 105},       {u"Times New Roman", -16, 400, 19, 15, 123},
        {u"Courier New", -13, 400, 15, 11, 144}, {u"Verdana", 16, 400, 16, 13, 120},
        {u"Tahoma", 0, 0, 14, 11, 102},
    };
    const std::u16string text = u"Wave fjord 12,50 €";
    Canvas canvas(1, 1);
    for (const auto& c : cases) {
        const HFONT font = CreateFont(c.height, 0, 0, 0, c.weight, 0, 0, 0, 1, 0, 0, 5, 0, c.face);
        const HGDIOBJ former = SelectObject(canvas.dc, font);
        TEXTMETRIC metrics;
        GetTextMetrics(canvas.dc, &metrics);
        SIZE size;
        int fit = 0;
        int widths[32];
        GetTextExtentPoint32(canvas.dc, text.data(), static_cast<int>(text.size()), &size);
        // One pixel less than the text needs, so the last character must not fit. The size is
        // still that of the whole text.
        GetTextExtentExPoint(canvas.dc, text.data(), static_cast<int>(text.size()), size.cx - 1, &fit, widths, &size);
        int sum = 0;
        for (const char16_t character : text) {
            SIZE one;
            GetTextExtentPoint32(canvas.dc, &character, 1, &one);
            sum += one.cx;
        }
        // Holds only if letters are not moved closer together in pairs.
        EXPECT_EQ(sum, size.cx);
        EXPECT_EQ(fit, static_cast<int>(text.size()) - 1);
        // The widths add up from the start, so the last one that fits is the whole without the
        // final character.
        EXPECT_EQ(widths[fit - 1], size.cx - TextWidth(font, u"€"));
        EXPECT_EQ(metrics.tmHeight, c.textHeight);
        EXPECT_EQ(metrics.tmAscent, c.ascent);
        EXPECT_EQ(size.cx, c.width);
        SelectObject(canvas.dc, former);
        DeleteObject(font);
    }
}

TEST(Font, AMissingFontIsReplacedByASimilarOne)
{
    const auto WidthOf = [](const char16_t* face) {
        // Ten narrow letters and three wide ones tell the faces apart: when all letters are
        // equally wide, the narrow ones make the text much longer.
        return TextWidth(CreateFont(-40, 0, 0, 0, 400, 0, 0, 0, 1, 0, 0, 5, 0, face), u"iiiiiiiiiiWWW");
    };
    EXPECT_NE(WidthOf(u"Georgia"), WidthOf(u"Arial")) << "it has serifs, whether it is installed or not";
    EXPECT_GT(WidthOf(u"Monaco"), WidthOf(u"Arial")) << "all its letters are equally wide";
    EXPECT_EQ(WidthOf(u"Cumberland AMT"), WidthOf(u"Courier New")) << "one was made like the other";
    for (const std::u16string& face : FontFaces()) {
        const int family = FamilyOf(face);
        EXPECT_TRUE(IsKnownFace(face));
        // A family below InstalledFamilies may stand in for a face of another name. From there on,
        // the name of the family must be the face itself.
        EXPECT_TRUE(family < InstalledFamilies || WideFromUtf8(FamilyName(family)) == face) << FamilyName(family);
    }
}

TEST(Font, CountsCharactersAsTheUserDoes)
{
    struct
    {
        const char16_t* text;
        // Counted in units of 16 bits. The family has three emojis of two units and two joiners,
        // which makes 8.
        size_t second; // the index at which the second character begins
    } cases[] = {
        {u"ab", 1},
        {u"e\u0301b", 2}, // a letter with a combining accent
        {u"e\u0300b", 2},
        {u"\U0001F600b", 2},                                 // an emoji
        {u"\U0001F468\u200D\U0001F469\u200D\U0001F467b", 8}, // a family emoji, which is made of three
        {u"\u05E9\u05B8\u05DC", 2},                          // a Hebrew letter with its vowel
    };
    const HFONT font = CreateFont(-12, 0, 0, 0, FW_NORMAL, 0, 0, 0, 1, 0, 0, 0, 0, u"Tahoma");
    for (const auto& [text, second] : cases) {
        EXPECT_EQ(NextCharacter(text, 0), second);
        EXPECT_EQ(PreviousCharacter(text, second), 0u);
    }
    // A letter with a separate accent must be as wide as the single character for it.
    EXPECT_EQ(TextWidth(font, u"cafe\u0301!"), TextWidth(font, u"caf\u00E9!"));
    // A change of direction within a text must not add or lose any width.
    EXPECT_EQ(TextWidth(font, u"Wave \u05D0"), TextWidth(font, u"Wave ") + TextWidth(font, u"\u05D0"));
    EXPECT_GT(TextWidth(font, u"\u05D0\u2029\u05D0"), TextWidth(font, u"\u05D0")) << "the end of a paragraph";
    DeleteObject(font);
}

TEST(Font, LettersThatJoinShareTheirWidth)
{
    const ShapedText text({0, 40}, u"\u0644\u0627"); // these two are written as one shape
    ASSERT_EQ(text.Places().size(), 2u);
    // The shape has one width, which is divided between its two letters so that a caret can stand
    // between them.
    EXPECT_EQ(text.Places()[0].width + text.Places()[1].width, text.Width());
    EXPECT_EQ(text.Places()[0].End(), text.Places()[1].Begin());
    // The text runs to the left, so its last letter ends at 0 and its first begins at the right
    // edge.
    EXPECT_EQ(text.Places()[1].End(), 0);

    std::u16string accents;
    // Five thousand accented letters, so that a small rounding error in each would add up to a
    // visible difference.
    while (accents.size() < 10'000)
        accents += u"e\u0301";
    const ShapedText paragraph({0, 1000}, accents); // letters of documents are measured in this size
    EXPECT_EQ(paragraph.Width(), paragraph.Places().back().End());
}

TEST(TextOrder, LinesInTwoDirectionsAreSplitIntoRuns)
{
    // The first letter sets the direction of the line. If it is Hebrew, the Latin word stands on
    // the left although it comes later, and the blank belongs to the Hebrew part. Digits after
    // Hebrew letters stand to their left but are read to the right, so 6-8 comes before 3-6. An
    // emoji takes two units and is not split.
    struct
    {
        const char16_t* line;
        std::vector<std::string> stretches; // from left to right; "r" marks stretches of letters that run to the left
    } cases[] = {
        {u"abc", {"0-3"}},
        {u"ab \u05D0\u05D1", {"0-3", "3-5r"}},
        {u"\u05D0\u05D1 ab", {"3-5", "0-3r"}},
        {u"ab \u05D0\u05D1 12!", {"0-3", "6-8", "3-6r", "8-9"}},
        {u"\U0001F600 a", {"0-4"}},
    };
    for (const auto& c : cases) {
        std::vector<std::string> found;
        for (const TextStretch& stretch : StretchesFromLeft(c.line))
            found.push_back(std::to_string(stretch.begin) + "-" + std::to_string(stretch.end) +
                            (stretch.runsLeft ? "r" : ""));
        EXPECT_EQ(found, c.stretches) << Utf8FromWide(c.line);
    }
}

TEST(TextOut, AlignsTextMovesThePositionAndFillsTheBackground)
{
    const Cells cells;
    Canvas canvas(64, 32);
    SetTextAlign(canvas.dc, TA_UPDATECP | TA_BASELINE);
    MoveToEx(canvas.dc, 8, 20, nullptr);
    SetBkColor(canvas.dc, kRed);
    // The position of the context counts and not 99, 99. Blanks leave only the background: the
    // baseline at 20 has 13 rows above and 3 below, so it covers 7 to 23, and 16 pixels from 8 end
    // at 24.
    TextOut(canvas.dc, 99, 99, u"  ", 2);
    EXPECT_EQ(canvas.Inked(), (RECT{8, 7, 24, 23}));
    POINT position;
    // Moving returns the former position, which is how the test reads it.
    MoveToEx(canvas.dc, 0, 0, &position);
    EXPECT_EQ(position, (POINT{24, 20}));
    SetTextAlign(canvas.dc, TA_RIGHT);
    const int advances[] = {3, 5};
    TextOut(canvas.dc, 64, 0, u" ", 1);
    // Ink adds up, so this is the first box joined with the new one, which covers 56 to 64 and
    // begins at row 0. From here on the given coordinates count again.
    EXPECT_EQ(canvas.Inked(), (RECT{8, 0, 64, 23}));
    SetTextAlign(canvas.dc, TA_LEFT);
    // The advances replace the widths of the cells: 3 and 5 fill 0 to 8.
    ExtTextOut(canvas.dc, 0, 16, 0, nullptr, u"  ", 2, advances);
    EXPECT_EQ(canvas.Inked(), (RECT{0, 0, 64, 32}));
}

TEST(TextOut, LettersArePrintedWhereTheyStandOnTheScreen)
{
    const Cells cells;
    const Canvas canvas(64, 32);
    // Collects the texts drawn on this surface for as long as it lives.
    const PaperTexts paper(*canvas.surface);
    {
        // A second collector comes and goes while the first exists. Its end must not stop the
        // first from collecting.
        const Canvas other(8, 8); // a page that is measured meanwhile
        const PaperTexts measured(*other.surface);
    }
    const int advances[] = {3, 5};
    ExtTextOut(canvas.dc, 0, 0, 0, nullptr, u"ab", 2, advances);
    TextOut(canvas.dc, 0, 16, u"ab", 2);
    ASSERT_EQ(paper.texts.size(), 2u);
    EXPECT_EQ(paper.texts[0].advances, (std::vector{3, 5}));
    // Without given advances, the widths from the screen are recorded, here one cell each.
    EXPECT_EQ(paper.texts[1].advances, (std::vector{8, 8}));
    const Canvas picture(64, 32); // is drawn for the page, and printed as a picture
    TextOut(picture.dc, 0, 0, u"ab", 2);
    EXPECT_EQ(paper.texts.size(), 2u);
}

} // namespace platform
