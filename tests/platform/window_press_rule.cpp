#include "platform/window/press_rule.h"

#include <gtest/gtest.h>

#include <string>
#include <utility>
#include <vector>

namespace platform {

// What gets the keys has changed at 1000 ms. The user presses something before that, just after it, or when he has had
// time to see it.
TEST(PressRule, CountsWhatTheUserCanHaveMeant)
{
    constexpr struct
    {
        News::Kind news;
        Press::Kind kind;
        bool before, after, later;
    } cases[] = {
        {News::None, Press::Text, true, true, true},
        {News::Return, Press::Text, true, true, true},
        {News::Return, Press::Other, true, true, true},
        {News::Return, Press::Enter, false, true, true}, // he repeats it when nothing happens at once
        {News::Return, Press::Escape, false, true, true},
        {News::Opening, Press::Text, true, true, true},
        {News::Opening, Press::Other, false, true, true},
        {News::Opening, Press::Enter, false, true, true},
        {News::Question, Press::Text, false, false, true},
        {News::Question, Press::Enter, false, true, true},
        {News::Surprise, Press::Text, false, false, true},
        {News::Surprise, Press::Enter, false, false, true},
        {News::Surprise, Press::Button, true, true, true}, // it names its target
    };
    for (const auto& [news, kind, before, after, later] : cases) {
        UserView view;
        view.OnNews(news, 1000, 1000 + kReaction);
        const auto counts = [&, kind = kind](uint64_t time) { return Counts({kind, time}, view); };
        EXPECT_EQ(counts(900), before) << news << ' ' << kind;
        EXPECT_EQ(counts(1100), after) << news << ' ' << kind;
        EXPECT_EQ(counts(1300), later) << news << ' ' << kind;
    }
}

// The user presses keys and buttons, and the program is busy in between. The outcome has a letter for each press, and a
// capital one for each that counts.
class Story
{
public:
    Story& Type(uint64_t pause) { return Do(pause, 't', {Press::Text}); }
    Story& Enter(uint64_t pause) { return Do(pause, 'e', {Press::Enter}); }
    Story& Tab(uint64_t pause) { return Do(pause, 'k', {Press::Other}); }
    Story& Click(uint64_t pause) { return Do(pause, 'c', {Press::Button}); }
    Story& ClickWhatIsGone(uint64_t pause) { return Do(pause, 'g', {Press::Button, 0, false}); }

    // The last press was a command, and the program is busy with it.
    Story& Command()
    {
        view.OnCommand(mNow);
        return Wait();
    }
    Story& Wait()
    {
        mbIsBusy = true;
        return *this;
    }
    Story& Learn(uint64_t pause, News::Kind news, News::Kind more = News::None)
    {
        mNow += pause;
        for (const News::Kind what : {news, more})
            view.OnNews(what, mNow, mNow + kReaction);
        mbIsBusy = false;
        for (const auto& [letter, press] : std::exchange(mWaiting, {}))
            Judge(letter, press);
        return *this;
    }
    Story& TypeInVain(uint64_t pause)
    {
        Type(pause);
        view.OnTextInVain(mNow);
        return *this;
    }

    std::string outcome;
    UserView view;

private:
    Story& Do(uint64_t pause, char letter, Press press)
    {
        press.time = mNow += pause;
        if (press.kind == Press::Text)
            view.lastTyped = mNow;
        if (mbIsBusy)
            mWaiting.emplace_back(letter, press);
        else
            Judge(letter, press);
        return *this;
    }

    void Judge(char letter, const Press& press)
    {
        const bool counts = Counts(press, view);
        if (counts)
            view.OnTaken(press);
        else
            view.OnDropped(press, mNow);
        outcome += static_cast<char>(counts ? letter - 'a' + 'A' : letter);
    }

    uint64_t mNow = 10'000;
    bool mbIsBusy = false;
    std::vector<std::pair<char, Press>> mWaiting;
};

TEST(PressRule, LosesOnlyWhatBelongsTogether)
{
    const struct
    {
        const char* what;
        Story story;
        const char* outcome;
    } cases[] = {
        {"the text for a field that is gone", Story().ClickWhatIsGone(0).Type(400).Type(400).Type(600), "gttT"},
        {"another click", Story().ClickWhatIsGone(0).Click(100).Type(100), "gCT"},
        {"a click that would save a form without the text", Story().ClickWhatIsGone(0).Type(300).Click(300).Click(600),
         "gtcC"},
        {"text at a button", Story().TypeInVain(0).Type(200).Enter(200).Tab(200).Type(200), "TteKT"},
        {"a click after text at a button", Story().TypeInVain(0).Type(200).Click(200), "TtC"},
        {"text typed ahead", Story().Click(0).Command().Type(200).Tab(200).Type(200).Learn(50, News::Opening), "CTKT"},
        {"a Tab typed ahead, and what follows it",
         Story().Click(0).Command().Tab(200).Type(200).Learn(50, News::Opening).Type(200), "Cktt"},
        {"Enter pressed again", Story().Enter(0).Command().Enter(200).Type(200).Learn(50, News::Return), "Eet"},
        {"text for a field whose neighbour is refused",
         Story().Tab(0).Wait().Type(200).Learn(50, News::Surprise).Type(150).Type(600), "KttT"},
        {"text of a slow typist", Story().Type(0).Learn(10, News::Surprise).Type(450).Type(450), "Ttt"},
        {"an answer typed by mistake, and what follows it",
         Story().Learn(0, News::Surprise).Type(400).Command().Type(100).Learn(50, News::Surprise), "Tt"},
        {"text for a field that he has clicked meanwhile",
         Story().Tab(0).Wait().Click(100).Type(200).Learn(50, News::Surprise), "KCT"},
        {"text that a menu would take", Story().Click(0).Wait().Click(100).Type(200).Learn(50, News::Question), "CCt"},
        {"text that a menu would take, which comes unasked",
         Story().Click(0).Wait().Click(100).Type(200).Learn(0, News::Surprise, News::Question), "CCt"},
        {"all clicks that waited with the one that is dropped",
         Story().Click(0).Wait().ClickWhatIsGone(100).Click(200).Learn(50, News::None).Click(100), "CgcC"},
    };
    for (const auto& [what, story, outcome] : cases)
        EXPECT_EQ(story.outcome, outcome) << what;
}

} // namespace platform
