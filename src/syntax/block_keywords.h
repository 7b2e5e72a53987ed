// Which keywords of a script belong together: an IF with its THEN, ELSE and ENDIF.
#pragma once

#include <cstddef>
#include <functional>
#include <string_view>
#include <vector>

namespace client {

struct S_KeywordBlock
{
    struct S_Word
    {
        size_t begin = 0;
        size_t end = 0;
        bool operator==(const S_Word&) const = default;
    };

    bool isComplete = false;
    std::vector<S_Word> words; // in their order; empty if the place is on no such keyword
};

bool IsBlockKeyword(std::string_view word); // upper and lower case are the same

// Returns whether a place before the given one is neither in a comment nor in a text.
using IsCodeAt = std::function<bool(size_t place)>;

// Finds the block around a place, and reads no further than the block goes.
S_KeywordBlock FindKeywordBlock(std::string_view script, size_t place, const IsCodeAt& isCode);

} // namespace client
