// A transparent colour over a whole form that lets the mouse through: red while the server stands in its debugger, a
// veil while another form wants an answer first.
#pragma once

#include "base/client.h"

#include "platform/framework/wnd.h"

namespace client {

class C_FormOverlay : public CWnd
{
public:
    C_FormOverlay(CWnd& form, uint32_t colour); // 0xAARRGGBB
    ~C_FormOverlay() override { DestroyWindow(); }

    void Follow(); // after the form has moved, changed its size, come or gone
    void Blink(UINT milliseconds);

protected:
    void OnTimer(UINT_PTR id) override;

private:
    bool IsWanted() const { return mForm.IsWindowVisible() && !mForm.IsIconic() && mStep != 0; }
    void Draw(const CRect& rect);

    CWnd& mForm;
    const uint32_t mColour;
    CSize mDrawnSize;
    int32_t mStep = 4; // of blinking; hidden at 0
};

} // namespace client
