// Helps to find drawing objects that are never deleted: a watch is notified of each object that is created or deleted.
#pragma once

#include "platform/system/types.h"

namespace platform {

class I_DrawingObjectWatch
{
public:
    virtual void OnObjectMade(HGDIOBJ handle, DWORD type) = 0; // OBJ_BITMAP and so on
    virtual void OnObjectGone(HGDIOBJ handle, DWORD type) = 0;

protected:
    ~I_DrawingObjectWatch() = default;
};

// Null ends the watching. The watch is called on the thread that makes or deletes the object, with no lock held. It
// must never be destroyed, because other threads may be about to call it.
void WatchDrawingObjects(I_DrawingObjectWatch* watch);

// The tables of objects and contexts call these.
void ReportObjectMade(HGDIOBJ handle, DWORD type);
void ReportObjectGone(HGDIOBJ handle, DWORD type);

} // namespace platform
