/*
 * Runs a value's own Write or Read with the buffer's level raised by one. C_NestedLevel lowers it
 * again in its destructor, so the level is restored on every return.
 */
#include "base/records/archive.h"

#include "base/records/buffer.h"

namespace client {

C_NestedLevel::C_NestedLevel(C_Buffer& buffer)
    : mBuffer(buffer)
{
    mBuffer.SetLevel(mBuffer.GetLevel() + 1);
}

C_NestedLevel::~C_NestedLevel()
{
    mBuffer.SetLevel(mBuffer.GetLevel() - 1);
}

bool C_ArchivObject::WriteNested(C_Buffer& buffer)
{
    const C_NestedLevel deeper(buffer);
    return Write(buffer);
}

bool C_ArchivObject::ReadNested(C_Buffer& buffer)
{
    const C_NestedLevel deeper(buffer);
    return Read(buffer);
}

bool T_CoupleAO<int, int>::Write(C_Buffer& buffer)
{
    return buffer.WriteInt32(first) && buffer.WriteInt32(second);
}

bool T_CoupleAO<int, int>::Read(C_Buffer& buffer)
{
    // The second value is read even when the first fails; success needs both.
    const bool hasFirst = buffer.ReadInt32(first);
    return buffer.ReadInt32(second) && hasFirst;
}

} // namespace client
