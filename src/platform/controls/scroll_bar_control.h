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

    SCROLLINFO mInfo{.nMax = 100};
    int mPressed = -1; // the part that is pressed; -1: none
};

} // namespace platform
