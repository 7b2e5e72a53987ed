// Where somebody is going on while he waits: from field to field by Tab and by clicks. The answer may lock, hide or
// remove one of them. What he has entered there is lost then, and what he has entered behind it arrives where it
// should.
#pragma once

#include "base/client.h"

#include <vector>

namespace client {

class C_WayAhead
{
public:
    void Note(int32_t elementId); // from here, and before the answer is carried out
    void Settle() const;

private:
    struct S_Step
    {
        uint64_t deed;
        int32_t elementId; // that has the keyboard then; -1: not known
        bool isOrder;
    };

    int32_t mStart = -1;
    std::vector<S_Step> mSteps;
    int32_t mNext = -1; // where the next Tab would lead
};

} // namespace client
