// Letters: the user edits a document of the server, and the server gets it back.

#include "tests/client_run.h"

#include "sample/cup_picture.h"
#include "sample/elements/html_text.h"

#include "base/process/client_settings.h"
#include "base/xml/xml_string.h"
#include "editors/engine/rte_menus.h"
#include "editors/html_editor.h"
#include "editors/rich_text_editor.h"
#include "editors/style_list.h"
#include "platform/dialog/dialog.h"
#include "platform/draw/metafile.h"
#include "platform/exchange/clipboard.h"
#include "platform/system/process.h"
#include "platform/testing/answers.h"
#include "rich_text/html_writer.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::MaskEdit;
using sample::RichText;
using sample::S_Event;
using sample::Server;
using sample::Update;

namespace rich_text_test {

// Checks the editors for letters in RTF and pages in HTML, from the document that the server sends
// to the one it gets back. A test puts an editor into a form of the test server and acts on it
// with mouse, keys or commands. Then it looks at the engine's text and formats, at copied or saved
// HTML, or at the events that reach the server. Where a command asks a question, the prepared
// answer runs while the dialog is open and can change the form beneath it. The letter here has a
// protected field, {Total}, in its second line.
constexpr char kLetter[] =
    "{\\rtf1\\ansi{\\fonttbl{\\f0 Arial;}}\\f0\\fs24 Dear {\\b Anna},\\par {\\protect \\{Total\\}} is due.}";

// Skips the events before the next document, and these are lost to the caller. Where no event
// comes within a second, the one with code -1 is returned, so that a test fails on its checks and
// does not hang.
S_Event NextDocument(Server& server)
{
    S_Event event;
    do
        event = server.NextEvent(1000);
    while (event.code != COM_UpdateElement && event.code != -1);
    return event;
}

TEST(RichText, CommandsAreEnabledWhereTheyHaveAnEffect)
{
    TestStage stage;
    Server server(Commands().Show(Form(100, "Letter").Size(380, 280).Add(RichText(201, kLetter).At(10, 10, 300, 200))));
    ClientRun run(server);
    auto& element = run.Find<C_Feme_RTFEdit>(201);
    C_BaseRteEditCtrl& editor = element.GetEditor();

    // The command depends on the cursor: it is enabled where there is a page break to remove, as
    // right after inserting one.
    EXPECT_FALSE(editor.IsCommandEnabled(kEditorRemovePageBreak));
    editor.ExecuteCommand(kRtePageBreak);
    EXPECT_TRUE(editor.IsCommandEnabled(kEditorRemovePageBreak));
    editor.ExecuteCommand(kEditorRemovePageBreak);
    EXPECT_FALSE(editor.IsCommandEnabled(kEditorRemovePageBreak));

    EXPECT_FALSE(editor.IsCommandEnabled(kEditorLanguage));
    element.OfferLanguages(true);
    EXPECT_TRUE(editor.IsCommandEnabled(kEditorLanguage));
    // The languages are still offered, but the option takes the command away all the same.
    element.SetEditorOption(4, false, 0x100);
    EXPECT_FALSE(editor.IsCommandEnabled(kEditorLanguage));

    // Choosing the page layout a second time must keep it, since the command selects a view and
    // does not toggle it.
    for (int times = 0; times < 2; ++times) {
        editor.ExecuteCommand(kRtePageLayout);
        EXPECT_TRUE(editor.IsCommandChecked(kRtePageLayout));
    }
    editor.ExecuteCommand(kEditorPreview);
    const std::pair<uint32_t, bool> inPreview[] = {
        {kEditorPrint, true}, {kEditorSaveAs, true}, {kEditorPreview, false}, {kEditorFind, false}};
    for (const auto& [command, isEnabled] : inPreview)
        EXPECT_EQ(editor.IsCommandEnabled(command), isEnabled) << command;
}

TEST(RichText, PageBreaksInFinishedLettersKeepLinesWhole)
{
    TestStage stage;
    Server server(Commands().Show(
        Form(100, "Letter")
            .Size(380, 280)
            .Add(RichText(201, kLetter, true).At(10, 10, 300, 200).ReadOnly().With(RichText::kBreaksPages))));
    ClientRun run(server);
    auto& element = run.Find<C_Feme_RTFEdit>(201);
    C_RichTextEngine& engine = element.GetEditor().GetEngine();
    const auto Text = [&] { return engine.GetText({0, engine.GetLastPlace()}); };
    Screen().Click(POINT{100, 60});
    // The first line with its line end takes the places 0 to 10, so {Total} begins at 11. The
    // selection begins inside the field and ends after it.
    engine.Select(12, 20); // this text is in the second line
    // Ctrl+Enter works although the letter is read-only, but the break goes before the whole line,
    // at place 11, and replaces nothing of the selection. The x is ignored.
    Screen().Key(VK_RETURN, {VK_CONTROL}).Type(u"x");
    EXPECT_EQ(Text(), u"Dear Anna,\n\f{Total} is due.");
    element.GetEditor().ExecuteCommand(kEditorRemovePageBreak);
    EXPECT_EQ(Text(), u"Dear Anna,\n{Total} is due.");
}

TEST(RichText, EmptyLettersAreRecognised)
{
    TestStage stage;
    Server server(Commands().Show(Form(100, "Letter").Size(380, 280).Add(RichText(201, "").At(10, 10, 300, 200))));
    ClientRun run(server);
    auto& element = run.Find<C_Feme_RTFEdit>(201);
    const std::pair<const char*, bool> letters[] = {
        {"", true}, {"{\\rtf1\\pard\\par}", true}, {"{\\rtf1{\\header Shop\\par}\\pard\\par}", false}, {"x", false}};
    for (const auto& [letter, isEmpty] : letters) {
        element.GetEditor().GetEngine().LoadBytes(letter);
        C_XmlString xml;
        element.WriteXmlContent(xml);
        // An empty letter is marked in the XML by a run of 40 zeros. Find gives a negative number
        // where there is none, so the comparison checks full letters as well as empty ones.
        EXPECT_EQ(xml.GetString().Find(std::u16string(40, u'0').c_str()) >= 0, isEmpty) << letter;
    }
}

TEST(RichText, WrittenTextIsSentToTheServer)
{
    TestStage stage;
    Server server(
        Commands().Show(Form(100, "Letter")
                            .Size(380, 280)
                            .Add(RichText(201, kLetter).At(10, 10, 300, 200).Framed().Reports(RichText::kLeaving))
                            .Add(MaskEdit(202, "").At(10, 220, 100, 20))));
    ClientRun run(server);
    auto& editor = run.Find<C_Feme_RTFEdit>(201);
    Screen().Click(POINT{100, 60}).Key(VK_END, {VK_CONTROL}).Key(VK_RETURN).Type(u"Größe");
    // The letter is sent when the focus leaves it, so this click on the other field causes the
    // event.
    Screen().Click(run.WindowOf(202));
    const std::string first = NextDocument(server).GetText();
    // RTF writes ö and ß as their bytes F6 and DF in the ANSI character set. The braces of the
    // field come back escaped, as plain ones would begin and end a group.
    EXPECT_NE(first.find("Gr\\'f6\\'dfe"), std::string::npos) << first;
    EXPECT_NE(first.find("\\{Total\\}"), std::string::npos);

    // A double click on a field name selects all of it, so that it can be replaced.
    C_RichTextEngine& engine = editor.GetEditor().GetEngine();
    // This is the place before the T of Total, so name + 1 lies inside the word, and the double
    // click lands there at half the height of the line.
    const TextPlace name = engine.Find(u"Total", 0, 0)->begin;
    const RECT place = editor.GetEditor().GetPlaceRect(name + 1);
    Screen().DoubleClick(OnScreen(editor.GetEditor().m_hWnd, {place.left, (place.top + place.bottom) / 2}));
    EXPECT_EQ(engine.GetText(engine.GetSelection()), u"{Total}");

    // From the second time on, only the changes are sent.
    Screen().Click(POINT{100, 60}).Key(VK_HOME, {VK_CONTROL}).Type(u"My ").Key(VK_HOME, {VK_SHIFT});
    // The typed word and its blank are selected by the key before, then cut once and pasted twice,
    // which gives My My Dear.
    Screen().Key('X', {VK_CONTROL}).Key('V', {VK_CONTROL}).Key('V', {VK_CONTROL});
    Screen().Click(run.WindowOf(202));
    const S_Event change = NextDocument(server);
    EXPECT_EQ(change.GetNumber(), 2);
    const std::string second = change.GetText();
    EXPECT_NE(second.find("My My Dear"), std::string::npos) << second;

    // Without changes, the event only says that there are none.
    Screen().Click(POINT{100, 60}).Click(run.WindowOf(202));
    EXPECT_EQ(NextDocument(server).GetNumber(), 0);
}

TEST(RichText, ALetterAsHighAsItsTextNeedsNoScrollBar)
{
    TestStage stage;
    std::string longText;
    for (int i = 0; i < 50; ++i)
        longText += "words that fill lines ";
    // One text fits on a line and the other fills many, so the height has to follow the content in
    // both directions from the given 50 pixels.
    for (const std::string& text : {std::string("short"), longText}) {
        Server server(Commands().Show(Form(100, "Letter")
                                          .Size(380, 600)
                                          .Add(RichText(201, "{\\rtf1 " + text + "}")
                                                   .At(10, 10, 300, 50)
                                                   .Anchored({.bottom = sample::Anchor::FitsContent}))));
        ClientRun run(server, 400, 700);
        C_Fe__RteEdit& editor = run.Find<C_Feme_RTFEdit>(201).GetEditor();
        constexpr int32_t kMargins = 8, kFrame = 4;
        const CRect window = run.Find<C_Feme_RTFEdit>(201).CWnd::WindowRect();
        // Each constant is the sum of two opposite sides. A text 100 pixels high needs a window of
        // 100 + 8 + 4 = 112.
        EXPECT_EQ(window.Height(), editor.ToPixels(editor.GetEngine().GetLayout().GetHeight()) + kMargins + kFrame);
        // A scroll bar would take its width from the client area, so the window may be wider by
        // the frame and by nothing else.
        EXPECT_EQ(editor.ClientRect().Width(), window.Width() - kFrame);
    }
}

TEST(RichText, HtmlIsSentBackAsHtml)
{
    TestStage stage;
    constexpr char kPage[] = "<p>Dear <b>Anna</b><a href=\"$MIRAV~EFG$\" data-id=\"7\">{Total}</a></p>";
    Server server(
        Commands().Show(Form(100, "Mail")
                            .Size(380, 280)
                            .Add(sample::HtmlText(201, kPage).At(10, 10, 300, 200).Reports(RichText::kLeaving))
                            .Add(MaskEdit(202, "").At(10, 220, 100, 20))));
    ClientRun run(server);
    Screen().Click(POINT{100, 60}).Key(VK_HOME, {VK_CONTROL}).Type(u"My ");
    Screen().Click(run.WindowOf(202));
    const std::string page = NextDocument(server).GetText();
    // Read directly, because NextDocument would skip this event. The document must reach the
    // server before the notice that the user has gone on to 202.
    const S_Event left = server.NextEvent(1000);
    EXPECT_EQ(left.code, COM_OutTrigger);
    EXPECT_EQ(left.numbers, (std::vector<int64_t>{202, 1, 1}));
    EXPECT_NE(page.find("My Dear <b>Anna</b><a href=\"$MIRAV~EFG$\" data-id=\"7\">{Total}</a>"), std::string::npos)
        << page;

    // Links may open web pages and mails, but nothing that could be a program.
    std::vector<std::u16string> opened;
    // Records what would be started and starts nothing. The function refers to the list above, so
    // the former starter is put back before that goes out of scope.
    const ProgramStarter former = SetProgramStarter([&](const ProgramStart& start) {
        opened.push_back(start.program);
        return true;
    });
    auto& editor = run.Find<C_Feme_RTFEdit>(201);
    // The scheme decides, without regard to upper and lower case: HTTPS is accepted and handed on
    // as written. Paths, links to files and the field's own target start nothing.
    for (const char16_t* target : {u"HTTPS://example.org/a?b=c", u"mailto:anna@example.org", u"sip:anna@example.org",
                                   u"/bin/true", u"file:///bin/true", u"$MIRAV~EFG$"})
        editor.OnLinkClicked(target);
    SetProgramStarter(former);
    EXPECT_EQ(opened, (std::vector<std::u16string>{u"HTTPS://example.org/a?b=c", u"mailto:anna@example.org",
                                                   u"sip:anna@example.org"}));

    const std::string path = testing::TempDir() + "saved_page.htm";
    Answers().File(std::u16string(path.begin(), path.end()));
    editor.GetEditor().ExecuteCommand(kEditorSaveAs);
    std::stringstream saved;
    saved << std::ifstream(path).rdbuf();
    EXPECT_NE(saved.str().find("My Dear <b>Anna</b>"), std::string::npos);
    std::filesystem::remove(path);
}

TEST(RichText, FormattedTextIsExchangedWithBrowsers)
{
    TestStage stage;
    Server server(Commands().Show(
        Form(100, "Mail").Size(380, 280).Add(sample::HtmlText(201, "<p>Dear Anna</p>").At(10, 10, 300, 200))));
    ClientRun run(server);
    auto& editor = run.Find<C_Feme_RTFEdit>(201);
    const UINT format = RegisterClipboardFormat(u"HTML Format");
    // StartHTML counts bytes from the beginning: the three header lines have 13, 20 and 18 with
    // their line ends, together 51. It must be adapted when a header line changes its length.
    constexpr char kClipping[] = "Version:0.9\r\nStartHTML:00000051\r\nEndHTML:00000079\r\n<p>some <b>offers</b></p>";
    SetClipboard({{format, GlobalFromBytes(std::as_bytes(std::span(kClipping))), {}}});
    Screen().Click(POINT{100, 60}).Key(VK_END, {VK_CONTROL}).Key('V', {VK_CONTROL});
    C_RichTextEngine& engine = editor.GetEditor().GetEngine();
    const auto found = engine.Find(u"offers", 0, 0);
    ASSERT_TRUE(found);
    // The selection serves twice: its format is asked for in the next line, and Ctrl+C copies it
    // afterwards.
    engine.Select(found->begin, found->end);
    EXPECT_TRUE(engine.GetCharacterFormat().style & kBold);

    Screen().Key('C', {VK_CONTROL});
    ASSERT_TRUE(OpenClipboard(run.Host()));
    // The memory belongs to the clipboard, so the text has to be examined before CloseClipboard.
    const auto* copied = static_cast<const char*>(GlobalLock(GetClipboardData(format)));
    EXPECT_NE(std::string_view(copied).find("<!--StartFragment-->"), std::string_view::npos);
    EXPECT_NE(std::string_view(copied).find("<b>offers</b>"), std::string_view::npos) << copied;
    CloseClipboard();

    // The commands for formats write the HTML tags that web pages use for them.
    const std::pair<uint32_t, const char*> looks[] = {{12132, "<sup>"}, {12128, "text-align:justify"},
                                                      {12112, "<h1"},   {12124, "<p"},
                                                      {12137, "<ul>"},  {12136, "<ol"}};
    // The commands run one after the other on the same selection and build on each other: the
    // heading becomes a paragraph again, and the bullets become numbers.
    for (const auto& [command, written] : looks) {
        editor.GetEditor().ExecuteCommand(command);
        EXPECT_NE(WriteHtml(engine.GetDocument()).find(written), std::string::npos) << command;
    }
}

TEST(RichText, PagesShowAsInABrowserUntilTheUserWritesOnThem)
{
    TestStage stage;
    constexpr char kPage[] =
        "<body style='font-family:Arial;font-size:10pt'><table width=560 cellpadding=6 bgcolor='#f0f4f8'><tr>"
        "<td width=140 bgcolor='#1f5f9f' valign=top><font color=white><b>Garden shop</b><br>Spring letter</font></td>"
        "<td><h2 style='margin:0'>Offers of the week</h2><p style='margin:6px 0'>"
        "<img align=left width=60 height=60 alt='A spade' src='https://example.org/spade.png'>Dear Anna, our spades "
        "are "
        "cheaper until Friday. They are made of steel, and their handles of ash. Whoever takes two gets gloves for "
        "nothing.</p><table width='100%' border=1><tr><th>Item<th width=80>Price</tr><tr><td>Spade<td align=right>19,90"
        "</tr><tr><td>Gloves<td align=right>4,50</tr></table></td></tr></table>"
        "<blockquote style='margin:8px 0 0 8px;border-left:2px solid #cccccc;padding-left:8px'>What does a rake cost?"
        "</blockquote><hr><p><a href='https://example.org/'>Shop</a></p></body>";
    Server server(
        Commands().Show(Form(100, "Mail").Size(640, 480).Add(sample::HtmlText(201, kPage).At(5, 5, 630, 470))));
    ClientRun run(server, 660, 500);
    auto& editor = run.Find<C_Feme_HTMLEdit>(201);
    C_Fe__RteEdit& control = editor.GetEditor();
    Screen().Click(POINT{300, 60});
    const uint32_t views[] = {12105, 12104};
    for (const uint32_t view : views) {
        // In the second round this also shows that the command for the first view has not switched
        // on both.
        EXPECT_FALSE(control.IsCommandChecked(view));
        control.ExecuteCommand(view);
        EXPECT_TRUE(control.IsCommandChecked(view));
        // Taken after the change of view, so that the comparison sees the effect of the typed x
        // alone.
        const size_t length = editor.GetText().GetView().size();
        Screen().Type(u"x");
        // With PICTURES set to a directory, each view is also saved there to be looked at, for
        // example as page-12105.png.
        if (const char* pictures = std::getenv("PICTURES"))
            Screen().Picture(std::string(pictures) + "/page-" + std::to_string(view) + ".png");
        // One comparison asks for two things: typing must do nothing in the first view, 12105, and
        // must change the length in the second, 12104.
        EXPECT_EQ(editor.GetText().GetView().size() == length, view == views[0]);
    }
}

TEST(RichText, TabMovesBetweenCellsAndCtrlTabInsertsOne)
{
    TestStage stage;
    constexpr char kTable[] = "{\\rtf1\\trowd\\cellx3000\\cellx6000\\pard\\intbl a\\cell b\\cell\\row\\pard end}";
    Server server(Commands().Show(Form(100, "Letter")
                                      .Size(380, 280)
                                      .Add(RichText(201, kTable).At(10, 10, 300, 200))
                                      .Add(MaskEdit(202, "").At(10, 220, 100, 20))));
    ClientRun run(server);
    auto& editor = run.Find<C_Feme_RTFEdit>(201);
    C_RichTextEngine& engine = editor.GetEditor().GetEngine();
    // The cursor starts in cell a. Tab takes it to cell b, and Ctrl+Tab writes a tab there. In the
    // expected text the first tab is the end of cell a, and the second is the written one.
    Screen().Click(POINT{100, 60}).Key(VK_HOME, {VK_CONTROL}).Key(VK_TAB).Key(VK_TAB, {VK_CONTROL}).Type(u"x");
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"a\t\txb\nend");
    // Behind the table the same keys write nothing and take the focus to the next field.
    Screen().Key(VK_END, {VK_CONTROL}).Key(VK_TAB, {VK_CONTROL});
    EXPECT_EQ(run.Controller().GetFocusedElement(), run.Controller().FindElement(202));
}

