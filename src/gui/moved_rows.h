// The server changes a list while the user works with it. These find the rows again that he has seen.
#pragma once

#include "base/text/string_u.h"

#include <functional>
#include <map>
#include <optional>
#include <span>
#include <vector>

namespace client {

// By what rows are known. Equal values have equal keys, and 0 stands for an empty one.
struct S_RowKeys
{
    std::vector<std::vector<size_t>> columns; // each has a key for every row
    bool isIdentity = false;                  // with another key, it is another row
    int32_t firstNumber = 0;                  // the first row's place in a list of which these are a part
};

// Returns where each of the former rows is now; -1: it is gone.
std::vector<int32_t> FindRowsAgain(const S_RowKeys& former, const S_RowKeys& now);

using TextOfRow = std::function<C_StringU(int32_t row)>;
S_RowKeys ReadTextKeys(int32_t count, const TextOfRow& textOf); // for rows that are nothing but their texts

// Nobody sees that rows have moved, and aims anew, in less than 0.3 s. Until then, a press is for the row that was
// there before.
class C_SeenRows
{
public:
    static constexpr int32_t kBelowRows = -2; // in a view: there are no rows from here on
    using View = std::map<int32_t, int32_t>;  // rows by their upper edges

    // The user has seen `view` until now. `rowsNow` says where its rows have gone.
    void Add(View view, std::span<const int32_t> rowsNow);
    void Forget() { mViews.clear(); } // called when the user looks at other rows
    // Returns the height at which the row is now that the user has pressed at `y`; nothing: it is gone or out of sight.
    // `edgeOf` tells the upper edge of a row; below 0: it is out of sight.
    std::optional<int32_t> FindNow(int32_t y, DWORD pressedAt, const std::function<int32_t(int32_t row)>& edgeOf);

private:
    struct S_View
    {
        View rows; // the numbers are those that they have now
        DWORD end;
    };
    std::vector<S_View> mViews;
};

// The same for a list of texts that are all equally high.
class C_SeenTexts
{
public:
    // Takes the texts that have come. `top` is the first text that was in view. Returns where the former ones are now.
    std::vector<int32_t> Take(int32_t count, const TextOfRow& textOf, int32_t top, int32_t height);
    std::optional<int32_t> FindNow(int32_t y, DWORD pressedAt, int32_t top, int32_t height)
    {
        return mSeen.FindNow(y, pressedAt, [=](int32_t row) { return (row - top) * height; });
    }

private:
    S_RowKeys mKeys = ReadTextKeys(0, {});
    C_SeenRows mSeen;
};

} // namespace client
