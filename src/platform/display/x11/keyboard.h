// Keys: their numbers, the text that they type, and input methods.
#pragma once

#include "platform/display/display.h"
#include "platform/display/x11/server.h"
#include "platform/display/x11/wish.h"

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

    // Opening the input method takes longer than showing a form. It is done a while after the focus has come, and at
    // the latest before the first key is pressed. Answers when to call again.
    std::optional<RealTime> GetReady(RealTime now);
    void GetReady();

    // Of events that the input method has let through.
    void Handle(XKeyEvent& event, DisplayListener& listener);
    void GainFocus(Window window, DisplayListener& listener);
    void LoseFocus(Window window);
    void ReleaseAll(DisplayListener& listener); // nobody will tell us of the releases
    // The window manager does something with the keys that are held down: Alt and the mouse move a window, say.
    void NoteGrab() { mIsGrabbed = true; }
    // Of the keys that came up while a window manager had the keyboard.
    void CatchUp(DisplayListener& listener);
    void Forget(Window window);
    // What an input method offers to choose from is shown there, in that window.
    void PlaceLists(Window window, POINT caret);
    // The user goes on elsewhere, and what he has begun stays where it was.
    void FinishText(DisplayListener& listener);

private:
    uint8_t KeyOf(XKeyEvent& event);
    bool HasLatinLetters(unsigned layout) const;
    std::u16string TextOf(XKeyEvent& event);
    void TellLocks(unsigned modifiers, DisplayListener& listener);
    void Release(uint8_t key, bool unseen, DisplayListener& listener);
    void OpenMethod();
    void CloseMethod();
    XIC ContextOf(Window window);

    Server& mServer;
    XIM mMethod = nullptr;
    bool mAwaitsMethod = false; // the user's own one does not run
    std::optional<POINT> mListPlace; // as the context in use knows it
    Window mFocus = None;
    std::optional<RealTime> mMethodDue;
    std::unordered_map<Window, XIC> mContexts;
    std::array<uint8_t, 256> mDown{}; // by code; a key is released as what it was pressed
    unsigned mNumLock = 0;            // the modifiers
    unsigned mThirdLevel = 0;
    bool mIsGrabbed = false; // since the last key was pressed
    bool mIsCapsOn = false;  // as the listener knows it
    bool mIsNumOn = false;
};

} // namespace platform::x11
