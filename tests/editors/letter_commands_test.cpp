// The toolbar and the commands of a letter: fonts and styles, tables, shapes, the preview, printing and spelling.

#include "tests/editors/letter.h"

#include "graphics/drawing/snapshot.h"
#include "platform/controls/combo_box.h"
#include "platform/print/printers.h"
#include "platform/system/resources.h"
#include "services/printing/print_dialog.h"
#include "syntax/dictionaries.h"

namespace client::letter_test {

TEST_F(LettersWithToolbar, TakeTheirFontFromTheToolbar)
{
    const C_RichTextEngine& engine = mElement->GetEditor().GetEngine();
    const std::u16string former = engine.GetCharacterFormat().face;
    RECT rect;
    GetWindowRect(mElement->GetHwnd(), &rect);
    // Counted from the corner of the element, this point lies on the list of fonts. It has to move
    // along if the toolbar gets another layout.
    const POINT faces = {rect.left + 167, rect.top + 14};

    // Moving through the list without choosing does not change the font.
    Screen().Click(faces).Key(VK_DOWN).Key(VK_ESCAPE).Type(u"a");
    EXPECT_EQ(engine.GetCharacterFormat().face, former);
    Screen().Click(faces).Key(VK_DOWN).Key(VK_RETURN).Type(u"b");
    EXPECT_NE(engine.GetCharacterFormat().face, former);
    // Both letters and nothing else are in the text: the keys for the list did not reach the
    // letter, and after Escape as well as Return the typing went on there.
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"ab");
}

TEST_F(LettersWithToolbar, ShowTheFontSizeInTheToolbar)
{
    constexpr int kSizeBox = 13;
    // Sizes are kept in twentieths of a point, so 210 is 10.5 and 225 is 11.25. Whole sizes are
    // shown without a decimal point.
    const std::pair<int32_t, const char16_t*> cases[] = {{200, u"10"}, {210, u"10.5"}, {225, u"11.25"}};
    for (const auto& [twips, text] : cases) {
        mElement->GetEditor().GetEngine().ChangeCharacterFormat(
            [size = twips](S_CharacterFormat& format) { format.size = size; });
        // Lets the messages of the change be handled before the box is read.
        Screen().Run();
        EXPECT_EQ(WindowText(FindInBars(kSizeBox)), text);
    }
}

TEST_F(LettersWithToolbar, ArePrintedWholeOrInPart)
{
    NeedPackage("poppler-utils");
    PrintSystem system;
    system.printers = {{u"Office", true, 600, {21000, 29700}}, {u"Lab", false, 300, {21000, 29700}}};
    std::string printed;
    // Instead of printing, the name of the printer and the text of the file are put into one
    // string, so each comparison below covers both the choice in the dialog and the pages.
    system.print = [&](const PrintRequest& request) {
        printed = Utf8FromWide(request.printer) + ": " + TextOfPdf(request.file);
        return true;
    };
    // The system is a local variable, so it is taken back at the end of the test before it goes.
    SetPrintSystem(&system);
    // The full name calls the version of exactly that class, without looking for an override in
    // the element.
    mElement->C_Client__Element::SetFocus(false);
    Screen().Type(u"Dear Anna");
    // The answer has to be ready before Ctrl+P, which opens the dialog. Down goes from Office to
    // Lab, the second printer.
    Answers().Dialog([](HWND dialog) {
        EXPECT_TRUE(IsDlgButtonChecked(dialog, kAllPages));
        Screen().Key(VK_DOWN).Key(VK_RETURN);
    });
    Screen().Key('P', {VK_CONTROL});
    EXPECT_EQ(printed, "Lab: Dear Anna\n\f");
    S_Event event;
    // Other events may come first and are skipped. A code of -1 ends the loop too, so a missing
    // event makes the next check fail instead of waiting forever.
    do
        event = mServer.NextEvent(1000);
    while (event.code != COM_CopiesPrinted && event.code != -1);
    EXPECT_EQ(event.GetNumber(), 1);
    // Selects the last word, "Anna", which is all that the next printing may contain.
    Screen().Key(VK_LEFT, {VK_CONTROL, VK_SHIFT});
    Answers().Dialog([](HWND dialog) {
        // CheckDlgButton changes only the button it is given, so the former choice is cleared by
        // hand before the other is set.
        CheckDlgButton(dialog, kAllPages, FALSE);
        CheckDlgButton(dialog, kSelection, TRUE);
        Screen().Key(VK_RETURN);
    });
    Screen().Key('P', {VK_CONTROL});
    EXPECT_EQ(printed, "Lab: Anna\n\f") << "the printer of the last time is chosen";

    // In German the comma is the decimal separator, and the decimal tab below has to line up the
    // numbers at it. The heartbeat comes after the new language has been sent, and the messages
    // are handled before the text is loaded.
    mServer.Send(sample::Commands().Language(sample::kGerman));
    mRun.Controller().SendHeartbeat(true);
    Screen().Run();
    mElement->GetEditor().GetEngine().LoadBytes("{\\rtf1\\tqdec\\tx4000\\tab 1,234567\\par\\tab 123456,7\\par}");
    Answers().Dialog(IDOK);
    Screen().Key('P', {VK_CONTROL});
    // Cuts off the name of the printer, which ends at the first space.
    const std::string lines = printed.substr(printed.find(' ') + 1);
    const size_t second = lines.find('\n') + 1;
    // Compares the columns of the two commas. There are one and six digits in front of them, so
    // aligned at their left or right edge the numbers would have them about five columns apart. A
    // difference of two is allowed, as text taken from a PDF keeps its columns only roughly.
    EXPECT_NEAR(static_cast<double>(lines.find(',')), static_cast<double>(lines.find(',', second) - second), 2)
        << lines;
    SetPrintSystem(nullptr);
}

