// What the mouse, fast keys and the clipboard do in a letter.

#include "tests/editors/letter.h"
#include "tests/editors/random_texts.h"

#include "editors/engine/html_clipboard.h"
#include "sample/cup_picture.h"
#include "sample/elements/graphic.h"
#include "sample/elements/html_text.h"
#include "sample/elements/long_text.h"
#include "sample/elements/mask_edit.h"

#include "platform/exchange/clipboard.h"

namespace client::letter_test {

// Whoever drops a word goes on where it is now, and takes it back there.
TEST_F(Letters, LeaveDroppedWordsToFieldsAndToWhatIsAroundThem)
{
    // These ids count up from 200, so the three editors inside the graphic are 201 to 203, and the
    // two fields outside it are 204 and 205.
    enum : int32_t { kAround = 200, kLetter, kPage, kScript, kField, kText };
    constexpr uint32_t kTellsServer = 0x80000;
    TestStage stage;
    sample::Server server(sample::Commands().Show(
        sample::Form(100, "Letter")
            .Size(680, 480)
            .Add(sample::Graphic(kAround, sample::kNone).At(5, 5, 670, 290).Reports({kTellsServer}))
            .Add(RichText(kLetter, "").In(kAround).At(0, 0, 670, 90))
            .Add(sample::HtmlText(kPage, "").In(kAround).At(0, 100, 670, 90))
            .Add(sample::LongText(kScript, "", kScriptWords).In(kAround).At(0, 200, 670, 90))
            .Add(sample::MaskEdit(kField, "").At(5, 300, 200, 20))
            .Add(sample::LongText(kText, "").At(5, 330, 670, 100))));
    ClientRun run(server, 700, 520);
    const auto Text = [&](int32_t id) { return std::u16string(run.Controller().FindElement(id)->GetText().GetView()); };
    // Gives a point in screen coordinates, x pixels from the left edge of the element's window and
    // 14 below its top.
    const auto PlaceIn = [&](int32_t id, int x) {
        RECT rect;
        platform::GetWindowRect(run.WindowOf(id), &rect);
        return POINT{rect.left + x, rect.top + 14};
    };
    // The second round swaps the roles, so that both kinds of field are tried as source and as
    // target.
    for (const auto& [from, other] : {std::pair{kField, kText}, {kText, kField}}) {
        Screen().Click(PlaceIn(from, 60)).Type(u"Anna");
        for (const int32_t to : std::initializer_list<int32_t>{kLetter, kPage, kScript, other}) {
            // The pauses keep this double click apart from the clicks before it and from the press
            // that starts the drag. The double click selects the word that is to be dragged.
            Screen().Wait(1000).DoubleClick(PlaceIn(from, 16)).Wait(1000);
            // This is read anew in each round because the targets do not begin alike: the script
            // has words of its own.
            const std::u16string former = Text(to);
            Screen().Drag(PlaceIn(from, 16), PlaceIn(to, 100)).Wait(1000);
            S_Event event;
            // Skips whatever else the client has reported. A code of -1 means that no event is
            // left, so the loop ends even if no drop was told.
            do
                event = server.NextEvent(100);
            while (event.code != COM_DAD_F2S_SimpleDrop && event.code != -1);
            // A drop on one of the three editors is reported with the id of the graphic around
            // them. The other field takes the word itself, so no such report may come.
            EXPECT_EQ(event.element == kAround, to != other) << from << " to " << to;
            if (to == other) {
                EXPECT_EQ(Text(to), u"Anna");
                // No click comes before this key. It reaches the target only if the drop has moved
                // the focus there.
                Screen().Key('Z', {VK_CONTROL});
            }
            EXPECT_EQ(Text(to), former) << from << " to " << to;
            // The source keeps its word although it was dragged away, and the next target needs it
            // there for the double click.
            EXPECT_EQ(Text(from), u"Anna");
        }
        // Empties the source, because it is the target of the next round, where its text must be
        // exactly the dropped word.
        Screen().Click(PlaceIn(from, 60)).Key('A', {VK_CONTROL}).Key(VK_DELETE);
    }
}

TEST_F(LettersWithToolbar, AreArrangedWithTheMouse)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    C_RichTextEngine& engine = editor.GetEngine();
    // Gives the screen point at the left edge of a place and at half the height of its line,
    // shifted by dx and dy pixels. It asks for the layout at the moment of the call, so points
    // must be taken again after the text has changed.
    const auto At = [&](TextPlace place, int dx, int dy) {
        const RECT rect = editor.GetPlaceRect(place);
        POINT point = {rect.left + dx, (rect.top + rect.bottom) / 2 + dy};
        editor.ClientToScreen(&point);
        return point;
    };
    const auto Moved = [](POINT point, int dx, int dy) { return POINT{point.x + dx, point.y + dy}; };

