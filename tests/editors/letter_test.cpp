// A whole letter is written by keyboard only, printed into a PDF file, sent to the server, and read back unchanged.
//
// If LETTER_PICTURES names a folder, the test writes pictures of its steps there.
#include "tests/client_run.h"
#include "tests/editors/random_texts.h"

#include "sample/cup_picture.h"
#include "sample/elements/graphic.h"
#include "sample/elements/html_text.h"
#include "sample/elements/long_text.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/rich_text.h"

#include "editors/rich_text_editor.h"
#include "forms/element_commands.h"
#include "platform/exchange/clipboard.h"
#include "platform/print/printers.h"
#include "platform/testing/answers.h"
#include "platform/window/thread_queue.h"
#include "services/printing/print_dialog.h"
#include "syntax/dictionaries.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <unistd.h>

namespace client {
namespace {

using sample::RichText;
using sample::S_Event;
using ::testing::HasSubstr;

class Letters : public ::testing::Test
{
protected:
    void Picture(const std::string& name)
    {
        if (const char* folder = std::getenv("LETTER_PICTURES"))
            Screen().Picture(std::string(folder) + "/" + std::to_string(++mPictures) + "-" + name + ".png");
    }
    // The other keys are pressed later, since the first one opens a menu that has a message loop of its own.
    static void Menu(int first, std::initializer_list<int> keys)
    {
        for (const int key : keys)
            Screen().Later([key] { Screen().Key(key); });
        Screen().Key(VK_MENU).Key(first);
    }
    static void Dialog(const std::function<void()>& part)
    {
        Answers().Dialog([part](HWND) { part(); });
    }
    static std::string TextOfPdf(const std::string& path)
    {
        std::string text;
        FILE* output = popen(("pdftotext -layout '" + path + "' -").c_str(), "r");
        for (int character; output && (character = fgetc(output)) != EOF;)
            text += static_cast<char>(character);
        pclose(output);
        return text;
    }

    int mPictures = 0;
};

class LettersWithToolbar : public Letters
{
protected:
    void SetUp() override { ASSERT_TRUE(mElement); }
    HWND FindInBars(int id) const
    {
        HWND bar = GetWindow(mElement->GetHwnd(), GW_CHILD);
        while (bar && !GetDlgItem(bar, id))
            bar = GetWindow(bar, GW_HWNDNEXT);
        return GetDlgItem(bar, id);
    }

