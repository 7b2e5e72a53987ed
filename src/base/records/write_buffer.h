// The interface for writing typed values, for code that need not know where they go.
#pragma once

#include "base/records/buffer.h"
#include "base/records/containers.h"

namespace client {

class C_BaseWriteBuffer
{
public:
    virtual ~C_BaseWriteBuffer() = default;

    virtual bool WriteBlobA(const C_StringA& bytes) = 0;
    virtual bool WriteMultiString(const C_MultiString& text) = 0;
    virtual bool WriteCountedArray(const C_IntList& values) = 0;
    virtual bool WriteInt32Array(const int32_t* values, int32_t n) = 0;
    virtual bool WriteUtf16Chars(const char16_t* characters, int32_t n) = 0;
    virtual bool WriteBytes(const void* bytes, int32_t n) = 0;
    virtual bool WriteBlob(const C_Buffer& buffer) = 0;
    virtual bool WritePairArray(const C_StringListA& pairs) = 0;
    virtual bool WriteMultiStringArray(const C_MultiStringList& list) = 0;
    virtual bool WriteStringArrayU(const C_StringList& list) = 0;
    virtual bool WriteStringArrayA(const C_StringListA& list) = 0;
    virtual bool WriteStringU(const C_StringU& text) = 0;
    virtual bool WriteStringA(const C_StringA& text) = 0;
    virtual bool WriteInt64(int64_t value) = 0;
    virtual bool WriteInt32(int32_t value) = 0;
    virtual bool WriteInt16(int32_t value) = 0;
    virtual bool WriteInt8(int32_t value) = 0;
    virtual bool WriteBool(bool value) = 0;
    virtual void EndRecord() = 0;
    virtual int32_t* GetLevelPtr() = 0; // a writer changes the level through it to nest records
};

// Appends to a record buffer that the caller owns.
class C_WriteBuffer final : public C_BaseWriteBuffer
{
public:
    explicit C_WriteBuffer(C_Buffer& target)
        : mTarget(target)
    {
    }

    bool WriteBlobA(const C_StringA& bytes) override { return mTarget.WriteBlobA(bytes); }
    bool WriteMultiString(const C_MultiString& text) override { return mTarget.WriteMultiString(text); }
    bool WriteCountedArray(const C_IntList& values) override;
    bool WriteInt32Array(const int32_t* values, int32_t n) override { return mTarget.WriteInt32Array(values, n); }
    bool WriteUtf16Chars(const char16_t* characters, int32_t n) override
    {
        return mTarget.WriteBytes(characters, int64_t{n} * 2);
    }
    bool WriteBytes(const void* bytes, int32_t n) override { return mTarget.WriteBytes(bytes, n); }
    bool WriteBlob(const C_Buffer& buffer) override { return mTarget.WriteBlob(buffer); }
    bool WritePairArray(const C_StringListA& pairs) override; // leaves out a last entry without a partner
    bool WriteMultiStringArray(const C_MultiStringList& list) override;
    bool WriteStringArrayU(const C_StringList& list) override { return mTarget.WriteStringArrayU(list); }
    bool WriteStringArrayA(const C_StringListA& list) override { return mTarget.WriteStringArrayA(list); }
    bool WriteStringU(const C_StringU& text) override { return mTarget.WriteStringU(text); }
    bool WriteStringA(const C_StringA& text) override { return mTarget.WriteStringA(text); }
    bool WriteInt64(int64_t value) override { return mTarget.WriteInt64(value); }
    bool WriteInt32(int32_t value) override { return mTarget.WriteInt32(value); }
    bool WriteInt16(int32_t value) override { return mTarget.WriteInt16(value); }
    bool WriteInt8(int32_t value) override { return mTarget.WriteInt8(value); }
    bool WriteBool(bool value) override { return mTarget.WriteBoolByte(value); }
    void EndRecord() override { mTarget.EndRecord(); }
    int32_t* GetLevelPtr() override { return mTarget.GetLevelPtr(); }

private:
    C_Buffer& mTarget;
};

} // namespace client
