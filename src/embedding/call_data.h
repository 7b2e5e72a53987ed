// A call as the server writes it: which member, how, and with which arguments.
#pragma once

#include "embedding/activex_controller.h"

#include "platform/com/dispatch.h"

namespace client {

class C_AXE_CallDataReader
{
public:
    // Members may be named; an unknown name leaves the member at -1.
    C_AXE_CallDataReader(C_ActivexController* owner, C_Buffer& reader, IDispatch* object);
    C_AXE_CallDataReader(const C_AXE_CallDataReader&) = delete;
    C_AXE_CallDataReader& operator=(const C_AXE_CallDataReader&) = delete;
    ~C_AXE_CallDataReader();

    // Whether the server wants to see what became of the argument.
    bool IsSentBack(size_t argument) const;

    int32_t idCounter = 0; // for the first new object that the call brings
    DISPID member = DISPID_UNKNOWN;
    int32_t flags = 0;
    std::vector<VARIANT> arguments; // in the order in which they are written
    std::vector<int32_t> argumentFlags;

private:
    C_ActivexController* const mOwner;
};

// -1 for a member that the server names and nobody knows. A record brings the name only when it has no number.
DISPID ReadMember(C_Buffer& reader, IDispatch* object);

} // namespace client
