/*
 * Decodes the server's record of a call into VARIANTs that DispatchInvoke can take. The
 * constructor reads the fields in the order of the record. The destructor hands each argument to
 * FreeByRefVariantData, so the reader must outlive the call and the writing of its answer.
 */
#include "embedding/call_data.h"

#include "base/records/buffer.h"
#include "base/records/since.h"
#include "embedding/automation_calls.h"
#include "embedding/object_values.h"

namespace client {

namespace {

constexpr int32_t kSmallestArgument = 18; // bytes

} // namespace

DISPID ReadMember(C_Buffer& reader, IDispatch* object)
{
    const DISPID member = reader.ReadInt32Or(DISPID_UNKNOWN);
    if (member != DISPID_UNKNOWN)
        return member;
    C_StringA name;
    reader.ReadStringA(name);
    return object ? FindDispatchMember(name, object) : DISPID_UNKNOWN;
}

C_AXE_CallDataReader::C_AXE_CallDataReader(C_ActivexController* owner, C_Buffer& reader, IDispatch* object)
    : mOwner(owner)
{
    idCounter = reader.ReadInt32Or(0);
    member = ReadMember(reader, object);
    flags = reader.ReadInt32Or(0);
    reader.ReadList(kSmallestArgument, [&] {
        C_FeAXValueBin value(owner);
        value.Read(reader);
        argumentFlags.push_back(value.argumentFlags);
        value.ToVariant(&arguments.emplace_back());
    });
}

C_AXE_CallDataReader::~C_AXE_CallDataReader()
{
    for (VARIANT& argument : arguments)
        FreeByRefVariantData(&argument, mOwner);
}

bool C_AXE_CallDataReader::IsSentBack(size_t argument) const
{
    constexpr int32_t kWantsValue = 2;
    const int32_t wish = argumentFlags[argument];
    // Negative flags leave the choice to the VARIANT: arguments by reference go back. Otherwise
    // the bit decides, so 3 asks for the value and 1 does not.
    if (wish < 0)
        return arguments[argument].vt & VT_BYREF;
    return wish & kWantsValue && mOwner->GetConnection().GetProtocolVersion() >= since::kValueFlags;
}

} // namespace client