    TestStage mStage;
    sample::Server mServer{sample::Commands()
                               .Fonts({"Arial 11"})
                               .Show(sample::Form(100, "Letter")
                                         .Size(680, 480)
                                         .Add(RichText(201, "").At(5, 5, 670, 440).With(RichText::kToolbar))
                                         .Add(sample::MaskEdit(202, "").At(5, 450, 100, 20)))};
    ClientRun mRun{mServer, 700, 520};
    C_Feme_RTFEdit* const mElement = dynamic_cast<C_Feme_RTFEdit*>(mRun.Controller().FindElement(201));
};

// Whoever drops a word goes on where it is now, and takes it back there.
TEST_F(Letters, LeaveDroppedWordsToFieldsAndToWhatIsAroundThem)
{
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
    const auto PlaceIn = [&](int32_t id, int x) {
        RECT rect;
        platform::GetWindowRect(run.WindowOf(id), &rect);
        return POINT{rect.left + x, rect.top + 14};
    };
    for (const auto& [from, other] : {std::pair{kField, kText}, {kText, kField}}) {
        Screen().Click(PlaceIn(from, 60)).Type(u"Anna");
        for (const int32_t to : std::initializer_list<int32_t>{kLetter, kPage, kScript, other}) {
            Screen().Wait(1000).DoubleClick(PlaceIn(from, 16)).Wait(1000);
            const std::u16string former = Text(to);
            Screen().Drag(PlaceIn(from, 16), PlaceIn(to, 100)).Wait(1000);
            S_Event event;
            do
                event = server.NextEvent(100);
            while (event.code != COM_DAD_F2S_SimpleDrop && event.code != -1);
            EXPECT_EQ(event.element == kAround, to != other) << from << " to " << to;
            if (to == other) {
                EXPECT_EQ(Text(to), u"Anna");
                Screen().Key('Z', {VK_CONTROL});
            }
            EXPECT_EQ(Text(to), former) << from << " to " << to;
            EXPECT_EQ(Text(from), u"Anna");
        }
        Screen().Click(PlaceIn(from, 60)).Key('A', {VK_CONTROL}).Key(VK_DELETE);
    }
}

TEST_F(Letters, AreWrittenWithTheKeyboardPrintedAndSent)
{
    TestStage stage;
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
    EXPECT_EQ(engine.GetParagraphFormat().outlineLevel, 0);
    Screen().Key(VK_RETURN).Type(u"Thank you for your ordr. We send you:").Key(VK_RETURN).Key(VK_F7);
    EXPECT_EQ(engine.GetParagraphFormat().outlineLevel, 9) << "behind a heading goes text";
    Picture("spelling");

    // A table with merged cells and borders.
    Dialog([] { Screen().Type(u"3").Key(VK_TAB).Type(u"3").Key(VK_RETURN); });
    Menu('T', {'I', 'T'});
    for (const char16_t* text : {u"Article", u"Price", u"Note", u"Coffee", u"7.80", u"good", u"Sum", u"7.80"})
        Screen().Type(text).Key(VK_TAB);
    Screen().Key(VK_LEFT, {VK_SHIFT});
    Picture("cells");
    Menu('T', {'M'});
    ASSERT_TRUE(engine.GetCell());
    Answers().Dialog([this](HWND dialog) {
        constexpr int kTabs = 90;
        SetFocus(GetDlgItem(dialog, kTabs));
        // The dialog opens on the page that was used last.
        Screen().Key(VK_LEFT).Key(VK_RIGHT).Key('S', {VK_MENU}).Type(u"20");
        Picture("borders");
        Screen().Key(VK_RETURN);
    });
    Menu('O', {'O'});
    EXPECT_EQ(engine.GetRowFormat(*engine.GetCell())->cells[0].shading.percent, 2000);
    Screen().Key(VK_END, {VK_CONTROL});

    // The letter gets a list and a picture.
    Dialog([] { Screen().Key(VK_RIGHT).Key(VK_RETURN); });
    Menu('O', {'N'});
    Screen().Type(u"rinse the pot").Key(VK_RETURN).Type(u"warm the cups").Key(VK_RETURN).Key(VK_RETURN);
    const std::string picture = ::testing::TempDir() + "letter_" + std::to_string(getpid()) + ".bmp";
    {
        std::ofstream file(picture, std::ios::binary);
        const char head[] =
            "BM\x3A\0\0\0\0\0\0\0\x36\0\0\0\x28\0\0\0\1\0\0\0\1\0\0\0\1\0\x18\0\0\0\0\0\4\0\0\0\0\0\0\0\0"
            "\0\0\0\0\0\0\0\0\0\0\0\x40\x90\xE0\0";
        file.write(head, sizeof head - 1);
    }
    Answers().File(std::u16string(picture.begin(), picture.end()));
    Menu('I', {'P'});
    ASSERT_TRUE(engine.GetObject(engine.GetCaret() - 1));
    Dialog([] { Screen().Type(u"1").Key(VK_TAB).Type(u"3").Key(VK_RETURN); });
    Menu('O', {'I'});
    Picture("picture");

    // The footer gets page numbers, and the page a text box.
    Dialog([this] {
        Screen().Type(u"Page ").Key('P', {VK_MENU}).Type(u" of ").Key('N', {VK_MENU});
        Picture("header");
        Screen().Key(VK_RETURN, {VK_CONTROL});
    });
    Menu('I', {'H'});
    EXPECT_TRUE(engine.GetSection().headers[kHeader]);
    Dialog([] { Screen().Type(u"in a box").Key(VK_RETURN, {VK_CONTROL}); });
    Menu('I', {'T', 'H'});
    Picture("everything");

    Menu('F', {'V'});
    Picture("preview");
    EXPECT_FALSE(element->HasToolbar());
    Screen().Key(VK_ESCAPE);
    EXPECT_TRUE(element->HasToolbar());

    const std::string paper = ::testing::TempDir() + "letter_" + std::to_string(getpid()) + ".pdf";
    Answers().File(std::u16string(paper.begin(), paper.end()));
    Menu('F', {'A'});
    const std::string printed = TextOfPdf(paper);
    for (const char* text : {"Page 1 of 1", "Anna Müller", "Your order", "Coffee", "• rinse", "in a box"})
        EXPECT_THAT(printed, HasSubstr(text));

    // The server gets the document, which looks the same when it is opened again.
    const auto NextDocument = [&] {
        sample::S_Event event;
        do
            event = server.NextEvent(1000);
        while (event.code != COM_UpdateElement && event.code != -1);
        return event;
    };
    const std::string written = engine.GetRtfText();
    Screen().Click(run.Controller().FindElement(202)->GetHwnd());
    const std::string sent = NextDocument().GetText();
    EXPECT_EQ(sent.substr(0, sent.find('\0')), written);
    C_RichTextEngine again;
    ASSERT_TRUE(again.LoadBytes(sent));
    EXPECT_EQ(again.GetText({0, again.GetLastPlace()}), engine.GetText({0, engine.GetLastPlace()}));
    const std::string second = again.GetRtfText();
    const auto place = std::mismatch(written.begin(), written.end(), second.begin(), second.end()).second;
    EXPECT_TRUE(second == written) << "differs behind " << std::string(second.begin(), place).substr(0, 9000);
    std::filesystem::remove(picture);
    std::filesystem::remove(paper);
}

TEST_F(LettersWithToolbar, TakeTheirFontFromTheToolbar)
{
    const C_RichTextEngine& engine = mElement->GetEditor().GetEngine();
    const std::u16string former = engine.GetCharacterFormat().face;
    RECT rect;
    GetWindowRect(mElement->GetHwnd(), &rect);
    const POINT faces = {rect.left + 167, rect.top + 14};

    // Moving through the list without choosing does not change the font.
    Screen().Click(faces).Key(VK_DOWN).Key(VK_ESCAPE).Type(u"a");
    EXPECT_EQ(engine.GetCharacterFormat().face, former);
    Screen().Click(faces).Key(VK_DOWN).Key(VK_RETURN).Type(u"b");
    EXPECT_NE(engine.GetCharacterFormat().face, former);
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"ab");
}

TEST_F(LettersWithToolbar, ShowTheFontSizeInTheToolbar)
{
    constexpr int kSizeBox = 13;
    const std::pair<int32_t, const char16_t*> cases[] = {{200, u"10"}, {210, u"10.5"}, {225, u"11.25"}};
    for (const auto& [twips, text] : cases) {
        mElement->GetEditor().GetEngine().ChangeCharacterFormat(
            [size = twips](S_CharacterFormat& format) { format.size = size; });
        Screen().Run();
        EXPECT_EQ(WindowText(FindInBars(kSizeBox)), text);
    }
}

TEST_F(LettersWithToolbar, ArePrintedWholeOrInPart)
{
    PrintSystem system;
    system.printers = {{u"Office", true, 600, {21000, 29700}}, {u"Lab", false, 300, {21000, 29700}}};
    std::string printed;
    system.print = [&](const PrintRequest& request) {
        printed = Utf8FromWide(request.printer) + ": " + TextOfPdf(request.file);
        return true;
    };
    SetPrintSystem(&system);
    mElement->C_Client__Element::SetFocus(false);
    Screen().Type(u"Dear Anna");
    Answers().Dialog([](HWND dialog) {
        EXPECT_TRUE(IsDlgButtonChecked(dialog, kAllPages));
        Screen().Key(VK_DOWN).Key(VK_RETURN);
    });
    Screen().Key('P', {VK_CONTROL});
    EXPECT_EQ(printed, "Lab: Dear Anna\n\f");
    S_Event event;
    do
        event = mServer.NextEvent(1000);
    while (event.code != COM_CopiesPrinted && event.code != -1);
    EXPECT_EQ(event.GetNumber(), 1);
    Screen().Key(VK_LEFT, {VK_CONTROL, VK_SHIFT});
    Answers().Dialog([](HWND dialog) {
        CheckDlgButton(dialog, kAllPages, FALSE);
        CheckDlgButton(dialog, kSelection, TRUE);
        Screen().Key(VK_RETURN);
    });
    Screen().Key('P', {VK_CONTROL});
    EXPECT_EQ(printed, "Lab: Anna\n\f") << "the printer of the last time is chosen";
    SetPrintSystem(nullptr);
}

TEST_F(LettersWithToolbar, AreArrangedWithTheMouse)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    C_RichTextEngine& engine = editor.GetEngine();
    const auto At = [&](TextPlace place, int dx, int dy) {
        const RECT rect = editor.GetPlaceRect(place);
        POINT point = {rect.left + dx, (rect.top + rect.bottom) / 2 + dy};
        editor.ClientToScreen(&point);
        return point;
    };
    const auto Moved = [](POINT point, int dx, int dy) { return POINT{point.x + dx, point.y + dy}; };

