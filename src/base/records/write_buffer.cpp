#include "base/records/write_buffer.h"

namespace client {

bool C_WriteBuffer::WriteCountedArray(const C_IntList& values)
{
    mTarget.WriteInt32(values.GetCount());
    return mTarget.WriteInt32Array(values.ElementPtrInt32(0), values.GetCount());
}

bool C_WriteBuffer::WritePairArray(const C_StringListA& pairs)
{
    const int32_t count = pairs.GetCount() / 2;
    mTarget.WriteInt32(count);
    for (int32_t i = 0; i < count * 2; ++i)
        mTarget.WriteStringA(pairs[i]);
    return true;
}

bool C_WriteBuffer::WriteMultiStringArray(const C_MultiStringList& list)
{
    mTarget.WriteInt32(list.GetCount());
    for (const C_MultiString& text : list)
        mTarget.WriteMultiString(text);
    return true;
}

} // namespace client
