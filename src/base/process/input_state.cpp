/*
 * Merges two sources into one bit mask: the keys as GetKeyState sees them, and a left-button
 * release kept in three shared atomics. RememberClick, ForgetClick and EndClick write these;
 * GetInputState reads them and may clear the button. Questions about a single key ignore the
 * remembered click. On a replaying thread the injected state replaces both sources.
 */
#include "base/process/input_state.h"

#include "platform/system/clock.h"
#include "platform/window/input.h"

#include <atomic>

namespace client {

constinit thread_local int32_t g_ReplayInputState = -1;

namespace {

constexpr uint64_t kClickMilliseconds = 32;

// These describe the last release of the left button, on any thread.
std::atomic<int32_t> g_ClickButtonState{0};
std::atomic<uint64_t> g_ClickTick{0};
std::atomic<int32_t> g_ClickSendCount{-1};

constexpr struct
{
    int key;
    InputStateBit bit;
} kKeys[] = {
    {VK_RBUTTON, kRightButtonDown}, {VK_MBUTTON, kMiddleButtonDown}, {VK_LBUTTON, kLeftButtonDown},
    {VK_XBUTTON1, kXButton1Down},   {VK_XBUTTON2, kXButton2Down},    {VK_MENU, kAltDown},
    {VK_SHIFT, kShiftDown},         {VK_CONTROL, kCtrlDown},         {VK_CAPITAL, kCapsLockDown},
};

void SetClick(int32_t buttonState, int32_t skippedSends)
{
    g_ClickButtonState = buttonState;
    g_ClickTick = GetTickCount64();
    g_ClickSendCount = skippedSends;
}

// After RememberClick(3), a call with 3 still gets the button when the 32 ms are over, but a call
// with 4 then clears it. EndClick sets the count to -1, which no count from 0 up can match, so
// only the time remains.
int32_t TakeClickState(int32_t skippedSends)
{
    const bool isThatClick = skippedSends >= 0 && skippedSends == g_ClickSendCount;
    if (isThatClick || GetTickCount64() - g_ClickTick < kClickMilliseconds)
        return g_ClickButtonState;
    if (skippedSends >= 0 && skippedSends > g_ClickSendCount)
        g_ClickButtonState = 0; // events were sent since, so the click is over
    return 0;
}

bool IsDown(int key, InputStateBit bit)
{
    // -1 has all bits set, so it must be ruled out before the mask test.
    const int32_t injected = g_ReplayInputState;
    return injected != -1 ? (injected & bit) != 0 : GetKeyState(key) < 0;
}

} // namespace

void RememberClick(int32_t skippedSends)
{
    SetClick(1, skippedSends);
}

void ForgetClick()
{
    SetClick(0, -1);
}

void EndClick()
{
    g_ClickSendCount = -1;
}

int32_t GetInputState(int32_t skippedSends)
{
    const int32_t injected = g_ReplayInputState;
    if (injected != -1)
        return injected;
    int32_t state = TakeClickState(skippedSends);
    for (const auto& known : kKeys)
        if (GetKeyState(known.key) < 0)
            state |= known.bit;
    // The low bit is the toggle state; a negative value means that the key is held.
    return GetKeyState(VK_CAPITAL) & 1 ? state | kCapsLockOn : state;
}

bool IsAltDown()
{
    return IsDown(VK_MENU, kAltDown);
}

bool IsShiftDown()
{
    return IsDown(VK_SHIFT, kShiftDown);
}

bool IsCtrlDown()
{
    return IsDown(VK_CONTROL, kCtrlDown);
}

bool IsRightButtonDown()
{
    return IsDown(VK_RBUTTON, kRightButtonDown);
}

} // namespace client
