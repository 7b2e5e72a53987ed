// Pens and brushes by colour, shared by the windows of all threads.
#pragma once

#include "base/client.h"

#include "platform/draw/gdi.h"

namespace client {

struct C_Pen_
{
    // Solid, one pixel wide. It stays for good; nobody deletes it.
    static HPEN GetPen(COLORREF colour);
};

struct C_SysColorHandler
{
    struct C_SCHBrush
    {
        COLORREF colour;
        HBRUSH brush;
        int32_t references; // changed under the table's lock
    };

    // Gives back the brush held so far, unless that has the colour already.
    static C_SCHBrush* GetBrush(COLORREF colour, C_SCHBrush* held = nullptr);
    static void ReleaseBrush(C_SCHBrush* held);
};

// The brush that a window paints with at the moment.
class SharedBrush
{
public:
    SharedBrush() = default;
    SharedBrush(const SharedBrush&) = delete;
    SharedBrush& operator=(const SharedBrush&) = delete;
    ~SharedBrush() { C_SysColorHandler::ReleaseBrush(mHeld); }

    HBRUSH Get(COLORREF colour)
    {
        mHeld = C_SysColorHandler::GetBrush(colour, mHeld);
        return mHeld->brush;
    }

private:
    C_SysColorHandler::C_SCHBrush* mHeld = nullptr;
};

} // namespace client
