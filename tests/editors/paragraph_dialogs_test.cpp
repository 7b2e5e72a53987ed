// The dialogs of paragraphs: indents and spacing, tab stops, lists and styles.

#include "tests/editors/editor_dialogs.h"

#include "platform/controls/list_box.h"

namespace client::editor_dialogs {

// An answer is registered before the Show call, and its callback runs while that dialog is open,
// so the engine is checked only once the dialog has closed. Measurements are typed with a decimal
// comma and stored in twips, 1440 to the inch, which makes 1 cm about 566.93.
TEST_F(EditorDialogs, ParagraphsTakeWhatWasTypedAndComeBackInOneStep)
{
    mEngine.LoadText(u"one\ntwo");
    mEngine.ChangeParagraphFormat([](S_ParagraphFormat& format) {
        format.left = 1134; // 2 cm with a hanging indent of 0.5 cm
        format.first = -283;
    });
    // A copy is needed here, because the engine's own format changes below and this one must still
    // serve for the comparison after Undo.
    const S_ParagraphFormat old = mEngine.GetParagraphFormat();
    Answers().Dialog([&](HWND dialog) {
        // With a hanging indent the left field shows where the first line begins, not the others:
        // 1134 - 283 = 851 twips, which is 1,50 cm.
        EXPECT_EQ(DlgItemText(dialog, 102), u"1,50");
        EXPECT_EQ(DlgItemText(dialog, 105), u"0,50");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowParagraphDialog(mEditor, mEngine, &mGermany);
    // Fields that nobody touched must not be read back from their rounded texts. 1,50 and 0,50
    // would give 850 + 283 = 1133 twips for the left indent instead of 1134.
    EXPECT_EQ(mEngine.GetParagraphFormat(), old) << "nothing was touched";

    // The message box opens inside the click on OK, so its answer has to be ready beforehand. The
    // dialog stays open after the refusal, and the same callback goes on to correct the value.
    Answers().Box(IDOK).Dialog([&](HWND dialog) {
        SetDlgItemText(dialog, 103, u"15,25");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
        EXPECT_EQ(Answers().Boxes().back().text, u"The measurement must be between 0,00 cm and 15,24 cm.");
        SetDlgItemText(dialog, 103, u"1,26");
        SetFocus(GetDlgItem(dialog, 103));
        Screen().Key(VK_UP); // rounds up to the next whole millimetre
        EXPECT_EQ(DlgItemText(dialog, 103), u"1,40");
        Choose(dialog, 101, 3);
        Choose(dialog, 108, 4);
        SetDlgItemText(dialog, 109, u"1,5");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowParagraphDialog(mEditor, mEngine, &mGermany);
    const S_ParagraphFormat& format = mEngine.GetParagraphFormat();
    // 1,40 cm are 793.7 twips, rounded to 794.
    EXPECT_EQ(format.right, 794);
    EXPECT_EQ(format.alignment, TextAlignment::Justified);
    // A single line counts as 240, so 1.5 lines are 360.
    EXPECT_EQ(format.lineMultiple, 360);
    EXPECT_EQ(format.left, old.left);
    // One Undo has to take back the indent, the alignment and the line spacing together.
    mEngine.Undo();
    EXPECT_EQ(mEngine.GetParagraphFormat(), old);
}

// Where the paragraphs differ, the dialog shows an empty field. The difference stays unless the user enters a value for
// all.
TEST_F(EditorDialogs, OnlyEnteredValuesChangeDifferingParagraphs)
{
    mEngine.LoadBytes("{\\rtf1\\pard\\qc\\li567\\sb100\\keepn one\\par\\pard\\sb100 two\\par}");
    // The first paragraph takes the places 0 to 3 with its end, so a selection up to 6 reaches
    // into the second. Touching a paragraph is enough for the dialog to include it.
    mEngine.Select(0, 6);
    Answers().Dialog([&](HWND dialog) {
        // No entry is selected, because only one of the two paragraphs is centred.
        EXPECT_EQ(SendDlgItemMessage(dialog, 101, CB_GETCURSEL, 0, 0), CB_ERR);
        EXPECT_EQ(DlgItemText(dialog, 102), u"");
        Choose(dialog, 101, 1);
        SetDlgItemText(dialog, 107, u"1");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowParagraphDialog(mEditor, mEngine, &mGermany);
    const auto formats = mEngine.GetParagraphFormats();
    ASSERT_EQ(formats.size(), 2u);
    for (const ParagraphFormatPtr& format : formats) {
        EXPECT_EQ(format->alignment, TextAlignment::Centre);
        EXPECT_EQ(format->after, 567);
        EXPECT_EQ(format->before, 100);
    }
    // The left field stayed empty, so each paragraph keeps its own indent: 567 for the first and 0
    // for the second.
    EXPECT_EQ(formats[0]->left - formats[1]->left, 567);
    EXPECT_NE(formats[0]->keepWithNext, formats[1]->keepWithNext);

    mEngine.LoadBytes("{\\rtf1\\pard\\brdrt\\brdrs\\brdrw15 one\\par\\pard two\\par}");
    mEngine.Select(0, 6);
    Answers().Dialog([&](HWND dialog) {
        SetDlgItemText(dialog, 2002, u"20"); // the percentage of the shading
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowBordersDialog(mEditor, mEngine, &mGermany);
    const auto shaded = mEngine.GetParagraphFormats();
    // Only the shading was entered. The border that just the first paragraph has must neither
    // spread to the second nor vanish.
    EXPECT_TRUE(shaded[0]->borders.top);
    EXPECT_FALSE(shaded[1]->borders.top);
    // The percentage is stored in hundredths: 20 becomes 2000.
    EXPECT_EQ(shaded[1]->shading.percent, 2000);
}

TEST_F(EditorDialogs, ParagraphsTakeEachKindOfIndentAndSpacing)
{
    // The numbers without a value continue from the one before: kBy is 105, kAt is 109 and
    // kTabsButton is 115.
    enum {
        kLeft = 102,
        kSpecial = 104,
        kBy,
        kSpacing = 108,
        kAt,
        kWidows = 111,
        kWithNext,
        kTogether,
        kBreakBefore,
        kTabsButton,
    };
    mEngine.LoadText(u"one");
    const S_ParagraphFormat usual = mEngine.GetParagraphFormat();
    // The steps depend on their order. Each opens a new dialog on the format the previous one
    // left, and several begin by checking that the dialog shows that format correctly.
    const struct
    {
        const char* about;
        std::function<void(HWND)> change;
        std::function<void(S_ParagraphFormat&)> wanted; // changes the former format
    } steps[] = {
        {"exactly half a centimetre",
         [](HWND dialog) {
             EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, kAt)));
             // "Exactly" and "at least" share one stored value and differ in its sign: 0,5 cm is
             // -283 here and 283 in the next step.
             Choose(dialog, kSpacing, 3);
             SetDlgItemText(dialog, kAt, u"0,5");
         },
         [](S_ParagraphFormat& format) { format.lineHeight = -283; }},
        {"at least that",
         [](HWND dialog) {
             EXPECT_EQ(SendDlgItemMessage(dialog, kSpacing, CB_GETCURSEL, 0, 0), 3);
             EXPECT_EQ(DlgItemText(dialog, kAt), u"0,50");
             Choose(dialog, kSpacing, 2);
         },
         [](S_ParagraphFormat& format) { format.lineHeight = 283; }},
        {"two lines",
         [](HWND dialog) {
             EXPECT_EQ(SendDlgItemMessage(dialog, kSpacing, CB_GETCURSEL, 0, 0), 2);
             Choose(dialog, kSpacing, 1);
             // Double spacing needs no amount, so the number of the former choice must disappear
             // from the field.
             EXPECT_EQ(DlgItemText(dialog, kAt), u"");
         },
         [](S_ParagraphFormat& format) {
             // The fixed height has to go back to 0 when a multiple takes its place; two lines are
             // 2 * 240 = 480.
             format.lineHeight = 0;
             format.lineMultiple = 480;
         }},
        {"one line, and the first begins later",
         [](HWND dialog) {
             EXPECT_EQ(SendDlgItemMessage(dialog, kSpacing, CB_GETCURSEL, 0, 0), 1);
             Choose(dialog, kSpacing, 0);
             Choose(dialog, kSpecial, 1);
             SetDlgItemText(dialog, kBy, u"1");
         },
         [](S_ParagraphFormat& format) {
             format.lineMultiple = 0;
             format.first = 567;
         }},
        {"all of them begin further in",
         [](HWND dialog) {
             EXPECT_EQ(SendDlgItemMessage(dialog, kSpecial, CB_GETCURSEL, 0, 0), 1);
             Choose(dialog, kSpecial, 0);
             EXPECT_EQ(DlgItemText(dialog, kBy), u"");
             SetDlgItemText(dialog, kLeft, u"2");
         },
         [](S_ParagraphFormat& format) {
             format.first = 0;
             format.left = 1134;
         }},
        {"a heading on a page of its own",
         [](HWND dialog) {
             // A click toggles a check box, so the result depends on what was set before.
             for (const int id : {kWidows, kWithNext, kTogether, kBreakBefore})
                 Click(dialog, id);
         },
         [](S_ParagraphFormat& format) {
             // Widow control is expected to flip from its usual value, whereas the other three are
             // off in the usual format and end up on.
             format.widowControl = !format.widowControl;
             format.keepWithNext = format.keepLines = format.pageBreakBefore = true;
         }},
        {"an indent without a number is refused",
         [](HWND dialog) {
             // A hanging indent without an amount keeps the dialog open and puts the focus on the
             // faulty field. The choice is then reset, so that the loop's own OK can close the
             // dialog with nothing changed.
             Choose(dialog, kSpecial, 2);
             SetDlgItemText(dialog, kBy, u"");
             Click(dialog, IDOK);
             EXPECT_EQ(GetFocus(), GetDlgItem(dialog, kBy));
             Choose(dialog, kSpecial, 0);
         },
         [](S_ParagraphFormat&) {}},
    };
    // Collects the changes of all steps, so every comparison also proves that a step left the
    // earlier values alone.
    S_ParagraphFormat wanted = usual;
    for (const auto& step : steps) {
        Answers().Dialog([&](HWND dialog) {
            step.change(dialog);
            Click(dialog, IDOK);
        });
        ShowParagraphDialog(mEditor, mEngine, &mGermany);
        step.wanted(wanted);
        EXPECT_EQ(mEngine.GetParagraphFormat(), wanted) << step.about;
    }
    // The way to the tab stops takes along what was entered.
    Answers().Dialog([](HWND dialog) {
        SetDlgItemText(dialog, kLeft, u"3");
        Click(dialog, kTabsButton);
    });
    // Answers are used in the order in which the dialogs open, so this one is for the tab stops
    // that the button above leads to.
    Answers().Dialog([](HWND dialog) {
        enum { kPosition = 101, kDefault, kStops, kCentre = 105, kDots = 109, kSet = 112, kClear, kClearAll };
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, kSet)));
        for (const char16_t* place : {u"1", u"2", u"3"}) {
            SetDlgItemText(dialog, kPosition, place);
            Click(dialog, kSet);
        }
        SetFocus(GetDlgItem(dialog, kPosition));
        // The arrow keys move through the existing stops instead of counting up or down. The last
        // VK_UP ends on 1, and VK_DOWN goes on to 2.
        Screen().Key(VK_UP).Key(VK_UP).Key(VK_UP).Key(VK_DOWN);
        EXPECT_EQ(DlgItemText(dialog, kPosition), u"2,00");
        Click(dialog, kClear);
        // After a stop is cleared, the next one is selected. The alignment and the dots chosen
        // below therefore apply to the stop at 3 cm.
        EXPECT_EQ(DlgItemText(dialog, kPosition), u"3,00");
        Click(dialog, kCentre);
        Click(dialog, kDots);
        SetDlgItemText(dialog, kDefault, u"2,5");
        Click(dialog, IDOK);
    });
    ShowParagraphDialog(mEditor, mEngine, &mGermany);
    wanted.left = 1701;
    // The stop at 2 cm is gone, and the one at 3 cm was changed by OK alone, without another click
    // on kSet.
    wanted.tabs = {{567, S_TabStop::Left}, {1701, S_TabStop::Centre, u'.'}};
    EXPECT_EQ(mEngine.GetParagraphFormat(), wanted);
    // The default distance belongs to the document and not to the paragraph; 2,5 cm are 1417
    // twips.
    EXPECT_EQ(mEngine.GetDocument().defaultTab, 1417);
    Answers().Dialog([](HWND dialog) {
        // Clears all stops. OK must not bring one back from the position field.
        Click(dialog, 114);
        Click(dialog, IDOK);
    });
    ShowTabStopDialog(mEditor, mEngine, &mGermany);
    EXPECT_TRUE(mEngine.GetParagraphFormat().tabs.empty());
}

TEST_F(EditorDialogs, TabsAreSetByTheirPositions)
{
    Answers().Dialog([&](HWND dialog) {
        const auto set = [&](const char16_t* position) {
            SetDlgItemText(dialog, 101, position);
            SendMessage(GetDlgItem(dialog, 112), BM_CLICK, 0, 0);
        };
        set(u"x"); // is refused without a message
        set(u"5");
        set(u"1,5");
        // The kind takes effect with the next set: 1,5 and 1,50 are both 850 twips, so the
        // existing stop becomes a decimal one and the count stays at 2.
        SendMessage(GetDlgItem(dialog, 107), BM_CLICK, 0, 0); // "decimal", for the tab stop that exists
        set(u"1,50");
        EXPECT_EQ(SendDlgItemMessage(dialog, 103, LB_GETCOUNT, 0, 0), 2);
        SetDlgItemText(dialog, 101, u"9"); // OK sets this tab stop, too
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowTabStopDialog(mEditor, mEngine, &mGermany);
    const std::vector<S_TabStop>& tabs = mEngine.GetParagraphFormat().tabs;
    ASSERT_EQ(tabs.size(), 3u);
    // The stops are sorted by place, although 5 cm was entered before 1,5 cm: 850, 2835, 5102.
    EXPECT_EQ(tabs[0], (S_TabStop{850, S_TabStop::Decimal}));
    EXPECT_EQ(tabs[2].place, 5102);
}

TEST_F(EditorDialogs, ListsContinueOrRestart)
{
    mEngine.LoadText(u"one\ntwo\nthree");
    mEngine.SetCaret(0);
    // Opens the dialog on one page, presses the given buttons, confirms, and returns the list
    // number of the paragraph at the caret. A result of 0 means no list.
    const auto answer = [&](int page, std::vector<int> presses) {
        Answers().Dialog([=](HWND dialog) {
            SendDlgItemMessage(dialog, 90, TCM_SETCURSEL, static_cast<WPARAM>(page), 0);
            for (const int id : presses)
                SendMessage(GetDlgItem(dialog, id), BM_CLICK, 0, 0);
            SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
        });
        ShowBulletDialog(mEditor, mEngine, &mGermany);
        return mEngine.GetParagraphFormat().list;
    };
    const int16_t first = answer(1, {2002});
    ASSERT_TRUE(mEngine.GetList());
    EXPECT_EQ(mEngine.GetList()->numberKind, 3);
    // Places 5 and 9 lie in the second and the third paragraph, which begin at 4 and 8.
    mEngine.SetCaret(5);
    EXPECT_EQ(answer(1, {}), first) << "offers the list above";
    mEngine.SetCaret(9);
    EXPECT_NE(answer(1, {2020}), first) << "numbered anew";
    EXPECT_NE(answer(0, {1002}), 0);
    EXPECT_EQ(mEngine.GetList()->text, u"\u25CB");
    // The third paragraph ends up without a list, so the selection of all below is a mixed one.
    EXPECT_EQ(answer(0, {1000}), 0);

    mEngine.SelectAll();
    EXPECT_EQ(answer(1, {}), first) << "what the first one has is offered to all";
    for (const ParagraphFormatPtr& format : mEngine.GetParagraphFormats())
        EXPECT_EQ(format->list, first);
}

TEST_F(EditorDialogs, ANewStyleIsTheOneThatIsApplied)
{
    enum { kName = 102, kNew = 103, kApply = 106 };
    Answers().Dialog([](HWND dialog) {
        SetDlgItemText(dialog, kName, u"Quotation");
        SendMessage(GetDlgItem(dialog, kNew), BM_CLICK, 0, 0);
        // The name is entered again so that the check of kNew and the click on kApply both concern
        // the style just made.
        SetDlgItemText(dialog, kName, u"Quotation");
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, kNew))) << "there is one of this name";
        SendMessage(GetDlgItem(dialog, kApply), BM_CLICK, 0, 0);
    });
    ShowStylesDialog(mEditor, mEngine, &mGermany);
    EXPECT_EQ(mEngine.GetDocument().styles.at(mEngine.GetParagraphFormat().styleNumber).name, u"Quotation");
}

TEST_F(EditorDialogs, ChangingAStyleKeepsItsOtherValues)
{
    enum { kParagraph = 105, kApply = 106 };
    ASSERT_TRUE(mEngine.LoadBytes("{\\rtf1{\\stylesheet{Normal;}{\\s1\\li500 Quote;}}\\pard\\s1\\li500 x}"));
    // The second answer is for the paragraph dialog that kParagraph opens while the first callback
    // is still running.
    Answers()
        .Dialog([](HWND dialog) {
            SendMessage(GetDlgItem(dialog, kParagraph), BM_CLICK, 0, 0);
            SendMessage(GetDlgItem(dialog, kApply), BM_CLICK, 0, 0);
        })
        .Dialog(IDOK);
    ShowStylesDialog(mEditor, mEngine, &mGermany);
    // 500 twips appear as 0,88 cm, which would be read back as 499. An untouched indent has to
    // keep its exact value.
    EXPECT_EQ(mEngine.GetDocument().styles.at(1).paragraph.left, 500);
}

} // namespace client::editor_dialogs
