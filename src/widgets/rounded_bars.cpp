#include "widgets/rounded_bars.h"

#include "gui/lengths.h"

#include <utility>

namespace client {

using Skin = C_TBSkinImages;
constexpr WidgetLength kBarIcon{16};

C_RoundedBars::S_Place C_RoundedBars::AddButton(int32_t button, bool isChecked, int32_t roomBehind)
{
    mButton = button;
    if (mLast == Last::Plain)
        Add(Skin::kRidge);
    Wrap(Skin::GetBarHeight() + roomBehind);
    const int32_t start = mX;
    if (std::exchange(mbOpen, true)) {
        Add(mLast == Last::Checked ? Skin::kDarkLine : Skin::kGroove);
        if (!isChecked)
            Add(Skin::kRidge);
    } else {
        Add(Skin::kLeftCap);
    }
    const int32_t face = isChecked ? kBarIcon + ScaleWidgetSize(3) : 2 * Skin::GetArrowWidth();
    const int32_t bottom = mY + Skin::GetBarHeight();
    const RECT faceRect{mX, mY, mX + face, bottom};
    Add(isChecked ? Skin::kCheckedFace : Skin::kFace, face);
    mLast = isChecked ? Last::Checked : Last::Plain;
    return {{start, mY, mX, bottom}, faceRect};
}

C_RoundedBars::S_Place C_RoundedBars::AddArrow(int32_t button)
{
    mButton = button;
    const int32_t width = Skin::GetArrowWidth();
    if (mLast == Last::None) { // an arrow without a button gets an empty face
        Wrap(3 * width + 4);
        Add(Skin::kLeftCap);
        Add(Skin::kFace, 2 * width);
    }
    const int32_t start = mX;
    const int32_t bottom = mY + Skin::GetBarHeight();
    const bool isDark = mLast == Last::Checked;
    Add(Skin::kArrowLine);
    const RECT face{mX, mY, mX + width, bottom};
    Add(isDark ? Skin::kArrowFace : Skin::kFace, width);
    Add(isDark ? Skin::kDarkLine : Skin::kArrowLine);
    mbOpen = true;
    mLast = Last::Plain;
    return {{start, mY, mX, bottom}, face};
}

void C_RoundedBars::AddSeparator()
{
    Close();
    mX += ScaleWidgetSize(3);
}

void C_RoundedBars::Close()
{
    if (std::exchange(mbOpen, false)) {
        Add(mLast == Last::Checked ? Skin::kDarkLine : Skin::kRightCap);
        mX += mLast == Last::Checked;
    }
    mLast = Last::None;
}

void C_RoundedBars::Add(Skin::Piece kind, int32_t width)
{
    mPieces.push_back({kind, mX, mY, width ? width : Skin::GetWidth(kind), mButton});
    mX += mPieces.back().width;
}

// Begins a new row when this one has no room left. The first button of a row is shown in any case.
void C_RoundedBars::Wrap(int32_t needed)
{
    if (mX == 0 || mX + needed <= mWidth)
        return;
    Close();
    mX = 0;
    mY += Skin::GetRowStep();
}

} // namespace client
