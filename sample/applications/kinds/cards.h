// One card for each kind of element, with the options that servers use most.
#pragma once

#include "sample/form.h"

#include <span>

namespace sample {

// The panel of a card, and the first of the numbers that its element may take.
struct S_Spot
{
    static constexpr int32_t kWidth = 176, kLow = 28, kHeight = 112, kTall = 150;
    // Each card is a panel. Its element takes the numbers from the panel's number plus kOffset on.
    static constexpr int32_t kFirstPanel = 2000, kOffset = 3, kIds = 20;

    int32_t panel;
    int32_t id;
    int32_t width = kWidth;
    int32_t height = kHeight;
};

struct S_Card
{
    const char* files; // the file names in sample/elements/
    const char* name;
    const char* options; // the options that the card shows, as C++ text
    void (*add)(Form& form, const S_Spot& spot);
    int32_t columns = 1;
    int32_t height = S_Spot::kHeight;
};

std::span<const S_Card> GetCards();

inline constexpr int32_t kDateFormat = 1, kNumberFormat = 2, kEuroFormat = 3;
inline constexpr int16_t kNodeFont = 4;
// The header of a calendar has a fixed height, which is too low for Open Sans.
inline constexpr uint16_t kCalendarFont = 5;
inline constexpr int32_t kCoffee = 1011, kTea = 1012; // radio buttons
inline constexpr int32_t kCupPicture = 1001, kBoxPicture = 1002;

} // namespace sample