    // Dragging moves the selected words, and with Ctrl it copies them.
    engine.InsertText(u"one two three");
    // Places count the gaps between letters from 0, so this is "two " with the blank behind it.
    engine.Select(4, 8);
    Screen().Drag(At(5, 1, 0), At(0, 0, 0));
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"two one three");
    EXPECT_EQ(engine.GetSelection(), (S_TextRange{0, 4}));
    // The copied "two " lands directly behind "three", and a blank is put between them. Without it
    // the end would read "threetwo ".
    Screen().HoldKey(VK_CONTROL).Drag(At(1, 1, 0), At(13, 2, 0)).LetKeyGo(VK_CONTROL);
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"two one three two ");
    // Two steps suffice: the copy is one, and the move, though it removes and inserts, is the
    // other.
    engine.Undo();
    engine.Undo();
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"one two three");
    // This is the "n" of "one". It is set down behind "three" as it is, without the blank that a
    // word would get.
    engine.Select(1, 2);
    Screen().Wait(1000).Drag(At(1, 2, 0), At(13, 2, 0));
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"oe two threen") << "a letter is no word";
    engine.Undo();
    // This time the word is selected without its blank. Escape comes while the button is down, so
    // neither the later move nor the release may change the text or the selection.
    engine.Select(4, 7);
    Screen()
        .Wait(1000)
        .Move(At(5, 1, 0))
        .Press()
        .Move(At(0, 0, 0))
        .Key(VK_ESCAPE)
        .Move(At(1, 0, 0))
        .Release()
        .Wait(1000);
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"one two three");
    EXPECT_EQ(engine.GetSelection(), (S_TextRange{4, 7}));
    // A press on selected words may be the start of a drag. If the button is let go without a
    // move, it was a plain click and the selection ends.
    Screen().Click(At(5, 1, 0));
    EXPECT_FALSE(engine.HasSelection());

    // A way around the letter leads back into it. What is dropped outside stays in its place.
    const POINT ground = {690, 515};
    engine.Select(4, 7);
    // Here the button is let go outside, so the word must neither move nor vanish.
    Screen().Wait(1000).Drag(At(5, 1, 0), ground).Wait(1000);
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"one two three");
    // The same press leaves the letter and returns. The bare "two" leaves one blank too many
    // behind and needs one before "one", and the result shows that both are put right.
    Screen().Move(At(5, 1, 0)).Press().Move(ground).Move(At(0, 0, 0)).Release();
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"two one three");
    engine.Undo();

    // In a read-only view the user selects anew.
    engine.SetReadOnly(true);
    // The press is inside the selection, which would start a drag in a letter that can be edited.
    // Here it must begin a new selection at place 1.
    engine.Select(0, 3);
    Screen().Wait(1000).Drag(At(1, 1, 0), At(3, 0, 0));
    EXPECT_EQ(engine.GetSelection(), (S_TextRange{1, 3}));
    engine.SetReadOnly(false);

    // A picture that is copied alone can be pasted where only pictures are taken.
    const std::vector<uint8_t> cup = sample::DrawCup(0x4A2A18);
    engine.SetCaret(0);
    engine.InsertPicture({reinterpret_cast<const char*>(cup.data()), cup.size()});
    // A picture takes one place in the text, like a letter, so this range holds the picture and
    // nothing else.
    engine.Select(0, 1);
    editor.Copy();
    EXPECT_TRUE(IsClipboardFormatAvailable(CF_DIB));
    // Copying has added no step of its own, so one step back removes the picture. The texts
    // compared further down rely on that.
    engine.Undo();

    // A text box is resized at its corner and moved with the mouse.
    S_TextObject box;
    box.kind = S_TextObject::Shape;
    box.shape = S_TextObject::Rectangle;
    box.width = box.height = 1500; // 100 pixels
    box.fill = 0xE0E0A0;
    engine.SetCaret(0);
    engine.InsertObject(box);
    Screen().Click(At(0, 50, 0));
    EXPECT_EQ(engine.GetSelection(), (S_TextRange{0, 1}));
    // The left edge of place 1 is the right edge of the box. The height is worked out below, since
    // the caret beside the box need not be as tall as the box.
    POINT corner = At(1, 0, 0);
    corner.y = At(0, 0, 0).y;
    {
        const C_DocumentLayout::S_Caret shown = engine.GetLayout().GetObjectBox(0);
        const C_DocumentLayout::S_Caret caret = engine.GetLayout().GetCaret(0);
        // Goes from the middle of the caret down to the lower edge of the box. The layout counts
        // in its own units, hence the conversion to pixels.
        corner.y += editor.ToPixels(shown.y + shown.height - caret.y - caret.height / 2);
    }
    Picture("corner");
    // Escape during the drag gives up the new size, even though the button is let go at the new
    // point.
    Screen().Move(corner).Press().Move(Moved(corner, 40, -20)).Key(VK_ESCAPE).Release().Wait(1000);
    EXPECT_EQ(engine.GetObject(0)->width, box.width);
    // A pixel is 15 units, so 40 pixels to the right make 1500 + 600 = 2100, and 20 pixels up make
    // 1500 - 300 = 1200.
    Screen().Drag(corner, Moved(corner, 40, -20));
    EXPECT_NEAR(engine.GetObject(0)->width, 2100, 30);
    EXPECT_NEAR(engine.GetObject(0)->height, 1200, 30);
    box.place = S_ObjectPlace{.side = S_ObjectPlace::Right};
    // The local box still has its first size, so this also takes back the resizing.
    engine.ReplaceObject(0, box);
    const C_DocumentLayout::S_Caret before = engine.GetLayout().GetObjectBox(0);
    POINT middle = {static_cast<LONG>(editor.GetWindowX(before.x + before.width / 2)), 60};
    editor.ClientToScreen(&middle);
    // At 15 units a pixel, 100 pixels to the left are 1500 units and 20 pixels down are 300.
    Screen().Drag(middle, Moved(middle, -100, 20));
    EXPECT_NEAR(engine.GetLayout().GetObjectBox(0).x, before.x - 1500, 30);
    EXPECT_NEAR(engine.GetLayout().GetObjectBox(0).y, before.y + 300, 30);

    // What is typed while the user holds the box does not replace it, but ends the drag.
    middle = Moved(middle, -100, 20);
    // The first 20 pixels still count, those after the typed letter do not. From 1500 left of the
    // start, the box comes back by 300 and stands at 1200.
    Screen().Move(middle).Press().Move(Moved(middle, 20, 0)).Type(u"x").Move(Moved(middle, 40, 0)).Release();
    // The box is the object character at place 0, and the typed letter stands behind it, ahead of
    // the old text.
    EXPECT_EQ(engine.GetText({0, 5}), u"\uFFFCxone");
    EXPECT_NEAR(engine.GetLayout().GetObjectBox(0).x, before.x - 1200, 30);

    // The user drags the edge between two columns.
    engine.ClearDocument();
    engine.InsertTable(2, 2, 6000, true);
    engine.Type(u"wide enough");
    // The start of the second cell serves to find the edge and to measure how far it has moved.
    const TextPlace second = engine.GetCellRange({.tableBegin = 0, .depth = 1, .row = 0, .column = 1}).begin;
    // The edge is 108 units to the left of where the text of the second cell begins.
    const POINT edge = Moved(At(second, 0, 0), -editor.ToPixels(108), 0);
    Picture("columns");
    const int32_t former = engine.GetLayout().GetCaret(second).x;
    Screen().Drag(edge, Moved(edge, -40, 0));
    EXPECT_NEAR(engine.GetLayout().GetCaret(second).x, former - 600, 40);
    // One step back undoes the whole drag, and the column is exactly where it was, without a
    // tolerance.
    engine.Undo();
    EXPECT_EQ(engine.GetLayout().GetCaret(second).x, former);

    // The same works in a cell that begins with a nested table.
    ASSERT_TRUE(
        engine.LoadBytes("{\\rtf1\\trowd\\cellx5000\\cellx9000\\pard\\intbl\\itap2 in\\nestcell{\\*\\nesttableprops"
                         "\\trowd\\cellx900\\nestrow}\\pard\\intbl below\\cell b\\cell\\row\\pard end}"));
    // This word is in the outer cell but under the nested row. Its height makes the drag meet the
    // edge of the outer table beside a line that is not part of the inner one.
    const TextPlace below = engine.Find(u"below", 0, 0)->begin;
    // The search starts at "below", which begins with the same letter. Searching for whole words
    // passes over it and finds the text of the next cell.
    const TextPlace next = engine.Find(u"b", kFindWord, below)->begin;
    const POINT outer = {At(next, 0, 0).x - editor.ToPixels(108), At(below, 0, 0).y};
    Screen().Drag(outer, Moved(outer, -40, 0));
    // The outer edge was at 5000, and 40 pixels to the left are 600 units.
    EXPECT_NEAR(engine.GetRowFormat(*engine.GetCell(next))->cells[0].right, 4400, 40);

    // The marks of the ruler are dragged, too, unless Escape or another letter ends that.
    engine.ClearDocument();
    editor.ShowRuler(true);
    Screen().Run();
    const RECT text = editor.WindowRect();
    // The ruler is above the text window, so the mark is 7 pixels over its top edge, at the left
    // end of the first column.
    const POINT mark = {text.left + editor.GetWindowX(engine.GetLayout().GetColumn(0).first), text.top - 7};
    // Both ends come while the button is still down. Loading another text must end the drag as
    // well, or the release would indent a paragraph the user never meant.
    const std::function<void()> ends[] = {[] { Screen().Key(VK_ESCAPE); }, [&] { engine.LoadText(u"Dear Berta"); }};
    for (const auto& end : ends) {
        Screen().Move(mark).Press().Move(Moved(mark, 40, 0));
        end();
        Screen().Release();
        EXPECT_EQ(engine.GetParagraphFormat().left, 0);
    }
    Screen().Drag(mark, Moved(mark, 40, 0));
    EXPECT_NEAR(engine.GetParagraphFormat().left, 600, 100);
    // The left mark was just dragged by 40 pixels and has taken the mark of the first line along,
    // so that one is looked for 40 pixels further right.
    const POINT firstLine = {mark.x + 40, text.top - 24}; // this mark is above the others
    Screen().Drag(firstLine, Moved(firstLine, 20, 0));
    // The first line is counted from the left indent: 20 pixels are 300 units on top of the 600,
    // which stay as they are.
    EXPECT_NEAR(engine.GetParagraphFormat().first, 300, 100);
    EXPECT_NEAR(engine.GetParagraphFormat().left, 600, 100);
    const POINT right = {text.left + editor.GetWindowX(engine.GetLayout().GetColumn(0).second), mark.y};
    Screen().Drag(right, Moved(right, -40, 0));
    // The right indent is measured inwards from the right edge of the column, so a drag to the
    // left makes it larger.
    EXPECT_NEAR(engine.GetParagraphFormat().right, 600, 100);

    // Lines end at the edge of the window, but tables may be wider.
    editor.SetView(C_DocumentLayout::View::Window);
    engine.ClearDocument();
    // At 15 units a pixel this table is over 1300 pixels wide.
    engine.InsertTable(1, 3, 20000);
    engine.GoToCell(0, 2);
    // The caret is in the last cell, and the view must have followed it sideways for it to be
    // inside the window.
    EXPECT_LT(editor.GetPlaceRect(engine.GetCaret()).right, editor.ClientRect().Width());
}

