#include "diagnostics/watchdog.h"

#include "base/process/message_box.h"
#include "diagnostics/process_end.h"

#include "platform/dialog/message_box.h"
#include "platform/system/clock.h"
#include "platform/system/process.h"

#include <algorithm>

namespace client {

namespace {

constexpr int32_t kMinute = 60;

void Show(const C_StringU& text)
{
    ShowMessage(0, text, u"", MB_TASKMODAL);
}

} // namespace

void KillOwnProcess()
{
    g_ProcessTerminating = true;
    EndProcess(0);
}

void C_Watchdog::Start(const C_StringU& callName)
{
    if (mTimeout == 0)
        return;
    {
        std::lock_guard lock(mLock);
        if (!mCalls)
            mCalls = new std::vector<S_Call>;
        // The other thread may read the name, so it must not share its characters with the caller's text.
        mCalls->push_back({GetCurrentThreadId(), UnixTime(), C_StringU(callName.GetView())});
    }
    if (mHasThread.exchange(true))
        SetEvent(mWakeObject);
    else if (!StartThread())
        KillOwnProcess();
}

void C_Watchdog::End()
{
    std::lock_guard lock(mLock);
    if (!mCalls)
        return;
    const DWORD thread = GetCurrentThreadId();
    const auto call =
        std::find_if(mCalls->rbegin(), mCalls->rend(), [&](const S_Call& entry) { return entry.thread == thread; });
    if (call != mCalls->rend())
        mCalls->erase(std::next(call).base());
}

bool C_Watchdog::StartThread()
{
    const char16_t* missing = u"Timer";
    mWakeObject = CreateEvent(nullptr, FALSE, TRUE);
    if (mWakeObject) {
        const auto run = [](void* watchdog) -> DWORD {
            SetThreadName("watchdog");
            static_cast<C_Watchdog*>(watchdog)->WatchForEver();
            return 0;
        };
        if (const HANDLE thread = CreateThread(nullptr, 0, run, this, 0, nullptr)) {
            CloseHandle(thread);
            return true;
        }
        missing = u"Thread";
    }
    C_StringU text;
    text.Format(u"Cannot create %s%s. Errorcode: %d", mName, missing, GetLastError());
    Show(text);
    return false;
}

void C_Watchdog::WatchForEver()
{
    while (true) {
        // While no call is running, the thread sleeps until the next one wakes it.
        S_Call call;
        const bool runs = FindOldestCall(call);
        if (runs)
            Check(call);
        WaitForSingleObject(mWakeObject, runs ? kMinute * 1000 : INFINITE);
    }
}

void C_Watchdog::Check(const S_Call& call)
{
    const int32_t timeout = mTimeout;
    const auto elapsed = static_cast<int32_t>(UnixTime() - call.start);
    if (elapsed <= timeout - kMinute)
        return;
    const bool isOver = elapsed > timeout;
    C_StringU text;
    text.Format(u"%s noticed %s running for %ds -> %s timeout of %ds%s", mName, call.name.GetText(), elapsed,
                isOver ? u"exceeding" : u"nearing", timeout, isOver ? u" => EXIT" : u"");
    Show(text);
    if (isOver)
        KillOwnProcess();
}

bool C_Watchdog::FindOldestCall(S_Call& call)
{
    std::lock_guard lock(mLock);
    if (mCalls->empty())
        return false;
    const S_Call& oldest = mCalls->front();
    call = {oldest.thread, oldest.start, C_StringU(oldest.name.IsEmpty() ? u"call" : oldest.name.GetView())};
    return true;
}

} // namespace client
