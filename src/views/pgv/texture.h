// How a node of the graph viewer looks. It has a face for each of the six sides from which it can be seen.
#pragma once

#include "views/pgv/space.h"

#include "base/records/archive.h"
#include "base/records/graphic_id.h"
#include "base/text/multi_string.h"

#include <array>

namespace client {

enum FaceFlag : uint16_t {
    kPatternFromOrigin = 0x2, // the pattern continues from node to node
    kPatternRepeats = 0x4,
    kHasColourAdjustments = 0x8,
    kHasText = 0x10,
    kImageRepeats = 0x20,
    kImageStretched = 0x40,
    kKeepsAspect = 0x80, // while the user changes the size
    kHasOutline = 0x100,
    kHasFrame = 0x200,
    kOutsideGroupBounds = 0x400, // used only on the front face
    kHitThroughImage = 0x800,
    kHasNoTracker = 0x1000,
    kHasTooltip = 0x2000,
    kSizeFromPanel = 0x4000, // used only on the front face
};

struct S_PGVTextureFace
{
    // Empties the outline, but keeps the memory of one of usual size for the next outline.
    void ClearPoints();

    void Read(C_Buffer& buffer);
    void Write(C_Buffer& buffer) const;
    bool IsEqual(const S_PGVTextureFace& other) const;
    bool Has(FaceFlag flag) const { return flags & flag; }

    uint16_t flags = kPatternRepeats | kImageStretched;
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
    int32_t imageAnchor = 0;        // 0 to 8: top left to bottom right, row by row
    T_D_PtrArray<C_Point3D> points; // the outline, in fractions of the node's width and height

private:
    void ClearText();
};

// Each texture ends with a record end of its own in the buffer.
class C_FLib__PGVTexture : public C_ArchivObject
{
public:
    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;
    bool IsEqual(const C_FLib__PGVTexture& other) const;

    std::array<S_PGVTextureFace, 6> faces;
};

} // namespace client