TEST_F(LettersWithToolbar, TakeKeysAndClicksThatOtherProgramsKnow)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    C_RichTextEngine& engine = editor.GetEngine();
    const auto text = [&] { return engine.GetText({0, engine.GetLastPlace()}); };
    const auto at = [&](TextPlace place) {
        const RECT rect = editor.GetPlaceRect(place);
        return OnScreen(editor.m_hWnd, {rect.left + 2, (rect.top + rect.bottom) / 2});
    };
    Screen().Click(POINT{300, 300});
    // Nothing is selected, so the keys change the look of what would be typed next. Pressing the
    // same key again takes the style away.
    const std::pair<int, uint32_t> letters[] = {{'B', kBold}, {'I', kItalic}, {'U', kUnderlined}};
    for (const auto& [key, style] : letters) {
        Screen().Key(key, {VK_CONTROL});
        EXPECT_EQ(engine.GetCharacterFormat().style, style);
        Screen().Key(key, {VK_CONTROL});
        EXPECT_EQ(engine.GetCharacterFormat().style, 0u);
    }
    Screen().Type(u"a").Key(VK_RETURN, {VK_SHIFT}).Type(u"b").Key(VK_TAB).Key(VK_TAB, {VK_SHIFT});
    // Shift with Return breaks the line inside the paragraph, and Shift with Tab adds nothing to
    // the text here.
    EXPECT_EQ(text(), u"a\vb\t");
    // The length is given because the text begins with a zero character, at which a plain string
    // would end.
    engine.SetList(S_ListLevel{0, 1, std::u16string(u"\0.", 2)});
    engine.SetCaret(0);
    // At the start of a list paragraph, Tab changes the level instead of writing a tab: from 0 to
    // 1, to 2, and back to 1. The text compared afterwards shows that no tab came in.
    for (const auto& [isBack, level] : {std::pair(false, 1), std::pair(false, 2), std::pair(true, 1)}) {
        isBack ? Screen().Key(VK_TAB, {VK_SHIFT}) : Screen().Key(VK_TAB);
        EXPECT_EQ(engine.GetParagraphFormat().listLevel, level);
    }
    EXPECT_EQ(text(), u"a\vb\t");

    Screen().Key(VK_TAB, {VK_CONTROL});
    EXPECT_NE(GetFocus(), editor.m_hWnd) << "this key leaves the letter";
    editor.SetFocus();

    engine.LoadText(u"one two three four\nnext");
    // The caret is behind the "t" of "two". The first key removes that letter, the second removes
    // "wo" with the blank behind it.
    engine.SetCaret(5);
    Screen().Key(VK_BACK, {VK_CONTROL}).Key(VK_DELETE, {VK_CONTROL});
    EXPECT_EQ(text(), u"one three four\nnext");
    Screen().Key(VK_INSERT, {VK_CONTROL}); // copies nothing
    engine.Select(4, 9);
    // Cuts "three" and pastes it at the start with the older keys. Unlike a drag, this leaves the
    // blanks alone, so two of them remain before "four".
    Screen().Key(VK_DELETE, {VK_SHIFT}).Key(VK_HOME, {VK_CONTROL}).Key(VK_INSERT, {VK_SHIFT});
    EXPECT_EQ(text(), u"threeone  four\nnext");

    engine.LoadText(u"one two three four\nnext");
    Screen().Wait(1000).Click(at(5)).HoldKey(VK_SHIFT).Click(at(9)).LetKeyGo(VK_SHIFT);
    EXPECT_EQ(engine.GetSelection(), (S_TextRange{5, 9}));
    engine.SetCaret(0);
    Screen().Wait(1000).DoubleClick(at(5)).Click(at(5));
    // The paragraph has 18 letters and blanks, and its end counts as one place more.
    EXPECT_EQ(engine.GetSelection(), (S_TextRange{0, 19})) << "the third click selects the paragraph";
    const int32_t zoom = editor.GetZoom();
    // Two steps forward and one back leave one step, which is 10.
    Screen().Move(at(2)).HoldKey(VK_CONTROL).Wheel(1).Wheel(1).Wheel(-1).LetKeyGo(VK_CONTROL);
    EXPECT_EQ(editor.GetZoom(), zoom + 10);
}

