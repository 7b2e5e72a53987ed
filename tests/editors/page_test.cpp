// Web pages in forms: how the user edits them, and where their links lead.
#include "tests/client_run.h"

#include "base/process/client_settings.h"
#include "editors/engine/html_commands.h"
#include "editors/html_editor.h"
#include "platform/exchange/clipboard.h"
#include "platform/system/process.h"
#include "platform/system/text.h"
#include "platform/testing/answers.h"
#include "sample/elements/html_text.h"

#include <filesystem>
#include <fstream>
#include <unistd.h>

namespace client {
namespace {

using sample::HtmlText;

// Runs a client with one web page on its form and checks the page through its element, its editor
// and the engine that holds the text, while the later tests use an engine alone and run menu
// commands on it by id. Links are followed by calling the element directly, and what the page then
// shows or starts is compared. The members are made in the order of their declaration: the stage
// first, then the server with its form, the client that connects to it, and last the element found
// in that client. The element is null if the control is of another type, so each test asserts it
// before use. Settings and the program starter are global and are put back by the tests that
// change them.
struct Page
{
    explicit Page(bool isResult = false)
        : server(sample::Commands().Show(
              sample::Form(100, "Page").Size(400, 300).Add(HtmlText(201, "", isResult).At(5, 5, 390, 290))))
        , run(server, 420, 320)
        , element(dynamic_cast<C_Feme_HTMLEdit*>(run.Controller().FindElement(201)))
    {
    }

    TestStage stage;
    sample::Server server;
    ClientRun run;
    C_Feme_HTMLEdit* const element;
};

TEST(Pages, BeginInTheUsualFontAndTakeTheColoursOfTheServer)
{
    Page page;
    ASSERT_TRUE(page.element);
    C_Fe__RteEdit& editor = page.element->GetEditor();
    EXPECT_EQ(editor.GetEngine().GetCharacterFormat().face, u"Arial");
    // Sizes are in twentieths of a point: 200 is the 10pt that the written page has below.
    EXPECT_EQ(editor.GetEngine().GetCharacterFormat().size, 200);
    Screen().Click(POINT{100, 100});
    Screen().Type(u"x");
    // The font has to be written with the typed text, since a reader of the page does not know the
    // editor's usual font.
    EXPECT_NE(page.element->GetText().GetView().find(u"font-family:'Arial';font-size:10pt"), std::u16string::npos);
    page.run.Take(sample::Update(100).Colours(201, 0x0000FF, 0x00FFFF));
    EXPECT_EQ(editor.GetPaintOptions().textColour, 0x0000FFu);
    EXPECT_EQ(editor.GetBackground(), 0x00FFFFu);
}

TEST(Pages, GoToTheServerWithPlainLineFeeds)
{
    Page page;
    ASSERT_TRUE(page.element);
    page.element->GetEditor().GetEngine().SetHtmlText("<p>a</p>\r\n<p>b</p>");
    EXPECT_EQ(page.element->GetText().GetView(), u"<p>a</p>\n<p>b</p>");
}

// HTML can't store tab stops, so the ruler sets none.
TEST(Pages, GetNoTabStopsFromTheRuler)
{
    Page page;
    ASSERT_TRUE(page.element);
    C_Fe__RteEdit& editor = page.element->GetEditor();
    editor.ShowRuler(true);
    // The ruler takes room above the text, so the window has to be laid out again before its
    // position is read.
    Screen().Run();
    RECT text = editor.WindowRect();
    // Five pixels above the text's upper edge is on the ruler, where a click could otherwise set a
    // tab stop.
    Screen().Click(POINT{text.left + 100, text.top - 5});
    EXPECT_TRUE(editor.GetEngine().GetParagraphFormat().tabs.empty());
    EXPECT_FALSE(editor.GetEngine().IsModified());
}

TEST(Pages, FilesShowTheirPicturesAndLinksWork)
{
    // The process id keeps test runs at the same time out of each other's folders.
    const std::filesystem::path folder = ::testing::TempDir() + "page_test" + std::to_string(getpid());
    std::filesystem::create_directories(folder / "more");
    // The length is given because the picture contains zero bytes, at which a plain string would
    // end. Binary mode keeps its line feed as it is.
    std::ofstream(folder / "dot.gif", std::ios::binary)
        << std::string_view("GIF89a\2\0\1\0\x80\0\0\0\0\0\xFF\xFF\xFF,\0\0\0\0\2\0\1\0\0\2\2\4\n\0;", 36);
    // The link writes the space of the file's name as %20, so it has to be decoded before the file
    // is opened, and the part after # must not count as part of the name.
    std::ofstream(folder / "one.html") << "<p><img src='dot.gif'><a href='more/the%20next.html#b'>on</a></p>";
    // This picture's path starts from the folder of its own page: it is found only if the base
    // moves to "more" together with the page.
    std::ofstream(folder / "more" / "the next.html") << "<p>next</p><h2 id=b>here</h2><img src='../dot.gif'>";

    Page page(true);
    ASSERT_TRUE(page.element);
    const C_RichTextEngine& engine = page.element->GetEditor().GetEngine();
    page.element->OnLinkClicked((folder / "one.html").u16string());
    ASSERT_TRUE(engine.GetObject(0));
    EXPECT_EQ(engine.GetObject(0)->width, 2 * 15);
    // The picture takes up place 0, so the link's text "on" begins at 1.
    page.element->OnLinkClicked(engine.FindField(1)->field->GetLinkTarget());
    EXPECT_EQ(engine.GetText({0, 9}), u"next\nhere");
    // "next" and "here" fill the places 0 to 8 with a line feed between them, the second paragraph
    // ends at 9, and the picture is at 10.
    EXPECT_EQ(engine.GetObject(10)->width, 2 * 15);
    page.element->OnLinkClicked(u"#b");
    // A single step back leads to the first page, so the jump to "#b" within the second page has
    // left no step of its own. The picture must be found again from the first page's folder.
    page.element->GoBack();
    EXPECT_EQ(engine.GetText({1, 3}), u"on");
    EXPECT_EQ(engine.GetObject(0)->width, 2 * 15);
    page.element->GoBack();
    // The step before the first file was the form's own page, and nothing lies before that.
    EXPECT_FALSE(page.element->CanGoBack());

    const std::u16string shown = engine.GetText({0, engine.GetLastPlace()});
    // One answer for each of the two links that fail. They are queued first because the box opens
    // during the click.
    Answers().Box(IDOK).Box(IDOK);
    for (const char* other : {"missing.html", "dot.gif"}) {
        page.element->OnLinkClicked((folder / other).u16string());
        // A link that fails keeps the page that is shown and adds no step to go back to.
        EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), shown) << other;
        EXPECT_FALSE(page.element->CanGoBack()) << other;
    }
    ASSERT_EQ(Answers().Boxes().size(), 2u);
    EXPECT_NE(Answers().Boxes()[0].text, Answers().Boxes()[1].text) << "one is missing, the other is no page";
    std::filesystem::remove_all(folder);
}

