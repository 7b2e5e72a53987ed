// A vector that takes no more room than a pointer while it is empty, for members that most objects leave empty.
#pragma once

#include <memory>
#include <utility>
#include <vector>

namespace client {

template <class X> class T_RareList
{
public:
    const std::vector<X>& Get() const
    {
        static const std::vector<X> kNone;
        return mItems ? *mItems : kNone;
    }
    std::vector<X>& Change()
    {
        if (!mItems)
            mItems = std::make_unique<std::vector<X>>();
        return *mItems;
    }
    std::vector<X> Take() { return mItems ? std::move(*std::exchange(mItems, nullptr)) : std::vector<X>(); }

private:
    std::unique_ptr<std::vector<X>> mItems;
};

} // namespace client
