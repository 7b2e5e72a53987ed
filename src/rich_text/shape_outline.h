// The outlines of shapes: arrows, stars, the boxes of flow charts, and freely drawn ones.
#pragma once

#include "rich_text/document.h"

namespace client {

// Reads a freely drawn outline; empty if the text is no list of points. `joints` says how they are joined, as in the
// file.
std::vector<S_OutlinePart> ReadFreeOutline(std::string_view points, std::string_view joints, double width,
                                           double height);

// False for kinds without an outline: stretched texts and frames for pictures.
bool IsDrawableShape(int32_t type);
bool IsStretchedText(int32_t type);

// Returns the outline as it is seen in a box of this size, turned and mirrored, with the heads of arrows.
std::vector<S_OutlinePart> FindOutline(const S_ShapeOutline& shape, double width, double height, double lineWidth);

} // namespace client
