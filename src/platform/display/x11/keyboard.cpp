#include "platform/display/x11/keyboard.h"

#include "platform/display/x11/key_numbers.h"
#include "platform/system/code_pages.h"

#include <X11/XKBlib.h>
#include <X11/keysym.h>

#include <algorithm>
#include <clocale>
#include <cstring>
#include <utility>

namespace platform::x11 {

namespace {

constexpr std::chrono::milliseconds kBeforeMethod{300};

} // namespace

Keyboard::Keyboard(Server& server)
    : mServer(server)
    , mMethodDue(std::chrono::steady_clock::now() + kBeforeMethod)
{
    // Holding a key then gives presses without releases in between.
    XkbSetDetectableAutoRepeat(server.display, True, nullptr);
    mNumLock = XkbKeysymToModifiers(server.display, XK_Num_Lock);
    // Input methods and composed characters come with the person's locale, which must know all characters.
    const char* locale = setlocale(LC_CTYPE, "");
    if (!locale || !std::strcmp(locale, "C") || !std::strcmp(locale, "POSIX"))
        setlocale(LC_CTYPE, "C.UTF-8");
}

Keyboard::~Keyboard()
{
    for (const auto& [window, context] : mContexts)
        XDestroyIC(context);
    if (mMethod)
        XCloseIM(mMethod);
}

// --- Input methods --------------------------------------------------------------------------------------------------

void Keyboard::OpenMethod()
{
    // When the person's own one does not run, Xlib composes characters itself.
    for (const char* modifiers : {"", "@im=none"}) {
        XSetLocaleModifiers(modifiers);
        mMethod = XOpenIM(mServer.display, nullptr, nullptr, nullptr);
        if (mMethod)
            break;
    }
    if (!mMethod)
        return;
    const auto onEnd = [](XIM, XPointer self, XPointer) {
        reinterpret_cast<Keyboard*>(self)->mMethod = nullptr; // and its contexts are gone
        reinterpret_cast<Keyboard*>(self)->mContexts.clear();
    };
    XIMCallback end{reinterpret_cast<XPointer>(this), onEnd};
    XSetIMValues(mMethod, XNDestroyCallback, &end, nullptr);
}

XIC Keyboard::ContextOf(Window window)
{
    if (!mMethod)
        return nullptr;
    XIC& context = mContexts[window];
    if (!context)
        context = XCreateIC(mMethod, XNInputStyle, XIMPreeditNothing | XIMStatusNothing, XNClientWindow, window,
                            XNFocusWindow, window, nullptr);
    return context;
}

std::optional<RealTime> Keyboard::GetReady(RealTime now)
{
    if (mMethodDue && now >= *mMethodDue)
        GetReady();
    return mMethodDue;
}

void Keyboard::GetReady()
{
    if (!mMethodDue)
        return;
    mMethodDue.reset();
    if (!mMethod)
        OpenMethod();
    if (const XIC context = mFocus ? ContextOf(mFocus) : nullptr)
        XSetICFocus(context);
}

void Keyboard::GainFocus(Window window, DisplayListener& listener)
{
    mFocus = window;
    mMethodDue = std::chrono::steady_clock::now() + kBeforeMethod;
    if (mMethod)
        GetReady();
    XkbStateRec state{};
    XkbGetState(mServer.display, XkbUseCoreKbd, &state);
    TellLocks(state.locked_mods, listener);
}

void Keyboard::LoseFocus(Window window)
{
    mFocus = None;
    if (const auto found = mContexts.find(window); found != mContexts.end() && found->second)
        XUnsetICFocus(found->second);
}

void Keyboard::Forget(Window window)
{
    if (mFocus == window)
        mFocus = None;
    const auto found = mContexts.find(window);
    if (found == mContexts.end())
        return;
    if (found->second)
        XDestroyIC(found->second);
    mContexts.erase(found);
}

// --- Keys -----------------------------------------------------------------------------------------------------------

Keyboard::Keys Keyboard::KeysOf(XKeyEvent& event)
{
    // On the number pad the lock decides.
    KeySym typed = NoSymbol;
    char unused[8];
    XLookupString(&event, unused, sizeof unused, &typed, nullptr);
    if (typed == XK_ISO_Level3_Shift || typed == XK_Mode_switch)
        return {kCtrlKey, kAltKey};
    int number = IsKeypadKey(typed) ? KeyNumber(typed) : 0;

    // Otherwise the symbol in front; digits may need Shift, and letters be found only in another layout of the same
    // keyboard.
    const auto code = static_cast<KeyCode>(event.keycode);
    const unsigned group = XkbGroupForCoreState(event.state);
    const auto look = [&](unsigned where, unsigned level) {
        if (!number)
            number = KeyNumber(XkbKeycodeToKeysym(mServer.display, code, where, level));
    };
    look(group, 0);
    look(group, 1);
    for (unsigned other = 0; other < XkbNumKbdGroups; ++other)
        look(other, 0);
    return {static_cast<uint8_t>(number), 0};
}

std::u16string Keyboard::TextOf(XKeyEvent& event)
{
    const XIC context = ContextOf(event.window);
    std::string text(64, '\0');
    int length = 0;
    if (context) {
        Status status = 0;
        length = Xutf8LookupString(context, &event, text.data(), static_cast<int>(text.size()), nullptr, &status);
        if (status == XBufferOverflow) {
            text.resize(static_cast<size_t>(length));
            length = Xutf8LookupString(context, &event, text.data(), length, nullptr, &status);
        }
        if (status != XLookupChars && status != XLookupBoth)
            length = 0;
        text.resize(static_cast<size_t>(length));
    } else {
        length = XLookupString(&event, text.data(), static_cast<int>(text.size()), nullptr, nullptr);
        text = Utf8FromWide(WideFromAnsi(text.substr(0, static_cast<size_t>(length))));
    }
    std::u16string wide = WideFromUtf8(text);
    // Control characters follow from the key.
    std::erase_if(wide, [](char16_t character) { return character < 0x20 || character == 0x7F; });
    return wide;
}

void Keyboard::Handle(XKeyEvent& event, DisplayListener& listener)
{
    Keys& down = mDown[event.keycode & 0xFF];
    if (event.type == KeyRelease) {
        Release(std::exchange(down, {}), false, listener);
        return;
    }
    const std::u16string text = TextOf(event);
    if (event.keycode == 0) { // made by an input method
        if (!text.empty())
            listener.OnKey(0, true, text, false);
        return;
    }
    TellLocks(event.state, listener);
    const bool repeated = down.first != 0;
    if (!repeated)
        down = KeysOf(event);
    if (down.first || !text.empty())
        listener.OnKey(down.first, true, text, repeated);
    if (down.second)
        listener.OnKey(down.second, true, {}, repeated);
    if (!repeated) {
        mIsCapsOn ^= down.Has(kCapsLockKey);
        mIsNumOn ^= down.Has(kNumLockKey);
    }
}

// A number is up when the last of the keys with it is: there are two Shift keys.
void Keyboard::Release(const Keys& keys, bool unseen, DisplayListener& listener)
{
    for (const int key : {keys.second, keys.first})
        if (key && std::none_of(mDown.begin(), mDown.end(), [&](const Keys& other) { return other.Has(key); }))
            listener.OnKey(key, false, {}, unseen);
}

void Keyboard::ReleaseAll(DisplayListener& listener)
{
    for (Keys& keys : mDown)
        if (keys.first)
            Release(std::exchange(keys, {}), true, listener);
}

void Keyboard::CatchUp(DisplayListener& listener)
{
    char down[32];
    XQueryKeymap(mServer.display, down);
    for (size_t code = 0; code < mDown.size(); ++code)
        if (mDown[code].first && !(down[code / 8] >> code % 8 & 1))
            Release(std::exchange(mDown[code], {}), true, listener);
}

void Keyboard::TellLocks(unsigned modifiers, DisplayListener& listener)
{
    const bool caps = modifiers & LockMask;
    const bool num = modifiers & mNumLock;
    if (caps != mIsCapsOn || num != mIsNumOn)
        listener.OnLocks(caps, num);
    mIsCapsOn = caps;
    mIsNumOn = num;
}

} // namespace platform::x11