TEST_F(LettersWithToolbar, AreAsLargeInThePreviewAsTheUserWants)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    mElement->SetFocus(false);
    Screen().Type(u"Dear Anna");
    editor.ShowPreview(true);
    const HWND box = FindInBars(C_RtePreviewBar::kZoomBox);
    EXPECT_EQ(WindowFromPoint(OnScreen(box, {5, 5})), box) << "its bar has room for it";
    // Presses a key in the zoom box and returns the height of the caret at the beginning of the
    // text, which grows with the zoom and so serves as its measure.
    const auto choose = [&](int key) {
        SetFocus(box);
        Screen().Key(key);
        const RECT caret = editor.GetPlaceRect(0);
        return caret.bottom - caret.top;
    };
    const LONG twice = choose(VK_END);
    // End chooses the last entry and Up the one before it. From 200 % to 150 % the heights are as
    // 4 to 3, so four times the smaller one equals three times the larger. The 4 allows for one
    // pixel of rounding in the smaller height.
    EXPECT_NEAR(choose(VK_UP) * 4, twice * 3, 4) << "150 %";
    const RECT before = editor.GetPlaceRect(0);
    SetFocus(box);
    // Alt+Down opens the list and Up only moves in it, so the page must keep its size until
    // something is chosen.
    Screen().Key(VK_DOWN, {VK_MENU}).Key(VK_UP);
    EXPECT_EQ(editor.GetPlaceRect(0).bottom, before.bottom) << "while the user looks through the open list";
    Screen().Key(VK_ESCAPE);

    platform::MoveWindow(mElement->GetHwnd(), 0, 0, 290, 300, TRUE);
    Screen().Run();
    RECT narrow, last;
    GetWindowRect(mElement->GetHwnd(), &narrow);
    GetWindowRect(FindInBars(C_RtePreviewBar::kNextButton), &last);
    EXPECT_LE(last.right, narrow.right) << "the button for the next page";

    editor.SetPreviewZoom(C_BaseRteEditCtrl::kPageWidth);
    const int32_t zoom = editor.GetZoom();
    // The heights go from 300 to 532 at the same width. Somewhere in between, the page would fit
    // without a scroll bar, but without the bar it would be wider and therefore higher again. The
    // zoom has to stay the same instead of going back and forth.
    for (int height = 300; height < 540; height += 8) { // beside a scroll bar, the page would be low enough without it
        platform::MoveWindow(mElement->GetHwnd(), 0, 0, 290, height, TRUE);
        EXPECT_EQ(editor.GetZoom(), zoom) << height;
    }
}

