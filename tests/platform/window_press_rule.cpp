/*
 * Checks the rule by which a key or click counts or is dropped, depending on what the user can
 * have seen when he pressed it. The first test gives a UserView one piece of news and asks Counts
 * about presses at fixed times around it. The second plays whole sequences through Story, which
 * hands each verdict back to the view, so that one dropped press can take the following ones with
 * it. Presses made while the program is busy wait there and are judged in their order once the
 * answer has come, though by the time at which they were made. The last test asks the view itself
 * whether the user awaits something.
 */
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
        uint8_t kinds;
        // The expected verdicts for presses at 900, 1100 and 1300 ms, with the news at 1000.
        bool before, after, later;
    } cases[] = {
        {News::Return, Press::Text, true, true, true},
        {News::Return, Press::Command, true, true, true},
        {News::Return, Press::Enter, false, true, true}, // he repeats it when nothing happens at once
        {News::Return, Press::Escape, false, true, true},
        {News::Opening, Press::Text, true, true, true},
        {News::Opening, Press::Text | Press::Command, false, false, true}, // it would press a button there
        {News::Opening, Press::Command, false, false, true},
        {News::Opening, Press::Enter, false, false, true},
        {News::Question, Press::Text, false, false, true},
        {News::Question, Press::Enter, false, true, true},
        {News::Surprise, Press::Text, false, false, true},
        {News::Surprise, Press::Enter, false, false, true},
        {News::Surprise, Press::Click, true, true, true},  // it names its target
        {News::LostPress, Press::Click, true, true, true}, // such as in a dialog, after a click beside it
        {News::LostChoice, Press::Choice, true, true, true},
        {News::LostChoice, Press::Click, false, false, false}, // something else is chosen
    };
    for (const auto& [news, kinds, before, after, later] : cases) {
        // Each case has a view of its own, as a view remembers its news.
        UserView view;
        view.OnNews(news, 1000, 1000);
        // Lambdas could not capture structured bindings before C++20, hence the copy of kinds.
        const auto counts = [&, kinds = kinds](uint64_t time) { return Counts({kinds, time}, view); };
        // The braces turn the uint8_t into an int, which would otherwise be printed as a
        // character.
        EXPECT_EQ(counts(900), before) << news << ' ' << int{kinds};
        EXPECT_EQ(counts(1100), after) << news << ' ' << int{kinds};
        EXPECT_EQ(counts(1300), later) << news << ' ' << int{kinds};
    }
}

// The user presses keys and buttons, and the program is busy in between. The outcome has a letter for each press, and a
// capital one for each that counts.
class Story
{
public:
    // Each pause counts from the step before, not from the start. All steps return the story, so
    // that they can be chained.
    Story& Type(uint64_t pause) { return Do(pause, 't', {Press::Text}); }
    Story& Enter(uint64_t pause) { return Do(pause, 'e', {Press::Enter}); }
    Story& Tab(uint64_t pause) { return Do(pause, 'k', {Press::Command}); }
    Story& Choose(uint64_t pause) { return Do(pause, 'r', {Press::Choice}); }
    // The false marks the choice as one of something gone. The 0 is only a place for the time,
    // which Do fills in.
    Story& ChooseWhatIsGone(uint64_t pause) { return Do(pause, 'g', {Press::Choice, 0, false}); }
    Story& Click(uint64_t pause) { return Do(pause, 'c', {Press::Click}); }

    // Takes no time itself. It only makes the following presses wait for Answer or Learn.
    Story& Wait()
    {
        mbIsBusy = true;
        return *this;
    }
    // The view hears of more before news, both for the same moment, and only then are the waiting
    // presses judged.
    Story& Learn(uint64_t pause, News::Kind news, News::Kind more)
    {
        view.OnNews(more, mNow + pause, mNow + pause);
        return Learn(pause, news);
    }
    Story& Learn(uint64_t pause, News::Kind news)
    {
        // The clock moves on only in Answer, so the pause is added here. The news has to reach the
        // view before Answer judges what was typed ahead.
        view.OnNews(news, mNow + pause, mNow + pause);
        return Answer(pause);
    }
    Story& Answer(uint64_t pause)
    {
        mNow += pause;
        view.OnAnswer(mNow);
        mbIsBusy = false;
        // The exchange empties the list before the first verdict, so that nothing in it is judged
        // twice.
        for (const auto& [letter, press] : std::exchange(mWaiting, {}))
            Judge(letter, press);
        return *this;
    }
    // The text is judged first, and the news that it was in vain has the same time. It thus
    // affects only what follows.
    Story& TypeInVain(uint64_t pause)
    {
        Type(pause);
        view.OnNews(News::VainText, mNow, mNow);
        return *this;
    }

