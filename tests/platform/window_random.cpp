// Random operations on random windows, and random acts of the user between them. All that the windows are told, what
// the operations return, how the tree looks afterwards and what is on the screen are the same as in an earlier run.
#include "random_windows.h"

#include "platform/menu/menu.h"
#include "platform/window/place.h"

#include <gtest/gtest.h>

#include <functional>

namespace platform {
namespace {

// One run of random operations, decided wholly by its seed. Each operation writes its name, what
// it picked and what it got into the same story as the messages of the windows. All choices come
// from one series of rolls, so a roll added, removed or moved changes everything that follows it.
class Shuffle
{
public:
    explicit Shuffle(uint32_t seed)
        : mDice(seed)
    {
        SetMonitors({{{0, 0, 400, 300}, {0, 0, 400, 280}}});
    }

    std::string Run(int steps)
    {
        // The first window can be used, so that there is something for the user to do.
        const HMENU menu = CreateMenu(), entries = CreatePopupMenu();
        AppendMenu(entries, MF_STRING, 11, u"&New");
        AppendMenu(entries, MF_STRING | MF_GRAYED, 12, u"&Open");
        AppendMenu(menu, MF_POPUP, entries, u"&File");
        AppendMenu(menu, MF_STRING, 13, u"&Help");
        CreateWindowEx(0, u"telling", u"First", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 30, 20, 300, 220, 0, menu, 0,
                       nullptr);
        // Comes before the first operation, since any of them may start a loop that needs a user
        // to end it.
        GoOnInLoops();
        for (int i = 0; i < 5; ++i)
            Create();
        for (int i = 0; i < steps; ++i) {
            const Operation& operation = ChooseOperation();
            // The name goes first, so that the picks, results and messages of the operation follow
            // it on its line.
            mWindows.story << operation.name;
            (this->*operation.run)();
            mWindows.story << '\n';
            // After every eighth step, so 7 times in 60 steps, the last time at i = 55. The tree
            // is told before waiting messages are handled and the picture after that, when the
            // windows have been painted.
            if (i % 8 == 7) {
                mWindows.TellTree();
                Screen().Run();
                mWindows.TellPicture();
            }
        }
        // GoOnInLoops always leaves one more step waiting. That step holds this object and must
        // not outlive it.
        Screen().DropSteps();
        DestroyMenu(menu);
        for (const ULONG_PTR timer : mTimers)
            KillTimer(0, timer); // would last longer than the windows
        return mWindows.story.str();
    }

private:
    struct Operation
    {
        const char* name;
        void (Shuffle::*run)();
    };
    const Operation& ChooseOperation();

    // Picks a window and tells its name. The result is 0 when there are no windows, and otherwise
    // about once in 30 times, so that the operations also meet a missing window. Without windows
    // the dice are not rolled at all.
    HWND Any()
    {
        const std::vector<HWND> all = mWindows.All();
        const HWND window = all.empty() || mDice.OneIn(30) ? 0 : mDice.Pick(all);
        mWindows.story << ' ' << mWindows.NameOf(window);
        return window;
    }
    // The 0 chosen here leaves no name in the story, whereas one that comes from Any does.
    HWND AnyOrNone() { return mDice.OneIn(4) ? 0 : Any(); }
    // Mostly sizes that suit the screen, but one in 20 may be negative or far larger than the
    // monitor. AnyRect can therefore return a rectangle whose right side lies left of its left
    // one.
    int Length() { return mDice.OneIn(20) ? mDice.Between(-5, 2000) : mDice.UpTo(250); }
    RECT AnyRect()
    {
        const int left = mDice.Between(-20, 200), top = mDice.Between(-20, 150);
        return {left, top, left + Length(), top + Length()};
    }
    // The monitor is 400 by 300, as set in the constructor.
    POINT AnyPoint() { return {mDice.UpTo(400), mDice.UpTo(300)}; }
    template <class Value> void Tell(const Value& value) { mWindows.story << " = " << value; }
    void TellWindow(HWND window) { mWindows.story << " = " << mWindows.NameOf(window); }

