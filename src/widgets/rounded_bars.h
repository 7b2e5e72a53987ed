// Places the buttons of a toolbar in the rounded look: bars between the separators, each with a cap, faces with grooves
// between them, and another cap.
#pragma once

#include "gui/toolbar_skin.h"

#include <vector>

namespace client {

class C_RoundedBars
{
public:
    struct S_Piece
    {
        C_TBSkinImages::Piece kind;
        int32_t x;
        int32_t y;
        int32_t width;
        int32_t button; // the button that the piece belongs to; both are left out when there is no room
    };
    struct S_Place
    {
        RECT rect;
        RECT face;
    };

    explicit C_RoundedBars(int32_t width) // of the rows
        : mWidth(width)
    {
    }

    S_Place AddButton(int32_t button, bool isChecked, int32_t roomBehind);
    S_Place AddArrow(int32_t button); // that of the last button, if there is one
    void AddSeparator();
    void Close();

    int32_t GetEnd() const { return mX; } // of the last row
    std::vector<S_Piece> TakePieces() { return std::move(mPieces); }

private:
    enum class Last { None, Plain, Checked };

    void Add(C_TBSkinImages::Piece kind, int32_t width = 0);
    void Wrap(int32_t needed);

    const int32_t mWidth;
    int32_t mX = 0;
    int32_t mY = 0;
    int32_t mButton = -1;
    Last mLast = Last::None;
    bool mbOpen = false;
    std::vector<S_Piece> mPieces;
};

} // namespace client
