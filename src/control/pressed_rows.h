// What somebody clicks in a table or a list while the server is at work is meant for the row that he sees there. The
// answer may put another one in its place.
#pragma once

#include "base/client.h"
#include "base/text/strings.h"

#include "platform/system/types.h"

#include <vector>

namespace client {

class C_PressedRows
{
public:
    void Note();   // before an answer is carried out
    void Settle(); // afterwards: the presses follow their rows; those whose row is gone are lost, with all behind them

private:
    struct S_Row
    {
        RECT place;     // in the window
        C_StringU text; // a cell behind the other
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
