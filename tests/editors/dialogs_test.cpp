// The dialogs of the rich-text editor, with a document in memory.

#include "editors/dialogs/html_dialogs.h"

#include "editors/engine/story_dialog.h"
#include "editors/find_dialogs.h"

#include "base/process/message_box.h"
#include "base/values/country_entry.h"
#include "sample/cup_picture.h"

#include "platform/controls/combo_box.h"
#include "platform/controls/controls.h"
#include "platform/controls/list_box.h"
#include "platform/controls/tab.h"
#include "platform/dialog/choices.h"
#include "platform/framework/dialog.h"
#include "platform/framework/frame.h"
#include "platform/framework/thread.h"
#include "platform/system/files.h"
#include "platform/system/letters.h"
#include "platform/system/paths.h"
#include "platform/system/resources.h"
#include "platform/testing/answers.h"
#include "platform/testing/captions.h"
#include "platform/testing/screen.h"
#include "platform/testing/stage.h"

#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>

namespace client {
namespace {

using ::testing::HasSubstr;

class EditorDialogs : public ::testing::Test
{
protected:
    EditorDialogs()
    {
        mGermany.decimalSeparator = ',';
        mFormerHandler = SetMessageHandler(ShowMessageBox);
        mWindow.CreateEx(0, nullptr, u"Desk", WS_POPUP | WS_VISIBLE, 0, 0, 700, 500, 0, 0);
        mEditor = CreateWindowEx(0, WC_EDIT, u"", WS_CHILD | WS_VISIBLE, 0, 0, 700, 500, mWindow.m_hWnd, 0, 0, nullptr);
        SetFocus(mEditor);
    }
    ~EditorDialogs() override
    {
        mWindow.DestroyWindow();
        SetMessageHandler(mFormerHandler);
    }

    using Dialog = void (*)(HWND, C_RichTextEngine&, DialogCountry);
    // Fills these fields as the user would.
    void Answer(Dialog show, std::vector<std::pair<int, const char16_t*>> fields)
    {
        Answers().Dialog([=](HWND dialog) {
            for (const auto& [id, text] : fields)
                SetDlgItemText(dialog, id, text);
            SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
        });
        show(mEditor, mEngine, &mGermany);
    }

    TestStage mStage;
    MessageHandler mFormerHandler;
    CWinApp mApplication;
    struct : CFrameWnd
    {
        void PostNcDestroy() override {}
    } mWindow;
    HWND mEditor;
    C_LaenderCache_Eintrag mGermany;
    C_RichTextEngine mEngine;
};

void Choose(HWND dialog, int list, int entry)
{
    SendDlgItemMessage(dialog, list, CB_SETCURSEL, static_cast<WPARAM>(entry), 0);
    SendMessage(dialog, WM_COMMAND, MAKEWPARAM(static_cast<unsigned>(list), CBN_SELCHANGE), GetDlgItem(dialog, list));
}

void Click(HWND dialog, int button)
{
    SendMessage(GetDlgItem(dialog, button), BM_CLICK, 0, 0);
}

void TurnTo(HWND dialog, LRESULT page)
{
    constexpr int kTabs = 90;
    SendDlgItemMessage(dialog, kTabs, TCM_SETCURSEL, static_cast<WPARAM>(page), 0);
    NMHDR notice{.hwndFrom = GetDlgItem(dialog, kTabs), .idFrom = kTabs, .code = TCN_SELCHANGE};
    SendMessage(dialog, WM_NOTIFY, kTabs, reinterpret_cast<LPARAM>(&notice));
}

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
             C_RichTextEngine page;
             page.SetHtmlText("<hr>");
             ShowHtmlRuleDialog(owner, page, country);
         }},
        {"picture", ShowDrawingObjectDialog},
        {"edit-styles", ShowStylesDialog},
        {"header",
         [](HWND owner, C_RichTextEngine& engine, DialogCountry) { ShowHeaderDialog(owner, engine, kHeader); }},
        {"shape", [](HWND owner, C_RichTextEngine& engine, DialogCountry country) {
             S_TextObject box;
             box.kind = S_TextObject::Shape;
             box.width = box.height = 1440;
             engine.InsertObject(box);
             ShowDrawingObjectDialog(owner, engine, country);
             engine.Undo();
         }}};
    mEngine.InsertTable(2, 2, 5000);
    mEngine.DefineStyle({.name = u"Heading"});
    S_TextObject picture;
    picture.width = picture.height = 1440;
    mEngine.InsertObject(picture);
    const auto turnPages = [](HWND dialog, const std::string& file) {
        const LRESULT pages = SendDlgItemMessage(dialog, kTabs, TCM_GETITEMCOUNT, 0, 0);
        for (LRESULT page = 0; page < std::max<LRESULT>(pages, 1); ++page) {
            TurnTo(dialog, page);
            ExpectReadable(dialog, file + "-" + std::to_string(page));
        }
    };
    for (const auto& [name, show] : kDialogs)
        ExpectReadableInAllLanguages(
            name, [&, show = show] { show(mEditor, mEngine, &mGermany); }, turnPages);
}

TEST_F(EditorDialogs, EverybodyCanReadHowToSearch)
{
    C_SyntaxEditor editor;
    editor.CreateEx(0, nullptr, nullptr, WS_CHILD | WS_VISIBLE, 0, 0, 300, 200, mWindow.m_hWnd, 0);
    ForEachLanguage([&](const std::string& ending) {
        C_SearchDlg::OpenFindDialog(editor, u"x");
        ExpectReadable(GetActiveWindow(), "search" + ending);
        C_ReplaceDlg::Open(editor, u"x");
        ExpectReadable(GetActiveWindow(), "exchange" + ending);
    });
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
        POINT caret = editor.GetCaretPoint();
        editor.ClientToScreen(&caret);
        EXPECT_EQ(GetAncestor(WindowFromPoint({caret.x - 3, caret.y + 3}), GA_ROOT), mWindow.m_hWnd) << line;
        EXPECT_EQ(GetActiveWindow(), dialog);
    }
    for (const char16_t* next : {u"five", u"two"}) { // the user types the next text without selecting the last one
        Screen().Type(next).Key(VK_RETURN);
        EXPECT_EQ(editor.GetSelectedTextU().GetView(), next);
    }

    // The dialog follows the keyboard to another editor, and takes the texts for which the server looks there.
    const auto wanted = [dialog] {
        constexpr int kFindText = 177;
        return DlgItemText(dialog, kFindText);
    };
    C_SyntaxEditor other;
    other.CreateEx(0, nullptr, nullptr, WS_CHILD | WS_VISIBLE, 300, 0, 300, 400, mWindow.m_hWnd, 0);
    other.SetText(C_MultiString(C_StringU(u"seven eight")));
    ShowSearchInDialogs(other, u"seven");
    EXPECT_EQ(wanted(), u"two");
    AttachFindDialogs(other);
    EXPECT_EQ(wanted(), u"two") << "nothing else was looked for";
    ShowSearchInDialogs(other, u"seven");
    EXPECT_EQ(wanted(), u"seven");
    AttachFindDialogs(editor);
    EXPECT_EQ(wanted(), u"two");
    CloseFindDialogsOf(editor);
}

