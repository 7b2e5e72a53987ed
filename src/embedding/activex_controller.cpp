#include "embedding/activex_controller.h"

#include "embedding/com_element.h"

#include "forms/controller.h"
#include "forms/form.h"

namespace client {

C_ActivexController::C_ActivexController(C_Connection& connection)
    : mConnection(connection)
{
}

C_ActivexController::~C_ActivexController()
{
    // An element removes itself from the list when it is deleted. Controls belong to their forms and are only removed.
    while (C_Fe_ActiveXElement* last = mObjects.GetLast()) {
        last->DeleteUnreferenced();
        if (mObjects.GetLast() == last)
            mObjects.Remove(last);
    }
}

C_Fe_ActiveXElement* C_ActivexController::FindObject(int32_t id) const
{
    return mObjects.LookupById(id);
}

bool C_ActivexController::AddObject(C_Fe_ActiveXElement* element)
{
    return mObjects.InsertSorted(element) != nullptr;
}

void C_ActivexController::RemoveObject(const C_Fe_ActiveXElement* element)
{
    mObjects.Remove(element);
}

void C_ActivexController::SendQueuedNotifications()
{
    // Handling one element may delete others, so they are looked up again by id.
    std::vector<int32_t> ids;
    for (const C_Fe_ActiveXElement* element : mObjects)
        ids.push_back(element->GetId());
    for (const int32_t id : ids) {
        if (C_Fe_ActiveXElement* element = FindObject(id))
            element->SendQueuedNotifications(mConnection.GetProtocolVersion());
    }
}

} // namespace client
