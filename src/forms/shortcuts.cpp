#include "forms/shortcuts.h"

#include "base/process/input_state.h"
#include "base/text/character_maps.h"

#include "platform/window/input.h"
#include "platform/window/key_use.h"
#include "platform/window/window.h"

namespace client {

namespace {

constexpr uint32_t kF1 = 0x70;
constexpr uint32_t kF24 = 0x87;

// Keys that are shortcuts by themselves, without a character.
bool IsVirtualShortcut(uint32_t key)
{
    switch (key) {
    case VK_BACK:
    case VK_RETURN:
    case VK_ESCAPE:
    case VK_LEFT:
    case VK_UP:
    case VK_RIGHT:
    case VK_DOWN:
    case VK_INSERT:
    case VK_DELETE:
    case VK_MULTIPLY:
    case VK_ADD:
    case VK_SUBTRACT:
    case VK_DIVIDE: return true;
    default: return key >= kF1 && key <= kF24;
    }
}

bool IsLetterOrDigit(uint32_t key)
{
    return (key >= '0' && key <= '9') || (key >= 'A' && key <= 'Z');
}
bool IsPunctuation(uint32_t key)
{
    return key >= 187 && key <= 190;
}
// Servers know the umlauts of a German keyboard as letters, not by their places.
uint32_t UmlautOf(uint32_t key)
{
    switch (key) {
    case VK_OEM_1: return 0xDC;
    case VK_OEM_3: return 0xD6;
    case VK_OEM_7: return 0xC4;
    default: return 0;
    }
}
bool IsModifier(uint32_t key)
{
    return (key >= VK_SHIFT && key <= VK_MENU) || (key >= VK_LWIN && key <= VK_APPS);
}
bool IsCharacterMessage(UINT message)
{
    return message == WM_CHAR || message == WM_SYSCHAR;
}

// F10 was pressed alone, and is no shortcut. All forms share this, as a shortcut may close its form before the key is
// released.
thread_local bool isF10Free = false;
thread_local HWND pressedIn = 0;

// A key that has moved the focus to another element is no shortcut there. Cells are edited in windows within the table.
bool IsReleasedThere(HWND window)
{
    return window == pressedIn || IsChild(window, pressedIn) || IsChild(pressedIn, window);
}

} // namespace

int32_t MakeShortcutKey(const S_ShortcutKey& key)
{
    int32_t code = static_cast<int32_t>(key.key & 0xFFFF);
    code |= key.isCtrl ? kCtrlModifier : 0;
    code |= key.isAlt ? kAltModifier : 0;
    code |= key.isShift ? kShiftModifier : 0;
    code |= key.isVirtualKey ? kVirtualKeyModifier : 0;
    return code;
}

bool C_Client__ShortcutHandler::PreTranslateKey(const MSG& message)
{
    if (message.message < WM_KEYDOWN || message.message > WM_SYSDEADCHAR)
        return false;
    if (message.message == WM_SYSKEYDOWN)
        mAlt = AltState::Down;
    else if (message.message == WM_SYSKEYUP && mAlt == AltState::Down)
        mAlt = AltState::Released;
    if (!IsCharacterMessage(message.message) && IsModifier(static_cast<uint32_t>(message.wParam)))
        return false;
    const bool taken = OnKey(message);
    if (IsCharacterMessage(message.message) || message.wParam != VK_F10)
        return taken;
    if (message.message != WM_SYSKEYDOWN)
        return taken || !isF10Free;
    isF10Free = !mbHandled && !IsCtrlDown() && !IsAltDown() && !IsShiftDown();
    return mbHandled;
}

bool C_Client__ShortcutHandler::LeadsToMenu(const MSG& message)
{
    return message.message == WM_SYSKEYUP && (message.wParam == VK_MENU || (message.wParam == VK_F10 && isF10Free));
}

bool C_Client__ShortcutHandler::OnKey(const MSG& message)
{
    switch (message.message) {
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN: return OnKeyDown(message);
    case WM_CHAR:
    case WM_SYSCHAR: OnCharacter(message); return false;
    case WM_SYSKEYUP:
        if (!std::exchange(mbSysKeyUpArmed, false))
            return false;
        [[fallthrough]];
    case WM_KEYUP: return OnKeyUp(message);
    default: mbIgnoreNext = true; return false; // a dead key
    }
}

S_ShortcutKey C_Client__ShortcutHandler::MakeKey() const
{
    S_ShortcutKey key;
    key.key = mKey;
    key.upperCharacter = mUpperCharacter;
    key.typedCharacter = mTypedCharacter;
    key.isCtrl = IsCtrlDown();
    key.isAlt = IsAltDown();
    key.isShift = IsShiftDown();
    key.isVirtualKey = mbVirtualKey;
    return key;
}

bool C_Client__ShortcutHandler::OnKeyDown(const MSG& message)
{
    if (mbIgnoreNext)
        return false;
    mbHandled = false;
    mKey = static_cast<uint32_t>(message.wParam);
    pressedIn = message.hwnd;
    const bool oneModifier = IsCtrlDown() != IsAltDown();
    const bool isVirtual = IsVirtualShortcut(mKey);
    mbVirtualKey = isVirtual || IsPunctuation(mKey);
    const uint32_t umlaut = message.message == WM_SYSKEYDOWN ? UmlautOf(mKey) : 0;
    const bool isLookedUp = isVirtual || umlaut || (oneModifier && (IsLetterOrDigit(mKey) || mKey == VK_SPACE));
    if (!isLookedUp)
        return false;
    S_ShortcutKey key = MakeKey();
    key.key = umlaut ? umlaut : mKey;
    key.upperCharacter = key.typedCharacter = 0; // these belong to a key that is still held down
    const KeyAnswer answer = DispatchKey(key, message.hwnd);
    mbHandled = answer != KeyAnswer::Unknown;
    return answer == KeyAnswer::Taken;
}

void C_Client__ShortcutHandler::OnCharacter(const MSG& message)
{
    bool isAltReleased = false;
    if (message.message == WM_CHAR) {
        if (!IsCtrlDown() || IsAltDown()) { // Ctrl alone gives no letters; Ctrl with Alt is AltGr
            constexpr char16_t kFirstPrintable = 32;
            mTypedCharacter = static_cast<char16_t>(message.wParam);
            mUpperCharacter = ToUpperW(mTypedCharacter);
            if (mUpperCharacter < kFirstPrintable)
                mUpperCharacter = mTypedCharacter = 0;
        }
        if (mAlt == AltState::Released) {
            mAlt = AltState::UsedReleased;
            isAltReleased = true;
        }
    }
    if (!mbHandled && platform::GetKeyUse() != KeyUse::Kept) {
        S_ShortcutKey key = MakeKey();
        key.isAltReleased = isAltReleased;
        if (DispatchKey(key, message.hwnd) != KeyAnswer::Unknown) {
            if (mAlt == AltState::UsedReleased) {
                mAlt = AltState::None;
                ForgetKey();
            } else {
                mbHandled = true;
            }
            return;
        }
    }
    mbSysKeyUpArmed |= message.message == WM_SYSCHAR;
}

bool C_Client__ShortcutHandler::OnKeyUp(const MSG& message)
{
    if (std::exchange(mbIgnoreNext, false))
        return false;
    if (mbHandled && message.wParam != mKey && GetKeyState(static_cast<int>(mKey)) < 0)
        return false; // the user has pressed the next key before he released this one
    // Whoever has used the key may wait for its release.
    bool isConsumed = mbHandled && platform::GetKeyUse() < KeyUse::Used;
    if (!mbHandled && platform::GetKeyUse() != KeyUse::Kept) {
        S_ShortcutKey key = MakeKey();
        if (IsReleasedThere(message.hwnd) && DispatchKey(key, message.hwnd) == KeyAnswer::Unknown) {
            key.isKeyUp = key.isAltReleased = true;
            DispatchKey(key, message.hwnd);
        }
        isConsumed = (key.isCtrl || key.isAlt) && !IsCtrlCursor(key);
    }
    ForgetKey();
    return isConsumed;
}

void C_Client__ShortcutHandler::ForgetKey()
{
    mKey = 0;
    mUpperCharacter = mTypedCharacter = 0;
    SendPendingShortcut();
}

} // namespace client
