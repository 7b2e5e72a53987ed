// What all dialogs of the rich-text editor have in common, and those for searching, places, fonts, dates and pages.

#include "tests/editors/editor_dialogs.h"

#include "editors/dialogs/html_dialogs.h"

#include "editors/engine/story_dialog.h"
#include "editors/find_dialogs.h"

#include "platform/controls/list_box.h"
#include "platform/dialog/choices.h"
#include "platform/testing/captions.h"
#include "syntax/dictionaries.h"

#include <filesystem>
#include <fstream>

namespace client::editor_dialogs {

// Every dialog is shown through the same three arguments, so one table covers them all. Entries
// that need a document or an argument of their own are lambdas without captures, because only
// these convert to the plain function pointer Dialog.
TEST_F(EditorDialogs, TextsFitAndKeysAreUniqueInAllLanguages)
{
    constexpr int kTabs = 90;
    constexpr std::pair<const char*, Dialog> kDialogs[] = {
        {"paragraph", ShowParagraphDialog},
        {"tabs", ShowTabStopDialog},
        {"bullets", ShowBulletDialog},
        {"borders", ShowBordersDialog},
        {"layout", ShowLayoutDialog},
        {"columns", ShowColumnsDialog},
        {"table", ShowInsertTableDialog},
        {"page-table", ShowInsertPageTableDialog},
        {"cell-border", ShowTableBorderDialog},
        {"properties", ShowTablePropertiesDialog},
        {"date", ShowDateTimeDialog},
        {"styles", ShowDeleteStyleDialog},
        {"html-size", ShowHtmlFontSizeDialog},
        {"html-picture", ShowHtmlPictureDialog},
        {"html-link", ShowHtmlLinkDialog},
        {"html-name", ShowHtmlNameDialog},
        {"html-rule",
         [](HWND owner, C_RichTextEngine&, DialogCountry country) {
             // The rule dialog gets a page that holds a rule, in an engine of its own, so the
             // document shared by the other entries stays as it is.
             C_RichTextEngine page;
             page.SetHtmlText("<hr>");
             ShowHtmlRuleDialog(owner, page, country);
         }},
        {"picture", ShowDrawingObjectDialog},
        {"edit-styles", ShowStylesDialog},
        {"header",
         [](HWND owner, C_RichTextEngine& engine, DialogCountry) { ShowHeaderDialog(owner, engine, kHeader); }},
        {"shape", [](HWND owner, C_RichTextEngine& engine, DialogCountry country) {
             // This entry runs once for each language on the shared engine. Undo takes the box out
             // again, or the boxes would pile up and the next round would start with another
             // document.
             S_TextObject box;
             box.kind = S_TextObject::Shape;
             box.width = box.height = 1440;
             engine.InsertObject(box);
             ShowDrawingObjectDialog(owner, engine, country);
             engine.Undo();
         }}};
    // The dialogs for cells, styles and pictures need something to work on, so the document gets a
    // table, a named style and a picture before the first one opens.
    mEngine.InsertTable(2, 2, 5000);
    mEngine.DefineStyle({.name = u"Heading"});
    S_TextObject picture;
    picture.width = picture.height = 1440;
    mEngine.InsertObject(picture);
    // Each tab page is shown and checked under a name of its own: three tabs give the endings -0,
    // -1 and -2. A dialog without the tab control answers 0 to the count, and max still lets its
    // only page be checked once.
    const auto turnPages = [](HWND dialog, const std::string& file) {
        const LRESULT pages = SendDlgItemMessage(dialog, kTabs, TCM_GETITEMCOUNT, 0, 0);
        for (LRESULT page = 0; page < std::max<LRESULT>(pages, 1); ++page) {
            TurnTo(dialog, page);
            ExpectReadable(dialog, file + "-" + std::to_string(page));
        }
    };
    // The function is captured as a copy with a name of its own, since name and show are
    // structured bindings and not ordinary variables.
    for (const auto& [name, show] : kDialogs)
        ExpectReadableInAllLanguages(
            name, [&, show = show] { show(mEditor, mEngine, &mGermany); }, turnPages);
}

TEST_F(EditorDialogs, EverybodyCanReadHowToSearch)
{
    C_SyntaxEditor editor;
    editor.CreateEx(0, nullptr, nullptr, WS_CHILD | WS_VISIBLE, 0, 0, 300, 200, mWindow.m_hWnd, 0);
    // These dialogs don't block, so they are read directly as the active window after opening,
    // with no prepared answer. Both are opened anew for each language, and the ending keeps the
    // names of the results apart.
    ForEachLanguage([&](const std::string& ending) {
        C_SearchDlg::OpenFindDialog(editor, u"x");
        ExpectReadable(GetActiveWindow(), "search" + ending);
        C_ReplaceDlg::Open(editor, u"x");
        ExpectReadable(GetActiveWindow(), "exchange" + ending);
    });
    // The dialogs refer to the editor, which is a local variable, so they are closed before it
    // goes out of scope.
    CloseFindDialogsOf(editor);
}

TEST_F(EditorDialogs, ASearchShowsWhatItFinds)
{
    C_SyntaxEditor editor;
    editor.CreateEx(0, nullptr, nullptr, WS_CHILD | WS_VISIBLE, 0, 0, 300, 400, mWindow.m_hWnd, 0);
    editor.SetText(C_MultiString(C_StringU(u"one\ntwo\nthree\nfour\nfive\nsix\ntwo")));
    Screen().Move(POINT{200, 40});
    C_SearchDlg::OpenFindDialog(editor, u"two");
    const HWND dialog = GetActiveWindow();
    for (const int32_t line : {1, 6}) {
        Screen().Key(VK_RETURN);
        EXPECT_EQ(editor.Call(SCI_LINEFROMPOSITION, static_cast<uintptr_t>(editor.GetSelection().begin)), line);
        // The caret stands behind the found word, so 3 pixels to its left and 3 below its top is a
        // point within the last letter. The window at that point must belong to the main window,
        // which means that the dialog doesn't cover what was found.
        POINT caret = editor.GetCaretPoint();
        editor.ClientToScreen(&caret);
        EXPECT_EQ(GetAncestor(WindowFromPoint({caret.x - 3, caret.y + 3}), GA_ROOT), mWindow.m_hWnd) << line;
        // The keyboard has to stay in the dialog, or the next Enter would go into the editor's
        // text.
        EXPECT_EQ(GetActiveWindow(), dialog);
    }
    for (const char16_t* next : {u"five", u"two"}) { // the user types the next text without selecting the last one
        Screen().Type(next).Key(VK_RETURN);
        EXPECT_EQ(editor.GetSelectedTextU().GetView(), next);
    }

    // CB_FINDSTRINGEXACT starts behind the given entry and goes on from the top, and -1 means the
    // whole list. With one "two" at entry 0, the search behind 0 comes back to 0; with a second
    // one at entry 2 it would give 2.
    const auto offeredBehind = [dialog](LRESULT entry) {
        return SendDlgItemMessage(dialog, 177, CB_FINDSTRINGEXACT, static_cast<WPARAM>(entry),
                                  reinterpret_cast<LPARAM>(u"two"));
    };
    EXPECT_EQ(offeredBehind(offeredBehind(-1)), offeredBehind(-1)) << "each text is offered once";

    // The dialog follows the keyboard to another editor, and takes the texts for which the server looks there.
    const auto wanted = [dialog] {
        constexpr int kFindText = 177;
        return DlgItemText(dialog, kFindText);
    };
    C_SyntaxEditor other;
    other.CreateEx(0, nullptr, nullptr, WS_CHILD | WS_VISIBLE, 300, 0, 300, 400, mWindow.m_hWnd, 0);
    other.SetText(C_MultiString(C_StringU(u"seven eight")));
    // The dialog still belongs to the first editor, so a text for the other one must not appear in
    // it.
    ShowSearchInDialogs(other, u"seven");
    EXPECT_EQ(wanted(), u"two");
    // Attaching brings nothing new either, as the call before it came while the dialog belonged to
    // the first editor. Only the next call, made after attaching, changes the field.
    AttachFindDialogs(other);
    EXPECT_EQ(wanted(), u"two") << "nothing else was looked for";
    ShowSearchInDialogs(other, u"seven");
    EXPECT_EQ(wanted(), u"seven");
    // The text goes with the editor: back at the first one, "two" replaces the "seven" of the
    // other.
    AttachFindDialogs(editor);
    EXPECT_EQ(wanted(), u"two");

    constexpr int kMatchCase = 191;
    Screen().Click(GetDlgItem(dialog, kMatchCase));
    // The keyboard leaves the dialog first, so that opening it again with no text has to bring the
    // focus back to the field and select what stands there. Otherwise "six" would land in the
    // editor or behind the old text.
    SetFocus(editor.m_hWnd);
    C_SearchDlg::OpenFindDialog(editor, {});
    Screen().Type(u"six").Key(VK_RETURN);
    EXPECT_EQ(editor.GetSelectedTextU().GetView(), u"six") << "the field is ready for the next text";
    // The dialog is closed and built anew, so the check mark can only come from a setting that
    // outlives it.
    CloseFindDialogsOf(editor);
    C_SearchDlg::OpenFindDialog(editor, u"two");
    EXPECT_TRUE(IsDlgButtonChecked(GetActiveWindow(), kMatchCase)) << "as in the last search";
    CloseFindDialogsOf(editor);
}

TEST_F(EditorDialogs, ReplacesOnlyInTheSelection)
{
    enum { kInSelection = 197, kInWholeFile = 198, kReplaceText = 240, kReplaceAll = 242 };
    C_SyntaxEditor editor;
    editor.CreateEx(0, nullptr, nullptr, WS_CHILD | WS_VISIBLE, 0, 0, 300, 400, mWindow.m_hWnd, 0);
    editor.SetText(C_MultiString(C_StringU(u"one two one")));
    // Nothing is selected yet, so the choice for the selection is disabled and the whole file is
    // the default.
    C_ReplaceDlg::Open(editor, {});
    const HWND dialog = GetActiveWindow();
    EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, kInSelection))) << "there is no text to search for";
    EXPECT_TRUE(IsDlgButtonChecked(dialog, kInWholeFile));
    // The selection covers "one two", places 0 to 7. The second "one" begins at 8 and must stay.
    // Opening again reuses the window, since the handle from before is used further on.
    editor.SetSelection({0, 7});
    C_ReplaceDlg::Open(editor, u"one");
    SetDlgItemText(dialog, kReplaceText, u"1");
    Screen().Click(GetDlgItem(dialog, kInSelection)).Click(GetDlgItem(dialog, kReplaceAll));
    EXPECT_EQ(editor.GetTextU().GetView(), u"1 two one");

    // The user looks at each place before he replaces it.
    enum { kFindNext = 178, kReplace = 241 };
    // The word now stands at 0, 8 and 12. The empty selection at 0 makes the first search start at
    // the beginning.
    editor.SetText(C_MultiString(C_StringU(u"one two one one")));
    editor.SetSelection({0, 0});
    // The choice of the selection from the step before would otherwise still hold.
    Screen().Click(GetDlgItem(dialog, kInWholeFile));
    // Replace changes the selected hit and then selects the next one. Replacing 8 to 11 by "1"
    // takes two letters away, so the hit at 12 is now at 10 to 13. After that one is replaced, the
    // search goes on from the top and finds 0 to 3.
    const struct
    {
        int button;
        const char16_t* text;
        S_EditorRange found;
    } clicks[] = {{kFindNext, u"one two one one", {0, 3}},
                  {kFindNext, u"one two one one", {8, 11}},
                  {kReplace, u"one two 1 one", {10, 13}},
                  {kReplace, u"one two 1 1", {0, 3}}};
    for (const auto& [button, text, found] : clicks) {
        Screen().Click(GetDlgItem(dialog, button));
        EXPECT_EQ(editor.GetTextU().GetView(), text);
        EXPECT_EQ(editor.GetSelection(), found);
    }
    // A new dialog must still offer the replacement of the last one. CB_FINDSTRINGEXACT answers -1
    // if no entry matches, so 0 or more means that it is in the list.
    CloseFindDialogsOf(editor);
    C_ReplaceDlg::Open(editor, {});
    EXPECT_GE(SendDlgItemMessage(GetActiveWindow(), kReplaceText, CB_FINDSTRINGEXACT, WPARAM(-1),
                                 reinterpret_cast<LPARAM>(u"1")),
              0)
        << "is offered again";
    CloseFindDialogsOf(editor);
}

