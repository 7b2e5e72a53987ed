// Controls, dialogs and menus, used through their C++ objects.
#include "platform/controls/button.h"
#include "platform/controls/controls.h"
#include "platform/controls/edit.h"
#include "platform/controls/toolbar.h"
#include "platform/dialog/message_box.h"
#include "platform/draw/bitmap.h"
#include "platform/draw/fills.h"
#include "platform/framework/controls.h"
#include "platform/framework/data_exchange.h"
#include "platform/framework/dialog.h"
#include "platform/framework/frame.h"
#include "platform/framework/menu.h"
#include "platform/framework/thread.h"
#include "platform/testing/answers.h"
#include "platform/testing/screen.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace platform {
namespace {

// Drives edits, list boxes, spin buttons, toolbars, menus and clipboard data through their C++
// objects and checks what comes of it. Each test sets up a TestStage, makes its windows, acts on
// them with calls, messages or clicks, and then reads back states, texts or pixels. Counting and
// Writer are the listeners: the first gets the notifications and colour requests of its own
// control, the second is a frame that says what state a command has and notes which commands were
// run. Pixels are read after Screen().Run(), so that the windows have drawn by then.
class Counting : public CEdit
{
public:
    int mChanges = 0;

protected:
    BOOL OnReflectedCommand(UINT code) override
    {
        mChanges += code == EN_CHANGE;
        return FALSE;
    }
    HBRUSH OnReflectedCtlColor(CDC* dc, UINT) override
    {
        dc->SetBkColor(RGB(10, 200, 10));
        // The brush is static because the caller paints with the returned handle after this method
        // has ended. A local one would be deleted with its object before that.
        static CBrush brush(RGB(10, 200, 10));
        return brush;
    }
};

TEST(ControlObjects, WrapTheMessagesOfTheirControl)
{
    const TestStage stage;
    CWnd form;
    form.CreateEx(0, nullptr, u"Form", WS_POPUP | WS_VISIBLE, {0, 0, 300, 200}, nullptr, 0);

    Counting edit;
    ASSERT_TRUE(edit.Create(WS_VISIBLE | ES_AUTOHSCROLL, {10, 10, 110, 30}, &form, 1));
    edit.SetWindowText(u"one two");
    edit.SetSel(4, 7);
    // The selection from 4 to 7 is "two", so the text becomes "one 2" and the caret stands behind
    // it at 5. SetWindowText and ReplaceSel each cause one EN_CHANGE, while SetSel causes none,
    // which makes 2.
    edit.ReplaceSel(u"2");
    int start, end;
    edit.GetSel(start, end);
    EXPECT_EQ(edit.GetWindowText(), u"one 2");
    EXPECT_EQ(start, 5);
    EXPECT_EQ(edit.mChanges, 2);
    Screen().Run();
    // The point is inside the edit, which ends at x 110, but to the right of its short text, so it
    // shows the brush of OnReflectedCtlColor.
    EXPECT_EQ(Screen().Pixel({100, 20}), RGB(10, 200, 10));

    CListBox list;
    ASSERT_TRUE(list.Create(WS_VISIBLE, {10, 40, 110, 100}, &form, 2));
    list.AddString(u"first");
    const int second = list.AddString(u"second");
    EXPECT_EQ(list.GetText(second), u"second");
    list.SetCurSel(second);
    EXPECT_EQ(list.GetCurSel(), second);

    CSpinButtonCtrl spin;
    ASSERT_TRUE(spin.Create(WS_VISIBLE, {120, 10, 136, 30}, &form, 3));
    spin.SetRange32(-10, 10);
    spin.SetPos32(-3);
    EXPECT_EQ(spin.GetPos32(), -3);
}

class Writer : public CFrameWnd
{
public:
    std::vector<UINT> mRun;

protected:
    BOOL OnUpdateCommand(CCmdUI* item) override
    {
        // Command 102 gets no answer here, in contrast to 101, which is answered and disabled. The
        // test needs both cases, since bars and menus treat them differently.
        if (item->m_nID > 101)
            return FALSE;
        item->Enable(item->m_nID == 100);
        item->SetCheck(item->m_nID == 100);
        return TRUE;
    }
    BOOL OnExecuteCommand(UINT id) override
    {
        mRun.push_back(id);
        return TRUE;
    }
};

TEST(ControlObjects, StaticTextsHaveTheBackgroundOfTheirDialog)
{
    TestStage stage;
    RegisterControls();
    CWnd dialog;
    dialog.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, {0, 0, 200, 50}, nullptr, 0);
    CreateWindowEx(0, WC_STATIC, u"Customer", WS_CHILD | WS_VISIBLE, 0, 0, 200, 50, dialog.m_hWnd, 1, 0, nullptr);
    const std::vector<uint32_t> pixels = Screen().Run().Pixels(dialog.m_hWnd);
    // The top byte is masked off before the comparison, so a white pixel counts whatever that byte
    // holds. A single white one would mean that the static text has not taken over the background
    // of its dialog.
    EXPECT_EQ(std::ranges::count(pixels, 0xFFFFFFu, [](uint32_t pixel) { return pixel & 0xFFFFFF; }), 0);
    dialog.DestroyWindow();
}

