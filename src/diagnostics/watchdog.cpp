#include "diagnostics/watchdog.h"

#include "base/voice.h"
#include "diagnostics/process_end.h"

#include "platform/dialog/message_box.h"
#include "platform/system/clock.h"
#include "platform/system/process.h"

namespace client {

namespace {

constexpr int32_t kMinute = 60;

void Tell(const C_StringU& text)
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
        if (!mCallName)
            mCallName = new C_StringU;
        *mCallName = callName;
    }
    mCallStart = UnixTime();
    if (mHasThread.exchange(true))
        SetEvent(mWakeObject);
    else if (!StartThread())
        KillOwnProcess();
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
    Tell(text);
    return false;
}

void C_Watchdog::WatchForEver()
{
    while (true) {
        // Without a call there is nothing to look at until the next one wakes the thread.
        const int64_t callStart = mCallStart;
        if (callStart != 0)
            Check(callStart);
        WaitForSingleObject(mWakeObject, callStart != 0 ? kMinute * 1000 : INFINITE);
    }
}

void C_Watchdog::Check(int64_t callStart)
{
    const int32_t timeout = mTimeout;
    const auto elapsed = static_cast<int32_t>(UnixTime() - callStart);
    if (elapsed <= timeout - kMinute)
        return;
    const bool isOver = elapsed > timeout;
    C_StringU text;
    text.Format(u"%s noticed %s running for %ds -> %s timeout of %ds%s", mName, DescribeCall().GetText(), elapsed,
                isOver ? u"exceeding" : u"nearing", timeout, isOver ? u" => EXIT" : u"");
    Tell(text);
    if (isOver)
        KillOwnProcess();
}

C_StringU C_Watchdog::DescribeCall()
{
    std::lock_guard lock(mLock);
    return mCallName->IsEmpty() ? C_StringU(u"call") : *mCallName;
}

} // namespace client