    std::string outcome;
    UserView view;

private:
    Story& Do(uint64_t pause, char letter, Press press)
    {
        // Fixed at the moment of the press, even if the verdict comes later. In
        // Click(0).Wait().Type(200).Learn(50, ...) the text has the time 10200 and is judged at
        // 10250.
        press.time = mNow += pause;
        if (mbIsBusy)
            mWaiting.emplace_back(letter, press);
        else
            Judge(letter, press);
        return *this;
    }

    void Judge(char letter, const Press& press)
    {
        // The view must learn the verdict before the next press is judged, since that may depend
        // on it.
        const bool counts = Counts(press, view);
        if (counts)
            view.OnTaken(press);
        else
            view.OnDropped(press, mNow);
        // Turns a small letter into its capital: 't' - 'a' + 'A' is 'T'.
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
        // Shown when a case fails. The chains yield references, so the table keeps copies of the
        // finished stories.
        const char* what;
        Story story;
        const char* outcome;
    } cases[] = {
        {"the text for a field that is gone", Story().ChooseWhatIsGone(0).Type(400).Type(400).Type(600), "gttT"},
        {"another choice", Story().ChooseWhatIsGone(0).Choose(100).Type(100), "gRT"},
        {"a command for a row that is not chosen", Story().ChooseWhatIsGone(0).Click(900).Click(200), "gcC"},
        {"a command, before he can have seen this after the answer",
         Story().Choose(0).Wait().ChooseWhatIsGone(100).Answer(0).Wait().Answer(2000).Click(900).Click(200), "RgcC"},
        {"a click that would save a form without the text",
         Story().ChooseWhatIsGone(0).Type(300).Choose(300).Choose(600), "gtrR"},
        {"text at a button", Story().TypeInVain(0).Type(200).Enter(200).Tab(200).Type(200), "TteKT"},
        {"a click after text at a button", Story().TypeInVain(0).Type(200).Click(200), "TtC"},
        {"text typed ahead", Story().Click(0).Wait().Type(200).Tab(200).Type(200).Learn(50, News::Opening), "CTKT"},
        {"a Tab typed ahead, and what follows it",
         Story().Click(0).Wait().Tab(200).Type(200).Learn(50, News::Opening).Type(200), "Cktt"},
        {"another choice after a key that is dropped",
         Story().Click(0).Wait().Tab(200).Learn(50, News::Opening).Choose(100).Type(100), "CkRT"},
        {"Enter pressed again", Story().Enter(0).Wait().Enter(200).Type(200).Learn(50, News::Return), "Eet"},
        {"text for a field whose neighbour is refused",
         Story().Tab(0).Wait().Type(200).Learn(50, News::Surprise).Type(150).Type(600), "KttT"},
        {"text of a slow typist", Story().Type(0).Learn(10, News::Surprise).Type(450).Type(450), "Ttt"},
        {"text for a field that he has clicked meanwhile",
         Story().Tab(0).Wait().Choose(100).Type(200).Learn(50, News::Surprise), "KRT"},
        {"text that a menu would take", Story().Click(0).Wait().Click(100).Type(200).Learn(50, News::Question), "CCt"},
        {"text long after a menu", Story().Learn(0, News::Question).Click(100).Choose(2000).Type(600), "CRT"},
        {"text that a menu would take, which comes unasked",
         Story().Click(0).Wait().Click(100).Type(200).Learn(0, News::Surprise, News::Question), "CCt"},
    };
    // In the first case the lost choice is at 10000 and the text at 10400, 10800 and 11400. The
    // first two follow 400 ms after something dropped and are lost too; the last, after 600 ms,
    // counts: "gttT".
    for (const auto& [what, story, outcome] : cases)
        EXPECT_EQ(story.outcome, outcome) << what;
}

// Whoever answers a surprise at once was typing something else.
TEST(PressRule, AwaitsSomethingOnlyAfterACommand)
{
    UserView view;
    EXPECT_FALSE(view.Awaits(0)) << "he gave none";
    view.OnTaken({Press::Click, 5000});
    EXPECT_TRUE(view.Awaits(5001));
    // Pressed at 5500 but dropped at 6000. Even a dropped press shows that he no longer waits for
    // the outcome of his click.
    view.OnDropped({Press::Text, 5500}, 6000);
    EXPECT_FALSE(view.Awaits(5001)) << "he went on with something else";
    // Without a command the surprise itself must first be seen: 400 ms after it are too few, 1000
    // are enough.
    view.OnNews(News::Surprise, 7000, 7000);
    EXPECT_FALSE(view.Awaits(7400));
    EXPECT_TRUE(view.Awaits(8000));
}

} // namespace platform
