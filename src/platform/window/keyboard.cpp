// The state of the keys, and the conversion of keys to characters.
#include "platform/system/clock.h"
#include "platform/system/letters.h"
#include "platform/system/text.h"
#include "platform/window/input.h"
#include "platform/window/input_state.h"
#include "platform/window/key_use.h"
#include "platform/window/presses.h"
#include "platform/window/queue.h"
#include "platform/window/thread_queue.h"
#include "platform/window/underlined.h"

#include <algorithm>

namespace platform {

namespace {

// Moves the pressed bit from 0x80 to the sign bit, so a pressed key gives a negative number: 0x81
// becomes 0x8001.
SHORT StateWord(BYTE state)
{
    return static_cast<SHORT>((state & 0x80 ? 0x8000 : 0) | (state & 1));
}

// Returns what a key types, for messages that the program creates itself. For real keys, the display reports the text.
std::u16string TypedBy(int key, const KeyTable& keys)
{
    const auto isDown = [&](int which) { return (keys[static_cast<size_t>(which)] & 0x80) != 0; };
    // Ctrl with Alt is what AltGr amounts to; its characters come from the display's text, not
    // from here.
    if (isDown(VK_CONTROL) && isDown(VK_MENU))
        return {};
    // Shift and Caps Lock cancel each other out.
    const bool upper = isDown(VK_SHIFT) != ((keys[VK_CAPITAL] & 1) != 0);
    if (key >= 'A' && key <= 'Z') {
        // Ctrl with a letter types its number in the alphabet: Ctrl+C gives 3.
        if (isDown(VK_CONTROL))
            return {static_cast<char16_t>(key - 'A' + 1)};
        return {static_cast<char16_t>(upper ? key : key + 0x20)};
    }
    if (isDown(VK_CONTROL)) {
        switch (key) {
        case VK_RETURN: return u"\n";
        case VK_BACK: return u"\x7F";
        default: return u"";
        }
    }
    // The codes of these keys equal their characters. Digits with Shift depend on the layout and
    // type nothing here.
    if ((key >= '0' && key <= '9' && !isDown(VK_SHIFT)) || key == VK_SPACE || key == VK_RETURN || key == VK_TAB ||
        key == VK_BACK || key == VK_ESCAPE)
        return {static_cast<char16_t>(key)};
    if (key >= VK_NUMPAD0 && key <= VK_NUMPAD0 + 9)
        return {static_cast<char16_t>(u'0' + key - VK_NUMPAD0)};
    switch (key) {
    case VK_MULTIPLY: return u"*";
    case VK_ADD: return u"+";
    case VK_SUBTRACT: return u"-";
    case VK_DECIMAL: return u",";
    case VK_DIVIDE: return u"/";
    case VK_OEM_PLUS: return u"+";
    case VK_OEM_COMMA: return u",";
    case VK_OEM_MINUS: return u"-";
    case VK_OEM_PERIOD: return u".";
    default: return {};
    }
}

// True for keys whose characters do not depend on the text that the display reports: those with Ctrl, and keys that
// type nothing.
bool IsControlKey(int key, const KeyTable& keys)
{
    // Text without a key keeps what the display reported even if Ctrl counts as pressed, as it may
    // with AltGr.
    const bool isWithCtrl = keys[VK_CONTROL] & 0x80 && key != kTextWithoutKey;
    return isWithCtrl || key == VK_BACK || key == VK_RETURN || (key >= VK_PRIOR && key <= VK_DELETE) ||
           (key >= VK_F1 && key <= VK_F24);
}

} // namespace

// Reads the thread's own table, which SetKeyboardState can overwrite; GetAsyncKeyState reads the
// shared one and does not see such changes. Codes outside 1 to 255 count as not pressed.
SHORT GetKeyState(int key)
{
    return key > 0 && key <= 255 ? StateWord(ThreadQueue::Current().keys[static_cast<size_t>(key)]) : SHORT{0};
}

SHORT GetAsyncKeyState(int key)
{
    const TreeLock lock;
    return key > 0 && key <= 255 ? StateWord(Input().keys[static_cast<size_t>(key)]) : SHORT{0};
}

BOOL SetKeyboardState(const BYTE* keys)
{
    if (!keys)
        return FALSE;
    // The caller must supply all 256 bytes.
    std::copy_n(keys, 256, ThreadQueue::Current().keys.begin());
    return TRUE;
}

KeyUse GetKeyUse()
{
    return ThreadQueue::Current().keyUse;
}

void RaiseKeyUse(KeyUse use)
{
    KeyUse& now = ThreadQueue::Current().keyUse;
    // Relies on the order of the enumerators: after Used, a later Wanted has no effect.
    now = std::max(now, use);
}

// Turns a key press into character messages. Text reported by the display is preferred, but
// control keys, and presses without such text, go through TypedBy. The result is TRUE only if
// there was something to type.
BOOL TranslateMessage(const MSG* message)
{
    if (!message || (message->message != WM_KEYDOWN && message->message != WM_SYSKEYDOWN))
        return FALSE;
    ThreadQueue& queue = ThreadQueue::Current();
    const int key = static_cast<int>(message->wParam);
    // The text is taken out of the queue and belongs to this one key. A press with a different
    // code, such as one the program made itself, must not type it.
    const std::u16string reported = key == queue.pendingKey ? std::exchange(queue.pendingText, {}) : std::u16string();
    // Translating the same press again therefore falls back to TypedBy.
    queue.pendingKey = -1;
    const std::u16string text = reported.empty() || IsControlKey(key, queue.keys) ? TypedBy(key, queue.keys) : reported;
    // PostCharacters is called with the tree lock held.
    const TreeLock lock;
    queue.PostCharacters(*message, text);
    return !text.empty();
}

std::u16string LettersOf(const MSG& character)
{
    const auto typed = static_cast<char16_t>(character.wParam);
    const auto key = static_cast<char16_t>(character.lParam >> 16 & 0xFF);
    std::u16string letters(1, typed);
    if (key >= u'A' && key <= u'Z' && ToUpper(typed) != key)
        letters += key;
    return letters;
}

char16_t UnderlinedLetter(std::u16string_view text)
{
    // Stepping by two skips a doubled mark: in "A && &B" the search goes from 2 to 5 and finds B.
    // A mark at the very end has no letter and ends the loop. For empty text, size() - 1 wraps to
    // the value of npos, so the comparison fails at once.
    for (size_t mark = text.find(u'&'); mark < text.size() - 1; mark = text.find(u'&', mark + 2))
        if (text[mark + 1] != u'&')
            return ToUpper(text[mark + 1]);
    return 0;
}

SHORT VkKeyScan(WCHAR character)
{
    // Key codes of letters are those of the capitals: "a" gives 0x41, and "A" gives 0x141 with the
    // bit for Shift.
    if (character >= u'a' && character <= u'z')
        return static_cast<SHORT>(character - 0x20);
    if (character >= u'A' && character <= u'Z')
        return static_cast<SHORT>(character | 0x100);
    if ((character >= u'0' && character <= u'9') || character == u' ' || character == VK_RETURN ||
        character == VK_TAB || character == VK_BACK || character == VK_ESCAPE)
        return static_cast<SHORT>(character);
    // The German layout.
    static constexpr struct
    {
        WCHAR character;
        // The high byte 6 is Ctrl plus Alt, that is AltGr: "@" is 0x651, AltGr with Q.
        SHORT scan;
    } kOthers[] = {
        {u'!', 0x131},      {u'"', 0x132},      {u'\u00A7', 0x133}, {u'$', 0x134},      {u'%', 0x135},
        {u'&', 0x136},      {u'/', 0x137},      {u'(', 0x138},      {u')', 0x139},      {u'=', 0x130},
        {u'+', 0xBB},       {u'*', 0x1BB},      {u',', 0xBC},       {u';', 0x1BC},      {u'-', 0xBD},
        {u'_', 0x1BD},      {u'.', 0xBE},       {u':', 0x1BE},      {u'#', 0xBF},       {u'\'', 0x1BF},
        {u'<', 0xE2},       {u'>', 0x1E2},      {u'|', 0x6E2},      {u'?', 0x1DB},      {u'\\', 0x6DB},
        {u'@', 0x651},      {u'\u20AC', 0x645}, {u'\u00FC', 0xBA},  {u'\u00DC', 0x1BA}, {u'\u00F6', 0xC0},
        {u'\u00D6', 0x1C0}, {u'\u00E4', 0xDE},  {u'\u00C4', 0x1DE}, {u'\u00DF', 0xDB},
    };
    for (const auto& known : kOthers)
        if (known.character == character)
            return known.scan;
    return -1;
}

} // namespace platform