TEST_F(EditorDialogs, ReplacesOnlyInTheSelection)
{
    enum { kInSelection = 197, kReplaceText = 240, kReplaceAll = 242 };
    C_SyntaxEditor editor;
    editor.CreateEx(0, nullptr, nullptr, WS_CHILD | WS_VISIBLE, 0, 0, 300, 400, mWindow.m_hWnd, 0);
    editor.SetText(C_MultiString(C_StringU(u"one two one")));
    C_ReplaceDlg::Open(editor, {});
    const HWND dialog = GetActiveWindow();
    EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, kInSelection))) << "there is no text to search for";
    editor.SetSelection({0, 7});
    C_ReplaceDlg::Open(editor, u"one");
    SetDlgItemText(dialog, kReplaceText, u"1");
    Screen().Click(GetDlgItem(dialog, kInSelection)).Click(GetDlgItem(dialog, kReplaceAll));
    EXPECT_EQ(editor.GetTextU().GetView(), u"1 two one");
    CloseFindDialogsOf(editor);
}

TEST_F(EditorDialogs, ParagraphsTakeWhatWasTypedAndComeBackInOneStep)
{
    mEngine.LoadText(u"one\ntwo");
    mEngine.ChangeParagraphFormat([](S_ParagraphFormat& format) {
        format.left = 1134; // 2 cm with a hanging indent of 0.5 cm
        format.first = -283;
    });
    const S_ParagraphFormat old = mEngine.GetParagraphFormat();
    Answers().Dialog([&](HWND dialog) {
        EXPECT_EQ(DlgItemText(dialog, 102), u"1,50");
        EXPECT_EQ(DlgItemText(dialog, 105), u"0,50");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowParagraphDialog(mEditor, mEngine, &mGermany);
    EXPECT_EQ(mEngine.GetParagraphFormat(), old) << "nothing was touched";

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
    EXPECT_EQ(format.right, 794);
    EXPECT_EQ(format.alignment, TextAlignment::Justified);
    EXPECT_EQ(format.lineMultiple, 360);
    EXPECT_EQ(format.left, old.left);
    mEngine.Undo();
    EXPECT_EQ(mEngine.GetParagraphFormat(), old);
}

// Where the paragraphs differ, the dialog shows an empty field. The difference stays unless the user enters a value for
// all.
TEST_F(EditorDialogs, OnlyEnteredValuesChangeDifferingParagraphs)
{
    mEngine.LoadBytes("{\\rtf1\\pard\\qc\\li567\\sb100\\keepn one\\par\\pard\\sb100 two\\par}");
    mEngine.Select(0, 6);
    Answers().Dialog([&](HWND dialog) {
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
    EXPECT_TRUE(shaded[0]->borders.top);
    EXPECT_FALSE(shaded[1]->borders.top);
    EXPECT_EQ(shaded[1]->shading.percent, 2000);
}

enum BorderFields {
    kTarget = 101,
    kNone = 1000,
    kBox,
    kGrid, // "Double" around a paragraph
    kCustom,
    kTopLine = 1010,
    kPreview = 1020,
    kStyle,
    kLineWidth,
    kLineColour = 1024,
    kFillColour = 2001,
};

std::string Describe(std::initializer_list<S_Border> borders)
{
    std::string text;
    for (const S_Border& border : borders) {
        text += !border ? "-" : (border.style == BorderStyle::Double ? "=" : "") + std::to_string(border.width);
        text += border && border.colour == RGB(255, 0, 0) ? "r " : " ";
    }
    return text;
}

// Each step begins with what the last one left: the dialog shows it, and its picture has as many lines.
TEST_F(EditorDialogs, LinesAroundAParagraphLookAsChosen)
{
    mEngine.LoadText(u"one\ntwo");
    const auto clickPreview = [](HWND dialog, int above, int below) { // between these parts of its height
        RECT area;
        GetWindowRect(GetDlgItem(dialog, kPreview), &area);
        const LONG height = area.bottom - area.top;
        Screen().Click(POINT{area.left + (area.right - area.left) / 3, area.top + height * above / (above + below)});
    };
    const struct
    {
        const char* about;
        int setting, lines; // that the dialog shows before the step
        std::function<void(HWND)> change;
        const char* look; // above, below, left, right, and between paragraphs
    } steps[] = {
        {"a red box", kNone, 0,
         [](HWND dialog) {
             Click(dialog, kBox);
             Answers().Color(RGB(255, 0, 0));
             Click(dialog, kLineColour);
         },
         "15r 15r 15r 15r - "},
        {"doubled", kBox, 2, [](HWND dialog) { Click(dialog, kGrid); }, "=15r =15r =15r =15r - "},
        {"thicker", kGrid, 4, [](HWND dialog) { Choose(dialog, kLineWidth, 1); }, "=30r =30r =30r =30r - "},
        {"single", kGrid, 4, [](HWND dialog) { Choose(dialog, kStyle, 0); }, "30r 30r 30r 30r - "},
        {"open above", kBox, 2, [](HWND dialog) { Click(dialog, kTopLine); }, "- 30r 30r 30r - "},
        {"a line between", kCustom, 1, [&](HWND dialog) { clickPreview(dialog, 1, 1); }, "- 30r 30r 30r 30r "},
        {"none below", kCustom, 2, [&](HWND dialog) { clickPreview(dialog, 30, 1); }, "- - 30r 30r 30r "},
        {"a thinner one above, which is then black", kCustom, 1,
         [&](HWND dialog) {
             Answers().Color(std::nullopt); // keeps the colour
             Click(dialog, kLineColour);
             Choose(dialog, kLineWidth, 0);
             clickPreview(dialog, 1, 30);
             Answers().Color(RGB(0, 0, 0));
             Click(dialog, kLineColour);
         },
         "15 - 15 15 15 "},
        {"nothing", kCustom, 2, [](HWND dialog) { Click(dialog, kNone); }, "- - - - - "},
    };
    for (const auto& step : steps) {
        SCOPED_TRACE(step.about);
        Answers().Dialog([&](HWND dialog) {
            TurnTo(dialog, 0);
            for (int setting = kNone; setting <= kCustom; ++setting)
                EXPECT_EQ(IsDlgButtonChecked(dialog, setting), setting == step.setting) << setting;
            EXPECT_FALSE(IsWindowVisible(GetDlgItem(dialog, kTopLine + 5))) << "a paragraph has no columns";
            RECT area;
            GetWindowRect(GetDlgItem(dialog, kPreview), &area);
            int lines = 0;
            bool wasLine = false;
            for (POINT place = {(area.left + area.right) / 2, area.top}; place.y < area.bottom; ++place.y) {
                const COLORREF colour = Screen().Pixel(place);
                const bool isLine = colour == RGB(255, 0, 0) || colour == RGB(0, 0, 0);
                lines += isLine && !wasLine;
                wasLine = isLine;
            }
            EXPECT_EQ(lines, step.lines);
            step.change(dialog);
            Click(dialog, IDOK);
        });
        ShowBordersDialog(mEditor, mEngine, &mGermany);
        const S_ParagraphFormat& format = mEngine.GetParagraphFormat();
        const S_Borders& lines = format.borders;
        EXPECT_EQ(Describe({lines.top, lines.bottom, lines.left, lines.right, format.between}), step.look);
        EXPECT_TRUE(!lines.left || lines.left.distance == 80) << "no line touches the text";
    }
    mEngine.SetReadOnly(true);
    ShowBordersDialog(mEditor, mEngine, &mGermany); // does not open
}

TEST_F(EditorDialogs, LinesOfCellsTablesAndParagraphsAreChosenApart)
{
    mEngine.InsertTable(2, 2, 5000);
    const auto select = [&](CellScope scope) { return [&, scope] { mEngine.SelectCells(scope); }; };
    const struct
    {
        const char* about;
        std::function<void()> before;
        const char16_t* target;
        int setting;
        std::function<void(HWND)> change;
        const char *first, *last; // the first and the last cell: above, below, left, right
    } steps[] = {
        {"a frame of 3 points with thin lines in it", [] {}, u"Table", kCustom,
         [](HWND dialog) {
             Click(dialog, kGrid);
             Choose(dialog, kLineWidth, 6);
         },
         "60 15 60 15 ", "15 60 15 60 "},
        {"one row without lines", select(CellScope::Row), u"Cell", kCustom, [](HWND dialog) { Click(dialog, kNone); },
         "- - - - ", "15 60 15 60 "},
        {"a box around a column", select(CellScope::Column), u"Cell", kCustom,
         [](HWND dialog) {
             Choose(dialog, kLineWidth, 3);
             Click(dialog, kBox);
             Answers().Color(RGB(255, 0, 0));
             Click(dialog, kLineColour);
         },
         "20r - 20r 20r ", "15 60 15 60 "},
        {"around all instead", select(CellScope::Column), u"Cell", kBox,
         [](HWND dialog) {
             Choose(dialog, kTarget, 2);
             Click(dialog, kTopLine + 5);
         },
         "20r - 20r 20r ", "- 20r 20r 20r "},
        {"around the paragraph", [&] { mEngine.SetCaret(mEngine.GetSelection().begin); }, u"Table", kCustom,
         [](HWND dialog) {
             Choose(dialog, kTarget, 0);
             EXPECT_EQ(DlgItemText(dialog, kGrid), u"&Double");
             Click(dialog, kBox);
         },
         "20r - 20r 20r ", "- 20r 20r 20r "},
    };
    for (const auto& step : steps) {
        SCOPED_TRACE(step.about);
        mEngine.GoToCell(0, 0);
        step.before();
        Answers().Dialog([&](HWND dialog) {
            TurnTo(dialog, 0);
            EXPECT_EQ(DlgItemText(dialog, kTarget), step.target);
            EXPECT_TRUE(IsDlgButtonChecked(dialog, step.setting));
            EXPECT_TRUE(IsWindowVisible(GetDlgItem(dialog, kTopLine + 5)));
            step.change(dialog);
            Click(dialog, IDOK);
        });
        ShowBordersDialog(mEditor, mEngine, &mGermany);
        const auto rows = mEngine.GetRowFormats(*mEngine.GetCell());
        const auto describe = [](const S_Borders& lines) {
            return Describe({lines.top, lines.bottom, lines.left, lines.right});
        };
        EXPECT_EQ(describe(rows[0]->cells[0].borders), step.first);
        EXPECT_EQ(describe(rows[1]->cells[1].borders), step.last);
        EXPECT_EQ(bool{mEngine.GetParagraphFormat().borders.top}, &step == std::end(steps) - 1);
    }
}

TEST_F(EditorDialogs, SomeShadingStaysWhereTheUserChoosesAnother)
{
    mEngine.LoadBytes(
        "{\\rtf1{\\colortbl;\\red255\\green0\\blue0;}\\pard\\shading1000\\cbpat1 one\\par\\pard two\\par}");
    mEngine.Select(0, 6);
    Answers().Dialog([](HWND dialog) {
        EXPECT_EQ(DlgItemText(dialog, 2002), u"") << "they differ";
        Answers().Color(RGB(0, 255, 0));
        Click(dialog, kFillColour);
        Click(dialog, IDOK);
    });
    ShowBordersDialog(mEditor, mEngine, &mGermany);
    const auto formats = mEngine.GetParagraphFormats();
    EXPECT_EQ(formats[0]->shading.percent, 1000);
    EXPECT_EQ(formats[1]->shading.percent, 0);
    for (const ParagraphFormatPtr& format : formats)
        EXPECT_EQ(format->shading.fill, RGB(0, 255, 0));
}

TEST_F(EditorDialogs, ParagraphsTakeEachKindOfIndentAndSpacing)
{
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
    const struct
    {
        const char* about;
        std::function<void(HWND)> change;
        std::function<void(S_ParagraphFormat&)> wanted; // changes the former format
    } steps[] = {
        {"exactly half a centimetre",
         [](HWND dialog) {
             EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, kAt)));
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
             EXPECT_EQ(DlgItemText(dialog, kAt), u"");
         },
         [](S_ParagraphFormat& format) {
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
             for (const int id : {kWidows, kWithNext, kTogether, kBreakBefore})
                 Click(dialog, id);
         },
         [](S_ParagraphFormat& format) {
             format.widowControl = !format.widowControl;
             format.keepWithNext = format.keepLines = format.pageBreakBefore = true;
         }},
        {"an indent without a number is refused",
         [](HWND dialog) {
             Choose(dialog, kSpecial, 2);
             SetDlgItemText(dialog, kBy, u"");
             Click(dialog, IDOK);
             EXPECT_EQ(GetFocus(), GetDlgItem(dialog, kBy));
             Choose(dialog, kSpecial, 0);
         },
         [](S_ParagraphFormat&) {}},
    };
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
    Answers().Dialog([](HWND dialog) {
        enum { kPosition = 101, kDefault, kStops, kCentre = 105, kDots = 109, kSet = 112, kClear, kClearAll };
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, kSet)));
        for (const char16_t* place : {u"1", u"2", u"3"}) {
            SetDlgItemText(dialog, kPosition, place);
            Click(dialog, kSet);
        }
        SetFocus(GetDlgItem(dialog, kPosition));
        Screen().Key(VK_UP).Key(VK_UP).Key(VK_UP).Key(VK_DOWN);
        EXPECT_EQ(DlgItemText(dialog, kPosition), u"2,00");
        Click(dialog, kClear);
        EXPECT_EQ(DlgItemText(dialog, kPosition), u"3,00");
        Click(dialog, kCentre);
        Click(dialog, kDots);
        SetDlgItemText(dialog, kDefault, u"2,5");
        Click(dialog, IDOK);
    });
    ShowParagraphDialog(mEditor, mEngine, &mGermany);
    wanted.left = 1701;
    wanted.tabs = {{567, S_TabStop::Left}, {1701, S_TabStop::Centre, u'.'}};
    EXPECT_EQ(mEngine.GetParagraphFormat(), wanted);
    EXPECT_EQ(mEngine.GetDocument().defaultTab, 1417);
    Answers().Dialog([](HWND dialog) {
        Click(dialog, 114);
        Click(dialog, IDOK);
    });
    ShowTabStopDialog(mEditor, mEngine, &mGermany);
    EXPECT_TRUE(mEngine.GetParagraphFormat().tabs.empty());
}

