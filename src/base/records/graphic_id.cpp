#include "base/records/graphic_id.h"

namespace client {

const C_FLib__GrafikID& C_FLib__GrafikID::GetDefault()
{
    static const C_FLib__GrafikID graphic;
    return graphic;
}

void C_FLib__GrafikID::SetId(int32_t id)
{
    SetLibId(id == 0 ? GetDefault().GetId() : id);
}

} // namespace client