    void Create()
    {
        // Keeps the tree small: with 14 windows one more is still created, with 15 none.
        if (mWindows.All().size() > 14)
            return;
        const HWND parent = mDice.OneIn(20) ? GetDesktopWindow() : AnyOrNone();
        // A child needs a parent. One in 5 windows that have one becomes a popup all the same, and
        // then the parent is its owner.
        DWORD style = parent && !mDice.OneIn(5) ? WS_CHILD : WS_POPUP;
        style |= mDice.PickFlags(kStyles);
        if (!mDice.OneIn(5))
            style |= WS_VISIBLE;
        const DWORD exStyle = mDice.OneIn(2) ? mDice.PickFlags(kExStyles) : 0;
        RECT rect = AnyRect();
        // Must be taken before rect.left may become CW_USEDEFAULT, which is no coordinate to
        // calculate with.
        int width = rect.right - rect.left;
        if (mDice.OneIn(15))
            rect.left = CW_USEDEFAULT;
        if (mDice.OneIn(15))
            width = CW_USEDEFAULT;
        // Class names do not depend on case, so the capitals must find the class too.
        const char16_t* const name = mDice.OneIn(2) ? u"telling" : u"TELLING double";
        // For a child this argument is not a menu but its id. The ids come from a small range, so
        // that several children share one and AskTree often finds one.
        const HMENU id = style & WS_CHILD ? static_cast<HMENU>(mDice.UpTo(10)) : 0;
        TellWindow(CreateWindowEx(exStyle, name, mDice.Pick(kTexts), style, rect.left, rect.top, width,
                                  rect.bottom - rect.top, parent, id, 0, nullptr));
    }
    void Destroy()
    {
        // Only one in 3 does anything, so that windows do not vanish faster than they are created.
        if (mDice.OneIn(3))
            Tell(DestroyWindow(Any()));
    }

    // Menus and drags have loops of their own, in which the user does something and then leaves.
    void GoOnInLoops()
    {
        // Puts itself back first, which only queues the next step, so a loop that goes on finds
        // another one. A step moves the mouse in 1/3 of the cases, presses one of the listed keys
        // in 2/9 and Escape in 4/9, so that a loop comes to its end sooner or later.
        Screen().Later([this] {
            GoOnInLoops();
            mWindows.story << " (loop)";
            if (mDice.OneIn(3))
                MoveMouse();
            else if (mDice.OneIn(3))
                Screen().Key(mDice.Pick({VK_DOWN, VK_UP, VK_RIGHT, VK_LEFT, VK_RETURN}));
            else
                Screen().Key(VK_ESCAPE);
        });
    }

    // --- Tree ---
    void ChangeParent()
    {
        // Picked in a statement of its own, here and in the other operations. The order in which
        // arguments are evaluated is left to the compiler, and another order of rolls would tell
        // another story.
        const HWND window = Any();
        TellWindow(SetParent(window, AnyOrNone()));
    }
    void AskTree()
    {
        const HWND window = Any(), other = Any();
        // GW_ constants end at 6, so the 9 asks for a relation that does not exist.
        for (const UINT which : {GW_HWNDFIRST, GW_HWNDLAST, GW_HWNDNEXT, GW_HWNDPREV, GW_OWNER, GW_CHILD, 9u})
            TellWindow(GetWindow(window, which));
        for (const UINT which : {GA_PARENT, GA_ROOT, GA_ROOTOWNER})
            TellWindow(GetAncestor(window, which));
        TellWindow(GetParent(window));
        Tell(IsChild(other, window));
        TellWindow(GetDlgItem(window, mDice.UpTo(10)));
        // Captures nothing, as it has to become a plain callback, and gets the windows through its
        // data instead. It stops at the first window with the id 5, so the story also shows that
        // the enumeration ends there and what it returns then.
        const auto visit = [](HWND child, LPARAM data) -> BOOL {
            auto& windows = *reinterpret_cast<TellingWindows*>(data);
            windows.story << ' ' << windows.NameOf(child);
            return GetDlgCtrlID(child) != 5;
        };
        Tell(EnumChildWindows(window, visit, reinterpret_cast<LPARAM>(&mWindows)));
        Tell(EnumThreadWindows(GetCurrentThreadId(), visit, reinterpret_cast<LPARAM>(&mWindows)));
        for (const BOOL previous : {FALSE, TRUE}) {
            // The second window is any one, and need not lie in the first.
            TellWindow(GetNextDlgTabItem(window, other, previous));
            TellWindow(GetNextDlgGroupItem(window, other, previous));
        }
    }