TEST(RichText, AFormCanCloseDuringAQuestionOfItsEditor)
{
    TestStage stage;
    for (const uint32_t command : {uint32_t{kEditorParagraph}, uint32_t{kEditorPasteContents}, 12156u}) {
        const bool isHtml = command == 12156;
        Form form(100, "Letter");
        isHtml ? form.Size(380, 280).Add(sample::HtmlText(201, "<p>Dear Anna</p>").At(10, 10, 300, 200))
               : form.Size(380, 280).Add(RichText(201, kLetter).At(10, 10, 300, 200));
        Server server(Commands().Show(form));
        ClientRun run(server);
        SetClipboardText(u"some text");
        auto& element = run.Find<C_Feme_RTFEdit>(201);
        // Runs while the dialog is open. The form's window is destroyed first and IDOK comes
        // after, so the command returns to an editor that is gone and must not apply the answer to
        // it.
        Answers().Dialog([&](HWND dialog) {
            run.Controller().FindForm(100)->DestroyFormWindow();
            platform::EndDialog(dialog, IDOK);
        });
        element.GetEditor().ExecuteCommand(command);
        // The reference to the element must not be used any more, so the controller is asked
        // instead.
        EXPECT_FALSE(run.Controller().FindElement(201));
    }
}

TEST(RichText, TheTextIsSentWhenTheServerLocksALetterDuringAQuestion)
{
    TestStage stage;
    for (const bool isHtml : {false, true}) {
        Form form(100, "Letter");
        isHtml ? form.Size(380, 280).Add(sample::HtmlText(201, "<p>Dear Anna</p>").At(10, 10, 300, 200))
               : form.Size(380, 280).Add(RichText(201, kLetter).At(10, 10, 300, 200));
        Server server(Commands().Show(Form(90, "Letters")).Show(form.Modal()));
        ClientRun run(server);
        Screen().Click(run.WindowOf(201)).Type(u"XYZ");
        Answers().Dialog([&](HWND dialog) {
            // The new set has no kEnabled, which locks the letter while its question is open. What
            // was typed before must reach the server nevertheless.
            server.Send(Commands().Change(Update(100).Attributes(201, sample::Element::kVisible)));
            // The heartbeat lets the client take the update now, while the command is still
            // waiting for the dialog.
            run.Controller().SendHeartbeat(true);
            platform::EndDialog(dialog, IDCANCEL);
        });
        run.Find<C_Feme_RTFEdit>(201).GetEditor().ExecuteCommand(kEditorParagraph);
        Screen().Run();
        EXPECT_NE(NextDocument(server).texts.at(0).find("XYZ"), std::string::npos) << isHtml;
    }
}

