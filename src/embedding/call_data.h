// A call in the form in which the server writes it: the member, the kind of call and the arguments.
#pragma once

#include "embedding/activex_controller.h"

#include "platform/com/dispatch.h"

namespace client {

class C_AXE_CallDataReader
{
public:
    // The server may name the member instead of giving its number. For an unknown name `member` is -1.
    C_AXE_CallDataReader(C_ActivexController* owner, C_Buffer& reader, IDispatch* object);
    C_AXE_CallDataReader(const C_AXE_CallDataReader&) = delete;
    C_AXE_CallDataReader& operator=(const C_AXE_CallDataReader&) = delete;
    ~C_AXE_CallDataReader();

    // Whether the server wants the argument's value after the call.
    bool IsSentBack(size_t argument) const;

    int32_t idCounter = 0; // the id for the first new object that the call returns
    DISPID member = DISPID_UNKNOWN;
    int32_t flags = 0;
    std::vector<VARIANT> arguments; // in the order in which one writes them
    std::vector<int32_t> argumentFlags;

private:
    C_ActivexController* const mOwner;
};

// Returns -1 for an unknown name. The record contains a name only when its number is -1.
DISPID ReadMember(C_Buffer& reader, IDispatch* object);

} // namespace client
