// The blinking badge on a form whose connection is broken. Everything on the form can still be read and copied, but the
// server does not answer.
#pragma once

#include "graphics/gdi/gdi_image.h"

#include "platform/framework/wnd.h"

#include <memory>

namespace client {

class C_Client__Controller;

class C_Fe__OfflineBmpWnd : public CWnd
{
public:
    // Shows one badge on the window while the connection is broken. It goes by itself when the connection is back.
    static void ShowOn(CWnd& frame, C_Client__Controller& controller);

protected:
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    LRESULT OnNcHitTest(CPoint) override { return HTTRANSPARENT; } // clicks go to what lies under the badge
    void OnTimer(UINT_PTR id) override;
    void PostNcDestroy() override { delete this; }

private:
    explicit C_Fe__OfflineBmpWnd(C_Client__Controller& controller);

    C_Client__Controller& mController;
    std::unique_ptr<C_GDIImage> mPicture;
    std::unique_ptr<C_GDIImage> mLamp;
    bool mbLampsOn = false;
};

} // namespace client
