// A thread for what may take its time while the display goes on: asking the program for data.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

namespace platform::x11 {

using Errand = std::function<void()>;
using Poster = std::function<void(Errand)>; // has it done on the display's thread

class Worker
{
public:
    ~Worker();
    void Do(Errand errand); // starts the thread when it is needed first

private:
    void Run();

    std::mutex mLock;
    std::condition_variable mNews;
    std::deque<Errand> mErrands;
    bool mbEnds = false;
    std::thread mThread;
};

} // namespace platform::x11
