// Random users work with random controls, while the program sends them messages. What is seen, what the parent hears
// and what the messages return is compared with earlier runs.
#include "tests/platform/control_parameters.h"
#include "tests/platform/draw_canvas.h"
#include "tests/platform/random_groups.h"

#include "platform/system/system_values.h"
#include "platform/testing/random_user.h"
#include "platform/testing/screen.h"
#include "platform/window/input.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"
#include "platform/window/scrolling.h"

#include <gtest/gtest.h>

namespace platform::any_controls {

namespace {

// Each seed makes a desk: a parent window with four random controls, on which the program acts
// between looks at the screen. Actions, answers and whatever the parent hears go into one story,
// which Go returns with a digest of the pixels. Window messages find the desk through a static
// pointer, so only one desk may exist at a time. All choices come from one series of dice, also
// those made while a message is being handled, so the order of the draws is part of the result.
constexpr RECT kScreen = {0, 0, 300, 180};

class Desk
{
public:
    // The desk is registered before the window exists, but mParent is still zero while
    // CreateWindow runs, so the messages of creation get the default treatment.
    explicit Desk(uint32_t seed)
        : mDice(seed)
    {
        sDesk = this;
        WNDCLASS windowClass;
        windowClass.lpfnWndProc = Procedure;
        windowClass.lpszClassName = u"desk";
        RegisterClass(&windowClass);
        mParent =
            CreateWindow(u"desk", u"", WS_POPUP | WS_VISIBLE, 0, 0, kScreen.right, kScreen.bottom, 0, 0, 0, nullptr);
        mThings.font = CreateFont(-20, 0, 0, 0, FW_NORMAL, 0, 1, 0, DEFAULT_CHARSET, 0, 0, 0, 0, u"Arial");
        mThings.images = ImageList_Create(16, 12, ILC_COLOR32, 0, 0);
        const HDC dc = CreateCompatibleDC(0);
        // Three images of 16 by 12 side by side. Row y shows its first y pixels in each, and the
        // rest has the colour that becomes transparent; red grows with x, which tells the images
        // apart.
        const HBITMAP bitmap = CreateBitmap(48, 12, 1, 32, nullptr);
        SelectObject(dc, bitmap);
        for (int x = 0; x < 48; ++x)
            for (int y = 0; y < 12; ++y)
                SetPixelV(dc, x, y, x % 16 < y ? RGB(x * 5, 90, 200) : RGB(255, 0, 255));
        // The bitmap must be out of the context before the image list reads it.
        DeleteDC(dc);
        // The list keeps its own copy, so the bitmap can go.
        ImageList_AddMasked(mThings.images, bitmap, RGB(255, 0, 255));
        DeleteObject(bitmap);
        for (int id = 1; id <= 4; ++id)
            MakeControl(id);
    }
    ~Desk()
    {
        // The controls go with their parent, and before the images and the font they may still
        // use. The desk is forgotten last, so messages sent during destruction are still heard.
        DestroyWindow(mParent);
        ImageList_Destroy(mThings.images);
        DeleteObject(mThings.font);
        sDesk = nullptr;
    }
    Desk(const Desk&) = delete;
    Desk& operator=(const Desk&) = delete;

    // The program does something, and then the screen is looked at.
    std::string Go()
    {
        for (int count = mDice.UpTo(3); count > 0; --count)
            Act(mDice.Pick(mControls));
        // Lets waiting work such as painting finish, so that the pixels show the effect of the
        // actions.
        Screen().Run();
        const std::vector<uint32_t> pixels = Screen().Pixels();
        // The story is emptied as it is returned, so each step tells only its own events.
        return std::exchange(mStory, {}).Text() + DigestOf(pixels.data(), pixels.size() * sizeof pixels[0]);
    }

private:
    struct Made
    {
        // Points into the static list of Kinds, which outlives every desk.
        const Kind* kind;
        HWND window;
    };

