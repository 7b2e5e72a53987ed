// The window around a form that lies at an edge of another form's window, or floats over it.
#pragma once

#include "base/client.h"

#include "platform/framework/docking.h"

namespace client {

class C_DockingFrameWnd : public CSizingControlBar
{
public:
    // The small frame while the form floats, else this window.
    const CWnd& GetFrameOrSelf() const;
    void KeepOnScreen();

protected:
    virtual void OnCloseRequest() = 0;
    // The user has put it elsewhere; `floating`: it has another place on the screen now.
    virtual void OnNewPlace(bool floating) = 0;

    void OnCloseButton() override { OnCloseRequest(); }
    void OnUserPlaced() override;
    int OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message) override;

    // Notes the present place, so that only changes are reported.
    void RememberPlace();

private:
    CRect mKnownPlace; // of the small frame
};

} // namespace client
