// Reads the pictures of a file, alone in the text or in shapes.
#include "rich_text/rtf_parsing.h"

#include <algorithm>
#include <span>

namespace client {

namespace {

// Takes what is cut off from one length of a picture, unless next to nothing would be left.
void Crop(int32_t& length, int32_t before, int32_t behind, double& first, double& last)
{
    constexpr int32_t kLeast = 100; // at least one part of so many must be left
    constexpr int32_t kMost = 10;   // so many times the picture's length may be cut off or added
    const int32_t rest = length - before - behind;
    if (length > 0 && rest > length / kLeast && std::max(std::abs(before), std::abs(behind)) / kMost <= length) {
        first = static_cast<double>(before) / length;
        last = static_cast<double>(behind) / length;
        length = rest;
    }
}

// Makes a picture of a shape that holds one. The picture is as large as the shape.
void FillShape(C_RtfReader::S_OpenShape& open, S_TextObject picture)
{
    S_TextObject& shape = open.object;
    picture.width = shape.width > 0 ? shape.width : picture.width;
    picture.height = shape.height > 0 ? shape.height : picture.height;
    picture.properties = std::move(shape.properties);
    picture.order = shape.order;
    if (shape.cropping != S_Cropping())
        picture.cropping = shape.cropping;
    shape = std::move(picture);
    open.hasContent = open.isDrawable = true;
}

} // namespace

void C_RtfReader::FinishPicture()
{
    S_TextObject picture = std::exchange(mPicture, {});
    const auto Scaled = [](int64_t goal, int64_t percent) {
        return static_cast<int32_t>(std::clamp<int64_t>(goal * percent / 100, 0, 100'000));
    };
    picture.originalWidth = pictureWidth;
    picture.originalHeight = pictureHeight;
    if (picture.width <= 0) { // the original size is in hundredths of millimetres for metafiles, else in pixels
        const bool isMetafile =
            picture.pictureKind == S_TextObject::Metafile || picture.pictureKind == S_TextObject::EnhancedMetafile;
        picture.width = Scaled(pictureWidth, isMetafile ? 57 : 1500);
        picture.height = Scaled(pictureHeight, isMetafile ? 57 : 1500);
    }
    S_Cropping& cropping = picture.cropping;
    Crop(picture.width, pictureCropping.left, pictureCropping.right, cropping.left, cropping.right);
    Crop(picture.height, pictureCropping.top, pictureCropping.bottom, cropping.top, cropping.bottom);
    picture.width = Scaled(picture.width, std::clamp(pictureScaleX, 1, 10000));
    picture.height = Scaled(picture.height, std::clamp(pictureScaleY, 1, 10000));
    if (picture.data.empty())
        return;
    const bool isOfShape =
        std::ranges::any_of(std::span(mGroups).last(std::min<size_t>(mGroups.size(), 6)),
                            [](const S_RtfGroup& group) { return group.target == RtfTarget::ShapeValue; });
    if (isOfShape && Shape().property != "pib") { // a picture for another purpose, such as a texture
        Shape().object.properties += "{\\sp{\\sn " + Shape().property + "}{\\sv " +
                                     std::string(mSource.substr(Group().begin, mPlace - Group().begin)) + "}}";
        return;
    }
    if (isOfShape && !shapes.empty()) {
        FillShape(Shape(), std::move(picture));
        return;
    }
    const S_RtfGroup former = Group();
    Group().target = RtfTarget::Story;
    PutObject(std::move(picture));
    Group() = former;
}

} // namespace client
