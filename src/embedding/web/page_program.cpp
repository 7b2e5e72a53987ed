/*
 * Connects the client to the helper process by packing outgoing messages into bytes and unpacking
 * incoming ones for the listener. Each callback first informs the listener and then wakes the
 * waiting threads, so that WaitUntil tests its condition against the new state. StartPageProgram
 * chooses between this class and a starter that was set before.
 */
#include "embedding/web/page_program.h"

#include "platform/system/helper_program.h"

#include <condition_variable>
#include <mutex>

namespace client {

namespace {

class C_PageProgram : public I_PageProgram
{
public:
    C_PageProgram(const std::string& display, S_Listener listener)
        : mListener(std::move(listener))
        , mProgram(GetPageProgramPath(),
                   {{"DISPLAY", display},
                    {"GDK_BACKEND", "x11"},
                    {"GDK_GL", "disable"},
                    {"GDK_SCALE", "1"}, // the client sends sizes in pixels
                    {"GDK_DPI_SCALE", "1"},
                    {"NO_AT_BRIDGE", "1"}},
                   {[this](const std::string& bytes) {
                        // Bytes that Unpack rejects never reach the listener, but they still wake
                        // the waiting threads, which test their condition and sleep again.
                        if (std::optional<pages::Message> message = pages::Unpack(bytes))
                            mListener.onMessage(std::move(*message));
                        WakeWaiting();
                    },
                    [this] {
                        // The end must wake the waiting threads too, or they would sleep until
                        // their patience is over.
                        mListener.onEnd();
                        WakeWaiting();
                    }})
    {
    }

    void Send(const pages::Message& message) override { mProgram.Send(pages::Pack(message)); }

    bool WaitUntil(const std::function<bool()>& hasCome, std::chrono::milliseconds patience) override
    {
        // The condition runs with mLock held, so it must not call WaitUntil itself. Its last
        // result is returned, so a condition that becomes true just at the deadline still counts.
        std::unique_lock guard(mLock);
        return mChanged.wait_for(guard, patience, hasCome);
    }

private:
    void WakeWaiting()
    {
        {
            const std::lock_guard guard(mLock); // a waiting thread can't miss the signal between its test and its sleep
        }
        mChanged.notify_all();
    }

    const S_Listener mListener;
    std::mutex mLock;
    std::condition_variable mChanged;
    platform::HelperProgram mProgram; // the last member, since its callbacks use the others until it is destroyed
};

PageProgramStarter& Starter()
{
    static PageProgramStarter starter;
    return starter;
}

} // namespace

std::string GetPageProgramPath()
{
    return platform::PathBesideProgram("deskfront-pages");
}

std::unique_ptr<I_PageProgram> StartPageProgram(const std::string& display, I_PageProgram::S_Listener listener)
{
    if (Starter())
        return Starter()(display, std::move(listener));
    return std::make_unique<C_PageProgram>(display, std::move(listener));
}

void SetPageProgramStarter(PageProgramStarter starter)
{
    Starter() = std::move(starter);
}

} // namespace client
