// During a replay: which of the present elements existed when the step was recorded, and under which id.
#pragma once

#include "base/text/strings.h"

namespace client {

class C_Client__Element;
class C_Client__PanelBase;

class I_RecordedElements
{
public:
    virtual ~I_RecordedElements() = default;
    virtual int32_t GetRecordedId(const C_Client__Element& element) const = 0; // -1 for one that is new
    // "-id;" for each element that the container has lost, "+id;" for each one that is new in it.
    virtual C_StringA DescribeChanges(const C_Client__PanelBase& container) const = 0;
};

} // namespace client
