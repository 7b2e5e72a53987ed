#include "platform/window/press_rule.h"

#include <algorithm>

namespace platform {

namespace {

constexpr uint8_t kNone = 0;
constexpr uint8_t kText = Press::Text | Press::Shift;
constexpr uint8_t kAll = 0xFF;

// The keys that the user can have meant for what has come.
constexpr struct
{
    News::Kind news;
    uint8_t before; // pressed before it came
    uint8_t unseen; // pressed after that, but before he can have seen it
} kMeant[] = {
    {News::Return, kAll & ~(Press::Enter | Press::Escape), kAll}, // he repeats these keys when nothing happens at once
    {News::Opening, kText, kAll},                                 // with other keys he means what he sees
    {News::Question, kNone, kAll & ~Press::Text},                 // who knows it may press Enter at once
    {News::Surprise, kNone, kNone},
};

// True when the user believes that the dropped press counted, and goes on.
bool GoesOn(const Press& press, const UserView& view)
{
    if (press.kind == Press::Button)
        return press.time < view.clicksLostUntil;
    // With other keys than those of a text, he shows that he knows where he is.
    const bool isInText = press.kind & (kText | Press::Enter);
    return press.time < view.keysLostUntil && (isInText || !view.isOnlyTextLost);
}

} // namespace

bool Counts(const Press& press, const UserView& view)
{
    if (GoesOn(press, view))
        return false;
    if (press.kind == Press::Button)
        return press.isThere;
    return std::ranges::all_of(kMeant, [&](const auto& rule) {
        const uint8_t meant = press.time <= view.newsTime  ? rule.before
                              : press.time < view.newsSeen ? rule.unseen
                                                           : kAll;
        return !(view.news & rule.news) || press.kind & meant;
    });
}

void UserView::OnTaken(const Press& press)
{
    if (press.kind == Press::Shift)
        return;
    hasAsked = press.kind == Press::Escape;
    keysLostUntil = clicksLostUntil = 0;
    isOnlyTextLost = false;
    // He goes on with what is there. Only a question still waits for him if he has clicked before it opened.
    news &= press.time <= newsTime ? News::Question : News::None;
}

void UserView::OnDropped(const Press& press, uint64_t now, uint64_t pause)
{
    isOnlyTextLost &= GoesOn(press, *this);
    hasAsked = false;
    keysLostUntil = std::max({keysLostUntil, press.time + pause, now + 1});
    if (isOnlyTextLost)
        return;
    // A click names its target. But it must not send away a form that lacks the text typed just before.
    clicksLostUntil = std::max({clicksLostUntil, press.kind == Press::Button ? 0 : press.time + pause, now + 1});
}

// Whoever answers a surprise at once was typing something else.
void UserView::OnCommand(uint64_t now)
{
    hasAsked = now >= lastSurprise + kLookingUp;
}

void UserView::OnTextInVain(uint64_t typed)
{
    keysLostUntil = typed + kTypingPause;
    isOnlyTextLost = true;
}

void UserView::OnNews(News::Kind what, uint64_t now, uint64_t seen)
{
    news |= what;
    newsTime = now;
    newsSeen = seen;
    if (what == News::Surprise)
        lastSurprise = now;
    // Whoever is typing goes on with his text.
    if (what >= News::Question && !hasAsked && now < lastTyped + kTypingPause)
        keysLostUntil = std::max(keysLostUntil, lastTyped + kTypingPause);
}

} // namespace platform