TEST(RichText, AfterAQuestionTheUserGoesOnInTheFieldThatTheServerHasChosen)
{
    TestStage stage;
    for (const uint32_t command : {uint32_t{kEditorParagraph}, 12156u}) {
        Form form(100, "Letter");
        command == 12156 ? form.Size(380, 280).Add(sample::HtmlText(201, "<p>Dear Anna</p>").At(10, 10, 300, 200))
                         : form.Size(380, 280).Add(RichText(201, kLetter).At(10, 10, 300, 200));
        Server server(Commands().Show(form.Add(MaskEdit(202, "").At(10, 220, 100, 20))));
        ClientRun run(server);
        Screen().Click(run.WindowOf(201));
        // The first round must leave the focus in the letter, because the second one begins there
        // and then sees it move.
        for (const bool isMoved : {false, true}) {
            // Noted before the command, since the dialog takes the focus away.
            const HWND letter = platform::GetFocus();
            Answers().Dialog([&](HWND dialog) {
                if (isMoved)
                    server.Send(Commands().Change(Update(100).Focus(202)));
                run.Controller().SendHeartbeat(true);
                platform::EndDialog(dialog, IDCANCEL);
            });
            run.Find<C_Feme_RTFEdit>(201).GetEditor().ExecuteCommand(command);
            Screen().Run();
            EXPECT_EQ(platform::GetFocus(), isMoved ? run.WindowOf(202) : letter) << command;
        }
    }
}

