// Values that write themselves into a record buffer and read themselves back.
#pragma once

#include "base/records/containers.h"

namespace client {

class C_Buffer;

class C_ArchivObject
{
public:
    virtual ~C_ArchivObject() = default;

    // Each class documents whether Write closes a record of its own or only appends to the open one.
    virtual bool Write(C_Buffer& buffer) = 0;
    virtual bool Read(C_Buffer& buffer) = 0;

    // These work one level deeper, so that a record which the value closes counts as part of the caller's. Values
    // inside a message need them: with plain Read, the reader would skip everything that follows the value.
    bool WriteNested(C_Buffer& buffer);
    bool ReadNested(C_Buffer& buffer);
};

// Raises the nesting level of a buffer while it lives.
class C_NestedLevel
{
public:
    explicit C_NestedLevel(C_Buffer& buffer);
    ~C_NestedLevel();
    C_NestedLevel(const C_NestedLevel&) = delete;
    C_NestedLevel& operator=(const C_NestedLevel&) = delete;

private:
    C_Buffer& mBuffer;
};

// Two values that are written one after the other. It closes no record.
template <class First, class Second> class T_CoupleAO;

template <> class T_CoupleAO<int, int> : public C_ArchivObject
{
public:
    explicit T_CoupleAO(int32_t firstValue = 0, int32_t secondValue = 0)
        : first(firstValue)
        , second(secondValue)
    {
    }

    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;

    int32_t first;
    int32_t second;
};

} // namespace client