    void MakeControl(int id)
    {
        const Kind& kind = mDice.Pick(Kinds());
        DWORD style = WS_CHILD | WS_VISIBLE | mDice.Pick(kind.kinds);
        for (const DWORD flag : kind.flags)
            style |= mDice.OneIn(4) ? flag : 0;
        style |= mDice.OneIn(3) ? WS_GROUP : 0;
        const auto [width, height] = mDice.Numbers<2>(16, 80);
        const WCHAR* const text = mDice.Pick(kTexts);
        // The controls stand in two rows of two: the third is at 5, 92 and the fourth at 155, 92.
        // The width is at most 80 * 9 / 5 = 144 and the height 80, so at first none covers its
        // neighbour.
        const HWND window = CreateWindow(kind.className, text, style, (id - 1) % 2 * 150 + 5, (id - 1) / 2 * 88 + 4,
                                         width * 9 / 5, height, mParent, static_cast<HMENU>(id), 0, nullptr);
        // Both lists are extended before the first message, which may already ask for a sibling.
        mControls.push_back({&kind, window});
        mThings.controls.push_back(window);
        mStory << "made" << std::u16string(kind.className) << style << width << height;
        // The first message of a kind adds content, so most later messages find something to work
        // on.
        for (int count = mDice.UpTo(6); count > 0; --count)
            Send(window, kind.messages[0]);
    }

    void Act(const Made& control)
    {
        const HWND window = control.window;
        // Drawn for every action, also for those that have no place.
        const POINT place = mDice.Point(0, 200);
        switch (mDice.UpTo(16)) {
        case 0: mStory << "enable" << EnableWindow(window, !mDice.OneIn(4)); break;
        case 1:
            mStory << "focus";
            SetFocus(window);
            break;
        // The size of 60 by 40 is ignored because of SWP_NOSIZE, as the position is in the next
        // case.
        case 2: mStory << "move" << SetWindowPos(window, 0, place.x, place.y, 60, 40, SWP_NOZORDER | SWP_NOSIZE); break;
        case 3: mStory << "size" << SetWindowPos(window, 0, 0, 0, place.x, place.y, SWP_NOZORDER | SWP_NOMOVE); break;
        case 4: {
            // A control draws itself into any context.
            Canvas canvas(120, 60, 0xC0C0C0);
            SendMessage(window, mDice.OneIn(2) ? WM_PAINT : WM_PRINTCLIENT, canvas.dc, 0);
            // All 60 rows in bytes, so any changed pixel changes the digest.
            mStory << "draw" << DigestOf(canvas.surface->Pixels(0), size_t{60} * canvas.surface->Stride());
            break;
        }
        case 5:
            if (!control.kind->flags.empty()) {
                const auto flag = static_cast<LONG_PTR>(mDice.Pick(control.kind->flags));
                // Switches the style on if it was off and off if it was on, behind the back of a
                // control that may have read it at creation.
                SetWindowLong(window, GWL_STYLE, GetWindowLong(window, GWL_STYLE) ^ flag);
                mStory << "style" << flag;
                // A new style alone does not cause painting.
                InvalidateRect(window, nullptr, TRUE);
            }
            break;
        case 6: Send(window, mDice.Pick(kForAll)); break;
        default: Send(window, mDice.Pick(control.kind->messages));
        }
    }

    void Send(HWND window, const Message& message)
    {
        // Two declarations in a row fix the order of the draws, which the arguments of a call
        // would not. Both objects stay until the end, since the control writes into their memory.
        Parameter first(message.wParam, mDice, mThings), second(message.lParam, mDice, mThings);
        mStory << "send" << message.number;
        const LRESULT result = SendMessage(window, message.number, static_cast<WPARAM>(first.value), second.value);
        // These messages answer with the former handle, whose value may change from run to run, so
        // only its presence is told.
        const bool isHandle =
            message.wParam == Is::Sibling || message.wParam == Is::Icon || message.lParam == Is::Pictures;
        mStory << (isHandle ? result != 0 : result);
        first.Tell(mStory);
        second.Tell(mStory);
        // Filled only by a control that offered a way back: a 3 is typed and then taken back.
        if (second.wayBack) {
            Screen().Type(u"3");
            second.wayBack();
        }
    }

    // --- What the parent hears ---

