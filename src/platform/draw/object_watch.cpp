/*
 * Forwards each report of a made or deleted object to the one watch in an atomic pointer, which is
 * loaded once per report so that the null test and the call use the same watch.
 */
#include "platform/draw/object_watch.h"

#include <atomic>

namespace platform {

namespace {

constinit std::atomic<I_DrawingObjectWatch*> theWatch{nullptr};

} // namespace

void WatchDrawingObjects(I_DrawingObjectWatch* watch)
{
    theWatch = watch;
}

void ReportObjectMade(HGDIOBJ handle, DWORD type)
{
    if (I_DrawingObjectWatch* watch = theWatch.load(std::memory_order_acquire))
        watch->OnObjectMade(handle, type);
}

void ReportObjectGone(HGDIOBJ handle, DWORD type)
{
    if (I_DrawingObjectWatch* watch = theWatch.load(std::memory_order_acquire))
        watch->OnObjectGone(handle, type);
}

} // namespace platform
