#include "embedding/control_element.h"

#include "platform/system/system_values.h"

namespace client {

C_Feme_ActiveXControl::C_Feme_ActiveXControl(C_Buffer& reader, C_Client__Form* form)
    : C_StandInElement(reader, form, true)
{
    SetDefaultColours(COLOR_BTNTEXT, COLOR_BTNFACE);
}

void C_Feme_ActiveXControl::ReadGroups(C_Buffer& reader, uint32_t /*groups*/)
{
    const int32_t protocol = GetProtocol();
    reader.ReadInt32(mHandle);
    reader.ReadStringA(mClassId);

    constexpr int32_t kSmallestProperty = 22;
    reader.ReadList(kSmallestProperty, [&] {
        S_InitialProperty property;
        property.value = std::make_unique<C_FeAXValueBin>(protocol);
        reader.ReadInt32(property.dispatchId);
        if (property.dispatchId == -1)
            reader.ReadStringA(property.name);
        property.value->Read(reader);
        mInitialProperties.push_back(std::move(property));
    });

    reader.ReadStringA(mProgId);
    C_StringA unused;
    reader.ReadStringA(unused);
    if (protocol > 251)
        reader.ReadStringA(mEventInterfaceId);
    if (C_Buffer events; protocol > 255 && reader.ReadSubBuffer(events)) {
        constexpr int32_t kSmallestEvent = 5;
        events.ReadList(kSmallestEvent, [&] {
            S_WantedEvent event;
            events.ReadInt32(event.dispatchId);
            events.ReadStringA(event.name);
            mWantedEvents.push_back(event);
        });
    }
    if (protocol > 550) {
        reader.ReadStringU(mLibraryPath);
        reader.ReadStringA(mLibraryInterfaceId);
    }
}

} // namespace client