TEST(Pages, StayFinishedWhenTheServerChangesThem)
{
    using sample::Element;
    Page page(true);
    ASSERT_TRUE(page.element);
    // First visible only, then enabled as well. Neither update may turn a finished page into one
    // that takes letters.
    for (const uint32_t attributes :
         {Element::kVisible.attributes, Element::kVisible.attributes | Element::kEnabled.attributes})
        page.run.Take(sample::Update(100).Attributes(201, {attributes}));
    Screen().Click(POINT{100, 100}).Type(u"x");
    const C_RichTextEngine& engine = page.element->GetEditor().GetEngine();
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"");
}

TEST(Pages, LinksMayLeaveOutHowTheyAreFetched)
{
    Page page;
    ASSERT_TRUE(page.element);
    std::vector<std::u16string> opened;
    // The starter records what would be opened and reports success, so no program is really
    // started. It refers to the local list and must be replaced again before that list ends.
    const ProgramStarter former = SetProgramStarter([&](const ProgramStart& start) {
        opened.push_back(start.program);
        return true;
    });
    for (const char16_t* target : {u"www.example.org/a", u"//example.org/b", u"C:\\offer.pdf#2"})
        page.element->OnLinkClicked(target);
    SetProgramStarter(former);
    EXPECT_EQ(opened, (std::vector<std::u16string>{u"http://www.example.org/a", u"https://example.org/b",
                                                   u"file:///offer.pdf"}));
}

TEST(Pages, ShowTheirGridAsBeforeWhenTheUserGoesOnWriting)
{
    Page page;
    ASSERT_TRUE(page.element);
    // A reference to the editor's own option, so the checks below see what browsing does to it.
    bool& showsGrid = page.element->GetEditor().GetPaintOptions().showsGrid;
    // Both values are tried: with one alone, an end of browsing that just switched the grid on or
    // off would pass as well.
    for (const bool isShown : {false, true}) {
        showsGrid = isShown;
        page.element->Browse(true);
        EXPECT_FALSE(showsGrid);
        page.element->Browse(false);
        EXPECT_EQ(showsGrid, isShown);
    }
}

