// The rule by which a press of a key or button counts when its turn comes. The program may have been busy since the
// press, and what the user saw then may have changed. The rule knows neither windows nor a clock, so a table of cases
// tests it. All times are in milliseconds.
#pragma once

#include <array>
#include <cstdint>

namespace platform {

constexpr uint64_t kReaction = 300;    // nobody notices a change, and presses something else, in a shorter time
constexpr uint64_t kTypingPause = 500; // a user who goes on typing makes shorter pauses
constexpr uint64_t kLookingUp = 1000;  // the hand's way from the mouse to the keyboard, with a look at the screen

struct Press
{
    // A key at a button is a command, too. Shift and other keys that do nothing by themselves are none of these.
    enum Kind : uint8_t {
        Text = 1, // also Backspace
        Enter = 2,
        Escape = 4,
        Command = 8, // the other keys, such as Delete, Ctrl+S and Tab
        Choice = 16, // of a row or a field, with the mouse
        Click = 32,  // on anything else, such as a button or a menu
        Mouse = Choice | Click
    };
    uint8_t kinds = 0;
    uint64_t time = 0;
    bool isThere = true; // for the mouse: what the user saw under it is still there
};

// What has happened without the user's knowledge.
struct News
{
    enum Kind : uint8_t {
        // The keys now go to another window or field. Several of these can come together.
        Return,   // the user's command has led to a window or field that he knows
        Opening,  // his command has opened something new
        Question, // a question or a menu has opened, or the row that got the keys is gone
        Surprise, // he has not asked for what has come, or the server has refused what he left
        // A press had no effect, and he goes on as if it had.
        VainText,   // it was text, and the window that got it takes none
        LostText,   // it was text, too
        LostPress,  // it was another key or a click, and he types on where that would have led him
        LostChoice, // his next command, too, is for what it would have chosen
        Count
    };
    uint64_t came = 0;
    uint64_t shown = 0; // 0: he knows it
};

struct UserView
{
    std::array<News, News::Count> news;
    Press last; // the last press that was judged

    void OnTaken(const Press& press); // a window gets the press
    void OnDropped(const Press& press, uint64_t now);
    void OnNews(News::Kind what, uint64_t now, uint64_t shown); // shown: when the screen shows it
    void OnAnswer(uint64_t now); // the program has done what the server sent after the user's last order
    // Whether he expects something from the command that he gave at that time.
    bool Awaits(uint64_t command) const;
};

// Returns whether a window gets the press. Otherwise it is dropped.
bool Counts(const Press& press, const UserView& view);

} // namespace platform