TEST_F(LettersWithToolbar, TakeTextsFromOtherPrograms)
{
    C_RichTextEngine& engine = mElement->GetEditor().GetEngine();
    mElement->SetFocus(false);
    // The line end of two characters must arrive in the letter as a single one.
    SetClipboardText(u"one\r\ntwo ");
    Screen().Key('V', {VK_CONTROL});
    for (const char16_t* text : {u"<html><body><p>a <b>page</b></p></body></html>", u"!"}) {
        engine.Select(0, engine.GetLastPlace()); // the server's texts do not replace it
        mElement->InsertText(C_MultiString(text));
    }
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"one\ntwo a page!");

    // Browsers bring the whole page, and say which part of it was copied.
    const std::string page = "<html><body>menu <b>copied</b> imprint</body></html>";
    // Writes a number with four digits, as 64 becomes 10064 and then "0064". Equal lengths keep
    // the head the same size whatever the numbers are.
    const auto number = [](size_t place) { return std::to_string(10000 + place).substr(1); };
    constexpr size_t kHead = 64;
    const std::string html = "StartHTML:" + number(kHead) + "\nEndHTML:" + number(kHead + page.size()) +
                             "\nStartFragment:" + number(kHead + page.find("<b>")) +
                             "\nEndFragment:" + number(kHead + page.find(" imprint")) + "\n";
    // The places count from the start of the head, so they point into the page only if the head is
    // exactly as long as assumed. The fragment then runs from 64 + 17 = 81 to 64 + 30 = 94.
    ASSERT_EQ(html.size(), kHead);
    EXPECT_EQ(TakeHtmlClipping(html + page), "<b>copied</b>");

    // The user chooses whether the looks come along.
    engine.LoadBytes("{\\rtf1\\b bold}");
    engine.SelectAll();
    mElement->GetEditor().Copy();
    const std::string clipping = MakeHtmlClipping(engine, {0, 4}); // a line break at its end would be a blank elsewhere
    EXPECT_TRUE(clipping.find("<!--StartFragment--><div>") < clipping.find("</div><!--EndFragment-->")) << clipping;
    for (const bool isPlain : {false, true}) {
        engine.LoadText(u"");
        // The answer must be set up before the command, because the dialog opens while the command
        // runs. Home goes to the first choice, Down to the one after it.
        Answers().Dialog([isPlain](HWND) {
            Screen().Key(VK_HOME);
            if (isPlain)
                Screen().Key(VK_DOWN);
            Screen().Key(VK_RETURN);
        });
        mElement->GetEditor().ExecuteCommand(kEditorPasteContents);
        EXPECT_EQ(engine.GetText({0, 4}), u"bold");
        // The format is asked for at place 1, inside the pasted word.
        EXPECT_EQ(engine.GetDocument().GetFormat(1)->style, isPlain ? 0 : uint32_t{kBold});
    }
}

