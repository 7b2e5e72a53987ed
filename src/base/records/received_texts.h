// The texts of a column or a long list, as C_DifferenceMultiStringArray sends them. There may be hundreds of thousands,
// of which few are ever seen: they stay as they came, and are looked for only as far as somebody asks.
#pragma once

#include "base/records/difference_arrays.h"

#include <optional>
#include <string>

namespace client {

class C_ReceivedTexts
{
public:
    int32_t GetCount() const { return static_cast<int32_t>(mPlaces.size()); }
    C_StringU GetAt(int32_t index) const; // empty for a place that the list does not have
    void SetAt(int32_t index, const C_StringU& text);
    void Read(C_Buffer& buffer); // those that changed

private:
    static constexpr uint32_t kNowhere = UINT32_MAX;
    struct S_Found
    {
        std::string_view bytes; // without the end
        bool isWide = false;
        uint32_t next = 0; // the place behind it
    };

    std::optional<S_Found> FindAt(uint32_t place) const; // nothing where the bytes end too early
    void Locate(int32_t index) const;
    void LocateAll();
    void Leave(int32_t index) const;
    void SetCount(int32_t count);
    void DropUnused();

    std::string mBytes;                    // each text behind its kind, up to its zero
    mutable std::vector<uint32_t> mPlaces; // where texts begin in there; nowhere: an empty one
    mutable size_t mUnused = 0;            // bytes of texts that others have replaced
    // Of the texts that came last, those from mNext on are still to be found: from mNextPlace to the end.
    C_ChangeBits mCame;
    mutable int32_t mNext = INT32_MAX;
    mutable uint32_t mNextPlace = 0;
};

} // namespace client
