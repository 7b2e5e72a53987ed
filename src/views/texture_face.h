// How a node of the graph viewer looks from one side.
#pragma once

#include "base/graphic_id.h"
#include "base/multi_string.h"

namespace client {

struct C_Point3D
{
    double x = 0;
    double y = 0;
    double z = 0;
};

struct S_PGVTextureFace
{
    // The room for a usual outline stays for the next one.
    void ClearPoints();

    uint16_t flags = 0x44; // the pattern repeats, the image is stretched
    int32_t patternOffsetX = 0;
    int32_t patternOffsetY = 0;
    C_FLib__GrafikID image;
    C_FLib__GrafikID pattern;
    int16_t colourAdjustments[3] = {};
    C_MultiString text;
    int16_t textFontId = -1;
    int32_t textAngle = 0;                  // tenths of a degree
    uint8_t textColour[3] = {};             // red, green, blue
    int16_t textPosition[2] = {5000, 5000}; // ten-thousandths of the node's width and height
    uint8_t textAlignment = 0;
    C_StringU tooltip;
    int32_t imageAnchor = 0;
    T_D_PtrArray<C_Point3D> points; // the outline, in fractions of the node's width and height
};

} // namespace client
