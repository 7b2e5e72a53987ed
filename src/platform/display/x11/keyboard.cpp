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
    // A key that is held down then sends repeated presses without releases between them.
    XkbSetDetectableAutoRepeat(server.display, True, nullptr);
    mNumLock = XkbKeysymToModifiers(server.display, XK_Num_Lock);
    mThirdLevel = XkbKeysymToModifiers(server.display, XK_ISO_Level3_Shift);
    // Input methods and composed characters depend on the user's locale, which must support all characters.
    const char* locale = setlocale(LC_CTYPE, "");
    if (!locale || !std::strcmp(locale, "C") || !std::strcmp(locale, "POSIX"))
        setlocale(LC_CTYPE, "C.UTF-8");
}

Keyboard::~Keyboard()
{
    CloseMethod();
}

// --- Input methods --------------------------------------------------------------------------------------------------

void Keyboard::CloseMethod()
{
    for (const auto& [window, context] : mContexts)
        if (context)
            XDestroyIC(context);
    mContexts.clear();
    if (mMethod)
        XCloseIM(std::exchange(mMethod, nullptr));
}

// The callbacks handle input methods that end or start while the program runs.
void Keyboard::OpenMethod()
{
    const auto onStart = [](Display*, XPointer self, XPointer) {
        reinterpret_cast<Keyboard*>(self)->mMethodDue = std::chrono::steady_clock::now();
    };
    const auto self = reinterpret_cast<XPointer>(this);
    if (std::exchange(mAwaitsMethod, false)) {
        XUnregisterIMInstantiateCallback(mServer.display, nullptr, nullptr, nullptr, onStart, self);
        CloseMethod();
    }
    XSetLocaleModifiers("");
    mMethod = XOpenIM(mServer.display, nullptr, nullptr, nullptr);
    if (!mMethod) {
        mAwaitsMethod = XRegisterIMInstantiateCallback(mServer.display, nullptr, nullptr, nullptr, onStart, self);
        // Until the user's own input method runs, Xlib itself composes characters.
        XSetLocaleModifiers("@im=none");
        mMethod = XOpenIM(mServer.display, nullptr, nullptr, nullptr);
    }
    if (!mMethod)
        return;
    const auto onEnd = [](XIM, XPointer which, XPointer) {
        auto& keyboard = *reinterpret_cast<Keyboard*>(which);
        keyboard.mMethod = nullptr; // its contexts no longer exist either
        keyboard.mContexts.clear();
        keyboard.mMethodDue = std::chrono::steady_clock::now();
    };
    XIMCallback end{self, onEnd};
    XSetIMValues(mMethod, XNDestroyCallback, &end, nullptr);
}

XIC Keyboard::ContextOf(Window window)
{
    if (!mMethod)
        return nullptr;
    XIC& context = mContexts[window];
    if (!context) {
        mListPlace.reset();
        context = XCreateIC(mMethod, XNInputStyle, XIMPreeditNothing | XIMStatusNothing, XNClientWindow, window,
                            XNFocusWindow, window, nullptr);
    }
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
    if (!mMethod || mAwaitsMethod)
        OpenMethod();
    if (const XIC context = mFocus ? ContextOf(mFocus) : nullptr)
        XSetICFocus(context);
}

void Keyboard::GainFocus(Window window, DisplayListener& listener)
{
    mFocus = window;
    mListPlace.reset();
    mMethodDue = std::chrono::steady_clock::now() + kBeforeMethod;
    if (mMethod)
        GetReady();
    XkbStateRec state{};
    XkbGetState(mServer.display, XkbUseCoreKbd, &state);
    ReportLocks(state.locked_mods, listener);
}

void Keyboard::LoseFocus(Window window)
{
    mFocus = None;
    if (const auto found = mContexts.find(window); found != mContexts.end() && found->second)
        XUnsetICFocus(found->second);
}

void Keyboard::PlaceLists(Window window, POINT caret)
{
    const XIC context = ContextOf(window);
    if (!context || caret == mListPlace)
        return;
    mListPlace = caret;
    XPoint spot{static_cast<short>(caret.x), static_cast<short>(caret.y)};
    const XVaNestedList place = XVaCreateNestedList(0, XNSpotLocation, &spot, nullptr);
    XSetICValues(context, XNPreeditAttributes, place, nullptr);
    XFree(place);
}

