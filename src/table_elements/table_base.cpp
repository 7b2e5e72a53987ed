#include "table_elements/table_base.h"

#include "base/records/buffer.h"
#include "base/records/since.h"
#include "forms/element.h"

namespace client {

void C_Feme_TabelleBase::ReadCreationFields(C_Buffer& reader, int32_t protocol)
{
    const auto read = [&](int32_t since, std::initializer_list<int32_t*> values) {
        for (int32_t* value : values) {
            if (protocol >= since)
                reader.ReadInt32(*value);
        }
    };
    S_TableColours& colours = mSettings.colours;
    int32_t unused;
    read(0, {&colours.selectionText, &colours.selectionBack, &colours.inactiveText, &colours.inactiveBack});
    read(505, {&colours.hotBack, &colours.alternateBack});
    read(543, {&mSettings.options});
    read(548, {&colours.dropMarker, &colours.auxMarker});
    read(609, {&colours.background});
    read(769, {&mSettings.headerLineColour});
    read(816, {&mSettings.treeIndent});
    read(822, {&unused});
    read(854, {&mSettings.treeImages[0], &mSettings.treeImages[1]});
    read(909, {&colours.hotText});
    for (int8_t& margin : mSettings.cellMargins) {
        if (protocol >= since::kCellMargins)
            reader.ReadInt8(margin);
    }
    read(864, {&mSettings.subtreeGap});
    read(866, {&unused});
}

bool C_Feme_TabelleBase::ReadColorUpdate(C_Buffer& reader, int32_t protocol)
{
    constexpr int32_t kUnchanged = static_cast<int32_t>(0xFC000000);
    S_TableColours colours;
    if (!reader.ReadInt32(colours.selectionText) || colours.selectionText == kUnchanged)
        return false;
    for (int32_t* colour : {&colours.selectionBack, &colours.inactiveText, &colours.inactiveBack, &colours.hotBack,
                            &colours.alternateBack, &colours.dropMarker, &colours.auxMarker})
        reader.ReadInt32(*colour);
    if (protocol >= since::kHeaderBackgrounds)
        reader.ReadInt32(colours.background);
    if (protocol >= since::kHeaderLines)
        reader.ReadInt32(mSettings.headerLineColour);
    if (protocol >= since::kHotHeaderTexts)
        reader.ReadInt32(colours.hotText);
    reader.ReadInt32Or(0); // this field is not used
    mSettings.colours = colours;
    return true;
}

bool C_Feme_TabelleBase::ReadTableGroups(C_Buffer& reader, uint32_t groups, int32_t protocol)
{
    if (groups == kAllGroups)
        ReadCreationFields(reader, protocol);
    if (groups & kRowCountGroup) {
        constexpr int32_t kMostRows = 10'000'000;
        mSettings.rowCount = std::clamp(reader.ReadInt32Or(0), 0, kMostRows);
        mPending |= kRowCountChanged;
    }
    if (groups & kSeveralRowsGroup)
        mSettings.allowsSeveralRows = reader.ReadBoolOr(false);
    if (groups & kSelectionGroup) {
        mSelection.ReadNested(reader);
        mPending |= kSelectionArrived;
    }
    if (groups & kSortGroup && protocol >= since::kServerSorts) {
        reader.ReadInt32(mSortRequest.column);
        mSortRequest.direction = reader.ReadInt32Or(0);
        if (protocol >= since::kSecondSortColumn)
            reader.ReadInt32(mSortRequest.secondColumn);
        if (protocol >= since::kSecondSortDirection)
            reader.ReadInt32(mSortRequest.secondDirection);
    }
    if (groups & kStyleDataGroup && protocol >= since::kRowStyles && mStyles.Read(reader, protocol))
        mPending |= kStylesArrived;
    if (groups & kFontGroup && protocol >= since::kSelectionFonts) {
        for (uint16_t& font : mSettings.selectionFonts)
            font = reader.ReadUInt16Or(0xFFFF);
    }
    const bool hasColours =
        groups & kColourSchemeGroup && protocol >= since::kHeaderColours && ReadColorUpdate(reader, protocol);
    if (groups & kColumnOrderGroup && protocol >= since::kColumnOrder) {
        mColumnOrder.clear();
        reader.ReadList(4, [&] { mColumnOrder.push_back(reader.ReadInt32Or(-1)); });
    }
    return hasColours || groups == kAllGroups;
}

} // namespace client
