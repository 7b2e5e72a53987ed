#include "diagnostics/drawing_objects.h"

#include "base/digests.h"

namespace client {

const C_StringA& C_QuarnHookItem::GetLocationKey()
{
    if (!mLocationKey.IsEmpty() || stackLines.IsEmpty())
        return mLocationKey;
    constexpr size_t kLength = 10;
    std::string key(ComputeSha1Hex(stackLines.JoinA("\n")).GetView().substr(0, kLength));
    // Letters only: the key becomes part of file names.
    for (char& character : key)
        if (character <= '9')
            character = static_cast<char>(character - '0' + 'g');
    mLocationKey = C_StringA(key);
    return mLocationKey;
}

} // namespace client
