// The object behind a control in a form. It is created from the element's record and shown in the element's window.
#pragma once

#include "embedding/com_element.h"

#include "platform/framework/control_host.h"

namespace client {

class C_Client__Element;

class C_HostedControl final : public C_Fe_ActiveXElement
{
public:
    // The reader must stand at the id by which the server uses the object.
    C_HostedControl(C_Buffer& reader, C_ActivexController* owner, const C_Client__Element& element);

    // Reads the rest of the record, creates the control and shows it in the window.
    void Create(C_Buffer& reader, HWND window);
    // Why the control could not be created; 0 when it was.
    HRESULT GetCreationError() const { return mCreationError; }
    HWND GetControlWindow() const { return mHost.Window(); }
    void Move(const RECT& place) { mHost.Move(place); }
    void Close();

    void SendQueuedNotifications(int32_t protocol) override;
    // The form owns the control, so it ignores the server's references.
    void DeleteUnreferenced() override {}

private:
    struct S_InitialProperty
    {
        int32_t member = -1; // -1: given by its name
        C_StringA name;
        std::unique_ptr<C_FeAXValueBin> value;
    };

    int32_t GetEventCode() const override;
    void Show(const GUID& classId, const C_StringU& library, const GUID& interfaceId, HWND window);
    void SetInitialProperties(const std::vector<S_InitialProperty>& properties);

    const C_Client__Element& mElement;
    ControlHost mHost;
    HRESULT mCreationError = S_OK;
};

} // namespace client
