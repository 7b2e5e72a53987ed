#include "inputs/combo_box.h"

namespace client {

void C_Feme_BaseCombobox::ReadSizes(C_Buffer& reader)
{
    if (GetProtocol() >= 613)
        reader.ReadInt32(mVisibleRows);
    else
        mVisibleRows = GetServerRect()[kBottom];
    ReadInsets(reader, 768);
}

void C_Feme_BaseCombobox::ReadFocusColours(C_Buffer& reader)
{
    reader.ReadUInt32(mFocusFore);
    reader.ReadUInt32(mFocusBack);
}

} // namespace client
