#include "base/records/hash_tables.h"

#include <algorithm>

namespace client {

int32_t HashPrimeIndex(int32_t size)
{
    const auto found = std::lower_bound(std::begin(kHashPrimes), std::end(kHashPrimes) - 1, size);
    return static_cast<int32_t>(found - std::begin(kHashPrimes));
}

} // namespace client