TEST_F(LettersWithToolbar, ChangeTheirTablesByCommands)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    C_RichTextEngine& engine = editor.GetEngine();
    // In the expected texts a tab separates cells and a line end closes a row. An additional empty
    // row of three cells is therefore two tabs and a line end.
    const struct
    {
        uint32_t command;
        const char16_t* text;     // after it was used in the middle of the table
        const char16_t* selected; // and what is selected then
    } cases[] = {
        {kRteRowAbove, u"a\tb\tc\n\t\t\nd\te\tf\n", u""},
        {kEditorRowBelow, u"a\tb\tc\nd\te\tf\n\t\t\n", u""},
        {kRteColumnLeft, u"a\t\tb\tc\nd\t\te\tf\n", u""},
        {kEditorColumnRight, u"a\tb\t\tc\nd\te\t\tf\n", u""},
        {kEditorDeleteCells, u"a\tb\tc\nd\tf\n", u""},
        {kEditorDeleteRows, u"a\tb\tc\n", u""},
        {kEditorDeleteColumns, u"a\tc\nd\tf\n", u""},
        {kEditorDeleteTable, u"", u""},
        {kEditorSplitCell, u"a\tb\tc\nd\te\t\tf\n", u""},
        {kEditorSelectRow, u"a\tb\tc\nd\te\tf\n", u"d\te\tf\n"},
        {kEditorSelectColumn, u"a\tb\tc\nd\te\tf\n", u"b\ne\n"},
        {kEditorSelectTable, u"a\tb\tc\nd\te\tf\n", u"a\tb\tc\nd\te\tf\n"},
    };
    // Each command gets a new table, so no case depends on the one before. What the last case
    // leaves behind is used after the loop, though.
    for (const auto& c : cases) {
        engine.ClearDocument();
        // Without a table the command must be off. With one, it must still be off while the letter
        // is locked, which is checked further down.
        EXPECT_FALSE(editor.IsCommandEnabled(c.command)) << "there is no table";
        engine.InsertTable(2, 3, 6000);
        for (const char16_t* text : {u"a", u"b", u"c", u"d", u"e", u"f"}) {
            engine.Type(text);
            // The last cell is f, and there is no step to take from it.
            if (*text != u'f')
                engine.GoToNextCell(false);
        }
        // Rows and columns count from 0, so this is the cell with "e". A new row or column on
        // either side of it can be told apart in the text.
        engine.GoToCell(1, 1);
        // The caret is in a single cell, and there is nothing to merge it with.
        EXPECT_FALSE(editor.IsCommandEnabled(kEditorMergeCells)) << "there is one";
        engine.SetReadOnly(true);
        EXPECT_FALSE(editor.IsCommandEnabled(c.command)) << c.command;
        engine.SetReadOnly(false);
        editor.ExecuteCommand(c.command);
        EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), c.text) << c.command;
        EXPECT_EQ(engine.GetSelectedText(), c.selected) << c.command;
    }
    // The last case has selected the whole table, so there are now several cells to merge. Keep
    // kEditorSelectTable at the end of the list.
    EXPECT_TRUE(editor.IsCommandEnabled(kEditorMergeCells));
    editor.ExecuteCommand(kEditorMergeCells);
    EXPECT_EQ(engine.GetCell()->columnCount, 1);
}