    // Dragging moves the selected words, and with Ctrl it copies them.
    engine.InsertText(u"one two three");
    engine.Select(4, 8);
    Screen().Drag(At(5, 1, 0), At(0, 0, 0));
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"two one three");
    EXPECT_EQ(engine.GetSelection(), (S_TextRange{0, 4}));
    Screen().HoldKey(VK_CONTROL).Drag(At(1, 1, 0), At(13, 2, 0)).LetKeyGo(VK_CONTROL);
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"two one three two ");
    engine.Undo();
    engine.Undo();
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"one two three");
    engine.Select(1, 2);
    Screen().Wait(1000).Drag(At(1, 2, 0), At(13, 2, 0));
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"oe two threen") << "a letter is no word";
    engine.Undo();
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
    Screen().Click(At(5, 1, 0));
    EXPECT_FALSE(engine.HasSelection());

    // A way around the letter leads back into it. What is dropped outside stays in its place.
    const POINT ground = {690, 515};
    engine.Select(4, 7);
    Screen().Wait(1000).Drag(At(5, 1, 0), ground).Wait(1000);
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"one two three");
    Screen().Move(At(5, 1, 0)).Press().Move(ground).Move(At(0, 0, 0)).Release();
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"two one three");
    engine.Undo();

    // In a read-only view the user selects anew.
    engine.SetReadOnly(true);
    engine.Select(0, 3);
    Screen().Wait(1000).Drag(At(1, 1, 0), At(3, 0, 0));
    EXPECT_EQ(engine.GetSelection(), (S_TextRange{1, 3}));
    engine.SetReadOnly(false);

    // A picture that is copied alone can be pasted where only pictures are taken.
    const std::vector<uint8_t> cup = sample::DrawCup(0x4A2A18);
    engine.SetCaret(0);
    engine.InsertPicture({reinterpret_cast<const char*>(cup.data()), cup.size()});
    engine.Select(0, 1);
    editor.Copy();
    EXPECT_TRUE(IsClipboardFormatAvailable(CF_DIB));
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
    POINT corner = At(1, 0, 0);
    corner.y = At(0, 0, 0).y;
    {
        const C_DocumentLayout::S_Caret shown = engine.GetLayout().GetObjectBox(0);
        const C_DocumentLayout::S_Caret caret = engine.GetLayout().GetCaret(0);
        corner.y += editor.ToPixels(shown.y + shown.height - caret.y - caret.height / 2);
    }
    Picture("corner");
    Screen().Move(corner).Press().Move(Moved(corner, 40, -20)).Key(VK_ESCAPE).Release().Wait(1000);
    EXPECT_EQ(engine.GetObject(0)->width, box.width);
    Screen().Drag(corner, Moved(corner, 40, -20));
    EXPECT_NEAR(engine.GetObject(0)->width, 2100, 30);
    EXPECT_NEAR(engine.GetObject(0)->height, 1200, 30);
    box.place = S_ObjectPlace{.side = S_ObjectPlace::Right};
    engine.ReplaceObject(0, box);
    const C_DocumentLayout::S_Caret before = engine.GetLayout().GetObjectBox(0);
    POINT middle = {static_cast<LONG>(editor.GetWindowX(before.x + before.width / 2)), 60};
    editor.ClientToScreen(&middle);
    Screen().Drag(middle, Moved(middle, -100, 20));
    EXPECT_NEAR(engine.GetLayout().GetObjectBox(0).x, before.x - 1500, 30);
    EXPECT_NEAR(engine.GetLayout().GetObjectBox(0).y, before.y + 300, 30);

    // Typing replaces the selected box, so there is nothing left to drag.
    middle = Moved(middle, -100, 20);
    Screen().Move(middle).Press().Move(Moved(middle, 20, 0)).Type(u"x").Move(Moved(middle, 40, 0)).Release();
    EXPECT_EQ(engine.GetText({0, 4}), u"xone");

    // The user drags the edge between two columns.
    engine.ClearDocument();
    engine.InsertTable(2, 2, 6000, true);
    engine.Type(u"wide enough");
    const TextPlace second = engine.GetCellRange({.tableBegin = 0, .depth = 1, .row = 0, .column = 1}).begin;
    const POINT edge = Moved(At(second, 0, 0), -editor.ToPixels(108), 0);
    Picture("columns");
    const int32_t former = engine.GetLayout().GetCaret(second).x;
    Screen().Drag(edge, Moved(edge, -40, 0));
    EXPECT_NEAR(engine.GetLayout().GetCaret(second).x, former - 600, 40);
    engine.Undo();
    EXPECT_EQ(engine.GetLayout().GetCaret(second).x, former);

    // The same works in a cell that begins with a nested table.
    ASSERT_TRUE(
        engine.LoadBytes("{\\rtf1\\trowd\\cellx5000\\cellx9000\\pard\\intbl\\itap2 in\\nestcell{\\*\\nesttableprops"
                         "\\trowd\\cellx900\\nestrow}\\pard\\intbl below\\cell b\\cell\\row\\pard end}"));
    const TextPlace below = engine.Find(u"below", 0, 0)->begin;
    const TextPlace next = engine.Find(u"b", kFindWord, below)->begin;
    const POINT outer = {At(next, 0, 0).x - editor.ToPixels(108), At(below, 0, 0).y};
    Screen().Drag(outer, Moved(outer, -40, 0));
    EXPECT_NEAR(engine.GetRowFormat(*engine.GetCell(next))->cells[0].right, 4400, 40);

    // The marks of the ruler are dragged, too, unless Escape or another letter ends that.
    engine.ClearDocument();
    editor.ShowRuler(true);
    Screen().Run();
    const RECT text = editor.WindowRect();
    const POINT mark = {text.left + editor.GetWindowX(engine.GetLayout().GetColumn(0).first), text.top - 7};
    const std::function<void()> ends[] = {[] { Screen().Key(VK_ESCAPE); }, [&] { engine.LoadText(u"Dear Berta"); }};
    for (const auto& end : ends) {
        Screen().Move(mark).Press().Move(Moved(mark, 40, 0));
        end();
        Screen().Release();
        EXPECT_EQ(engine.GetParagraphFormat().left, 0);
    }
    Screen().Drag(mark, Moved(mark, 40, 0));
    EXPECT_NEAR(engine.GetParagraphFormat().left, 600, 100);

    // Lines end at the edge of the window, but tables may be wider.
    editor.SetView(C_DocumentLayout::View::Window);
    engine.ClearDocument();
    engine.InsertTable(1, 3, 20000);
    engine.GoToCell(0, 2);
    EXPECT_LT(editor.GetPlaceRect(engine.GetCaret()).right, editor.ClientRect().Width());
}