TEST_F(LettersWithToolbar, AnswerFastKeysAndClicks)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    C_RichTextEngine& engine = editor.GetEngine();
    const auto Text = [&] { return engine.GetText({0, engine.GetLastPlace()}); };
    const auto Look = [&] { return engine.GetCharacterFormat().style; };
    Screen().Click(POINT{300, 300}).Type(u"one ").Key('I', {VK_CONTROL}).Type(u"two");
    EXPECT_EQ(Text(), u"one two");
    EXPECT_EQ(Look(), uint32_t{kItalic});

    // Ctrl+G asks for a line. The "1" must go there and not into the letter, and Return leads to
    // the first line.
    Screen().Key(VK_RETURN).Type(u"three").Key('G', {VK_CONTROL}).Type(u"1").Key(VK_RETURN).Key(VK_ESCAPE);
    EXPECT_EQ(Text(), u"one two\nthree") << "the number is one of a line";
    EXPECT_EQ(engine.GetCaret(), 0);

    RECT toolbar;
    GetWindowRect(mElement->GetHwnd(), &toolbar);
    // The point is 297 pixels to the right of the toolbar's corner and must be changed if the
    // toolbar is arranged differently.
    const POINT bold = {toolbar.left + 4 + 104 + 124 + 50 + 4 + 11, toolbar.top + 14};
    Screen().Click(bold);
    const uint32_t once = Look();
    // After one click and three more the style has been switched four times, so it must differ
    // from the look after the first. Quick clicks may not be lost as parts of a double click.
    Screen().Click(bold).Click(bold).Click(bold);
    EXPECT_NE(Look(), once);

    const auto At = [&](TextPlace place, int dx) {
        const RECT rect = editor.GetPlaceRect(place);
        POINT point = {rect.left + dx, (rect.top + rect.bottom) / 2};
        editor.ClientToScreen(&point);
        return point;
    };
    // The place nearest to this point is 3, behind the word. The word "one" must be selected
    // nevertheless, and without its blank.
    Screen().DoubleClick(At(3, -1)).Type(u"1"); // the click is on the right half of the last letter
    EXPECT_EQ(Text(), u"1 two\nthree");
    const auto Third = At(7, 2);
    // Place 7 is in "three". The double click and one more click select the whole last line, which
    // is cut and pasted at the start.
    Screen().DoubleClick(Third).Click(Third).Key('X', {VK_CONTROL}).Key(VK_HOME, {VK_CONTROL}).Key('V', {VK_CONTROL});
    EXPECT_EQ(Text(), u"three1 two\n") << "the last line has no end to take along";

    // Copying a part of a field name copies the whole name.
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1 in {\\protect \\{City\\}}!}"));
    // The name begins at place 3, so this range is just "ity".
    engine.Select(5, 8);
    editor.Copy();
    engine.SetCaret(0);
    editor.Paste();
    EXPECT_EQ(Text(), u"{City}in {City}!");
}

