/*
 * Carries one graphic between its forms: the server's bytes or bitmap value, the file in the cache
 * folder, and the decoded image. LoadById and LoadFromDiskCache fill rawData or representation
 * from the file, GetImage decodes whichever is present and then drops what is no longer needed,
 * and ForgetPixels goes back from the image to the bytes. The name must be set before the folder
 * is used. Looking up the file path also sets mTransparency, which tells whether there is a file
 * and is later used for decoding.
 */
#include "graphics/cache/graphic_signature.h"

#include "base/records/buffer.h"
#include "graphics/values/image_kind.h"

#include "platform/system/clock.h"

namespace client {

namespace {

ImageDataKind DataKindOf(const C_StringA& bytes)
{
    return DetectImageDataKind(bytes.GetDataBytes(), static_cast<size_t>(bytes.GetByteLength()));
}

} // namespace

C_GDIImage* GetEmptyImage()
{
    // Allocated once and not deleted, so the pointer stays valid even while other static objects
    // are destroyed at exit.
    static C_GDIImage& image = *new C_GDIImage;
    return &image;
}

C_GDIImage* C_SizedImage::GetAtSize(int32_t width, int32_t height)
{
    const auto fits = [&](const C_GDIImage& image) { return image.GetWidth() == width && image.GetHeight() == height; };
    C_ImageValueRepresentation& original = mImage.GetRepresentation();
    if (width < 1 || height < 1)
        return GetEmptyImage();
    if (fits(original))
        return &original;
    // One scaled copy is kept. For a 64x64 original, requests for 16x16, 32x32 and 16x16 again
    // scale three times, and each new size destroys the copy that an earlier call returned.
    if (!mScaled || !fits(*mScaled))
        mScaled = std::make_unique<C_GDIImage>(original, width, height);
    return mScaled.get();
}

C_Fe__GrafikSignature::C_Fe__GrafikSignature(const C_GrafikCacheFolder& folder, const C_StringA& graphicName,
                                             int32_t kind)
    : mFolder(folder)
{
    SetId(kIdFromName);
    name = graphicName;
    dataKind = kind;
}

bool C_Fe__GrafikSignature::IsEmf() const
{
    return dataKind == kRawBytes && DataKindOf(rawData) == kImageEmf;
}

C_SizedImage* C_Fe__GrafikSignature::GetImage()
{
    // Set before the early return, so that a request answered from the decoded image also counts
    // as a use.
    mLastUse = GetTickCount();
    if (mImage || !HasData())
        return mImage.get();
    const ImageDataKind kind = DataKindOf(rawData);
    // The bytes stay in rawData, because a metafile gets no decoded image here.
    if (kind == kImageEmf)
        return nullptr;
    if (representation) {
        SetImage(C_ImageValue(*GetBitmapValue(), GetId()));
    } else {
        // For an animation, the transparency is not the same in every frame.
        if (kind == kImageGif && mTransparency != kFullyTransparentPixels && rawData.GetView().starts_with("GIF89a"))
            mTransparency = kNotAnalysed;
        C_ImageValue image(GetId());
        image.GetRepresentation().WaitForDecoding(rawData);
        image.GetRepresentation().Realize(mTransparency);
        SetImage(std::move(image));
    }
    // From here on mImage stands for the graphic. Except for a GIF, HasData() is false after
    // decoding.
    representation.reset();
    // Elements that play an animation need its bytes.
    if (kind != kImageGif)
        rawData.Clear();
    return mImage.get();
}

bool C_Fe__GrafikSignature::ForgetPixels()
{
    if (!mImage)
        return false;
    // A decoded GIF still has its bytes; other raw pictures are read from their file again. An
    // entry that came as a bitmap value is not read back.
    if (rawData.IsNull() && dataKind == kRawBytes)
        rawData = mFolder.ReadFile(name).value_or(C_StringA());
    // GetImage must be able to decode the picture again, so the pixels go only if rawData holds a
    // known image format.
    if (DataKindOf(rawData) == kImageUnknown)
        return false;
    mImage.reset();
    return true;
}

uint32_t C_Fe__GrafikSignature::FindTransparency() const
{
    if (const C_BitmapValue* value = GetBitmapValue()) {
        const C_RawImage* image = value->GetImage();
        // Each test gives 0 or 1, so the products switch the two flags on independently, and a
        // picture with mask and alpha gets both.
        return image->HasMask() * kFullyTransparentPixels | image->HasAlpha() * kPartlyTransparentPixels;
    }
    GpBitmap* bitmap = nullptr;
    // Metafiles, and data that GDI+ can't open, count as opaque.
    if (IsEmf() || GdipCreateBitmapFromBytes(std::as_bytes(rawData.GetBytes()), &bitmap) != GpStatus::Ok)
        return kOpaque;
    return AnalyseTransparency(GpBitmapOwner(bitmap).get());
}

void C_Fe__GrafikSignature::SaveToDiskCache()
{
    if (!mFolder.IsWritable() || (GetBitmapValue() && GetBitmapValue()->IsEmpty()))
        return;
    // The extension of an existing file tells the transparency; otherwise the picture must be decoded to find it.
    mFolder.BuildCacheFilePath(name, mTransparency);
    // An identical file is left alone, which saves both decoding and writing. mTransparency then
    // keeps the value found with the path. Bitmap values are not compared but written each time.
    if (!GetBitmapValue() && mTransparency != kTransparencyUnknown && mFolder.ReadFile(name) == rawData)
        return;
    mTransparency = FindTransparency();
    if (C_BitmapValue* value = GetBitmapValue()) {
        C_Buffer buffer;
        value->WriteNested(buffer);
        mFolder.WriteFile(name, mTransparency, buffer.GetBytes());
    } else {
        mFolder.WriteFile(name, mTransparency, rawData.GetBytes());
    }
}

void C_Fe__GrafikSignature::LoadFromDiskCache(const C_GrafikCacheFolder::Report& report)
{
    // A file that does not exist is not damage: the entry stays without data, and nothing is
    // reported.
    if (mFolder.BuildCacheFilePath(name, mTransparency).IsEmpty() || mTransparency == kTransparencyUnknown)
        return;
    bool damaged = false;
    if (dataKind == kImageValue) {
        auto value = std::make_unique<C_BitmapValue>();
        damaged = !mFolder.ReadBitmapValue(name, *value);
        // A single pixel takes the place of the unreadable bitmap value, so the entry still has
        // data and can be drawn.
        if (damaged)
            value->Create(1, 1, 255);
        representation = std::move(value);
    } else {
        const auto bytes = mFolder.ReadFile(name);
        damaged = !bytes || bytes->IsNull();
        rawData = bytes.value_or(C_StringA());
    }
    if (!damaged)
        return;
    // Once the file is gone, CheckPresence no longer counts this name as present.
    mFolder.DeleteFile(name);
    report(
        C_StringU(u"Locally cached file '").Concat(name.ToStringU()).ConcatText(u"' appears to be damaged on disc."));
    report(u"It will be deleted now.");
    report(u"Please restart the application to make this image visible.");
}

bool C_Fe__GrafikSignature::LoadById(int32_t id)
{
    SetId(id);
    mFolder.BuildCacheFilePath(name, mTransparency);
    const auto bytes = mFolder.ReadFile(name);
    if (!bytes)
        return false;
    // The content decides the kind here, not dataKind: a known image format is kept as raw bytes,
    // and anything else is tried as a bitmap value. dataKind changes only on success, so after a
    // failure LoadFromDiskCache can still go by the kind set before.
    if (DataKindOf(*bytes) != kImageUnknown) {
        dataKind = kRawBytes;
        rawData = *bytes;
        return true;
    }
    auto value = std::make_unique<C_BitmapValue>();
    if (!mFolder.ReadBitmapValue(name, *value))
        return false;
    dataKind = kImageValue;
    representation = std::move(value);
    return true;
}

} // namespace client