    // --- Words ---
    void ChangeStyle() { FlipBit(GWL_STYLE, mDice.Pick(kStyles)); }
    void ChangeExStyle() { FlipBit(GWL_EXSTYLE, mDice.Pick(kExStyles)); }
    void FlipBit(int index, DWORD bit)
    {
        const HWND window = Any();
        // Adds the bit if it is missing and removes it if it is there. What is told is the value
        // before the change.
        Tell(SetWindowLong(window, index, GetWindowLong(window, index) ^ static_cast<LONG>(bit)));
    }
    void ChangeWord()
    {
        const HWND window = Any();
        // The 7 is none of the GWL_ constants but an offset into the extra bytes of the window.
        const int index = mDice.Pick({GWL_ID, GWL_USERDATA, 7});
        Tell(WithoutHandle(SetWindowLong(window, index, mDice.UpTo(20))));
        Tell(GetWindowLong(window, index));
        const char16_t* name = mDice.Pick(kTexts);
        Tell(SetProp(window, name, mDice.UpTo(20)));
        // Either removes the property just set or asks for one whose name may never have been set
        // on this window.
        Tell(mDice.OneIn(2) ? RemoveProp(window, name) : GetProp(window, mDice.Pick(kTexts)));
    }
    void ChangeText()
    {
        const HWND window = Any();
        Tell(SetWindowText(window, mDice.Pick(kTexts)));
        // Cleared because GetWindowText writes nothing when the count is 0, and the text is read
        // as a string below.
        WCHAR text[20] = {};
        Tell(GetWindowText(window, text, mDice.UpTo(20)));
        Tell(Utf8FromWide(text));
        Tell(GetWindowTextLength(window));
    }
    void ChangeIcon()
    {
        const HWND window = Any();
        const WPARAM which = mDice.OneIn(2) ? ICON_BIG : ICON_SMALL;
        // Only whether there was an icon is told, as the value of a handle may differ from run to
        // run.
        Tell(SendMessage(window, WM_SETICON, which,
                         static_cast<LPARAM>(mDice.OneIn(3) ? 0 : LoadCursor(0, IDC_HAND))) != 0);
        Tell(SendMessage(window, WM_GETICON, which, 0) != 0);
    }