void Keyboard::FinishText(DisplayListener& listener)
{
    const XIC context = mMethod && mFocus ? ContextOf(mFocus) : nullptr;
    char* const text = context ? Xutf8ResetIC(context) : nullptr;
    if (!text)
        return;
    listener.OnKey(0, true, WideFromUtf8(text), false);
    XFree(text);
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

bool Keyboard::HasLatinLetters(unsigned layout) const
{
    int first = 0;
    int last = 0;
    XDisplayKeycodes(mServer.display, &first, &last);
    for (int code = first; code <= last; ++code)
        if (XkbKeycodeToKeysym(mServer.display, static_cast<KeyCode>(code), layout, 0) == XK_a)
            return true;
    return false;
}

uint8_t Keyboard::KeyOf(XKeyEvent& event)
{
    // With Num Lock and other levels, a key may become an arrow or a digit of the number pad, so the typed symbol
    // counts first.
    KeySym typed = NoSymbol;
    char unused[8];
    XLookupString(&event, unused, sizeof unused, &typed, nullptr);
    constexpr KeySym kFirstWithoutSign = 0xFF00;
    if (const int number = typed >= kFirstWithoutSign ? KeyNumber(typed) : 0)
        return static_cast<uint8_t>(number);
    // AltGr is no key for commands. The character that it types has no key of its own.
    const bool isCommand = event.state & (ControlMask | Mod1Mask);
    if (typed == XK_ISO_Level3_Shift || typed == XK_Mode_switch || (event.state & mThirdLevel && !isCommand))
        return 0;

    const auto code = static_cast<KeyCode>(event.keycode);
    const unsigned layout = XkbGroupForCoreState(event.state);
    const auto look = [&](unsigned where, unsigned level) {
        return static_cast<uint8_t>(KeyNumber(XkbKeycodeToKeysym(mServer.display, code, where, level)));
    };
    const auto isLetter = [](uint8_t key) { return key >= 'A' && key <= 'Z'; };
    // Letters and digits have the same code wherever they are. On some keyboards, digits need Shift.
    for (const unsigned level : {0u, 1u})
        if (const uint8_t key = look(layout, level); isLetter(key) || (key >= '0' && key <= '9'))
            return key;
    // In layouts without Latin letters, a key counts as the letter that it has in another layout, or else on an
    // American keyboard.
    if (!HasLatinLetters(layout)) {
        for (unsigned other = 0; other < XkbNumKbdGroups; ++other)
            if (const uint8_t key = look(other, 0); isLetter(key))
                return key;
        constexpr std::string_view kAmerican = "QWERTYUIOP    ASDFGHJKL     ZXCVBNM";
        constexpr unsigned kCodeOfQ = 24;
        if (code >= kCodeOfQ && code - kCodeOfQ < kAmerican.size() && kAmerican[code - kCodeOfQ] != ' ')
            return static_cast<uint8_t>(kAmerican[code - kCodeOfQ]);
    }
    for (const unsigned level : {0u, 1u})
        if (const uint8_t key = look(layout, level))
            return key;
    for (unsigned other = 0; other < XkbNumKbdGroups; ++other)
        if (const uint8_t key = look(other, 0))
            return key;
    return 0;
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
        text.resize(static_cast<size_t>(length));
    }
    std::u16string wide = WideFromUtf8(text);
    // The program derives control characters from the key.
    std::erase_if(wide, [](char16_t character) { return character < 0x20 || character == 0x7F; });
    return wide;
}

void Keyboard::Handle(XKeyEvent& event, DisplayListener& listener)
{
    uint8_t& down = mDown[event.keycode & 0xFF];
    if (event.type == KeyRelease) {
        Release(std::exchange(down, uint8_t{0}), false, listener);
        return;
    }
    const std::u16string text = TextOf(event);
    if (event.keycode == 0) { // this event comes from an input method
        if (!text.empty())
            listener.OnKey(0, true, text, false);
        return;
    }
    ReportLocks(event.state, listener);
    const bool repeated = down != 0;
    if (!repeated)
        down = KeyOf(event);
    if (down || !text.empty())
        listener.OnKey(down, true, text, repeated);
    if (!repeated) {
        mIsGrabbed = !down; // a key for the desktop, such as one that changes the layout
        mIsCapsOn ^= down == kCapsLockKey;
        mIsNumOn ^= down == kNumLockKey;
    }
}

// A virtual key is released when no physical key for it is pressed any more: there are two Shift keys, for example.
void Keyboard::Release(uint8_t key, bool unseen, DisplayListener& listener)
{
    if (key && std::ranges::find(mDown, key) == mDown.end())
        listener.OnKey(key, false, {}, unseen || mIsGrabbed);
}

void Keyboard::ReleaseAll(DisplayListener& listener)
{
    for (uint8_t& key : mDown)
        Release(std::exchange(key, uint8_t{0}), true, listener);
}

void Keyboard::CatchUp(DisplayListener& listener)
{
    char down[32];
    XQueryKeymap(mServer.display, down);
    for (size_t code = 0; code < mDown.size(); ++code)
        if (!(down[code / 8] >> code % 8 & 1))
            Release(std::exchange(mDown[code], uint8_t{0}), true, listener);
}

void Keyboard::ReportLocks(unsigned modifiers, DisplayListener& listener)
{
    const bool caps = modifiers & LockMask;
    const bool num = modifiers & mNumLock;
    if (caps != mIsCapsOn || num != mIsNumOn)
        listener.OnLocks(caps, num);
    mIsCapsOn = caps;
    mIsNumOn = num;
}

} // namespace platform::x11