TEST_F(EditorDialogs, RowsAndCellsTakeWhatWasChosen)
{
    enum {
        kCentred = 1001,
        kAtTheRight,
        kIndent,
        kHasHeight = 2000,
        kHeight,
        kHeightRule,
        kMayBreak,
        kIsHeader,
        kWidth = 3000,
        kHasWidth,
        kAtTheBottom = 4002,
        kOptions,
    };
    mEngine.InsertTable(2, 2, 5000);
    mEngine.GoToCell(0, 1);
    Answers().Dialog([](HWND dialog) {
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, kHeight)));
        EXPECT_EQ(DlgItemText(dialog, kWidth), u"4,41");
        Click(dialog, kCentred);
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, kIndent)));
        for (const int id : {kHasHeight, kMayBreak, kIsHeader, kHasWidth, kAtTheBottom})
            Click(dialog, id);
        SetDlgItemText(dialog, kHeight, u"1");
        Choose(dialog, kHeightRule, 1);
        Answers().Dialog([](HWND options) {
            EXPECT_EQ(DlgItemText(options, 102), u"0,19");
            SetDlgItemText(options, 101, u"0,1");
            SetDlgItemText(options, 104, u"0,5");
            Click(options, IDOK);
        });
        Click(dialog, kOptions);
        Click(dialog, IDOK);
    });
    ShowTablePropertiesDialog(mEditor, mEngine, &mGermany);
    const auto rows = mEngine.GetRowFormats(*mEngine.GetCell());
    EXPECT_EQ(rows[0]->height, -567);
    EXPECT_TRUE(rows[0]->keepTogether && rows[0]->isHeader);
    EXPECT_TRUE(rows[1]->height == 0 && !rows[1]->keepTogether && !rows[1]->isHeader);
    EXPECT_EQ(rows[1]->alignment, TextAlignment::Centre) << "that of the whole table";
    const S_CellFormat& cell = rows[0]->cells[1];
    EXPECT_TRUE(cell.fitsText && !rows[0]->cells[0].fitsText);
    EXPECT_EQ(cell.vertical, S_CellFormat::Bottom);
    EXPECT_EQ(cell.paddingTop, 57);
    EXPECT_EQ(cell.paddingRight, 283);
    EXPECT_EQ(rows[0]->cells[0].paddingTop, -1);

    mEngine.GoToCell(1, 0);
    Answers().Dialog([](HWND dialog) {
        TurnTo(dialog, 0);
        EXPECT_TRUE(IsDlgButtonChecked(dialog, kCentred));
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, kIsHeader))) << "only the first rows are repeated";
        Click(dialog, kAtTheRight);
        Click(dialog, IDOK);
    });
    ShowTablePropertiesDialog(mEditor, mEngine, &mGermany);
    EXPECT_EQ(mEngine.GetRowFormats(*mEngine.GetCell())[0]->alignment, TextAlignment::Right);
    EXPECT_EQ(mEngine.GetRowFormats(*mEngine.GetCell())[0]->height, -567);
}