    // --- Places ---
    void Place()
    {
        const HWND window = Any();
        const RECT rect = AnyRect();
        // Half of the time one of the special places in the order, otherwise behind some window,
        // which may be the same one.
        const HWND after = mDice.OneIn(2) ? mDice.Pick({HWND_TOP, HWND_BOTTOM, HWND_TOPMOST, HWND_NOTOPMOST}) : Any();
        const UINT flags = mDice.PickFlags(kPositionFlags);
        // Back to decimal at once, since the stream would write all later numbers of the story in
        // hex too.
        mWindows.story << std::hex << ' ' << flags << std::dec << rect;
        Tell(SetWindowPos(window, after, rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top, flags));
    }
    void Move()
    {
        const HWND window = Any();
        const RECT rect = AnyRect();
        Tell(MoveWindow(window, rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top, !mDice.OneIn(4)));
        // Tells whether the window really got the place, which its own limits or a missing window
        // may prevent.
        Tell(IsPlacedAt(window, rect));
    }
    void MoveSeveral()
    {
        HDWP list = BeginDeferWindowPos(3);
        for (int i = mDice.UpTo(4); i > 0; --i) {
            const HWND window = Any();
            const HWND after = mDice.Pick({HWND_TOP, HWND_BOTTOM});
            const RECT rect = AnyRect();
            // Each call may return another list, and only the latest one is valid. After a failure
            // it is 0, and the following calls get that.
            list = DeferWindowPos(list, window, after, rect.left, rect.top, rect.right - rect.left,
                                  rect.bottom - rect.top, mDice.PickFlags(kPositionFlags));
            Tell(list != 0);
        }
        Tell(EndDeferWindowPos(list));
    }
    void Show()
    {
        const HWND window = Any();
        // Goes over the SW_ commands by number. It is told before the call, as the messages that
        // it causes follow in the story.
        const int command = mDice.UpTo(10);
        Tell(command);
        Tell(ShowWindow(window, command));
    }
    void Raise() { Tell(BringWindowToTop(Any())); }
    void Enable()
    {
        const HWND window = Any();
        Tell(EnableWindow(window, !mDice.OneIn(3)));
    }
    void Shape()
    {
        const HWND window = Any();
        const RECT rect = AnyRect();
        // SetWindowRgn takes the region over, so it is not deleted here, unlike the one in Redraw.
        // The 0 takes the shape away again.
        const HRGN region = mDice.OneIn(3) ? 0 : CreateEllipticRgn(rect.left, rect.top, rect.right, rect.bottom);
        Tell(SetWindowRgn(window, region, mDice.OneIn(2)));
    }
    void MapPoints()
    {
        // A 0 here stands for the screen, so points are also converted to and from its
        // coordinates.
        const HWND from = AnyOrNone(), to = AnyOrNone();
        RECT rect = AnyRect();
        Tell(MapWindowPoints(from, to, &rect));
        Tell(rect);
        POINT point = AnyPoint();
        Tell(ClientToScreen(from, &point));
        Tell(ScreenToClient(to, &point));
        Tell(point);
        TellWindow(WindowFromPoint(AnyPoint()));
        rect = AnyRect();
        const DWORD style = mDice.PickFlags(kStyles), exStyle = mDice.PickFlags(kExStyles);
        Tell(AdjustWindowRectEx(&rect, style, mDice.OneIn(2), exStyle));
        Tell(rect);
    }

