// Images that elements draw. They are shared, and decoded when first needed.
#pragma once

#include "graphics/gdi/gdi_image.h"
#include "graphics/values/bitmap_value.h"

#include <memory>

namespace client {

class C_ImageValueRepresentation : public C_GDIImage
{
public:
    // Includes the forms that PrepareGdiBitmap returns.
    enum Kind : int16_t { kEmpty = kNoImage, kUndecoded = 2, kGdiplusBitmap = kGdiplusForm, kGdiBitmap = kGdiForm };

    explicit C_ImageValueRepresentation(int32_t graphicId = -1)
        : C_GDIImage(graphicId)
    {
    }
    // Copies the pixels, but not bytes that wait for decoding.
    explicit C_ImageValueRepresentation(C_ImageValueRepresentation& source);

    Kind GetKind() const { return mKind; }
    void FromBitmapValue(C_BitmapValue value);
    void WaitForDecoding(C_StringA bytes);
    // Decodes the waiting bytes. `transparency` is what is known about the picture's transparency.
    Kind Realize(uint32_t transparency);
    void CreateColourBar(int32_t width, COLORREF colour);

private:
    Kind mKind = kEmpty;
    C_StringA mWaitingBytes;
};

class C_ImageValue
{
public:
    C_ImageValue()
        : mRepresentation(std::make_shared<C_ImageValueRepresentation>())
    {
    }
    explicit C_ImageValue(int32_t graphicId)
        : mRepresentation(std::make_shared<C_ImageValueRepresentation>(graphicId))
    {
    }
    C_ImageValue(const C_BitmapValue& value, int32_t graphicId);

    C_ImageValueRepresentation& GetRepresentation() const { return *mRepresentation; }
    bool IsSharedWith(const C_ImageValue& other) const { return mRepresentation == other.mRepresentation; }
    void MakeUnique();

    // A colour sample: a bar 22 pixels high in the frame's colour. FillRect fills it from (1, 1) with another colour,
    // 20 pixels high.
    void CreateColourBar(int32_t width, COLORREF colour);
    void FillRect(int32_t width, COLORREF colour);

private:
    std::shared_ptr<C_ImageValueRepresentation> mRepresentation;
};

} // namespace client