TEST(RichText, ClosingALetterWithASearchDialogMovesTheFocusToTheNextForm)
{
    TestStage stage;
    // The message of the search has to stay open until the step below has acted.
    Answers().LetBoxesAppear();
    Server server(Commands().Show(Form(100, "Letter")
                                      .Size(380, 280)
                                      .Add(RichText(201, kLetter).At(10, 10, 300, 200))
                                      .Add(MaskEdit(202, "").At(10, 220, 100, 20))));
    ClientRun run(server);
    Screen().Click(POINT{100, 60}).Key('F', {VK_CONTROL}).Type(u"zebra");
    // Registered before Enter is pressed, because that key does not return while the message is
    // open. The step runs in between, with the search dialog and the message on top of the letter.
    Screen().Later([&] {
        ASSERT_TRUE(ModalDialog()); // the message that nothing was found
        const Form next = Form(300, "Next").Modal().Add(MaskEdit(302, "").At(10, 10, 100, 20));
        // Removes the letter under its open dialogs and shows the next form in the same answer, so
        // the focus cannot go back to where it came from.
        server.Send(Commands().Change(Update(100).Remove(201)).Show(next));
        run.Controller().SendHeartbeat(true);
    });
    // The letter a goes wherever the focus is after the dialogs, so finding it in 302 proves that
    // the focus has arrived there.
    Screen().Key(VK_RETURN).Type(u"a");
    EXPECT_EQ(run.Find(302).GetText().GetView(), u"a");
}