    // --- Painting ---
    void Redraw()
    {
        const HWND window = Any();
        const RECT rect = AnyRect();
        // Made even when the kind does not use it. RedrawWindow only reads it, so it is deleted
        // below in any case.
        const HRGN region = CreateEllipticRgn(rect.left, rect.top, rect.right, rect.bottom);
        const UINT flags = mDice.PickFlags(kRedrawFlags);
        const int kind = mDice.UpTo(3);
        // Kind 0 redraws the rectangle and kind 1 the region. Otherwise both are missing, which
        // means the whole window.
        Tell(RedrawWindow(window, kind == 0 ? &rect : nullptr, kind == 1 ? region : 0, flags));
        DeleteObject(region);
    }
    void Mark()
    {
        const HWND window = Any();
        const RECT rect = AnyRect();
        // Without a rectangle the whole client area is marked.
        const RECT* area = mDice.OneIn(4) ? nullptr : &rect;
        Tell(mDice.OneIn(3) ? ValidateRect(window, area) : InvalidateRect(window, area, mDice.OneIn(2)));
        if (mDice.OneIn(2))
            Tell(UpdateWindow(window));
    }
    void Draw()
    {
        const HWND window = AnyOrNone();
        const HDC dc = mDice.OneIn(2) ? GetDC(window) : GetWindowDC(window);
        RECT box, rect = AnyRect();
        Tell(GetClipBox(dc, &box));
        Tell(box);
        const HBRUSH brush = CreateSolidBrush(RGB(mDice.UpTo(256), 0, 200));
        // Without a window the DC is that of the screen, on which nothing is drawn. The colour has
        // been rolled by then, so the later rolls do not depend on this.
        if (window)
            FillRect(dc, &rect, brush);
        DeleteObject(brush);
        Tell(ReleaseDC(window, dc));
    }
    void Print()
    {
        const HWND window = Any();
        const HDC dc = CreateCompatibleDC(0);
        const HBITMAP bitmap = CreateBitmap(150, 100, 1, 32, nullptr);
        const HGDIOBJ former = SelectObject(dc, bitmap);
        SendMessage(window, WM_PRINT, dc, mDice.UpTo(32));
        std::vector<uint32_t> pixels(150 * 100);
        GetBitmapBits(bitmap, static_cast<LONG>(pixels.size() * 4), pixels.data());
        Tell(DigestOf(pixels.data(), pixels.size() * 4));
        // The bitmap has to leave the DC before it can be deleted.
        SelectObject(dc, former);
        DeleteObject(bitmap);
        DeleteDC(dc);
    }
    void SwitchRedraw()
    {
        const HWND window = Any();
        // Switches drawing on three times out of four, so that a window seldom stays without it
        // for long.
        SendMessage(window, WM_SETREDRAW, !mDice.OneIn(4), 0);
    }
    void Scroll()
    {
        const HWND window = Any();
        const RECT rect = AnyRect(), clip = AnyRect();
        const int dx = mDice.Between(-30, 30), dy = mDice.OneIn(2) ? 0 : mDice.Between(-30, 30);
        const RECT* const part = mDice.OneIn(2) ? &rect : nullptr;
        const RECT* const within = mDice.OneIn(3) ? &clip : nullptr;
        if (mDice.OneIn(2)) {
            Tell(ScrollWindow(window, dx, dy, part, within));
            return;
        }
        RECT update;
        // ScrollWindowEx does not create the region but fills an existing one, so an empty one is
        // made first.
        const HRGN region = CreateRectRgn(0, 0, 0, 0);
        Tell(ScrollWindowEx(window, dx, dy, part, within, region, &update, static_cast<UINT>(mDice.UpTo(8))));
        Region uncovered;
        GetRegion(region, &uncovered);
        Tell(update);
        // Tells the uncovered region rectangle by rectangle, so a different division of the same
        // area shows as well.
        for (const RECT& one : uncovered)
            Tell(one);
        DeleteObject(region);
    }

    // --- Scroll bars ---
    void ChangeBar()
    {
        const HWND window = Any();
        const int bar = mDice.UpTo(2);
        SCROLLINFO info;
        // Decides which of the numbers below are used at all. As nMin may exceed nMax and nPos may
        // lie outside of both, the limits are tried too.
        info.fMask = static_cast<UINT>(mDice.UpTo(16));
        info.nMin = mDice.Between(-5, 5);
        info.nMax = mDice.Between(-5, 100);
        info.nPage = static_cast<UINT>(mDice.UpTo(30));
        info.nPos = mDice.Between(-10, 120);
        Tell(SetScrollInfo(window, bar, &info, mDice.OneIn(2)));
        if (mDice.OneIn(3))
            Tell(SetScrollPos(window, bar, mDice.UpTo(100), TRUE));
        // The 3 is SB_BOTH, while bar is only one of the two.
        if (mDice.OneIn(3))
            Tell(ShowScrollBar(window, mDice.OneIn(2) ? bar : 3, mDice.OneIn(2)));
        // Set beforehand, so that the story stays the same when the call fails and writes nothing.
        int first = 0, last = 0;
        Tell(GetScrollRange(window, bar, &first, &last));
        Tell(first);
        Tell(last);
        Tell(GetScrollPos(window, bar));
    }

