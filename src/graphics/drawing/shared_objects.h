// Pens and brushes by colour, shared by the windows of all threads.
#pragma once

#include "base/client.h"

#include "platform/draw/gdi.h"

namespace client {

struct C_Pen_
{
    // A solid pen, one pixel wide. It is shared and must never be deleted.
    static HPEN GetPen(COLORREF colour);
};

struct C_SysColorHandler
{
    struct C_SCHBrush
    {
        COLORREF colour;
        HBRUSH brush;
        int32_t references; // changed only while the table is locked
    };

    // Releases the brush in `held`, unless it has this colour already.
    static C_SCHBrush* GetBrush(COLORREF colour, C_SCHBrush* held = nullptr);
    static void ReleaseBrush(C_SCHBrush* held);
};

// A window's current brush. It is released when another colour is requested.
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
