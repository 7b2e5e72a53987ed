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

constexpr DWORD kThreadTimeout = 10'000; // in milliseconds; for providing or taking data
constexpr UINT kRepeatInterval = 50;     // in milliseconds; between moves without a movement of the mouse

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

// Tells the drop targets of one thread about data that is dragged over their windows.
class DragTracker
{
public:
    explicit DragTracker(std::shared_ptr<COleDataSource> data) { mData.Attach(std::move(data)); }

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
        // The target may have scrolled under the mouse since the last move. It is not asked again, because the user
        // has released the button on seeing its last answer.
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

// A drag that began in this program may leave its windows and return. Its data is then used directly.
struct OwnDrag
{
    std::shared_ptr<COleDataSource> data;
    DROPEFFECT allowed = 0;
};
std::mutex gOwnLock;
OwnDrag gOwnDrag;

OwnDrag GetOwnDrag()
{
    const std::lock_guard guard(gOwnLock);
    return gOwnDrag;
}

void NoteOwnDrag(OwnDrag drag)
{
    const std::lock_guard guard(gOwnLock);
    gOwnDrag = std::move(drag);
}

// Other programs only report movements of the mouse. A timer repeats the last one, because targets scroll while the
// mouse stays at their edge.
struct LastMove
{
    std::shared_ptr<DragTracker> tracker;
    POINT point;
    DWORD allowed = 0;
    UINT_PTR timer = 0;
};
thread_local LastMove tLastMove;

void RepeatMove(HWND, UINT, ULONG_PTR, DWORD)
{
    static thread_local bool tIsMoving = false; // the target may run a message loop, in which the timer continues
    const std::shared_ptr<DragTracker> tracker = tLastMove.tracker;
    if (!tracker || std::exchange(tIsMoving, true))
        return;
    tracker->Move(tLastMove.point, tLastMove.allowed);
    tIsMoving = false;
}

void SetRepeatedMove(std::shared_ptr<DragTracker> tracker, POINT point, DWORD allowed)
{
    const UINT_PTR former = std::exchange(tLastMove, {std::move(tracker), point, allowed}).timer;
    if (former)
        KillTimer(0, former);
    if (tLastMove.tracker)
        tLastMove.timer = SetTimer(0, 0, kRepeatInterval, RepeatMove);
}

// There is only one such drag at a time, and its steps do not overlap.
struct OutsideDrag
{
    std::shared_ptr<DragTracker> tracker;
    DWORD thread = 0; // the thread of the window under the mouse
};

DWORD HandleOutsideDrag(DragStep step, POINT point, const DataOffer& offer, DWORD allowed)
{
    static OutsideDrag drag;
    const DWORD thread = GetWindowThreadProcessId(WindowFromPoint(point), nullptr);
    if (drag.tracker && (step == DragStep::Leave || thread != drag.thread)) {
        RunOnThread(
            drag.thread,
            [tracker = drag.tracker] {
                SetRepeatedMove(nullptr, {}, 0);
                tracker->Leave();
            },
            kThreadTimeout);
        drag = {};
    }
    if (step == DragStep::Leave || !thread)
        return DROPEFFECT_NONE;
    const OwnDrag own = GetOwnDrag();
    if (own.data)
        allowed = own.allowed; // the display only names one effect
    if (!drag.tracker)
        drag = {std::make_shared<DragTracker>(own.data ? own.data : std::make_shared<OfferedData>(offer)), thread};
    const auto effect = std::make_shared<DROPEFFECT>(DROPEFFECT_NONE);
    const bool isDrop = step == DragStep::Drop;
    const auto act = [=, tracker = drag.tracker] {
        SetRepeatedMove(isDrop ? nullptr : tracker, point, allowed);
        *effect = isDrop ? tracker->Drop(point, allowed) : tracker->Move(point, allowed);
    };
    const bool isDone = RunOnThread(thread, act, kThreadTimeout);
    if (isDrop)
        drag = {};
    return isDone ? *effect : DROPEFFECT_NONE;
}

// --- To other programs ----------------------------------------------------------------------------------------------

// Returns when the user has released the button; meanwhile, messages are still handled. The display also reports the
// drag when it returns to the windows of this program.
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
        return RunOnThread(self, write, kThreadTimeout) ? *bytes : std::string();
    };
    const DataOffer offer{TypesForOthers(data->Formats()), read};
    NoteOwnDrag({data, allowed});
    std::atomic<bool> isDone{false};
    DROPEFFECT effect = DROPEFFECT_NONE;
    std::thread drag([&] {
        effect = GetDisplay().Drag(offer, allowed);
        isDone = true;
        PostThreadMessage(self, WM_NULL, 0, 0);
    });
    MSG message;
    while (!isDone && GetInnerMessage(&message)) {
        TranslateMessage(&message);
        DispatchMessage(&message);
    }
    drag.join();
    NoteOwnDrag({});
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

// The steps of a drag are moves, keys that change the effect of a drop, and the timer.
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
    SetDragHandler(HandleOutsideDrag);
}

DROPEFFECT COleDataSource::DoDragDrop(DROPEFFECT allowed, const RECT* start, COleDropSource* source)
{
    COleDropSource usual;
    COleDropSource& feedback = source ? *source : usual;
    const HWND window = GetFocus() ? GetFocus() : GetActiveWindow();
    DragTracker tracker(shared_from_this());
    DROPEFFECT effect = DROPEFFECT_NONE;
    if (GetKeyState(VK_LBUTTON) >= 0 && GetKeyState(VK_RBUTTON) >= 0)
        return DROPEFFECT_NONE; // the user has released the button meanwhile
    bool isBegun = !start;
    bool goesOutside = false;
    MSG message;
    const UINT_PTR timer = SetTimer(0, 0, kRepeatInterval, nullptr);
    SetCapture(window);
    while (GetCapture() == window && GetInnerMessage(&message)) {
        if (message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE)
            break;
        if (!IsRelease(message) && !IsStep(message, timer)) {
            TranslateMessage(&message);
            DispatchMessage(&message);
            continue;
        }
        isBegun = isBegun || !PtInRect(start, message.pt);
        if (IsRelease(message)) {
            effect = isBegun ? tracker.Drop(message.pt, allowed) : DROPEFFECT_NONE;
            break;
        }
        goesOutside = isBegun && IsPointerElsewhere();
        if (goesOutside)
            break;
        if (isBegun)
            ShowEffect(feedback, tracker.Move(message.pt, allowed));
    }
    KillTimer(0, timer);
    tracker.Leave();
    ReleaseCapture();
    return goesOutside ? DragOutside(shared_from_this(), allowed) : effect;
}

} // namespace platform