TEST_F(EditorDialogs, FontsKeepTheirSizeAtAnyResolution)
{
    // Hooks and resolution are shared beyond this test, so both are put back at its end.
    const ChoiceHooks former = SetChoiceHooks({});
    for (const LONG dots : {96, 192}) {
        SetScreenDpi({dots, dots});
        // RTF counts font sizes in half points, so fs21 is 10.5 points, which the engine holds as
        // 210, in twentieths of a point. The word is Arial in its first half and bold Georgia in
        // its second.
        mEngine.LoadBytes("{\\rtf1{\\fonttbl{\\f0 Arial;}{\\f1 Georgia;}}\\f0\\fs21 wo{\\f1\\b rd}\\par}");
        mEngine.SelectAll();
        const auto Click = [&](const char16_t* size) {
            // The answer has to be prepared before the dialog is shown, because ShowFontDialog
            // returns only when the dialog has closed.
            Answers().Dialog([=](HWND dialog) {
                constexpr int kSizes = 102, kUnderline = 103;
                // LB_GETTEXT writes a terminated string into this buffer. Its length is cut at the
                // terminator before comparing, as the buffer itself has always 8 characters.
                std::u16string shown(8, u'\0');
                const auto chosen = static_cast<WPARAM>(SendDlgItemMessage(dialog, kSizes, LB_GETCURSEL, 0, 0));
                SendDlgItemMessage(dialog, kSizes, LB_GETTEXT, chosen, reinterpret_cast<LPARAM>(shown.data()));
                EXPECT_EQ(std::u16string(shown.c_str()), size);
                SendMessage(GetDlgItem(dialog, kUnderline), BM_CLICK, 0, 0);
                SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
            });
            ShowFontDialog(mEditor, mEngine, &mGermany);
        };
        Click(u"10.5");
        EXPECT_EQ(mEngine.GetCharacterFormat().size, 210);
        EXPECT_TRUE(mEngine.GetCharacterFormat().style & kUnderlined);
        // Place 3 is the "d" of the second half. It gains the underline that was clicked but keeps
        // its own face and weight, since a selection of mixed formats must lose nothing that the
        // user didn't change.
        EXPECT_EQ(mEngine.GetDocument().GetFormat(3)->style, uint32_t{kBold | kUnderlined}) << "was not asked about";
        EXPECT_EQ(mEngine.GetDocument().GetFormat(3)->face, u"Georgia");
        // The size is changed without the dialog, so the second visit shows whether the list
        // follows the document: 240 twentieths are 12 points.
        mEngine.ChangeCharacterFormat([](S_CharacterFormat& format) { format.size = 240; });
        Click(u"12");
    }
    SetScreenDpi({96, 96});
    SetChoiceHooks(former);
}