TEST_F(LettersWithToolbar, AreAsLargeInThePreviewAsTheUserWants)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    mElement->SetFocus(false);
    Screen().Type(u"Dear Anna");
    editor.ShowPreview(true);
    const HWND box = FindInBars(C_RtePreviewBar::kZoomBox);
    EXPECT_EQ(WindowFromPoint(OnScreen(box, {5, 5})), box) << "its bar has room for it";
    const auto choose = [&](int key) {
        SetFocus(box);
        Screen().Key(key);
        const RECT caret = editor.GetPlaceRect(0);
        return caret.bottom - caret.top;
    };
    const LONG twice = choose(VK_END);
    EXPECT_NEAR(choose(VK_UP) * 4, twice * 3, 4) << "150 %";
    const RECT before = editor.GetPlaceRect(0);
    SetFocus(box);
    Screen().Key(VK_DOWN, {VK_MENU}).Key(VK_UP);
    EXPECT_EQ(editor.GetPlaceRect(0).bottom, before.bottom) << "while the user looks through the open list";
    Screen().Key(VK_ESCAPE);

    platform::MoveWindow(mElement->GetHwnd(), 0, 0, 290, 300, TRUE);
    Screen().Run();
    RECT narrow, last;
    GetWindowRect(mElement->GetHwnd(), &narrow);
    GetWindowRect(FindInBars(C_RtePreviewBar::kNextButton), &last);
    EXPECT_LE(last.right, narrow.right) << "the button for the next page";
}