TEST_F(LettersWithToolbar, GetShapesAndNumbersByCommands)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    C_RichTextEngine& engine = editor.GetEngine();
    const struct
    {
        uint32_t command;
        S_TextObject::Kind kind;
        S_TextObject::ShapeKind shape = S_TextObject::TextBox;
        S_TextObject::TextDirection direction = S_TextObject::Across;
        // The fields in the first three cases have no size. The loop takes a width of 0 as the
        // sign that the rest of the checks, which are for shapes, don't apply.
        int32_t width = 0, height = 0;
    } cases[] = {
        {kEditorPageNumber, S_TextObject::PageNumber},
        {kEditorPageCount, S_TextObject::PageCount},
        {kEditorSectionPages, S_TextObject::SectionPages},
        {kEditorLine, S_TextObject::Shape, S_TextObject::Line, S_TextObject::Across, 2880, 30},
        {kEditorRectangle, S_TextObject::Shape, S_TextObject::Rectangle, S_TextObject::Across, 2880, 1440},
        {kEditorTextBox, S_TextObject::Shape, S_TextObject::TextBox, S_TextObject::Across, 2880, 1440},
        {kEditorTextBoxDown, S_TextObject::Shape, S_TextObject::TextBox, S_TextObject::Down, 1440, 2880},
        {kEditorTextBoxUp, S_TextObject::Shape, S_TextObject::TextBox, S_TextObject::Up, 1440, 2880},
    };
    for (const auto& c : cases) {
        engine.LoadText(u"word");
        // Selects "or" in the middle, so it can be seen that the command neither replaces the
        // selected letters nor puts the shape in front of them.
        engine.Select(1, 3);
        const bool isBox = c.width && c.shape == S_TextObject::TextBox;
        // A text box opens a dialog for its text at once, so the answer is prepared before the
        // command. Ctrl+Return ends the dialog.
        if (isBox)
            Answers().Dialog([](HWND) { Screen().Type(u"boxed").Key(VK_RETURN, {VK_CONTROL}); });
        editor.ExecuteCommand(c.command);
        // The caret is behind the new object.
        const TextPlace place = engine.GetCaret() - 1;
        const S_TextObject* const object = engine.GetObject(place);
        ASSERT_TRUE(object) << c.command;
        EXPECT_EQ(object->kind, c.kind) << c.command;
        EXPECT_EQ(object->width, c.width) << c.command;
        EXPECT_EQ(object->height, c.height) << c.command;
        if (!c.width)
            continue;
        // The object takes one place in the text, shown as U+FFFC. It stands behind the selection,
        // after "wor".
        EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"wor\uFFFCd") << "selected text stays";
        EXPECT_EQ(object->shape, c.shape);
        EXPECT_EQ(object->direction, c.direction);
        EXPECT_EQ(object->place->side, S_ObjectPlace::Right);
        // Only a line lets the text run through it; rectangles and boxes don't.
        EXPECT_EQ(object->place->around == S_ObjectPlace::Through, c.shape == S_TextObject::Line);
        // The bool counts as a number here: one paragraph in a text box, none in other shapes. The
        // condition below keeps the first paragraph from being read where there is none.
        EXPECT_EQ(object->story.size(), isBox);
        if (isBox) {
            EXPECT_EQ(object->story[0]->text, u"boxed");
        }
    }
}

TEST_F(LettersWithToolbar, TakeStyleAndSizeFromTheToolbar)
{
    enum { kStyleBox = 11, kSizeBox = 13 };
    C_RichTextEngine& engine = mElement->GetEditor().GetEngine();
    mElement->SetFocus(false);
    Screen().Type(u"Title");
    // Chooses an entry as a user would. CB_SETCURSEL doesn't tell the parent window of the change,
    // so the notification is sent by hand; without it the toolbar would show the entry but not
    // apply it. The -1 makes the search begin at the top of the list.
    const auto choose = [this](int id, const char16_t* entry) {
        const HWND box = FindInBars(id);
        const LRESULT index = SendMessage(box, CB_FINDSTRINGEXACT, WPARAM(-1), reinterpret_cast<LPARAM>(entry));
        SendMessage(box, CB_SETCURSEL, static_cast<WPARAM>(index), 0);
        SendMessage(GetParent(box), WM_COMMAND, MAKEWPARAM(static_cast<unsigned>(id), CBN_SELCHANGE), box);
        Screen().Run();
    };
    choose(kStyleBox, u"Heading 1");
    EXPECT_EQ(engine.GetParagraphFormat().outlineLevel, 0);
    // The size box follows the style, although no size was chosen.
    EXPECT_EQ(WindowText(FindInBars(kSizeBox)), u"16");
    engine.SelectAll();
    choose(kSizeBox, u"72");
    // 72 points in twentieths are 1440.
    EXPECT_EQ(engine.GetCharacterFormat().size, 1440);
    // A size of its own doesn't take the text out of its style.
    EXPECT_EQ(WindowText(FindInBars(kStyleBox)), u"Heading 1");
    // Using the toolbar must not keep the keys from the letter.
    EXPECT_EQ(platform::GetFocus(), mElement->GetEditor().m_hWnd);
    engine.SetReadOnly(true);
    // The key doesn't change the locked letter, but moves the caret, and the state of the toolbar
    // is read after that.
    Screen().Key(VK_RIGHT);
    EXPECT_FALSE(IsWindowEnabled(FindInBars(kStyleBox)));
}

