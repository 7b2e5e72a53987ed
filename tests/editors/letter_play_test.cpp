// A user works at random on letters of any look, in windows of any size, while the server replaces them. The client
// must live on, and must show the letter as if it had just come: what it looks like depends on no step before.
//
//     LETTERS=1-5000 build/release/src/test_editors --gtest_filter='LetterPlay.*' # plays others
#include "tests/client_run.h"
#include "tests/control/game/seeds.h"
#include "tests/editors/random_texts.h"
#include "tests/random_hand.h"
#include "tests/random_rtf.h"

#include "sample/elements/rich_text.h"

#include "editors/engine/rte_menus.h"
#include "editors/rich_text_editor.h"
#include "platform/exchange/clipboard.h"
#include "platform/exchange/global_memory.h"
#include "platform/testing/answers.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

namespace client {
namespace {

constexpr int32_t kLetter = 201;

// One object plays one game. Building it draws the first letter, starts a server that shows it in
// form 100, and connects a client. Play then does one random act for each step number and, after
// each act, has LookAnew compare the size of the layout with that of a fresh one. The acts share
// nothing but the dice and the running client.
class LetterDesk
{
public:
    LetterDesk(uint32_t seed, const game::Teller& tell)
        : mTell(tell)
        , mDice(seed)
    {
        Answers().LetBoxesAppear();
        // An act may open a dialog for a file, a colour or a font. It is answered with Cancel at
        // once, so the game goes on with nothing chosen.
        SetChoiceHooks({[](auto&) { return Choice::Cancel; }, [](auto&) { return Choice::Cancel; },
                        [](auto&) { return Choice::Cancel; }, [](auto&) { return Choice::Cancel; }});
        mDice.StayInLoops();
    }
    // The body of a destructor runs before the members are destroyed, so mRun and mServer still
    // exist here.
    ~LetterDesk() { Screen().DropSteps(); }

    // Returns an empty text when the letter stood all steps, otherwise the first fault. A fault
    // ends the loop, so later acts can't overwrite it.
    std::string Play(const game::Steps& steps)
    {
        for (size_t step = 0; step < steps.size() && mFault.empty(); ++step) {
            // Assigns only the Dice part of the hand and leaves the rest of it as it is. The draws
            // of a step thus depend on its own number, and the same number draws the same values
            // wherever it stands in the list.
            static_cast<Dice&>(mDice) = Dice(steps[step]);
            mDice.BeginStep();
            (this->*mDice.Pick(kActs))();
            LookAnew();
        }
        return mFault;
    }

private:
    static std::string Letter(Dice& dice)
    {
        return dice.OneIn(2) ? RandomRtf(dice.NextSeed()).Document() : MakeText(TextKind::Letter, dice);
    }
    static int16_t Length(Dice& dice, int most)
    {
        return static_cast<int16_t>(dice.UpTo(dice.OneIn(4) ? 34 : most)); // a quarter is tiny
    }

    void Tell(const std::string& line) const { mTell(line); }
    C_BaseRteEditCtrl& Editor() { return mRun.Find<C_Feme_RTFEdit>(kLetter).GetEditor(); }
    // Reaches five pixels past each side: for an area 100 wide, x goes from -5 to 105. An empty
    // area still leaves a valid range, from -5 to 5.
    POINT Somewhere()
    {
        const CRect area = Editor().ClientRect();
        return OnScreen(Editor().m_hWnd, {mDice.Between(-5, area.Width() + 5), mDice.Between(-5, area.Height() + 5)});
    }

