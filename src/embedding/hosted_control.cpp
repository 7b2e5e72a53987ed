#include "embedding/hosted_control.h"

#include "embedding/automation_calls.h"
#include "embedding/object_creation.h"
#include "embedding/object_values.h"

#include "base/records/buffer.h"
#include "base/records/since.h"
#include "comm/commands.h"
#include "forms/element.h"

#include "platform/system/clock.h"

#include <atomic>

namespace client {

namespace {

// The first control of this class is not ready at once after its creation.
void WaitForReader(const GUID& classId)
{
    constexpr GUID kReader{0xCA8A9780, 0x280D, 0x11CF, {0xA2, 0x4D, 0x44, 0x45, 0x53, 0x54, 0x00, 0x00}};
    constexpr DWORD kPause = 500;
    static std::atomic<bool> isFirst{true};
    if (classId == kReader && isFirst.exchange(false))
        Sleep(kPause);
}

} // namespace

C_HostedControl::C_HostedControl(C_Buffer& reader, C_ActivexController* owner, const C_Client__Element& element)
    : C_Fe_ActiveXElement(reader, owner)
    , mElement(element)
{
    mbCreationAnswered = true; // the control is created with its form, not by a request
}

void C_HostedControl::Create(C_Buffer& reader, HWND window)
{
    const int32_t protocol = mElement.GetProtocol();
    C_StringA classId, progId, unused, events, interfaceId;
    reader.ReadStringA(classId);
    std::vector<S_InitialProperty> properties;
    constexpr int32_t kSmallestProperty = 22;
    reader.ReadList(kSmallestProperty, [&] {
        S_InitialProperty& property = properties.emplace_back();
        property.value = mOwner ? std::make_unique<C_FeAXValueBin>(mOwner) : std::make_unique<C_FeAXValueBin>(protocol);
        reader.ReadInt32(property.member);
        if (property.member == -1)
            reader.ReadStringA(property.name);
        property.value->Read(reader);
    });
    reader.ReadStringA(progId);
    reader.ReadStringA(unused);
    if (protocol >= since::kEventNames)
        reader.ReadStringA(events);
    if (protocol >= since::kWantedEvents)
        ReadWantedEvents(reader);
    C_StringU library;
    if (protocol >= since::kComponentLibraries) {
        reader.ReadStringU(library);
        reader.ReadStringA(interfaceId);
    }

    GUID id = FindClassId(classId);
    if (id == GUID_NULL)
        id = FindClassId(progId);
    Show(id, library, FindClassId(interfaceId), window);
    SetInitialProperties(properties);
    WaitForReader(id);
    const GUID eventsId = FindClassId(events);
    if (mDispatch && mEventIds.GetCount() > 0)
        ListenTo(mDispatch.Get(), eventsId == GUID_NULL ? IID_IDispatch : eventsId);
}

void C_HostedControl::Show(const GUID& classId, const C_StringU& library, const GUID& interfaceId, HWND window)
{
    const S_NewObject made = CreateObjectInstance({classId, GUID_NULL, {}, library});
    mCreationError = made.object ? HRESULT{E_NOINTERFACE} : made.result;
    if (!mCreationError) // there is no error code for an unknown class
        mCreationError = HRESULT{REGDB_E_CLASSNOTREG};
    const auto control = made.object.As<IOleObject>();
    if (!control)
        return;
    RECT area;
    platform::GetClientRect(window, &area);
    const C_AXCallGuard guard(u"DoVerb");
    const HRESULT shown = GuardedCall([&] { return mHost.Show(control, window, area); });
    mCreationError = FAILED(shown) ? shown : HRESULT{S_OK};
    if (FAILED(shown))
        return;
    mDispatch = made.object;
    if (!library.IsEmpty() && interfaceId != GUID_NULL)
        mTypeInfo = LoadTypeInfoFromDll(library, interfaceId);
}

void C_HostedControl::SetInitialProperties(const std::vector<S_InitialProperty>& properties)
{
    if (!mDispatch)
        return;
    for (const S_InitialProperty& property : properties) {
        const DISPID member =
            property.member == -1 ? FindDispatchMember(property.name, mDispatch.Get()) : property.member;
        if (member == DISPID_UNKNOWN)
            continue;
        VARIANT value;
        property.value->ToVariant(&value);
        DispatchPropertyPut(member, mDispatch.Get(), value);
        FreeByRefVariantData(&value, mOwner);
    }
}

void C_HostedControl::Close()
{
    Release();
    GuardedCall([&] {
        mHost.Close();
        return S_OK;
    });
}

int32_t C_HostedControl::GetEventCode() const
{
    return COM_AX_Control_Notify;
}

void C_HostedControl::SendQueuedNotifications(int32_t protocol)
{
    // The second buffer also takes events while the client waits, so that they stay in order with those of other
    // elements.
    C_Buffer* buffer = mNotifications.empty() || !mOwner ? nullptr : mOwner->GetConnection().GetComBuffer();
    if (!buffer)
        return;
    for (; !mNotifications.empty(); mNotifications.pop_front()) {
        const auto* event = dynamic_cast<S_DispEventData*>(mNotifications.front().data.get());
        if (!event)
            continue;
        mElement.WriteEventHead(*buffer, COM_AX_Control_Notify);
        WriteEvent(*buffer, *event, protocol);
    }
}

} // namespace client