TEST(RichText, PagesCanBeUtf16)
{
    TestStage stage;
    Server server(
        Commands().Show(Form(100, "Mail").Size(380, 280).Add(sample::HtmlText(201, "").At(10, 10, 300, 200))));
    ClientRun run(server);
    auto& editor = run.Find<C_Feme_HTMLEdit>(201);
    constexpr std::u16string_view kPage = u"<p>costs <b>5 \u20AC</b></p>";
    C_Buffer content;
    content.WriteInt32(1);
    content.WriteBoolByte(true);
    // The length counts bytes, not characters: the page has 23 characters, which makes 46.
    content.WriteInt32(static_cast<int32_t>(kPage.size() * sizeof(char16_t)));
    content.WriteBytes(kPage.data(), static_cast<int64_t>(kPage.size() * sizeof(char16_t)));
    C_Buffer received = content; // read from its beginning
    editor.ReadGroups(received, 0x10000);
    const C_RichTextEngine& engine = editor.GetEditor().GetEngine();
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"costs 5 \u20AC");
    // This page does not come as UTF-16. If the mark of the former page stayed on, two of its
    // bytes would be read as one character.
    run.Take(Update(100).Set(201, sample::HtmlText::Value("<p>free now</p>")));
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"free now") << "the next page is not";
}

