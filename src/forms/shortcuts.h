// Keys that the server wants to hear of, and the handler that makes one key of all the messages of a key press.
#pragma once

#include "base/records/containers.h"
#include "base/text/number_texts.h"
#include "base/text/strings.h"
#include "forms/recorded_action.h"

#include "platform/window/queue.h"

namespace client {

// A key with the modifiers that were held down.
struct S_ShortcutKey
{
    uint32_t key = 0;            // virtual-key code
    char16_t upperCharacter = 0; // of the typed character; 0 before it has come, and for keys that type nothing
    char16_t typedCharacter = 0;
    bool isCtrl = false;
    bool isAlt = false;
    bool isShift = false;
    bool isVirtualKey = false; // function, cursor and editing keys
    bool isKeyUp = false;
    bool isAltReleased = false;
};

enum ShortcutModifier : int32_t {
    kCtrlModifier = 0x10000,
    kAltModifier = 0x20000,
    kShiftModifier = 0x40000,
    kVirtualKeyModifier = 0x80000,
};
inline constexpr int32_t kAnyKey = 0xFFFF;
inline constexpr int32_t kAnyCharacter = 0xFFFD;

int32_t MakeShortcutKey(const S_ShortcutKey& key);
// Ctrl+Alt+J belongs to the system.
constexpr bool IsReservedShortcut(int32_t keyCode)
{
    return (keyCode & 0x3FFFF) == 0x3004A;
}

// Ctrl with an arrow leads through a text word by word.
constexpr bool IsCtrlCursor(const S_ShortcutKey& key)
{
    return key.isCtrl && (key.key == VK_LEFT || key.key == VK_RIGHT);
}

// The elements that one key concerns.
class C__ShortcutList : public C_LibID
{
public:
    explicit C__ShortcutList(int32_t keyCode)
        : C_LibID(keyCode)
    {
    }

    bool Has(int32_t elementId) const { return std::binary_search(mElements.begin(), mElements.end(), elementId); }
    bool IsExcluded(int32_t elementId) const
    {
        return std::binary_search(mExcluded.begin(), mExcluded.end(), elementId);
    }
    void Add(int32_t elementId) { Insert(mElements, elementId); }
    void SetExcluded(int32_t elementId, bool excluded)
    {
        excluded ? Insert(mExcluded, elementId) : Erase(mExcluded, elementId);
    }
    void Remove(int32_t elementId)
    {
        Erase(mElements, elementId);
        Erase(mExcluded, elementId);
    }

private:
    using Ids = std::vector<int32_t>;
    static void Insert(Ids& ids, int32_t id)
    {
        const auto place = std::lower_bound(ids.begin(), ids.end(), id);
        if (place == ids.end() || *place != id)
            ids.insert(place, id);
    }
    static void Erase(Ids& ids, int32_t id)
    {
        const auto place = std::lower_bound(ids.begin(), ids.end(), id);
        if (place != ids.end() && *place == id)
            ids.erase(place);
    }

    Ids mElements;
    Ids mExcluded;
};

// What a form makes of a key.
enum class KeyAnswer {
    Unknown,
    Shared, // a shortcut, unless the window with the focus uses the key
    Taken,  // a shortcut, and the window does not get the key
};

class C_Client__ShortcutHandler
{
public:
    virtual ~C_Client__ShortcutHandler() = default;

    // True when the message ends here.
    bool PreTranslateKey(const MSG& message);
    // Alt or F10 is released, and nothing else was done with it.
    static bool LeadsToMenu(const MSG& message);

protected:
    virtual KeyAnswer DispatchKey(const S_ShortcutKey& key, HWND window) = 0;
    virtual void SendPendingShortcut() = 0; // the key has reached its window, or is released

private:
    enum class AltState { None, Down, Released, UsedReleased };

    bool OnKey(const MSG& message);
    bool OnKeyDown(const MSG& message);
    void OnCharacter(const MSG& message);
    bool OnKeyUp(const MSG& message);
    S_ShortcutKey MakeKey() const;
    void ForgetKey();

    uint32_t mKey = 0;
    char16_t mUpperCharacter = 0;
    char16_t mTypedCharacter = 0;
    AltState mAlt = AltState::None;
    bool mbVirtualKey = false;
    bool mbHandled = false;
    bool mbIgnoreNext = false; // a dead key waits for its letter
    bool mbSysKeyUpArmed = false;
};

// What came of a recorded action that is repeated.
struct S_ShortcutOutcome
{
    bool isRowMissing = false; // the server may still bring the row: tried again at the end of the step
    C_StringU error;           // ends the test, and says why
};

struct S_ShortcutEntry
{
    ShortcutAction action = ShortcutAction::SetValue;
    int32_t targetId = -1;
    uint32_t flags = 0;
    int32_t keyCode = 0;
    int32_t inputState = 0;
    int32_t cause = 0;
    int32_t parameter = 0;
    C_StringU text;
    C_StringA narrowText; // by which tables find the row, and menus the item
    C_StringList parameters;
    bool leadsFocus = false;              // the recorded focus came to the element only after this action
    S_ShortcutOutcome* outcome = nullptr; // null outside of a replay

    int32_t GetNumber(int32_t index) const // of a parameter; 0 where there is none
    {
        return index < parameters.GetCount() ? ParseInt(parameters[index].GetView()) : 0;
    }
    void ReportError(const C_StringU& error) const
    {
        if (outcome)
            outcome->error += outcome->error.IsEmpty() ? error : C_StringU(u"\n").Concat(error);
    }
    void ReportMissingRow() const
    {
        if (outcome)
            outcome->isRowMissing = true;
    }
};

} // namespace client
