#include "platform/framework/drag_drop.h"

#include "platform/draw/bitmap.h"
#include "platform/exchange/other_programs.h"
#include "platform/window/input.h"
#include "platform/window/queue.h"
#include "platform/window/thread_queue.h"

#include <atomic>
#include <mutex>
#include <thread>

namespace platform {

namespace {

constexpr DWORD kThreadPatience = 10'000; // milliseconds that a thread has to give or take data
constexpr UINT kWhileStill = 50;          // milliseconds between the steps of a drag whose mouse rests

DWORD KeyStates()
{
    static constexpr struct
    {
        int key;
        WPARAM flag;
    } kFlags[] = {{VK_LBUTTON, MK_LBUTTON},
                  {VK_RBUTTON, MK_RBUTTON},
                  {VK_MBUTTON, MK_MBUTTON},
                  {VK_SHIFT, MK_SHIFT},
                  {VK_CONTROL, MK_CONTROL}};
    DWORD states = 0;
    for (const auto& [key, flag] : kFlags)
        states |= GetAsyncKeyState(key) < 0 ? static_cast<DWORD>(flag) : 0;
    return states;
}

// A target that wants to move the data gets a copy when only that is allowed, and the other way round.
DROPEFFECT Allow(DROPEFFECT effect, DROPEFFECT allowed)
{
    constexpr DROPEFFECT kCopyOrMove = DROPEFFECT_COPY | DROPEFFECT_MOVE;
    const DROPEFFECT possible = effect & allowed;
    return possible || !(effect & kCopyOrMove) ? possible : allowed & kCopyOrMove;
}

// Data on their way over the windows of one thread.
class Visit
{
public:
    explicit Visit(std::shared_ptr<COleDataSource> data) { mData.Attach(std::move(data)); }

    DROPEFFECT Move(POINT point, DROPEFFECT allowed)
    {
        COleDropTarget* const target = COleDropTarget::Find(WindowFromPoint(point));
        const HWND window = target ? target->Window() : 0;
        const bool isNew = window != mWindow;
        if (isNew)
            Leave();
        mWindow = window;
        if (!target)
            return DROPEFFECT_NONE;
        mbIsNew = isNew;
        mPoint = point;
        mKeys = KeyStates() & kChoices;
        ScreenToClient(window, &point);
        CWnd* const object = CWnd::FromHandlePermanent(window);
        mEffect = isNew ? target->OnDragEnter(object, &mData, KeyStates(), point)
                        : target->OnDragOver(object, &mData, KeyStates(), point);
        return mEffect = Allow(mEffect, allowed);
    }

    DROPEFFECT Drop(POINT point, DROPEFFECT allowed)
    {
        // A target may scroll under the resting mouse. So it is not asked again: the user released the button because
        // of what the last answer showed.
        const bool isThere = mWindow && !mbIsNew && point == mPoint && (KeyStates() & kChoices) == mKeys;
        const DROPEFFECT effect = isThere ? mEffect : Move(point, allowed);
        COleDropTarget* const target = COleDropTarget::Find(mWindow);
        if (!effect || !target) {
            Leave();
            return DROPEFFECT_NONE;
        }
        const HWND window = std::exchange(mWindow, 0);
        ScreenToClient(window, &point);
        return target->OnDrop(CWnd::FromHandlePermanent(window), &mData, effect, point) ? effect : DROPEFFECT_NONE;
    }

    void Leave()
    {
        const HWND window = std::exchange(mWindow, 0);
        if (COleDropTarget* const target = window ? COleDropTarget::Find(window) : nullptr)
            target->OnDragLeave(CWnd::FromHandlePermanent(window));
    }

private:
    static constexpr DWORD kChoices = MK_SHIFT | MK_CONTROL; // keys that choose what a drop does

