// A thread for slow work, such as asking the program for data, so that the display can continue.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

namespace platform::x11 {

using Task = std::function<void()>;
using Poster = std::function<void(Task)>; // runs a task on the display's thread

class Worker
{
public:
    ~Worker();
    void Do(Task task); // the first call starts the thread

private:
    void Run();

    std::mutex mLock;
    std::condition_variable mNews;
    std::deque<Task> mTasks;
    bool mbEnds = false;
    std::thread mThread;
};

} // namespace platform::x11