TEST_F(LettersWithToolbar, ScrollWithTheirBar)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    editor.GetEngine().LoadText(std::u16string(200, u'\n'));
    Screen().Run();
    const CRect window = editor.WindowRect();
    // A click beside the thumb scrolls by the height of the window less 18 pixels, which is the
    // step of the arrows, so a line stays in view.
    const int32_t page = editor.ClientRect().Height() - 18;
    const LONG x = window.right - 8, top = window.top + 8, bottom = window.bottom - 8;
    const LONG first = editor.GetPlaceRect(0).top;
    // The distance is read from where the first place now is, so it shows what the text did and
    // not what the bar says.
    const auto ScrolledBy = [&] { return first - editor.GetPlaceRect(0).top; };
    // The places add up from click to click: an arrow gives 18, two clicks below the thumb add two
    // pages, and the way back takes away a page, 18 and a page.
    const struct
    {
        POINT click;
        int32_t place;
    } clicks[] = {{{x, bottom}, 18},
                  {{x, bottom - 20}, 18 + page},
                  {{x, bottom - 20}, 18 + 2 * page},
                  {{x, top + 20}, 18 + page},
                  {{x, top}, page},
                  {{x, top + 20}, 0}};
    for (const auto& [click, place] : clicks) {
        Screen().Click(click).Wait(1000);
        EXPECT_EQ(ScrolledBy(), place);
    }
    // After the last click the text is at its start, so the thumb is near the top, where the drag
    // takes hold of it.
    Screen().Drag(POINT{x, top + 20}, POINT{x, bottom});
    const RECT last = editor.GetPlaceRect(200);
    EXPECT_TRUE(last.top > 0 && last.bottom <= editor.ClientRect().Height()) << last.top;
}

TEST_F(LettersWithToolbar, HaveABarExactlyIfTheyDoNotFitWithoutIt)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    // Beside the bar, both large words are in one line, and the letter is lower than without it.
    editor.GetEngine().LoadBytes("{\\rtf1{\\fonttbl{\\f0 Arial;}}\\fs20 we we {\\fs56 we }{\\fs56 a }}");
    constexpr int32_t kWidth = 120, kWhole = 93, kBesideBar = 66;
    EXPECT_EQ(editor.MeasureHeight(kWidth), kWhole);
    EXPECT_EQ(editor.MeasureHeight(kWidth - GetSystemMetrics(SM_CXVSCROLL)), kBesideBar);
    // Between 66 and 92 pixels the letter fits beside the bar but not without it, so a check of
    // the present state alone would switch the bar on and off. The heights go down and up again to
    // show that the result does not depend on the way there.
    for (const int32_t height : {kWhole, kWhole - 1, kBesideBar, kBesideBar - 1, 0, kBesideBar, kWhole - 1, kWhole}) {
        editor.SetWindowPos(0, 0, 0, kWidth, height, SWP_NOMOVE | SWP_NOZORDER);
        EXPECT_EQ((editor.GetStyle() & WS_VSCROLL) != 0, height < kWhole) << height;
    }
    // The second paragraph wants to stand far above the first one.
    editor.GetEngine().LoadBytes("{\\rtf1 a\\par\\sb-9000 b\\par\\sb9500 c}");
    editor.SetWindowPos(0, 0, 0, kWidth, 2, SWP_NOMOVE | SWP_NOZORDER);
    EXPECT_TRUE(editor.GetStyle() & WS_VSCROLL);
}

TEST_F(Letters, KeepTheirWidthWhenTheyAreMeasuredAgain)
{
    const TestStage stage;
    const sample::Server server(sample::Commands().Show(
        sample::Form(100, "Letter")
            .Size(600, 400)
            .Add(RichText(201, "").At(0, 0, 300, 90).Anchored({.right = sample::Anchor::FitsContent}))));
    ClientRun run(server, 600, 400);
    const char* const letters[] = {"a\\par\\par\\par\\par\\par\\par\\par\\par b", "short",
                                   "a\\line\\line\\line\\line\\line\\line\\line b"};
    for (const std::string letter : letters) { // with a scroll bar, without, and with one again
        // The letter comes from the server as an update, so the width is worked out again for an
        // element that is already shown.
        run.Take(sample::Update(100).Set(201, RichText::Value("{\\rtf1 " + letter + "}")));
        RECT place;
        GetWindowRect(run.WindowOf(201), &place);
        // The window keeps its 300 pixels with the bar and without it, and the width of a bar is
        // neither added nor left behind.
        EXPECT_EQ(place.right - place.left, 300) << letter;
    }
}