TEST_F(LettersWithToolbar, OfferTheStylesOfTheirOwn)
{
    // The second text comes into the same element, so the list must also have lost the style of
    // the first one.
    for (const std::string name : {"Offer", "Bill"}) {
        mRun.Take(sample::Update(100).Set(201, RichText::Value("{\\rtf1{\\stylesheet{\\s1 " + name + ";}}Dear}")));
        Screen().Click(mRun.WindowOf(201)).Run();
        for (const std::string offered : {"Offer", "Bill"}) {
            // The names are plain ASCII, so widening each character is enough.
            const std::u16string text(offered.begin(), offered.end());
            const LRESULT index =
                SendMessage(FindInBars(11), CB_FINDSTRINGEXACT, WPARAM(-1), reinterpret_cast<LPARAM>(text.c_str()));
            // The search returns a negative number if the entry is not there. Each name must be
            // found just while its own text is shown.
            EXPECT_EQ(index >= 0, offered == name) << offered << " in " << name;
        }
    }
}

TEST_F(LettersWithToolbar, ShowMistakesOnRequest)
{
    mElement->SetFocus(false);
    // The space ends the wrong word, and the wait gives the letter time before the pixels are
    // counted.
    Screen().Type(u"Thank you for your ordr ").Wait(1000);
    RECT area;
    GetWindowRect(mElement->GetEditor().m_hWnd, &area);
    // Counts the pixels of pure red in the upper 100 rows of the editor, where the only line of
    // the text is. Marks in another colour or further down would not be seen.
    const auto countMarks = [&area] {
        int marks = 0;
        for (int x = area.left; x < area.right; ++x)
            for (int y = area.top; y < area.top + 100; ++y)
                marks += Screen().Pixel({x, y}) == RGB(255, 0, 0);
        return marks;
    };
    // Other things may be red as well, so later counts are compared with this one and not with
    // zero.
    const int plain = countMarks();
    Screen().Key(VK_F7);
    EXPECT_GT(countMarks(), plain);
    Screen().Key(VK_F7);
    EXPECT_EQ(countMarks(), plain);

    // The user chooses the language of the letter.
    mElement->OfferLanguages(true);
    const std::vector<C_StringU> languages = ListDictionaryNames();
    const auto other = std::ranges::find(languages, C_StringU(u"fr"));
    ASSERT_NE(other, languages.end());
    // Goes to the first entry and then down once for each language before "fr". This needs the
    // dialog to list the languages in the order of ListDictionaryNames.
    Answers().Dialog([&](HWND) {
        Screen().Key(VK_HOME);
        for (auto before = languages.begin(); before != other; ++before)
            Screen().Key(VK_DOWN);
        Screen().Key(VK_RETURN);
    });
    mElement->GetEditor().ExecuteCommand(kEditorLanguage);
    EXPECT_EQ(GetDefaultDictionary(), u"fr");

    // In this folder there are no dictionaries, so F7 has to bring a message and no marks. The
    // answer to the message is prepared first.
    SetDictionaryFolders({"/nowhere"});
    Answers().Box(IDOK);
    Screen().Key(VK_F7);
    EXPECT_EQ(Answers().Boxes().size(), 1u) << "there is no dictionary";
    EXPECT_EQ(countMarks(), plain);
    // The folders are shared by the program, so they must not stay at /nowhere for the tests that
    // follow.
    SetDictionaryFolders({});
}

TEST_F(LettersWithToolbar, GetListsFromTheToolbar)
{
    // The first two are the kinds as the engine numbers them; kNone is used here for a paragraph
    // without a list.
    constexpr int kBullets = 23, kNumbers = 0, kNone = -1;
    C_RichTextEngine& engine = mElement->GetEditor().GetEngine();
    engine.LoadText(u"rinse the pot");
    RECT size;
    // The size box serves as the fixed point from which the buttons are counted.
    GetWindowRect(FindInBars(13), &size);
    // The two buttons are the last ones of the toolbar.
    const POINT bullets = {size.right + 8 + 7 * 23 + 2 * 8 + 11, size.top + 11}, numbers = {bullets.x + 23, bullets.y};
    // The clicks build on each other: bullets, then numbers in their place, then the same button
    // again to end the list. The last two do this with bullets, so the order matters.
    const std::pair<POINT, int> clicks[] = {
        {bullets, kBullets}, {numbers, kNumbers}, {numbers, kNone}, {bullets, kBullets}, {bullets, kNone}};
    for (const auto& [button, kind] : clicks) {
        Screen().Click(button);
        EXPECT_EQ(engine.GetList() ? engine.GetList()->numberKind : kNone, kind);
    }
}

