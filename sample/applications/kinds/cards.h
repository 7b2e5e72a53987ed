// One card for each kind of element: what it looks like without much ado, and what servers ask of it most.
#pragma once

#include "sample/form.h"

#include <span>

namespace sample {

// Where the element stands, and which numbers it may take.
struct S_Spot
{
    static constexpr int32_t kWidth = 176, kLow = 28, kHeight = 97, kTall = 150;
    // Each card is a panel, and its element takes the numbers from three after the panel's.
    static constexpr int32_t kFirstPanel = 2000, kOffset = 3, kIds = 20;

    int32_t panel;
    int32_t id;
    int32_t width = kWidth;
    int32_t height = kHeight;
};

struct S_Card
{
    const char* files; // of sample/elements/
    const char* name;
    const char* options; // as they are written
    void (*add)(Form& form, const S_Spot& spot);
    int32_t columns = 1;
    int32_t height = S_Spot::kHeight;
};

std::span<const S_Card> GetCards();

inline constexpr int32_t kDateFormat = 1, kNumberFormat = 2, kEuroFormat = 3;
inline constexpr int16_t kNodeFont = 4;
inline constexpr int32_t kCupPicture = 1001, kBoxPicture = 1002;

} // namespace sample
