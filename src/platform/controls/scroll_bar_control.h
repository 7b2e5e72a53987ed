// Internal: scroll bars as separate windows.
#pragma once

#include "platform/controls/control.h"
#include "platform/controls/scroll_bar.h"

namespace platform {

class ScrollBarControl : public Control
{
public:
    using Control::Control;

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Draw(HDC dc, const RECT& client) override;

    bool IsVertical() const { return Style() & SBS_VERT; }
    int SetInfo(const SCROLLINFO& info, bool redraw);
    void GetInfo(SCROLLINFO& info) const;
    void Track(POINT point);
    void Report(int code, int position);

    SCROLLINFO mInfo{sizeof(SCROLLINFO), SIF_ALL, 0, 100, 0, 0, 0};
    bool mbArrows = true; // enabled, because there is something to scroll
    int mPressed = -1;    // the part that is pressed; -1: none
};

} // namespace platform
