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
constexpr int32_t kPause = 100; // in milliseconds; between keys that are not typed in one go
// A hand needs longer from the keys to the mouse, so usually the input method need not be asked whether it has used a
// key.
constexpr std::chrono::milliseconds kPatience{500};

// The program derives control characters from the key.
std::u16string WithoutControls(std::u16string text)
{
    std::erase_if(text, [](char16_t character) { return character < 0x20 || character == 0x7F; });
    return text;
}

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
    if (std::exchange(mAwaitsMethod, false))
        XUnregisterIMInstantiateCallback(mServer.display, nullptr, nullptr, nullptr, onStart, self);
    XSetLocaleModifiers("");
    // Without a method of the user, Xlib would compose characters itself, and lose the keys that do not fit together.
    const char* const wanted = XSetLocaleModifiers(nullptr);
    const std::string_view name = wanted ? wanted : "";
    if (!name.starts_with("@im=") || name == "@im=" || name == "@im=none" || name == "@im=local")
        return;
    mMethod = XOpenIM(mServer.display, nullptr, nullptr, nullptr);
    if (!mMethod) {
        mAwaitsMethod = XRegisterIMInstantiateCallback(mServer.display, nullptr, nullptr, nullptr, onStart, self);
        return;
    }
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
    mComposer.Load();
    if (!mMethod)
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
    mComposer.Finish();
    if (const auto found = mContexts.find(window); found != mContexts.end() && found->second)
        XUnsetICFocus(found->second);
}

// Asks the input method something. While Xlib waits for the answer, keys come back from the input method. Xlib puts
// each of them in front of the others, and then takes all but one for new keys, so they are handled here. Returns
// whether there were any.
bool Keyboard::Ask(const std::function<void()>& question, DisplayListener& listener)
{
    XEvent mark{};
    mark.type = ClientMessage;
    mark.xclient.message_type = mServer.Name("_PLATFORM_KEYS");
    XPutBackEvent(mServer.display, &mark);
    question();

    struct Returned
    {
        XEvent event;
        std::u16string text;
    };
    std::vector<Returned> keys; // from the last one to the first, as Xlib has their texts
    for (XEvent event; XNextEvent(mServer.display, &event), event.type == KeyPress || event.type == KeyRelease;)
        keys.push_back({event, event.xkey.keycode ? std::u16string() : ReadMethodText(event.xkey)});
    if (!keys.empty())
        XFilterEvent(&keys.front().event, None); // Xlib expects the last one
    for (auto key = keys.rbegin(); key != keys.rend(); ++key)
        Handle(key->event.xkey, key->text, listener);
    return !keys.empty();
}

void Keyboard::Prepare(const XKeyEvent& press, POINT caret, DisplayListener& listener)
{
    GetReady();
    const auto pause = static_cast<int32_t>(press.time - mLastPress); // in milliseconds
    if (press.keycode == 0 || (pause <= 0 && mLastPress))
        return; // the key comes back from the input method
    mLastPress = press.time;
    mIsGrabbed = true; // unless the input method leaves the key to the program
    // Setting the place takes longer than a quick key, so it waits for a pause.
    const XIC context = pause > kPause || pause < 0 ? ContextOf(press.window) : nullptr;
    if (!context || caret == mListPlace)
        return;
    mListPlace = caret;
    XPoint spot{static_cast<short>(caret.x), static_cast<short>(caret.y)};
    const XVaNestedList place = XVaCreateNestedList(0, XNSpotLocation, &spot, nullptr);
    Ask([=] { XSetICValues(context, XNPreeditAttributes, place, nullptr); }, listener);
    XFree(place);
}

void Keyboard::NoteGiven()
{
    ++mAway;
    mLastMove = std::chrono::steady_clock::now();
}

