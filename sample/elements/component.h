#pragma once

#include "sample/element.h"
#include "sample/values.h"

namespace sample {

// A foreign control on the form, named by its class id. If the class is not registered on the client's machine, Library
// gives the path of the file that contains it.
//
//     Component(kGauge, "{...}", kGaugeObject).Library(path).Property("Value", 40).Hears(1, "Turned")
//
// The object has an id of its own, by which Commands reach it: SetProperty, GetProperty, Call. Its events bring the
// number of the event, the arguments as texts, and the event's name.
class Component : public ElementOf<Component>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_AX_Control_Notify, "biVa", Happening::Value},
                                                {client::COM_AX_Control_CreateFailed, "it"}};

    Component(int32_t id, std::string_view classId, int32_t objectId)
        : ElementOf(id, client::COM_CreateAX_Control)
        , mClass(classId)
        , mObject(objectId)
    {
    }

    Component& Library(std::string_view path)
    {
        mLibrary = path;
        return *this;
    }
    Component& Property(std::string_view name, const Value& value)
    {
        mProperties.emplace_back(name, value);
        return *this;
    }
    Component& Hears(int32_t event, std::string_view name)
    {
        mEvents.emplace_back(event, name);
        return *this;
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        const bool isClassId = mClass.starts_with('{');
        buffer.WriteInt32(mObject);
        buffer.WriteStringA(isClassId ? mClass.c_str() : "");
        buffer.WriteInt32(static_cast<int32_t>(mProperties.size()));
        for (const auto& [name, value] : mProperties) {
            buffer.WriteInt32(-1);
            buffer.WriteStringA(name.c_str());
            WriteValue(buffer, value);
        }
        buffer.WriteStringA(isClassId ? "" : mClass.c_str());
        buffer.WriteStringA("");
        buffer.WriteStringA(""); // the default event interface of the control
        WriteEvents(buffer, mEvents);
        buffer.WriteStringU(Text(mLibrary));
        buffer.WriteStringA("");
    }

    using EventNames = std::vector<std::pair<int32_t, std::string>>;
    static void WriteEvents(C_Buffer& buffer, const EventNames& events)
    {
        C_Buffer list;
        list.WriteInt32(static_cast<int32_t>(events.size()));
        for (const auto& [event, name] : events) {
            list.WriteInt32(event);
            list.WriteStringA(name.c_str());
        }
        buffer.WriteBlob(list);
    }

    // --- Fields for Commands::Ask; the answer tells whether it worked ---

    // For the request COM_AX_OOB_SetProperty.
    static Fields SetProperty(int32_t objectId, std::string name, Value value)
    {
        return [=](C_Buffer& buffer) {
            WriteInt32s(buffer, {objectId, -1});
            buffer.WriteStringA(name.c_str());
            WriteValue(buffer, value);
        };
    }

private:
    std::string mClass;
    int32_t mObject;
    std::string mLibrary;
    std::vector<std::pair<std::string, Value>> mProperties;
    EventNames mEvents;
};

} // namespace sample
