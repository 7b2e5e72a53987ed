#include "platform/window/press_rule.h"

#include <algorithm>

namespace platform {

namespace {

constexpr uint8_t kAll = 0xFF;
constexpr uint8_t kNoText = kAll & ~(Press::Text | Press::Enter);
constexpr uint8_t kNoCommand = kAll & ~(Press::Click | Press::Command | Press::Enter);

constexpr struct
{
    News::Kind what;
    // The presses that the user can have meant for what has come:
    uint8_t before;   // made before it came
    uint8_t unseen;   // made after that, but before he can have seen it
    uint8_t settling; // with these he shows that he knows it
    // He sees it so long after it is shown, but not while he goes on after his last press.
    uint64_t reaction;
    uint64_t pause;
} kRules[] = {
    // He repeats Enter and Escape when nothing happens at once.
    {News::Return, kAll & ~(Press::Enter | Press::Escape), kAll, kAll, kReaction, 0},
    // With other keys than those of a text he means what he sees.
    {News::Opening, Press::Mouse | Press::Text, kAll, kAll, kReaction, 0},
    // Who knows a question may press Enter at once.
    {News::Question, Press::Mouse, kAll & ~Press::Text, kAll & ~Press::Mouse, kReaction, kTypingPause},
    {News::Surprise, Press::Mouse, Press::Mouse, kAll, kReaction, kTypingPause},
    {News::VainText, kNoText, kNoText, kAll, 0, kTypingPause},
    {News::LostText, 0, 0, kAll, 0, kTypingPause}, // a click might send away a form that lacks the text
    {News::LostClick, Press::Mouse, Press::Mouse, kAll, 0, kLookingUp},
    {News::LostChoice, kNoCommand, kNoCommand, 0, kLookingUp, 0},
};
static_assert(std::size(kRules) == News::Count);

bool Forbids(int what, const Press& press, const UserView& view)
{
    const News& news = view.news[what];
    return press.time < news.seen &&
           press.kinds & ~(press.time <= news.came ? kRules[what].before : kRules[what].unseen);
}

} // namespace

bool Counts(const Press& press, const UserView& view)
{
    bool counts = press.isThere;
    for (int what = 0; what < News::Count; ++what)
        counts &= !Forbids(what, press, view);
    return counts;
}

void UserView::OnTaken(const Press& press)
{
    if (press.kinds)
        last = press;
    for (int what = 0; what < News::Count; ++what) {
        if (press.kinds & kRules[what].settling)
            news[what].seen = 0;
    }
}

void UserView::OnDropped(const Press& press, uint64_t now)
{
    if (!press.kinds)
        return;
    News::Kind lost = Forbids(News::VainText, press, *this) ? News::VainText : News::LostText;
    if (press.kinds & Press::Mouse) // a command that is dropped does not make him wait for another second
        lost = Forbids(News::LostChoice, press, *this) ? News::LostClick : News::LostChoice;
    last = press;
    OnNews(lost, now, now);
}

void UserView::OnNews(News::Kind what, uint64_t now, uint64_t shown)
{
    // A question may come after a command, and then he does not go on with a text.
    const uint64_t pause = what == News::Question && !(last.kinds & Press::Text) ? 0 : kRules[what].pause;
    const uint64_t seen = std::max(shown + kRules[what].reaction, last.time + pause);
    news[what] = {now, std::max(news[what].seen, seen)};
    if (what == News::LostChoice)
        OnNews(News::LostClick, now, shown);
}

void UserView::OnAnswer(uint64_t now)
{
    if (news[News::LostClick].seen)
        OnNews(News::LostChoice, now, now);
}

bool UserView::Awaits(uint64_t command) const
{
    // Whoever answers a surprise at once was typing something else.
    return command >= last.time && command >= news[News::Surprise].came + kLookingUp;
}

} // namespace platform