TEST_F(EditorDialogs, PagesTurnAndKeepRoomForText)
{
    // The sheet is turned on its side, then a margin of 40 cm is refused with a message box, which
    // the prepared IDOK closes. The dialog stays open and takes 3 cm on the second try.
    Answers().Box(IDOK).Dialog([&](HWND dialog) {
        EXPECT_EQ(DlgItemText(dialog, 109), u"A4");
        SendMessage(GetDlgItem(dialog, 108), BM_CLICK, 0, 0);
        SetDlgItemText(dialog, 103, u"40");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
        SetDlgItemText(dialog, 103, u"3");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowLayoutDialog(mEditor, mEngine, &mGermany);
    Answer(ShowColumnsDialog, {{101, u"2 columns"}});
    EXPECT_EQ(GetFocus(), mEditor);
    S_SectionFormat section = mEngine.GetSection();
    // Lengths are in twips, 1440 to the inch or about 567 to the centimetre. The long side of A4,
    // 29.7 cm, is 16838, and the margin of 3 cm is 1701. The right margin was not touched and must
    // not move by rounding.
    EXPECT_EQ(section.pageWidth, 16838);
    EXPECT_EQ(section.left, 1701);
    EXPECT_EQ(section.right, 1417) << "to the last twip";
    EXPECT_EQ(section.columns, 2);
    EXPECT_EQ(section.columnGap, 708);

    Answers().Box(IDOK).Dialog([&](HWND dialog) {
        EXPECT_TRUE(IsDlgButtonChecked(dialog, 108)) << "the page lies on its side";
        EXPECT_EQ(DlgItemText(dialog, 109), u"A4");
        Choose(dialog, 109, 8);
        SetDlgItemText(dialog, 102, u"12"); // more than fits on A5
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
        // After the refusal the dialog is still open and has put the keyboard into one of its
        // fields, so that another value can be entered.
        EXPECT_EQ(GetFocus(), GetDlgItem(dialog, 101));
        SetDlgItemText(dialog, 102, u"1");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowLayoutDialog(mEditor, mEngine, &mGermany);
    section = mEngine.GetSection();
    // A5 on its side is 21 by 14.8 cm, which makes 11906 by 8391 twips, and the margin of 1 cm
    // makes 567.
    EXPECT_EQ(section.pageWidth, 11906);
    EXPECT_EQ(section.pageHeight, 8391);
    EXPECT_EQ(section.bottom, 567);

    for (const int32_t width : {16820, 20000}) { // nearly A4, and of no usual size
        section.pageWidth = width;
        section.pageHeight = 11906;
        // The first page says that it lies on its side and the second doesn't, though it is 20000
        // wide and 11906 high. The dialog has to go by the measures. OK without an entry must
        // leave the width to the twip, even 16820, which is only 18 short of A4.
        section.landscape = width < 20000;
        mEngine.SetSection(section);
        Answers().Dialog([](HWND dialog) {
            EXPECT_TRUE(IsDlgButtonChecked(dialog, 108)) << "other programs may not say so";
            SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
        });
        ShowLayoutDialog(mEditor, mEngine, &mGermany);
        EXPECT_EQ(mEngine.GetSection().pageWidth, width);
    }

    // Columns of different widths stay so until the user asks for others.
    S_SectionFormat uneven = section;
    uneven.columnShares = {{3000, 700}, {4000, 0}};
    mEngine.SetSection(uneven);
    // OK without an entry leaves the shares alone. Entering a gap of 1 cm is a wish for equal
    // columns: the shares go and the gap becomes 567.
    Answer(ShowColumnsDialog, {});
    EXPECT_EQ(mEngine.GetSection().columnShares, uneven.columnShares);
    Answer(ShowColumnsDialog, {{102, u"1"}});
    EXPECT_TRUE(mEngine.GetSection().columnShares.empty());
    EXPECT_EQ(mEngine.GetSection().columnGap, 567);
}

TEST_F(EditorDialogs, GoToLineMovesTheCaretWhileItStaysOpen)
{
    mEngine.LoadBytes("{\\rtf1 one\\par\\trowd\\cellx2000\\cellx4000\\pard\\intbl a\\cell b\\par c\\cell\\row"
                      "\\pard two\\par three}");
    for (const auto& [line, place] :
         {std::pair(u"3", 6), std::pair(u"4", 8), std::pair(u"5", 11), std::pair(u"99", 15), std::pair(u"1", 0)}) {
        ShowGoToDialog(mEditor, mEngine, &mGermany);
        SetDlgItemText(GetForegroundWindow(), 102, line);
        Screen().Key(VK_RETURN);
        EXPECT_EQ(mEngine.GetCaret(), place);
    }
    const HWND dialog = GetForegroundWindow();
    EXPECT_NE(dialog, mWindow.m_hWnd);
    Screen().Key(VK_ESCAPE);
    EXPECT_FALSE(IsWindow(dialog));
    ShowGoToDialog(mEditor, mEngine, &mGermany);
    const HWND other = GetForegroundWindow();
    // The dialog is open without blocking, so its editor can go away beneath it. Time has to pass
    // before the check, as it needn't close within DestroyWindow.
    DestroyWindow(mEditor);
    Screen().Wait(1000);
    EXPECT_FALSE(IsWindow(other)) << "it closes with the editor";
}

TEST_F(EditorDialogs, GoToPageFindsItsFirstLine)
{
    std::string rows;
    // The first cell has five paragraphs, so that page breaks fall within rows and a page may
    // begin in the middle of a cell.
    for (int row = 0; row < 40; ++row) // some go on on the next page
        rows += "\\trowd\\cellx3000\\cellx6000\\pard\\intbl a\\par b\\par c\\par d\\par e\\cell f\\cell\\row";
    mEngine.LoadBytes("{\\rtf1 title\\par" + rows + "\\pard end}");
    C_DocumentLayout& layout = mEngine.GetLayout();
    layout.SetView(C_DocumentLayout::View::Pages, 0);
    // The loop goes up to page 4, which has index 3, so fewer pages would make the access below
    // run past the end.
    ASSERT_GT(layout.GetPages().size(), 3u);
    ShowGoToDialog(mEditor, mEngine, &mGermany);
    for (const auto& [number, page] : {std::pair(u"2", 1), std::pair(u"3", 2), std::pair(u"4", 3)}) {
        SetDlgItemText(GetForegroundWindow(), 102, number);
        Screen().Key(VK_RETURN);
        // The user counts pages from 1 and the layout from 0. The caret must be at the height of
        // the first part of the page, even where that part continues a row.
        const S_Page& shown = layout.GetPages()[static_cast<size_t>(page)];
        EXPECT_EQ(layout.GetCaret(mEngine.GetCaret()).y, shown.top + shown.parts[0].top) << page;
    }
}

TEST_F(EditorDialogs, AnEditorThatWasRemovedMeanwhileIsNotChanged)
{
    Answers().Dialog([&](HWND dialog) {
        // The click on 1004 runs the inner dialog and returns only when that has closed, so its
        // answer is prepared before the click. The editor goes away while both are open, and both
        // are then confirmed as usual.
        Answers().Dialog([&](HWND inner) {
            DestroyWindow(mEditor);
            SendMessage(GetDlgItem(inner, 1000), BM_CLICK, 0, 0);
            SendMessage(GetDlgItem(inner, IDOK), BM_CLICK, 0, 0);
        });
        SendMessage(GetDlgItem(dialog, 1004), BM_CLICK, 0, 0);
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    mEngine.InsertTable(1, 1, 5000);
    ShowTablePropertiesDialog(mEditor, mEngine, &mGermany);
    // The engine belongs to the fixture and outlives the window, so the document can still be
    // read: the cell has kept the borders it got with the table.
    EXPECT_TRUE(mEngine.GetRowFormat(*mEngine.GetCell())->cells[0].borders);
}

TEST_F(EditorDialogs, ListsWaitForAChoice)
{
    mGermany.shortDatePattern = C_MultiString(C_StringA("dd.MM.yyyy"));
    // The paragraph uses the style that will be deleted, so deleting has to change the paragraph
    // as well as the list of styles.
    mEngine.ApplyStyle(mEngine.DefineStyle({.name = u"Heading"}));
    EXPECT_NE(mEngine.GetParagraphFormat().styleNumber, 0);
    for (const Dialog show : {ShowDateTimeDialog, ShowDeleteStyleDialog}) {
        Answers().Dialog([](HWND dialog) {
            // OK stays disabled until an entry is chosen. A double click beside the entries
            // chooses nothing and must not close the dialog, while the one near the top left
            // corner hits the first entry and confirms it.
            EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, IDOK)));
            Screen().DoubleClick(GetDlgItem(dialog, 101)); // beside all entries
            EXPECT_TRUE(IsWindow(dialog));
            RECT list;
            GetWindowRect(GetDlgItem(dialog, 101), &list);
            Screen().DoubleClick(POINT{list.left + 20, list.top + 6});
        });
        show(mEditor, mEngine, &mGermany);
    }
    EXPECT_EQ(mEngine.GetText({0, 10}), u"15.03.2024");
    EXPECT_EQ(mEngine.GetParagraphFormat().styleNumber, 0);
    // One undo brings back both the style and its use by the paragraph. Redo removes it again, and
    // -1 means that no style has this name.
    mEngine.Undo();
    EXPECT_EQ(mEngine.GetDocument().styles.at(mEngine.GetParagraphFormat().styleNumber).name, u"Heading");
    mEngine.Redo();
    EXPECT_EQ(mEngine.FindStyle(u"Heading"), -1);
}

TEST_F(EditorDialogs, WhatWasEnteredStaysAndNothingElseChanges)
{
    enum { kSpecial = 104, kBy = 105 };
    enum { kFirstLine = 1, kHanging = 2 };
    mEngine.LoadText(u"one");
    // 240 stands for a single line, so 258 is 1.075 lines. Reading the shown 1.08 back would give
    // 259, which is why an untouched field must not be written.
    mEngine.ChangeParagraphFormat([](S_ParagraphFormat& format) { format.lineMultiple = 258; });
    Answers().Dialog([](HWND dialog) {
        // The amount is entered for the first line and must survive the change to hanging. 1.5 cm
        // are 850 twips, negative because a hanging first line begins to the left of the others.
        Choose(dialog, kSpecial, kFirstLine);
        SetDlgItemText(dialog, kBy, u"1,5");
        Choose(dialog, kSpecial, kHanging);
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowParagraphDialog(mEditor, mEngine, &mGermany);
    EXPECT_EQ(mEngine.GetParagraphFormat().first, -850);
    EXPECT_EQ(mEngine.GetParagraphFormat().lineMultiple, 258) << "the dialog shows 1.08 lines";

    mEngine.SelectAll();
    for (const int32_t size : {180, 320}) { // pages have no such sizes
        mEngine.ChangeCharacterFormat([size](S_CharacterFormat& format) { format.size = size; });
        Answer(ShowHtmlFontSizeDialog, {});
        EXPECT_EQ(mEngine.GetCharacterFormat().size, size);
    }

    // A link with a picture that can't be read leaves the selected word alone.
    enum { kAsGraphic = 503, kGraphic = 507, kDocument = 508 };
    // The word is still selected, so inserting a link would replace it. The picture is missing, so
    // OK leads to a message, whose answer is queued behind that of the dialog.
    Answers()
        .Dialog([](HWND dialog) {
            SendMessage(GetDlgItem(dialog, kAsGraphic), BM_CLICK, 0, 0);
            SetDlgItemText(dialog, kGraphic, u"missing.png");
            SetDlgItemText(dialog, kDocument, u"offer.htm");
            SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
        })
        .Box(IDOK);
    ShowHtmlLinkDialog(mEditor, mEngine, &mGermany);
    EXPECT_EQ(mEngine.GetText({0, mEngine.GetLastPlace()}), u"one");
}

TEST_F(EditorDialogs, TheLanguageCanBeChosenAmongTwo)
{
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "two_languages";
    std::filesystem::create_directories(folder);
    // A dictionary is a pair of files with the same name, and the first line of the .dic file
    // gives the number of its words.
    for (const char* name : {"xx", "yy"}) {
        std::ofstream(folder / (std::string(name) + ".aff")) << "SET UTF-8\n";
        std::ofstream(folder / (std::string(name) + ".dic")) << "1\nhouse\n";
    }
    SetDictionaryFolders({folder.string()});
    // End goes to the last of the two entries and Enter accepts it.
    Answers().Dialog([](HWND) { Screen().Key(VK_END).Key(VK_RETURN); });
    ShowLanguageDialog(mEditor, mEngine, &mGermany);
    EXPECT_EQ(GetDefaultDictionary(), u"yy");
    // The folders are reset before the files go, so that later tests don't look for dictionaries
    // in a folder that has been removed.
    SetDictionaryFolders({});
    std::filesystem::remove_all(folder);
}

TEST_F(EditorDialogs, DatesAreOfferedAsLettersWriteThem)
{
    mGermany = C_LaenderCache_Eintrag::GetBuiltin();
    // Without a pattern the date is offered in the built-in form. With one, the list has the date
    // without its weekday: "dddd, d. MMMM yyyy" gives "15. March 2024".
    for (const auto& [pattern, text] :
         {std::pair(u"", u"15 March 2024"), std::pair(u"dddd, d. MMMM yyyy", u"15. March 2024")}) {
        mGermany.longDatePattern = C_MultiString(pattern);
        Answers().Dialog([wanted = text](HWND dialog) {
            const LRESULT found =
                SendDlgItemMessage(dialog, 101, LB_FINDSTRING, WPARAM(-1), reinterpret_cast<LPARAM>(wanted));
            SendDlgItemMessage(dialog, 101, LB_SETCURSEL, static_cast<WPARAM>(found), 0);
            // LB_SETCURSEL doesn't notify the parent, so the message is sent by hand. Without it
            // the dialog wouldn't learn of the choice.
            SendMessage(dialog, WM_COMMAND, MAKEWPARAM(101, LBN_SELCHANGE), GetDlgItem(dialog, 101));
            SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
        });
        // The second date would otherwise join the first. The range up to 99 is cut at the end of
        // the document, so the text ends with its last paragraph mark.
        mEngine.ClearDocument();
        ShowDateTimeDialog(mEditor, mEngine, &mGermany);
        EXPECT_EQ(mEngine.GetText({0, 99}), text + std::u16string(u"\n"));
    }
}

TEST_F(EditorDialogs, WhatIsWrittenForTheFirstPageIsShownThere)
{
    constexpr int kWhich = 101;
    const struct
    {
        int entry;
        HeaderKind kind;
        bool isForFirst;
    } cases[] = {{1, kFooter, false}, {2, kFirstHeader, true}, {3, kFirstFooter, true}};
    for (const auto& c : cases) {
        // Each case starts with a new engine, so a title page that one case turned on can't make
        // the next one pass.
        C_RichTextEngine engine;
        Answers().Dialog([&c](HWND dialog) {
            EXPECT_EQ(SendDlgItemMessage(dialog, kWhich, CB_GETCOUNT, 0, 0), 4) << "left pages are like all others";
            Choose(dialog, kWhich, c.entry);
            Screen().Type(u"Tea").Key(VK_RETURN, {VK_CONTROL});
        });
        // The dialog opens at the header, and the entry chosen in it decides where the text goes.
        // Only the two kinds for the first page may turn the title page on.
        ShowHeaderDialog(mEditor, engine, kHeader);
        EXPECT_TRUE(engine.GetSection().headers[c.kind]) << c.entry;
        EXPECT_EQ(engine.GetSection().hasTitlePage, c.isForFirst) << c.entry;
    }
}

TEST_F(EditorDialogs, UndoingInAFooterDoesNotBringTheHeader)
{
    Answers().Dialog([](HWND dialog) {
        Screen().Type(u"Tea");
        Choose(dialog, 101, 1);
        // Nothing has been typed in the footer yet, so this undo has nothing to take back. If the
        // steps of the header were still there, it would bring "Tea" back into the footer or
        // change it.
        Screen().Key('Z', {VK_CONTROL}).Type(u"Cup").Key(VK_RETURN, {VK_CONTROL});
    });
    ShowHeaderDialog(mEditor, mEngine, kHeader);
    // Headers and footers are stories of their own in the document, so each is loaded into a
    // separate engine to read its text. It must exist, as the entry is dereferenced.
    const auto textOf = [this](HeaderKind kind) {
        C_RichTextEngine story;
        story.LoadStory(mEngine.GetDocument(), *mEngine.GetSection().headers[kind]);
        return story.GetText({0, story.GetLastPlace()});
    };
    EXPECT_EQ(textOf(kHeader), u"Tea");
    EXPECT_EQ(textOf(kFooter), u"Cup");
}

} // namespace client::editor_dialogs
