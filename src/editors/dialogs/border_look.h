// The borders and the shading that a paragraph, some cells or a whole table have in common.
#pragma once

#include "rich_text/engine.h"

#include <array>
#include <optional>

namespace client {

// kAcross and kDown are the lines inside.
enum BorderEdge { kTopEdge, kBottomEdge, kLeftEdge, kRightEdge, kAcross, kDown, kEdges };
enum BorderTarget { kParagraph, kCells, kTable };

struct S_Edge
{
    BorderStyle style = BorderStyle::None;
    int32_t width = 0;
    COLORREF colour = kAutomaticColour;

    bool operator==(const S_Edge&) const = default;
};

// A value is missing where the cells differ, and what has no value stays as it is.
struct S_BorderLook
{
    std::array<std::optional<S_Edge>, kEdges> edges;
    std::optional<int32_t> percent;
    std::optional<COLORREF> fill;
};

// Returns the look of the selected cells, of the table around the caret, or of the paragraph.
std::pair<S_BorderLook, BorderTarget> ReadBorders(const C_RichTextEngine& engine);
// Applies the look as one step that can be undone.
void ApplyBorders(C_RichTextEngine& engine, const S_BorderLook& look, BorderTarget target);

} // namespace client
