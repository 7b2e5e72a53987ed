// A list that its copies share until one of them changes. Most elements of a document look like the one before.
#pragma once

#include <memory>
#include <vector>

namespace client {

template <class T> class T_SharedList
{
public:
    auto begin() const { return Get().begin(); }
    auto end() const { return Get().end(); }
    size_t size() const { return mValues ? mValues->size() : 0; }
    bool empty() const { return size() == 0; }

    std::vector<T>& Change()
    {
        if (!mValues)
            mValues = std::make_shared<std::vector<T>>();
        else if (mValues.use_count() > 1)
            mValues = std::make_shared<std::vector<T>>(*mValues);
        return *mValues;
    }

    friend bool operator==(const T_SharedList& first, const T_SharedList& second)
    {
        return first.mValues == second.mValues || first.Get() == second.Get();
    }

private:
    const std::vector<T>& Get() const
    {
        static const std::vector<T> kNone;
        return mValues ? *mValues : kNone;
    }

    std::shared_ptr<std::vector<T>> mValues;
};

} // namespace client
