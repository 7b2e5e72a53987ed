// Handles keys: their codes, the text that they type, and input methods.
#pragma once

#include "platform/display/display.h"
#include "platform/display/x11/composer.h"
#include "platform/display/x11/managed_value.h"
#include "platform/display/x11/server.h"

#include <array>
#include <optional>
#include <unordered_map>

namespace platform::x11 {

class Keyboard
{
public:
    explicit Keyboard(Server& server);
    ~Keyboard();
    Keyboard(const Keyboard&) = delete;
    Keyboard& operator=(const Keyboard&) = delete;

    // Opening the input method takes longer than showing a form, so it is done a while after the focus has come, and at
    // the latest before the first key is handled. Returns when to call this again.
    std::optional<RealTime> GetReady(RealTime now);
    void GetReady();

    // Handles key events that the input method has not used.
    void Handle(XKeyEvent& event, DisplayListener& listener);
    void GainFocus(Window window, DisplayListener& listener);
    void LoseFocus(Window window);
    void ReleaseAll(DisplayListener& listener); // for when the releases will not be reported any more
    // The window manager uses the keys that are pressed, for example to move a window with Alt and the mouse.
    void NoteGrab() { mIsGrabbed = true; }
    // Reports the keys that were released while a window manager had the keyboard.
    void CatchUp(DisplayListener& listener);
    void Forget(Window window);
    // Call this before an input method gets the press of a key. The caret says where it shows its list of choices.
    void Prepare(const XKeyEvent& press, POINT caret, DisplayListener& listener);
    // What the user presses after a key waits until the input method has returned that key. Returns false as long as it
    // must wait. At the end, a composition that has begun is typed where it was begun.
    bool FinishText(RealTime now, DisplayListener& listener);
    void NoteGiven(); // the input method has got the press of a key

private:
    uint8_t KeyOf(const XKeyEvent& event, KeySym typed) const;
    bool HasLatinLetters(unsigned layout) const;
    std::u16string ReadMethodText(XKeyEvent& event);
    void Handle(XKeyEvent& event, const std::u16string& methodText, DisplayListener& listener);
    bool Ask(const std::function<void()>& question, DisplayListener& listener);
    void ReportLocks(unsigned modifiers, DisplayListener& listener);
    void Release(uint8_t key, bool unseen, DisplayListener& listener);
    void OpenMethod();
    void CloseMethod();
    XIC ContextOf(Window window);

    Server& mServer;
    Composer mComposer;
    XIM mMethod = nullptr;
    bool mAwaitsMethod = false;      // the user's input method is not running yet
    std::optional<POINT> mListPlace; // as it was set in the current context
    Time mLastPress = 0;
    int mAway = 0;      // the presses that the input method has got and not returned
    RealTime mLastMove; // when it last got or returned one
    Window mFocus = None;
    std::optional<RealTime> mMethodDue;
    std::unordered_map<Window, XIC> mContexts;
    // Virtual key by keycode: a release reports the same key as the press, even if the layout has changed.
    std::array<uint8_t, 256> mDown{};
    unsigned mNumLock = 0;    // modifier mask
    unsigned mThirdLevel = 0; // modifier mask of AltGr
    bool mIsGrabbed = false;  // the desktop or an input method has used a key since the last one that was reported
    bool mIsCapsOn = false;   // as last reported to the listener
    bool mIsNumOn = false;
};

} // namespace platform::x11