TEST(Pages, LeadToTheirNamedPlaces)
{
    Page page;
    ASSERT_TRUE(page.element);
    std::string lines;
    for (int line = 0; line < 60; ++line)
        lines += "<p>line</p>";
    C_Fe__RteEdit& editor = page.element->GetEditor();
    // The lines before the heading push it out of view, and those after it leave enough text to
    // scroll it up to the top edge.
    editor.GetEngine().SetHtmlText(lines + "<h2 id='end'>End</h2>" + lines);
    Screen().Run();
    page.element->OnLinkClicked(u"#end");
    // The place is measured from the top of the view. A few pixels are allowed, as the heading may
    // have space above it.
    EXPECT_NEAR(editor.GetPlaceRect(*editor.GetEngine().FindBookmark(u"end")).top, 0, 30);
}

TEST(Pages, LeadToPlacesOnOtherPages)
{
    const std::filesystem::path file = ::testing::TempDir() + "places" + std::to_string(getpid()) + ".html";
    std::ofstream page(file);
    for (int line = 0; line < 60; ++line)
        page << "<p>line</p>" << (line == 30 ? "<h2 id='here'>Here</h2>" : "");
    // Closed by hand because the stream would otherwise hold back part of the page while the link
    // reads the file.
    page.close();
    Page result(true);
    ASSERT_TRUE(result.element);
    result.element->OnLinkClicked(file.u16string() + u"#here");
    C_Fe__RteEdit& editor = result.element->GetEditor();
    EXPECT_NEAR(editor.GetPlaceRect(*editor.GetEngine().FindBookmark(u"here")).top, 0, 30);
    std::filesystem::remove(file);
}

TEST(Pages, TakeTheirSourceAsAPageOrAsAText)
{
    Page page;
    ASSERT_TRUE(page.element);
    C_Fe__RteEdit& editor = page.element->GetEditor();
    C_RichTextEngine& engine = editor.GetEngine();
    // The source is on the clipboard as text only. The best form still recognises a page in it and
    // inserts "one", while plain text keeps the tags as letters, beginning with "<ht".
    platform::SetClipboardText(u"<html><body><p>one</p></body></html>");
    for (const CRte::PasteForm form : {CRte::PasteForm::Best, CRte::PasteForm::PlainText}) {
        // Selected first, so that each paste replaces what the one before left and the text can be
        // read from place 0.
        engine.SelectAll();
        editor.Paste(form);
        EXPECT_EQ(engine.GetText({0, 3}), form == CRte::PasteForm::Best ? u"one" : u"<ht");
    }
    engine.SetHtmlText("<p>onetwo</p>");
    engine.SetCaret(3);
    editor.SetFocus();
    // Control and Enter insert a line break, \v, between "one" and "two" and no page break. The
    // caret is at 3 for that and the key needs the focus.
    Screen().Key(VK_RETURN, {VK_CONTROL});
    EXPECT_EQ(engine.GetText({0, 7}), u"one\vtwo") << "a page of the web has no paper";
}

// The server gets the pictures with the page when it asks for them. What is no picture stays a name.
TEST(Pages, CanHoldThePicturesThatTheyName)
{
    const std::filesystem::path folder = ::testing::TempDir() + "page_test" + std::to_string(getpid());
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "a dot.gif", std::ios::binary)
        << std::string_view("GIF89a\2\0\1\0\x80\0\0\0\0\0\xFF\xFF\xFF,\0\0\0\0\2\0\1\0\0\2\2\4\n\0;", 36);
    std::ofstream(folder / "secret") << "no picture";
    // The ">" inside the first tag's alt text must not be taken for the end of the tag, or its src
    // would be missed. The first file's name also has a space, written as %20.
    const std::string named = "<p>a<img alt='>' src='" + (folder / "a%20dot.gif").string() + "'><img src='" +
                              (folder / "secret").string() + "'>b</p>";
    Page page;
    ASSERT_TRUE(page.element);
    page.element->GetEditor().GetEngine().SetHtmlText(named);
    // As long as the setting is off, the page comes back letter for letter, with its names and
    // quotes.
    EXPECT_EQ(Utf8FromWide(page.element->GetText().GetView()), named);
    g_ClientSettings.htmlEmbedsPictures = 1;
    const std::string whole = Utf8FromWide(page.element->GetText().GetView());
    // The GIF is embedded as a PNG, so it is converted and not just copied.
    EXPECT_NE(whole.find("src=\"data:image/png;base64,"), std::string::npos) << whole;
    EXPECT_NE(whole.find("secret"), std::string::npos) << whole;
    // What follows the first picture stays as it was, down to the single quote that ends the
    // second name.
    EXPECT_TRUE(whole.ends_with("'>b</p>")) << whole;
    g_ClientSettings.htmlEmbedsPictures = 0;
    std::filesystem::remove_all(folder);
}