TEST_F(LettersWithToolbar, ChangeTheirTablesByCommands)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    C_RichTextEngine& engine = editor.GetEngine();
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
    for (const auto& c : cases) {
        engine.ClearDocument();
        EXPECT_FALSE(editor.IsCommandEnabled(c.command)) << "there is no table";
        engine.InsertTable(2, 3, 6000);
        for (const char16_t* text : {u"a", u"b", u"c", u"d", u"e", u"f"}) {
            engine.Type(text);
            if (*text != u'f')
                engine.GoToNextCell(false);
        }
        engine.GoToCell(1, 1);
        EXPECT_FALSE(editor.IsCommandEnabled(kEditorMergeCells)) << "there is one";
        engine.SetReadOnly(true);
        EXPECT_FALSE(editor.IsCommandEnabled(c.command)) << c.command;
        engine.SetReadOnly(false);
        editor.ExecuteCommand(c.command);
        EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), c.text) << c.command;
        EXPECT_EQ(engine.GetSelectedText(), c.selected) << c.command;
    }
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
        engine.Select(1, 3);
        const bool isBox = c.width && c.shape == S_TextObject::TextBox;
        if (isBox)
            Answers().Dialog([](HWND) { Screen().Type(u"boxed").Key(VK_RETURN, {VK_CONTROL}); });
        editor.ExecuteCommand(c.command);
        const TextPlace place = engine.GetCaret() - 1;
        const S_TextObject* const object = engine.GetObject(place);
        ASSERT_TRUE(object) << c.command;
        EXPECT_EQ(object->kind, c.kind) << c.command;
        EXPECT_EQ(object->width, c.width) << c.command;
        EXPECT_EQ(object->height, c.height) << c.command;
        if (!c.width)
            continue;
        EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"wor\uFFFCd") << "selected text stays";
        EXPECT_EQ(object->shape, c.shape);
        EXPECT_EQ(object->direction, c.direction);
        EXPECT_EQ(object->place->side, S_ObjectPlace::Right);
        EXPECT_EQ(object->place->around == S_ObjectPlace::Through, c.shape == S_TextObject::Line);
        EXPECT_EQ(object->story.size(), isBox);
        if (isBox) {
            EXPECT_EQ(object->story[0]->text, u"boxed");
        }
    }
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
    const std::pair<int, uint32_t> letters[] = {{'B', kBold}, {'I', kItalic}, {'U', kUnderlined}};
    for (const auto& [key, style] : letters) {
        Screen().Key(key, {VK_CONTROL});
        EXPECT_EQ(engine.GetCharacterFormat().style, style);
        Screen().Key(key, {VK_CONTROL});
        EXPECT_EQ(engine.GetCharacterFormat().style, 0u);
    }
    Screen().Type(u"a").Key(VK_RETURN, {VK_SHIFT}).Type(u"b").Key(VK_TAB).Key(VK_TAB, {VK_SHIFT});
    EXPECT_EQ(text(), u"a\vb\t");
    engine.SetList(S_ListLevel{0, 1, std::u16string(u"\0.", 2)});
    engine.SetCaret(0);
    for (const auto& [isBack, level] : {std::pair(false, 1), std::pair(false, 2), std::pair(true, 1)}) {
        isBack ? Screen().Key(VK_TAB, {VK_SHIFT}) : Screen().Key(VK_TAB);
        EXPECT_EQ(engine.GetParagraphFormat().listLevel, level);
    }
    EXPECT_EQ(text(), u"a\vb\t");

    Screen().Key(VK_TAB, {VK_CONTROL});
    EXPECT_NE(GetFocus(), editor.m_hWnd) << "this key leaves the letter";
    editor.SetFocus();

    engine.LoadText(u"one two three four\nnext");
    engine.SetCaret(5);
    Screen().Key(VK_BACK, {VK_CONTROL}).Key(VK_DELETE, {VK_CONTROL});
    EXPECT_EQ(text(), u"one three four\nnext");
    Screen().Key(VK_INSERT, {VK_CONTROL}); // copies nothing
    engine.Select(4, 9);
    Screen().Key(VK_DELETE, {VK_SHIFT}).Key(VK_HOME, {VK_CONTROL}).Key(VK_INSERT, {VK_SHIFT});
    EXPECT_EQ(text(), u"threeone  four\nnext");

    engine.LoadText(u"one two three four\nnext");
    Screen().Wait(1000).Click(at(5)).HoldKey(VK_SHIFT).Click(at(9)).LetKeyGo(VK_SHIFT);
    EXPECT_EQ(engine.GetSelection(), (S_TextRange{5, 9}));
    engine.SetCaret(0);
    Screen().Wait(1000).DoubleClick(at(5)).Click(at(5));
    EXPECT_EQ(engine.GetSelection(), (S_TextRange{0, 19})) << "the third click selects the paragraph";
    const int32_t zoom = editor.GetZoom();
    Screen().Move(at(2)).HoldKey(VK_CONTROL).Wheel(1).Wheel(1).Wheel(-1).LetKeyGo(VK_CONTROL);
    EXPECT_EQ(editor.GetZoom(), zoom + 10);
}

