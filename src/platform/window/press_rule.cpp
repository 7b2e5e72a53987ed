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
    uint8_t before;    // made before it came
    uint8_t unseen;    // made after that, but before he can have seen it
    uint8_t settling;  // with these he shows that he knows it
    uint64_t reaction; // he sees it so long after it is shown
    bool needsPause;   // but not while he goes on after his last press
} kRules[] = {
    // He repeats Enter and Escape when nothing happens at once.
    {News::Return, kAll & ~(Press::Enter | Press::Escape), kAll, kAll, kReaction, false},
    // With other keys than those of a text he means what he sees.
    {News::Opening, Press::Mouse | Press::Text, Press::Mouse | Press::Text, kAll, kReaction, false},
    // Who knows a question may press Enter at once.
    {News::Question, Press::Mouse, kAll & ~Press::Text, kAll & ~Press::Mouse, kReaction, true},
    {News::Surprise, Press::Mouse, Press::Mouse, kAll, kReaction, true},
    {News::VainText, kNoText, kNoText, kAll, 0, true},
    {News::LostText, 0, 0, kAll, 0, true}, // a click might send away a form that lacks the text
    {News::LostPress, Press::Mouse, Press::Mouse, kAll, 0, true},
    {News::LostChoice, kNoCommand, kNoCommand, 0, kLookingUp, false},
};
static_assert(std::size(kRules) == News::Count);

bool IsNews(int what, const Press& press, const UserView& view)
{
    const bool changesHands = view.last.kinds & Press::Mouse && !(press.kinds & Press::Mouse);
    const uint64_t paused = view.last.time + (changesHands ? kLookingUp : kTypingPause);
    const uint64_t shown = view.news[what].shown;
    return shown && press.time < std::max(shown + kRules[what].reaction, kRules[what].needsPause ? paused : 0);
}

bool Forbids(int what, const Press& press, const UserView& view)
{
    const bool isBefore = press.time <= view.news[what].came;
    return press.kinds & ~(isBefore ? kRules[what].before : kRules[what].unseen) && IsNews(what, press, view);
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
    for (int what = 0; what < News::Count; ++what)
        if (press.kinds & kRules[what].settling || !IsNews(what, press, *this))
            news[what].shown = 0;
    if (press.kinds)
        last = press;
}

void UserView::OnDropped(const Press& press, uint64_t now)
{
    if (!press.kinds)
        return;
    const News::Kind lost = Forbids(News::VainText, press, *this)     ? News::VainText
                            : press.kinds & Press::Text               ? News::LostText
                            : Forbids(News::LostChoice, press, *this) ? News::LostPress // he need not wait once more
                                                                      : News::LostChoice;
    last = press;
    OnNews(lost, now, now);
}

void UserView::OnNews(News::Kind what, uint64_t now, uint64_t shown)
{
    news[what] = {now, shown};
    if (what == News::LostChoice)
        news[News::LostPress] = {now, shown};
}

void UserView::OnAnswer(uint64_t now)
{
    if (news[News::LostPress].shown)
        OnNews(News::LostChoice, now, now);
}

bool UserView::Awaits(uint64_t command) const
{
    // Whoever answers a surprise at once was typing something else.
    return command >= last.time && command >= news[News::Surprise].came + kLookingUp;
}

} // namespace platform
