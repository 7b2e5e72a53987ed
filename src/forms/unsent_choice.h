// What a person chose while the client was waiting for the server. Until that has gone out, the values that the server
// sends are older.
#pragma once

#include "forms/controller.h"
#include "forms/element.h"

#include "comm/communicator.h"

namespace client {

class C_UnsentChoice
{
public:
    explicit C_UnsentChoice(const C_Client__Element& element)
        : mElement(element)
    {
    }
    void Note() { mPackage = GetCommunicator().GetPackageCounter(); }
    bool IsThere() const
    {
        return mPackage == GetCommunicator().GetPackageCounter() && !GetCommunicator().AreBuffersEmpty();
    }

private:
    const C_Client__Communicator& GetCommunicator() const
    {
        return static_cast<C_Client__Communicator&>(mElement.GetController()->GetConnection());
    }

    const C_Client__Element& mElement;
    int32_t mPackage = -2; // after which it goes
};

} // namespace client