    void Type()
    {
        Tell("types");
        for (int count = mDice.Between(1, 8); count > 0; --count)
            Screen().Type(mDice.Pick(std::initializer_list<const char16_t*>{u"order ", u"of last week ", u"\r", u"a"}));
    }
    void Press()
    {
        const int key =
            mDice.Pick(std::initializer_list<int>{VK_BACK, VK_DELETE, VK_TAB, VK_HOME, VK_END, VK_UP, VK_DOWN, VK_LEFT,
                                                  VK_RIGHT, VK_PRIOR, VK_NEXT, VK_RETURN});
        const int held = mDice.Pick(std::initializer_list<int>{0, VK_CONTROL, VK_SHIFT});
        Tell("key " + std::to_string(key) + " with " + std::to_string(held));
        held ? Screen().Key(key, {held}) : Screen().Key(key);
    }
    void Undo()
    {
        const int key = mDice.OneIn(3) ? 'Y' : 'Z';
        Tell(key == 'Y' ? "does again" : "undoes");
        for (int count = mDice.Between(1, 6); count > 0; --count)
            Screen().Key(key, {VK_CONTROL});
    }
    void Paste()
    {
        Tell("pastes");
        const std::string text =
            mDice.OneIn(2) ? RandomRtf(mDice.NextSeed()).Part() : MakeText(TextKind::Letter, mDice);
        // The editor finds the text under the registered format name, which must be spelled
        // exactly so. The span covers the characters without the terminating zero.
        SetClipboard(
            {{RegisterClipboardFormat(u"Rich Text Format"), GlobalFromBytes(std::as_bytes(std::span(text))), {}}});
        Screen().Key('V', {VK_CONTROL});
    }
    void Click()
    {
        Tell("clicks");
        mDice.OneIn(3) ? Screen().DoubleClick(Somewhere()) : Screen().Click(Somewhere());
    }
    void TurnWheel()
    {
        const bool zooms = mDice.OneIn(2);
        Tell(zooms ? "zooms" : "scrolls");
        Screen().Move(Somewhere());
        if (zooms)
            Screen().HoldKey(VK_CONTROL);
        // Ctrl is let go after plain scrolling too, where it was not held; after zooming it would
        // otherwise stay down for the next acts.
        Screen().Wheel(mDice.Between(-4, 4)).LetKeyGo(VK_CONTROL);
    }
    void Drag()
    {
        Tell("drags");
        Screen().Drag(Somewhere(), Somewhere());
    }
    void Enlarge()
    {
        const int32_t size = mDice.Between(100, 1200);
        Tell("letters of size " + std::to_string(size));
        Editor().GetEngine().ChangeCharacterFormat([size](S_CharacterFormat& format) { format.size = size; });
    }
    void Resize()
    {
        const int width = Length(mDice, 700), height = Length(mDice, 500);
        Tell("size " + std::to_string(width) + " x " + std::to_string(height));
        // The size comes from the server as an update of form 100, not from the window, so it
        // takes the way of a real change. The corner stays at 5, 5.
        mRun.Take(sample::Update(100).Place(kLetter, 5, 5, width, height));
    }
    void Replace()
    {
        Tell("another letter");
        mRun.Take(sample::Update(100).Set(kLetter, RichText::Value(Letter(mDice))));
    }
    void ChangeView()
    {
        const uint32_t command =
            mDice.Pick(std::initializer_list<uint32_t>{kRteWebLayout, kRtePageLayout, kEditorNormalView});
        Tell("view " + std::to_string(command));
        Editor().ExecuteCommand(command);
    }

    void Preview()
    {
        // A hidden preview is always opened. An open one stays in one of three cases and then just
        // gets another zoom; otherwise it is closed.
        const bool shows = !Editor().IsPreviewShown() || mDice.OneIn(3);
        const int32_t zoom = mDice.Pick(
            std::initializer_list<int32_t>{C_BaseRteEditCtrl::kWholePage, C_BaseRteEditCtrl::kPageWidth, 50, 150});
        Tell(shows ? "preview " + std::to_string(zoom) : "no preview");
        Editor().ShowPreview(shows);
        if (shows)
            Editor().SetPreviewZoom(zoom);
    }

