#include "embedding/registered_objects.h"

#include "embedding/automation_calls.h"

#include "platform/com/classes.h"
#include "platform/com/stream.h"
#include "platform/system/threads.h"

#include <memory>

namespace client {

namespace {

// The data of the thread: the objects, marshalled for it, and its own copy of the text.
struct C_ConncetionPointThread
{
    std::vector<IStream*> packets;
    LONG number = 0;
    std::u16string text;

    void Run()
    {
        constexpr DISPID kTriggered = 1;
        CoInitialize(nullptr);
        for (IStream* packet : packets) {
            ComPtr<IDispatch> object;
            if (FAILED(CoGetInterfaceAndReleaseStream(packet, IID_IDispatch, object.ReceiveVoid())))
                continue;
            const Variant values[] = {number, std::u16string_view(text)};
            std::vector<VARIANT> arguments(std::begin(values), std::end(values));
            Variant unused;
            S_CallException exception;
            DispatchInvoke(kTriggered, object.Get(), &unused, arguments, DISPATCH_METHOD, nullptr, &exception);
        }
        CoUninitialize();
    }
};

} // namespace

void C_RegisteredObjects::Add(IDispatch* object)
{
    const std::lock_guard lock(mLock);
    mObjects.emplace_back(object);
}

void C_RegisteredObjects::Remove(IDispatch* object)
{
    ComPtr<IDispatch> last; // released after the lock, because the object may call back
    const std::lock_guard lock(mLock);
    const auto entry = std::ranges::find_if(mObjects, [&](const auto& known) { return known.Get() == object; });
    if (entry == mObjects.end())
        return;
    last = std::move(*entry);
    mObjects.erase(entry);
}

bool C_RegisteredObjects::Trigger(int32_t number, const C_StringU& text)
{
    auto call = std::make_unique<C_ConncetionPointThread>();
    call->number = number;
    call->text = text.GetView();
    {
        const std::lock_guard lock(mLock);
        for (const auto& object : mObjects) {
            IStream* packet = nullptr;
            if (SUCCEEDED(CoMarshalInterThreadInterfaceInStream(IID_IDispatch, object.Get(), &packet)))
                call->packets.push_back(packet);
        }
    }
    const auto run = [](void* data) -> DWORD {
        SetThreadName("outside objects");
        std::unique_ptr<C_ConncetionPointThread>(static_cast<C_ConncetionPointThread*>(data))->Run();
        return 0;
    };
    if (const HANDLE thread = CreateThread(nullptr, 0, run, call.get(), 0, nullptr)) {
        call.release();
        CloseHandle(thread);
    } else {
        for (IStream* packet : call->packets)
            packet->Release();
    }
    return true;
}

} // namespace client