bool Keyboard::FinishText(RealTime now, DisplayListener& listener)
{
    const auto type = [&](const std::u16string& text) {
        if (!text.empty())
            listener.OnKey(0, true, text, false);
    };
    const XIC context = mFocus && mAway ? ContextOf(mFocus) : nullptr;
    if (context) {
        if (now < mLastMove + kPatience)
            return false;
        // It has used the last keys for a composition, or it is slow. Then it returns some keys before it answers, and
        // keeps the later ones.
        char* unfinished = nullptr;
        const bool hasKeys = Ask([&] { unfinished = Xutf8ResetIC(context); }, listener);
        if (unfinished) {
            type(WideFromUtf8(unfinished));
            XFree(unfinished);
        }
        if (hasKeys && mAway)
            return false;
        mAway = 0;
    }
    type(mComposer.Finish());
    return true;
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

uint8_t Keyboard::KeyOf(const XKeyEvent& event, KeySym typed) const
{
    // With Num Lock and other levels, a key may become an arrow or a digit of the number pad, so the typed symbol
    // counts first.
    constexpr KeySym kFirstWithoutSign = 0xFF00;
    if (const int number = typed >= kFirstWithoutSign ? KeyNumber(typed) : 0)
        return static_cast<uint8_t>(number);
    // A key that changes the layout, or what other keys type, is no other key. But Shift, Ctrl and Alt may change the
    // layout together, and remain what they are.
    if (IsModifierKey(typed)) {
        KeySym alone = NoSymbol;
        unsigned unused = 0;
        const unsigned layout = XkbBuildCoreState(0u, XkbGroupForCoreState(event.state));
        XkbLookupKeySym(mServer.display, static_cast<KeyCode>(event.keycode), layout, &unused, &alone);
        return static_cast<uint8_t>(IsModifierKey(alone) ? KeyNumber(alone) : 0);
    }
    // AltGr is no key for commands. The character that it types has no key of its own.
    const bool isCommand = event.state & (ControlMask | Mod1Mask);
    if (event.state & mThirdLevel && !isCommand)
        return 0;

    const auto code = static_cast<KeyCode>(event.keycode);
    const unsigned layout = XkbGroupForCoreState(event.state);
    const auto look = [&](unsigned where, unsigned level) {
        return static_cast<uint8_t>(KeyNumber(XkbKeycodeToKeysym(mServer.display, code, where, level)));
    };
    // The number pads of some keyboards type plain signs, with keys that move the caret or delete without Num Lock.
    const KeySym first = XkbKeycodeToKeysym(mServer.display, code, layout, 0);
    if (first >= XK_KP_Home && first <= XK_KP_Delete)
        return static_cast<uint8_t>(KeyNumber(XK_KP_Decimal));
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

// Reads what an input method has made of the keys.
std::u16string Keyboard::ReadMethodText(XKeyEvent& event)
{
    const XIC context = ContextOf(event.window);
    if (!context)
        return {};
    std::string text(64, '\0');
    Status status = 0;
    const auto read = [&] {
        return Xutf8LookupString(context, &event, text.data(), static_cast<int>(text.size()), nullptr, &status);
    };
    int length = read();
    if (status == XBufferOverflow) {
        text.resize(static_cast<size_t>(length));
        length = read();
    }
    text.resize(status == XLookupChars || status == XLookupBoth ? static_cast<size_t>(length) : 0);
    return WideFromUtf8(text);
}

void Keyboard::Handle(XKeyEvent& event, DisplayListener& listener)
{
    Handle(event, event.keycode ? std::u16string() : ReadMethodText(event), listener);
}

void Keyboard::Handle(XKeyEvent& event, const std::u16string& methodText, DisplayListener& listener)
{
    mLastMove = std::chrono::steady_clock::now();
    if (event.type == KeyPress && event.keycode && mAway)
        --mAway;
    uint8_t& down = mDown[event.keycode & 0xFF];
    if (event.type == KeyRelease) {
        Release(std::exchange(down, uint8_t{0}), false, listener);
        return;
    }
    KeySym symbol = NoSymbol;
    std::u16string typed; // in place of the key, or before it
    bool isUsed = event.keycode == 0;
    if (isUsed) { // the event comes from an input method
        typed = WithoutControls(methodText);
    } else {
        ReportLocks(event.state, listener);
        char unused[8];
        XLookupString(&event, unused, sizeof unused, &symbol, nullptr);
        const bool isCommand = event.state & (ControlMask | Mod1Mask | Mod4Mask) && !IsModifierKey(symbol);
        isUsed = mComposer.Take(isCommand ? NoSymbol : symbol, typed); // a command fits no accent
    }
    if (!typed.empty())
        listener.OnKey(0, true, typed, false);
    if (isUsed)
        return;
    const std::u16string text = event.state & ControlMask ? u"" : WithoutControls(TextOfSymbol(symbol));
    const bool repeated = down != 0;
    if (!repeated)
        down = KeyOf(event, symbol);
    if (down || !text.empty())
        listener.OnKey(down, true, text, repeated);
    mIsGrabbed = !down; // it was a key for the desktop, such as one that changes the layout
    if (!repeated) {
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