    // --- Input ---
    void ChangeFocus() { TellWindow(SetFocus(AnyOrNone())); }
    void Activate()
    {
        const HWND window = AnyOrNone();
        mDice.OneIn(2) ? TellWindow(SetActiveWindow(window)) : Tell(SetForegroundWindow(window));
        // Asked before the focus may be given back, which could change the answer.
        TellWindow(GetFormerFocus(window));
        if (mDice.OneIn(3))
            GiveFocusBack(window);
    }
    void Capture() { mDice.OneIn(2) ? TellWindow(SetCapture(Any())) : Tell(ReleaseCapture()); }
    void AwaitLeave() { Tell(AwaitMouseLeave(Any())); }
    void ShowTheCaret()
    {
        const HWND window = Any();
        Tell(CreateCaret(window, 0, mDice.UpTo(4), 17));
        Tell(SetCaretPos(mDice.UpTo(100), 9));
        // Now and then for another window than the one that has the caret.
        Tell(ShowCaret(mDice.OneIn(3) ? Any() : window));
        POINT point;
        Tell(GetCaretPos(&point));
        Tell(point);
        if (mDice.OneIn(4))
            Tell(DestroyCaret());
    }
    void SetATimer()
    {
        const HWND window = AnyOrNone();
        // Few different ids, so that timers are often replaced or stopped by a later call.
        const auto id = static_cast<ULONG_PTR>(mDice.UpTo(4));
        if (mDice.OneIn(3)) {
            Tell(KillTimer(window, id));
            return;
        }
        const ULONG_PTR set = SetTimer(window, id, static_cast<UINT>(mDice.UpTo(400)), nullptr);
        // The id of a timer without a window is made up by the system, so only the success is
        // told.
        Tell(set != 0);
        // Timers with a window end with it. These do not, so Run stops them at the end.
        if (!window)
            mTimers.push_back(set);
    }
    void Post()
    {
        const HWND window = Any();
        // Only queued here. The effect, such as the end of a window after WM_CLOSE, appears in the
        // story of whichever step handles the message.
        Tell(PostMessage(window, mDice.Pick({WM_USER, WM_USER + 1, WM_CLOSE, WM_CANCELMODE, WM_SYSCOLORCHANGE}), 1, 2));
    }
    void Command()
    {
        const HWND window = Any();
        PostMessage(window, WM_SYSCOMMAND, mDice.Pick({SC_MINIMIZE, SC_MAXIMIZE, SC_RESTORE, SC_CLOSE}), 0);
    }
    // --- The user ---
    void MoveMouse() { Screen().Move(Spot()); }
    void Click()
    {
        const POINT spot = Spot();
        Screen().Click(spot, mDice.Pick(kButtons));
    }
    void DoubleClick() { Screen().DoubleClick(Spot()); }
    void Drag()
    {
        const POINT from = Spot();
        Screen().Drag(from, AnyPoint());
    }
    void Wheel() { Screen().Wheel(mDice.Between(-3, 3)); }
    void Key()
    {
        const int key = mDice.Pick(kKeys);
        // In one of 3 cases another key is held meanwhile.
        mDice.OneIn(3) ? Screen().Key(key, {mDice.Pick(kHeld)}) : Screen().Key(key);
    }
    void Type() { Screen().Type(mDice.Pick({u"a", u"Ä7", u"x@"})); }
    void Wait() { Screen().Wait(static_cast<DWORD>(mDice.UpTo(600))); }
    // Often at an edge of a window, where the frame has its parts.
    POINT Spot()
    {
        RECT rect;
        const HWND window = Any();
        POINT point = AnyPoint();
        // Without a window there is no rectangle, and the point stays anywhere on the screen. The
        // dice are not rolled then.
        if (GetWindowRect(window, &rect) && !mDice.OneIn(3)) {
            // Counted inwards from an edge, where -1 is just outside. For a window from 30 to 330,
            // 5 gives x = 35 or 325. In half of the cases y stays anywhere, so the point may lie
            // above or below the window.
            const int inside = mDice.Between(-1, 30);
            point.x = mDice.OneIn(2) ? rect.left + inside : rect.right - inside;
            if (mDice.OneIn(2))
                point.y = mDice.OneIn(2) ? rect.top + inside : rect.bottom - inside;
        }
        mWindows.story << ' ' << point;
        return point;
    }