    COleDataObject mData;
    HWND mWindow = 0; // that of the target
    bool mbIsNew = true;
    POINT mPoint{}; // of the last move
    DWORD mKeys = 0;
    DROPEFFECT mEffect = 0;
};

// --- From other programs --------------------------------------------------------------------------------------------

class OfferedData : public COleDataSource
{
public:
    explicit OfferedData(const DataOffer& offer)
        : mOffer(offer)
    {
        for (const UINT format : FormatsOf(offer))
            DelayRenderData(format);
    }

protected:
    BOOL OnRenderGlobalData(UINT format, HGLOBAL* block) override
    {
        *block = ReadFromOthers(mOffer, format);
        return *block != 0;
    }

private:
    const DataOffer mOffer;
};

// A drag that began in this program may come back from outside. Then its data are used directly.
std::mutex gOwnLock;
std::shared_ptr<COleDataSource> gOwnData;

std::shared_ptr<COleDataSource> DataBehind(const DataOffer& offer)
{
    const std::lock_guard guard(gOwnLock);
    return gOwnData ? gOwnData : std::make_shared<OfferedData>(offer);
}

void NoteOwnData(std::shared_ptr<COleDataSource> data)
{
    const std::lock_guard guard(gOwnLock);
    gOwnData = std::move(data);
}

// Other programs report only moves. While the mouse rests, a timer repeats the last one.
struct RestingDrag
{
    std::shared_ptr<Visit> visit;
    POINT point;
    DWORD allowed = 0;
    UINT_PTR timer = 0;
};
thread_local RestingDrag tResting;

void RepeatMove(HWND, UINT, ULONG_PTR, DWORD)
{
    static thread_local bool tIsMoving = false; // the target may run a message loop, in which the timer goes on
    const std::shared_ptr<Visit> visit = tResting.visit;
    if (!visit || std::exchange(tIsMoving, true))
        return;
    visit->Move(tResting.point, tResting.allowed);
    tIsMoving = false;
}

void Rest(std::shared_ptr<Visit> visit, POINT point, DWORD allowed)
{
    const UINT_PTR former = std::exchange(tResting, {std::move(visit), point, allowed}).timer;
    if (former)
        KillTimer(0, former);
    if (tResting.visit)
        tResting.timer = SetTimer(0, 0, kWhileStill, RepeatMove);
}

// Only one drag at a time, and its steps come one after the other.
struct ForeignDrag
{
    std::shared_ptr<Visit> visit;
    DWORD thread = 0; // the thread of the window under the mouse
};

DWORD TakeForeignDrag(DragStep step, POINT point, const DataOffer& offer, DWORD allowed)
{
    static ForeignDrag drag;
    const DWORD thread = GetWindowThreadProcessId(WindowFromPoint(point), nullptr);
    if (drag.visit && (step == DragStep::Leave || thread != drag.thread)) {
        RunOnThread(
            drag.thread,
            [visit = drag.visit] {
                Rest(nullptr, {}, 0);
                visit->Leave();
            },
            kThreadPatience);
        drag = {};
    }
    if (step == DragStep::Leave || !thread)
        return DROPEFFECT_NONE;
    if (!drag.visit)
        drag = {std::make_shared<Visit>(DataBehind(offer)), thread};
    const auto effect = std::make_shared<DROPEFFECT>(DROPEFFECT_NONE);
    const bool isDrop = step == DragStep::Drop;
    const auto act = [=, visit = drag.visit] {
        Rest(isDrop ? nullptr : visit, point, allowed);
        *effect = isDrop ? visit->Drop(point, allowed) : visit->Move(point, allowed);
    };
    const bool isDone = RunOnThread(thread, act, kThreadPatience);
    if (isDrop)
        drag = {};
    return isDone ? *effect : DROPEFFECT_NONE;
}

// --- To other programs ----------------------------------------------------------------------------------------------

// Runs until the user releases the button, while the program's messages go on. The display also brings the data back to
// windows of this program.
DROPEFFECT DragOutside(std::shared_ptr<COleDataSource> data, DROPEFFECT allowed)
{
    const DWORD self = GetCurrentThreadId();
    const auto read = [=](const std::string& type) {
        const auto bytes = std::make_shared<std::string>();
        const auto write = [=] {
            std::vector<HGLOBAL> blocks;
            *bytes = WriteForOthers(type, [&](UINT format) { return blocks.emplace_back(data->Render(format)); });
            for (const HGLOBAL block : blocks)
                GlobalFree(block);
        };
        return RunOnThread(self, write, kThreadPatience) ? *bytes : std::string();
    };
    const DataOffer offer{TypesForOthers(data->Formats()), read};
    NoteOwnData(data);
    std::atomic<bool> isDone{false};
    DROPEFFECT effect = DROPEFFECT_NONE;
    std::thread drag([&] {
        effect = GetDisplay().Drag(offer, allowed);
        isDone = true;
        PostThreadMessage(self, WM_NULL, 0, 0);
    });
    MSG message;
    while (!isDone && GetMessage(&message, 0, 0, 0)) {
        TranslateMessage(&message);
        DispatchMessage(&message);
    }
    drag.join();
    NoteOwnData(nullptr);
    if (message.message == WM_QUIT)
        PostQuitMessage(static_cast<int>(message.wParam));
    return effect;
}

void ShowEffect(COleDropSource& source, DROPEFFECT effect)
{
    if (source.GiveFeedback(effect) == DRAGDROP_S_USEDEFAULTCURSORS)
        SetCursor(LoadCursor(0, effect ? IDC_ARROW : IDC_NO));
}

bool IsRelease(const MSG& message)
{
    return message.message == WM_LBUTTONUP || message.message == WM_RBUTTONUP;
}

// The steps of a drag are moves, keys that change what a drop does, and the timer, because targets scroll while the
// mouse rests at their edge.
bool IsStep(const MSG& message, UINT_PTR timer)
{
    if (message.message == WM_TIMER && !message.hwnd && message.wParam == timer)
        return true;
    const bool isKey = message.message == WM_KEYDOWN || message.message == WM_KEYUP;
    return message.message == WM_MOUSEMOVE || (isKey && (message.wParam == VK_CONTROL || message.wParam == VK_SHIFT));
}

} // namespace

void TakeDragsOfOthers()
{
    SetDragHandler(TakeForeignDrag);
}

HRESULT COleDropSource::GiveFeedback(DROPEFFECT)
{
    return DRAGDROP_S_USEDEFAULTCURSORS;
}

DROPEFFECT COleDataSource::DoDragDrop(DROPEFFECT allowed, const RECT* start, COleDropSource* source)
{
    COleDropSource usual;
    COleDropSource& feedback = source ? *source : usual;
    const HWND window = GetFocus() ? GetFocus() : GetActiveWindow();
    Visit visit(shared_from_this());
    DROPEFFECT effect = DROPEFFECT_NONE;
    if (GetKeyState(VK_LBUTTON) >= 0 && GetKeyState(VK_RBUTTON) >= 0)
        return DROPEFFECT_NONE; // the user has released the button meanwhile
    bool isBegun = !start;
    bool goesOutside = false;
    MSG message;
    const UINT_PTR timer = SetTimer(0, 0, kWhileStill, nullptr);
    SetCapture(window);
    while (GetCapture() == window && GetMessage(&message, 0, 0, 0)) {
        if (message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE)
            break;
        if (!IsRelease(message) && !IsStep(message, timer)) {
            TranslateMessage(&message);
            DispatchMessage(&message);
            continue;
        }
        isBegun = isBegun || !PtInRect(start, message.pt);
        if (IsRelease(message)) {
            effect = isBegun ? visit.Drop(message.pt, allowed) : DROPEFFECT_NONE;
            break;
        }
        goesOutside = isBegun && IsPointerElsewhere();
        if (goesOutside)
            break;
        if (isBegun)
            ShowEffect(feedback, visit.Move(message.pt, allowed));
    }
    KillTimer(0, timer);
    visit.Leave();
    ReleaseCapture();
    if (message.message == WM_QUIT)
        PostQuitMessage(static_cast<int>(message.wParam));
    return goesOutside ? DragOutside(shared_from_this(), allowed) : effect;
}

} // namespace platform
