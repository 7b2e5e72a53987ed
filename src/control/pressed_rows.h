// What the user clicks in a table or a list while the server is at work is meant for the row that he sees there. When
// the answer puts another row in its place, the click follows its row.
#pragma once

#include "base/client.h"
#include "base/text/strings.h"

#include "platform/system/types.h"

#include <vector>

namespace client {

class C_PressedRows
{
public:
    void Note();   // called before an answer is carried out
    void Settle(); // called afterwards; when the row of a click is gone, the click is dropped, with all input after it

private:
    struct S_Row
    {
        RECT place;     // in the window
        C_StringU text; // of all its cells, separated by `|`
    };
    struct S_Pressed
    {
        HWND window;
        S_Row row;
    };
    static std::vector<S_Row> GetVisibleRows(HWND window);
    static bool IsChanged(const S_Row& row, const S_Row& former);

    std::vector<S_Pressed> mPressed;
};

} // namespace client
