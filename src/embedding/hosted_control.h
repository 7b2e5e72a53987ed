// The object behind a control on a form: made from its record, placed into a window, and heard.
#pragma once

#include "embedding/com_element.h"

#include "platform/framework/control_host.h"

namespace client {

class C_Client__Element;

class C_HostedControl final : public C_Fe_ActiveXElement
{
public:
    // The reader stands at the id by which the server calls the object.
    C_HostedControl(C_Buffer& reader, C_ActivexController* owner, const C_Client__Element& element);

    // Reads the rest of the record and shows the control in the window.
    void Create(C_Buffer& reader, HWND window);
    // Of a control that could not be made; 0 when there is none.
    HRESULT GetCreationError() const { return mCreationError; }
    HWND GetControlWindow() const { return mHost.Window(); }
    void Move(const RECT& place) { mHost.Move(place); }
    void Close();

    void SendQueuedNotifications(int32_t protocol) override;
    // The form owns it, whatever the server still holds.
    void DeleteUnreferenced() override {}

private:
    struct S_InitialProperty
    {
        int32_t member = -1; // -1: by its name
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
