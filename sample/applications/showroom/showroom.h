// The user puts a car together: the seats and the colour are options, the extras a table, and the number plate is one
// of many that are still free.
#pragma once

#include "sample/commands.h"

namespace sample {

class Showroom
{
public:
    Commands Start() const;
    void Answer(const S_Event& event, Commands& commands);

private:
    int32_t GetPrice() const;

    size_t mSeat = 0;
    size_t mColour = 0;
    std::vector<bool> mExtras = std::vector<bool>(5);
};

} // namespace sample
