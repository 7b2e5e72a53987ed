// A key repaints only what it changes, and the picture is the same as if everything had been repainted.
#include "editors/engine/rte.h"

#include "platform/testing/screen.h"

#include <gtest/gtest.h>

#include <random>

namespace client {
namespace {

// Measures how much of the window each WM_PAINT has to renew, and then lets CRte paint as usual.
struct Editor : CRte
{
    void OnPaint() override
    {
        RECT changed;
        // Must be asked before CRte paints, because painting validates the window and leaves an
        // empty update region. FALSE keeps the background from being erased by the question.
        platform::GetUpdateRect(m_hWnd, &changed, FALSE);
        paintedHeight = std::max(paintedHeight, changed.bottom - changed.top);
        CRte::OnPaint();
    }
    // The largest height since it was last set to 0. Painting never lowers it, so a test resets it
    // just before the key that it measures.
    int32_t paintedHeight = 0;
};

// Holds what makes partial painting hard. \\sl-120 is a row of exactly 6 points with letters of 24
// points, which reach out of it; two paragraphs share a frame; and there is a line from right to
// left and a table row.
constexpr char kLetters[] =
    "{\\rtf1{\\fonttbl{\\f0 Arial;}}\\pard one two\\par three\\par\\sl-120\\fs48 High\\fs20\\par"
    "\\pard\\brdrt\\brdrs\\brdrw15\\brdrb\\brdrs\\brdrw15 framed\\par too\\par"
    "\\pard\\rtlpar\\rtlch \\u1513?\\u1500?\\u1493?\\u1501? \\u1506?\\u1493?\\u1500?\\u1501?\\par"
    "\\trowd\\cellx1000\\cellx2000\\pard\\intbl a\\cell b\\cell\\row\\pard last\\par end}";

TEST(Repainting, ShowsWhatAWholeOneWould)
{
    // Each step goes on from the text, caret and selection that the last one left, so moving one
    // changes what the later ones test.
    const std::function<void()> steps[] = {
        [] { Screen().Type(u"x"); },
        [] { Screen().Key(VK_DOWN); },
        [] { Screen().Key(VK_RIGHT, {VK_SHIFT}); },
        [] { Screen().Key(VK_DOWN, {VK_SHIFT}); },
        [] { Screen().Key(VK_DOWN, {VK_SHIFT}); },
        [] { Screen().Key(VK_UP, {VK_SHIFT}); },
        [] { Screen().Key(VK_DOWN); },
        [] { Screen().Type(u"y"); },
        [] { Screen().Key(VK_RETURN); },
        [] { Screen().Key(VK_BACK); },
        [] { Screen().Key('Z', {VK_CONTROL}); },
        [] { Screen().Key(VK_DOWN).Type(u"z"); },
        [] { Screen().Key(VK_DOWN).Key(VK_RETURN); },
        [] { Screen().Key(VK_DOWN).Key(VK_DOWN).Key(VK_LEFT, {VK_SHIFT}); },
        [] { Screen().Key(VK_DELETE); },
        [] { Screen().Key(VK_END, {VK_CONTROL}).Type(u"x"); },
        [] { Screen().Key(VK_DOWN); }, // the caret does not move, but the typed word ends here
        [] { Screen().Key('A', {VK_CONTROL}); },
        [] { Screen().Key(VK_RIGHT, {VK_SHIFT}); }, // the selection does not include the end of the last line
        [] { Screen().Type(u"all"); },
    };
    for (const auto view : {C_DocumentLayout::View::Continuous, C_DocumentLayout::View::Pages}) {
        TestStage stage;
        Editor editor;
        editor.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, 0, 0, 400, 400, 0, 0);
        editor.SetView(view);
        ASSERT_TRUE(editor.GetEngine().LoadBytes(kLetters));
        // The word that is being typed is not marked as a spelling mistake yet.
        editor.GetPaintOptions().findMistakes = [&](const S_Paragraph& paragraph) {
            using Words = std::vector<std::pair<int32_t, int32_t>>;
            const C_RichTextEngine& engine = editor.GetEngine();
            const C_TextDocument& document = engine.GetDocument();
            // Compares addresses, not contents: two paragraphs with the same text must not both
            // count as the one being typed.
            const bool isTyped =
                engine.IsTyping() && &document.GetParagraph(document.FindParagraph(engine.GetCaret())) == &paragraph;
            // kLetters has no x, so only typed ones are marked. Without an x, find returns npos,
            // which becomes -1 here.
            const auto place = static_cast<int32_t>(paragraph.text.find(u'x'));
            return place < 0 || isTyped ? Words() : Words{{place, place + 1}};
        };
        editor.SetFocus();
        for (size_t step = 0; step < std::size(steps); ++step) {
            steps[step]();
            // The first picture has to be taken before Invalidate, while it still shows what the
            // key alone repainted. The second one is painted as a whole.
            const std::vector<uint32_t> shown = Screen().Pixels(editor.m_hWnd);
            editor.Invalidate();
            ASSERT_TRUE(shown == Screen().Pixels(editor.m_hWnd))
                << "step " << step << (view == C_DocumentLayout::View::Pages ? " on pages" : "");
        }
        editor.DestroyWindow();
    }
}

// Parts are repainted when the user scrolls, or when another window goes away.
TEST(Repainting, ShowsLettersThatReachIntoThePart)
{
    TestStage stage;
    Editor editor;
    editor.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, 0, 0, 400, 400, 0, 0);
    editor.SetView(C_DocumentLayout::View::Continuous);
    ASSERT_TRUE(editor.GetEngine().LoadBytes(kLetters));
    const std::vector<uint32_t> whole = Screen().Pixels(editor.m_hWnd);
    // Bands of 7 pixels are lower than a row of text, so their edges cut through letters. The last
    // band starts at 399 and reaches below the window.
    for (LONG top = 0; top < 400; top += 7) {
        const RECT part{0, top, 400, top + 7};
        editor.InvalidateRect(&part);
        ASSERT_TRUE(whole == Screen().Pixels(editor.m_hWnd)) << top;
    }
    editor.DestroyWindow();
}