TEST(ControlObjects, ShowTheStateOfCommands)
{
    const TestStage stage;
    auto* frame = new Writer;
    frame->Create(nullptr, u"Frame", WS_POPUP | WS_VISIBLE, {0, 0, 300, 200});

    CToolBar bar;
    ASSERT_TRUE(bar.Create(frame));
    // The 0 stands for a separator. It counts as a button, which is why four are expected below.
    const UINT commands[] = {100, 0, 101, 102};
    ASSERT_TRUE(bar.SetButtons(commands));
    bar.SetSizes({23, 22}, {16, 15});
    frame->RecalcLayout();
    EXPECT_EQ(bar.GetButtonCount(), 4);
    EXPECT_GT(bar.WindowRect().Height(), 21);
    EXPECT_EQ(bar.WindowRect().Width(), 300);
    // The update is sent by hand because no idle loop runs here. It makes the bar ask the frame
    // about each of its commands.
    bar.SendMessage(WM_IDLEUPDATECMDUI, TRUE);
    EXPECT_EQ(bar.SendMessage(TB_GETSTATE, 100), TBSTATE_ENABLED | TBSTATE_CHECKED);
    EXPECT_EQ(bar.SendMessage(TB_GETSTATE, 101), 0);
    EXPECT_EQ(bar.SendMessage(TB_GETSTATE, 102), 0) << "nobody speaks for it";
    CRect button;
    bar.GetItemRect(0, button);
    // GetItemRect answers in coordinates of the bar, but the click needs those of the screen.
    bar.ClientToScreen(button);
    Screen().Click(button.CenterPoint());
    EXPECT_EQ(frame->mRun, (std::vector<UINT>{100}));

    CMenu menu;
    menu.CreatePopupMenu();
    for (const UINT id : {100u, 101u, 102u})
        menu.AppendMenu(MF_STRING, id, u"Item");
    UINT states[3] = {};
    // The states are read while the menu is open, after the frame has been asked about the items,
    // and are checked once TrackPopupMenu is back.
    Answers().MenuPart([&] {
        for (UINT i = 0; i < 3; ++i)
            states[i] = menu.GetMenuState(i, MF_BYPOSITION);
    });
    Answers().MenuCommand(100);
    menu.TrackPopupMenu(0, 10, 10, frame);
    Screen().Run();
    EXPECT_EQ(states[0], MF_CHECKED);
    EXPECT_TRUE(states[1] & MF_DISABLED);
    // An item that nobody answers for stays enabled in a menu, whereas the same command was
    // disabled in the toolbar.
    EXPECT_EQ(states[2], 0u);
    EXPECT_EQ(frame->mRun, (std::vector<UINT>{100, 100}));
    frame->DestroyWindow();
}

TEST(ControlObjects, ButtonsBehindAGapHaveTheirOwnPictures)
{
    const TestStage stage;
    constexpr int kWidth = 16, kHeight = 15;
    constexpr COLORREF kColours[] = {RGB(200, 0, 0), RGB(0, 0, 200)}; // of the pictures
    const HBITMAP strip = CreateBitmap(2 * kWidth, kHeight, 1, 32, nullptr);
    const HDC dc = CreateCompatibleDC(0);
    SelectObject(dc, strip);
    for (int i = 0; i < 2; ++i)
        FillSolidRect(dc, {i * kWidth, 0, (i + 1) * kWidth, kHeight}, kColours[i]);
    // A bitmap can be selected into only one DC at a time, so this one is given up before the bar
    // gets the strip.
    DeleteDC(dc);
    CFrameWnd frame;
    frame.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, {0, 0, 300, 200}, nullptr, 0);
    CToolBar bar;
    ASSERT_TRUE(bar.Create(&frame));
    ASSERT_TRUE(bar.SetBitmap(strip));
    ASSERT_TRUE(bar.SetButtons(std::vector<UINT>{100, ID_SEPARATOR, 101}));
    bar.SetSizes({30, 26}, {kWidth, kHeight});
    frame.RecalcLayout();
    Screen().Run();
    // Positions count the separator, but the strip has no picture for it. Button 2 must therefore
    // show picture 2 / 2 = 1, the blue one.
    for (const int button : {0, 2}) {
        CRect rect;
        bar.GetItemRect(button, rect);
        EXPECT_EQ(rect.Size(), CSize(30, 26));
        bar.ClientToScreen(rect);
        EXPECT_EQ(Screen().Pixel(rect.CenterPoint()), kColours[button / 2]) << button;
    }
}

TEST(ControlObjects, OfferDataThatIsCreatedOnRequest)
{
    const TestStage stage;
    struct DataSource : COleDataSource
    {
        BOOL OnRenderGlobalData(UINT, HGLOBAL* block) override
        {
            ++mAsked;
            *block = GlobalFromText(u"late");
            return TRUE;
        }
        int mAsked = 0;
    };
    const auto source = std::make_shared<DataSource>();
    // Only the format is promised here. The text is made in OnRenderGlobalData when somebody
    // fetches it, so mAsked stays 0 after SetClipboard and is 1 after GetGlobalData; asking
    // whether the format is available does not count.
    source->DelayRenderData(CF_UNICODETEXT);
    source->SetClipboard();
    EXPECT_EQ(source->mAsked, 0);
    COleDataObject object;
    EXPECT_TRUE(object.IsDataAvailable(CF_UNICODETEXT));
    const HGLOBAL block = object.GetGlobalData(CF_UNICODETEXT);
    EXPECT_EQ(std::u16string(static_cast<const WCHAR*>(GlobalLock(block))), u"late");
    GlobalFree(block);
    EXPECT_EQ(source->mAsked, 1);

    // Each receiver gets a block of his own, and frees it.
    source->CacheGlobalData(CF_UNICODETEXT, GlobalFromText(u"ready"));
    COleDataObject dropped;
    dropped.Attach(source);
    for (int receiver = 0; receiver < 2; ++receiver) {
        const HGLOBAL copy = dropped.GetGlobalData(CF_UNICODETEXT);
        const auto* const text = static_cast<const WCHAR*>(GlobalLock(copy));
        ASSERT_NE(text, nullptr);
        EXPECT_EQ(std::u16string(text), u"ready");
        GlobalFree(copy);
    }
}

} // namespace
} // namespace platform
