// For whoever looks for drawing objects that nobody deletes: hears of each one that is made, and when it goes.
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

// Null: nobody. Called on the thread that makes or deletes the object, with no lock held. The watch must live on: other
// threads may be on their way to it.
void WatchDrawingObjects(I_DrawingObjectWatch* watch);

// For the tables of objects and contexts.
void TellObjectMade(HGDIOBJ handle, DWORD type);
void TellObjectGone(HGDIOBJ handle, DWORD type);

} // namespace platform
