// The identifier under which the server names a graphic.
#pragma once

#include "base/records/containers.h"

namespace client {

class C_FLib__GrafikID : public C_LibID
{
public:
    C_FLib__GrafikID() = default;
    explicit C_FLib__GrafikID(int32_t id) { SetId(id); }

    // -1 and 0 stand for the process-wide default graphic.
    void SetId(int32_t id);

    static const C_FLib__GrafikID& GetDefault();

    friend bool operator==(const C_FLib__GrafikID& first, const C_FLib__GrafikID& second)
    {
        return first.GetId() == second.GetId();
    }
};

class C_FLib__VSGrafikID : public C_FLib__GrafikID
{
public:
    using C_FLib__GrafikID::C_FLib__GrafikID;
};

} // namespace client