    // Declared first and so destroyed last: the windows go while the stage is still there.
    TestStage mStage{true};
    Chance mDice;
    TellingWindows mWindows;
    std::vector<ULONG_PTR> mTimers;
};

const Shuffle::Operation& Shuffle::ChooseOperation()
{
    // Creation is listed three times to make it more frequent. The dice pick by position, so a
    // new, removed or moved entry changes what the seeds do. The table is static, because the
    // caller keeps a reference to the chosen entry.
    static constexpr Operation kOperations[] = {
        {"create", &Shuffle::Create},
        {"create", &Shuffle::Create},
        {"create", &Shuffle::Create},
        {"destroy", &Shuffle::Destroy},
        {"parent", &Shuffle::ChangeParent},
        {"tree", &Shuffle::AskTree},
        {"style", &Shuffle::ChangeStyle},
        {"extended style", &Shuffle::ChangeExStyle},
        {"word", &Shuffle::ChangeWord},
        {"text", &Shuffle::ChangeText},
        {"icon", &Shuffle::ChangeIcon},
        {"place", &Shuffle::Place},
        {"move", &Shuffle::Move},
        {"move several", &Shuffle::MoveSeveral},
        {"show", &Shuffle::Show},
        {"raise", &Shuffle::Raise},
        {"enable", &Shuffle::Enable},
        {"shape", &Shuffle::Shape},
        {"map", &Shuffle::MapPoints},
        {"redraw", &Shuffle::Redraw},
        {"mark", &Shuffle::Mark},
        {"draw", &Shuffle::Draw},
        {"print", &Shuffle::Print},
        {"switch redraw", &Shuffle::SwitchRedraw},
        {"scroll", &Shuffle::Scroll},
        {"bar", &Shuffle::ChangeBar},
        {"focus", &Shuffle::ChangeFocus},
        {"activate", &Shuffle::Activate},
        {"capture", &Shuffle::Capture},
        {"leave", &Shuffle::AwaitLeave},
        {"caret", &Shuffle::ShowTheCaret},
        {"timer", &Shuffle::SetATimer},
        {"post", &Shuffle::Post},
        {"command", &Shuffle::Command},
        {"mouse", &Shuffle::MoveMouse},
        {"click", &Shuffle::Click},
        {"double click", &Shuffle::DoubleClick},
        {"drag", &Shuffle::Drag},
        {"wheel", &Shuffle::Wheel},
        {"key", &Shuffle::Key},
        {"type", &Shuffle::Type},
        {"wait", &Shuffle::Wait},
    };
    return mDice.Pick(kOperations);
}

class RandomWindows : public testing::TestWithParam<int>
{
};

TEST_P(RandomWindows, AreToldTheSame)
{
    // Each group has 20 seeds of its own, 3 for example 60 to 79. Groups can run separately, and
    // as every seed starts a new Shuffle, a difference in one does not spread to the others.
    for (int seed = GetParam() * 20; seed < GetParam() * 20 + 20; ++seed)
        ExpectOutcome("platform/window_outcomes.txt", "windows " + std::to_string(seed),
                      Shuffle(static_cast<uint32_t>(seed)).Run(60));
}

// The end of the range is excluded, so the groups are 0 to 4 and the seeds 0 to 99. Each seed has
// an outcome of its own in the file.
INSTANTIATE_TEST_SUITE_P(All, RandomWindows, testing::Range(0, 5));

} // namespace
} // namespace platform