TEST_F(LettersWithToolbar, AreTurnedPrintedAndClosedInThePreview)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    editor.GetEngine().LoadBytes("{\\rtf1 one\\page two\\page three}");
    editor.ShowRuler(true);
    Screen().Run();
    // Taken while toolbar and ruler are shown and before the preview opens, to compare with the
    // place of the editor after it is closed.
    const LONG top = editor.WindowRect().top;
    editor.ShowPreview(true);
    const auto Press = [&](int button) { Screen().Click(FindInBars(button)); };
    // Returns the word whose upper edge is inside the window, or nothing if none is. The words are
    // tried in order, so if two pages were in view the earlier one would count. The result of Find
    // is used unchecked, as all three words are in the text.
    const auto PageInView = [&] {
        const LONG height = editor.ClientRect().Height();
        for (const char16_t* word : {u"one", u"two", u"three"}) {
            const RECT place = editor.GetPlaceRect(editor.GetEngine().Find(word, 0, 0)->begin);
            if (place.top >= 0 && place.top < height)
                return std::u16string(word);
        }
        return std::u16string();
    };
    EXPECT_EQ(PageInView(), u"one");
    Press(C_RtePreviewBar::kNextButton);
    EXPECT_EQ(PageInView(), u"two");
    Press(C_RtePreviewBar::kNextButton);
    EXPECT_EQ(PageInView(), u"three");
    // On the last page there is nothing to go on to.
    EXPECT_FALSE(IsWindowEnabled(FindInBars(C_RtePreviewBar::kNextButton)));
    Press(C_RtePreviewBar::kBackButton);
    EXPECT_EQ(PageInView(), u"two");
    // The dialog is cancelled, so nothing is printed. Only its appearance is counted.
    Answers().Dialog(IDCANCEL);
    Press(C_RtePreviewBar::kPrintButton);
    EXPECT_EQ(Answers().Dialogs().size(), 1u);
    Press(C_RtePreviewBar::kCloseButton);
    EXPECT_FALSE(editor.IsPreviewShown());
    EXPECT_EQ(editor.WindowRect().top, top) << "below toolbar and ruler again";
}

TEST_F(LettersWithToolbar, ReplaceWhatIsFound)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    C_RichTextEngine& engine = editor.GetEngine();
    const auto Text = [&] { return engine.GetText({0, engine.GetLastPlace()}); };
    // The numbers of two buttons in the dialog, 106 and 107.
    enum { kReplaceNow = 106, kReplaceAll };
    // Looks for the button in the active window, so it works only while the dialog is open and in
    // front.
    const auto Press = [](int button) { Screen().Click(GetDlgItem(GetActiveWindow(), button)); };
    engine.LoadText(u"red, red and red");
    mElement->SetFocus(false);
    // The dialog stays open after Return, which has found the first "red". The checks and clicks
    // that follow happen while it is there.
    Screen().Key('H', {VK_CONTROL}).Type(u"red").Key(VK_TAB).Type(u"blue").Key(VK_RETURN);
    EXPECT_EQ(engine.GetSelection(), (S_TextRange{0, 3}));
    Press(kReplaceNow);
    EXPECT_EQ(Text(), u"blue, red and red");
    // "blue, " takes six places, so the next "red" goes from 6 to 9.
    EXPECT_EQ(engine.GetSelection(), (S_TextRange{6, 9})) << "the next one";
    // Replacing all ends with a message, which is answered before Escape closes the dialog.
    Answers().Box(IDOK);
    Press(kReplaceAll);
    Screen().Key(VK_ESCAPE);
    EXPECT_EQ(Text(), u"blue, blue and blue");

    engine.SetCaret(0);
    // The search begins at the caret and finds the word at 0. F3 then has to go on with the same
    // word although the dialog is closed.
    Screen().Key('F', {VK_CONTROL}).Type(u"blue").Key(VK_RETURN).Key(VK_ESCAPE);
    // In "blue, blue and blue" the word is at 0, 6 and 15. Going back from 0 leads round to 15,
    // and going on from there leads round to 0.
    const std::pair<bool, TextPlace> found[] = {{false, 6}, {false, 15}, {true, 6}, {true, 0}, {true, 15}, {false, 0}};
    for (const auto& [isBackwards, place] : found) {
        isBackwards ? Screen().Key(VK_F3, {VK_SHIFT}) : Screen().Key(VK_F3);
        EXPECT_EQ(engine.GetSelection().begin, place);
    }
}