TEST_F(LettersWithToolbar, TakeStyleAndSizeFromTheToolbar)
{
    enum { kStyleBox = 11, kSizeBox = 13 };
    C_RichTextEngine& engine = mElement->GetEditor().GetEngine();
    mElement->SetFocus(false);
    Screen().Type(u"Title");
    const auto choose = [this](int id, const char16_t* entry) {
        const HWND box = FindInBars(id);
        const LRESULT index = SendMessage(box, CB_FINDSTRINGEXACT, WPARAM(-1), reinterpret_cast<LPARAM>(entry));
        SendMessage(box, CB_SETCURSEL, static_cast<WPARAM>(index), 0);
        SendMessage(GetParent(box), WM_COMMAND, MAKEWPARAM(static_cast<unsigned>(id), CBN_SELCHANGE), box);
        Screen().Run();
    };
    choose(kStyleBox, u"Heading 1");
    EXPECT_EQ(engine.GetParagraphFormat().outlineLevel, 0);
    EXPECT_EQ(WindowText(FindInBars(kSizeBox)), u"16");
    engine.SelectAll();
    choose(kSizeBox, u"72");
    EXPECT_EQ(engine.GetCharacterFormat().size, 1440);
    EXPECT_EQ(WindowText(FindInBars(kStyleBox)), u"Heading 1");
    EXPECT_EQ(platform::GetFocus(), mElement->GetEditor().m_hWnd);
    engine.SetReadOnly(true);
    Screen().Key(VK_RIGHT);
    EXPECT_FALSE(IsWindowEnabled(FindInBars(kStyleBox)));
}

