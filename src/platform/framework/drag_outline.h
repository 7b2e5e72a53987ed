// Shows where a bar will go that is being dragged.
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
