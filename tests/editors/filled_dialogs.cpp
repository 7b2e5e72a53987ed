// Each dialog of the rich-text editor is filled in at random, again and again, for texts of all kinds. What the dialogs
// showed and what became of the texts is compared with what it was before.
#include "tests/random_hand.h"

#include "editors/dialogs/dialogs.h"
#include "editors/dialogs/html_dialogs.h"
#include "editors/engine/html_commands.h"
#include "editors/engine/story_dialog.h"

#include "base/process/message_box.h"
#include "base/values/country_entry.h"
#include "sample/cup_picture.h"

#include "platform/controls/controls.h"
#include "platform/framework/frame.h"
#include "platform/framework/thread.h"
#include "platform/system/paths.h"
#include "platform/system/system_values.h"
#include "platform/testing/answers.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace client {
namespace {

using Dialog = void (*)(HWND, C_RichTextEngine&, DialogCountry);

// The engine gets only a view of the bytes, so cup has to live until the call is over.
void InsertCup(C_RichTextEngine& engine)
{
    const auto cup = sample::DrawCup(0x8B4513);
    engine.InsertPicture({reinterpret_cast<const char*>(cup.data()), cup.size()});
}

// After the insertion the caret stands behind the shape, which is why the entry for the text in a
// box finds its object at the caret less one.
void InsertShape(C_RichTextEngine& engine, S_TextObject::ShapeKind shape)
{
    S_TextObject object;
    object.kind = S_TextObject::Shape;
    object.shape = shape;
    object.width = object.height = 1440;
    object.place = S_ObjectPlace{.side = S_ObjectPlace::Right, .around = S_ObjectPlace::Beside, .y = 0};
    engine.InsertObject(object);
}

// The names are part of the keys under which the outcomes are kept, so a renamed entry no longer
// finds its former outcome. Entries are plain function pointers: a lambda here can't capture
// anything, and what a dialog needs has to be inserted by the entry itself.
constexpr std::pair<const char*, Dialog> kDialogs[] = {
    {"paragraph", ShowParagraphDialog},
    {"tabs", ShowTabStopDialog},
    {"bullets", ShowBulletDialog},
    {"borders", ShowBordersDialog},
    {"font", ShowFontDialog},
    {"styles", ShowStylesDialog},
    {"delete style", ShowDeleteStyleDialog},
    {"paper", ShowLayoutDialog},
    {"columns", ShowColumnsDialog},
    {"new table", ShowInsertTableDialog},
    {"new table of a page", ShowInsertPageTableDialog},
    {"table", ShowTablePropertiesDialog},
    {"borders of cells", ShowTableBorderDialog},
    {"picture",
     [](HWND owner, C_RichTextEngine& engine, DialogCountry country) {
         // FillIn calls the entry twice, so each round puts in a new cup before its dialog opens.
         InsertCup(engine);
         ShowDrawingObjectDialog(owner, engine, country);
     }},
    {"box",
     [](HWND owner, C_RichTextEngine& engine, DialogCountry country) {
         InsertShape(engine, S_TextObject::TextBox);
         ShowDrawingObjectDialog(owner, engine, country);
     }},
    {"rectangle",
     [](HWND owner, C_RichTextEngine& engine, DialogCountry country) {
         InsertShape(engine, S_TextObject::Rectangle);
         ShowDrawingObjectDialog(owner, engine, country);
     }},
    {"line",
     [](HWND owner, C_RichTextEngine& engine, DialogCountry country) {
         InsertShape(engine, S_TextObject::Line);
         ShowDrawingObjectDialog(owner, engine, country);
     }},
    {"text in a box",
     [](HWND owner, C_RichTextEngine& engine, DialogCountry) {
         InsertShape(engine, S_TextObject::TextBox);
         ShowTextBoxDialog(owner, engine, engine.GetCaret() - 1);
     }},
    {"header", [](HWND owner, C_RichTextEngine& engine, DialogCountry) { ShowHeaderDialog(owner, engine, kHeader); }},
    {"footer", [](HWND owner, C_RichTextEngine& engine, DialogCountry) { ShowHeaderDialog(owner, engine, kFooter); }},
    {"size of a page's letters", ShowHtmlFontSizeDialog},
    {"picture of a page", ShowHtmlPictureDialog},
    {"link", ShowHtmlLinkDialog},
    {"name", ShowHtmlNameDialog},
    {"rule",
     [](HWND owner, C_RichTextEngine& engine, DialogCountry country) {
         // The rule is set anew before each showing, so the dialog meets a width of 50% in both
         // rounds.
         engine.SetHtmlText("<hr width=50%>");
         ShowHtmlRuleDialog(owner, engine, country);
     }},
};

// Two rows of two cells with different borders, heights and alignment, followed by a paragraph
// outside the table. FillIn counts on the length of that last paragraph.
constexpr const char* kTableDocument =
    "{\\rtf1\\trowd\\trqc\\trrh500\\clbrdrt\\brdrs\\brdrw15\\cellx2000\\clvertalc\\cellx4500\\pard\\intbl a\\cell "
    "b\\cell\\row"
    "\\trowd\\trqc\\cellx2000\\cellx4500\\pard\\intbl c\\cell d\\cell\\row\\pard after\\par}";

// Documents with all that dialogs can find already there, and a place or a selection in them.
constexpr const char* kDocuments[] = {
    "{\\rtf1 one two\\par three\\par}",
    "{\\rtf1{\\stylesheet{\\s1 Quote;}{\\s2\\sbasedon1 Small;}{\\*\\cs3 Loud;}}\\s1\\qc\\li567\\sb100\\keepn one\\par"
    "\\pard\\s2\\fi-200\\li200\\sl360\\slmult1 two\\par}",
    "{\\rtf1\\pard\\tx1000\\tqr\\tldot\\tx3000 a\\tab b\\par\\pard\\tqdec\\tx2000\\tab 1,5\\par}",
    "{\\rtf1\\pard\\brdrt\\brdrs\\brdrw15\\brdrb\\brdrdb\\brdrw30\\shading2000 framed\\par plain\\par}",
    "{\\rtf1{\\pntext 1.\\tab}{\\*\\pn\\pnlvlbody\\pndec{\\pntxta .}}first\\par second\\par}",
    kTableDocument,
    "{\\rtf1\\landscape\\paperw16838\\paperh11906\\margl2000\\cols2\\colsx500{\\header Head\\par} one\\par\\sect "
    "two\\par}",
    "{\\rtf1 see {\\field{\\*\\fldinst HYPERLINK \"http://a.example\"}{\\fldrslt this}}{\\*\\bkmkstart Here}x"
    "{\\*\\bkmkend Here}\\par}",
};

// The owner of the dialogs: a frame with an edit control in it that has the focus. It lives on the
// stack, while a CFrameWnd normally deletes itself in PostNcDestroy, hence the empty override.
struct DialogDesk : CFrameWnd
{
    DialogDesk()
    {
        RegisterControls();
        CreateEx(0, nullptr, u"Desk", WS_POPUP | WS_VISIBLE, 0, 0, 640, 480, 0, 0);
        editor = CreateWindowEx(0, WC_EDIT, u"", WS_CHILD | WS_VISIBLE, 0, 0, 640, 480, m_hWnd, 0, 0, nullptr);
        platform::SetFocus(editor);
    }
    // The window has to go here and not in the base class. While this destructor runs, the empty
    // PostNcDestroy is still the one that is called; later it would be that of CFrameWnd, which
    // deletes the object.
    ~DialogDesk() override { DestroyWindow(); }
    void PostNcDestroy() override {}
    HWND editor;
};

// Plays two rounds of one dialog and returns the story of them. All choices are drawn from the
// seed, in the order of the calls, so one draw more or less changes everything that comes after it
// in the story.
std::string FillIn(Dialog show, uint32_t seed)
{
    const TestStage stage(true);
    SetMonitors({{{0, 0, 640, 480}, {0, 0, 640, 480}}});
    RandomHand hand(seed);
    // Message boxes are really shown during the run, so that the hand meets them like other
    // windows. The former handler is put back at the end, since it is not bound to this function.
    const MessageHandler former = SetMessageHandler(ShowMessageBox);
    Answers().LetBoxesAppear();
    // Questions for a file are cancelled, so no file of the computer has a part in the outcome.
    const auto noFile = [](auto&) { return Choice::Cancel; };
    // The offered colour is told before it is replaced, so the story shows what the dialog passed
    // on. One time in five the answer is Cancel although a new colour is already filled in; a
    // dialog that took it anyway would change the text.
    const auto colour = [&hand](ColorQuestion& question) {
        hand.Tell("  colour " + std::to_string(question.colour));
        question.colour = hand.One({0xFFu, 0xFF00u, 0x800080u});
        return hand.OneIn(5) ? Choice::Cancel : Choice::Accept;
    };
    // Works like the colour: first the offered height and weight are told, then all is
    // overwritten, even if the answer is Cancel. Negative heights are those of the letters
    // themselves, without the space above them.
    const auto font = [&hand](FontQuestion& question) {
        hand.Tell("  font " + std::to_string(question.font.lfHeight) + ' ' + std::to_string(question.font.lfWeight));
        question.font.lfHeight = hand.One({-12, -20, -33});
        question.font.lfWeight = hand.One({400, 700});
        question.font.lfItalic = static_cast<BYTE>(hand.UpTo(2));
        question.font.lfUnderline = static_cast<BYTE>(hand.UpTo(2));
        question.font.lfStrikeOut = static_cast<BYTE>(hand.UpTo(2));
        question.colour = hand.One({0xFFu, 0u});
        question.chosen = static_cast<unsigned>(hand.UpTo(64));
        return hand.OneIn(5) ? Choice::Cancel : Choice::Accept;
    };
    SetChoiceHooks({noFile, noFile, colour, font});
    CWinApp application;
    {
        // The block ends before the message handler is put back, so the engine and the desk are
        // gone by then, while the application still exists.
        const DialogDesk desk;
        C_LaenderCache_Eintrag country;
        country.decimalSeparator = hand.One({',', '.'});
        C_RichTextEngine engine;
        // These two dialogs are about the table around the caret, so they get the document with a
        // table. The others take any of the documents.
        const bool isForTables = show == ShowTablePropertiesDialog || show == ShowTableBorderDialog;
        engine.LoadBytes(isForTables ? kTableDocument : hand.Pick(kDocuments));
        // The six places are the five letters of "after" and the end of their paragraph.
        const TextPlace last = engine.GetLastPlace() - (isForTables ? 6 : 0); // without the text behind the table
        // UpTo leaves out its limit, so one is added to let the last place come up too.
        const auto place = [&] { return static_cast<TextPlace>(hand.UpTo(static_cast<size_t>(last) + 1)); };
        // Half of the runs have a selection, whose ends may come in either order, and the other
        // half only a caret.
        hand.OneIn(2) ? engine.Select(place(), place()) : engine.SetCaret(place());
        hand.StayInLoops();
        for (int round = 0; round < 2; ++round) { // the second time, the dialog shows what was chosen
            hand.BeginStep();
            show(desk.editor, engine, &country);
            hand.Tell(engine.GetRtfText());
        }
        // One step back after two rounds. The text that follows tells whether a dialog puts its
        // changes into a single step or leaves some of them behind.
        engine.Undo();
        hand.Tell(engine.GetRtfText());
        Screen().DropSteps();
    }
    SetMessageHandler(former);
    return hand.GetStory();
}

class FilledDialogs : public testing::TestWithParam<std::pair<const char*, Dialog>>
{
};

// Thirty runs make one story and one outcome for each dialog, for example "dialog, tabs". If one
// seed comes out differently, the outcome of the whole dialog differs.
TEST_P(FilledDialogs, ChangeTheText)
{
    std::string story;
    for (uint32_t seed = 1; seed <= 30; ++seed)
        story += FillIn(GetParam().second, seed);
    ExpectOutcome("editors/outcomes.txt", std::string("dialog, ") + GetParam().first, story);
}

// No names are given for the parameters, so the tests are numbered by their position in kDialogs.
// A new entry in the middle shifts the numbers of the tests behind it, but not the keys of their
// outcomes.
INSTANTIATE_TEST_SUITE_P(All, FilledDialogs, testing::ValuesIn(kDialogs));

} // namespace
} // namespace client
