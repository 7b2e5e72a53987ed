#include "base/text/rounding.h"

#include <atomic>

namespace client {

namespace {
std::atomic<bool> isOn{false};
}

void SetRoundForDecimals(bool on)
{
    isOn = on;
}

double RoundForDecimals(int32_t decimals, double value)
{
    static constexpr double kTraces[] = {1e-6, 1e-7, 1e-8, 1e-9, 1e-10, 1e-11, 1e-12, 1e-13};
    if (!isOn || decimals < 1 || decimals > 8)
        return value;
    const double trace = kTraces[decimals - 1];
    return value < 0 ? value - trace : value + trace;
}

} // namespace client
