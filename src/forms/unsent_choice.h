// What the user chose or entered while the client was waiting for the server. Until that has been sent, the values that
// the server sends are older.
#pragma once

#include "forms/controller.h"
#include "forms/element.h"
#include "forms/form.h"

#include "comm/communicator.h"

namespace client {

class C_UnsentChoice
{
public:
    explicit C_UnsentChoice(const C_Client__Element& element)
        : mElement(element)
    {
    }
    void Note() { mBuffer = GetCommunicator().GetLastWritten(); }
    bool IsThere() const { return GetCommunicator().IsUnsent(mBuffer); }
    // Reads a value from the server. If it is older than the user's, it is dropped and its group taken out of `groups`.
    template <class Value> void Read(Value& value, uint32_t& groups, uint32_t group, auto read) const
    {
        if (!(groups & group))
            return;
        Value sent = value;
        read(sent);
        if (IsThere())
            groups &= ~group;
        else
            value = std::move(sent);
    }

private:
    const C_Client__Communicator& GetCommunicator() const
    {
        return static_cast<C_Client__Communicator&>(mElement.GetController()->GetConnection());
    }

    const C_Client__Element& mElement;
    int32_t mBuffer = -1; // the outgoing buffer in which the choice waits
};

} // namespace client