TEST(Repainting, ShowsTextsThatRunOutOfLowRows)
{
    TestStage stage;
    Editor editor;
    editor.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, 0, 0, 400, 400, 0, 0);
    // A negative \\trrh is an exact height, here 240 twips or 12 points. The row cannot grow, so
    // the lines that Return adds in the cell run out of it.
    ASSERT_TRUE(editor.GetEngine().LoadBytes(
        "{\\rtf1 above\\par\\trowd\\trrh-240\\cellx1000\\pard\\intbl low\\cell\\row\\pard one\\par two\\par three}"));
    editor.SetFocus();
    Screen().Key(VK_DOWN);
    for (int line = 1; line <= 3; ++line) {
        Screen().Key(VK_RETURN);
        const std::vector<uint32_t> shown = Screen().Pixels(editor.m_hWnd);
        editor.Invalidate();
        EXPECT_TRUE(shown == Screen().Pixels(editor.m_hWnd)) << line;
    }
    editor.DestroyWindow();
}

TEST(Repainting, IsDoneForOneParagraph)
{
    for (const auto view : {C_DocumentLayout::View::Continuous, C_DocumentLayout::View::Pages}) {
        TestStage stage;
        Editor editor;
        editor.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, 0, 0, 400, 400, 0, 0);
        editor.SetView(view);
        editor.GetEngine().LoadText(u"one\ntwo\nthree\nfour\nfive\nsix");
        editor.SetFocus();
        Screen().Key(VK_DOWN);
        // Loading, focus and the arrow key have painted too, and larger parts, so they must not
        // count.
        editor.paintedHeight = 0;
        Screen().Type(u"x");
        EXPECT_GT(editor.paintedHeight, 0);
        // 40 pixels are a tenth of the window: enough for the row of one paragraph, too few for
        // all six.
        EXPECT_LT(editor.paintedHeight, 40);
        editor.DestroyWindow();
    }
}

TEST(Repainting, FollowsWhatGoesOnToTheNextPage)
{
    TestStage stage;
    Editor editor;
    editor.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, 0, 0, 400, 400, 0, 0);
    editor.SetView(C_DocumentLayout::View::Pages);
    // Of 4000 twips of paper the margins leave 2600, or 130 points, for text. Twelve paragraphs of
    // several lines therefore fill several pages, and lines that are added push others over. The
    // outer group stays open until LoadBytes gets the last brace.
    std::string letter =
        "{\\rtf1{\\fonttbl{\\f0 Arial;}}\\paperh4000\\margt700\\margb700{\\footer {\\field{\\*\\fldinst PAGE}}}";
    for (int i = 0; i < 12; ++i)
        letter += "A paragraph that is long enough for two or three lines on such a narrow piece of paper, " +
                  std::to_string(i) + "\\par ";
    ASSERT_TRUE(editor.GetEngine().LoadBytes(letter + "}"));
    editor.SetFocus();
    // The seed is fixed and the generator's numbers are set by the standard, so the step in a
    // failure message can be reached again.
    std::mt19937 random(7);
    constexpr int kKeys[] = {VK_DOWN, VK_DOWN, VK_UP, VK_RETURN, VK_BACK, VK_DELETE, VK_END, VK_NEXT, VK_PRIOR};
    for (int step = 0; step < 150; ++step) {
        // About half of the steps type a word. The others draw again for the key, where VK_DOWN
        // stands twice and so comes twice as often as the rest.
        if (random() % 2)
            Screen().Type(u"word ");
        else
            Screen().Key(kKeys[random() % std::size(kKeys)]);
        const std::vector<uint32_t> shown = Screen().Pixels(editor.m_hWnd);
        editor.Invalidate();
        ASSERT_TRUE(shown == Screen().Pixels(editor.m_hWnd)) << step;
    }
    editor.DestroyWindow();
}

} // namespace
} // namespace client
