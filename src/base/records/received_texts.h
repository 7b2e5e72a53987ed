// The texts of a column or a long list, as C_DifferenceMultiStringArray sends them. There may be hundreds of thousands
// of them, and only few are ever shown. So they stay in their received form, and texts are only located up to the index
// that is asked for.
#pragma once

#include "base/records/difference_arrays.h"

#include <optional>
#include <string>

namespace client {

class C_ReceivedTexts
{
public:
    int32_t GetCount() const { return static_cast<int32_t>(mPlaces.size()); }
    C_StringU GetAt(int32_t index) const; // empty for an index outside the list
    void SetAt(int32_t index, const C_StringU& text);
    void Read(C_Buffer& buffer);                              // reads the texts that changed
    const C_ChangeBits& GetLastRead() const { return mCame; } // which texts those were

private:
    static constexpr uint32_t kNowhere = UINT32_MAX;
    struct S_Found
    {
        std::string_view bytes; // without the terminator
        bool isWide = false;
        uint32_t next = 0; // the place behind this text
    };

    std::optional<S_Found> FindAt(uint32_t place) const; // nothing when the bytes end before the text does
    S_Found Find(int32_t index) const;
    void Locate(int32_t index) const;
    void LocateAll();
    void Leave(int32_t index) const;
    void SetCount(int32_t count);
    void DropUnused();

    std::string mBytes;                    // all texts, each with its kind in front and a zero behind it
    mutable std::vector<uint32_t> mPlaces; // where each text begins in mBytes; kNowhere: it is empty
    mutable size_t mUnused = 0;            // number of bytes of texts that were replaced
    // The texts that were received last are located on demand. Those from index mNext on are still to be located; their
    // bytes begin at mNextPlace.
    C_ChangeBits mCame;
    mutable int32_t mNext = INT32_MAX;
    mutable uint32_t mNextPlace = 0;
};

} // namespace client
