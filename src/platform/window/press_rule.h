// The rule by which a press of a key or button counts when its turn comes. The program may have been busy
// since the press, and what the user saw then may have changed. The rule knows neither windows nor a clock, so a table
// of cases tests it. All times are in milliseconds.
#pragma once

#include <cstdint>

namespace platform {

constexpr uint64_t kReaction = 300;    // nobody notices a change, and presses something else, in a shorter time
constexpr uint64_t kTypingPause = 500; // a user who goes on typing makes shorter pauses
constexpr uint64_t kLookingUp = 1000;  // the hand's way from the mouse to the keyboard, with a look at the screen

struct Press
{
    enum Kind : uint8_t {
        Text = 1, // also Backspace
        Enter = 2,
        Escape = 4,
        Shift = 8,  // also the other keys that do nothing by themselves
        Other = 16, // such as Tab, Delete and Ctrl+S
        Button = 32 // of the mouse
    } kind = Text;
    uint64_t time = 0;
    bool isThere = true; // for buttons: what the user saw under the mouse is still there
};

// What has happened to the window or field that gets the keys. Several of these can come together.
struct News
{
    enum Kind : uint8_t {
        None = 0,
        Return = 1,   // the user's command has led to a window or field that he knows
        Opening = 2,  // his command has opened something new
        Question = 4, // a question or a menu has opened, or the row that got the keys is gone
        Surprise = 8  // he has not asked for what has come, or the server has refused what he left
    };
};

// What the user knows, and what he cannot know yet.
struct UserView
{
    bool hasAsked = false;  // his last press gave a command, so he expects something
    uint64_t lastTyped = 0; // the time of his last key that belongs to a text

    uint8_t news = News::None;
    uint64_t newsTime = 0;
    uint64_t newsSeen = 0; // from then on he can have seen them
    uint64_t lastSurprise = 0;

    // After a press was dropped, he still believes until these times that it counted.
    uint64_t keysLostUntil = 0;
    uint64_t clicksLostUntil = 0;
    bool isOnlyTextLost = false;

    void OnTaken(const Press& press); // a window gets the press
    // The user needs the pause to see that something is missing.
    void OnDropped(const Press& press, uint64_t now, uint64_t pause = kTypingPause);
    void OnCommand(uint64_t now);      // the press that was taken last gave a command
    void OnTextInVain(uint64_t typed); // the window that got the text can take none
    void OnNews(News::Kind what, uint64_t now, uint64_t seen);
};

// Returns whether a window gets the press. Otherwise it is dropped.
bool Counts(const Press& press, const UserView& view);

} // namespace platform
