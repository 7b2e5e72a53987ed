#pragma once

#include "sample/element.h"

namespace sample {

// Shows the form of a parallel process.
class ProcessPanel : public ElementOf<ProcessPanel>
{
public:
    explicit ProcessPanel(int32_t id, int32_t process = 0)
        : ElementOf(id, client::COM_CreateMPFPanel)
        , mProcess(process)
    {
    }

    // The number of the process; 0: none.
    static S_Change Process(int32_t process)
    {
        constexpr uint32_t kGroup = 0x10000;
        return {kGroup, [process](C_Buffer& buffer) { buffer.WriteInt32(process); }};
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteContainerFields(buffer, kNone, kNone, -1);
        buffer.WriteInt32(mProcess);
    }

private:
    int32_t mProcess;
};

} // namespace sample
