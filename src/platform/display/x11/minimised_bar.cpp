/*
 * Keeps each bar in a cell of a grid that fills the first monitor's work area from its lower left
 * corner, row by row upwards. A set shared by the process holds the cells in use.
 */
#include "platform/display/x11/minimised_bar.h"

#include "platform/system/system_values.h"

#include <algorithm>
#include <set>

namespace platform::x11 {

namespace {

std::set<int>& Slots()
{
    static std::set<int> slots;
    return slots;
}

int TakeSlot()
{
    int slot = 0;
    // The lowest free number wins: with 0 and 2 taken, the next bar gets 1.
    while (!Slots().insert(slot).second)
        ++slot;
    return slot;
}

} // namespace

MinimisedBar::MinimisedBar(Server& server, std::u16string_view title)
    : mSlot(TakeSlot())
{
    constexpr ScreenLength kWidth{160};
    const RECT work = Monitors().front().work;
    const int columns = std::max((work.right - work.left) / kWidth, 1);
    const POINT corner = {work.left + mSlot % columns * kWidth, work.bottom - (mSlot / columns + 1) * Label::kHeight};
    mLabel = std::make_unique<Label>(server, title, LabelLook{COLOR_INACTIVECAPTION, COLOR_INACTIVECAPTIONTEXT, true},
                                     corner, kWidth);
}

MinimisedBar::~MinimisedBar()
{
    // Frees the cell for the next bar. Bars that still exist keep their places.
    Slots().erase(mSlot);
}

} // namespace platform::x11
