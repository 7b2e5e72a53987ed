// Follows the user from field to field, by Tab and by clicks, while he waits for the server. The answer may lock, hide
// or remove one of these fields. Then only what he typed for that field is dropped; what he typed for later ones
// arrives where it should.
#pragma once

#include "base/client.h"

#include <vector>

namespace client {

class C_WayAhead
{
public:
    void Note(int32_t elementId); // before the answer is carried out; the user starts at this element
    void Settle() const;

private:
    struct S_Step
    {
        uint64_t deed;
        int32_t elementId; // has the focus after this step; -1: not known
        bool isOrder;
    };

    int32_t mStart = -1;
    std::vector<S_Step> mSteps;
    int32_t mNext = -1; // the element to which the next Tab would lead
};

} // namespace client
