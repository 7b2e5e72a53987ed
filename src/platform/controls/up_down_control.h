// Internal: two arrows beside a number.
#pragma once

#include "platform/controls/control.h"
#include "platform/controls/up_down.h"

namespace platform {

class UpDownControl : public Control
{
public:
    using Control::Control;

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Draw(HDC dc, const RECT& client) override;

    void TakeBuddy(HWND buddy);
    int ReadPosition(bool* failed);
    void SetPosition(int64_t position);
    void WriteBuddy() const;
    int HalfAt(POINT point) const; // 1: up or right, -1: down or left, 0: outside
    void Step();
    void NotifyOwner(int code) const;

    HWND mBuddy = 0;
    int mLower = 0;
    int mUpper = 100;
    int mPosition = 0;
    int mPressed = 0; // as returned by HalfAt
    int mSteps = 0;   // number of steps since the button was pressed
};

} // namespace platform
