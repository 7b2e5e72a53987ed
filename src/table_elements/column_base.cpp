#include "table_elements/column_base.h"

#include "base/records/buffer.h"

namespace client {

C_Feme_SpalteBase::S_CreationFields C_Feme_SpalteBase::ReadCreationFields(C_Buffer& reader, int32_t protocol,
                                                                          int32_t optionsInRect)
{
    S_CreationFields fields;
    reader.ReadInt32(fields.position);
    reader.ReadInt32(fields.type);
    reader.ReadInt32(fields.textFormat);
    if (protocol >= 203) {
        for (int32_t& colour : fields.lineColours)
            reader.ReadInt32(colour);
    }
    if (protocol >= 223)
        reader.ReadInt32(fields.lookColour);
    if (protocol >= 613)
        reader.ReadInt32(fields.options);
    else
        fields.options = optionsInRect;
    if (protocol >= 753) {
        for (int32_t& margin : fields.margins)
            reader.ReadInt32(margin);
    }
    fields.groups = static_cast<uint32_t>(reader.ReadInt32Or(-1));
    mColumnType = fields.type;
    mKind = &FindColumnKind(mColumnType);
    mOptions = fields.options;
    return fields;
}

void C_Feme_SpalteBase::ReadColumnGroups(C_Buffer& reader, uint32_t groups, int32_t protocol)
{
    if (groups & kCaptionGroup) {
        mCaption = {};
        reader.ReadMultiStringU(mCaption);
    }
    if (groups & kCaptionImageGroup) {
        reader.ReadInt32(mCaptionImages[0]);
        if (protocol >= 757) {
            reader.ReadInt32(mCaptionImages[1]);
            reader.ReadInt32(mCaptionImages[2]);
        }
    }
    if (groups & kTwoCaptionsGroup) {
        reader.ReadMultiStringU(mUpperCaption);
        if (protocol >= 535)
            reader.ReadMultiStringU(mLowerCaption);
    }
    if (groups & kItemsGroup)
        reader.ReadMultiStringU(mItems);
    const auto read = [&](uint32_t group, int32_t since, std::initializer_list<C_ArchivObject*> values) {
        for (C_ArchivObject* value : values) {
            if (groups & group && protocol >= since)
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
    read(kCellStyleGroup, 167, {&mFormatIds});
    read(kStyleSheetGroup, 811, {&mStyleSheet});
    read(kCellTypeGroup, 853, {&mCellTypes});
}

} // namespace client
