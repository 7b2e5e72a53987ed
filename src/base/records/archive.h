// Values that write themselves into a record buffer and read themselves back.
#pragma once

#include "base/records/containers.h"

namespace client {

class C_Buffer;

class C_ArchivObject
{
public:
    virtual ~C_ArchivObject() = default;

    // Each class says whether it closes a record of its own or only appends to the open one.
    virtual bool Write(C_Buffer& buffer) = 0;
    virtual bool Read(C_Buffer& buffer) = 0;

    // One level deeper: the record that the value closes then counts as part of the caller's.
    // Inside a message always these; plain Read would pass all that follows the value.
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

// Two values side by side; no record of its own.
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
