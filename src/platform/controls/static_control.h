// Internal: labels, icons and plain rectangles.
#pragma once

#include "platform/controls/control.h"
#include "platform/controls/static.h"

namespace platform {

class StaticControl : public Control
{
public:
    using Control::Control;

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Draw(HDC dc, const RECT& client) override;
    void DrawLabel(HDC dc, RECT rect, DWORD style) const;

    HANDLE mPicture = 0; // an icon or a bitmap, depending on the kind
};

} // namespace platform