TEST_F(LettersWithToolbar, TakeTextsFromOtherPrograms)
{
    C_RichTextEngine& engine = mElement->GetEditor().GetEngine();
    mElement->SetFocus(false);
    SetClipboardText(u"one\r\ntwo ");
    Screen().Key('V', {VK_CONTROL});
    for (const char16_t* text : {u"<html><body><p>a <b>page</b></p></body></html>", u"!"}) {
        engine.Select(0, engine.GetLastPlace()); // the server's texts do not replace it
        mElement->InsertText(C_MultiString(text));
    }
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"one\ntwo a page!");
}

TEST_F(LettersWithToolbar, ShowMistakesOnRequest)
{
    mElement->SetFocus(false);
    Screen().Type(u"Thank you for your ordr ").Wait(1000);
    RECT area;
    GetWindowRect(mElement->GetEditor().m_hWnd, &area);
    const auto countMarks = [&area] {
        int marks = 0;
        for (int x = area.left; x < area.right; ++x)
            for (int y = area.top; y < area.top + 100; ++y)
                marks += Screen().Pixel({x, y}) == RGB(255, 0, 0);
        return marks;
    };
    const int plain = countMarks();
    Screen().Key(VK_F7);
    EXPECT_GT(countMarks(), plain);
    Screen().Key(VK_F7);
    EXPECT_EQ(countMarks(), plain);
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

    Screen().Key(VK_RETURN).Type(u"three").Key('G', {VK_CONTROL}).Type(u"1").Key(VK_RETURN).Key(VK_ESCAPE);
    EXPECT_EQ(Text(), u"one two\nthree") << "the number is one of a line";
    EXPECT_EQ(engine.GetCaret(), 0);

    RECT toolbar;
    GetWindowRect(mElement->GetHwnd(), &toolbar);
    const POINT bold = {toolbar.left + 4 + 104 + 124 + 50 + 4 + 11, toolbar.top + 14};
    Screen().Click(bold);
    const uint32_t once = Look();
    Screen().Click(bold).Click(bold).Click(bold);
    EXPECT_NE(Look(), once);

    const auto At = [&](TextPlace place, int dx) {
        const RECT rect = editor.GetPlaceRect(place);
        POINT point = {rect.left + dx, (rect.top + rect.bottom) / 2};
        editor.ClientToScreen(&point);
        return point;
    };
    Screen().DoubleClick(At(3, -1)).Type(u"1"); // the click is on the right half of the last letter
    EXPECT_EQ(Text(), u"1 two\nthree");
    const auto Third = At(7, 2);
    Screen().DoubleClick(Third).Click(Third).Key('X', {VK_CONTROL}).Key(VK_HOME, {VK_CONTROL}).Key('V', {VK_CONTROL});
    EXPECT_EQ(Text(), u"three1 two\n") << "the last line has no end to take along";

    // Copying a part of a field name copies the whole name.
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1 in {\\protect \\{City\\}}!}"));
    engine.Select(5, 8);
    editor.Copy();
    engine.SetCaret(0);
    editor.Paste();
    EXPECT_EQ(Text(), u"{City}in {City}!");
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
        send("Dear");
        EXPECT_TRUE(shows(u"Dear Anna"));
        Screen().Key('F', {VK_CONTROL});
        send("Dear");
        EXPECT_TRUE(shows(u"Dear Anna")) << "a dialog of the editor has the keyboard";
        Screen().Key(VK_ESCAPE);
        Screen().Click(run.WindowOf(203));
        const auto hear = [&] {
            std::string told;
            for (sample::S_Event event; (event = server.NextEvent(100)).code != -1;)
                told += event.IsValueOf(id) ? event.GetText() : "";
            return told;
        };
        const std::string told = hear();
        EXPECT_NE(told.find("Dear Anna"), std::string::npos) << told;
        Screen().Click(element.GetEditor().m_hWnd).Key(VK_END, {VK_CONTROL}).Type(u" and Ben");
        run.Take(sample::Update(100).Set(id, id == 201 ? RichText::Value(told) : sample::HtmlText::Value(told)));
        EXPECT_TRUE(shows(u"Dear Anna and Ben"));
        send("Another letter");
        EXPECT_TRUE(shows(u"Another letter"));
        platform::DisplayInput().OnKey('X', true, u"x", false);
        platform::DisplayInput().OnKey('X', false, {}, false);
        Screen().Run().Click(run.WindowOf(203));
        EXPECT_FALSE(shows(u"x")) << "he was still typing for the former letter";
        EXPECT_EQ(hear(), "");

        Screen().Click(element.GetEditor().m_hWnd);
        C_Buffer arguments;
        arguments.WriteStringAutoU(C_StringU(u"Best wishes"), true);
        C_Buffer reader = arguments;
        Dispatch(element, 15, reader); // inserts a text
        EXPECT_TRUE(shows(u"Best wishes"));
        send("The next one");
        EXPECT_FALSE(shows(u"Best wishes")) << "that was the server's own";
    }
}

