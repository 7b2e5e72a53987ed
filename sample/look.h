// The default colours of elements: a thin grey line around them, and blue for what the user can press. All are
// 0xBBGGRR, as the client reads them.
#pragma once

#include <cstdint>

namespace sample {

inline constexpr int32_t kFrameLine = 0xB2ABA4; // around fields, tables and cards
inline constexpr int32_t kQuietLine = 0xDBD7D3; // around groups and pages, between cells
inline constexpr int32_t kFormBack = 0xF0F0F0;  // the default background of forms
inline constexpr int32_t kBarColour = 0xECE8E4; // splitters
inline constexpr int32_t kFocusBack = 0xFEF7F0; // fields with the focus
inline constexpr int32_t kButtonBack = 0xFCFCFB, kButtonLine = 0xC0BAB4;
inline constexpr int32_t kHotButtonBack = 0xFAF0E6, kHotButtonLine = 0xDCAD7F; // buttons under the mouse
// The selected row while the table has the focus; pale, so that the mark of the current cell is visible on it.
inline constexpr int32_t kChosenRow = 0xF0D6B1;
inline constexpr int32_t kCurrentCell = 0xC4762B;
// For Commands::Setting("CONTEXTMENU_COLORS", kMenuColours): the colours of the texts, of disabled texts, of the
// background, and of the parts drawn on it.
inline constexpr char kMenuColours[] = "00000000;00A0A0A0;00FFFFFF;00FFFFFF;00F0D6B1;00F0D6B1;00E4E4E4";
inline constexpr int32_t kMenuBack = 0xFFFFFF, kChosenEntry = 0xF0D6B1, kMenuLine = 0xE4E4E4;

} // namespace sample
