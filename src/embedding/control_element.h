// A component with a window, shown in a form.
#pragma once

#include "embedding/value_bin.h"
#include "forms/stand_in.h"

namespace client {

class C_Feme_ActiveXControl : public C_StandInElement
{
public:
    C_Feme_ActiveXControl(C_Buffer& reader, C_Client__Form* form);

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    // Updates have no fields of this kind: the server speaks to the component itself.
    uint32_t ApplyServerUpdate(C_Buffer& reader) override { return C_Client__Element::ApplyServerUpdate(reader); }

private:
    struct S_InitialProperty
    {
        int32_t dispatchId = -1; // -1: by its name
        C_StringA name;
        std::unique_ptr<C_FeAXValueBin> value;
    };
    struct S_WantedEvent
    {
        int32_t dispatchId = 0;
        C_StringA name;
    };

    int32_t mHandle = -1; // under which the server speaks to the component
    C_StringA mClassId;
    C_StringA mProgId;
    C_StringA mEventInterfaceId;
    C_StringU mLibraryPath; // of a component that is not registered
    C_StringA mLibraryInterfaceId;
    std::vector<S_InitialProperty> mInitialProperties;
    std::vector<S_WantedEvent> mWantedEvents;
};

} // namespace client
