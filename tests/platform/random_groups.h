// Random cases that are compared with an earlier run. A test plays a group of them, so that groups can run beside each
// other.
#pragma once

#include "tests/outcomes.h"

#include "platform/controls/controls.h"
#include "platform/system/system_values.h"
#include "platform/testing/random_user.h"
#include "platform/testing/stage.h"

#include <cstdint>
#include <string>

namespace platform {

// `play` returns what comes of the case with that number.
template <class Play> void ExpectGroup(const std::string& name, int group, int size, Play play)
{
    for (int number = group * size; number < (group + 1) * size; ++number)
        ExpectOutcome("platform/outcomes.txt", name + ' ' + std::to_string(number),
                      play(static_cast<uint32_t>(number)));
}

// A random user works at a desk, whose function Go lets the owner change something and says what there is to see.
template <class Desk> std::string WorkAt(const RECT& screen, uint32_t seed)
{
    const TestStage stage(true);
    SetMonitors({{screen, screen}});
    RegisterControls();
    Desk desk(seed);
    return RandomUser(seed, [&] { return desk.Go(); }).Work();
}

} // namespace platform
