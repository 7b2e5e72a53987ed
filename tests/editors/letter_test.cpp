// A whole letter is written by keyboard only, printed into a PDF file, sent to the server, and read back unchanged.
// While the user writes, the server sends other letters and fills fields.

#include "tests/editors/letter.h"

#include "sample/elements/html_text.h"
#include "sample/elements/mask_edit.h"

#include "forms/element_commands.h"
#include "platform/window/thread_queue.h"
#include "syntax/dictionaries.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <unistd.h>

namespace client::letter_test {

using ::testing::HasSubstr;

// The steps build on one another: each part is added where the caret was left by the part before,
// and the text that is printed, sent and loaded again at the end holds them all. What a dialog or
// menu shall be answered with is always set before the keys that open it, because the call that
// opens it comes back only when it is closed.
TEST_F(Letters, AreWrittenWithTheKeyboardPrintedAndSent)
{
    TestStage stage;
    // The second element, 202, is there to be clicked at the end. The letter reports when it is
    // left, and for that the focus needs somewhere to go.
    sample::Server server(sample::Commands()
                              .Fonts({"Arial 11"})
                              .Show(sample::Form(100, "Letter")
                                        .Size(680, 480)
                                        .Add(RichText(201, "")
                                                 .At(5, 5, 670, 440)
                                                 .With(RichText::kToolbar | RichText::kMenuBar | RichText::kRuler)
                                                 .Reports(RichText::kLeaving))
                                        .Add(sample::MaskEdit(202, "").At(5, 450, 100, 20))));
    ClientRun run(server, 700, 520);
    auto* element = dynamic_cast<C_Feme_RTFEdit*>(run.Controller().FindElement(201));
    ASSERT_TRUE(element);
    const C_RichTextEngine& engine = element->GetEditor().GetEngine();

    // The address, with a field of the server, and a heading.
    Screen().Click(POINT{300, 300});
    // The field comes through the element's own method, as from the server. Its text must later be
    // found in the print like typed text.
    element->InsertField(C_StringU(u"Anna Müller"), "customer");
    Screen().Key(VK_RETURN).Type(u"Teichweg 5").Key(VK_RETURN).Key(VK_RETURN).Type(u"Your order");
    Screen().Later([this] { Picture("menu"); });
    Menu('O', {VK_ESCAPE});
    Screen().Key(VK_ESCAPE);
    Dialog([this] {
        Screen().Key(VK_DOWN);
        Picture("styles");
        Screen().Key('A', {VK_MENU});
    });
    Menu('O', {'E'});
    // Level 0 is that of the first heading, 9 that of ordinary text, as the next check shows. The
    // style must have been applied to the paragraph with the caret, not just chosen in the dialog.
    EXPECT_EQ(engine.GetParagraphFormat().outlineLevel, 0);
    Screen().Key(VK_RETURN).Type(u"Thank you for your ordr. We send you:").Key(VK_RETURN).Key(VK_F7);
    EXPECT_EQ(engine.GetParagraphFormat().outlineLevel, 9) << "behind a heading goes text";
    Picture("spelling");

    // A table with merged cells and borders.
    Dialog([] { Screen().Type(u"3").Key(VK_TAB).Type(u"3").Key(VK_RETURN); });
    Menu('T', {'I', 'T'});
    // The table has nine cells and gets eight texts. The Tab behind the last one moves into the
    // ninth cell, which stays empty: the bottom row is "Sum", "7.80" and nothing.
    for (const char16_t* text : {u"Article", u"Price", u"Note", u"Coffee", u"7.80", u"good", u"Sum", u"7.80"})
        Screen().Type(text).Key(VK_TAB);
    // Extends the selection from the empty ninth cell back into the eighth, so that two cells are
    // selected for merging.
    Screen().Key(VK_LEFT, {VK_SHIFT});
    Picture("cells");
    Menu('T', {'M'});
    // Merging must leave the caret in a cell. The shading is read through this cell below, which
    // would be undefined if there were none.
    ASSERT_TRUE(engine.GetCell());
    Answers().Dialog([this](HWND dialog) {
        constexpr int kTabs = 90;
        // From the first page, Left does nothing and Right goes to the second. From the second,
        // Left and Right lead to the first and back. Both ways end on the same page.
        SetFocus(GetDlgItem(dialog, kTabs));
        // The dialog opens on the page that was used last.
        Screen().Key(VK_LEFT).Key(VK_RIGHT).Key('S', {VK_MENU}).Type(u"20");
        Picture("borders");
        Screen().Key(VK_RETURN);
    });
    Menu('O', {'O'});
    // The shading is kept in hundredths of a percent, so the 20 typed in the dialog becomes 2000.
    EXPECT_EQ(engine.GetRowFormat(*engine.GetCell())->cells[0].shading.percent, 2000);
    // Leaves the table; the list would otherwise begin inside a cell.
    Screen().Key(VK_END, {VK_CONTROL});

    // The letter gets a list and a picture.
    Dialog([] { Screen().Key(VK_RIGHT).Key(VK_RETURN); });
    Menu('O', {'N'});
    Screen().Type(u"rinse the pot").Key(VK_RETURN).Type(u"warm the cups").Key(VK_RETURN).Key(VK_RETURN);
    // The process number keeps test programs that run at the same time from writing to the same
    // file.
    const std::string picture = ::testing::TempDir() + "letter_" + std::to_string(getpid()) + ".bmp";
    {
        // The inner block closes the stream at its end, so the bytes are written out before the
        // menu opens the file.
        std::ofstream file(picture, std::ios::binary);
        const char head[] =
            "BM\x3A\0\0\0\0\0\0\0\x36\0\0\0\x28\0\0\0\1\0\0\0\1\0\0\0\1\0\x18\0\0\0\0\0\4\0\0\0\0\0\0\0\0"
            "\0\0\0\0\0\0\0\0\0\0\0\x40\x90\xE0\0";
        // The literal has zeros inside, so its length must come from sizeof. One is taken off for
        // the zero that the language adds at the end.
        file.write(head, sizeof head - 1);
    }
    Answers().File(std::u16string(picture.begin(), picture.end()));
    Menu('I', {'P'});
    // A picture takes one place in the text, and the caret stands behind it after inserting. The
    // object is therefore looked up one place before the caret.
    ASSERT_TRUE(engine.GetObject(engine.GetCaret() - 1));
    Dialog([] { Screen().Type(u"1").Key(VK_TAB).Type(u"3").Key(VK_RETURN); });
    Menu('O', {'I'});
    Picture("picture");

    // The footer gets page numbers, and the page a text box.
    Dialog([this] {
        // The two Alt keys insert fields, not digits. The print shows them filled in, as "Page 1
        // of 1".
        Screen().Type(u"Page ").Key('P', {VK_MENU}).Type(u" of ").Key('N', {VK_MENU});
        Picture("header");
        // Closes the dialog with Ctrl and Enter, as the text box below does too.
        Screen().Key(VK_RETURN, {VK_CONTROL});
    });
    Menu('I', {'H'});
    EXPECT_TRUE(engine.GetSection().headers[kHeader]);
    Dialog([] { Screen().Type(u"in a box").Key(VK_RETURN, {VK_CONTROL}); });
    Menu('I', {'T', 'H'});
    Picture("everything");

    Menu('F', {'V'});
    Picture("preview");
    // The preview hides the toolbar, and Escape must bring it back together with the editing view.
    EXPECT_FALSE(element->HasToolbar());
    Screen().Key(VK_ESCAPE);
    EXPECT_TRUE(element->HasToolbar());

    const std::string paper = ::testing::TempDir() + "letter_" + std::to_string(getpid()) + ".pdf";
    Answers().File(std::u16string(paper.begin(), paper.end()));
    Menu('F', {'A'});
    const std::string printed = TextOfPdf(paper);
    // These texts stand for different parts of the letter: the numbered pages, the server's field,
    // the heading, the table, the list with its bullet, and the text box.
    for (const char* text : {"Page 1 of 1", "Anna Müller", "Your order", "Coffee", "• rinse", "in a box"})
        EXPECT_THAT(printed, HasSubstr(text));

    // The server gets the document, which looks the same when it is opened again.
    const auto NextDocument = [&] {
        // Skips other events until a changed element is reported. A code of -1 means that none
        // came in time; it ends the loop, so a missing report fails the checks below instead of
        // hanging the test.
        sample::S_Event event;
        do
            event = server.NextEvent(1000);
        while (event.code != COM_UpdateElement && event.code != -1);
        return event;
    };
    // Taken before the click, so that it is what the editor held when the user left. The click
    // into 202 then takes the focus away and makes the letter send itself.
    const std::string written = engine.GetRtfText();
    Screen().Click(run.Controller().FindElement(202)->GetHwnd());
    const std::string sent = NextDocument().GetText();
    // The value may end with a zero, which is cut off. Without one, find returns npos and substr
    // keeps the whole text.
    EXPECT_EQ(sent.substr(0, sent.find('\0')), written);
    C_RichTextEngine again;
    ASSERT_TRUE(again.LoadBytes(sent));
    // First the plain text is compared, then the RTF written anew from the loaded document. The
    // second also finds formats that were lost while the words stayed.
    EXPECT_EQ(again.GetText({0, again.GetLastPlace()}), engine.GetText({0, engine.GetLastPlace()}));
    const std::string second = again.GetRtfText();
    // With both ends given, mismatch stops at the end of the shorter text. The message prints the
    // part that is equal, so the first difference lies right behind its last character, unless it
    // was cut at 9000.
    const auto place = std::mismatch(written.begin(), written.end(), second.begin(), second.end()).second;
    EXPECT_TRUE(second == written) << "differs behind " << std::string(second.begin(), place).substr(0, 9000);
    std::filesystem::remove(picture);
    std::filesystem::remove(paper);
}

// The server sends a document while the user writes. One that it had before is older than his text; any other one is
// another letter, to which his text does not belong.
TEST(OlderDocuments, LeaveWhatTheUserWrites)
{
    const TestStage stage;
    sample::Server server(sample::Commands().Show(sample::Form(100, "Post")
                                                      .Size(680, 480)
                                                      .Add(RichText(201, "{\\rtf1 Dear}").At(5, 5, 670, 200))
                                                      .Add(sample::HtmlText(202, "<p>Dear</p>").At(5, 210, 670, 200))
                                                      .Add(sample::MaskEdit(203, "").At(5, 450, 100, 20))));
    ClientRun run(server, 700, 520);
    // The letter and the page of HTML go through the same steps, as both are built on
    // C_Feme_RTFEdit. The cast throws if one were not.
    for (const int32_t id : {201, 202}) {
        SCOPED_TRACE(id);
        auto& element = dynamic_cast<C_Feme_RTFEdit&>(*run.Controller().FindElement(id));
        const C_RichTextEngine& engine = element.GetEditor().GetEngine();
        const auto shows = [&](std::u16string_view text) {
            return engine.GetText({0, engine.GetLastPlace()}).find(text) != std::u16string::npos;
        };
        const auto send = [&](const std::string& text) {
            run.Take(sample::Update(100).Set(id, id == 201 ? RichText::Value("{\\rtf1 " + text + "}")
                                                           : sample::HtmlText::Value("<p>" + text + "</p>")));
            Screen().Run();
        };
        Screen().Click(element.GetEditor().m_hWnd).Key(VK_END, {VK_CONTROL}).Type(u" Anna");
        // The server repeats its first document, which is older than the typed " Anna".
        send("Dear");
        EXPECT_TRUE(shows(u"Dear Anna"));
        // Opens a dialog of the editor, which takes the focus. The text still belongs to the user
        // then and must not be replaced by the old one.
        Screen().Key('F', {VK_CONTROL});
        send("Dear");
        EXPECT_TRUE(shows(u"Dear Anna")) << "a dialog of the editor has the keyboard";
        Screen().Key(VK_ESCAPE);
        Screen().Click(run.WindowOf(203));
        // Gathers the values of this element until no event comes within the wait. Other events
        // are taken from the queue too but add nothing.
        const auto hear = [&] {
            std::string told;
            for (sample::S_Event event; (event = server.NextEvent(100)).code != -1;)
                told += event.IsValueOf(id) ? event.GetText() : "";
            return told;
        };
        const std::string told = hear();
        EXPECT_NE(told.find("Dear Anna"), std::string::npos) << told;
        Screen().Click(element.GetEditor().m_hWnd).Key(VK_END, {VK_CONTROL}).Type(u" and Ben");
        // The server sends back exactly what it heard, already complete RTF or HTML, so it is not
        // wrapped by send. It lacks " and Ben" and is therefore older than what the user sees.
        run.Take(sample::Update(100).Set(id, id == 201 ? RichText::Value(told) : sample::HtmlText::Value(told)));
        EXPECT_TRUE(shows(u"Dear Anna and Ben"));
        send("Another letter");
        EXPECT_TRUE(shows(u"Another letter"));
        // The key goes straight to the input of the display, right after the letters were
        // exchanged, and is handled in the Run below. It must not reach the new letter.
        platform::DisplayInput().OnKey('X', true, u"x", false);
        platform::DisplayInput().OnKey('X', false, {}, false);
        Screen().Run().Click(run.WindowOf(203));
        EXPECT_FALSE(shows(u"x")) << "he was still typing for the former letter";
        // The exchanged letter holds nothing of the user, so leaving it must not report a value.
        EXPECT_EQ(hear(), "");

        Screen().Click(element.GetEditor().m_hWnd);
        C_Buffer arguments;
        arguments.WriteStringAutoU(C_StringU(u"Best wishes"), true);
        // The order reads from a copy of the arguments, as the server would send them. A text
        // inserted this way is no work of the user, so the next letter may replace it.
        C_Buffer reader = arguments;
        Dispatch(element, 15, reader); // inserts a text
        EXPECT_TRUE(shows(u"Best wishes"));
        send("The next one");
        EXPECT_FALSE(shows(u"Best wishes")) << "that was the server's own";
        Screen().Key('Z', {VK_CONTROL});
        EXPECT_TRUE(shows(u"The next one")) << "undoing does not bring back another letter";
    }
}

TEST_F(LettersWithToolbar, OpenAtTheirBeginning)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    std::string lines = "Dear Anna";
    // Makes 101 lines, more than the window can show, so that there is something to scroll.
    for (int line = 0; line < 100; ++line)
        lines += "\\par more";
    mRun.Take(sample::Update(100).Set(201, RichText::Value("{\\rtf1 " + lines + "}")));
    // The focus goes to the other element first; the wheel then works on the letter under the
    // mouse. The wait gives the scrolling time to end before the place is measured.
    Screen().Click(mRun.WindowOf(202)).Move(POINT{300, 300}).Wheel(-10).Wait(1000);
    // The first place now lies above the visible area. Without this check, the last one would also
    // hold if nothing had scrolled.
    EXPECT_LT(editor.GetPlaceRect(0).top, 0);
    mRun.Take(sample::Update(100).Set(201, RichText::Value("{\\rtf1 Next: " + lines + "}")));
    EXPECT_GE(editor.GetPlaceRect(0).top, 0);
}