TEST_F(EditorDialogs, ShapesTakeColoursAndKindsOfLines)
{
    enum {
        kHeight = 101,
        kWidth,
        kKeepsRatio,
        kChooseFill = 105,
        kTransparent,
        kChooseLine = 108,
        kLineStyle,
        kWeight,
    };
    S_TextObject box;
    box.kind = S_TextObject::Shape;
    box.shape = S_TextObject::TextBox;
    box.lineStyle = S_TextObject::Solid;
    box.width = box.height = 1134;
    mEngine.InsertObject(box);
    const struct
    {
        const char* about;
        std::function<void(HWND)> change;
        std::function<void(S_TextObject&)> wanted;
    } steps[] = {
        {"colours and a dotted line",
         [](HWND dialog) {
             EXPECT_TRUE(IsDlgButtonChecked(dialog, kTransparent));
             Answers().Color(RGB(255, 255, 0)).Color(RGB(0, 0, 255));
             Click(dialog, kChooseFill);
             EXPECT_FALSE(IsDlgButtonChecked(dialog, kTransparent));
             Click(dialog, kChooseLine);
             EXPECT_TRUE(IsWindowEnabled(GetDlgItem(dialog, kWeight)));
             Choose(dialog, kLineStyle, 2);
             EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, kWeight)));
         },
         [](S_TextObject& object) {
             object.fill = RGB(255, 255, 0);
             object.lineColour = RGB(0, 0, 255);
             object.lineStyle = S_TextObject::Dotted;
         }},
        {"transparent, without a line",
         [](HWND dialog) {
             Click(dialog, kTransparent);
             Choose(dialog, kLineStyle, 0);
             EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, kChooseLine)));
         },
         [](S_TextObject& object) {
             object.fill = kAutomaticColour;
             object.lineStyle = S_TextObject::NoLine;
         }},
        {"white, and only wider",
         [](HWND dialog) {
             Click(dialog, kTransparent);
             Click(dialog, kKeepsRatio);
             SetFocus(GetDlgItem(dialog, kWidth));
             SetDlgItemText(dialog, kWidth, u"4");
         },
         [](S_TextObject& object) {
             object.fill = RGB(255, 255, 255);
             object.width = 2268;
         }},
        {"twice as high, in the new proportions",
         [](HWND dialog) {
             SetFocus(GetDlgItem(dialog, kHeight));
             SetDlgItemText(dialog, kHeight, u"4");
         },
         [](S_TextObject& object) {
             object.height = 2268;
             object.width = 4536;
         }},
    };
    for (const auto& step : steps) {
        SCOPED_TRACE(step.about);
        Answers().Dialog([&](HWND dialog) {
            EXPECT_EQ(WindowText(dialog), u"Format Text Box");
            step.change(dialog);
            Click(dialog, IDOK);
        });
        ShowDrawingObjectDialog(mEditor, mEngine, &mGermany);
        step.wanted(box);
        EXPECT_TRUE(*mEngine.GetObject(0) == box);
    }
    box.shape = S_TextObject::Line;
    box.lineStyle = S_TextObject::Solid;
    mEngine.ReplaceObject(0, box);
    Answers().Dialog([](HWND dialog) {
        for (const int id : {kKeepsRatio, kChooseFill, kTransparent})
            EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, id))) << id;
        EXPECT_EQ(SendDlgItemMessage(dialog, kLineStyle, CB_GETCOUNT, 0, 0), 2) << "it can't be invisible";
        Choose(dialog, kLineStyle, 1);
        SetDlgItemText(dialog, kHeight, u"0"); // lies flat
        Click(dialog, IDOK);
    });
    ShowDrawingObjectDialog(mEditor, mEngine, &mGermany);
    EXPECT_EQ(mEngine.GetObject(0)->lineStyle, S_TextObject::Dotted);
    EXPECT_EQ(mEngine.GetObject(0)->height, 1);
    EXPECT_EQ(mEngine.GetObject(0)->width, box.width);
}

