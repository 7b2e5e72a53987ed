// A component with a window, shown in a form. Calls, properties and events go to the object behind it, as with objects
// without a window.
#pragma once

#include "embedding/hosted_control.h"
#include "forms/window_element.h"

namespace client {

class C_Feme_ActiveXControl : public T_WindowElement<CWnd>
{
public:
    C_Feme_ActiveXControl(C_Buffer& reader, C_Client__Form* form);

    void CreateElementWindow() override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    // Updates contain no fields of this kind of element, because the server uses the object directly.
    uint32_t ApplyServerUpdate(C_Buffer& reader) override { return C_Client__Element::ApplyServerUpdate(reader); }
    void OnCreated(bool uiChanged) override; // reports to the server, once, that the control could not be created

    C_HostedControl& GetControl() { return mControl; }

protected:
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    void OnSize(UINT type, int cx, int cy) override;
    void OnSetFocus(CWnd* former) override;
    void OnParentNotify(UINT message, LPARAM lParam) override;
    int OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message) override;
    void OnDestroy() override;

private:
    void BecomeFocused();

    C_HostedControl mControl;
    SharedBrush mBackground;
    bool mbFailureReported = false;
};

} // namespace client