    void Draw(const DRAWITEMSTRUCT& item)
    {
        mStory << "draw item" << item.CtlType << item.CtlID << item.itemID << item.itemAction << item.itemState
               << item.rcItem << item.itemData;
        FillRect(item.hDC, &item.rcItem,
                 GetSysColorBrush(item.itemState & ODS_SELECTED ? COLOR_HIGHLIGHT : COLOR_INFOBK));
        // Without this the text would paint its own background over the colour of the selection.
        SetBkMode(item.hDC, TRANSPARENT);
        TextOut(item.hDC, item.rcItem.left + 2, item.rcItem.top, u"own", 3);
        if (item.itemState & ODS_FOCUS)
            DrawFocusRect(item.hDC, &item.rcItem);
    }

    // Tells the story of what controls report and answers as a parent would. Whatever is not
    // answered here ends in DefWindowProc.
    LRESULT Hear(UINT message, WPARAM wParam, LPARAM lParam)
    {
        switch (message) {
        case WM_COMMAND: mStory << "command" << LOWORD(wParam) << HIWORD(wParam); return 0;
        case WM_HSCROLL:
        case WM_VSCROLL: mStory << "scroll" << message << LOWORD(wParam) << HIWORD(wParam); return 0;
        case WM_NOTIFY: {
            // Every notification begins with this header, and its code decides which larger record
            // may be read.
            const auto& header = *reinterpret_cast<const NMHDR*>(lParam);
            mStory << "notify" << header.idFrom << static_cast<int>(header.code);
            if (header.code == DTN_FORMAT) {
                auto& name = *reinterpret_cast<NMDATETIMEFORMAT*>(lParam);
                mStory << name.pszFormat << name.st.wMonth;
                // A literal, so it is still there when the control reads it after the return.
                name.text = u"Name";
            } else if (header.code == TBN_DROPDOWN) {
                const auto& button = *reinterpret_cast<const NMTOOLBAR*>(lParam);
                mStory << button.iItem << button.rcButton;
            }
            // A true answer forbids the change of tab. The dice are thrown only for this
            // notification.
            return header.code == TCN_SELCHANGING && mDice.OneIn(4);
        }
        case WM_MEASUREITEM: {
            auto& item = *reinterpret_cast<MEASUREITEMSTRUCT*>(lParam);
            mStory << "measure" << item.CtlType << item.CtlID << item.itemID << item.itemHeight << item.itemData;
            // Heights of 14, 19 and 24 in turn: item 4 gets 14 + 1 * 5 = 19.
            item.itemHeight = 14 + item.itemID % 3 * 5;
            return TRUE;
        }
        case WM_DRAWITEM: Draw(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam)); return TRUE;
        case WM_CTLCOLOREDIT:
        case WM_CTLCOLORSTATIC:
        case WM_CTLCOLORLISTBOX:
            // With all four controls made, this colours the first and the third and leaves the
            // others with the default, so both ways are seen.
            if (mControls.size() % 2 == 0 && GetDlgCtrlID(static_cast<HWND>(lParam)) % 2) {
                SetTextColor(static_cast<HDC>(wParam), RGB(160, 0, 0));
                SetBkColor(static_cast<HDC>(wParam), RGB(255, 240, 200));
                return static_cast<LRESULT>(GetSysColorBrush(COLOR_INFOBK));
            }
            break;
        default: break;
        }
        return DefWindowProc(mParent, message, wParam, lParam);
    }

    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
    {
        // The desk is missing before and after its life, and its window while it is being created.
        return sDesk && sDesk->mParent ? sDesk->Hear(message, wParam, lParam)
                                       : DefWindowProc(window, message, wParam, lParam);
    }

    // A window procedure is a plain function, and this is how it reaches the object.
    static inline Desk* sDesk = nullptr;
    DrawingDice mDice;
    Story mStory;
    HWND mParent = 0;
    Things mThings;
    std::vector<Made> mControls;
};

} // namespace

// The parameter is the number of a group of seeds.
class RandomControls : public testing::TestWithParam<int>
{
};

TEST_P(RandomControls, BehaveAsBefore)
{
    // Every seed gets a new desk, so no run depends on the one before.
    ExpectGroup("controls", GetParam(), 5, [](uint32_t seed) { return WorkAt<Desk>(kScreen, seed); });
}

// The end is not included: the groups are 0 to 23.
INSTANTIATE_TEST_SUITE_P(All, RandomControls, testing::Range(0, 24));

} // namespace platform::any_controls
