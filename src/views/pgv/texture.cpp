/*
 * Writes, reads and compares the faces of a texture. The flags of a face say which optional parts
 * its record contains, so Write and Read must handle the same fields in the same order under the
 * same flags. The faces follow one another in a single record, so a field missed in one face would
 * shift everything after it. Comparison obeys the flags too and ignores parts that are switched
 * off.
 */
#include "views/pgv/texture.h"

#include "base/records/buffer.h"

#include <algorithm>

namespace client {

// --- A face ---------------------------------------------------------------------------------------------------------

void S_PGVTextureFace::ClearPoints()
{
    constexpr int32_t kUsual = 16; // the capacity after an array has grown for the first time
    points.DeleteAll();
    // An array of the usual capacity is kept for the next outline, while one that has grown beyond
    // it is freed, so that a single long outline does not hold its memory.
    if (points.GetCapacity() != kUsual)
        points.FreeArray();
}

// Leaves textPosition and textAlignment as they are, since Write and IsEqual look at them only
// under kHasText. The flag itself is up to the caller.
void S_PGVTextureFace::ClearText()
{
    text.Clear();
    textFontId = -1;
    textAngle = 0;
    std::ranges::fill(textColour, uint8_t{0});
}

void S_PGVTextureFace::Write(C_Buffer& buffer) const
{
    buffer.WriteInt32(image.GetId());
    buffer.WriteInt32(pattern.GetId());
    buffer.WriteInt16(flags);
    buffer.WriteInt32(patternOffsetX);
    buffer.WriteInt32(patternOffsetY);
    if (Has(kHasColourAdjustments))
        buffer.WriteBytes(colourAdjustments, sizeof colourAdjustments);
    buffer.WriteInt8(imageAnchor);
    if (Has(kHasText)) {
        buffer.WriteMultiString(text);
        buffer.WriteInt16(textFontId);
        buffer.WriteInt32(textAngle);
        buffer.WriteBytes(textColour, sizeof textColour);
        buffer.WriteBytes(textPosition, sizeof textPosition);
        buffer.WriteInt8(textAlignment);
    }
    if (Has(kHasOutline)) {
        buffer.WriteInt32(points.GetCount());
        // Only x and y are written, so 3 points take the count and 48 bytes.
        for (const C_Point3D* point : points)
            buffer.WriteDouble(point->x) && buffer.WriteDouble(point->y);
    }
    if (Has(kHasTooltip))
        buffer.WriteStringU(tooltip);
}

void S_PGVTextureFace::Read(C_Buffer& buffer)
{
    image.SetId(buffer.ReadInt32Or(-1));
    pattern.SetId(buffer.ReadInt32Or(-1));
    // Must be read before the optional parts, as each Has below depends on it.
    buffer.ReadUInt16(flags);
    buffer.ReadInt32(patternOffsetX);
    buffer.ReadInt32(patternOffsetY);
    // A failed read also resets the adjustments, so that no partly read values remain.
    if (!Has(kHasColourAdjustments) || !buffer.ReadBytes(colourAdjustments, sizeof colourAdjustments))
        std::ranges::fill(colourAdjustments, int16_t{0});
    imageAnchor = static_cast<uint8_t>(buffer.ReadInt8Or(0));
    if (Has(kHasText)) {
        buffer.ReadMultiString(text);
        buffer.ReadInt16(textFontId);
        buffer.ReadInt32(textAngle);
        buffer.ReadBytes(textColour, sizeof textColour);
        buffer.ReadBytes(textPosition, sizeof textPosition);
        buffer.ReadUInt8(textAlignment);
    } else {
        ClearText();
    }
    // Needed even without a new outline, because the face may still hold points from an earlier
    // read, and the list below only adds to them.
    ClearPoints();
    if (Has(kHasOutline)) {
        buffer.ReadList(2 * sizeof(double), [&] {
            auto* point = points.Add(new C_Point3D);
            buffer.ReadDouble(point->x);
            buffer.ReadDouble(point->y);
        });
    }
    if (Has(kHasTooltip))
        buffer.ReadStringU(tooltip);
    else
        tooltip = C_StringU();
}

bool S_PGVTextureFace::IsEqual(const S_PGVTextureFace& other) const
{
    // Once the flags are known to be equal, each Has below holds for both faces.
    if (image != other.image || pattern != other.pattern || flags != other.flags ||
        patternOffsetX != other.patternOffsetX || patternOffsetY != other.patternOffsetY ||
        imageAnchor != other.imageAnchor)
        return false;
    if (Has(kHasColourAdjustments) && !std::ranges::equal(colourAdjustments, other.colourAdjustments))
        return false;
    if (Has(kHasText) &&
        !(std::ranges::equal(textColour, other.textColour) && text == other.text && textFontId == other.textFontId &&
          textAngle == other.textAngle && std::ranges::equal(textPosition, other.textPosition) &&
          textAlignment == other.textAlignment))
        return false;
    // Tooltips that differ only in upper and lower case count as equal.
    if (Has(kHasTooltip) && tooltip.CompareNoCase(other.tooltip) != 0)
        return false;
    // Compares the coordinates instead of the pointers; outlines with different numbers of points
    // are unequal.
    return !Has(kHasOutline) ||
           std::ranges::equal(points, other.points,
                              [](const C_Point3D* one, const C_Point3D* two) { return *one == *two; });
}

// --- All faces ------------------------------------------------------------------------------------------------------

bool C_FLib__PGVTexture::Write(C_Buffer& buffer)
{
    for (const S_PGVTextureFace& face : faces)
        face.Write(buffer);
    buffer.EndRecord();
    return true;
}

bool C_FLib__PGVTexture::Read(C_Buffer& buffer)
{
    for (S_PGVTextureFace& face : faces)
        face.Read(buffer);
    // The result comes from the step to the next record alone; a face that lacked fields does not
    // change it.
    return buffer.NextRecord();
}

bool C_FLib__PGVTexture::IsEqual(const C_FLib__PGVTexture& other) const
{
    return std::ranges::equal(faces, other.faces, [](const auto& one, const auto& two) { return one.IsEqual(two); });
}

} // namespace client