TEST(Pages, TakeTheLooksOfTheirMenus)
{
    enum : uint32_t {
        kFirstHeading = 12112,
        kQuote = 12119,
        kTypewriter = 12122,
        kParagraph = 12124,
        kAlignRight = 12126,
        kAlignCentre = 12127,
        kJustify = 12128,
        kBoldText = 12129,
        kStrikeText = 12134,
        kPlainText = 12135,
        kNumbers = 12136,
        kBullets = 12137,
        kThirdLevel = 12140,
        kTextColour = 12174,
    };
    const TestStage stage;
    C_RichTextEngine engine;
    engine.SetHtmlText("<p>one</p><p>two</p>");
    // The command is used without a check for null, so each id in this test has to be a known one.
    const auto run = [&engine](uint32_t id) { FindHtmlCommand(id)->run(0, engine, nullptr); };
    const auto isChecked = [&engine](uint32_t id) { return FindHtmlCommand(id)->isChecked(engine); };
    engine.Select(0, 3);
    for (uint32_t id = kBoldText; id <= kStrikeText; ++id) { // and italic, underlined, raised and lowered letters
        EXPECT_FALSE(isChecked(id)) << id;
        run(id);
        EXPECT_TRUE(isChecked(id)) << id;
        run(id);
        EXPECT_FALSE(isChecked(id)) << id;
    }
    for (const uint32_t id : {kAlignRight, kAlignCentre, kJustify}) {
        run(id);
        EXPECT_TRUE(isChecked(id)) << id;
    }
    // The second pass starts with numbers on and replaces them by bullets, so a paragraph has one
    // kind of list at a time.
    for (const uint32_t id : {kNumbers, kBullets}) {
        run(id);
        EXPECT_TRUE(isChecked(id)) << id;
        EXPECT_FALSE(isChecked(id == kNumbers ? kBullets : kNumbers)) << id;
    }
    for (int i = 0; i < 2; ++i) { // it is the level itself, not a step
        // Levels count from 0, so the third one is 2.
        run(kThirdLevel);
        EXPECT_EQ(engine.GetParagraphFormat().listLevel, 2);
    }
    // Bullets are still on from the loop above, and choosing them again ends the list.
    run(kBullets);
    EXPECT_FALSE(engine.GetList());

    // The quote's indent is added to what the paragraph has, so it is compared with the former
    // value. Choosing the command a second time takes the 600 away on both sides.
    const int32_t left = engine.GetParagraphFormat().left;
    run(kQuote);
    EXPECT_EQ(engine.GetParagraphFormat().left, left + 600);
    EXPECT_EQ(engine.GetParagraphFormat().right, 600);
    run(kQuote);
    EXPECT_EQ(engine.GetParagraphFormat().left, left);
    EXPECT_EQ(engine.GetParagraphFormat().right, 0);

    const S_CharacterFormat usual = engine.GetCharacterFormat();
    // The first choice of a colour is cancelled and must change nothing, the second is red.
    Answers().Color(std::nullopt).Color(RGB(255, 0, 0));
    run(kTextColour);
    EXPECT_EQ(engine.GetCharacterFormat(), usual);
    run(kTextColour);
    // The typewriter font is added to the red and does not reset it. Plain text below takes both
    // back to the values kept in "usual".
    run(kTypewriter);
    EXPECT_EQ(engine.GetCharacterFormat().colour, RGB(255, 0, 0));
    EXPECT_EQ(engine.GetCharacterFormat().face, u"Courier New");
    run(kPlainText);
    EXPECT_EQ(engine.GetCharacterFormat().colour, usual.colour);
    EXPECT_EQ(engine.GetCharacterFormat().face, usual.face);

    engine.SetCaret(1); // a heading is the whole paragraph
    // Greater than any size, so that the first heading passes the comparison.
    int32_t former = INT32_MAX;
    for (uint32_t level = 0; level < 6; ++level) {
        run(kFirstHeading + level);
        EXPECT_TRUE(isChecked(kFirstHeading + level)) << level;
        // The command ran with the caret inside "one". At the end of the word the caret shows that
        // the letters after it have changed too.
        engine.SetCaret(3);
        // The exchange returns the size of the level before and keeps the present one for the next
        // pass, so each level must be smaller than the last.
        EXPECT_LT(engine.GetCharacterFormat().size, std::exchange(former, engine.GetCharacterFormat().size)) << level;
        EXPECT_TRUE(engine.GetCharacterFormat().style & kBold);
        EXPECT_TRUE(engine.GetParagraphFormat().keepWithNext);
    }
    run(kParagraph);
    EXPECT_TRUE(isChecked(kParagraph));
    EXPECT_EQ(engine.GetCharacterFormat().size, usual.size);
    EXPECT_FALSE(engine.GetCharacterFormat().style & kBold);
    // The second paragraph begins at 4, so 6 is inside "two".
    engine.SetCaret(6);
    EXPECT_EQ(engine.GetCharacterFormat().size, usual.size) << "the next one was not asked about";
}