TEST_F(LettersWithToolbar, HaveFieldsAndBookmarksOfTheServer)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    C_RichTextEngine& engine = editor.GetEngine();
    // Lists the fields as "text=instruction ". Each search goes on at the end of the field before,
    // so no field comes twice.
    const auto Fields = [&] {
        std::u16string fields;
        for (auto field = engine.FindNextField(0); field; field = engine.FindNextField(field->range.end))
            fields += engine.GetText(field->range) + u"=" + field->field->instruction + u" ";
        return fields;
    };
    // "Name of firm" takes places 0 to 12 and "NAME" begins at 14. The carets below rely on this.
    engine.LoadText(u"Name of firm, NAME and names");
    C_MultiStringList texts;
    // The shorter text comes first, so the longer one can't win just by its order. The letters
    // differ in case from the text, which keeps its own spelling.
    for (const char16_t* text : {u"name", u"name of firm"})
        texts.Add(C_MultiString(text));
    engine.SetCaret(5);
    mElement->SetFieldTexts(texts);
    EXPECT_EQ(Fields(), u"Name of firm=name of firm NAME=name ") << "the longest, and only whole words";
    EXPECT_EQ(engine.GetCaret(), 5);
    // The caret at 5 is in the field of "name of firm". The first call names another field and
    // must change nothing.
    for (const char* name : {"name", "name of firm"}) // only the second one is at the caret
        mElement->RenameField(name, "firm", false);
    EXPECT_EQ(Fields(), u"Name of firm=firm NAME=name ");
    engine.SetCaret(14); // in front of the second one
    mElement->RenameField("name", "other", false);
    EXPECT_EQ(Fields(), u"Name of firm=firm NAME=other ");
    // The field gets back a name from the list, and so goes away with the list. The field "firm"
    // is not in the list by its new name, and it stays.
    mElement->RenameField("other", "name", false);
    mElement->SetFieldTexts({});
    EXPECT_EQ(Fields(), u"Name of firm=firm ");

    mElement->SetFieldTexts(texts);
    // A text that arrives later gets its fields as well, and neither the text nor the fields may
    // be a step the user can take back.
    mRun.Take(sample::Update(100).Set(201, RichText::Value("{\\rtf1 my name}")));
    EXPECT_EQ(Fields(), u"name=name ");
    EXPECT_FALSE(engine.CanUndo()) << "the user has changed nothing";

    // Two hundred empty lines are more than the window shows, so place 150 is out of sight once
    // the editor is scrolled to the top.
    engine.LoadText(std::u16string(200, u'\n'));
    engine.SetCaret(150);
    mElement->SetBookmark("place");
    engine.SetCaret(0);
    editor.ScrollTo(0);
    mElement->GoToBookmark("place");
    EXPECT_EQ(engine.GetCaret(), 150);
    EXPECT_LT(editor.GetPlaceRect(150).top, editor.ClientRect().Height()) << "it is seen";
}

TEST_F(LettersWithToolbar, ShowTheirPreviewWhenTheServerWants)
{
    // The flags are bits of one byte, so opening can be combined with what the user may do in the
    // preview.
    enum Flag : int8_t { kOpen = 1, kMayPrint = 2, kMayClose = 4, kClose = 8 };
    const C_BaseRteEditCtrl& editor = mElement->GetEditor();
    mElement->SetFocus(false);
    // The cases run one after another in the same letter. The second closes what the first has
    // opened, so the third opens the preview again with other rights.
    const struct
    {
        int flags;
        bool isShown, prints, closes;
    } cases[] = {{kOpen | kMayPrint, true, true, false}, {kClose, false}, {kOpen | kMayClose, true, false, true}};
    for (const auto& c : cases) {
        mRun.Take(sample::Update(100).Set(
            201, {0x20000, [&c](C_Buffer& buffer) { buffer.WriteInt8(static_cast<int8_t>(c.flags)); }}));
        Screen().Run();
        EXPECT_EQ(editor.IsPreviewShown(), c.isShown) << c.flags;
        // With the preview closed, there are no buttons to look at.
        if (!c.isShown)
            continue;
        EXPECT_EQ(IsWindowVisible(FindInBars(C_RtePreviewBar::kPrintButton)) != 0, c.prints) << c.flags;
        EXPECT_EQ(IsWindowVisible(FindInBars(C_RtePreviewBar::kCloseButton)) != 0, c.closes) << c.flags;
        // The command must be off together with the button, or Ctrl+P would still print.
        EXPECT_EQ(editor.IsCommandEnabled(kEditorPrint), c.prints) << c.flags;
        SetFocus(editor.m_hWnd);
        // Escape closes the preview only if its user may close it. In the first case it has to
        // stay open.
        Screen().Key(VK_ESCAPE);
        EXPECT_EQ(editor.IsPreviewShown(), !c.closes) << c.flags;
    }
}