TEST_F(EditorDialogs, FontsKeepTheirSizeAtAnyResolution)
{
    const ChoiceHooks former = SetChoiceHooks({});
    for (const LONG dots : {96, 192}) {
        SetScreenDpi({dots, dots});
        mEngine.LoadBytes("{\\rtf1\\fs21 wo{\\b rd}\\par}");
        mEngine.SelectAll();
        const auto Click = [&](const char16_t* size) {
            Answers().Dialog([=](HWND dialog) {
                constexpr int kSizes = 102, kUnderline = 103;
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
        EXPECT_EQ(mEngine.GetDocument().GetFormat(3)->style, uint32_t{kBold | kUnderlined}) << "was not asked about";
        mEngine.ChangeCharacterFormat([](S_CharacterFormat& format) { format.size = 240; });
        Click(u"12");
    }
    SetScreenDpi({96, 96});
    SetChoiceHooks(former);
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
        SendMessage(GetDlgItem(dialog, 107), BM_CLICK, 0, 0); // "decimal", for the tab stop that exists
        set(u"1,50");
        EXPECT_EQ(SendDlgItemMessage(dialog, 103, LB_GETCOUNT, 0, 0), 2);
        SetDlgItemText(dialog, 101, u"9"); // OK sets this tab stop, too
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowTabStopDialog(mEditor, mEngine, &mGermany);
    const std::vector<S_TabStop>& tabs = mEngine.GetParagraphFormat().tabs;
    ASSERT_EQ(tabs.size(), 3u);
    EXPECT_EQ(tabs[0], (S_TabStop{850, S_TabStop::Decimal}));
    EXPECT_EQ(tabs[2].place, 5102);
}

TEST_F(EditorDialogs, ListsContinueOrRestart)
{
    mEngine.LoadText(u"one\ntwo\nthree");
    mEngine.SetCaret(0);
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
    mEngine.SetCaret(5);
    EXPECT_EQ(answer(1, {}), first) << "offers the list above";
    mEngine.SetCaret(9);
    EXPECT_NE(answer(1, {2020}), first) << "numbered anew";
    EXPECT_NE(answer(0, {1002}), 0);
    EXPECT_EQ(mEngine.GetList()->text, u"\u25CB");
    EXPECT_EQ(answer(0, {1000}), 0);

    mEngine.SelectAll();
    EXPECT_EQ(answer(1, {}), first) << "what the first one has is offered to all";
    for (const ParagraphFormatPtr& format : mEngine.GetParagraphFormats())
        EXPECT_EQ(format->list, first);
}

TEST_F(EditorDialogs, PagesTurnAndKeepRoomForText)
{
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
        EXPECT_EQ(GetFocus(), GetDlgItem(dialog, 101));
        SetDlgItemText(dialog, 102, u"1");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowLayoutDialog(mEditor, mEngine, &mGermany);
    section = mEngine.GetSection();
    EXPECT_EQ(section.pageWidth, 11906);
    EXPECT_EQ(section.pageHeight, 8391);
    EXPECT_EQ(section.bottom, 567);

    // Columns of different widths stay so until the user asks for others.
    S_SectionFormat uneven = section;
    uneven.columnShares = {{3000, 700}, {4000, 0}};
    mEngine.SetSection(uneven);
    Answer(ShowColumnsDialog, {});
    EXPECT_EQ(mEngine.GetSection().columnShares, uneven.columnShares);
    Answer(ShowColumnsDialog, {{102, u"1"}});
    EXPECT_TRUE(mEngine.GetSection().columnShares.empty());
    EXPECT_EQ(mEngine.GetSection().columnGap, 567);
}

TEST_F(EditorDialogs, TablesAreMadeAndChanged)
{
    Answers().Dialog([](HWND dialog) {
        SetDlgItemText(dialog, 101, u"2");
        RECT arrows;
        GetWindowRect(GetDlgItem(dialog, 601), &arrows);
        Screen().Click(POINT{arrows.left + 4, arrows.top + 4});
        EXPECT_EQ(DlgItemText(dialog, 101), u"3");
        EXPECT_EQ(DlgItemText(dialog, 103), u"Auto");
        SetFocus(GetDlgItem(dialog, 103));
        Screen().Key(VK_UP);
        EXPECT_EQ(DlgItemText(dialog, 103), u"0,40");
        SetDlgItemText(dialog, 103, u"2,5");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowInsertTableDialog(mEditor, mEngine, &mGermany);
    ASSERT_TRUE(mEngine.GetCell());
    const auto row = [&](int32_t index) {
        S_CellPlace place = *mEngine.GetCell();
        place.row = index;
        return mEngine.GetRowFormat(place);
    };
    EXPECT_EQ(row(0)->cells.size(), 3u);
    EXPECT_EQ(row(0)->cells[0].right, 1417);

    mEngine.ChangeRows(false, [](S_RowFormat& format) { format.height = 500; });
    mEngine.SelectCells(CellScope::Column);
    Answers().Dialog([&](HWND dialog) {
        EXPECT_EQ(IsDlgButtonChecked(dialog, 2000), BST_INDETERMINATE) << "the rows differ";
        SetDlgItemText(dialog, 1003, u"-1");
        SetDlgItemText(dialog, 3000, u"4");
        SendMessage(GetDlgItem(dialog, 4001), BM_CLICK, 0, 0);
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowTablePropertiesDialog(mEditor, mEngine, &mGermany);
    EXPECT_EQ(row(0)->height, 500);
    EXPECT_EQ(row(1)->height, 0);
    EXPECT_EQ(row(1)->left, -567);
    EXPECT_EQ(row(1)->cells[0].right, 2268 - 567);
    EXPECT_EQ(row(1)->cells[1].right, 2268 - 567 + 1417);
    EXPECT_EQ(row(1)->cells[0].vertical, S_CellFormat::Middle);
    EXPECT_EQ(row(1)->cells[1].vertical, S_CellFormat::Top);

    // A frame of 1 pt around the whole table, without lines inside.
    mEngine.SetCaret(mEngine.GetSelection().begin);
    mEngine.ChangeRows(false, [](S_RowFormat& format) { format.cells[0].borders.bottom = {}; }); // the cells differ
    Answers().Dialog([&](HWND dialog) {
        EXPECT_EQ(DlgItemText(dialog, 101), u"Table");
        Choose(dialog, 1022, 3);
        SendMessage(GetDlgItem(dialog, 1001), BM_CLICK, 0, 0);
        SetDlgItemText(dialog, 2002, u"20");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowBordersDialog(mEditor, mEngine, &mGermany);
    const S_CellFormat& corner = row(0)->cells[0];
    EXPECT_EQ(corner.borders.top.width, 20);
    EXPECT_EQ(corner.borders.left.width, 20);
    EXPECT_FALSE(corner.borders.right);
    EXPECT_FALSE(row(0)->cells[1].borders.bottom);
    EXPECT_EQ(corner.shading.percent, 2000);
    EXPECT_EQ(row(1)->cells[2].borders.right.width, 20);
}

// The table has a title over all three columns. Either a column or the title itself gets a width of 2 cm.
TEST_F(EditorDialogs, TitlesGrowWithTheColumnsBelowThem)
{
    const struct
    {
        TextPlace caret;
        std::vector<int32_t> edges;
    } cases[] = {{3, {1134, 2134, 3134}}, {5, {1000, 2134, 3134}}, {0, {1134, 2268, 3402}}};
    for (const auto& [caret, edges] : cases) {
        mEngine.LoadBytes("{\\rtf1\\trowd\\cellx3000\\intbl T\\cell\\row"
                          "\\trowd\\cellx1000\\cellx2000\\cellx3000 a\\cell b\\cell c\\cell\\row\\pard end}");
        mEngine.SetCaret(caret);
        Answers().Dialog([&, caret = caret](HWND dialog) {
            constexpr int kWidth = 3000, kHasWidth = 3001;
            EXPECT_EQ(IsDlgButtonChecked(dialog, kHasWidth), caret ? BST_CHECKED : BST_INDETERMINATE);
            if (!caret)
                SendMessage(GetDlgItem(dialog, kHasWidth), BM_CLICK, 0, 0);
            SetDlgItemText(dialog, kWidth, u"2");
            SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
        });
        ShowTablePropertiesDialog(mEditor, mEngine, &mGermany);
        const auto rows = mEngine.GetRowFormats(*mEngine.GetCell());
        EXPECT_EQ(rows[0]->cells[0].right, edges[2]) << caret;
        for (size_t column = 0; column < edges.size(); ++column)
            EXPECT_EQ(rows[1]->cells[column].right, edges[column]) << caret;
    }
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
    ShowGoToDialog(mEditor, mEngine, &mGermany); // the dialog closes with the editor
}

TEST_F(EditorDialogs, GoToPageFindsItsFirstLine)
{
    std::string rows;
    for (int row = 0; row < 40; ++row) // some go on on the next page
        rows += "\\trowd\\cellx3000\\cellx6000\\pard\\intbl a\\par b\\par c\\par d\\par e\\cell f\\cell\\row";
    mEngine.LoadBytes("{\\rtf1 title\\par" + rows + "\\pard end}");
    C_DocumentLayout& layout = mEngine.GetLayout();
    layout.SetView(C_DocumentLayout::View::Pages, 0);
    ASSERT_GT(layout.GetPages().size(), 3u);
    ShowGoToDialog(mEditor, mEngine, &mGermany);
    for (const auto& [number, page] : {std::pair(u"2", 1), std::pair(u"3", 2), std::pair(u"4", 3)}) {
        SetDlgItemText(GetForegroundWindow(), 102, number);
        Screen().Key(VK_RETURN);
        const S_Page& shown = layout.GetPages()[static_cast<size_t>(page)];
        EXPECT_EQ(layout.GetCaret(mEngine.GetCaret()).y, shown.top + shown.parts[0].top) << page;
    }
}

TEST_F(EditorDialogs, AnEditorThatWasRemovedMeanwhileIsNotChanged)
{
    Answers().Dialog([&](HWND dialog) {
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
    EXPECT_TRUE(mEngine.GetRowFormat(*mEngine.GetCell())->cells[0].borders);
}

TEST_F(EditorDialogs, ListsWaitForAChoice)
{
    mGermany.shortDatePattern = C_MultiString(C_StringA("dd.MM.yyyy"));
    mEngine.ApplyStyle(mEngine.DefineStyle({.name = u"Heading"}));
    EXPECT_NE(mEngine.GetParagraphFormat().styleNumber, 0);
    for (const Dialog show : {ShowDateTimeDialog, ShowDeleteStyleDialog}) {
        Answers().Dialog([](HWND dialog) {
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
    mEngine.ChangeParagraphFormat([](S_ParagraphFormat& format) { format.lineMultiple = 258; });
    Answers().Dialog([](HWND dialog) {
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

TEST_F(EditorDialogs, DatesAreOfferedAsLettersWriteThem)
{
    mGermany = C_LaenderCache_Eintrag::GetBuiltin();
    for (const auto& [pattern, text] :
         {std::pair(u"", u"15 March 2024"), std::pair(u"dddd, d. MMMM yyyy", u"15. March 2024")}) {
        mGermany.longDatePattern = C_MultiString(pattern);
        Answers().Dialog([wanted = text](HWND dialog) {
            const LRESULT found =
                SendDlgItemMessage(dialog, 101, LB_FINDSTRING, WPARAM(-1), reinterpret_cast<LPARAM>(wanted));
            SendDlgItemMessage(dialog, 101, LB_SETCURSEL, static_cast<WPARAM>(found), 0);
            SendMessage(dialog, WM_COMMAND, MAKEWPARAM(101, LBN_SELCHANGE), GetDlgItem(dialog, 101));
            SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
        });
        mEngine.ClearDocument();
        ShowDateTimeDialog(mEditor, mEngine, &mGermany);
        EXPECT_EQ(mEngine.GetText({0, 99}), text + std::u16string(u"\n"));
    }
}

TEST_F(EditorDialogs, ANewStyleIsTheOneThatIsApplied)
{
    enum { kName = 102, kNew = 103, kApply = 106 };
    Answers().Dialog([](HWND dialog) {
        SetDlgItemText(dialog, kName, u"Quotation");
        SendMessage(GetDlgItem(dialog, kNew), BM_CLICK, 0, 0);
        SendMessage(GetDlgItem(dialog, kApply), BM_CLICK, 0, 0);
    });
    ShowStylesDialog(mEditor, mEngine, &mGermany);
    EXPECT_EQ(mEngine.GetDocument().styles.at(mEngine.GetParagraphFormat().styleNumber).name, u"Quotation");
}

TEST_F(EditorDialogs, ChangingAStyleKeepsItsOtherValues)
{
    enum { kParagraph = 105, kApply = 106 };
    ASSERT_TRUE(mEngine.LoadBytes("{\\rtf1{\\stylesheet{Normal;}{\\s1\\li500 Quote;}}\\pard\\s1\\li500 x}"));
    Answers()
        .Dialog([](HWND dialog) {
            SendMessage(GetDlgItem(dialog, kParagraph), BM_CLICK, 0, 0);
            SendMessage(GetDlgItem(dialog, kApply), BM_CLICK, 0, 0);
        })
        .Dialog(IDOK);
    ShowStylesDialog(mEditor, mEngine, &mGermany);
    EXPECT_EQ(mEngine.GetDocument().styles.at(1).paragraph.left, 500);
}

TEST_F(EditorDialogs, LinksLeadToNamesAndCanBeChanged)
{
    const auto Fill = [](HWND dialog, std::initializer_list<std::pair<int, const char16_t*>> fields) {
        for (const auto& [id, text] : fields) {
            EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, IDOK)));
            SetDlgItemText(dialog, id, text);
        }
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    };
    Answers().Dialog([&](HWND dialog) { Fill(dialog, {{505, u"Prices"}, {510, u"prices"}}); });
    ShowHtmlNameDialog(mEditor, mEngine, &mGermany);
    EXPECT_EQ(mEngine.FindBookmark(u"prices"), 0);

    Answers().Dialog([&](HWND dialog) { Fill(dialog, {{505, u" here"}, {508, u"offer.htm"}}); });
    ShowHtmlLinkDialog(mEditor, mEngine, &mGermany);
    mEngine.Select(7, 11);
    Answers().Dialog([](HWND dialog) {
        EXPECT_EQ(DlgItemText(dialog, 508), u"offer.htm");
        SetDlgItemText(dialog, 510, u"prices");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    EXPECT_TRUE(IsHtmlLink(mEngine));
    ShowHtmlLinkEditDialog(mEditor, mEngine, &mGermany);
    EXPECT_EQ(mEngine.FindField(9)->field->GetLinkTarget(), u"offer.htm#prices");
    mEngine.SetCaret(3);
    EXPECT_FALSE(IsHtmlLink(mEngine));
    EXPECT_EQ(mEngine.GetText({0, mEngine.GetLastPlace()}), u"Prices here");

    mEngine.SelectAll();
    Answers().Dialog([](HWND dialog) {
        EXPECT_EQ(DlgItemText(dialog, 518), u"3");
        SendMessage(GetDlgItem(dialog, 520), BM_CLICK, 0, 0);
        EXPECT_EQ(DlgItemText(dialog, 518), u"0");
        SetDlgItemText(dialog, 518, u"2");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowHtmlFontSizeDialog(mEditor, mEngine, &mGermany);
    EXPECT_EQ(mEngine.GetCharacterFormat().size, 360);
}

TEST_F(EditorDialogs, PicturesInTheWorkingFolderHaveShortPaths)
{
    WCHAR folder[MAX_PATH] = {};
    GetCurrentDirectory(MAX_PATH, folder);
    std::u16string chosen = folder;
    const ChoiceHooks former = SetChoiceHooks({.file = [&](FileQuestion& question) {
        question.path = chosen;
        return Choice::Accept;
    }});
    Answers().Dialog([&](HWND dialog) {
        chosen += u"\\logos\\tea.png";
        SendMessage(GetDlgItem(dialog, 498), BM_CLICK, 0, 0);
        EXPECT_EQ(DlgItemText(dialog, 497), u"logos\\tea.png");
        chosen = folder + std::u16string(u"2\\tea.png"); // the other picture in the folder
        SendMessage(GetDlgItem(dialog, 498), BM_CLICK, 0, 0);
        EXPECT_EQ(DlgItemText(dialog, 497), chosen);
        SendMessage(GetDlgItem(dialog, IDCANCEL), BM_CLICK, 0, 0);
    });
    ShowHtmlPictureDialog(mEditor, mEngine, &mGermany);
    SetChoiceHooks(former);
}

TEST_F(EditorDialogs, PicturesOfPagesStandWhereTheUserWants)
{
    constexpr int kFile = 497, kToTheRight = 506;
    const std::string file = (std::filesystem::temp_directory_path() / "dialogs_test.png").string();
    const std::vector<uint8_t> cup = sample::DrawCup(0x4A2A18);
    std::ofstream(file, std::ios::binary)
        .write(reinterpret_cast<const char*>(cup.data()), static_cast<std::streamsize>(cup.size()));
    Answers().Dialog([&](HWND dialog) {
        SetDlgItemText(dialog, kFile, UnmapPath(file).c_str());
        SendMessage(GetDlgItem(dialog, kToTheRight), BM_CLICK, 0, 0);
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowHtmlPictureDialog(mEditor, mEngine, &mGermany);
    std::filesystem::remove(file);
    const S_TextObject* const picture = mEngine.GetObject(0);
    ASSERT_TRUE(picture && picture->place);
    EXPECT_EQ(picture->place->side, S_ObjectPlace::Right);
}

TEST_F(EditorDialogs, ShapesHaveLinesOfQuarterPoints)
{
    enum { kWeight = 110, kOrder = 111 };
    S_TextObject box;
    box.kind = S_TextObject::Shape;
    box.width = box.height = 1440;
    mEngine.InsertObject(box);
    Answers().Dialog([](HWND dialog) {
        SetDlgItemText(dialog, kWeight, u"1,1");
        SetFocus(GetDlgItem(dialog, kWeight));
        Screen().Key(VK_UP);
        EXPECT_EQ(DlgItemText(dialog, kWeight), u"1,35");
        SetDlgItemText(dialog, kOrder, u"-5");
        EXPECT_EQ(DlgItemText(dialog, kOrder), u"0");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowDrawingObjectDialog(mEditor, mEngine, &mGermany);
    EXPECT_EQ(mEngine.GetObject(0)->lineWidth, 27);
}

// Where the cells differ, the user must say how thick the border is.
TEST_F(EditorDialogs, CellsGetBordersOfAtMostThreePoints)
{
    enum { kTop = 105, kLeft = 107 };
    mEngine.InsertTable(1, 2, 5000);
    mEngine.ChangeCells(CellScope::Table, [](S_CellFormat& cell, int32_t, int32_t column) {
        cell.borders.left.width = static_cast<int16_t>(10 + column);
        cell.borders.bottom.width = 90; // by another program
    });
    mEngine.SelectCells(CellScope::Table);
    Answers().Box(IDOK).Dialog([](HWND dialog) {
        SetFocus(GetDlgItem(dialog, kTop));
        SetDlgItemText(dialog, kTop, u"2");
        SetFocus(GetDlgItem(dialog, kLeft));
        EXPECT_EQ(DlgItemText(dialog, kTop), u"1,06");
        EXPECT_EQ(DlgItemText(dialog, kLeft), u"");
        Screen().Key(VK_RETURN);
        SetDlgItemText(dialog, kLeft, u"0,5");
        Screen().Key(VK_RETURN);
    });
    ShowTableBorderDialog(mEditor, mEngine, &mGermany);
    const S_Borders& borders = mEngine.GetRowFormat(*mEngine.GetCell())->cells[1].borders;
    EXPECT_EQ(borders.top.width, 60);
    EXPECT_EQ(borders.left.width, 28);
    EXPECT_EQ(borders.bottom.width, 90);
}

// Other programs write the line between two cells only for one of them.
TEST_F(EditorDialogs, LinesBetweenCellsStay)
{
    mEngine.InsertTable(2, 2, 5000);
    mEngine.ChangeCells(CellScope::Table, [](S_CellFormat& cell, int32_t row, int32_t column) {
        if (row == 0)
            cell.borders.bottom = {};
        if (column == 0)
            cell.borders.right = {};
    });
    Answers().Dialog([](HWND dialog) { SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0); });
    ShowBordersDialog(mEditor, mEngine, &mGermany);
    const std::vector<RowFormatPtr> rows = mEngine.GetRowFormats(*mEngine.GetCell());
    EXPECT_TRUE(rows[0]->cells[1].borders.left);
    EXPECT_TRUE(rows[1]->cells[0].borders.top);
}

TEST_F(EditorDialogs, PicturesKeepTheirProportions)
{
    S_TextObject picture;
    picture.width = 2880;
    picture.height = 1440;
    mEngine.InsertObject(picture);
    Answers().Dialog([&](HWND dialog) {
        SetFocus(GetDlgItem(dialog, 101));
        SetDlgItemText(dialog, 101, u"1,5");
        SetFocus(GetDlgItem(dialog, 102));
        EXPECT_EQ(DlgItemText(dialog, 102), u"3,00");
        mEngine.InsertText(0, u"Tea", {}); // by the server
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowDrawingObjectDialog(mEditor, mEngine, &mGermany);
    EXPECT_EQ(mEngine.GetObject(3)->height, 850);
    EXPECT_EQ(mEngine.GetObject(3)->width, 1700);
}

} // namespace
} // namespace client
