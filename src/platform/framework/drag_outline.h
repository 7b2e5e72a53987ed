// The outline that shows where a dragged bar will be placed.
#pragma once

#include "platform/framework/wnd.h"

namespace platform {

class DragOutline : public CWnd
{
public:
    void ShowAt(const CRect& rect); // on the screen; an empty one hides it

protected:
    BOOL OnEraseBkgnd(CDC* dc) override;
};

} // namespace platform
