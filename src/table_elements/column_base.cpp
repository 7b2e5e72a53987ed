/*
 * Reads the record of a column in two steps that share the position of one buffer. The first takes
 * the fixed fields and returns them with a mask of groups; the second takes that mask and reads
 * the groups whose bits are set into the members. Both need the same protocol number, as it
 * decides which parts are in the record.
 */
#include "table_elements/column_base.h"

#include "base/records/buffer.h"
#include "base/records/since.h"

namespace client {

C_Feme_SpalteBase::S_CreationFields C_Feme_SpalteBase::ReadCreationFields(C_Buffer& reader, int32_t protocol,
                                                                          int32_t optionsInRect)
{
    S_CreationFields fields;
    reader.ReadInt32(fields.position);
    reader.ReadInt32(fields.type);
    reader.ReadInt32(fields.textFormat);
    // A field that the protocol lacks must not be read, or all fields behind it would shift; it
    // keeps its default from S_CreationFields.
    if (protocol >= since::kColumnLines) {
        for (int32_t& colour : fields.lineColours)
            reader.ReadInt32(colour);
    }
    if (protocol >= since::kColumnLooks)
        reader.ReadInt32(fields.lookColour);
    if (protocol >= since::kColumnOptions)
        reader.ReadInt32(fields.options);
    else
        fields.options = optionsInRect;
    if (protocol >= since::kColumnMargins) {
        for (int32_t& margin : fields.margins)
            reader.ReadInt32(margin);
    }
    // The fallback -1 becomes 0xFFFFFFFF, which has the bit of every group set.
    fields.groups = static_cast<uint32_t>(reader.ReadInt32Or(-1));
    // The number and the kind looked up from it change together, so that GetColumnKind fits
    // mColumnType.
    mColumnType = fields.type;
    mKind = &FindColumnKind(mColumnType);
    mOptions = fields.options;
    return fields;
}

// The groups have no lengths, so they must be read in this order, and each as a whole.
void C_Feme_SpalteBase::ReadColumnGroups(C_Buffer& reader, uint32_t groups, int32_t protocol)
{
    if (groups & kCaptionGroup) {
        mCaption = {};
        reader.ReadMultiStringU(mCaption);
    }
    if (groups & kCaptionImageGroup) {
        reader.ReadInt32(mCaptionImages[0]);
        if (protocol >= since::kCaptionPictures) {
            reader.ReadInt32(mCaptionImages[1]);
            reader.ReadInt32(mCaptionImages[2]);
        }
    }
    if (groups & kTwoCaptionsGroup) {
        reader.ReadMultiStringU(mUpperCaption);
        if (protocol >= since::kLowerCaptions)
            reader.ReadMultiStringU(mLowerCaption);
    }
    if (groups & kItemsGroup)
        reader.ReadMultiStringU(mItems);
    const auto read = [&](uint32_t group, int32_t first, std::initializer_list<C_ArchivObject*> values) {
        for (C_ArchivObject* value : values) {
            // Both conditions must hold; `first` is the lowest protocol that has these values, and
            // 0 sets no such limit.
            if (groups & group && protocol >= first)
                value->ReadNested(reader);
        }
    };
    read(kExtraValueGroup, 0, {&mExtraValues});
    read(kLongGroup, 0, {&mLongs});
    if (groups & kTextGroup)
        mTexts.Read(reader);
    read(kNumberGroup, 0, {&mNumbers});
    read(kFlagByteGroup, 0, {&mFlagBytes});
    read(kCellStyleGroup, 0, {&mTextColours, &mBackColours, &mFontIds});
    // Same bit as the line above: an older protocol sends three arrays for it, one from
    // kFormatsOfCells on a fourth right behind them.
    read(kCellStyleGroup, since::kFormatsOfCells, {&mFormatIds});
    read(kStyleSheetGroup, since::kColumnStyleSheets, {&mStyleSheet});
    read(kCellTypeGroup, since::kCellTypes, {&mCellTypes});
}

} // namespace client