TEST(Pages, ChangeTheirTablesByCommands)
{
    const TestStage stage;
    // A tab divides cells and a line feed ends a row, so "a\tb\n\t\nc\td\n" is the table with an
    // empty row in the middle. The caret is in "d": rows are added above or below the second row,
    // columns to the left or right of the second column, and the removals take just that row or
    // column.
    const std::pair<uint32_t, const char16_t*> cases[] = {
        {12167, u"a\tb\n\t\nc\td\n"}, {12168, u"a\tb\nc\td\n\t\n"}, {12169, u"a\tb\n"},
        {12170, u"a\t\tb\nc\t\td\n"}, {12171, u"a\tb\t\nc\td\t\n"}, {12172, u"a\nc\n"},
    };
    for (const auto& [command, text] : cases) {
        C_RichTextEngine engine;
        engine.SetHtmlText("<table border=1><tr><td>a<td>b<tr><td>c<td>d</table>");
        engine.SetCaret(7); // in the last cell
        FindHtmlCommand(command)->run(0, engine, nullptr);
        EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), text) << command;
    }

    constexpr uint32_t kBorderColour = 786;
    C_RichTextEngine engine;
    engine.SetHtmlText("<table border=1><tr><td>a<td>b<tr><td>c<td>d</table>");
    const auto ColourOf = [&](int32_t cell) {
        // Each cell takes its letter and an end, and each row one more place: the four cells begin
        // at 0, 2, 5 and 7.
        engine.SetCaret(2 * cell + cell / 2); // rows have an end, too
        return engine.GetRowFormat(*engine.GetCell())->cells[static_cast<size_t>(cell % 2)].borders.left.colour;
    };
    const COLORREF usual = ColourOf(0);
    Answers().Color(std::nullopt).Color(RGB(255, 0, 0));
    // In the first pass the choice is cancelled and the borders keep their colour. In the second
    // all four cells turn red, although the caret is in one of them and nothing is selected.
    for (const COLORREF colour : {usual, RGB(255, 0, 0)}) {
        FindHtmlCommand(kBorderColour)->run(0, engine, nullptr);
        for (const int32_t cell : {0, 1, 2, 3})
            EXPECT_EQ(ColourOf(cell), colour) << cell;
    }
}

TEST(Pages, SeparatorsStandBetweenTheTextsAroundThem)
{
    const struct
    {
        // Equal places are a mere caret at the start, middle or end of the text. The last case
        // selects "ab": the line goes in after it and does not replace it.
        TextPlace anchor, caret;
        const char16_t* text;
        size_t rule; // the index of the paragraph with the line
    } cases[] = {{0, 0, u"\nabcd", 0}, {2, 2, u"ab\n\ncd", 1}, {4, 4, u"abcd\n\n", 1}, {0, 2, u"ab\n\ncd", 1}};
    for (const auto& c : cases) {
        C_RichTextEngine engine;
        engine.SetHtmlText("<p>abcd</p>");
        engine.Select(c.anchor, c.caret);
        constexpr uint32_t kSeparator = 12153;
        FindHtmlCommand(kSeparator)->run(0, engine, nullptr);
        EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), c.text);
        // The separator is an empty paragraph with a border below. In "ab\n\ncd" it is the one
        // with index 1, between the two halves.
        EXPECT_TRUE(engine.GetDocument().GetParagraph(c.rule).format->borders.bottom) << c.anchor;
        // One step takes back the split of the text and the line together.
        engine.Undo();
        EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"abcd");
    }
}

} // namespace
} // namespace client