TEST(RichText, LinksToFilesOpenInResultsAndBackReturns)
{
    TestStage stage;
    const std::string path = testing::TempDir() + "second_page.htm";
    // The temporary stream is closed at the end of this statement, so the file is complete before
    // the link is followed.
    std::ofstream(path) << "<p>Second page</p>";
    Server server(Commands().Show(
        Form(100, "Pages").Size(380, 280).Add(sample::HtmlText(201, "<p>First page</p>", true).At(10, 10, 300, 200))));
    ClientRun run(server);
    auto& view = run.Find<C_Feme_RTFEdit>(201);
    const auto Shown = [&] { return AnsiFromWide(view.GetText().GetView()); };
    // What follows the question mark is not part of the file's name and must be split off before
    // it is opened.
    view.OnLinkClicked(WideFromAnsi(path + "?0,3"));
    EXPECT_NE(Shown().find("Second page"), std::string::npos) << Shown();
    view.GetEditor().ExecuteCommand(kEditorBack);
    EXPECT_NE(Shown().find("First page"), std::string::npos) << Shown();
    EXPECT_FALSE(view.GetEditor().IsCommandEnabled(kEditorBack));
    std::remove(path.c_str());
}

TEST(RichText, TheServerSearchesAndBringsStyles)
{
    TestStage stage;
    C_Buffer search;
    search.WriteInt32(201);
    search.WriteMultiString(C_MultiString("ANNA"));
    search.WriteInt32(2); // whole words, without regard to upper and lower case
    search.WriteMultiString(C_MultiString(""));
    search.WriteInt32(-1);
    constexpr int32_t kSearch = 7;
    Server server(Commands()
                      .Show(Form(100, "Letter").Size(380, 280).Add(RichText(201, kLetter).At(10, 10, 300, 200)))
                      .Ask(COM_OOB_WinEditorFind, kSearch, search));
    ClientRun run(server);
    S_Event event;
    // The answer is recognised by the number given with the request, 7. Other events before it are
    // passed over, and code -1 ends the waiting.
    do
        event = server.NextEvent(1000);
    while (event.code != -1 && !event.IsAnswer(kSearch, 1));
    EXPECT_TRUE(event.IsAnswer(kSearch, 1));
    auto& editor = run.Find<C_Feme_RTFEdit>(201);
    EXPECT_EQ(editor.GetSelectedText(), u"Anna");

    C_Buffer styles;
    {
        // The nested level ends with this block, which must happen before the buffer is copied for
        // reading.
        const C_NestedLevel list(styles);
        styles.WriteInt32(2);
        C_RtfStyle foreign;
        foreign.name = u"Adresse";
        // This style has a look for language 41 alone, which is made the second language before
        // the styles are read.
        foreign.languages[41].font = C_FontDescription(C_MultiString("Georgia"), 9, 0);
        foreign.languages[41].language = 41;
        foreign.WriteNested(styles);
        C_RtfStyle style;
        style.name = u"Address";
        C_RtfStyleLanguage look;
        look.language = static_cast<int16_t>(run.Controller().GetLanguage());
        look.font = C_FontDescription(C_MultiString("Courier New"), 9, kBold);
        look.paragraphFlags = 2;
        look.left = 720;
        look.lineSpacing = 50;
        look.spacingMode = 1;
        style.languages[look.language] = look;
        style.WriteNested(styles);
        styles.EndRecord();
    }
    C_Buffer received = styles; // read from its beginning
    GetRtfStyleList().SetSecondLanguage(41);
    editor.ReadStyles(received);
    C_RichTextEngine& engine = editor.GetEditor().GetEngine();
    engine.ApplyStyle(engine.FindStyle(u"Address"));
    EXPECT_EQ(engine.GetCharacterFormat().face, u"Courier New");
    // Sizes are in twips: 9 points times 20 make 180. The line spacing of 50 arrives below as 360,
    // one and a half times the 240 of a single line.
    EXPECT_EQ(engine.GetCharacterFormat().size, 180);
    EXPECT_EQ(engine.GetParagraphFormat().alignment, TextAlignment::Right);
    EXPECT_EQ(engine.GetParagraphFormat().left, 720);
    EXPECT_EQ(engine.GetParagraphFormat().lineMultiple, 360);
    engine.ApplyStyle(engine.FindStyle(u"Adresse"));
    EXPECT_EQ(engine.GetCharacterFormat().face, u"Georgia") << "in the server's second language";
}

