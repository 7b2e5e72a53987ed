// The records that tell the server about keys, mouse buttons and places of elements.
#include "base/process/input_state.h"
#include "base/records/client_event_records.h"

#include "platform/system/clock.h"
#include "platform/window/input.h"
#include "tests/base/hex.h"

#include <gtest/gtest.h>

#include <array>

namespace client {
namespace {

// The keyboard table, the replay value and the remembered click outlive a test, so TearDown puts
// all three back before the next one starts.
class InputState : public testing::Test
{
protected:
    void TearDown() override
    {
        SetKeyboardState(std::array<BYTE, 256>().data());
        g_ReplayInputState = -1;
        ForgetClick();
    }

    TestClock mClock;
};

TEST_F(InputState, ReplayStandsInForTheKeyboard)
{
    std::array<BYTE, 256> keys{};
    // In a Windows key table the high bit means held down and the low bit means switched on.
    keys[VK_MENU] = keys[VK_RBUTTON] = 0x80;
    keys[VK_CAPITAL] = 1;
    SetKeyboardState(keys.data());
    EXPECT_EQ(GetInputState(), kAltDown | kRightButtonDown | kCapsLockOn);
    EXPECT_TRUE(IsAltDown() && IsRightButtonDown() && !IsCtrlDown() && !IsShiftDown());

    g_ReplayInputState = kCtrlDown;
    EXPECT_EQ(GetInputState(), kCtrlDown);
    EXPECT_TRUE(IsCtrlDown() && !IsAltDown());
    g_ReplayInputState = 0;
    EXPECT_FALSE(IsAltDown()) << "no key is a state, too";
}

TEST_F(InputState, ReportsTheButtonOfAClickAfterItWentUp)
{
    RememberClick(7);
    EXPECT_EQ(GetInputState(), kLeftButtonDown);
    // After 32 ms the button counts as up, unless the caller names the event of the click.
    mClock.Advance(32);
    EXPECT_EQ(GetInputState(), 0);
    EXPECT_EQ(GetInputState(7), kLeftButtonDown);
    EXPECT_EQ(GetInputState(8), 0);
    EXPECT_EQ(GetInputState(7), 0) << "the later event ended the click";
}

TEST(ClientEventRecords, TravelOnlyWhenSomethingChanged)
{
    S_PCE_PosSize place(205);
    EXPECT_EQ(static_cast<uint32_t>(place.Hash()), 0xC46F6749);
    // -1 lets the first report through. ReportIfChanged then keeps the hash, so the second call
    // adds nothing and one record of 40 bytes remains: 8 for the head and 32 for the fields.
    int32_t lastHash = -1;
    C_Buffer buffer;
    place.ReportIfChanged(lastHash, buffer);
    place.ReportIfChanged(lastHash, buffer);
    EXPECT_EQ(Hex(buffer), "28000000 00000000 00000000 CD000000 00000000 00000000 00000000 00000000 00000000 00000000");

    C_Buffer keys;
    // A last hash of 0 holds the report back, while Write sends it regardless.
    int32_t unwanted = 0;
    S_PCE_FEKeystate(kCtrlDown).ReportIfChanged(unwanted, keys);
    EXPECT_EQ(keys.GetDataLength(), 0);
    S_PCE_FEKeystate(kCtrlDown).Write(keys);
    EXPECT_EQ(Hex(keys), "14000000 00000000 01000000 00000000 00040000");
}

} // namespace
} // namespace client
