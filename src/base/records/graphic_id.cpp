#include "base/records/graphic_id.h"

namespace client {

namespace {

C_FLib__GrafikID& DefaultGraphic()
{
    static C_FLib__GrafikID graphic;
    return graphic;
}

} // namespace

const C_FLib__GrafikID& C_FLib__GrafikID::GetDefault()
{
    return DefaultGraphic();
}

void C_FLib__GrafikID::SetDefault(const C_FLib__GrafikID& graphic)
{
    DefaultGraphic() = graphic;
}

void C_FLib__GrafikID::SetId(int32_t id)
{
    if (id == -1 || id == 0) {
        *this = GetDefault();
        return;
    }
    SetLibId(id);
    mSharedName.reset();
}

} // namespace client
