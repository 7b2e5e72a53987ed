#include "diagnostics/drawing_objects.h"

#include "base/digests.h"

namespace client {

const C_StringA& C_QuarnHookItem::GetLocationKey()
{
    if (!mLocationKey.IsEmpty() || stackLines.IsEmpty())
        return mLocationKey;
    constexpr size_t kLength = 10;
    const C_StringA lines = stackLines.JoinA("\n");
    std::string key(ComputeRipemd160Hex(lines.GetLength(), lines.GetText()).GetView().substr(0, kLength));
    // Letters only: the key becomes part of file names.
    for (char& character : key)
        if (character <= '9')
            character = static_cast<char>(character - '0' + 'g');
    mLocationKey = C_StringA(key);
    return mLocationKey;
}

} // namespace client