TEST_F(LettersWithToolbar, ScrollWhileTheUserSelectsBelowTheWindow)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    editor.GetEngine().LoadText(std::u16string(200, u'\n'));
    Screen().Run();
    const CRect window = editor.WindowRect();
    Screen().Move(POINT{window.left + 20, window.top + 20}).Press().Move(POINT{window.left + 20, window.bottom + 10});
    const TextPlace before = editor.GetEngine().GetCaret();
    // The mouse rests below the window while time passes, so the selection can grow only if the
    // editor scrolls by itself. Each line is one place here, so more than ten lines must have gone
    // by.
    Screen().Wait(3000).Release();
    EXPECT_GT(editor.GetEngine().GetCaret(), before + 10);
}

TEST_F(LettersWithToolbar, KeepTheWordsThatWereSelectedWhenTheMouseComesBack)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    editor.GetEngine().LoadText(u"one two three");
    Screen().Run();
    const RECT word = editor.GetPlaceRect(5);
    const POINT two = OnScreen(editor.m_hWnd, {word.left + 2, word.top + 5});
    // The click and the press at the same point make a double click that is held, so whole words
    // are selected: from 4, where "two" begins, to the end at 13. Once the button is up, moving
    // back may not shrink that.
    Screen().Click(two).Press().Move(POINT{690, 510}).Release().Move(two);
    EXPECT_EQ(editor.GetEngine().GetSelection().begin, 4);
    EXPECT_EQ(editor.GetEngine().GetSelection().end, 13);
}

TEST_F(Letters, KeepTheFramesOfBoxesWithoutGraphics)
{
    constexpr char kResult[] = "{\\rtf1{\\shp{\\*\\shpinst\\shpright2000\\shpbottom1000{\\sp{\\sn shapeType}{\\sv 202}}"
                               "{\\shptxt {\\protect \\{Grafik#x\\}}\\par}}}beside\\par}";
    const TestStage stage;
    const sample::Server server(sample::Commands().Show(
        sample::Form(100, "Letter").Size(300, 200).Add(RichText(201, kResult, true).At(0, 0, 300, 200))));
    ClientRun run(server);
    const S_TextObject* box = run.Find<C_Feme_RTFEdit>(201).GetEditor().GetEngine().GetObject(0);
    // The checks below read the box and its first paragraph, so the test has to stop here if
    // either is missing.
    ASSERT_TRUE(box && !box->story.empty());
    // The text names no line for the box, yet it must be shown with a frame.
    EXPECT_EQ(box->lineStyle, S_TextObject::Solid);
    EXPECT_EQ(box->story[0]->text, u"{Grafik#x}") << "this is no number";
}

TEST_F(Letters, MayTakeNoClicks)
{
    constexpr sample::Look<RichText> kIgnoresMouse{0x40000};
    const TestStage stage;
    sample::Server server(
        sample::Commands().Show(sample::Form(100, "Letter")
                                    .Size(300, 200)
                                    .Add(RichText(201, "{\\rtf1 one}").At(0, 0, 300, 200).With(kIgnoresMouse))));
    ClientRun run(server);
    const HWND former = GetFocus();
    // The right button is tried as well, because it could ask the server for a context menu.
    for (const int button : {VK_LBUTTON, VK_RBUTTON})
        Screen().Click(POINT{20, 20}, button).Wait(1000);
    EXPECT_EQ(GetFocus(), former);
    for (S_Event event; (event = server.NextEvent(100)).code != -1;)
        EXPECT_NE(event.code, COM_RequestContextMenu);
}