TEST_F(LettersWithToolbar, OpenAtTheirBeginning)
{
    C_BaseRteEditCtrl& editor = mElement->GetEditor();
    std::string lines = "Dear Anna";
    for (int line = 0; line < 100; ++line)
        lines += "\\par more";
    mRun.Take(sample::Update(100).Set(201, RichText::Value("{\\rtf1 " + lines + "}")));
    Screen().Click(mRun.WindowOf(202)).Move(POINT{300, 300}).Wheel(-10).Wait(1000);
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
    engine.SetCaret(7);
    mElement->SetFieldText(C_StringU(u"Anna-Maria"), "customer", true);
    EXPECT_EQ(Text(), u"Anna-Maria wrote hause");
    EXPECT_EQ(engine.GetCaret(), 13) << "still behind the w";
    engine.SetModified(false);
    mRun.Take(sample::Update(100).Set(201, RichText::Value("{\\rtf1 Anna-Maria wrote home}")));
    EXPECT_EQ(Text(), u"Anna-Maria wrote home");
    EXPECT_EQ(engine.GetCaret(), 13) << "in the letter as the server has it now";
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

    Screen().Key(VK_RIGHT, {VK_CONTROL, VK_SHIFT}).Key('H', {VK_CONTROL});
    EXPECT_EQ(Text(), u"Anna-Maria wrote hause");
    Screen().Key('A', {VK_CONTROL}).Type(u"wrote").Key(VK_RETURN).Key(VK_ESCAPE).Type(u"writes");
    EXPECT_EQ(Text(), u"Anna-Maria writes hause");

    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "letter_words";
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "xx.aff") << "SET UTF-8\nTRY aeiou\n";
    std::ofstream(folder / "xx.dic") << "2\nhouse\nwrote\n";
    SetDictionaryFolders({folder.string()});
    editor.SetSpellChecking(true);
    RECT word = editor.GetPlaceRect(engine.GetLastPlace() - 2);
    editor.ClientToScreen(&word);
    Screen().Later([&] {
        engine.LoadText(u"Something else entirely");
        Screen().Key(VK_DOWN).Key(VK_RETURN);
    });
    Screen().Click(POINT{word.left, (word.top + word.bottom) / 2}, VK_RBUTTON);
    EXPECT_EQ(Text(), u"Something else entirely");
    SetDictionaryFolders({});

    // A text that used to fit can be scrolled when it grows, for example when a file is inserted.
    const auto HasMoreToShow = [&] {
        SCROLLINFO info;
        info.fMask = SIF_ALL;
        editor.GetScrollInfo(SB_VERT, &info);
        return info.nMax >= static_cast<int>(info.nPage) && info.nPage > 0;
    };
    const std::string file = (folder / "long.txt").string();
    std::ofstream(file) << "Gr\xC3\xB6\xC3\x9F"
                        << "e" << std::string(100, '\n');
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
    std::ofstream(file) << "PK" << '\0' << "a letter of a word processor";
    Answers().File(std::u16string(file.begin(), file.end())).Box(IDOK);
    editor.ExecuteCommand(kEditorInsertFile);
    EXPECT_EQ(Answers().Boxes().size(), 1u);
    EXPECT_EQ(Text(), before);

    // Nothing can be inserted into a field name.
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1 Sum {\\protect \\{Total\\}}}"));
    for (const uint32_t command : {uint32_t{kEditorPageNumber}, uint32_t{kEditorRectangle}, uint32_t{kRtePageBreak}}) {
        engine.SetCaret(7);
        editor.ExecuteCommand(command);
        EXPECT_TRUE(Text().starts_with(u"Sum {Total}")) << command;
    }

    // When the server closes the preview, the view is the former one, and the focus stays in the other field.
    editor.ChooseView(C_DocumentLayout::View::Window);
    editor.ShowPreview(true);
    const HWND other = mRun.Controller().FindElement(202)->GetHwnd();
    Screen().Click(other);
    editor.ShowPreview(false);
    EXPECT_EQ(engine.GetLayout().GetView(), C_DocumentLayout::View::Window);
    EXPECT_EQ(platform::GetFocus(), other);
}

} // namespace
} // namespace client
