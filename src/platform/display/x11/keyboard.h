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

    // Opening the input method takes longer than showing a form. It is done a while after the focus has come, and at the
    // latest before the first key is pressed. Answers when to call again.
    std::optional<RealTime> GetReady(RealTime now);
    void GetReady();

    // Of events that the input method has let through.
    void Handle(XKeyEvent& event, DisplayListener& listener);
    void GainFocus(Window window, DisplayListener& listener);
    void LoseFocus(Window window);
    void ReleaseAll(DisplayListener& listener); // nobody will tell us of the releases
    // Of the keys that came up while a window manager had the keyboard.
    void CatchUp(DisplayListener& listener);
    void Forget(Window window);

private:
    struct Keys // the one of a key; the key for third characters counts as Ctrl and Alt
    {
        uint8_t first = 0;
        uint8_t second = 0;
        bool Has(int key) const { return key && (first == key || second == key); }
    };
    Keys KeysOf(XKeyEvent& event);
    std::u16string TextOf(XKeyEvent& event);
    void TellLocks(unsigned modifiers, DisplayListener& listener);
    void Release(const Keys& keys, bool unseen, DisplayListener& listener);
    void OpenMethod();
    XIC ContextOf(Window window);

    Server& mServer;
    XIM mMethod = nullptr;
    Window mFocus = None;
    std::optional<RealTime> mMethodDue;
    std::unordered_map<Window, XIC> mContexts;
    std::array<Keys, 256> mDown{}; // by code; a key is released as what it was pressed
    unsigned mNumLock = 0;         // the modifier
    bool mIsCapsOn = false;        // as the listener knows it
    bool mIsNumOn = false;
};

} // namespace platform::x11