TEST_F(LettersWithToolbar, OpenWhatIsClickedTwice)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    C_RichTextEngine& engine = editor.GetEngine();
    const auto At = [&](TextPlace place) {
        const RECT rect = editor.GetPlaceRect(place);
        return OnScreen(editor.m_hWnd, {rect.left + 2, (rect.top + rect.bottom) / 2});
    };
    // Who goes on with the mouse after a double click selects whole words, in both directions.
    engine.LoadText(u"one two three four");
    // The press follows the click at once and stays down. The word it hit, "two", remains selected
    // whichever way the mouse goes, and the other end moves by whole words.
    Screen().Click(At(5)).Move(At(5)).Press().Move(At(10));
    EXPECT_EQ(engine.GetSelectedText(), u"two three");
    Screen().Move(At(1));
    EXPECT_EQ(engine.GetSelectedText(), u"one two");
    Screen().Release().Wait(1000);

    S_TextObject box;
    box.kind = S_TextObject::Shape;
    box.width = box.height = 1500;
    for (const auto shape : {S_TextObject::TextBox, S_TextObject::Rectangle}) {
        box.shape = shape;
        engine.ClearDocument();
        engine.InsertObject(box);
        // Set up before the double click that opens the dialog. The answer reads the shape of this
        // round, so the dialog has to be done before the round ends.
        Answers().Dialog([&](HWND) {
            if (shape == S_TextObject::TextBox)
                Screen().Type(u"boxed").Key(VK_RETURN, {VK_CONTROL});
            else
                Screen().Key(VK_ESCAPE);
        });
        const RECT place = editor.GetPlaceRect(0);
        Screen().DoubleClick(OnScreen(editor.m_hWnd, {place.left + 50, (place.top + place.bottom) / 2})).Wait(1000);
        // The text box has one paragraph after Ctrl+Return, and the rectangle still has none,
        // since Escape takes nothing over.
        EXPECT_EQ(engine.GetObject(0)->story.size(), shape == S_TextObject::TextBox);
    }
    EXPECT_EQ(std::pair(engine.GetSelection().begin, engine.GetSelection().end), std::pair(0, 1));
    EXPECT_EQ(Answers().Dialogs().size(), 2u);
}

TEST_F(LettersWithToolbar, TellTheServerOfClickedLinks)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    mRun.Take(sample::Update(100).Set(
        201, RichText::Value("{\\rtf1 See {\\field{\\*\\fldinst HYPERLINK \"order 7\"}{\\fldrslt the order}}}")));
    // The words before the link take places 0 to 3, so place 6 is inside it.
    const RECT rect = editor.GetPlaceRect(6);
    const POINT link = OnScreen(editor.m_hWnd, {rect.left + 2, (rect.top + rect.bottom) / 2});
    // Empties the queue and joins the texts of the clicked links. Each call therefore tells what
    // came since the last one, and a link told twice would show as a doubled text.
    const auto Told = [&] {
        std::string told;
        for (S_Event event; (event = mServer.NextEvent(100)).code != -1;)
            told += event.code == COM_HyperlinkClicked ? event.GetText() : "";
        return told;
    };
    Screen().Click(link).Wait(1000);
    EXPECT_EQ(Told(), "") << "the user may want to change it";
    Screen().HoldKey(VK_CONTROL).Click(link).LetKeyGo(VK_CONTROL).Wait(1000);
    EXPECT_EQ(Told(), "order 7");
    editor.GetEngine().SetReadOnly(true);
    // In a letter that cannot be changed, a plain click is enough.
    Screen().Click(link);
    EXPECT_EQ(Told(), "order 7");
}

TEST_F(LettersWithToolbar, TakePicturesFromTheClipboard)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    C_RichTextEngine& engine = editor.GetEngine();
    const std::vector<uint8_t> cup = sample::DrawCup(0x4A2A18);
    engine.InsertPicture({reinterpret_cast<const char*>(cup.data()), cup.size()});
    const int32_t width = engine.GetObject(0)->width;
    engine.Select(0, 1);
    editor.Copy();
    ASSERT_TRUE(OpenClipboard(editor.m_hWnd));
    const HGLOBAL copied = GetClipboardData(CF_DIB);
    // The memory belongs to the clipboard, so its bytes are copied before the clipboard is closed
    // and filled anew.
    const std::string bitmap(static_cast<const char*>(GlobalLock(copied)), GlobalSize(copied));
    GlobalUnlock(copied);
    CloseClipboard();
    // Now the bitmap is the one format on offer, and pasting cannot fall back on the richer ones
    // that the editor had put there.
    SetClipboard({{CF_DIB, GlobalFromBytes(std::as_bytes(std::span(bitmap))), {}}}); // as a painting program offers it
    engine.ClearDocument();
    mElement->SetFocus(false);
    Screen().Key('V', {VK_CONTROL});
    ASSERT_TRUE(engine.GetObject(0));
    EXPECT_NEAR(engine.GetObject(0)->width, width, 5) << "as large as before";
}

TEST_F(LettersWithToolbar, SelectLettersAgainAfterADoubleClick)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    C_RichTextEngine& engine = editor.GetEngine();
    engine.LoadText(u"one two three");
    const auto placeOf = [&editor](TextPlace place) {
        const RECT rect = editor.GetPlaceRect(place);
        return platform::OnScreen(editor.m_hWnd, {rect.left, (rect.top + rect.bottom) / 2});
    };
    Screen().DoubleClick(placeOf(1));
    EXPECT_EQ(engine.GetSelectedText(), u"one");
    // This click comes soon enough to be a third one, but at another place it must count as a
    // first click and not select the paragraph.
    Screen().Click(placeOf(10)); // at once, but elsewhere
    EXPECT_EQ(engine.GetSelectedText(), u"");
    // After the double click, a new drag selects single letters again: from the "w" at 5 up to
    // place 10, in the middle of "three".
    Screen().Wait(1000).Drag(placeOf(5), placeOf(10));
    EXPECT_EQ(engine.GetSelectedText(), u"wo th");
}

} // namespace client::letter_test
