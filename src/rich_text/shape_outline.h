// The outlines of shapes: arrows, stars, the boxes of flow charts, and what people draw freely.
#pragma once

#include "rich_text/document.h"

namespace client {

// Answers nothing for a text that is no list of points. `joints`: how they are joined, as files say it.
std::vector<S_OutlinePart> ReadFreeOutline(std::string_view points, std::string_view joints, double width,
                                           double height);

// Whether it has an outline at all: a stretched text and a frame for a picture have none.
bool IsDrawableShape(int32_t type);
bool IsStretchedText(int32_t type);

// As it is seen in a box of this size, turned and mirrored, with the heads of arrows.
std::vector<S_OutlinePart> FindOutline(const S_ShapeOutline& shape, double width, double height, double lineWidth);

} // namespace client
