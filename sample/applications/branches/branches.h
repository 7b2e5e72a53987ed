// A company and its branches: a map on the left, which is a page in HTML, and the figures of the town that the user has
// clicked there or chosen from the list.
#pragma once

#include "sample/server.h"

namespace sample {

class Branches
{
public:
    Commands Start() const;
    void Answer(const S_Event& event, Commands& commands);

    bool IsMapShown() const { return mbMapShown; }

private:
    void Choose(size_t town, Commands& commands);

    bool mbMapShown = false;
};

} // namespace sample