// A new font of the element is that of the selected text, or else that in which letters begin.
TEST_F(LettersWithToolbar, TakeTheirFontFromTheServer)
{
    C_RichTextEngine& engine = mElement->GetEditor().GetEngine();
    engine.LoadText(u"one two");
    // Selects "two", so the new font has to stay within places 4 to 7.
    engine.Select(4, 7);
    mRun.Take(sample::Update(100).Set(201, {0x2000, [](C_Buffer& buffer) {
                                                buffer.WriteInt16(2); // the font's number
                                                buffer.WriteInt16(-1);
                                            }}));
    // Read after the font has arrived, at a place inside each word. The second font of the server
    // is Georgia 14 bold, and 14 points are 280 twentieths. "one" was not selected and stays in
    // Arial.
    const S_CharacterFormat &one = *engine.GetDocument().GetFormat(1), &two = *engine.GetDocument().GetFormat(5);
    EXPECT_EQ(two.face, u"Georgia");
    EXPECT_EQ(two.size, 280);
    EXPECT_EQ(two.style, uint32_t{kBold});
    EXPECT_EQ(one.face, u"Arial");
}

TEST_F(LettersWithToolbar, HaveTheirMenusInTheUsersLanguage)
{
    mElement->ShowMenuBar(true);
    // Returns the pixels of a strip in the menu bar after changing the language. The words are not
    // read, only the pictures are compared, so this works without knowing the translations.
    const auto look = [this](LANGID language) {
        platform::SetThreadUILanguage(language);
        mElement->OnFormatIdChanged();
        Screen().Run();
        std::vector<COLORREF> pixels;
        for (int y = 8; y < 24; ++y)
            for (int x = 8; x < 300; ++x)
                pixels.push_back(Screen().Pixel({x, y}));
        return pixels;
    };
    const std::vector<COLORREF> english = look(LANG_ENGLISH);
    EXPECT_NE(look(LANG_GERMAN), english);
    // The same pixels again show that the difference came from the language and not from drawing
    // twice. It also leaves the thread in English for what follows.
    EXPECT_EQ(look(LANG_ENGLISH), english);
}

TEST_F(LettersWithToolbar, KeepTheCaretInSightInEachView)
{
    constexpr TextPlace kCaret = 150;
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    editor.GetEngine().LoadText(std::u16string(200, u'\n'));
    editor.GetEngine().SetCaret(kCaret);
    // The print layout comes twice, so the letter is also taken back to it from the web layout.
    // Each view breaks and places the lines anew, and the caret has to be followed each time.
    for (const char* view : {"PRINT-LAYOUT", "WEB-LAYOUT", "PRINT-LAYOUT", "NORMAL"}) {
        mElement->SetViewByName(view);
        const RECT caret = editor.GetPlaceRect(kCaret);
        // The whole caret must be inside the window, not just its upper edge.
        EXPECT_GE(caret.top, 0) << view;
        EXPECT_LE(caret.bottom, editor.ClientRect().Height()) << view;
    }
}

TEST_F(LettersWithToolbar, ShowNoSelectionInPictures)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    editor.GetEngine().LoadText(u"one two");
    // Draws the editor into a picture and returns its upper left corner of 100 by 40 pixels, where
    // the text begins.
    const auto take = [&editor] {
        C_Gui__Snapshot picture(editor.m_hWnd, C_Gui__Snapshot::Area::Client);
        C_Gui__SnapshotEle::RenderTree(editor.m_hWnd, picture);
        std::vector<COLORREF> pixels;
        for (int y = 0; y < 40; ++y)
            for (int x = 0; x < 100; ++x)
                pixels.push_back(GetPixel(picture, x, y));
        return pixels;
    };
    const std::vector<COLORREF> plain = take();
    // Selects the whole text, so any sign of a selection would fall into the compared corner.
    editor.GetEngine().Select(0, 7);
    EXPECT_EQ(take(), plain);
}

} // namespace client::letter_test