TEST(RichText, ResultsShowGraphicsInTheirPlacesEvenOnTopOfThePage)
{
    TestStage stage;
    // One graphic is in the header and one in the text, where a blank stands before its number.
    // Both spellings must be recognised.
    constexpr char kResult[] = "{\\rtf1\\ansi{\\header\\pard Top{\\protect \\{Grafik#99\\}}\\par}"
                               "\\pard Text{\\protect \\{Grafik# 98\\}}{\\protect \\{Total\\}}\\par}";
    Server server(
        Commands().Show(Form(100, "Result").Size(380, 280).Add(RichText(201, kResult, true).At(10, 10, 300, 200))));
    ClientRun run(server);
    // The server has no value for these two fields, so they are empty.
    const std::string shown = AnsiFromWide(run.Find(201).GetText().GetView());
    EXPECT_NE(shown.find("Top"), std::string::npos) << shown;
    EXPECT_NE(shown.find("Total"), std::string::npos) << shown;
    EXPECT_EQ(shown.find("Grafik"), std::string::npos) << shown;
}

TEST(RichText, GraphicsFitIntoTheirBoxes)
{
    enum : int32_t { kCup = 1001, kDrawing = 1002 };
    const std::vector<uint8_t> cup = sample::DrawCup(0x4A2A18);
    platform::ENHMETAHEADER header;
    // The frame of a metafile is in hundredths of a millimetre, so 2540 are 25.4 mm, which is 1440
    // twips.
    header.rclFrame = {0, 0, 2540, 2540}; // an inch
    const std::string drawing = std::string(reinterpret_cast<const char*>(&header), sizeof header) + std::string(8, 0);
    // The box keeps 200 twips of its width and 100 of its height of 2100, so a width of 4200
    // leaves 4000 by 2000. Without proportions a picture fills this space. With them it stays
    // square: a width of 680 leaves 480, and 920 leaves 720. In the wide box the drawing grows
    // from 1440 to the full height of 2000, while the cup stays at 960.
    const struct
    {
        int32_t graphic, boxWidth;
        bool isProportional;
        SIZE size; // in twips, as that of the box
    } cases[] = {
        {kCup, 4200, false, {4000, 2000}}, {kDrawing, 4200, false, {4000, 2000}}, {kCup, 4200, true, {960, 960}},
        {kCup, 680, true, {480, 480}},     {kDrawing, 4200, true, {2000, 2000}},  {kDrawing, 920, true, {720, 720}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.graphic << " in " << c.boxWidth);
        const TestStage stage;
        g_ClientSettings.rtfProportionalTextBoxGraphics = c.isProportional;
        const std::string result = "{\\rtf1{\\shp{\\*\\shpinst\\shpright" + std::to_string(c.boxWidth) +
                                   "\\shpbottom2100{\\sp{\\sn shapeType}{\\sv 202}}{\\shptxt {\\protect \\{Grafik#" +
                                   std::to_string(c.graphic) + "\\}}\\par}}}beside\\par}";
        const Server server(Commands()
                                .Picture(kCup, {reinterpret_cast<const char*>(cup.data()), cup.size()})
                                .Picture(kDrawing, drawing)
                                .Show(Form(100, "Result").Add(RichText(201, result, true).At(10, 10, 300, 200))));
        ClientRun run(server);
        // The first object of the letter is the text box. The picture is in the first paragraph of
        // the box, attached to the format of its first character.
        const S_TextObject* box = run.Find<C_Feme_RTFEdit>(201).GetEditor().GetEngine().GetObject(0);
        ASSERT_TRUE(box && !box->story.empty());
        const S_TextObject* picture = box->story[0]->GetFormat(0)->object.get();
        ASSERT_TRUE(picture);
        EXPECT_EQ(picture->width, c.size.cx);
        EXPECT_EQ(picture->height, c.size.cy);
    }
    // The setting is global and would otherwise hold for the tests that run after this one.
    g_ClientSettings.rtfProportionalTextBoxGraphics = 0;
}

} // namespace rich_text_test