// The user writes while the server fills fields, or while a menu or dialog is open.
TEST_F(LettersWithToolbar, KeepTheCaretAndTheTypedText)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    C_RichTextEngine& engine = editor.GetEngine();
    const auto Text = [&] { return engine.GetText({0, engine.GetLastPlace()}); };

    Screen().Click(POINT{300, 300});
    mElement->InsertField(C_StringU(u"Anna"), "customer");
    Screen().Key(VK_END, {VK_CONTROL}).Type(u" wrote hause");
    // The caret stands behind the field. When "Anna" grows to "Anna-Maria", from 4 to 10
    // characters, it must move on by 6, from 7 to 13.
    engine.SetCaret(7);
    mElement->SetFieldText(C_StringU(u"Anna-Maria"), "customer", true);
    EXPECT_EQ(Text(), u"Anna-Maria wrote hause");
    EXPECT_EQ(engine.GetCaret(), 13) << "still behind the w";
    // The letter now counts as unchanged by the user, so the next one from the server is taken
    // over and not held back.
    engine.SetModified(false);
    mRun.Take(sample::Update(100).Set(201, RichText::Value("{\\rtf1 Anna-Maria wrote home}")));
    EXPECT_EQ(Text(), u"Anna-Maria wrote home");
    EXPECT_EQ(engine.GetCaret(), 13) << "in the letter as the server has it now";
    // A second form takes the focus, so that the next letter arrives while the user works
    // elsewhere. The caret then goes to the beginning and not to the former place.
    mServer.Send(sample::Commands().Show(sample::Form(300, "Letters").Size(100, 50).Add(sample::MaskEdit(310, ""))));
    Screen().Wait(1000).Click(mRun.WindowOf(310));
    mRun.Take(sample::Update(100).Set(201, RichText::Value("{\\rtf1 Dear Berta, thank you}")));
    EXPECT_EQ(engine.GetCaret(), 0) << "the user has chosen it in another window";
    mServer.Send(sample::Commands().CloseForm(300));
    Screen().Wait(1000).Click(POINT{300, 300});
    engine.LoadText(u"Anna-Maria wrote hause");
    engine.SelectAll();
    const std::vector<S_TextRange> all = engine.GetSelectedParts();
    mElement->SetFieldText(C_StringU(u"12"), "sum", true); // this letter has no such field
    EXPECT_EQ(engine.GetSelectedParts(), all);
    engine.SetCaret(13);

    // Selects from the caret to the end of the word and opens the dialog for replacing. The text
    // must stay as it is.
    Screen().Key(VK_RIGHT, {VK_CONTROL, VK_SHIFT}).Key('H', {VK_CONTROL});
    EXPECT_EQ(Text(), u"Anna-Maria wrote hause");
    // Ctrl+A and "wrote" fill the field of the dialog, Enter finds the word in the text and
    // selects it, and Escape gives the keyboard back. "writes" then replaces the selection. Had
    // the first keys gone to the editor, the whole text would be lost.
    Screen().Key('A', {VK_CONTROL}).Type(u"wrote").Key(VK_RETURN).Key(VK_ESCAPE).Type(u"writes");
    EXPECT_EQ(Text(), u"Anna-Maria writes hause");

    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "letter_words";
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "xx.aff") << "SET UTF-8\nTRY aeiou\n";
    // The first line is the number of words. "hause" is missing here, so the right click on it can
    // offer "house".
    std::ofstream(folder / "xx.dic") << "2\nhouse\nwrote\n";
    SetDictionaryFolders({folder.string()});
    editor.SetSpellChecking(true);
    // Two places before the end lies inside "hause", the last word.
    RECT word = editor.GetPlaceRect(engine.GetLastPlace() - 2);
    editor.ClientToScreen(&word);
    // Must be queued before the click, since the menu keeps control until it is closed. The text
    // is exchanged while the menu is open, and then its first entry is chosen. That entry belongs
    // to a word that is gone, so it must change nothing.
    Screen().Later([&] {
        engine.LoadText(u"Something else entirely");
        Screen().Key(VK_DOWN).Key(VK_RETURN);
    });
    Screen().Click(POINT{word.left, (word.top + word.bottom) / 2}, VK_RBUTTON);
    EXPECT_EQ(Text(), u"Something else entirely");
    // The folders hold for the whole process; later tests must not find these words.
    SetDictionaryFolders({});

    // A text that used to fit can be scrolled when it grows, for example when a file is inserted.
    const auto HasMoreToShow = [&] {
        SCROLLINFO info;
        info.fMask = SIF_ALL;
        editor.GetScrollInfo(SB_VERT, &info);
        // The range includes nMax, so a page of 100 shows everything up to 99, and with an nMax of
        // 100 there is one line to scroll. A page of 0 means that no range was set.
        return info.nMax >= static_cast<int>(info.nPage) && info.nPage > 0;
    };
    const std::string file = (folder / "long.txt").string();
    // The literal is split before the "e", because a hexadecimal escape takes in all digits that
    // follow and would read it as part of the number.
    std::ofstream(file) << "Gr\xC3\xB6\xC3\x9F"
                        << "e" << std::string(100, '\n');
    // The second round begins with a text that has been scrollable before, so emptying it must
    // also take the scrolling back.
    for (int round = 0; round < 2; ++round) {
        engine.LoadText(u"");
        Screen().Run();
        EXPECT_FALSE(HasMoreToShow()) << round;
        Answers().File(std::u16string(file.begin(), file.end()));
        editor.ExecuteCommand(kEditorInsertFile);
        Screen().Run();
        EXPECT_TRUE(HasMoreToShow()) << round;
        EXPECT_TRUE(Text().starts_with(u"Gr\u00F6\u00DFe\n"));
    }
    const std::u16string before = Text();
    // The zero is written as a character of its own, since it would end a literal. A file with
    // such content is no text: the editor shows one box and inserts nothing.
    std::ofstream(file) << "PK" << '\0' << "a letter of a word processor";
    Answers().File(std::u16string(file.begin(), file.end())).Box(IDOK);
    editor.ExecuteCommand(kEditorInsertFile);
    EXPECT_EQ(Answers().Boxes().size(), 1u);
    EXPECT_EQ(Text(), before);

    // Nothing can be inserted into a field name.
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1 Sum {\\protect \\{Total\\}}}"));
    for (const uint32_t command : {uint32_t{kEditorPageNumber}, uint32_t{kEditorRectangle}, uint32_t{kRtePageBreak}}) {
        // Place 7 lies inside the name, between "{To" and "tal}". The text is not loaded anew for
        // each command, as each must leave it unchanged.
        engine.SetCaret(7);
        editor.ExecuteCommand(command);
        EXPECT_TRUE(Text().starts_with(u"Sum {Total}")) << command;
    }

    // When the server closes the preview, the view is the former one, and the focus stays in the other field.
    editor.ChooseView(C_DocumentLayout::View::Window);
    editor.ShowPreview(true);
    const HWND other = mRun.Controller().FindElement(202)->GetHwnd();
    // The user goes to the other field while the preview is open. Closing it must not draw the
    // focus back into the letter.
    Screen().Click(other);
    editor.ShowPreview(false);
    EXPECT_EQ(engine.GetLayout().GetView(), C_DocumentLayout::View::Window);
    EXPECT_EQ(platform::GetFocus(), other);
    editor.SetZoom(130);
    editor.ShowPreview(true);
    editor.ShowPreview(false);
    EXPECT_EQ(editor.GetZoom(), 130) << "as before the preview";
}

} // namespace client::letter_test
