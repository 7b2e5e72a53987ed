// A window with widgets that have random options. A random user works there, while the owner changes the options:
//
//     TEST(RandomButtons, BehaveAsBefore)
//     {
//         ExpectScenes<C_Buttons>("buttons"); // a class made from C_Scene
//     }
#pragma once

#include "tests/gui/random_thread.h"
#include "tests/outcomes.h"

#include "graphics/drawing/frames.h"

#include "platform/controls/controls.h"
#include "platform/framework/thread.h"
#include "platform/framework/wnd.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/testing/answers.h"
#include "platform/testing/random_user.h"
#include "platform/testing/screen.h"
#include "platform/window/key_use.h"

#include <gtest/gtest.h>

namespace client::random_widgets {

inline constexpr const char16_t* kCaptions[] = {u"",           u"Save",       u"&Open", u"A long caption with words",
                                                u"Two\nlines", u"\u00C4ndern"};

inline HFONT Font()
{
    return C_Font("Arial", 9).GetFont();
}

inline COLORREF AnyColour(Dice& dice)
{
    return dice.Pick(std::initializer_list<COLORREF>{0, 0xFFFFFF, 0x804020, 0x2040C0, 0x90D0F0, 0xC0C0C0});
}

// The window around the widgets, which notes what they tell.
class C_Scene : public CWnd
{
public:
    static constexpr RECT kScreen{0, 0, 300, 220};

    explicit C_Scene(Dice& dice)
        : mDice(dice)
    {
        RegisterControls();
        CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, kScreen, nullptr, 0);
    }
    virtual void Change() {}                        // by the owner
    virtual bool IsClosed() const { return false; } // then the owner opens something
    std::string TakeHeard() { return std::exchange(mHeard, {}); }

protected:
    void Tell(const std::string& what) { mHeard += what + "; "; }
    void Tell(const char* what, int32_t number) { Tell(what + std::to_string(number)); }
    bool Maybe() { return mDice.OneIn(2); }
    POINT AnyPlace()
    {
        const int x = mDice.UpTo(kScreen.right);
        return {x, mDice.UpTo(kScreen.bottom)};
    }
    BOOL OnEraseBkgnd(CDC* dc) override
    {
        FillSolid(dc->m_hDC, ClientRect(), 0xE8F0F0);
        return TRUE;
    }
    BOOL OnCommand(WPARAM wParam, LPARAM) override
    {
        Tell("command ", static_cast<int32_t>(wParam));
        return FALSE;
    }

    Dice& mDice;
    C_PictureThread mThread;

private:
    std::string mHeard;
};

// What a user sees and the owner hears, step by step.
template <class Scene> std::string PlayScene(uint32_t seed)
{
    const TestStage stage(true);
    SetMonitors({{Scene::kScreen, Scene::kScreen}});
    CWinApp application;
    Answers().LetBoxesAppear();
    Dice dice(seed);
    Scene scene(dice);
    Screen().Key(VK_SHIFT); // else the test before has pressed the last key
    platform::RandomUser user(
        seed,
        [&] {
            const auto look = [] {
                const std::vector<uint32_t> pixels = Screen().Pixels();
                return DigestOf(pixels.data(), pixels.size() * sizeof pixels[0]) + ' ';
            };
            std::string seen = look() + "key use " + std::to_string(static_cast<int>(platform::GetKeyUse())) + "; " +
                               scene.TakeHeard();
            if (scene.IsClosed() || dice.OneIn(3)) {
                scene.Change();
                seen += look() + scene.TakeHeard();
            }
            return seen;
        },
        25);
    return user.Work();
}

template <class Scene> void ExpectScenes(const std::string& name, uint32_t count = 30)
{
    for (uint32_t seed = 1; seed <= count; ++seed)
        ExpectOutcome("gui/outcomes.txt", name + ' ' + std::to_string(seed), PlayScene<Scene>(seed));
}

} // namespace client::random_widgets