    // Lays the letter out anew, which must change nothing.
    void LookAnew()
    {
        // The client area is part of the description because a scroll bar that comes or goes
        // changes the width for the lines, even where the height of the text happens to stay
        // equal.
        const auto Describe = [&] {
            C_BaseRteEditCtrl& editor = Editor();
            const CRect area = editor.ClientRect();
            return std::to_string(editor.GetEngine().GetLayout().GetHeight()) + " high in " +
                   std::to_string(area.Width()) + " x " + std::to_string(area.Height());
        };
        const std::string before = Describe();
        Editor().RunCommand(kRteRefresh);
        // A fault reads, for example, "the letter was 480 high in 600 x 400, and laid out anew it
        // is 500 high in 600 x 400". Setting it makes Play stop.
        if (const std::string now = Describe(); now != before)
            mFault = "the letter was " + before + ", and laid out anew it is " + now;
    }

    // An act that stands twice is drawn twice as often: typing, keys and resizing have two of the
    // 15 entries each, the others one.
    static constexpr void (LetterDesk::*kActs[])() = {
        &LetterDesk::Type,       &LetterDesk::Type,      &LetterDesk::Press,  &LetterDesk::Press,
        &LetterDesk::Undo,       &LetterDesk::Paste,     &LetterDesk::Click,  &LetterDesk::Drag,
        &LetterDesk::Enlarge,    &LetterDesk::Resize,    &LetterDesk::Resize, &LetterDesk::Replace,
        &LetterDesk::ChangeView, &LetterDesk::TurnWheel, &LetterDesk::Preview};

    sample::Element FirstLetter()
    {
        using sample::RichText;
        RichText text(kLetter, Letter(mDice), mDice.OneIn(8));
        for (const auto look : {RichText::kScrollsAcross, RichText::kBreaksPages, RichText::kToolbar, RichText::kRuler})
            if (mDice.OneIn(3))
                text.With(look);
        if (mDice.OneIn(4)) // as high as its text, within limits
            text.Anchored({.right = mDice.OneIn(2) ? sample::Anchor::FitsContent : sample::Anchor::Stays,
                           .bottom = sample::Anchor::FitsContent,
                           .minimumWidth = Length(mDice, 100),
                           .maximumWidth = 700,
                           .maximumHeight = Length(mDice, 500)});
        return text.At(5, 5, Length(mDice, 700), Length(mDice, 500));
    }
    using RichText = sample::RichText;

    const game::Teller mTell;
    // The order of these members matters: FirstLetter draws from mDice while mServer is being
    // built, and mRun needs the finished server. Moving mDice below them would draw from dice that
    // don't exist yet.
    RandomHand mDice;
    const TestStage mStage{true};
    const sample::Server mServer{
        sample::Commands().Show(sample::Form(100, "Letter").Size(800, 600).Add(FirstLetter()))};
    ClientRun mRun{mServer, 900, 700};
    std::string mFault;
};

// The games are played in copies of this process. A copy can't draw texts if this one has done so before, as some
// versions of the text library wait there for a thread that is not copied. So a fresh process plays them.
TEST(LetterPlay, NeverEndsTheClient)
{
    // Without LETTERS this process only starts its own program again with the variable set. The
    // new process comes past this branch and plays, so the test doesn't start itself endlessly.
    if (!std::getenv("LETTERS")) {
        const std::string program = std::filesystem::read_symlink("/proc/self/exe");
        // A crash of the new process and a failed check both give a status other than 0, so this
        // one line reports either. The quotes keep a path with blanks in one piece.
        EXPECT_EQ(std::system(("LETTERS=1-60 '" + program + "' --gtest_filter=LetterPlay.*").c_str()), 0);
        return;
    }
    // Each game gets a desk of its own, with server and client, so no game sees what an earlier
    // one left behind.
    game::PlaySeeds("LETTERS", "1-60", 25, [](uint32_t seed, const game::Steps& steps, const game::Teller& tell) {
        return LetterDesk(seed, tell).Play(steps);
    });
}

} // namespace
} // namespace client
